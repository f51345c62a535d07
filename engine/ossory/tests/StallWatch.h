#pragma once

#include <chrono>
#include <filesystem>
#include <fstream>

// Tells whether a busy machine has held up a test that polls the screen, or the other threads of its process.
class StallWatch
{
public:
    // A slow X server delays the poll as it delays the player.
    void notePoll()
    {
        const Clock::time_point now = Clock::now();
        if (now - m_lastPoll > longestPause)
            m_lastStall = now;
        m_lastPoll = now;
    }

    // To be asked once for every frame.
    bool hasJustStalled()
    {
        const std::chrono::nanoseconds waited = timeWaitedForProcessor();
        if (waited - m_waited > longestPause)
            m_lastStall = Clock::now();
        m_waited = waited;
        return Clock::now() - m_lastStall < timeToCatchUp;
    }

private:
    using Clock = std::chrono::steady_clock;

    // A player that is catching up shows each frame for 30 ms.
    static constexpr std::chrono::milliseconds longestPause{25};
    static constexpr std::chrono::milliseconds timeToCatchUp{500};

    // Of all threads together.
    static std::chrono::nanoseconds timeWaitedForProcessor()
    {
        std::chrono::nanoseconds total{};
        for (const auto &thread : std::filesystem::directory_iterator("/proc/self/task")) {
            long long running = 0, waiting = 0;
            std::ifstream(thread.path() / "schedstat") >> running >> waiting;
            total += std::chrono::nanoseconds(waiting);
        }
        return total;
    }

    Clock::time_point m_lastPoll;
    Clock::time_point m_lastStall;
    std::chrono::nanoseconds m_waited{};
};
