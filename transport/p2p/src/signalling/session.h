#pragma once

#include "base/message.h"
#include "base/sigslot.h"
#include "signalling/signalJson.h"

namespace KESHP2P {

class sessionManager;
class transport;
class transportChannelProxy;

// Negotiates one connection with one peer through JSON messages. It is used on the session thread; signalLinkKind and
// signalRtt are emitted on the stream thread.
class session : public KESHBase::messageHandler, public sigslot::hasSlots
{
public:
    enum sessState {
        SESS_INIT,
        SESS_SENT_INITIATE,
        SESS_RECEIVED_INITIATE,
        SESS_SENT_ACCEPT,
        SESS_RECEIVED_ACCEPT,
        SESS_SENT_REJECT, // this state and those after it are final
        SESS_RECEIVED_REJECT,
        SESS_SENT_TERMINATE,
        SESS_RECEIVED_TERMINATE
    };
    enum connectionState { CONNECTION_NONE = 0, CONNECTION_CONNECTED = 1, CONNECTION_FAILED = 4, CONNECTION_LOST = 5 };

    session(sessionManager &manager, std::string localId, std::string remoteId, std::string transId, int timeoutMs);
    ~session() override;

    sessionManager &manager() const { return m_manager; }
    const std::string &localId() const { return m_localId; }
    const std::string &remoteId() const { return m_remoteId; }
    const std::string &transId() const { return m_transId; }
    bool isInitiator() const { return m_initiator; }
    int streamMode() const { return m_streamMode; }
    // Describes the connection of the last round-trip report; for the stream thread.
    const std::string &rttConnection() const { return m_rttConnection; }

    // Each returns false, and does nothing, in the wrong state.
    bool initiate(const std::string &remoteId, const std::string &channelKey);
    bool accept(const std::string &channelKey);
    bool reject(const std::string &reason);
    bool terminate(const std::string &reason);

    // Null before the accept.
    transportChannelProxy *createChannel();
    void destroyChannel();
    // Ends all activity; afterwards the session only waits to be deleted.
    void close();

    // `message` must be well-formed.
    void onSignalMessage(const Json::Value &message);
    void onMessage(KESHBase::message *) override;

    sigslot::localSignal<session *, sessState, const Json::Value &> signalState;
    sigslot::signal<session *, bool, bool> signalLinkKind; // direct, local
    sigslot::localSignal<session *, int> signalConnectionState;
    sigslot::signal<session *, int> signalRtt;
    sigslot::localSignal<unsigned char, const std::string &, const std::string &, const Json::Value &>
        signalSendMessage;

private:
    enum { MSG_TIMEOUT = 1, MSG_FAILURE = 2 };

    bool isFinished() const { return m_state >= SESS_SENT_REJECT; }
    bool checkState(sessState expected) const;
    void setState(sessState state, const Json::Value &message = {});
    Json::Value makeMessage(signalMessageType type, const char *optionalName, const std::string &optionalValue) const;
    Json::Value makeHandshakeMessage(signalMessageType type, const std::string &channelKey) const;
    void sendMessage(const Json::Value &message);
    void readPeerFlags(const Json::Value &message);
    void fail();

    bool onInitiateMessage(const Json::Value &message);
    bool onAcceptMessage(const Json::Value &message);
    bool onRejectMessage(const Json::Value &message);
    bool onCandidatesMessage(const Json::Value &message);
    bool onTerminateMessage(const Json::Value &message);
    bool onOtherMessage(const Json::Value &message);

    void createTransport();
    void onTransportWritableState(transport *);
    void onTransportState(int reported);
    void onTransportSendMessage(transport *, const std::vector<Json::Value> &batch);
    void onTransportCandidateError(transport *, const std::string &error) { terminate(error); }
    void onTransportLinkKind(bool direct, bool local) { signalLinkKind.emit(this, direct, local); }
    void onRttReport(int rtt, const std::string &description);

    sessionManager &m_manager;
    const std::string m_localId;
    std::string m_remoteId;
    const std::string m_transId;
    const int m_timeoutMs;
    const int m_streamMode;
    bool m_initiator = false;
    bool m_closed = false;
    bool m_peerIpv6Support = false;
    sessState m_state = SESS_INIT;
    connectionState m_connectionState = CONNECTION_NONE;
    Json::Value m_pendingCandidates; // those that arrived before the accept
    std::string m_rttConnection;
    std::unique_ptr<transport> m_transport;
    std::unique_ptr<transportChannelProxy> m_channel;
};

} // namespace KESHP2P
