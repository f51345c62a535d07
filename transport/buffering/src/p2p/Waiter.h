#pragma once

#include "common/Clock.h"

#include <condition_variable>
#include <mutex>

namespace KESH {

// Lets one thread sleep until something that it depends on has changed, or until its work is cancelled. Thread-safe.
class Waiter
{
public:
    static constexpr Millis forever = 24 * 3600 * 1000;

    // Whether `isDone` became true in time. It is called without a lock, at first and after every Wake.
    template <typename Condition>
    bool WaitFor(Millis timeout, Condition isDone)
    {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(timeout);
        for (;;) {
            if (IsCancelled())
                return false;
            if (isDone())
                return true;
            std::unique_lock lock(m_mutex);
            if (!m_changed.wait_until(lock, deadline, [this] { return m_isWoken || m_isCancelled; }))
                return false;
            m_isWoken = false;
        }
    }

    void Sleep(Millis time)
    {
        WaitFor(time, [] { return false; });
    }

    void Wake()
    {
        const std::lock_guard lock(m_mutex);
        m_isWoken = true;
        m_changed.notify_all();
    }

    // While it is cancelled, every wait fails at once.
    void SetCancelled(bool isCancelled)
    {
        const std::lock_guard lock(m_mutex);
        m_isCancelled = isCancelled;
        m_changed.notify_all();
    }

    bool IsCancelled() const
    {
        const std::lock_guard lock(m_mutex);
        return m_isCancelled;
    }

private:
    mutable std::mutex m_mutex; // guards the flags
    std::condition_variable m_changed;
    bool m_isWoken = false;
    bool m_isCancelled = false;
};

} // namespace KESH
