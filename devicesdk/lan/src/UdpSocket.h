#pragma once

#include <chrono>
#include <optional>
#include <string>

struct Datagram
{
    std::string bytes;
    std::string sender; // its dotted address
};

// A UDP socket over IPv4. Every operation fails quietly while it is not open.
class UdpSocket
{
public:
    using Clock = std::chrono::steady_clock;

    UdpSocket() = default;
    ~UdpSocket() { close(); }
    UdpSocket(const UdpSocket &) = delete;
    UdpSocket &operator=(const UdpSocket &) = delete;

    bool open();
    void close();
    bool isOpen() const { return m_descriptor != -1; }
    int descriptor() const { return m_descriptor; }

    bool allowBroadcast();
    bool shareAddress();
    // On the network of this local address.
    bool joinGroup(const char *group, const std::string &from);
    bool bind(int port);

    // With a local address in `from`, a broadcast or multicast goes out on its network, whatever the routes say.
    bool send(const std::string &bytes, const std::string &address, int port, const std::string &from = "0.0.0.0");

    // The next datagram, or nothing when none arrives until `end`.
    std::optional<Datagram> receive(Clock::time_point end = {});

private:
    bool setOption(int level, int name, const void *value, unsigned size);

    int m_descriptor = -1;
};
