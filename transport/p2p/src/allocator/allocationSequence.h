#pragma once

#include "relay/relayPort.h"

#include <set>

namespace KESHP2P {

class basicPortAllocatorSession;

struct portConfiguration : KESHBase::messageData
{
    struct relayServer
    {
        std::vector<protocolAddress> addresses;
        float preference = 0;
    };

    relayAccount account;
    std::vector<relayServer> relayServers;
    std::vector<socketAddress> stunServers;
};

// Creates the ports of one network in steps: host and STUN ports first, relay ports once the session is running.
class allocationSequence : public KESHBase::messageHandler
{
public:
    allocationSequence(basicPortAllocatorSession &owner, const KESHBase::network &network,
                       const portConfiguration &configuration);

    const KESHBase::network &getNetwork() const { return m_network; }
    bool isProtocolEnabled(const std::string &name) const;

    void start();
    void stop();
    void runStep();
    void onMessage(KESHBase::message *) override { runStep(); }

private:
    enum { MSG_ALLOCATION_PHASE = 4 };

    void createUdpPort();
    void createStunPorts();
    void createRelayPorts();
    void enableProtocol(protocolType protocol);
    void scheduleStep();

    basicPortAllocatorSession &m_session;
    const KESHBase::network &m_network;
    const portConfiguration &m_configuration;
    const bool m_relayOnly;
    const int m_relayStep;
    bool m_running = false;
    int m_step = 0;
    std::set<protocolType> m_enabledProtocols;
};

} // namespace KESHP2P
