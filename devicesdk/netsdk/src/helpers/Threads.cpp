#include "helpers/Threads.h"

#include <PlatformOs/Threads.h>

#include <chrono>
#include <system_error>
#include <thread>

namespace netsdk {

namespace {

struct Thread
{
    std::thread thread;
    int exitCode = 0;
};

} // namespace

ThreadHandle thread_start(int (*routine)(void *), void *argument)
{
    auto started = std::make_unique<Thread>();
    try {
        started->thread = std::thread([=, thread = started.get()] { thread->exitCode = routine(argument); });
    } catch (const std::system_error &) {
        return -1;
    }
    return reinterpret_cast<ThreadHandle>(started.release());
}

int thread_join(ThreadHandle handle, int *exitCode)
{
    auto *thread = reinterpret_cast<Thread *>(handle);
    if (thread->thread.joinable())
        thread->thread.join();
    if (exitCode)
        return *exitCode = thread->exitCode;
    delete thread;
    return 0;
}

void sleep_ms(int milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

bool Worker::start(std::function<void()> work, std::function<void()> wake)
{
    std::lock_guard owner(m_owners);
    if (m_thread != -1) {
        if (!m_hasEnded)
            return false;
        thread_join(m_thread, nullptr);
    }
    m_work = std::move(work);
    m_wake = std::move(wake);
    m_hasEnded = false;
    m_isRunning = true;
    m_thread = thread_start(run, this);
    if (m_thread == -1)
        m_isRunning = false;
    return m_thread != -1;
}

bool Worker::stop()
{
    std::lock_guard owner(m_owners);
    if (m_thread == -1)
        return false;
    {
        std::lock_guard lock(m_sleeping);
        m_isRunning = false;
    }
    m_stopped.notify_all();
    if (m_wake)
        m_wake();
    thread_join(m_thread, nullptr);
    m_thread = -1;
    return true;
}

void Worker::sleep(int milliseconds)
{
    std::unique_lock lock(m_sleeping);
    m_stopped.wait_for(lock, std::chrono::milliseconds(milliseconds), [this] { return !m_isRunning; });
}

int Worker::run(void *argument)
{
    auto &worker = *static_cast<Worker *>(argument);
    os::prepareThread(worker.m_name);
    worker.m_work();
    worker.m_hasEnded = true;
    return 0;
}

} // namespace netsdk
