/*
 * Keeps one blocking socket for a receiving thread and its senders. Senders take turns under
 * m_sending, while receive() does without the lock and so holds nobody up. shutdown() wakes
 * waiting threads; the descriptor is closed only under the lock.
 */
#include "sockets/Connection.h"

#include "sockets/Sockets.h"

#include <PlatformOs/KeepAlive.h>

#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>

namespace netsdk {

void Connection::open(int socket)
{
    close();
    set_nonblocking(socket, false);
    os::enableKeepAlive(socket);
    std::lock_guard lock(m_sending);
    m_socket = socket;
}

void Connection::close()
{
    // Comes before the lock, because a waiting send() holds it for up to 2 seconds and the
    // shutdown ends that wait.
    if (m_socket != -1)
        shutdown(m_socket, SHUT_RDWR);
    std::lock_guard lock(m_sending);
    if (m_socket != -1)
        ::close(m_socket);
    m_socket = -1;
}

bool Connection::send(std::string_view message)
{
    using namespace std::chrono;
    std::lock_guard lock(m_sending);
    // One deadline for the whole message, however many pieces it takes.
    const auto end = steady_clock::now() + seconds(2);
    while (!message.empty() && m_socket != -1) {
        const ssize_t sent = ::send(m_socket, message.data(), message.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (sent > 0) {
            message.remove_prefix(std::size_t(sent));
            continue;
        }
        const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        const bool isFull = sent < 0 && (errno == EAGAIN || errno == EWOULDBLOCK);
        if ((isFull && left > 0 && wait_socket(m_socket, true, int(left)) > 0) || (sent < 0 && errno == EINTR))
            continue;
        // After half a message the peer would take the next one for its rest, so both directions
        // end.
        shutdown(m_socket, SHUT_RDWR);
        return false;
    }
    return m_socket != -1;
}

long Connection::receive(void *buffer, std::size_t size)
{
    ssize_t received = -1;
    do
        received = recv(m_socket, buffer, size, 0);
    while (received < 0 && errno == EINTR);
    return received;
}

void Connection::endReceiving()
{
    shutdown(m_socket, SHUT_RD);
}

} // namespace netsdk
