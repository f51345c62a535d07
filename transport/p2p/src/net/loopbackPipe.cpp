#include "net/loopbackPipe.h"

#include "base/log.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

namespace KESHBase {

namespace {

// Without SO_REUSEADDR: with it Linux may give two datagram sockets the same free port.
int openOnLoopback(int type, sockaddr_in &address)
{
    address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto *generic = reinterpret_cast<sockaddr *>(&address);
    const int descriptor = ::socket(AF_INET, type | SOCK_CLOEXEC, 0);
    if (descriptor < 0 || (::bind(descriptor, generic, size) == 0 && getsockname(descriptor, generic, &size) == 0))
        return descriptor;
    ::close(descriptor);
    return -1;
}

bool connectTo(int descriptor, const sockaddr_in &address)
{
    return ::connect(descriptor, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
}

} // namespace

int loopbackPipe::create(int type)
{
    close();
    if ((type == SOCK_STREAM && connectStreams()) || (type == SOCK_DGRAM && connectDatagrams()))
        return 0;
    close();
    return -1;
}

bool loopbackPipe::connectStreams()
{
    sockaddr_in address;
    const int listener = openOnLoopback(SOCK_STREAM, address);
    if (listener < 0)
        return false;
    m_sockets[0] = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (::listen(listener, SOMAXCONN) == 0 && connectTo(m_sockets[0], address))
        m_sockets[1] = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
    ::close(listener);
    return m_sockets[1] >= 0;
}

bool loopbackPipe::connectDatagrams()
{
    sockaddr_in addresses[2];
    for (int i = 0; i < 2; ++i)
        m_sockets[i] = openOnLoopback(SOCK_DGRAM, addresses[i]);
    return connectTo(m_sockets[0], addresses[1]) && connectTo(m_sockets[1], addresses[0]);
}

void loopbackPipe::close()
{
    for (int i = 0; i < 2; ++i) {
        if (m_sockets[i] >= 0 && ::close(m_sockets[i]) != 0)
            P2P_LOG(ERROR, "loopbackPipe::close fd[%d]=%d, err=%d\n", i, m_sockets[i], errno);
        m_sockets[i] = -1;
    }
}

} // namespace KESHBase
