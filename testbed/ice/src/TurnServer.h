#pragma once

#include "StunPacket.h"

#include <IceServers/IceServers.h>
#include <IceServers/UdpLoop.h>

namespace testbed {

// Allocate, Refresh and ChannelBind of RFC 5766. As in the service's relay, ChannelData has the length 0 and its
// payload runs to the end of the datagram. Used under the loop's lock.
class TurnServer
{
public:
    explicit TurnServer(UdpLoop &loop) : m_loop(loop) {}

    void listen(int wantedPort);
    void expireNonce() { ++m_nonceNumber; }

    int port = 0;
    int longestLifetime = 600;
    IceServers::RelayCounts counts;

private:
    struct Allocation
    {
        sockaddr_in client;
        int relayedPort;
        UdpLoop::Clock::time_point expiry;
        std::map<unsigned, sockaddr_in> channels;
    };

    void onClientDatagram(std::string_view datagram, const sockaddr_in &client);
    void onPeerDatagram(const std::string &clientId, std::string_view datagram, const sockaddr_in &peer);
    // These return an error code, 0 for success.
    int authenticate(const StunPacket &request, const std::string &key) const;
    int allocate(const StunPacket &request, const sockaddr_in &client, StunPacket &response);
    int refresh(const StunPacket &request, Allocation &allocation, StunPacket &response);
    int bindChannel(const StunPacket &request, Allocation &allocation);
    void grantLifetime(const StunPacket &request, Allocation &allocation, StunPacket &response) const;
    void dropExpired();
    std::string nonce() const { return "nonce-" + std::to_string(m_nonceNumber); }

    UdpLoop &m_loop;
    int m_nonceNumber = 1;
    std::map<std::string, Allocation> m_allocations; // by the client's address
};

} // namespace testbed
