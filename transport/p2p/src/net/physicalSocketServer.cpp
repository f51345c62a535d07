#include "net/physicalSocketServer.h"

#include "base/clock.h"
#include "base/log.h"
#include "net/errors.h"
#include "net/loopbackPipe.h"
#include "net/physicalSocket.h"

#include <poll.h>

#include <algorithm>
#include <cerrno>

namespace KESHBase {

// Wakes the server from any thread. At most one byte is under way, however often it is signalled.
class signaler : public dispatcher
{
public:
    explicit signaler(physicalSocketServer &server) : m_server(server)
    {
        if (m_pipe.create(SOCK_DGRAM) != 0)
            P2P_LOG(ERROR, "pipe failed");
        m_server.add(this);
    }

    ~signaler() override { m_server.remove(this); }

    void signal()
    {
        const std::lock_guard lock(m_lock);
        if (m_signaled)
            return;
        const char byte = 0;
        m_signaled = ::send(m_pipe.second(), &byte, 1, 0) == 1;
        if (!m_signaled)
            P2P_LOG(ERROR, "write pipe failed");
    }

    unsigned getRequestedEvents() const override { return EVENT_READ; }
    int getDescriptor() const override { return m_pipe.first(); }
    void onEvent(unsigned, int) override { m_server.interrupt(); }

    void onPreEvent(unsigned) override
    {
        const std::lock_guard lock(m_lock);
        char byte;
        ::recv(m_pipe.first(), &byte, 1, MSG_DONTWAIT);
        m_signaled = false;
    }

private:
    physicalSocketServer &m_server;
    loopbackPipe m_pipe;
    std::mutex m_lock; // guards m_signaled
    bool m_signaled = false;
};

namespace {

pollfd pollEntry(const dispatcher &watched)
{
    const unsigned requested = watched.getRequestedEvents();
    const short events =
        (requested & EVENT_READ ? POLLIN : 0) | (requested & (EVENT_WRITE | EVENT_CONNECT) ? POLLOUT : 0);
    return {events ? watched.getDescriptor() : -1, events, 0};
}

void deliverEvents(dispatcher &watched, const pollfd &entry)
{
    const bool failed = entry.revents & (POLLERR | POLLHUP | POLLNVAL);
    const int ready = failed ? entry.events : entry.revents;
    const bool connecting = watched.getRequestedEvents() & EVENT_CONNECT;

    int error = 0;
    socklen_t size = sizeof error;
    if (failed || connecting)
        getsockopt(entry.fd, SOL_SOCKET, SO_ERROR, &error, &size);

    unsigned events = ready & POLLIN ? unsigned(EVENT_READ) : 0;
    if (ready & POLLOUT)
        events |= !connecting ? EVENT_WRITE : error == 0 ? EVENT_CONNECT : EVENT_CLOSE;
    watched.onPreEvent(events);
    watched.onEvent(events, fromSystemError(error));
}

} // namespace

physicalSocketServer::physicalSocketServer() : m_signaler(std::make_unique<signaler>(*this)) {}

physicalSocketServer::~physicalSocketServer() = default;

std::unique_ptr<socket> physicalSocketServer::createSocket(int type, int family)
{
    auto created = std::make_unique<physicalSocket>(*this);
    return created->create(type, family) ? std::move(created) : nullptr;
}

std::unique_ptr<asyncSocket> physicalSocketServer::createAsyncSocket(int type, int family)
{
    auto created = std::make_unique<socketDispatcher>(*this);
    return created->create(type, family) ? std::move(created) : nullptr;
}

bool physicalSocketServer::wait(int ms, bool serveSockets)
{
    const std::int64_t deadline = nowMs() + ms;
    std::vector<dispatcher *> watched = {m_signaler.get()};
    std::vector<pollfd> entries;
    m_waiting = true;
    do {
        if (serveSockets) {
            const std::lock_guard lock(m_lock);
            watched = m_dispatchers;
        }
        entries.resize(watched.size());
        std::transform(watched.begin(), watched.end(), entries.begin(), [](auto *each) { return pollEntry(*each); });

        const int timeout = ms == kForever ? -1 : static_cast<int>(std::max<std::int64_t>(0, deadline - nowMs()));
        const int ready = poll(entries.data(), entries.size(), timeout);
        if (ready < 0 && errno != EINTR)
            return false;
        if (ready == 0)
            break;
        // A handler may close other sockets.
        for (std::size_t i = 0; ready > 0 && i < entries.size(); ++i) {
            if (entries[i].revents && isRegistered(watched[i], entries[i].fd))
                deliverEvents(*watched[i], entries[i]);
        }
    } while (m_waiting && (ms == kForever || nowMs() < deadline));
    return true;
}

void physicalSocketServer::wakeUp()
{
    m_signaler->signal();
}

void physicalSocketServer::add(dispatcher *watched)
{
    const std::lock_guard lock(m_lock);
    m_dispatchers.push_back(watched);
}

void physicalSocketServer::remove(dispatcher *watched)
{
    const std::lock_guard lock(m_lock);
    m_dispatchers.erase(std::remove(m_dispatchers.begin(), m_dispatchers.end(), watched), m_dispatchers.end());
}

bool physicalSocketServer::isRegistered(const dispatcher *watched, int descriptor)
{
    const std::lock_guard lock(m_lock);
    return std::find(m_dispatchers.begin(), m_dispatchers.end(), watched) != m_dispatchers.end() &&
           watched->getDescriptor() == descriptor;
}

} // namespace KESHBase
