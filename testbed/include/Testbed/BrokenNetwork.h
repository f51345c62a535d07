#pragma once

#include <linux/filter.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

// Networks that lose packets, for tests. Needs no library.
namespace testbed {

// From now on this socket receives nothing and acknowledges nothing, as when a cable is pulled.
inline void silence(int socket)
{
    sock_filter dropAll = BPF_STMT(BPF_RET | BPF_K, 0);
    const sock_fprog program{1, &dropAll};
    setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program);
}

// While this exists, nobody gets an answer from a port of the IPv6 loopback address, not even a refusal. The same port
// works over IPv4.
class BrokenIPv6
{
public:
    explicit BrokenIPv6(int port) : m_socket(socket(AF_INET6, SOCK_STREAM, 0))
    {
        const int on = 1;
        setsockopt(m_socket, IPPROTO_IPV6, IPV6_V6ONLY, &on, sizeof on);
        silence(m_socket);
        const sockaddr_in6 address{AF_INET6, htons(port), 0, in6addr_loopback, 0};
        m_isReady = bind(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0 &&
                    listen(m_socket, 1) == 0;
    }
    ~BrokenIPv6() { close(m_socket); }
    BrokenIPv6(const BrokenIPv6 &) = delete;
    BrokenIPv6 &operator=(const BrokenIPv6 &) = delete;

    // False when the machine has no IPv6.
    bool isReady() const { return m_isReady; }

private:
    const int m_socket;
    bool m_isReady = false;
};

} // namespace testbed
