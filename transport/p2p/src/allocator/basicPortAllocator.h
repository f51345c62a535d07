#pragma once

#include "allocator/portAllocator.h"
#include "relay/proxySettings.h"

namespace KESHP2P {

// Holds the server settings of one client. Its public fields are set before the first session and then belong to the
// network thread.
class basicPortAllocator : public portAllocator
{
public:
    basicPortAllocator(KESHBase::networkManager &manager, socketAddress stunServer,
                       std::vector<socketAddress> relayServers)
        : networks(manager), defaultStunServer(std::move(stunServer)), defaultRelayServers(std::move(relayServers))
    {
    }

    std::unique_ptr<portAllocatorSession> createSession() override;
    void setIceServers(const std::vector<iceServer> &servers) override;
    bool usesLoopback() const override { return networks.offersLoopback(); }

    void noteWritableConnection(bool viaRelay);
    // Relay ports are made at once, and not on demand, while nothing else has been seen to work.
    bool prefersRelay() const;

    KESHBase::networkManager &networks;
    const socketAddress defaultStunServer;
    const std::vector<socketAddress> defaultRelayServers;
    KESHBase::proxySettings proxy;
    bool relayOnly = false;
    std::uint16_t localPort = 0;

private:
    int m_bestConnectionMarker = -1; // -1 nothing worked yet, 0 a direct connection did, 1 only relayed ones
    std::mutex m_lock;               // guards m_iceServers
    std::vector<iceServer> m_iceServers;
};

} // namespace KESHP2P
