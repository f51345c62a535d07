#pragma once

#include <atomic>
#include <memory>
#include <mutex>

namespace Base {

// One object of T for each program or library that uses it, made on first use and destroyed at normal exit.
//
//     class Registry : public Base::CSingleton<Registry> { ... };
//     Registry::GetInstance()->...
//
// GetInstance may be called on any thread. T's constructor must not ask for its own instance.
template <typename T>
class CSingleton
{
public:
    static T *GetInstance()
    {
        if (T *instance = m_ready.load(std::memory_order_acquire))
            return instance;
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (!m_Instance) {
            m_Instance = std::make_unique<T>();
            m_ready.store(m_Instance.get(), std::memory_order_release);
        }
        return m_Instance.get();
    }

    static T *Instance() { return GetInstance(); }

protected:
    CSingleton() = default;
    ~CSingleton() = default;

    static std::unique_ptr<T> m_Instance;
    static std::mutex m_mutex; // guards the construction of m_Instance

private:
    static std::atomic<T *> m_ready; // m_Instance once it is complete, read without the lock
};

template <typename T>
std::unique_ptr<T> CSingleton<T>::m_Instance;
template <typename T>
std::mutex CSingleton<T>::m_mutex;
template <typename T>
std::atomic<T *> CSingleton<T>::m_ready{nullptr};

} // namespace Base
