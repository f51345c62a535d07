#pragma once

#include <mutex>
#include <utility>

// A value that some threads read while others write it. Reading gives a copy; writing replaces the whole value.
template <typename T>
class SharedValue
{
public:
    SharedValue() = default;
    SharedValue(const SharedValue &) = delete;
    SharedValue &operator=(const SharedValue &) = delete;

    SharedValue &operator=(T value)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        std::swap(m_value, value);
        return *this;
    }

    T get() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_value;
    }

    operator T() const { return get(); }

    bool isEmpty() const { return get().isEmpty(); }

private:
    mutable std::mutex m_mutex; // guards m_value
    T m_value{};
};
