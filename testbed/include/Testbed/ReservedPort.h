#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace testbed {

// A TCP port on 127.0.0.1 that refuses connections until a server of this test listens there, as Qt's and FFmpeg's can.
// No other program gets it by chance meanwhile.
class ReservedPort
{
public:
    // A free port unless one is named.
    explicit ReservedPort(int port = 0)
    {
        const int on = 1;
        setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        sockaddr_in address{AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}, {}};
        auto *const name = reinterpret_cast<sockaddr *>(&address);
        socklen_t size = sizeof address;
        if (bind(m_socket, name, size) == 0 && getsockname(m_socket, name, &size) == 0)
            m_number = ntohs(address.sin_port);
    }
    ~ReservedPort() { close(m_socket); }
    ReservedPort(const ReservedPort &) = delete;
    ReservedPort &operator=(const ReservedPort &) = delete;

    int number() const { return m_number; } // 0 when the port is in use

private:
    const int m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int m_number = 0;
};

} // namespace testbed
