#include "net/physicalSocketServer.h"

#include "base/clock.h"
#include "base/log.h"
#include "net/errors.h"
#include "net/loopbackPipe.h"
#include "net/physicalSocket.h"

#include <poll.h>
#include <sys/epoll.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <utility>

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

std::uint32_t wantedEvents(const dispatcher &watched)
{
    const unsigned requested = watched.getRequestedEvents();
    return (requested & EVENT_READ ? +EPOLLIN : 0u) | (requested & (EVENT_WRITE | EVENT_CONNECT) ? +EPOLLOUT : 0u);
}

void deliverEvents(dispatcher &watched, std::uint32_t reported)
{
    const bool failed = reported & (EPOLLERR | EPOLLHUP);
    const std::uint32_t ready = wantedEvents(watched) & (failed ? ~0u : reported);
    const bool connecting = watched.getRequestedEvents() & EVENT_CONNECT;

    int error = 0;
    socklen_t size = sizeof error;
    if (failed || connecting)
        getsockopt(watched.getDescriptor(), SOL_SOCKET, SO_ERROR, &error, &size);

    unsigned events = ready & EPOLLIN ? unsigned(EVENT_READ) : 0;
    if (ready & EPOLLOUT)
        events |= !connecting ? EVENT_WRITE : error == 0 ? EVENT_CONNECT : EVENT_CLOSE;
    watched.onPreEvent(events);
    watched.onEvent(events, fromSystemError(error));
}

} // namespace

physicalSocketServer::physicalSocketServer()
    : m_epoll(epoll_create1(EPOLL_CLOEXEC)), m_signaler(std::make_unique<signaler>(*this))
{
}

physicalSocketServer::~physicalSocketServer()
{
    m_signaler.reset();
    ::close(m_epoll);
}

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
    m_waiting = true;
    do {
        const int timeout = ms == kForever ? -1 : static_cast<int>(std::max<std::int64_t>(0, deadline - nowMs()));
        if (!(serveSockets ? serveAll(timeout) : serveSignaler(timeout)))
            return false;
    } while (m_waiting && (ms == kForever || nowMs() < deadline));
    return true;
}

bool physicalSocketServer::serveSignaler(int timeoutMs)
{
    pollfd entry = {m_signaler->getDescriptor(), POLLIN, 0};
    const int ready = poll(&entry, 1, timeoutMs);
    if (ready > 0)
        deliverEvents(*m_signaler, EPOLLIN);
    return ready >= 0 || errno == EINTR;
}

bool physicalSocketServer::serveAll(int timeoutMs)
{
    applyChanges();
    epoll_event events[256];
    const int ready = epoll_wait(m_epoll, events, std::size(events), timeoutMs);
    for (int i = 0; i < ready; ++i) {
        // An earlier handler may have closed it, and made a new socket at the same address.
        auto *watched = static_cast<dispatcher *>(events[i].data.ptr);
        if (isWatched(watched))
            deliverEvents(*watched, events[i].events);
    }
    return ready >= 0 || errno == EINTR;
}

// A read event that its handler has armed again costs no system call.
void physicalSocketServer::applyChanges()
{
    const std::lock_guard lock(m_lock);
    for (dispatcher *watched : m_changed) {
        epoll_event wanted = {wantedEvents(*watched), {watched}};
        const std::uint32_t before = std::exchange(m_dispatchers[watched], std::uint32_t(wanted.events));
        const int operation = before == 0 ? EPOLL_CTL_ADD : wanted.events == 0 ? EPOLL_CTL_DEL : EPOLL_CTL_MOD;
        if (before != wanted.events)
            epoll_ctl(m_epoll, operation, watched->getDescriptor(), &wanted);
    }
    m_changed.clear();
}

void physicalSocketServer::wakeUp()
{
    m_signaler->signal();
}

void physicalSocketServer::add(dispatcher *watched)
{
    const std::lock_guard lock(m_lock);
    m_dispatchers.emplace(watched, 0);
    m_changed.insert(watched);
}

void physicalSocketServer::remove(dispatcher *watched)
{
    const std::lock_guard lock(m_lock);
    m_changed.erase(watched);
    if (const auto entry = m_dispatchers.extract(watched); entry && entry.mapped() != 0)
        epoll_ctl(m_epoll, EPOLL_CTL_DEL, watched->getDescriptor(), nullptr);
}

void physicalSocketServer::markChanged(dispatcher *watched)
{
    const std::lock_guard lock(m_lock);
    if (m_dispatchers.count(watched))
        m_changed.insert(watched);
}

bool physicalSocketServer::isWatched(dispatcher *watched)
{
    const std::lock_guard lock(m_lock);
    const auto found = m_dispatchers.find(watched);
    return found != m_dispatchers.end() && found->second != 0;
}

} // namespace KESHBase
