#include "allocator/allocationSequence.h"

#include "allocator/basicPortAllocatorSession.h"
#include "base/log.h"
#include "ports/stunPort.h"

namespace KESHP2P {

namespace {

const int allocationStepDelayMs = 10;
const float hostPreference = 1.0f, stunPreference = 0.9f, relayPreference = 0.5f;

} // namespace

allocationSequence::allocationSequence(basicPortAllocatorSession &owner, const KESHBase::network &network,
                                       const portConfiguration &configuration)
    : m_session(owner)
    , m_network(network)
    , m_configuration(configuration)
    , m_relayOnly(owner.allocator().relayOnly)
    , m_relayStep(owner.allocator().prefersRelay() ? 0 : 1)
{
}

void allocationSequence::start()
{
    m_running = true;
    scheduleStep();
}

void allocationSequence::stop()
{
    m_running = false;
    m_session.getThread().clear(this);
}

void allocationSequence::scheduleStep()
{
    if (m_running && m_step <= m_relayStep)
        m_session.getThread().postDelayed(allocationStepDelayMs, this, MSG_ALLOCATION_PHASE);
}

void allocationSequence::runStep()
{
    if (m_step == 0 && !m_relayOnly) {
        P2P_LOG(INFO, "%s allocation Phase=%s,Step= %d", m_network.toString().c_str(), "Udp", m_step);
        createUdpPort();
        createStunPorts();
        enableProtocol(PROTO_UDP);
    }
    if (m_step == m_relayStep) {
        P2P_LOG(INFO, "%s allocation Phase=%s,Step= %d", m_network.toString().c_str(), "Relay", m_step);
        createRelayPorts();
        if (m_relayOnly)
            enableProtocol(PROTO_UDP);
    }
    ++m_step;
    scheduleStep();
}

void allocationSequence::createUdpPort()
{
    if (m_session.hasFlag(ALLOCATOR_DISABLE_UDP))
        return;
    const socketAddress local(m_network.ip, m_session.allocator().localPort);
    m_session.addAllocatedPort(new udpPort(m_session.getThread(), m_network, local), hostPreference, *this, true);
}

void allocationSequence::createStunPorts()
{
    if (m_session.hasFlag(ALLOCATOR_DISABLE_STUN) || m_configuration.stunServers.empty())
        return;
    for (const socketAddress &server : m_configuration.stunServers) {
        if (server.family() == m_network.ip.family()) {
            auto *created = new stunPort(m_session.getThread(), m_network, socketAddress(m_network.ip, 0), server);
            return m_session.addAllocatedPort(created, stunPreference, *this, true);
        }
    }
    P2P_LOG(ERROR, "%s has no compatible stunserver found!", m_network.ip.toString().c_str());
}

void allocationSequence::createRelayPorts()
{
    if (m_session.hasFlag(ALLOCATOR_DISABLE_RELAY))
        return;
    for (const auto &relay : m_configuration.relayServers) {
        for (const protocolAddress &server : relay.addresses) {
            if (server.address.family() != m_network.ip.family())
                continue;
            auto *created = new relayPort(m_session.getThread(), m_network, socketAddress(m_network.ip, 0),
                                          m_configuration.account);
            m_session.addAllocatedPort(created, relay.preference + relayPreference, *this, false);
            created->addServerAddress(server);
            created->prepareAddress();
        }
    }
}

void allocationSequence::enableProtocol(protocolType protocol)
{
    if (m_enabledProtocols.insert(protocol).second)
        m_session.onProtocolEnabled(*this, protocol);
}

bool allocationSequence::isProtocolEnabled(const std::string &name) const
{
    protocolType protocol;
    return stringToProtocol(name, protocol) && m_enabledProtocols.count(protocol);
}

} // namespace KESHP2P
