#pragma once

#include "base/message.h"
#include "net/socket.h"

#include <atomic>
#include <list>
#include <map>
#include <mutex>

namespace KESHBase {

// Immediate and delayed messages for one thread, which serves its sockets while it waits for them. `get` and `peek`
// belong to that thread; everything else may be called from any.
class messageQueue
{
public:
    // Without a server the queue makes its own.
    explicit messageQueue(socketServer *server = nullptr);
    virtual ~messageQueue();

    socketServer &getSocketServer() const { return m_socketServer; }

    // From `quit` on new messages are dropped, while those already queued are still delivered.
    void quit();
    bool isQuitting() const { return m_quitting; }
    void restart() { m_quitting = false; }

    // False when the time ran out, or the queue is quitting and empty.
    bool get(message &out, int waitMs = kForever);
    // The message that `get` will return next, or null.
    const message *peek(int waitMs = 0);
    void dispatch(message *msg);

    void post(messageHandler *handler, std::uint32_t messageId, std::unique_ptr<messageData> data = nullptr,
              bool timeSensitive = false);
    void postDelayed(std::int64_t delayMs, messageHandler *handler, std::uint32_t messageId,
                     std::unique_ptr<messageData> data = nullptr);
    void clear(const messageHandler *handler, std::uint32_t messageId = anyMessageId);
    // Milliseconds until a message is due; -1 when there is none.
    int getDelay();

    // Destroys `object` on the queue's thread, after the current message.
    template <typename T>
    void dispose(std::unique_ptr<T> object)
    {
        post(nullptr, disposeMessageId, wrapData(std::move(object)));
    }

protected:
    virtual void receiveSends() {}
    virtual bool isCurrent() const { return false; }
    // Moves the matching messages to `removed`. Their data may have destructors that use queues, so the caller
    // destroys them after it has released its locks.
    virtual void unlink(const messageHandler *handler, std::uint32_t messageId, std::list<message> &removed);

    // Only a completely constructed object may be in the registry that handlers clear when they are destroyed.
    void enterRegistry();
    void leaveRegistry();

    std::mutex m_lock; // guards the containers and changes of m_quitting

private:
    friend class messageHandler;

    using delayedMessages = std::multimap<std::int64_t, message>; // by trigger time

    bool takeDueMessage(message &out, std::int64_t now);
    void notify();

    const std::unique_ptr<socketServer> m_ownServer;
    socketServer &m_socketServer;
    std::atomic<bool> m_quitting{false};
    std::once_flag m_registered;
    std::list<message> m_messages;
    delayedMessages m_delayedMessages;
    // Every ping that ends removes its timer, so that must not take a walk over all timers.
    std::multimap<const messageHandler *, delayedMessages::iterator> m_delayedByHandler;
    std::int64_t m_socketsServedAt = 0;
};

} // namespace KESHBase
