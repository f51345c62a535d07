/*
 * Gathers local ports, pairs them with the peer's candidates and carries packets over the chosen
 * pair. `connect` posts the request for a first allocator session, whose ports arrive through
 * `onPortReady`. A new port is tried against the remembered remote candidates and a new candidate
 * against the present ports, so either may come first. A ping from an unknown address adds a
 * further candidate. New pairs end in `sortConnections`, which picks the connection that
 * `sendPacket` uses.
 */
#include "channel/p2pTransportChannel.h"

#include "base/log.h"
#include "net/errors.h"
#include "ports/connection.h"
#include "signalling/transport.h"

#include <algorithm>
#include <utility>

namespace KESHP2P {

namespace {

// Local ports pair with local candidates alone, STUN ports with anything but local ones, and relay
// ports with STUN candidates alone. A relay port and a relay candidate, for example, are not
// paired.
bool mayPair(const std::string &portType, const std::string &candidateType)
{
    if (portType == LOCAL_PORT_TYPE)
        return candidateType == LOCAL_PORT_TYPE;
    if (portType == STUN_PORT_TYPE)
        return candidateType != LOCAL_PORT_TYPE;
    return portType == RELAY_PORT_TYPE && candidateType == STUN_PORT_TYPE;
}

} // namespace

// The constructing thread must have a thread object, because the result of `currentThread` is
// dereferenced.
p2pTransportChannel::p2pTransportChannel(transport &owner, portAllocator &allocator)
    : m_transport(owner), m_allocator(allocator), m_thread(*KESHBase::thread::currentThread())
{
}

p2pTransportChannel::~p2pTransportChannel()
{
    // Otherwise connections that go away below would call `onConnectionDestroyed`, which may
    // switch the best connection and post a sort for a dying channel.
    for (connection *each : m_connections)
        each->signalDestroyed.disconnect(this);
    // Cleared here rather than by member destruction, which would destroy `m_ports` first, while a
    // port that goes away still reaches `onPortDestroyed` and that list.
    m_allocatorSessions.clear();
}

// Call it once: the ping and RTT messages post themselves again, so a second call would start a
// second pair of loops.
void p2pTransportChannel::connect()
{
    requestAllocatorSession();
    m_thread.post(this, MSG_PING);
    m_thread.post(this, MSG_RTT_REPORT);
}

void p2pTransportChannel::onMessage(KESHBase::message *msg)
{
    switch (msg->messageId) {
    case MSG_SORT:
        return sortConnections();
    case MSG_PING:
        return onPing();
    case MSG_REQUEST_SESSION:
        return requestAllocatorSession();
    case MSG_NEW_SESSION:
        // The flag merges requests. After two requests two messages are queued; the first creates
        // a session and clears the flag, the second does nothing.
        if (std::exchange(m_allocationRequested, false))
            addAllocatorSession(m_allocator.createSession());
        return;
    case MSG_RTT_REPORT:
        return reportRtt();
    }
}

void p2pTransportChannel::requestAllocatorSession()
{
    m_allocationRequested = true;
    m_thread.post(this, MSG_NEW_SESSION);
}

void p2pTransportChannel::addAllocatorSession(std::unique_ptr<portAllocatorSession> added)
{
    // Taken before the session is stored, so the first session gets generation 0 and the second 1.
    added->generation = static_cast<std::uint32_t>(m_allocatorSessions.size());
    portAllocatorSession &gatherer = *m_allocatorSessions.emplace_back(std::move(added));
    // Ports of older sessions get no new pairs from here on, except as the origin of an unknown
    // address. Their connections stay in `m_connections`.
    m_ports.clear();
    // Connected before gathering starts, so that a port reported during `getInitialPorts` is not
    // missed.
    gatherer.signalPortReady.connect(this, &p2pTransportChannel::onPortReady);
    gatherer.signalCandidatesReady.connect(this, &p2pTransportChannel::onCandidatesReady);
    gatherer.getInitialPorts();
    if (m_gatheringAllPorts)
        gatherer.startGetAllPorts();
}

void p2pTransportChannel::onPortReady(portAllocatorSession *, port *ready)
{
    // Options set before this port existed are applied before it gets a connection. A failure is
    // logged and the port is used anyway.
    for (const auto &[option, value] : m_options) {
        if (ready->setOption(option, value) < 0)
            P2P_LOG(WARNING, "%s setOption(%d,%d) failed: %d", ready->toString().c_str(), option, value,
                    ready->getError());
    }
    m_ports.push_back(ready);
    ready->signalUnknownAddress.connect(this, &p2pTransportChannel::onUnknownAddress);
    ready->signalDestroyed.connect(this, &p2pTransportChannel::onPortDestroyed);

    bool isPaired = false;
    for (const remoteCandidate &remote : m_remoteCandidates)
        isPaired |= createConnection(*ready, remote.value, remote.origin, false);
    if (isPaired)
        sortConnections();
}

void p2pTransportChannel::onCandidatesReady(portAllocatorSession *, const std::vector<candidate> &candidates)
{
    Json::Value elements;
    // When nothing could be written, nothing is signalled.
    if (transport::writeCandidates(candidates, elements))
        signalCandidatesReady.emit(this, elements);
}

void p2pTransportChannel::onPortDestroyed(port *destroyed)
{
    // Removes nothing for a port of an older session, which has already left the list.
    m_ports.erase(std::remove(m_ports.begin(), m_ports.end(), destroyed), m_ports.end());
    destroyed->signalUnknownAddress.disconnect(this);
    P2P_LOG(INFO, "removed port from p2p socket: %d remaining", static_cast<int>(m_ports.size()));
}

void p2pTransportChannel::onRemoteCandidate(const Json::Value &element)
{
    candidate remote;
    if (!m_transport.parseCandidate(element, remote))
        return;
    // The null origin marks a candidate from signalling. The result concerns an origin port, so it
    // is of no use here.
    createConnections(remote, nullptr, false);
    sortConnections();
}

// The peer is behind a NAT that shows us an address which its own STUN server did not see.
void p2pTransportChannel::onUnknownAddress(port *receiver, const socketAddress &source, const stunMessage &request,
                                           const std::string &remoteUsername)
{
    // The username ties the request to a peer candidate that signalling has already delivered;
    // without a match the request is refused.
    const auto known = std::find_if(m_remoteCandidates.begin(), m_remoteCandidates.end(),
                                    [&](const remoteCandidate &each) { return each.value.username == remoteUsername; });
    if (known == m_remoteCandidates.end())
        return receiver->sendBindingErrorResponse(request, source, STUN_ERROR_STALE_CREDENTIALS);

    // Keeps the username, type and preference of the known candidate and replaces its address
    // alone.
    candidate learned = known->value;
    learned.address = source;
    // The request itself shows that the peer's packets arrive, so the pair is marked as pinged.
    // Success is answered after the pair exists.
    if (!createConnections(learned, receiver, true))
        return receiver->sendBindingErrorResponse(request, source, STUN_ERROR_SERVER_ERROR);
    receiver->sendBindingResponse(request, source);
    sortConnections();
}

// Returns true when the port has a connection to this candidate, whether new or already there. A
// connection to the same address with a different candidate is left as it is and gives false.
bool p2pTransportChannel::createConnection(port &local, const candidate &remote, const port *origin, bool isReadable)
{
    connection *paired = local.getConnection(remote.address);
    if (paired && !paired->remoteCandidate().isEquivalent(remote)) {
        P2P_LOG(INFO, "attempt to change a remote candidate");
        return false;
    }
    if (!paired) {
        if (!mayPair(local.type(), remote.type))
            return false;
        paired = local.createConnection(remote, !origin            ? ORIGIN_SIGNALLING
                                                : origin == &local ? ORIGIN_THIS_PORT
                                                                   : ORIGIN_OTHER_PORT);
        if (!paired)
            return false;
        // Appended without regard to rank; callers sort once they have added all their pairs.
        m_connections.push_back(paired);
        paired->signalReadPacket.connect(this, &p2pTransportChannel::onReadPacket);
        paired->signalStateChange.connect(this, &p2pTransportChannel::onConnectionStateChange);
        paired->signalDestroyed.connect(this, &p2pTransportChannel::onConnectionDestroyed);
    }
    if (isReadable)
        paired->receivedPing();
    return true;
}

// Returns whether `origin` has a connection to the candidate afterwards.
bool p2pTransportChannel::createConnections(const candidate &remote, port *origin, bool isReadable)
{
    // A copy with the newest port first. The origin is added when it belongs to an older session
    // and so is missing from `m_ports`.
    std::vector<port *> ports(m_ports.rbegin(), m_ports.rend());
    if (origin && std::find(ports.begin(), ports.end(), origin) == ports.end())
        ports.push_back(origin);
    bool isOriginPaired = false;
    // `createConnection` stands before the comparison so that it runs for every port, not just the
    // origin. With a null origin the result stays false.
    for (port *each : ports)
        isOriginPaired |= createConnection(*each, remote, origin, isReadable) && each == origin;
    rememberRemoteCandidate(remote, origin);
    return isOriginPaired;
}

// Drops candidates of older generations, then stores this one unless an equivalent is held. With
// generation 0 held, a candidate of generation 1 removes it; a late one of generation 0 is still
// added beside 1. Existing connections are not touched.
void p2pTransportChannel::rememberRemoteCandidate(const candidate &remote, const port *origin)
{
    for (auto each = m_remoteCandidates.begin(); each != m_remoteCandidates.end();) {
        if (each->value.generation < remote.generation) {
            P2P_LOG(INFO, "pruning candidate from old generation: %s", each->value.address.toString().c_str());
            each = m_remoteCandidates.erase(each);
        } else {
            ++each;
        }
    }
    for (const remoteCandidate &each : m_remoteCandidates) {
        if (each.value.isEquivalent(remote)) {
            P2P_LOG(INFO, "duplicate candidate: %s", remote.address.toString().c_str());
            return;
        }
    }
    m_remoteCandidates.push_back({remote, origin});

    // The first stored candidate starts full gathering in the present sessions. Later sessions
    // read the flag in `addAllocatorSession`.
    if (std::exchange(m_gatheringAllPorts, true))
        return;
    for (const auto &gatherer : m_allocatorSessions) {
        if (!gatherer->isGettingAllPorts())
            gatherer->startGetAllPorts();
    }
}

void p2pTransportChannel::onReadPacket(connection *from, const char *data, std::size_t size)
{
    signalReadPacket.emit(this, from, data, size);
}

// Returns -1 without a best connection. A result of 0 also records an error, and a later success
// does not reset `m_error`.
int p2pTransportChannel::sendPacket(const char *data, std::size_t size)
{
    const int sent = m_bestConnection ? m_bestConnection->send(data, size) : -1;
    if (sent < 1)
        m_error = m_bestConnection ? m_bestConnection->getError() : KESHBase::ERROR_WOULD_BLOCK;
    return sent;
}

int p2pTransportChannel::setOption(int option, int value)
{
    const auto [stored, isNew] = m_options.try_emplace(option, value);
    // An unchanged value returns before the ports are touched. With 1 stored, setting 1 ends here,
    // while setting 2 stores 2 and goes on to the ports.
    if (!isNew && std::exchange(stored->second, value) == value)
        return 0;
    for (port *each : m_ports) {
        if (each->setOption(option, value) < 0)
            P2P_LOG(WARNING, "setOption(%d,%d) failed: %d", option, value, each->getError());
    }
    // Port failures are logged and not returned, since the value is kept for later ports as well.
    return 0;
}

} // namespace KESHP2P
