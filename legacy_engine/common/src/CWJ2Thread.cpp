/*
 * Starts a thread that waits in enter until Resume or Stop lets it go on, and calls Run only if no
 * stop was asked for. The methods share their state under m_mutex, while m_isStopped is atomic so
 * that Run can poll it without the lock. Once Stop has joined the thread, Create can make a new
 * one.
 */
#include <LegacyCommon/CWJ2Thread.h>

#include <PlatformOs/Threads.h>

#include <chrono>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

CWJ2Thread::~CWJ2Thread()
{
    Stop();
}

int CWJ2Thread::Create()
{
    std::lock_guard lock(m_mutex);
    if (m_thread.joinable())
        return 1;
    m_isStopped = false;
    m_isResumed = false;
    try {
        // The new thread needs m_mutex in enter, so it gets no further before m_thread is
        // assigned.
        m_thread = os::startThread(m_name, [this] { enter(); });
    } catch (const std::system_error &) {
        return 0;
    }
    return 1;
}

void CWJ2Thread::enter()
{
    {
        std::unique_lock lock(m_mutex);
        m_threadId = int(syscall(SYS_gettid));
        if (m_niceness)
            setpriority(PRIO_PROCESS, id_t(m_threadId), m_niceness);
        m_resumed.wait(lock, [this] { return m_isResumed; });
    }
    if (!m_isStopped)
        Run();
    std::lock_guard lock(m_mutex);
    // The system may give the id to another thread later, which SetPriority must not touch.
    m_threadId = 0;
}

int CWJ2Thread::Resume()
{
    std::lock_guard lock(m_mutex);
    if (!m_thread.joinable())
        return 0;
    m_isResumed = true;
    m_resumed.notify_all();
    return 1;
}

int CWJ2Thread::SetPriority(int level)
{
    if (level < -2 || level > 2)
        return 0;
    std::lock_guard lock(m_mutex);
    // Level -2 gives niceness 10, -1 gives 5, and 0 to 2 give 0.
    m_niceness = level < 0 ? -5 * level : 0;
    return !m_threadId || setpriority(PRIO_PROCESS, id_t(m_threadId), m_niceness) == 0;
}

void CWJ2Thread::Stop()
{
    m_isStopped = true;
    std::thread thread;
    {
        std::lock_guard lock(m_mutex);
        // Also wakes a thread that was never resumed; enter then sees m_isStopped and skips Run.
        m_isResumed = true;
        m_resumed.notify_all();
        if (!m_thread.joinable() || m_thread.get_id() == std::this_thread::get_id())
            return;
        // Joined outside the lock, because enter takes m_mutex once more before it ends and would
        // wait forever.
        thread = std::move(m_thread);
    }
    thread.join();
}

void CWJ2Thread::Sleep(unsigned milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
