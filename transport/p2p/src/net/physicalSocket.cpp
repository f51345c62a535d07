#include "net/physicalSocket.h"

#include "base/log.h"
#include "net/errors.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <unistd.h>

#include <cerrno>

namespace KESHBase {

namespace {

sockaddr *asSockAddr(sockaddr_storage &storage)
{
    return reinterpret_cast<sockaddr *>(&storage);
}

bool queryAddress(int (*query)(int, sockaddr *, socklen_t *), int descriptor, socketAddress &address)
{
    sockaddr_storage storage = {};
    socklen_t size = sizeof storage;
    return query(descriptor, asSockAddr(storage), &size) == 0 && address.fromSockAddr(storage);
}

} // namespace

physicalSocket::physicalSocket(physicalSocketServer &server, int descriptor)
    : m_server(server), m_descriptor(descriptor)
{
    if (descriptor >= 0) {
        m_state = SOCKET_CONNECTED;
        m_enabledEvents = EVENT_READ | EVENT_WRITE;
    }
}

physicalSocket::~physicalSocket()
{
    physicalSocket::close();
}

int physicalSocket::noteResult(long result)
{
    m_error = result < 0 ? fromSystemError(errno) : 0;
    return static_cast<int>(result);
}

int physicalSocket::noteSendResult(long result)
{
    if (noteResult(result) < 0 && isBlockingError(m_error))
        enableEvents(EVENT_WRITE);
    return static_cast<int>(result);
}

bool physicalSocket::create(int type, int family)
{
    close();
    m_descriptor = noteResult(::socket(family, type | SOCK_CLOEXEC, 0));
    if (type != SOCK_STREAM)
        m_enabledEvents = EVENT_READ | EVENT_WRITE;
    return m_descriptor >= 0;
}

socketAddress physicalSocket::getLocalAddress() const
{
    socketAddress address;
    if (!queryAddress(getsockname, m_descriptor, address))
        P2P_LOG(ERROR, "GetLocalAddress: unable to get local addr, socket=%d", m_descriptor);
    return address;
}

socketAddress physicalSocket::getRemoteAddress() const
{
    socketAddress address;
    if (!queryAddress(getpeername, m_descriptor, address))
        P2P_LOG(ERROR, "GetRemoteAddress: unable to get remote addr, socket=%d", m_descriptor);
    return address;
}

int physicalSocket::bind(const socketAddress &address)
{
    sockaddr_storage storage;
    const socklen_t size = address.toSockAddr(storage);
    const int result = noteResult(::bind(m_descriptor, asSockAddr(storage), size));
    P2P_LOG(ERROR, "fd  %d bind %s err %d last error %d", m_descriptor, address.toString().c_str(), result, m_error);
    return result;
}

int physicalSocket::connect(const socketAddress &address)
{
    if (m_descriptor < 0 && !create(SOCK_STREAM, address.family()))
        return -1;
    socketAddress target = address;
    target.resolveLiteral(false);
    sockaddr_storage storage;
    const socklen_t size = target.toSockAddr(storage);
    const int result = noteResult(::connect(m_descriptor, asSockAddr(storage), size));
    if (result == 0) {
        m_state = SOCKET_CONNECTED;
    } else {
        P2P_LOG(ERROR, "fd  %d connect %s err %d last error %d", m_descriptor, target.toString().c_str(), result,
                m_error);
        if (isBlockingError(m_error)) {
            m_state = SOCKET_CONNECTING;
            enableEvents(EVENT_CONNECT);
        }
    }
    enableEvents(EVENT_READ | EVENT_WRITE);
    return result;
}

int physicalSocket::send(const void *data, std::size_t length)
{
    return noteSendResult(::send(m_descriptor, data, length, MSG_NOSIGNAL));
}

int physicalSocket::sendTo(const void *data, std::size_t length, const socketAddress &address)
{
    sockaddr_storage storage;
    const socklen_t size = address.toSockAddr(storage);
    return noteSendResult(::sendto(m_descriptor, data, length, MSG_NOSIGNAL, asSockAddr(storage), size));
}

int physicalSocket::recv(void *buffer, std::size_t size)
{
    const int result = noteResult(::recv(m_descriptor, buffer, size, 0));
    if (result == 0 && size != 0) {
        m_error = ERROR_WOULD_BLOCK;
        return -1;
    }
    if (result >= 0 || isBlockingError(m_error) || m_error == EINTR)
        enableEvents(EVENT_READ);
    else
        signalErrorEvent.emit(this, m_error);
    return result;
}

int physicalSocket::recvFrom(void *buffer, std::size_t size, socketAddress *sender)
{
    sockaddr_storage storage = {};
    socklen_t storageSize = sizeof storage;
    const int result = noteResult(::recvfrom(m_descriptor, buffer, size, 0, asSockAddr(storage), &storageSize));
    if (result >= 0 && sender)
        sender->fromSockAddr(storage);
    // An error here is about one datagram (an ICMP reply, a signal); the socket itself is still good.
    if (m_error != EBADF)
        enableEvents(EVENT_READ);
    return result;
}

int physicalSocket::listen(int backlog)
{
    const int result = noteResult(::listen(m_descriptor, backlog));
    if (result == 0)
        m_state = SOCKET_CONNECTING;
    enableEvents(EVENT_READ);
    return result;
}

std::unique_ptr<socket> physicalSocket::accept(socketAddress *peer)
{
    sockaddr_storage storage = {};
    socklen_t size = sizeof storage;
    const int accepted = noteResult(accept4(m_descriptor, asSockAddr(storage), &size, SOCK_CLOEXEC));
    if (accepted < 0)
        return nullptr;
    if (peer)
        peer->fromSockAddr(storage);
    enableEvents(EVENT_READ | EVENT_WRITE);
    return std::make_unique<socketDispatcher>(m_server, accepted);
}

int physicalSocket::close()
{
    const int result = m_descriptor < 0 ? 0 : noteResult(::close(m_descriptor));
    m_descriptor = -1;
    m_state = SOCKET_CLOSED;
    m_enabledEvents = 0;
    return result;
}

int physicalSocket::estimateMTU(std::uint16_t *mtu)
{
    if (!getRemoteAddress().hasIP()) {
        m_error = ERROR_NOT_CONNECTED;
        return -1;
    }
    *mtu = 1492;
    return 0;
}

int physicalSocket::setOption(int, int value)
{
    int family = AF_INET;
    socklen_t size = sizeof family;
    getsockopt(m_descriptor, SOL_SOCKET, SO_DOMAIN, &family, &size);
    const int mode = value == 1 ? IP_PMTUDISC_DO : value; // IPV6_PMTUDISC_DO has the same value
    if (family == AF_INET6)
        return noteResult(setsockopt(m_descriptor, IPPROTO_IPV6, IPV6_MTU_DISCOVER, &mode, sizeof mode));
    return noteResult(setsockopt(m_descriptor, IPPROTO_IP, IP_MTU_DISCOVER, &mode, sizeof mode));
}

socketDispatcher::socketDispatcher(physicalSocketServer &server, int descriptor) : physicalSocket(server, descriptor)
{
    if (descriptor >= 0)
        watch();
}

socketDispatcher::~socketDispatcher()
{
    m_server.remove(this);
}

bool socketDispatcher::create(int type, int family)
{
    if (!physicalSocket::create(type, family))
        return false;
    watch();
    return true;
}

void socketDispatcher::watch()
{
    fcntl(m_descriptor, F_SETFL, fcntl(m_descriptor, F_GETFL) | O_NONBLOCK);
    m_server.add(this);
}

void socketDispatcher::enableEvents(unsigned events)
{
    physicalSocket::enableEvents(events);
    m_server.markChanged(this);
}

int socketDispatcher::close()
{
    m_server.remove(this);
    return physicalSocket::close();
}

void socketDispatcher::onPreEvent(unsigned events)
{
    if (events & EVENT_CONNECT)
        m_state = SOCKET_CONNECTED;
}

void socketDispatcher::onEvent(unsigned events, int error)
{
    m_enabledEvents &= ~events;
    m_server.markChanged(this);
    if (events & EVENT_READ)
        signalReadEvent.emit(this);
    if (events & EVENT_WRITE)
        signalWriteEvent.emit(this);
    if (events & EVENT_CONNECT)
        signalConnectEvent.emit(this);
    if (events & EVENT_CLOSE) {
        m_enabledEvents = 0; // a failed connection stays ready for ever
        signalCloseEvent.emit(this, error);
    }
}

} // namespace KESHBase
