#pragma once

#include <pulse/pulseaudio.h>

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
