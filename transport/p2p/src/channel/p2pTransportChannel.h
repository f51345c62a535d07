/*
 * Holds the state that gathering and ranking share. Both run as messages and signal handlers on
 * `m_thread`, which is why the fields have no lock. Gathering fills the ports, remote candidates
 * and connections; ranking orders the connections and sets `m_bestConnection`, the one that
 * packets leave through. The channel owns its allocator sessions, while ports and connections are
 * plain pointers that must be dropped when their `signalDestroyed` arrives.
 */
#pragma once

#include "allocator/portAllocator.h"
#include "channel/transportChannel.h"

namespace KESHP2P {

// Pairs every local port with every remote candidate, pings the pairs and sends over the best one. It belongs to the
// thread that constructs it.
class p2pTransportChannel : public transportChannelImpl, public KESHBase::messageHandler
{
public:
    p2pTransportChannel(transport &owner, portAllocator &allocator);
    ~p2pTransportChannel() override;

    transport &getTransport() const override { return m_transport; }
    void connect() override;
    void onRemoteCandidate(const Json::Value &element) override;
    int sendPacket(const char *data, std::size_t size) override;
    int setOption(int option, int value) override;
    int getError() const override { return m_error; }
    void onMessage(KESHBase::message *msg) override;

    // Emitted at the end of each sort, when the best connection and both flags are up to date.
    sigslot::signal<p2pTransportChannel *> signalConnectionsSorted;

private:
    enum { MSG_SORT = 1, MSG_PING, MSG_REQUEST_SESSION, MSG_NEW_SESSION, MSG_RTT_REPORT };

    struct remoteCandidate
    {
        candidate value;
        const port *origin; // null when it came from signalling; only compared, the port may be gone
    };

    void requestAllocatorSession();
    void addAllocatorSession(std::unique_ptr<portAllocatorSession> added);
    void onPortReady(portAllocatorSession *, port *ready);
    void onCandidatesReady(portAllocatorSession *, const std::vector<candidate> &candidates);
    void onPortDestroyed(port *destroyed);
    void onUnknownAddress(port *receiver, const socketAddress &source, const stunMessage &request,
                          const std::string &remoteUsername);
    void onReadPacket(connection *from, const char *data, std::size_t size);
    bool createConnection(port &local, const candidate &remote, const port *origin, bool isReadable);
    bool createConnections(const candidate &remote, port *origin, bool isReadable);
    void rememberRemoteCandidate(const candidate &remote, const port *origin);

    // In p2pTransportChannel_ranking.cpp.
    void onConnectionStateChange(connection *);
    void onConnectionDestroyed(connection *destroyed);
    void updateConnectionStates();
    void sortConnections();
    void pruneConnections();
    void switchBestConnectionTo(connection *best);
    void handleWritable();
    void handleNotWritable();
    void handleAllLost();
    // Null when no connection is worth a ping.
    connection *findNextPingableConnection(std::int64_t now) const;
    void onPing();
    void reportRtt();

    // The transport, the allocator and the thread must outlive the channel.
    transport &m_transport;
    portAllocator &m_allocator;
    KESHBase::thread &m_thread;
    bool m_allocationRequested = false;
    // Set by the first stored remote candidate and not cleared afterwards, even when gathering
    // stops.
    bool m_gatheringAllPorts = false;
    // Set while a sort is due, so that further state changes post no more messages.
    bool m_sortPending = false;
    bool m_wasWritable = false;
    // Starts true so that a channel which has had no live connection reports no loss.
    bool m_lossReported = true;
    // Cleared when a loss is reported, so that the recovery is reported too.
    bool m_firstWritableReported = false;
    int m_error = 0;
    // Null when there is none; cleared as soon as the connection is destroyed.
    connection *m_bestConnection = nullptr;
    // The index of a session is its generation, so none is removed before the channel ends.
    std::vector<std::unique_ptr<portAllocatorSession>> m_allocatorSessions;
    std::vector<port *> m_ports;             // the ready ports of the newest session
    std::vector<connection *> m_connections; // best first; owned by their ports
    std::vector<remoteCandidate> m_remoteCandidates;
    std::map<int, int> m_options;
};

} // namespace KESHP2P
