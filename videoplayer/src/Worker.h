#pragma once

#include <PlatformOs/Threads.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// A thread that its owner can pause and stop, also in the middle of a sleep.
class Worker
{
public:
    ~Worker() { Stop(); }

    template <typename Function>
    void Start(const char *name, Function function)
    {
        Stop();
        m_isPaused = false;
        m_isRunning = true;
        m_thread = os::startThread(name, std::move(function));
    }

    // Does not wait, so the thread itself may call it.
    void RequestStop() { Set(m_isRunning, false); }

    void Stop()
    {
        RequestStop();
        if (m_thread.joinable())
            m_thread.join();
    }

    void SetPaused(bool isPaused) { Set(m_isPaused, isPaused); }
    bool IsPaused() const { return m_isPaused; }
    bool IsRunning() const { return m_isRunning; }

    // These two are for the thread, and return false once it is to stop.
    bool WaitWhilePaused()
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return !m_isPaused || !m_isRunning; });
        return m_isRunning;
    }

    template <typename Duration>
    bool SleepFor(Duration duration)
    {
        std::unique_lock lock(m_mutex);
        return !m_changed.wait_for(lock, duration, [this] { return !m_isRunning; });
    }

private:
    void Set(std::atomic<bool> &flag, bool value)
    {
        const std::lock_guard lock(m_mutex);
        flag = value;
        m_changed.notify_all();
    }

    std::mutex m_mutex; // held while a flag changes
    std::condition_variable m_changed;
    std::atomic<bool> m_isRunning{false};
    std::atomic<bool> m_isPaused{false};
    std::thread m_thread;
};

// Says when something periodic, such as a log line, is due. The first call only starts the interval.
class Interval
{
public:
    explicit Interval(Clock::duration length) : m_length(length) {}

    bool HasPassed()
    {
        const Clock::time_point now = Clock::now();
        if (m_start == Clock::time_point())
            m_start = now;
        if (now - m_start < m_length)
            return false;
        m_start = now;
        return true;
    }

private:
    const Clock::duration m_length;
    Clock::time_point m_start;
};

inline int MillisecondsBetween(Clock::time_point start, Clock::time_point end)
{
    return int(std::chrono::duration_cast<std::chrono::milliseconds>(end - start).count());
}
