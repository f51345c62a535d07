#pragma once

#include "base/encrypt.h"
#include "tunnel/sessionWire.h"

#include <Wendal/P2PClient.h>

#include <atomic>
#include <optional>

namespace KESHP2P {

// What a session needs from its channel.
class sessionCarrier
{
public:
    virtual ~sessionCarrier() = default;
    // False when the signal could not be queued.
    virtual bool sendSignal(const sessionSignal &signal) = 0;
    // The keys that protect the session keys on their way.
    virtual const std::string &ownChannelKey() const = 0;
    virtual const std::string &peerChannelKey() const = 0;
};

// One byte stream inside a channel: its handshake (syn, synwithack, synack) and its ciphers. Used on the channel's
// thread, except where noted.
class tunnelSession
{
public:
    static constexpr std::size_t keyLength = 8;

    tunnelSession(sessionCarrier &carrier, std::uint32_t id, unsigned char limitMode);

    // From any thread.
    std::uint32_t id() const { return m_id; }
    _p2pSessionId handle() { return {this, m_id}; }
    unsigned char limitMode() const { return m_limitMode; }
    bool isEstablished() const { return m_state == STATE_ESTABLISHED; }
    void markClosing();

    bool isOpenedHere() const { return m_openedHere; }
    bool sendSyn();
    // Returns the status to report, SESSION_UNKNOW for none.
    unsigned char handleSignalMsg(const sessionSignal &signal);
    void stopSession();

    // Appends one data message that holds the start of `data`, and returns how much it took; -1 when the session is
    // not established. From any thread, under the channel's send lock.
    int appendPiece(std::string &sendBuffer, std::string_view data, bool encrypted);
    // Null when the peer's data is not encrypted.
    KESHBase::encrypt *receiveCipher() { return m_receiveCipher ? &*m_receiveCipher : nullptr; }

private:
    enum sessionState : std::uint8_t {
        STATE_NEW = 0,
        STATE_SYN_SENT = 1,
        STATE_SYNWITHACK_SENT = 2,
        STATE_ESTABLISHED = 4,
        STATE_CLOSING = 5,
        STATE_STOPPED = 6
    };

    std::vector<sessionAttribute> createSessionSynAttr();
    void handleSessionAttr(const sessionSignal &signal);
    bool sendAnswer(const sessionSignal &answer);
    unsigned char endBecauseOf(const sessionSignal &signal);

    sessionCarrier &m_carrier;
    const std::uint32_t m_id;
    std::atomic<unsigned char> m_limitMode;
    std::atomic<sessionState> m_state{STATE_NEW};
    bool m_openedHere = false;
    std::string m_localKey;
    // Both are set before the state becomes STATE_ESTABLISHED.
    std::optional<KESHBase::encrypt> m_sendCipher;
    std::optional<KESHBase::encrypt> m_receiveCipher;
};

} // namespace KESHP2P
