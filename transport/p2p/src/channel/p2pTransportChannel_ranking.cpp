/*
 * Ranks the connections, chooses the best one and keeps the pairs alive with pings. A state change
 * posts one sort, which refreshes the states, orders the list, may switch the best connection and
 * prunes the needless ones. The best write state left then decides the channel's flags and the
 * signals its users see. Pinging and RTT reports are separate loops, each posting its own next
 * message.
 */
#include "channel/p2pTransportChannel.h"

#include "base/clock.h"
#include "base/log.h"
#include "ports/connection.h"

#include <algorithm>
#include <utility>

namespace KESHP2P {

namespace {

// Each ping message pings at most one connection. At messages 480 ms apart, a writable best
// connection becomes due by its own interval at the second one, after 960 ms.
const int writablePingIntervalMs = 480, connectingPingIntervalMs = 28, bestConnectionPingIntervalMs = 900;
// The pings of writable channels fall on a common grid, so that many channels share few wake-ups.
const int pingGridMs = 60;
const int rttReportIntervalMs = 5000;
const double rttToleranceMs = 10;

double preferenceProduct(const connection &pair)
{
    return pair.remoteCandidate().preference * pair.localCandidate().preference;
}

// +1 when `a` ranks higher, -1 when `b` does.
int compareConnections(const connection &a, const connection &b)
{
    // Relies on the write states being numbered from best to worst, as does the `std::min` in
    // `sortConnections`.
    if (a.writeState() != b.writeState())
        return a.writeState() < b.writeState() ? 1 : -1;
    // The difference of two comparisons gives the sign: products 0.9 and 0.5 give 1 - 0 = 1, equal
    // ones give 0.
    return (preferenceProduct(a) > preferenceProduct(b)) - (preferenceProduct(a) < preferenceProduct(b));
}

bool sortsBefore(const connection *a, const connection *b)
{
    const int rank = compareConnections(*a, *b);
    // With equal state and preference, the shorter round trip comes first.
    return rank != 0 ? rank > 0 : a->rtt() < b->rtt();
}

bool shouldSwitch(const connection *best, const connection *top)
{
    // Also covers two null pointers. If just one is null the answer is to switch, which takes the
    // first connection or clears the last.
    if (best == top)
        return false;
    if (!best || !top)
        return true;
    const int rank = compareConnections(*best, *top);
    return rank < 0 || (rank == 0 && best->rtt() + rttToleranceMs >= top->rtt());
}

const KESHBase::network *networkOf(const connection *pair)
{
    return pair && pair->getPort() ? &pair->getPort()->getNetwork() : nullptr;
}

} // namespace

// Posts instead of sorting at once, because it can be called from `updateState` in the middle of a
// sort, and so that a burst of changes shares one message.
void p2pTransportChannel::onConnectionStateChange(connection *)
{
    if (!std::exchange(m_sortPending, true))
        m_thread.post(this, MSG_SORT);
}

void p2pTransportChannel::onConnectionDestroyed(connection *destroyed)
{
    m_connections.erase(std::remove(m_connections.begin(), m_connections.end(), destroyed), m_connections.end());
    if (destroyed == m_bestConnection) {
        // Cleared at once so that `sendPacket` cannot use the dead connection; it returns -1 until
        // the posted sort finds a replacement.
        switchBestConnectionTo(nullptr);
        onConnectionStateChange(destroyed);
    }
}

void p2pTransportChannel::updateConnectionStates()
{
    // A connection that dies leaves the list at once, but is deleted by a later message.
    const std::int64_t now = KESHBase::nowMs();
    // Runs over a copy because `onConnectionDestroyed` erases from the list meanwhile.
    for (connection *each : std::vector(m_connections))
        each->updateState(now);
}

void p2pTransportChannel::sortConnections()
{
    updateConnectionStates();
    // Cleared after the update, which this sort takes into account, and before pruning, so that a
    // state change caused by pruning posts a new sort.
    m_sortPending = false;

    // Stable, so that connections of equal rank and round trip keep their places from one sort to
    // the next.
    std::stable_sort(m_connections.begin(), m_connections.end(), sortsBefore);
    connection *top = m_connections.empty() ? nullptr : m_connections.front();
    if (shouldSwitch(m_bestConnection, top))
        switchBestConnectionTo(top);
    pruneConnections();

    // Starts from the worst state, so an empty list counts as lost. One pending and one timed-out
    // connection give pending.
    auto bestWriteState = connection::WRITE_TIMEOUT;
    bool isAnyReadable = false;
    for (const connection *each : m_connections) {
        bestWriteState = std::min(bestWriteState, each->writeState());
        isAnyReadable |= each->readState() == connection::READABLE;
    }
    if (bestWriteState == connection::WRITABLE)
        handleWritable();
    else if (bestWriteState == connection::WRITE_PENDING)
        handleNotWritable();
    else
        handleAllLost();
    setReadable(isAnyReadable);
    signalConnectionsSorted.emit(this);
}

// On each network, a writable leading connection makes those that are no better unnecessary.
void p2pTransportChannel::pruneConnections()
{
    // The best connection leads its own network. If there is none, the entry has a null key, which
    // the loop does not look up because it skips connections without a network.
    std::map<const KESHBase::network *, connection *> premiers = {{networkOf(m_bestConnection), m_bestConnection}};
    for (connection *each : std::vector(m_connections)) {
        if (!networkOf(each))
            continue;
        // The list is sorted, so on other networks the first connection met becomes the leader.
        const connection *premier = premiers.try_emplace(networkOf(each), each).first->second;
        // A writable leader with product 0.5 prunes pairs of 0.5 and 0.3 but leaves one of 0.9,
        // which may still become writable.
        if (each != premier && premier->writeState() == connection::WRITABLE &&
            preferenceProduct(*each) <= preferenceProduct(*premier))
            each->prune();
    }
}

void p2pTransportChannel::switchBestConnectionTo(connection *best)
{
    // Set before the signals, so that a receiver that sends at once uses the new connection.
    // Switching to null emits nothing.
    m_bestConnection = best;
    if (!best)
        return;
    P2P_LOG(INFO, "Channel[%c%c] new best connection:%s", readable() ? 'R' : '_', writable() ? 'W' : '_',
            best->toString().c_str());
    signalRouteChange.emit(this, best->remoteCandidate().address);
    if (const port *local = best->getPort()) {
        signalLinkKind.emit(local->type() != RELAY_PORT_TYPE && best->remoteCandidate().type != RELAY_PORT_TYPE,
                            local->type() == LOCAL_PORT_TYPE);
    }
}

void p2pTransportChannel::handleWritable()
{
    // The flag still holds the result of the previous sort, so gathering is stopped just on the
    // change to writable.
    if (!writable()) {
        for (const auto &gatherer : m_allocatorSessions) {
            if (gatherer->isGettingAllPorts())
                gatherer->stopGetAllPorts();
        }
        m_thread.clear(this, MSG_REQUEST_SESSION);
    }
    // Reported once until a loss. Writable, pending, writable gives one report; writable, lost,
    // writable gives 1, 3, 1 as channel states.
    if (!std::exchange(m_firstWritableReported, true)) {
        signalChannelState.emit(CHANNEL_STATE_WRITABLE);
        if (m_bestConnection) {
            const int rtt = static_cast<int>(m_bestConnection->rtt());
            P2P_LOG(WARNING, "Conn[%s] rtt is [%d]", m_bestConnection->toString().c_str(), rtt);
            signalRttReport.emit(rtt, m_bestConnection->toString());
        }
    }
    m_wasWritable = true;
    m_lossReported = false;
    // Comes last because the test above needs the old value; the channel state is therefore
    // signalled before the flag changes.
    setWritable(true);
}

// Some connection is still pending, so this is no loss: the flag drops, but
// `m_firstWritableReported` stays and a recovery sends no new channel state.
void p2pTransportChannel::handleNotWritable()
{
    if (std::exchange(m_wasWritable, false))
        P2P_LOG(INFO, "handle not writeable,allocate new port!!");
    m_lossReported = false;
    setWritable(false);
}

// Repeated sorts in this state report the loss once, until a connection is pending or writable
// again.
void p2pTransportChannel::handleAllLost()
{
    if (!std::exchange(m_lossReported, true)) {
        m_firstWritableReported = false;
        signalChannelState.emit(CHANNEL_STATE_LOST);
    }
    m_wasWritable = false;
    setWritable(false);
}

// A writable best connection that is due goes first; otherwise the eligible one pinged longest ago
// is taken, and the better ranked one on a tie. A timed-out connection is eligible just while the
// channel is not writable and the connection is still readable.
connection *p2pTransportChannel::findNextPingableConnection(std::int64_t now) const
{
    if (m_bestConnection && m_bestConnection->writeState() == connection::WRITABLE &&
        now >= m_bestConnection->lastPingSent() + bestConnectionPingIntervalMs)
        return m_bestConnection;
    connection *oldest = nullptr;
    for (connection *each : m_connections) {
        const bool isEligible = each->writeState() != connection::WRITE_TIMEOUT ||
                                (!writable() && each->readState() == connection::READABLE);
        if (isEligible && (!oldest || each->lastPingSent() < oldest->lastPingSent()))
            oldest = each;
    }
    return oldest;
}

void p2pTransportChannel::onPing()
{
    // Done first, since it may remove connections or clear the best one before a target is chosen.
    updateConnectionStates();
    const std::int64_t now = KESHBase::nowMs();
    if (connection *next = findNextPingableConnection(now))
        next->ping(now);
    // At 1000 the remainder is 40, so the delay is 440 and the next ping falls on 1440, a multiple
    // of 60. This works because 480 is itself a multiple of 60; the delay lies between 421 and
    // 480.
    const std::int64_t delayMs = writable() ? writablePingIntervalMs - now % pingGridMs : connectingPingIntervalMs;
    m_thread.postDelayed(delayMs, this, MSG_PING);
}

void p2pTransportChannel::reportRtt()
{
    if (m_bestConnection) {
        const int rtt = static_cast<int>(m_bestConnection->rtt());
        const std::string description = m_bestConnection->toString();
        signalRttReport.emit(rtt, description);
        // Warns from 201 to 2999 ms; values outside that range are logged at debug level.
        const unsigned char level = rtt > 200 && rtt < 3000 ? P2P_LOG_WARNING : P2P_LOG_DEBUG;
        P2P_LOG_AT(level, "Conn[%p][%s] rtt is [%d]", m_bestConnection, description.c_str(), rtt);
    }
    // Posted without a best connection too, or the reports would end at the first gap.
    m_thread.postDelayed(rttReportIntervalMs, this, MSG_RTT_REPORT);
}

} // namespace KESHP2P
