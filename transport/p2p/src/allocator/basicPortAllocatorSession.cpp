#include "allocator/basicPortAllocatorSession.h"

#include "base/log.h"
#include "base/random.h"
#include "ports/connection.h"

#include <Deployment/Deployment.h>

#include <algorithm>

namespace KESHP2P {

basicPortAllocatorSession::~basicPortAllocatorSession()
{
    for (const portEntry &entry : m_ports)
        delete entry.allocated;
}

void basicPortAllocatorSession::getInitialPorts()
{
    m_thread = KESHBase::thread::currentThread();
    m_thread->post(this, MSG_CONFIG_START);
    if (hasFlag(ALLOCATOR_ENABLE_SHAKE))
        scheduleShake();
}

void basicPortAllocatorSession::startGetAllPorts()
{
    m_running = true;
    for (const auto &sequence : m_sequences)
        sequence->start();
    for (const portEntry &entry : m_ports)
        entry.allocated->start();
}

void basicPortAllocatorSession::stopGetAllPorts()
{
    m_running = false;
    m_thread->clear(this, MSG_ALLOCATE);
    for (const auto &sequence : m_sequences)
        sequence->stop();
}

void basicPortAllocatorSession::onMessage(KESHBase::message *msg)
{
    switch (msg->messageId) {
    case MSG_CONFIG_START:
        return buildConfiguration();
    case MSG_CONFIG_READY:
        m_configurations.emplace_back(static_cast<portConfiguration *>(msg->data.release()));
        if (m_allocator.proxy.type != KESHBase::proxySettings::PROXY_NONE)
            KESHBase::proxySettings::processWide() = m_allocator.proxy;
        return m_thread->post(this, MSG_ALLOCATE);
    case MSG_ALLOCATE:
        return onAllocate();
    case MSG_SHAKE:
        return onShake();
    }
}

void basicPortAllocatorSession::buildConfiguration()
{
    auto configuration = std::make_unique<portConfiguration>();
    for (const iceServer &server : m_iceServers) {
        const socketAddress address(server.address, static_cast<std::uint16_t>(server.port));
        if (!address.hasIP() || server.port != address.port())
            continue;
        if (server.type == iceServer::TYPE_STUN) {
            configuration->stunServers.push_back(address);
        } else if (server.type == iceServer::TYPE_RELAY) {
            if (configuration->relayServers.empty())
                configuration->account = {server.username, server.password};
            configuration->relayServers.push_back({{{address, PROTO_UDP}}});
        }
    }
    if (configuration->relayServers.empty())
        return useDefaultConfiguration();
    if (configuration->stunServers.empty())
        configuration->stunServers.push_back(m_allocator.defaultStunServer);
    m_thread->post(this, MSG_CONFIG_READY, std::move(configuration));
}

void basicPortAllocatorSession::useDefaultConfiguration()
{
    auto configuration = std::make_unique<portConfiguration>();
    configuration->account = {deployment::text("peerToPeer.relayUser"), deployment::text("peerToPeer.relayPassword")};
    configuration->stunServers.push_back(m_allocator.defaultStunServer);
    for (const socketAddress &address : m_allocator.defaultRelayServers)
        configuration->relayServers.push_back({{{address, PROTO_UDP}}});
    m_thread->post(this, MSG_CONFIG_READY, std::move(configuration));
}

void basicPortAllocatorSession::onAllocate()
{
    for (const KESHBase::network *network : m_allocator.networks.getNetworks()) {
        const auto servesIt = [&](const auto &sequence) { return &sequence->getNetwork() == network; };
        if (std::any_of(m_sequences.begin(), m_sequences.end(), servesIt))
            continue;
        m_sequences.push_back(std::make_unique<allocationSequence>(*this, *network, *m_configurations.back()));
        m_sequences.back()->runStep();
        if (m_running)
            m_sequences.back()->start();
    }
}

void basicPortAllocatorSession::addAllocatedPort(port *added, float preference, allocationSequence &sequence,
                                                 bool prepare)
{
    added->setPreference(preference);
    added->setGeneration(generation);
    m_ports.push_back({added, &sequence, false});
    added->signalAddressReady.connect(this, &basicPortAllocatorSession::onAddressReady);
    added->signalConnectionCreated.connect(this, &basicPortAllocatorSession::onConnectionCreated);
    added->signalDestroyed.connect(this, &basicPortAllocatorSession::onPortDestroyed);
    P2P_LOG(ERROR, "%s added port to allocator", added->toString().c_str());
    if (prepare)
        added->prepareAddress();
    if (m_running)
        added->start();
}

std::vector<basicPortAllocatorSession::portEntry>::iterator basicPortAllocatorSession::findEntry(const port *wanted)
{
    return std::find_if(m_ports.begin(), m_ports.end(),
                        [&](const portEntry &each) { return each.allocated == wanted; });
}

void basicPortAllocatorSession::onAddressReady(port *ready)
{
    const auto entry = findEntry(ready);
    if (entry == m_ports.end() || entry->ready)
        return;
    entry->ready = true;
    const allocationSequence &sequence = *entry->sequence;
    signalPortReady.emit(this, ready);

    std::vector<candidate> enabled;
    for (const candidate &each : ready->candidates()) {
        if (sequence.isProtocolEnabled(each.protocol))
            enabled.push_back(each);
    }
    if (!enabled.empty())
        signalCandidatesReady.emit(this, enabled);
}

void basicPortAllocatorSession::onProtocolEnabled(const allocationSequence &sequence, protocolType protocol)
{
    std::vector<candidate> enabled;
    for (const portEntry &entry : m_ports) {
        if (!entry.ready || entry.sequence != &sequence)
            continue;
        for (const candidate &each : entry.allocated->candidates()) {
            if (each.protocol == protocolToString(protocol))
                enabled.push_back(each);
        }
    }
    if (!enabled.empty())
        signalCandidatesReady.emit(this, enabled);
}

void basicPortAllocatorSession::onPortDestroyed(port *destroyed)
{
    if (const auto entry = findEntry(destroyed); entry != m_ports.end())
        m_ports.erase(entry);
    P2P_LOG(INFO, "port(%p) %s removed port from allocator %d remaining", destroyed, destroyed->toString().c_str(),
            static_cast<int>(m_ports.size()));
}

void basicPortAllocatorSession::onConnectionCreated(port *, connection *created)
{
    created->signalStateChange.connect(this, &basicPortAllocatorSession::onConnectionStateChange);
}

void basicPortAllocatorSession::onConnectionStateChange(connection *changed)
{
    const candidate &local = changed->localCandidate();
    if (changed->writeState() == connection::WRITABLE)
        m_allocator.noteWritableConnection(local.type == RELAY_PORT_TYPE &&
                                           local.protocol == protocolToString(PROTO_UDP));
}

void basicPortAllocatorSession::scheduleShake()
{
    m_thread->postDelayed(45000 + KESHBase::createRandomId() % 45001, this, MSG_SHAKE);
}

void basicPortAllocatorSession::onShake()
{
    P2P_LOG(INFO, ">>>>> SHAKE <<<<< >>>>> SHAKE <<<<< >>>>> SHAKE <<<<<");
    int readyPorts = 0;
    std::vector<connection *> connections;
    for (const portEntry &entry : m_ports) {
        if (!entry.ready)
            continue;
        ++readyPorts;
        for (connection *each : entry.allocated->connections())
            connections.push_back(each);
    }
    P2P_LOG(INFO, ">>>>> destroying %d  ports and %d connections", readyPorts, static_cast<int>(connections.size()));
    for (connection *each : connections)
        each->destroy();
    if (m_running || readyPorts > 0)
        scheduleShake();
}

} // namespace KESHP2P
