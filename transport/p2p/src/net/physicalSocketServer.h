#pragma once

#include "net/socket.h"

#include <map>
#include <mutex>
#include <set>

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

// The event loop of one thread, built on epoll. Its sockets are used and destroyed on that thread.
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
    // Its requested events are read again before the next wait.
    void markChanged(dispatcher *watched);

private:
    bool serveSignaler(int timeoutMs);
    bool serveAll(int timeoutMs);
    void applyChanges();
    bool isWatched(dispatcher *watched);

    const int m_epoll;
    bool m_waiting = false;
    std::mutex m_lock;                                   // guards the two containers
    std::map<dispatcher *, std::uint32_t> m_dispatchers; // with the events that epoll watches for each
    std::set<dispatcher *> m_changed;
    std::unique_ptr<signaler> m_signaler;
};

} // namespace KESHBase
