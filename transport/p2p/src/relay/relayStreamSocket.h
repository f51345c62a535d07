#pragma once

#include "net/asyncPacketSocket.h"
#include "net/tlsClient.h"

#include <optional>

namespace KESHP2P {

// Carries STUN messages and ChannelData to a relay server over TCP or TLS. A stream has no datagram ends, so here
// ChannelData has its real length and is padded, as RFC 5766 says. Receivers must not delete it while it emits.
class relayStreamSocket : public KESHBase::asyncPacketSocket
{
public:
    relayStreamSocket(std::unique_ptr<KESHBase::asyncSocket> wrapped, const KESHBase::socketAddress &server,
                      bool useTls);

    // Ends in signalConnected or signalClosed; the latter may be emitted at once.
    void connectToServer();
    // Takes the whole packet or, while too much is waiting, fails as would-block.
    int sendTo(const void *data, std::size_t length, const KESHBase::socketAddress &) override;

    sigslot::signal<asyncPacketSocket *> signalConnected; // with TLS, after the handshake
    sigslot::signal<asyncPacketSocket *, int> signalClosed;

private:
    enum class phase { CONNECTING, OPEN, CLOSED };

    void onWritable(KESHBase::asyncSocket *);
    void onReadable(KESHBase::asyncSocket *);
    void onClosed(KESHBase::asyncSocket *, int error);
    void receive(std::string_view bytes);
    void deliverPackets();
    void flush();

    const KESHBase::socketAddress m_server;
    std::optional<KESHBase::tlsClient> m_tls;
    phase m_phase = phase::CONNECTING;
    std::string m_input;  // decrypted, from the start of a packet on
    std::string m_output; // what the socket has not taken yet
};

} // namespace KESHP2P
