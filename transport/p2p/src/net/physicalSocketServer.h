#pragma once

#include "net/socket.h"

#include <mutex>
#include <vector>

namespace KESHBase {

enum socketEvent : unsigned { EVENT_READ = 1, EVENT_WRITE = 2, EVENT_CONNECT = 4, EVENT_CLOSE = 8 };

// A descriptor that the socket server watches.
class dispatcher
{
public:
    virtual ~dispatcher() = default;
    virtual unsigned getRequestedEvents() const = 0;
    virtual void onPreEvent(unsigned events) = 0;
    virtual void onEvent(unsigned events, int error) = 0;
    virtual int getDescriptor() const = 0;
};

class signaler;

// The event loop of one thread, built on poll. Its sockets are used and destroyed on that thread.
class physicalSocketServer : public socketServer
{
public:
    physicalSocketServer();
    ~physicalSocketServer() override;

    std::unique_ptr<socket> createSocket(int type, int family) override;
    std::unique_ptr<asyncSocket> createAsyncSocket(int type, int family) override;
    bool wait(int ms, bool serveSockets) override;
    void wakeUp() override;
    void interrupt() override { m_waiting = false; }

    void add(dispatcher *watched);
    void remove(dispatcher *watched);

private:
    bool isRegistered(const dispatcher *watched, int descriptor);

    bool m_waiting = false;
    std::mutex m_lock; // guards m_dispatchers
    std::vector<dispatcher *> m_dispatchers;
    std::unique_ptr<signaler> m_signaler;
};

} // namespace KESHBase
