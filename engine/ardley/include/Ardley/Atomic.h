#pragma once

#include <atomic>
#include <mutex>
#include <utility>

namespace vosk {

// A std::atomic that can be copied, for the fields of records that several threads share.
template <typename T>
class Atomic : public std::atomic<T>
{
public:
    Atomic(T value = T()) : std::atomic<T>(value) {}
    Atomic(const Atomic &other) : std::atomic<T>(other.load()) {}
    Atomic &operator=(const Atomic &other) { return *this = other.load(); }
    Atomic &operator=(T value)
    {
        this->store(value);
        return *this;
    }
};

// A value too large for std::atomic that is read and replaced as a whole, from any thread.
template <typename T>
class Guarded
{
public:
    Guarded(T value = T()) : m_value(std::move(value)) {}
    Guarded(const Guarded &other) : m_value(other.load()) {}
    Guarded &operator=(const Guarded &other) { return *this = other.load(); }
    Guarded &operator=(T value)
    {
        std::lock_guard lock(m_mutex);
        std::swap(m_value, value);
        return *this;
    }
    T load() const
    {
        std::lock_guard lock(m_mutex);
        return m_value;
    }

private:
    mutable std::mutex m_mutex;
    T m_value;
};

} // namespace vosk
