#include "relay/relayPort.h"

#include "base/log.h"
#include "base/random.h"
#include "net/errors.h"
#include "ports/connection.h"
#include "relay/proxySettings.h"
#include "relay/relayEntry.h"

#include <utility>

namespace KESHP2P {

relayPort::relayPort(KESHBase::thread &thread, const KESHBase::network &network, const socketAddress &localAddress,
                     relayAccount account)
    : port(thread, RELAY_PORT_TYPE, network)
    , m_localAddress(localAddress)
    , m_account(std::move(account))
    , m_channels(channelTable::firstNumber + (KESHBase::createRandomId() & 0x3FFF))
{
    if (m_account.cookie.empty())
        m_account.cookie = "\x72\xC6\x4B\xC6";
    m_entries.push_back(std::make_unique<relayEntry>(*this, socketAddress(), 0));
}

relayPort::~relayPort()
{
    m_entries.clear();
}

void relayPort::addServerAddress(const protocolAddress &server)
{
    if (server.protocol == PROTO_SSLTCP && KESHBase::proxySettings::processWide().mayBlockUdp())
        m_serverAddresses.push_front(server);
    else
        m_serverAddresses.push_back(server);
}

void relayPort::prepareAddress()
{
    m_ready = false;
    m_entries.front()->connect();
}

void relayPort::addExternalAddress(const protocolAddress &external)
{
    const char *protocol = protocolToString(external.protocol);
    for (const candidate &each : candidates()) {
        if (each.address == external.address && each.protocol == protocol) {
            P2P_LOG(INFO, "Redundant relay address: %s@%s", protocol, external.address.toString().c_str());
            return;
        }
    }
    addAddress(external.address, protocol, false);
}

void relayPort::setReady()
{
    if (!std::exchange(m_ready, true))
        signalAddressReady.emit(this);
}

connection *relayPort::createConnection(const candidate &remote, candidateOrigin origin)
{
    if ((remote.protocol != protocolToString(PROTO_UDP) && origin != ORIGIN_THIS_PORT) ||
        remote.type == RELAY_PORT_TYPE)
        return nullptr;
    std::size_t index = 0;
    while (index < candidates().size() && candidates()[index].protocol != remote.protocol)
        ++index;
    return addConnection(new proxyConnection(*this, index < candidates().size() ? index : 0, remote));
}

relayEntry *relayPort::entryFor(const socketAddress &address, bool payload)
{
    for (const auto &entry : m_entries) {
        if (!entry->destination().hasIP() && (usesTurn() || payload))
            entry->setDestination(address);
        if (entry->destination() == address)
            return entry.get();
    }
    if (!payload)
        return nullptr;
    m_entries.push_back(std::make_unique<relayEntry>(*this, address, m_entries.front()->serverIndex()));
    m_entries.back()->connect();
    return m_entries.back().get();
}

int relayPort::sendTo(const char *data, std::size_t size, const socketAddress &address, bool payload)
{
    relayEntry *entry = entryFor(address, payload);
    if (!entry || !entry->isConnected())
        entry = m_entries.front().get();
    if (!entry->isConnected()) {
        m_error = KESHBase::ERROR_WOULD_BLOCK;
        return -1;
    }
    if (entry->send(data, size, address) > 0)
        return static_cast<int>(size);
    m_error = entry->getError();
    return -1;
}

int relayPort::setOption(int option, int value)
{
    int result = 0;
    for (const auto &entry : m_entries) {
        if (entry->setOption(option, value) < 0) {
            m_error = entry->getError();
            result = -1;
        }
    }
    m_socketOptions.emplace_back(option, value);
    return result;
}

} // namespace KESHP2P
