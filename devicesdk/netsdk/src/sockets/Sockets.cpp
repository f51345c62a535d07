/*
 * Wraps poll() and adds a time-out to connecting over IPv4. connectTo() creates a socket and gives
 * it to connect_with_timeout(), which waits through wait_socket() and thus poll_sockets().
 */
#include "sockets/Sockets.h"

#include "helpers/Log.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

namespace netsdk {

namespace {

constexpr int maxPolled = 63;
constexpr int connectTimeout = 2000;

} // namespace

int poll_sockets(PolledSocket *entries, int count, int timeoutMilliseconds)
{
    if (count > maxPolled)
        return -1;
    if (count <= 0)
        return 0;
    pollfd polled[maxPolled];
    for (int i = 0; i < count; ++i) {
        const std::int16_t requested = entries[i].requested;
        // SocketReadable consists of two bits, and either of them asks for POLLIN.
        polled[i] = {entries[i].socket,
                     short((requested & SocketReadable ? POLLIN : 0) | (requested & SocketWritable ? POLLOUT : 0)), 0};
    }
    const int ready = poll(polled, nfds_t(count), timeoutMilliseconds);
    if (ready < 0)
        return ready;
    for (int i = 0; i < count; ++i) {
        const short events = polled[i].revents;
        // A hang-up counts as readable, so that the caller goes on to receive and learns of the
        // end there.
        entries[i].returned =
            std::int16_t((events & (POLLIN | POLLHUP) ? SocketReadable : 0) | (events & POLLOUT ? SocketWritable : 0) |
                         (events & (POLLERR | POLLNVAL) ? SocketFailed : 0));
    }
    return ready;
}

int wait_socket(int socket, bool isForWriting, int timeoutMilliseconds)
{
    PolledSocket entry{socket, isForWriting ? SocketWritable : SocketReadable, 0};
    return poll_sockets(&entry, 1, timeoutMilliseconds);
}

void set_nonblocking(int socket, bool isOn)
{
    const int flags = fcntl(socket, F_GETFL);
    // Changes this one flag and keeps the others.
    fcntl(socket, F_SETFL, isOn ? flags | O_NONBLOCK : flags & ~O_NONBLOCK);
}

int connect_with_timeout(int socket, const sockaddr_in &address)
{
    // connect() would otherwise block for as long as the system likes. Now it reports EINPROGRESS,
    // and the socket becomes writable once the attempt is over.
    set_nonblocking(socket, true);
    if (connect(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0) {
        NETSDK_LOG("Connected");
        return 0;
    }
    int error = errno;
    if (error == EINPROGRESS) {
        socklen_t size = sizeof error;
        // A refused connection makes the socket ready too, so only SO_ERROR tells success from
        // failure.
        if (wait_socket(socket, true, connectTimeout) != 1)
            error = ETIMEDOUT;
        else if (getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0)
            return 0;
    }
    NETSDK_LOG("NOT Connected:%d", error);
    return -1;
}

bool parseAddress(const char *host, int port, sockaddr_in &address)
{
    address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(std::uint16_t(port));
    // Checks the port before narrowing: 65536 has become 0 in the address, but is refused here.
    return port > 0 && port <= 0xFFFF && inet_pton(AF_INET, host, &address.sin_addr) == 1;
}

int connectTo(const sockaddr_in &address)
{
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP);
    if (socket < 0) {
        NETSDK_LOG("socket() failure!");
        return -1;
    }
    // The socket returned is still non-blocking; Connection::open() changes that.
    if (connect_with_timeout(socket, address) == 0)
        return socket;
    NETSDK_LOG("connect_with_timeout failed");
    close(socket);
    return -1;
}

} // namespace netsdk
