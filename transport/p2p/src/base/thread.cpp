/*
 * Runs a message loop on an operating system thread and lets other threads call into it
 * synchronously. A `send` from another thread queues a shared `pendingSend` and wakes the target,
 * which dispatches the message and calls `finish` to release the sender. A waiting sender that has
 * a thread object keeps serving sends from its target, so two threads that send to each other do
 * not block forever. The queue's lock guards the list of sends, and each send has a lock of its
 * own.
 */
#include "base/thread.h"

#include "base/log.h"

#include <PlatformOs/Threads.h>

#include <algorithm>
#include <condition_variable>
#include <cstdio>
#include <system_error>

namespace KESHBase {

namespace {

thread_local thread *ownThread = nullptr;

} // namespace

// Shared by sender and target, so it outlives whichever lets go of it first.
struct thread::pendingSend
{
    void finish()
    {
        // Held through the wake-up: `isDone` needs the same lock, so the sender cannot return and
        // destroy `source` while it is still in use here.
        const std::lock_guard guard(lock);
        done = true;
        if (source)
            source->getSocketServer().wakeUp();
        else
            finished.notify_one();
    }

    bool isDone()
    {
        const std::lock_guard guard(lock);
        return done;
    }

    message msg;
    thread *source = nullptr; // null when the sender has no thread object; it then waits on `finished`
    std::mutex lock;          // guards `done`
    std::condition_variable finished;
    bool done = false;
};

thread::thread(socketServer *server, const char *name) : messageQueue(server)
{
    char generated[16];
    std::snprintf(generated, sizeof generated, "WDP2P%08x",
                  static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(this)));
    // A null or empty name gets the generated one; longer names are cut to 15 characters.
    m_name = std::string(name && *name ? name : generated).substr(0, 15);
}

// A started thread must be destroyed from another thread, because `stop` does not join itself and
// destroying a joinable `std::thread` ends the program.
thread::~thread()
{
    stop();
    leaveRegistry();
    clear(nullptr);
    if (isCurrent())
        ownThread = nullptr;
}

thread *thread::currentThread()
{
    return ownThread;
}

void thread::makeCurrent()
{
    ownThread = this;
}

int thread::start()
{
    try {
        m_handle = os::startThread(m_name, [this] {
            makeCurrent();
            processMessages();
        });
    } catch (const std::system_error &failure) {
        return failure.code().value();
    }
    return 0;
}

void thread::stop()
{
    quit();
    if (!isCurrent() && m_handle.joinable())
        m_handle.join();
}

void thread::processMessages()
{
    // Resetting `next` drops the data of a handled message before `get` may block again.
    for (message next; get(next); next = {})
        dispatch(&next);
    P2P_LOG(INFO, "get message error,will exit current thread");
}

void thread::send(messageHandler *handler, std::uint32_t messageId, std::unique_ptr<messageData> data)
{
    if (isQuitting())
        return;
    message msg{handler, messageId, std::move(data)};
    // Queueing a message to itself would make the thread wait for its own loop.
    if (isCurrent())
        return dispatch(&msg);

    thread *const caller = currentThread();
    const auto pending = std::make_shared<pendingSend>();
    pending->msg = std::move(msg);
    pending->source = caller;
    enterRegistry();
    {
        const std::lock_guard lock(m_lock);
        // Checked again under the lock, for a quit that came after the first check.
        if (isQuitting())
            return;
        m_pendingSends.push_back(pending);
        getSocketServer().wakeUp();
    }

    // This object may be destroyed while the caller waits.
    if (!caller) {
        std::unique_lock lock(pending->lock);
        pending->finished.wait(lock, [&] { return pending->done; });
        return;
    }
    for (;;) {
        // The target may itself be blocked in a `send` to the caller. `this` serves just as a
        // value to compare here, and sends from other threads stay queued.
        caller->receiveSendsFromThread(this);
        if (pending->isDone())
            break;
        P2P_LOG(INFO, "begin to wait(kForever, false)(%p)#####", this);
        caller->getSocketServer().wait(kForever, false);
        P2P_LOG(INFO, "end to wait(kForever, false)(%p)#####", this);
    }
    // The wait may have consumed a wake-up that was meant for the caller's own loop.
    caller->getSocketServer().wakeUp();
}

void thread::invoke(const std::function<void()> &function)
{
    // Holding a reference is enough, since `send` does not return while the handler may still run.
    struct functionHandler : messageHandler
    {
        explicit functionHandler(const std::function<void()> &wrapped) : call(wrapped) {}
        void onMessage(message *) override { call(); }
        const std::function<void()> &call;
    } handler(function);
    send(&handler, 0);
}

void thread::receiveSendsFromThread(const thread *source)
{
    for (;;) {
        std::unique_lock lock(m_lock);
        const auto found = std::find_if(m_pendingSends.begin(), m_pendingSends.end(),
                                        [&](const auto &each) { return !source || each->source == source; });
        if (found == m_pendingSends.end())
            return;
        const std::shared_ptr<pendingSend> pending = std::move(*found);
        m_pendingSends.erase(found);
        // The handler runs without the lock, so it may send or post to this thread; the search
        // then starts afresh because the list may have changed.
        lock.unlock();
        dispatch(&pending->msg);
        pending->finish();
    }
}

void thread::unlink(const messageHandler *handler, std::uint32_t messageId, std::list<message> &removed)
{
    {
        const std::lock_guard lock(m_lock);
        m_pendingSends.remove_if([&](const auto &pending) {
            if (!pending->msg.matches(handler, messageId))
                return false;
            removed.push_back(std::move(pending->msg));
            // Releases the sender although its handler will not run.
            pending->finish();
            return true;
        });
    }
    messageQueue::unlink(handler, messageId, removed);
}

} // namespace KESHBase
