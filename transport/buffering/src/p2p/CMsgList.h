#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <thread>

namespace KESH {

// The thread that applies the transport's status events in order and runs the streams' one-shot timers. Without a
// transport it starts with the first timer.
class CMsgList
{
public:
    ~CMsgList() { Stop(); }

    void Start();
    // False before Start and after Stop.
    bool InsertMsg(std::function<void()> event);

    // Replaces the timer that `object` has already.
    void SetTimer(int milliseconds, std::function<void()> callback, const void *object);
    // Also waits for the object's callback if it is running, so hold no lock that the callback takes.
    void CancelTimer(const void *object);
    void Stop();

private:
    struct Timer
    {
        std::chrono::steady_clock::time_point due;
        std::function<void()> callback;
    };

    void startThread();
    void run();

    std::mutex m_mutex; // guards all below
    std::condition_variable m_changed;
    std::deque<std::function<void()>> m_events;
    bool m_acceptsEvents = false;
    std::map<const void *, Timer> m_timers;
    const void *m_running = nullptr;
    bool m_isStopping = false;
    std::thread m_thread;
};

} // namespace KESH
