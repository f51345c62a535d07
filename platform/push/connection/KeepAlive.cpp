/*
 * Turns on keep-alive for connections to a peer by going through the process's open descriptors
 * and comparing the remote port of each with that of the peer.
 */
#include "KeepAlive.h"

#include <PlatformOs/KeepAlive.h>

#include <netdb.h>
#include <sys/socket.h>

#include <filesystem>

namespace {

// Empty for anything but a connected socket.
std::string peerPort(int descriptor)
{
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    char port[NI_MAXSERV] = "";
    if (getpeername(descriptor, reinterpret_cast<sockaddr *>(&address), &size) == 0 && address.ss_family != AF_UNIX)
        getnameinfo(reinterpret_cast<sockaddr *>(&address), size, nullptr, 0, port, sizeof port, NI_NUMERICSERV);
    return port;
}

} // namespace

void enableKeepAlive(const std::string &peer)
{
    const std::string port = peer.substr(peer.rfind(':') + 1);
    // gRPC does not tell which sockets it uses.
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator("/proc/self/fd", error)) {
        const int descriptor = std::stoi(entry.path().filename());
        // An empty port would otherwise match every descriptor that is not a connected socket.
        if (!port.empty() && peerPort(descriptor) == port)
            os::enableKeepAlive(descriptor);
    }
}
