#include <PlatformOs/LocalSocket.h>

#include "Descriptor.h"

#include <fcntl.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace os {

Peer peerOf(int socket)
{
    ucred credentials = {};
    socklen_t size = sizeof credentials;
    if (getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &credentials, &size) != 0)
        return {};
    return {credentials.pid, credentials.uid == geteuid()};
}

int secondDescriptor(int socket)
{
    return fcntl(socket, F_DUPFD_CLOEXEC, 0);
}

std::string closeAndTakeRest(int socket)
{
    const Descriptor own(socket);
    int count = 0;
    if (ioctl(socket, FIONREAD, &count) != 0)
        return {};
    std::string bytes(count, '\0');
    const ssize_t taken = recv(socket, bytes.data(), bytes.size(), MSG_DONTWAIT);
    bytes.resize(taken > 0 ? taken : 0);
    return bytes;
}

} // namespace os
