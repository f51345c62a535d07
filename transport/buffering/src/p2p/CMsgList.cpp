/*
 * Runs queued events and one-shot timers on a single thread, so no two of them overlap. The thread
 * sleeps on m_changed until an event arrives or the nearest timer is due, and waiting events go
 * before due timers. Callbacks run with m_mutex released, so they may insert events or set timers
 * themselves.
 */
#include "p2p/CMsgList.h"

#include "common/Log.h"

#include <PlatformOs/Threads.h>

#include <algorithm>

namespace KESH {

using Clock = std::chrono::steady_clock;

void CMsgList::Start()
{
    const std::lock_guard lock(m_mutex);
    m_acceptsEvents = true;
    startThread();
}

// The caller must hold m_mutex. A thread that already runs is kept.
void CMsgList::startThread()
{
    if (!m_thread.joinable())
        m_thread = os::startThread("corvane-list", [this] { run(); });
}

bool CMsgList::InsertMsg(std::function<void()> event)
{
    const std::lock_guard lock(m_mutex);
    if (!m_acceptsEvents) {
        CORVANE_LOG("already stopped, drop msg.\n");
        return false;
    }
    m_events.push_back(std::move(event));
    m_changed.notify_all();
    return true;
}

void CMsgList::SetTimer(int milliseconds, std::function<void()> callback, const void *object)
{
    const std::lock_guard lock(m_mutex);
    if (m_isStopping)
        return;
    m_timers[object] = {Clock::now() + std::chrono::milliseconds(milliseconds), std::move(callback)};
    CORVANE_LOG("add timer %p, size:%zu\n", object, m_timers.size());
    startThread();
    m_changed.notify_all();
}

void CMsgList::CancelTimer(const void *object)
{
    std::unique_lock lock(m_mutex);
    m_timers.erase(object);
    // The timer has left the map before its callback runs, so erasing is not enough to know that
    // it is over. Calling this from the object's own callback would wait for itself.
    m_changed.wait(lock, [&] { return m_running != object; });
}

void CMsgList::Stop()
{
    std::unique_lock lock(m_mutex);
    // Taking the thread out under the lock makes a second Stop return at once.
    std::thread thread = std::move(m_thread);
    if (!thread.joinable())
        return;
    CORVANE_LOG("__stop\n");
    m_isStopping = true;
    m_acceptsEvents = false;
    m_events.clear();
    m_timers.clear();
    m_changed.notify_all();
    // run() needs the mutex to see m_isStopping and leave, so joining with the lock held would
    // hang. Meanwhile m_isStopping makes SetTimer refuse, which keeps a new thread from starting.
    lock.unlock();
    thread.join();
    lock.lock();
    m_isStopping = false;
    CORVANE_LOG("finish stop\n");
}

void CMsgList::run()
{
    std::unique_lock lock(m_mutex);
    while (!m_isStopping) {
        const auto next = std::min_element(m_timers.begin(), m_timers.end(),
                                           [](const auto &a, const auto &b) { return a.second.due < b.second.due; });
        if (!m_events.empty()) {
            const std::function<void()> event = std::move(m_events.front());
            m_events.pop_front();
            lock.unlock();
            event();
            lock.lock();
        } else if (next == m_timers.end()) {
            m_changed.wait(lock);
        } else if (const Clock::time_point due = next->second.due; due > Clock::now()) {
            m_changed.wait_until(lock, due);
        } else {
            // Taken out of the map first, so that the callback can set a new timer for the same
            // object without it being removed afterwards.
            const auto timer = m_timers.extract(next);
            m_running = timer.key();
            lock.unlock();
            timer.mapped().callback();
            lock.lock();
            m_running = nullptr;
            m_changed.notify_all();
        }
    }
}

} // namespace KESH
