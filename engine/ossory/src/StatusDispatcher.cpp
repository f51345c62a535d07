/*
 * Queues statuses from whatever thread reports them and hands them to the client on one worker
 * thread. post() appends under the queue's mutex and wakes the worker, which loops on take() until
 * stop() closes the queue. The worker holds shared ownership of the queue and of the callback
 * slot, so it can finish after the dispatcher is gone. Where both mutexes are needed, m_mutex is
 * taken before the queue's own.
 */
#include "StatusDispatcher.h"

#include <Ardley/VoskLog.h>
#include <PlatformOs/Threads.h>

#include <condition_variable>
#include <deque>
#include <optional>

namespace vosk {

struct StatusDispatcher::Queue
{
    struct Entry
    {
        PlayerStatusData status;
        std::weak_ptr<IOssory> engine;
    };

    // Nothing once the queue has been closed.
    std::optional<Entry> take()
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return isClosed || !entries.empty(); });
        // Tested before the entries, so a close wins over whatever is still waiting.
        if (isClosed)
            return std::nullopt;
        Entry entry = std::move(entries.front());
        entries.pop_front();
        return entry;
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<Entry> entries;
    bool wasLastBufferingStart = false;
    bool isClosed = false;
};

StatusDispatcher::~StatusDispatcher()
{
    stop();
}

void StatusDispatcher::start(int playerIndex)
{
    std::lock_guard lock(m_mutex);
    // stop() leaves m_queue null, so a later start() builds a new queue; a detached older thread
    // keeps its own closed one.
    if (m_queue)
        return;
    m_queue = std::make_shared<Queue>();
    m_thread = os::startThread("player status", [this, playerIndex, queue = m_queue, client = m_callback] {
        while (const auto entry = queue->take()) {
            const PlayerStatusData &status = entry->status;
            if (status.wParam != PLAYER_STATUS_BUFFERING)
                VOSK_TRACE("COssory CVoskWinDrosk(%p)[index:%d]::DispatchPlayerStatus player handle(%p) wParam:%d, "
                           "lParam:%d, dwWidth:%d, dwHeight:%d.\r\n",
                           this, playerIndex, status.pMediaPlayer, status.wParam, status.lParam, status.dwWidth,
                           status.dwHeight);
            if (status.wParam == PLAYER_STATUS_STOPPED) {
                if (const auto engine = entry->engine.lock())
                    engine->Close();
            }
            if (IOssoryCallback *callback = *client)
                callback->onPlayerStatus(status);
        }
    });
}

void StatusDispatcher::stop()
{
    // Both members are moved out under the lock, and the join happens without it. A delivery under
    // way may call post() or stop(), which need this mutex.
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<Queue> queue = std::move(m_queue);
    std::thread thread = std::move(m_thread);
    lock.unlock();
    if (!queue)
        return;
    {
        std::lock_guard queueLock(queue->mutex);
        queue->isClosed = true;
        queue->changed.notify_one();
    }
    // A thread cannot join itself, which is the case when the client ends the dispatcher from
    // within a delivery.
    if (thread.get_id() == std::this_thread::get_id())
        thread.detach();
    else
        thread.join();
}

void StatusDispatcher::post(PlayerStatusData status, std::weak_ptr<IOssory> engine)
{
    std::lock_guard lock(m_mutex);
    if (!m_queue)
        return;
    // The engine repeats this status for as long as nothing arrives.
    const bool isBufferingStart = status.wParam == PLAYER_STATUS_BUFFERING && status.lParam == BufferingStart;
    // Consecutive buffering starts collapse into one: start, start, end is queued as start, end.
    // Any other status in between lets the next start through.
    std::lock_guard queueLock(m_queue->mutex);
    if (std::exchange(m_queue->wasLastBufferingStart, isBufferingStart) && isBufferingStart)
        return;
    m_queue->entries.push_back({std::move(status), std::move(engine)});
    m_queue->changed.notify_one();
}

} // namespace vosk
