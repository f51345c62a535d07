/*
 * Waits on a worker thread and posts each timeout to the timer's own thread, which emits the
 * signal. Starting first stops the previous worker, and m_run tells its leftover timeouts from new
 * ones. As m_run has no lock, start and stop the timer on the thread it lives in.
 */
#include "JxTimer.h"

#include <PlatformOs/Threads.h>
#include <Tervain/Logger.h>

#include <condition_variable>
#include <functional>
#include <mutex>
#include <system_error>

// Calls a function after each interval until it is destroyed.
class JxThread
{
public:
    JxThread(std::chrono::milliseconds interval, bool singleShot, std::function<void()> onTimeout)
        : m_thread(os::startThread("JxThread", [=] {
            while (waitFor(interval)) {
                onTimeout();
                if (singleShot)
                    break;
            }
        }))
    {
    }

    ~JxThread()
    {
        {
            // Without the lock, the flag could change between the worker's test and its sleep, and
            // the wake-up would be lost.
            const std::lock_guard lock(m_mutex);
            m_stopped = true;
        }
        m_wakeUp.notify_one();
        m_thread.join();
    }

private:
    bool waitFor(std::chrono::milliseconds interval)
    {
        std::unique_lock lock(m_mutex);
        // True when the interval has passed, false as soon as a stop is requested. The predicate
        // also ignores spurious wake-ups.
        return !m_wakeUp.wait_for(lock, interval, [this] { return m_stopped; });
    }

    std::mutex m_mutex; // guards m_stopped
    std::condition_variable m_wakeUp;
    bool m_stopped = false;
    // Must stay the last member: the thread starts during construction and uses those above at
    // once.
    std::thread m_thread;
};

JxTimer::JxTimer() = default;
// Defined here because unique_ptr needs the complete JxThread to delete it.
JxTimer::~JxTimer() = default;

void JxTimer::startTimer(int milliseconds, bool singleShot)
{
    constexpr int shortestInterval = 10;
    stopTimer();
    // The run number is copied now. If run 3 is stopped, m_run becomes 4 and a queued timeout of
    // run 3 emits nothing.
    const auto emitTimeout = [this, run = m_run] {
        if (run == m_run)
            emit signaltimeout();
    };
    try {
        m_thread = std::make_unique<JxThread>(
            std::chrono::milliseconds(std::max(milliseconds, shortestInterval)), singleShot,
            [this, emitTimeout] { QMetaObject::invokeMethod(this, emitTimeout, Qt::QueuedConnection); });
    } catch (const std::system_error &) {
        Log::error("JxTimer::startTimer", "m_thread new error");
    }
}

void JxTimer::stopTimer()
{
    m_thread.reset();
    ++m_run;
}
