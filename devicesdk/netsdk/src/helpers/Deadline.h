#pragma once

#include <chrono>
#include <mutex>
#include <optional>

namespace netsdk {

// By when a camera has to say something. It may accept a connection and never answer. Thread-safe.
class Deadline
{
public:
    // The time begins now.
    void start() { set(true); }

    // Begins it again, unless it was stopped.
    void extend() { set(false); }

    void stop()
    {
        std::lock_guard lock(m_lock);
        m_end.reset();
    }

    bool hasPassed() const
    {
        std::lock_guard lock(m_lock);
        return m_end && Clock::now() > *m_end;
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds limit{15};

    void set(bool isStart)
    {
        std::lock_guard lock(m_lock);
        if (isStart || m_end)
            m_end = Clock::now() + limit;
    }

    mutable std::mutex m_lock; // guards m_end
    std::optional<Clock::time_point> m_end;
};

} // namespace netsdk
