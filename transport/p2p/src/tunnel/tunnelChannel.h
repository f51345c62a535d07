#pragma once

#include "base/thread.h"
#include "signalling/session.h"
#include "tunnel/tunnelSession.h"

#include <condition_variable>

namespace KESHP2P {

class pseudoTcpChannel;
class tunnelClient;

// One reliable connection to one peer, which multiplexes sessions. It runs on the client's main thread. Callers'
// threads hold it by shared pointer while they use it, so it outlives `releaseChannel` as an inert object.
class tunnelChannel : public KESHBase::messageHandler,
                      public sigslot::hasSlots,
                      public sessionCarrier,
                      public std::enable_shared_from_this<tunnelChannel>
{
public:
    tunnelChannel(tunnelClient &client, session &negotiation, const std::string &peerId, KESHBase::thread &thread);

    // From any thread.
    _channelInfo information();
    void setSessionLimit(int limit);
    void markClosed();
    // Fills `handle` before the handshake starts. False when the session limit is reached.
    bool createSession(unsigned char limitMode, _p2pSessionId &handle);
    // Null unless `handle` names a session of this channel that has not been released.
    std::shared_ptr<tunnelSession> findSession(const _p2pSessionId &handle);
    void destorySession(tunnelSession &destroyed);
    // The result is that of sendSessionData.
    int sendData(tunnelSession &sender, std::string_view data, bool encrypted, int timeoutMs);

    // On the channel's thread.
    const std::string &ownChannelKey() const override { return m_ownKey; }
    const std::string &peerChannelKey() const override { return m_peerKey; }
    bool sendSignal(const sessionSignal &signal) override;
    void terminate();
    void releaseChannel();
    void onMessage(KESHBase::message *msg) override;

private:
    enum { MSG_STREAM_OPEN = 1, MSG_STREAM_FAILED, MSG_START_SESSION, MSG_RELEASE_SESSION, MSG_ACCEPT, MSG_REJECT };
    // The inputs of onConnectState are these values too, and session::CONNECTION_LOST.
    enum channelPhase { PHASE_NEW = 0, PHASE_TRANSPORT_CONNECTED = 1, PHASE_CONNECTED = 2, PHASE_CLOSED = 4 };
    using sessionTable = std::map<std::uint32_t, std::shared_ptr<tunnelSession>>;
    using sendLock = std::unique_lock<std::mutex>;

    void post(std::uint32_t messageId, std::uint32_t sessionId = 0);
    void onSessionMsgInfo(session *, session::sessState state, const Json::Value &message);
    void onConnectState(session *, int input);
    void onLinkKind(session *negotiation, bool direct, bool local);
    void onRtt(session *negotiation, int rtt);
    void startStream();
    void forgetStream();
    void onChannelEvent(pseudoTcpChannel *stream, int flags, int);

    // In tunnelChannel_sessions.cpp.
    bool handleRecvData();
    bool handleSessionData(std::string_view message);
    void routeSignal(const sessionSignal &signal);
    void deliverData(const sessionData &data);
    std::shared_ptr<tunnelSession> lookUp(const sessionTable &table, std::uint32_t sessionId);
    std::shared_ptr<tunnelSession> addPendingSession(std::uint32_t sessionId, unsigned char limitMode);
    bool moveSession(std::uint32_t sessionId, sessionTable &from, sessionTable &to);
    void retireSession(std::uint32_t sessionId);
    void startSession(std::uint32_t sessionId);
    void notifySessionStatus(tunnelSession &changed, unsigned char status);
    void releaseSession(std::uint32_t sessionId);

    // In tunnelChannel_send.cpp; all are called with the send lock held.
    bool canSend() const { return m_phase == PHASE_CONNECTED && !m_closed && m_stream; }
    int sendUseDataImpl(sendLock &lock, tunnelSession &sender, std::string_view data, bool encrypted,
                        std::int64_t deadline);
    bool sendDataImpl(sendLock &lock, const tunnelSession *sender, std::int64_t deadline, std::size_t remainder = 0);
    void failSending();

    tunnelClient &m_client;
    KESHBase::thread &m_thread;
    const std::string m_id;
    session *m_session; // null after release
    const std::string m_ownKey;
    std::string m_peerKey;
    std::atomic<bool> m_closed{false};
    std::atomic<int> m_phase{PHASE_NEW};
    std::atomic<unsigned char> m_linkType;
    std::vector<char> m_receiveBuffer;
    std::size_t m_receivedSize = 0;

    std::mutex m_sendLock; // guards the two below; m_stream changes on the channel's thread only
    pseudoTcpChannel *m_stream = nullptr;
    std::string m_sendBuffer; // whole messages that the stream has not taken yet
    std::condition_variable m_sendProgress;

    std::mutex m_tableLock; // guards the limit and the tables
    int m_sessionLimit = 20;
    sessionTable m_established;
    sessionTable m_pending;
    sessionTable m_releasing;

    std::mutex m_infoLock; // guards the two below; no other lock of this class is taken under it
    _channelInfo m_info;
    bool m_released = false;
};

} // namespace KESHP2P
