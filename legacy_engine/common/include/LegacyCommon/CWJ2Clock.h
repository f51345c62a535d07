#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>

// The position of a recording or a player, and when it was reached.
class CWJ2Clock
{
public:
    void SetTime(int64_t milliseconds)
    {
        std::lock_guard lock(m_mutex);
        m_position = milliseconds;
        m_reachedAt = std::chrono::steady_clock::now();
    }

    int64_t position() const
    {
        std::lock_guard lock(m_mutex);
        return m_position;
    }

private:
    mutable std::mutex m_mutex; // guards the members below
    int64_t m_position = 0;
    std::chrono::steady_clock::time_point m_reachedAt;
};
