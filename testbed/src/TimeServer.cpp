/*
 * Answers SNTP requests over UDP from a thread of its own, which runs from the end of the
 * constructor to the destructor. The offset is atomic, so it may change between two replies.
 */
#include "TimeServer.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <ctime>
#include <stdexcept>
#include <string>

namespace testbed {

namespace {

constexpr std::int64_t secondsFrom1900To1970 = 2208988800;
enum Mode { ClientMode = 3, ServerMode = 4 };

struct Timestamp
{
    std::uint32_t seconds, fraction; // big-endian
};

struct Packet
{
    std::uint8_t versionAndMode, stratum, poll, precision;
    std::uint32_t rootDelay, rootDispersion, referenceId;
    Timestamp reference, originate, receive, transmit;
};
// Packets are received into and sent from this struct as they are, so it must have no padding.
static_assert(sizeof(Packet) == 48);

} // namespace

TimeServer::TimeServer(int port) : m_socket(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    auto *name = reinterpret_cast<sockaddr *>(&address);
    // getsockname() fills in the port that the system chose for 0.
    if (bind(m_socket, name, size) != 0 || getsockname(m_socket, name, &size) != 0) {
        // The destructor does not run after a throw here, so the socket is closed by hand.
        close(m_socket);
        throw std::runtime_error("the UDP port " + std::to_string(port) + " of the time server is in use");
    }
    m_port = ntohs(address.sin_port);
    m_thread = std::thread(&TimeServer::serve, this);
}

TimeServer::~TimeServer()
{
    // Must precede shutdown(), so that the woken thread finds it set. The socket is closed after
    // the join, when nobody uses the descriptor any more.
    m_stopping = true;
    shutdown(m_socket, SHUT_RDWR); // wakes recvfrom
    m_thread.join();
    close(m_socket);
}

void TimeServer::serve()
{
    for (;;) {
        Packet packet{};
        sockaddr_in client{};
        socklen_t size = sizeof client;
        auto *sender = reinterpret_cast<sockaddr *>(&client);
        const ssize_t length = recvfrom(m_socket, &packet, sizeof packet, 0, sender, &size);
        if (m_stopping)
            return;
        if (length != sizeof packet || (packet.versionAndMode & 7) != ClientMode) {
            std::fputs("The time server ignores a datagram that is not a client's request of 48 bytes.\n", stderr);
            continue;
        }

        // Keeps the version of the client and sets the mode: 0x23, version 4 from a client,
        // becomes 0x24.
        packet.versionAndMode = (packet.versionAndMode & 0x38) | ServerMode;
        packet.stratum = 1;
        // The client recognises the reply by its own transmit time, which must be saved before the
        // line below overwrites it.
        packet.originate = packet.transmit;
        const Timestamp now{htonl(std::uint32_t(std::time(nullptr) + m_offset + secondsFrom1900To1970)), 0};
        packet.reference = packet.receive = packet.transmit = now;
        sendto(m_socket, &packet, sizeof packet, 0, sender, size);
    }
}

} // namespace testbed
