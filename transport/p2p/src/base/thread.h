#pragma once

#include "base/messageQueue.h"

#include <functional>
#include <thread>

namespace KESHBase {

// A thread that runs a message queue. Every object of the library belongs to one, and other threads reach it only
// through messages.
class thread : public messageQueue
{
public:
    explicit thread(socketServer *server = nullptr, const char *name = nullptr);
    ~thread() override;

    // Null on a thread that has no such object.
    static thread *currentThread();
    // Lets this object, which is not started, stand for the calling thread.
    void makeCurrent();
    bool isCurrent() const override { return currentThread() == this; }
    const std::string &name() const { return m_name; }

    // Returns 0, or the system's error number.
    int start();
    // Delivers what is queued and joins. On the thread itself it only quits; the owner joins later.
    void stop();
    void processMessages();

    // Returns when the handler has run on this thread, or will never run. Two threads may send to each other.
    void send(messageHandler *handler, std::uint32_t messageId, std::unique_ptr<messageData> data = nullptr);
    // Like `send`, for a function.
    void invoke(const std::function<void()> &function);

private:
    struct pendingSend;

    void receiveSends() override { receiveSendsFromThread(nullptr); }
    void receiveSendsFromThread(const thread *source);
    void unlink(const messageHandler *handler, std::uint32_t messageId, std::list<message> &removed) override;

    std::string m_name;
    std::list<std::shared_ptr<pendingSend>> m_pendingSends; // guarded by the queue's lock
    std::thread m_handle;
};

} // namespace KESHBase
