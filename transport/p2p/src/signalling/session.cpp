#include "signalling/session.h"

#include "base/log.h"
#include "channel/transportChannelProxy.h"
#include "signalling/sessionManager.h"
#include "signalling/transport.h"

#include <utility>

namespace KESHP2P {

namespace {

const unsigned maximumCachedCandidates = 10;

bool isIpv6Literal(const std::string &text)
{
    KESHBase::IPAddress ip;
    return KESHBase::IPAddress::fromString(text, ip) && ip.family() == AF_INET6;
}

} // namespace

session::session(sessionManager &manager, std::string localId, std::string remoteId, std::string transId, int timeoutMs)
    : m_manager(manager)
    , m_localId(std::move(localId))
    , m_remoteId(std::move(remoteId))
    , m_transId(std::move(transId))
    , m_timeoutMs(timeoutMs)
    , m_streamMode(manager.streamMode)
{
}

session::~session()
{
    close();
    m_transport.reset();
}

void session::close()
{
    if (std::exchange(m_closed, true))
        return;
    m_state = std::max(m_state, SESS_SENT_TERMINATE);
    m_manager.sessionThread().clear(this);
    destroyChannel();
    if (m_transport) {
        m_transport->destroyChannel();
        m_manager.sessionThread().clear(m_transport.get());
    }
}

bool session::initiate(const std::string &remoteId, const std::string &channelKey)
{
    if (m_state != SESS_INIT)
        return false;
    m_remoteId = remoteId;
    m_initiator = true;
    Json::Value message = makeHandshakeMessage(SIGNAL_INITIATE, channelKey);
    message["timeout"] = m_timeoutMs;
    sendMessage(message);
    setState(SESS_SENT_INITIATE);
    m_manager.sessionThread().postDelayed(m_timeoutMs, this, MSG_TIMEOUT);
    return true;
}

bool session::accept(const std::string &channelKey)
{
    if (m_state != SESS_RECEIVED_INITIATE)
        return false;
    createTransport();
    sendMessage(makeHandshakeMessage(SIGNAL_ACCEPT, channelKey));
    setState(SESS_SENT_ACCEPT);
    return true;
}

bool session::reject(const std::string &reason)
{
    if (m_state != SESS_RECEIVED_INITIATE)
        return false;
    sendMessage(makeMessage(SIGNAL_REJECT, "reason", reason));
    P2P_LOG(ERROR, "p2p channel[%s] send reject msg,reason:%s", m_transId.c_str(),
            reason.empty() ? "unknow" : reason.c_str());
    setState(SESS_SENT_REJECT);
    m_manager.sessionThread().clear(this, MSG_TIMEOUT);
    fail();
    return true;
}

bool session::terminate(const std::string &reason)
{
    if (isFinished())
        return false;
    sendMessage(makeMessage(SIGNAL_TERMINATE, "reason", reason));
    m_manager.sessionThread().clear(this, MSG_TIMEOUT);
    setState(SESS_SENT_TERMINATE);
    return true;
}

transportChannelProxy *session::createChannel()
{
    transportChannelImpl *impl = m_channel || !m_transport ? nullptr : m_transport->getChannel();
    if (impl) {
        m_channel = std::make_unique<transportChannelProxy>();
        m_channel->setImplementation(impl);
        impl->signalRttReport.connect(this, &session::onRttReport);
    }
    return m_channel.get();
}

void session::destroyChannel()
{
    if (const std::unique_ptr<transportChannelProxy> channel = std::move(m_channel)) {
        channel->implementation()->signalRttReport.disconnect(this);
        channel->signalDestroyed.emit(channel.get());
    }
}

Json::Value session::makeMessage(signalMessageType type, const char *optionalName,
                                 const std::string &optionalValue) const
{
    Json::Value message = makeSignalMessage(type, m_localId, m_remoteId, m_transId);
    if (!optionalValue.empty())
        message[optionalName] = optionalValue;
    return message;
}

Json::Value session::makeHandshakeMessage(signalMessageType type, const std::string &channelKey) const
{
    Json::Value message = makeMessage(type, "chanEncryKey", channelKey);
    message["stunConfusion"] = true;
    message["ipv6Support"] = true;
    return message;
}

void session::sendMessage(const Json::Value &message)
{
    signalSendMessage.emit(THROUGH_NAT_INFO, m_localId, m_remoteId, message);
}

bool session::checkState(sessState expected) const
{
    if (m_state != expected)
        P2P_LOG(ERROR, "p2p channel[%s] not allowed in current state(%d)", m_transId.c_str(), m_state);
    return m_state == expected;
}

void session::setState(sessState state, const Json::Value &message)
{
    if (!isFinished() && std::exchange(m_state, state) != state)
        signalState.emit(this, state, message);
}

void session::fail()
{
    m_manager.sessionThread().post(this, MSG_FAILURE);
}

void session::onSignalMessage(const Json::Value &message)
{
    using handler = bool (session::*)(const Json::Value &);
    static const handler handlers[] = {&session::onInitiateMessage, &session::onAcceptMessage,
                                       &session::onRejectMessage, &session::onCandidatesMessage,
                                       &session::onTerminateMessage};
    const int type = message["type"].asInt();
    const bool isKnown = type >= SIGNAL_INITIATE && type <= SIGNAL_TERMINATE;
    if (!(isKnown ? (this->*handlers[type - SIGNAL_INITIATE])(message) : onOtherMessage(message)))
        fail();
}

void session::readPeerFlags(const Json::Value &message)
{
    m_peerIpv6Support = message["ipv6Support"].asBool();
    P2P_LOG(ERROR, "p2p channel[%s]:stunConfusion %s, ipv6Support %s", m_transId.c_str(),
            message["stunConfusion"].asBool() ? "enable" : "disable", m_peerIpv6Support ? "enable" : "disable");
}

bool session::onInitiateMessage(const Json::Value &message)
{
    if (!checkState(SESS_INIT))
        return false;
    readPeerFlags(message);
    setState(SESS_RECEIVED_INITIATE, message);
    return true;
}

bool session::onAcceptMessage(const Json::Value &message)
{
    if (!checkState(SESS_SENT_INITIATE))
        return false;
    readPeerFlags(message);
    createTransport();
    setState(SESS_RECEIVED_ACCEPT, message);
    // A refused candidate terminates the session and cancels its time-out, so the failure must be reported.
    const Json::Value cached = std::exchange(m_pendingCandidates, {});
    if (!cached["candidates"].empty() && !m_transport->onRemoteCandidates(cached))
        return false;
    return message["candidates"].empty() || m_transport->onRemoteCandidates(message);
}

bool session::onRejectMessage(const Json::Value &message)
{
    if (!checkState(SESS_SENT_INITIATE))
        return false;
    P2P_LOG(ERROR, "p2p channel[%s] receive reject msg,reason: %s", m_transId.c_str(),
            message.get("reason", "unknow").asString().c_str());
    setState(SESS_RECEIVED_REJECT, message);
    fail();
    return true;
}

bool session::onCandidatesMessage(const Json::Value &message)
{
    if (isFinished()) {
        P2P_LOG(WARNING, "session(%s) status %d,can not handle candidates message.", m_transId.c_str(), m_state);
        return true;
    }
    if (m_transport)
        return m_transport->onRemoteCandidates(message);

    P2P_LOG(WARNING, "session(%s) handler candidates,but not receive accept message", m_transId.c_str());
    Json::Value &cached = m_pendingCandidates["candidates"];
    if (cached.size() >= maximumCachedCandidates) {
        P2P_LOG(ERROR, "session(%s) max cache %u candidates", m_transId.c_str(), maximumCachedCandidates);
        return true;
    }
    for (const Json::Value &element : message["candidates"])
        cached.append(element);
    return true;
}

bool session::onTerminateMessage(const Json::Value &message)
{
    P2P_LOG(NOTICE, "p2p channel[%s] receive terminate msg", m_transId.c_str());
    setState(SESS_RECEIVED_TERMINATE, message);
    return false;
}

bool session::onOtherMessage(const Json::Value &message)
{
    if (reportsFailure(message))
        P2P_LOG(ERROR, "p2p channel[%s] receive error msg,reason: %s", m_transId.c_str(),
                message["failmsg"].asString().c_str());
    else
        P2P_LOG(ERROR, "p2p channel[%s] receive unknow msg", m_transId.c_str());
    setState(SESS_RECEIVED_TERMINATE, message);
    fail();
    return true;
}

// The candidates that it gathers leave through later messages of this thread, and so after the accept.
void session::createTransport()
{
    m_transport = std::make_unique<p2pTransport>(m_manager);
    m_transport->signalWritableState.connect(this, &session::onTransportWritableState);
    m_transport->signalConnecting.connect(this, &session::onTransportWritableState);
    m_transport->signalChannelState.connect(this, &session::onTransportState);
    m_transport->signalSendCandidates.connect(this, &session::onTransportSendMessage);
    m_transport->signalCandidateError.connect(this, &session::onTransportCandidateError);
    m_transport->signalLinkKind.connect(this, &session::onTransportLinkKind);
    m_transport->getChannel();
    m_transport->connectChannel();
}

void session::onTransportWritableState(transport *)
{
    m_manager.sessionThread().clear(this, MSG_TIMEOUT);
    if (!m_transport->hasChannel() || m_transport->writable())
        return;
    m_manager.sessionThread().postDelayed(m_timeoutMs, this, MSG_TIMEOUT);
    if (m_connectionState == CONNECTION_CONNECTED)
        onTransportState(CHANNEL_STATE_LOST);
}

// Both messages, time-out and failure, mean the same.
void session::onMessage(KESHBase::message *)
{
    onTransportState(CONNECTION_FAILED);
}

// `reported` is a channelState or CONNECTION_FAILED.
void session::onTransportState(int reported)
{
    P2P_LOG(INFO, "signal session(%s) has new state(%d), current state %d", m_transId.c_str(), reported,
            m_connectionState);
    if (m_connectionState == CONNECTION_FAILED)
        return;
    if (reported == CONNECTION_FAILED)
        m_connectionState = CONNECTION_FAILED;
    else if (reported == CHANNEL_STATE_WRITABLE && m_connectionState != CONNECTION_CONNECTED)
        m_connectionState = CONNECTION_CONNECTED;
    else if (reported == CHANNEL_STATE_LOST && m_connectionState != CONNECTION_NONE)
        m_connectionState = CONNECTION_LOST;
    else
        return;
    signalConnectionState.emit(this, m_connectionState);
}

void session::onTransportSendMessage(transport *, const std::vector<Json::Value> &batch)
{
    Json::Value message = makeSignalMessage(SIGNAL_CANDIDATES, m_localId, m_remoteId, m_transId);
    for (const Json::Value &elements : batch) {
        for (const Json::Value &element : elements) {
            const std::string address = element["address"].asString();
            if (m_peerIpv6Support || !isIpv6Literal(address)) {
                message["candidates"].append(element);
            } else {
                P2P_LOG(ERROR, "p2p channel[%s]:we collected a ipv6 candidate[%s],but peer not support ipv6,skip it",
                        m_transId.c_str(), address.c_str());
            }
        }
    }
    if (message.isMember("candidates"))
        sendMessage(message);
}

void session::onRttReport(int rtt, const std::string &description)
{
    m_rttConnection = description;
    signalRtt.emit(this, rtt);
}

} // namespace KESHP2P
