#pragma once

#include "relay/relayPort.h"
#include "stun/stunRequest.h"

namespace KESHP2P {

// One socket to the relay server with its transactions. With TURN all traffic of a port uses its first entry; the
// older protocol has an entry for each destination.
class relayEntry : public sigslot::hasSlots
{
public:
    relayEntry(relayPort &owner, const socketAddress &destination, std::size_t serverIndex);
    ~relayEntry();

    relayPort &getPort() const { return m_port; }
    const socketAddress &destination() const { return m_destination; }
    void setDestination(const socketAddress &destination) { m_destination = destination; }
    std::size_t serverIndex() const { return m_serverIndex; }
    bool isConnected() const { return m_connected; }
    int getError() const { return m_socket ? m_socket->getError() : -1; }
    int setOption(int option, int value) { return m_socket ? m_socket->setOption(option, value) : 0; }

    void connect();
    void onConnect(const socketAddress &relayed);
    // Gives up the current server and tries the next.
    void failOver();

    // Data for a peer whose channel is not confirmed yet is dropped and counts as sent.
    int send(const char *data, std::size_t size, const socketAddress &address);
    void bindChannel(const socketAddress &peer);
    void sendRefresh();
    void computeIntegrityKey();

private:
    const protocolAddress *server() const;
    void connectStream();
    void prepareSocket();
    void onSocketConnect(KESHBase::asyncPacketSocket *socket);
    void onSocketClose(KESHBase::asyncPacketSocket *, int error);
    void sendAllocate();
    int sendChannelData(const char *data, std::size_t size, const socketAddress &peer);
    int sendClassic(const char *data, std::size_t size, const socketAddress &peer);
    int sendPacket(std::string_view packet);
    void onSendRequest(const char *data, std::size_t size, stunRequest *) { sendPacket({data, size}); }
    void refreshAllocation(std::int64_t now);
    void refreshChannels(std::int64_t now);

    void onReadPacket(const char *data, std::size_t size, const socketAddress &source, KESHBase::asyncPacketSocket *);
    bool isStun(std::string_view packet) const;
    bool stunParseMessage(std::string_view packet, stunMessage &message);
    void onStunMessage(const stunMessage &message);
    bool onAuthChallenge(const stunMessage &message);
    void onDataIndication(const stunMessage &message);

    relayPort &m_port;
    socketAddress m_destination;
    std::size_t m_serverIndex;
    bool m_connected = false;
    bool m_locked = false; // the server passes data without a STUN envelope
    std::unique_ptr<KESHBase::asyncPacketSocket> m_socket;
    stunRequestManager m_requests;
};

} // namespace KESHP2P
