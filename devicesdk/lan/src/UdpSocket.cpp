#include "UdpSocket.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace {

constexpr std::size_t largestDatagram = 65535;

sockaddr_in addressOf(in_addr host, int port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr = host;
    return address;
}

} // namespace

bool UdpSocket::open()
{
    close();
    m_descriptor = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    return isOpen();
}

void UdpSocket::close()
{
    if (isOpen())
        ::close(m_descriptor);
    m_descriptor = -1;
}

bool UdpSocket::setOption(int level, int name, const void *value, unsigned size)
{
    return setsockopt(m_descriptor, level, name, value, size) == 0;
}

bool UdpSocket::allowBroadcast()
{
    const int on = 1;
    return setOption(SOL_SOCKET, SO_BROADCAST, &on, sizeof on);
}

bool UdpSocket::shareAddress()
{
    const int on = 1;
    return setOption(SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
}

bool UdpSocket::joinGroup(const char *group, const std::string &from)
{
    ip_mreq membership{};
    return inet_pton(AF_INET, group, &membership.imr_multiaddr) == 1 &&
           inet_pton(AF_INET, from.c_str(), &membership.imr_interface) == 1 &&
           setOption(IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership, sizeof membership);
}

bool UdpSocket::bind(int port)
{
    const sockaddr_in address = addressOf({INADDR_ANY}, port);
    return ::bind(m_descriptor, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
}

bool UdpSocket::send(const std::string &bytes, const std::string &host, int port, const std::string &from)
{
    in_addr parsed{};
    in_pktinfo source{};
    if (inet_pton(AF_INET, host.c_str(), &parsed) != 1 || inet_pton(AF_INET, from.c_str(), &source.ipi_spec_dst) != 1)
        return false;
    sockaddr_in address = addressOf(parsed, port);
    iovec content{const_cast<char *>(bytes.data()), bytes.size()};
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof source)]{};
    msghdr message{&address, sizeof address, &content, 1, control, sizeof control, 0};
    cmsghdr *const option = CMSG_FIRSTHDR(&message);
    option->cmsg_level = IPPROTO_IP;
    option->cmsg_type = IP_PKTINFO;
    option->cmsg_len = CMSG_LEN(sizeof source);
    std::memcpy(CMSG_DATA(option), &source, sizeof source);
    return sendmsg(m_descriptor, &message, MSG_DONTWAIT) > 0;
}

std::optional<Datagram> UdpSocket::receive(Clock::time_point end)
{
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
    pollfd entry{m_descriptor, POLLIN, 0};
    if (poll(&entry, 1, static_cast<int>(std::max<std::int64_t>(left, 0))) != 1)
        return std::nullopt;
    Datagram datagram{std::string(largestDatagram, '\0'), std::string(INET_ADDRSTRLEN, '\0')};
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    const ssize_t length = recvfrom(m_descriptor, datagram.bytes.data(), datagram.bytes.size(), MSG_DONTWAIT,
                                    reinterpret_cast<sockaddr *>(&sender), &size);
    if (length < 0)
        return std::nullopt;
    datagram.bytes.resize(static_cast<std::size_t>(length));
    datagram.sender = inet_ntop(AF_INET, &sender.sin_addr, datagram.sender.data(), INET_ADDRSTRLEN);
    return datagram;
}
