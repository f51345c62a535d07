#include <PlatformOs/LocalSocket.h>

#include <poll.h>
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

bool hasHungUp(int socket)
{
    pollfd end{socket, 0, 0};
    return poll(&end, 1, 0) > 0;
}

} // namespace os
