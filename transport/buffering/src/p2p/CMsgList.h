#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <thread>

namespace KESH {

// The thread that runs the streams' one-shot timers. It starts with the first timer.
// PLACEHOLDER: it does not carry the transport's status events yet.
class CMsgList
{
public:
    ~CMsgList() { Stop(); }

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

    void run();

    std::mutex m_mutex; // guards all below
    std::condition_variable m_changed;
    std::map<const void *, Timer> m_timers;
    const void *m_running = nullptr;
    bool m_isStopping = false;
    std::thread m_thread;
};

} // namespace KESH
