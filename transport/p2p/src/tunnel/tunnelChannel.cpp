#include "tunnel/tunnelChannel.h"

#include "base/log.h"
#include "base/random.h"
#include "stream/pseudoTcpChannel.h"
#include "tunnel/tunnelClient.h"

namespace KESHP2P {

tunnelChannel::tunnelChannel(tunnelClient &client, session &negotiation, const std::string &peerId,
                             KESHBase::thread &thread)
    : m_client(client)
    , m_thread(thread)
    , m_id(negotiation.transId())
    , m_session(&negotiation)
    , m_ownKey(KESHBase::createSecretString(tunnelSession::keyLength))
    , m_linkType(CHANNAL_TYPE_UNKNOWN)
    , m_info{m_id, negotiation.localId(), peerId, "", "", "", -1}
{
    negotiation.signalState.connect(this, &tunnelChannel::onSessionMsgInfo);
    negotiation.signalConnectionState.connect(this, &tunnelChannel::onConnectState);
    negotiation.signalLinkKind.connect(this, &tunnelChannel::onLinkKind);
    negotiation.signalRtt.connect(this, &tunnelChannel::onRtt);
}

_channelInfo tunnelChannel::information()
{
    const std::lock_guard lock(m_infoLock);
    return m_info;
}

void tunnelChannel::markClosed()
{
    m_closed = true;
    m_phase = PHASE_CLOSED;
    m_sendProgress.notify_all();
}

// A released channel gets no more messages: a caller's thread may be the one that destroys it.
void tunnelChannel::post(std::uint32_t messageId, std::uint32_t sessionId)
{
    const std::lock_guard lock(m_infoLock);
    if (!m_released)
        m_thread.post(this, messageId, KESHBase::wrapData(sessionId));
}

void tunnelChannel::onMessage(KESHBase::message *msg)
{
    const auto self = shared_from_this(); // a callback may stop the client
    switch (msg->messageId) {
    case MSG_STREAM_OPEN:
        return onConnectState(m_session, PHASE_CONNECTED);
    case MSG_STREAM_FAILED:
        return onConnectState(m_session, PHASE_CLOSED);
    case MSG_START_SESSION:
        return startSession(msg->value<std::uint32_t>());
    case MSG_RELEASE_SESSION:
        return releaseSession(msg->value<std::uint32_t>());
    case MSG_ACCEPT:
        m_session->accept(m_ownKey);
        return;
    case MSG_REJECT:
        m_session->reject("too more channels");
        return;
    }
}

void tunnelChannel::onSessionMsgInfo(session *, session::sessState state, const Json::Value &message)
{
    P2P_LOG(INFO, "onSession Message info,session state(%d) #####  ###", state);
    if (state == session::SESS_RECEIVED_INITIATE || state == session::SESS_RECEIVED_ACCEPT)
        m_peerKey = message["chanEncryKey"].asString();
    if (state == session::SESS_RECEIVED_INITIATE)
        post(m_client.isOverChannelLimit() ? MSG_REJECT : MSG_ACCEPT);
    else if (state == session::SESS_SENT_ACCEPT || state == session::SESS_RECEIVED_ACCEPT)
        startStream();
}

void tunnelChannel::startStream()
{
    auto *stream = new pseudoTcpChannel(m_thread, *m_session);
    stream->signalEvent.connect(this, &tunnelChannel::onChannelEvent);
    {
        const std::lock_guard lock(m_sendLock);
        m_stream = stream;
    }
    stream->startStream();
}

void tunnelChannel::forgetStream()
{
    if (m_stream)
        m_stream->signalEvent.disconnect(this);
    const std::lock_guard lock(m_sendLock);
    m_stream = nullptr;
    m_sendProgress.notify_all();
}

void tunnelChannel::onConnectState(session *, int input)
{
    const auto self = shared_from_this();
    int phase = m_phase;
    P2P_LOG(INFO, "channel(%s) has new state(%d),current state %d", m_id.c_str(), input, phase);
    const bool hasFailed = input == PHASE_CLOSED || (input == session::CONNECTION_LOST && phase != PHASE_NEW);
    const int next = hasFailed ? PHASE_CLOSED : input;
    // Phases only advance, and a caller's thread may close the channel at any moment.
    if (next > PHASE_CLOSED || next <= phase || !m_phase.compare_exchange_strong(phase, next))
        return;

    const bool isInitiator = m_session->isInitiator();
    if (next == PHASE_CONNECTED) {
        m_client.chanStatusHandler(m_id, isInitiator ? CHANNEL_CREATE_OK : CHANNEL_NEW, m_linkType, isInitiator);
    } else if (next == PHASE_CLOSED) {
        markClosed();
        m_client.chanStatusHandler(m_id, phase == PHASE_CONNECTED ? CHANNEL_CLOSED : CHANNEL_CREATE_FAILED,
                                   CHANNAL_TYPE_UNKNOWN, isInitiator);
    }
}

// This and the next run on the worker thread.
void tunnelChannel::onLinkKind(session *negotiation, bool direct, bool local)
{
    const unsigned char type = local ? CHANNAL_TYPE_DIRECT_LOCAL : direct ? CHANNAL_TYPE_DIRECT : CHANNAL_TYPE_RETURN;
    if (m_linkType.exchange(type) != type && m_phase == PHASE_CONNECTED)
        m_client.chanStatusHandler(m_id, CHANNEL_UNKNOW, type, negotiation->isInitiator());
}

void tunnelChannel::onRtt(session *negotiation, int rtt)
{
    {
        const std::lock_guard lock(m_infoLock);
        m_info.rtt = rtt;
        m_info.connInfo = negotiation->rttConnection();
    }
    m_client.callbacks.call(m_client.callbacks.rtt, m_id, rtt);
}

void tunnelChannel::onChannelEvent(pseudoTcpChannel *stream, int flags, int)
{
    if (stream != m_stream)
        return;
    const auto self = shared_from_this();
    if (flags & STREAM_OPENED) {
        m_thread.send(this, MSG_STREAM_OPEN);
    } else if (flags & STREAM_READABLE) {
        if (!handleRecvData())
            post(MSG_STREAM_FAILED);
    } else if (flags & STREAM_CLOSED) {
        P2P_LOG(NOTICE, "channel(%s) TCP STATE CLOSE", m_id.c_str());
        m_closed = true;
        forgetStream();
        post(MSG_STREAM_FAILED);
    } else if (flags & STREAM_WRITABLE) {
        P2P_LOG(NOTICE, "channel event se_write.");
        sendLock lock(m_sendLock);
        if (!sendDataImpl(lock, nullptr, 0))
            post(MSG_STREAM_FAILED);
        m_sendProgress.notify_all();
    }
}

void tunnelChannel::terminate()
{
    P2P_LOG(INFO, "channel(%s) terminate", m_id.c_str());
    if (m_session)
        m_session->terminate("");
}

void tunnelChannel::releaseChannel()
{
    if (!m_session)
        return;
    P2P_LOG(INFO, "release channel(%s)", m_id.c_str());
    markClosed();
    {
        const std::lock_guard lock(m_infoLock);
        m_released = true;
    }
    m_thread.clear(this);
    P2P_LOG(INFO, "clear stream thread message");
    forgetStream();

    P2P_LOG(INFO, "begin disconnect stream thread event callback");
    m_session->signalState.disconnect(this);
    m_session->signalConnectionState.disconnect(this);
    m_session->signalLinkKind.disconnect(this);
    m_session->signalRtt.disconnect(this);
    m_session = nullptr;
    P2P_LOG(INFO, "end disconnect stream thread event callback");

    const std::lock_guard lock(m_tableLock);
    m_sessionLimit = 0;
    m_established.clear();
    m_pending.clear();
    m_releasing.clear();
    P2P_LOG(INFO, "release channel over");
}

} // namespace KESHP2P
