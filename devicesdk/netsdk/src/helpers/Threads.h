#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <string>

namespace netsdk {

// -1 stands for no thread.
using ThreadHandle = std::intptr_t;

// Returns -1 when the thread cannot be created.
ThreadHandle thread_start(int (*routine)(void *argument), void *argument);

// Waits for the thread's end. With a place for the exit code it stores the code there, returns it and keeps the handle;
// without one it closes the handle and returns 0.
int thread_join(ThreadHandle thread, int *exitCode);

void sleep_ms(int milliseconds);

// A worker thread of a session. Any thread may start and stop it: one at a time runs, and all who stop it wait for its
// end. It must not stop itself.
class Worker
{
public:
    // The name is for debuggers, which show 15 characters.
    explicit Worker(std::string name) : m_name(std::move(name)) {}
    ~Worker() { stop(); }

    // Returns false when the thread runs already or cannot be created. `work` returns soon after isRunning() has become
    // false; `wake` is called by stop() to end a wait that `work` may be in.
    bool start(std::function<void()> work, std::function<void()> wake = {});

    // Returns whether there was a thread, also one that had ended by itself.
    bool stop();

    // Whether a thread works that has not been told to stop.
    bool isActive() const { return m_isRunning && !m_hasEnded; }

    // For `work`: whether it may go on.
    const std::atomic<bool> &isRunning() const { return m_isRunning; }

    // For `work`: returns earlier when the thread is being stopped.
    void sleep(int milliseconds);

private:
    static int run(void *worker);

    const std::string m_name;
    std::mutex m_owners; // held while one of them starts or stops the thread; guards the next three
    ThreadHandle m_thread = -1;
    std::function<void()> m_work;
    std::function<void()> m_wake;
    std::atomic<bool> m_isRunning = false;
    std::atomic<bool> m_hasEnded = false;
    std::mutex m_sleeping;
    std::condition_variable m_stopped;
};

} // namespace netsdk
