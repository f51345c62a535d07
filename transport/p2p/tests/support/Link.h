#pragma once

#include <IceServers/UdpLoop.h>

#include <random>

// A simulated network between UDP ports on 127.0.0.1. What is sent to a port's alias reaches that port, and appears to
// come from the sender's alias.
class Link
{
public:
    struct Quality
    {
        double loss = 0, duplication = 0, reordering = 0; // probabilities
        std::chrono::milliseconds delay{0};
        double bitsPerSecond = 0; // for each direction; 0 is unlimited
    };

    void setQuality(const Quality &quality)
    {
        const auto lock = m_loop.lock();
        m_quality = quality;
    }

    int aliasOf(int port)
    {
        const auto lock = m_loop.lock();
        return alias(port);
    }

    // Sends to every port on the link, once from each alias.
    void broadcast(std::string_view datagram)
    {
        const auto lock = m_loop.lock();
        for (const auto &receiver : m_aliases) {
            for (const auto &sender : m_aliases)
                m_loop.send(sender.second, testbed::UdpLoop::loopback(receiver.first), datagram);
        }
    }

private:
    using Clock = testbed::UdpLoop::Clock;

    int alias(int port)
    {
        if (!m_aliases.count(port)) {
            m_aliases[port] = m_loop.open(0, [this, port](std::string_view datagram, const sockaddr_in &sender) {
                forward(alias(ntohs(sender.sin_port)), port, std::string(datagram));
            });
        }
        return m_aliases[port];
    }

    bool happens(double probability) { return std::bernoulli_distribution(probability)(m_random); }

    void forward(int from, int to, const std::string &datagram)
    {
        const int ipAndUdpHeaders = 28;
        if (happens(m_quality.loss))
            return;
        Clock::time_point &sent = m_busyUntil[to];
        sent = std::max(sent, Clock::now());
        if (m_quality.bitsPerSecond > 0)
            sent += std::chrono::nanoseconds(long((datagram.size() + ipAndUdpHeaders) * 8e9 / m_quality.bitsPerSecond));
        for (int copies = happens(m_quality.duplication) ? 2 : 1; copies > 0; --copies) {
            const std::chrono::milliseconds lateness(happens(m_quality.reordering) ? 2 : 0);
            m_loop.callAt(sent + m_quality.delay + lateness,
                          [=] { m_loop.send(from, testbed::UdpLoop::loopback(to), datagram); });
        }
    }

    Quality m_quality;
    std::mt19937 m_random{1};
    std::map<int, int> m_aliases;
    std::map<int, Clock::time_point> m_busyUntil;
    testbed::UdpLoop m_loop; // last, as its thread uses the others
};
