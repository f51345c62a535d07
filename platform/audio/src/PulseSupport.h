#pragma once

#include <pulse/pulseaudio.h>

#include <atomic>

// The sink that the server provides when the machine has no real output.
constexpr char dummySink[] = "auto_null";

// Keeps the main loop's thread from running callbacks.
class LoopLock
{
public:
    explicit LoopLock(pa_threaded_mainloop *loop) : m_loop(loop) { pa_threaded_mainloop_lock(m_loop); }
    ~LoopLock() { pa_threaded_mainloop_unlock(m_loop); }
    LoopLock(const LoopLock &) = delete;
    LoopLock &operator=(const LoopLock &) = delete;

private:
    pa_threaded_mainloop *m_loop;
};

// The result comes by callback, or not at all when the connection is lost.
inline void letRun(pa_operation *operation)
{
    if (operation)
        pa_operation_unref(operation);
}

constexpr pa_usec_t responseLimit = 2 * PA_USEC_PER_SEC;
// After a server has hung, nobody waits for it again for this long.
constexpr pa_usec_t hangPause = 15 * PA_USEC_PER_SEC;

inline std::atomic<pa_usec_t> hangPauseEnd{0};

inline bool isServerHanging()
{
    return pa_rtclock_now() < hangPauseEnd;
}

// Waits until the condition is true or the server has taken too long for it. Needs the loop's lock.
template <typename Condition>
void awaitServer(pa_threaded_mainloop *loop, pa_context *context, Condition isDone)
{
    struct Limit
    {
        pa_threaded_mainloop *loop;
        bool isReached;
    } limit{loop, false};
    const auto onReached = [](pa_mainloop_api *, pa_time_event *, const timeval *, void *user) {
        auto *reached = static_cast<Limit *>(user);
        reached->isReached = true;
        pa_threaded_mainloop_signal(reached->loop, 0);
    };
    pa_time_event *timer = pa_context_rttime_new(context, pa_rtclock_now() + responseLimit, onReached, &limit);
    while (!isDone() && !limit.isReached)
        pa_threaded_mainloop_wait(loop);
    pa_threaded_mainloop_get_api(loop)->time_free(timer);
    if (!isDone())
        hangPauseEnd = pa_rtclock_now() + hangPause;
}
