#include "signalling/transport.h"

#include "base/log.h"
#include "channel/p2pTransportChannel.h"
#include "signalling/sessionManager.h"

#include <algorithm>
#include <utility>

namespace KESHP2P {

namespace {

bool isBase64Text(const std::string &text)
{
    return text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/") ==
           std::string::npos;
}

} // namespace

transport::transport(sessionManager &manager) : m_manager(manager), m_allowLoopback(manager.allocator().usesLoopback())
{
}

transportChannelImpl *transport::getChannel()
{
    m_destroying = false;
    m_manager.streamThread().send(this, MSG_CREATE_CHANNEL);
    const std::lock_guard lock(m_lock);
    return m_channel;
}

void transport::destroyChannel()
{
    if (std::exchange(m_destroying, true))
        return;
    P2P_LOG(INFO, "start destroy channel %p ....", this);
    m_manager.streamThread().send(this, MSG_DESTROY_CHANNEL);
    P2P_LOG(INFO, "end destroy channel %p ....", this);
}

void transport::connectChannel()
{
    m_manager.streamThread().post(this, MSG_CONNECT_CHANNELS);
}

bool transport::hasChannel()
{
    const std::lock_guard lock(m_lock);
    return m_channel;
}

void transport::onMessage(KESHBase::message *msg)
{
    switch (msg->messageId) {
    case MSG_CREATE_CHANNEL:
        return createChannelW();
    case MSG_DESTROY_CHANNEL:
        return destroyChannelW();
    case MSG_CONNECT_CHANNELS:
        return connectChannelW();
    case MSG_REMOTE_CANDIDATE:
        if (m_channel)
            m_channel->onRemoteCandidate(msg->value<Json::Value>());
        return;
    case MSG_WRITABLE_STATE:
        if (const bool value = isChannelWritable(); std::exchange(m_writable, value) != value)
            signalWritableState.emit(this);
        return;
    case MSG_SEND_CANDIDATES:
        return sendPendingCandidates();
    case MSG_CONNECTING:
        return signalConnecting.emit(this);
    case MSG_CHANNEL_LOST:
        return signalChannelState.emit(CHANNEL_STATE_LOST);
    case MSG_CHANNEL_WRITABLE:
        return signalChannelState.emit(CHANNEL_STATE_WRITABLE);
    }
}

bool transport::isChannelWritable()
{
    const std::lock_guard lock(m_lock);
    return m_channel && m_channel->writable();
}

void transport::sendPendingCandidates()
{
    std::unique_lock lock(m_lock);
    const std::vector<Json::Value> batch = std::exchange(m_pendingLocal, {});
    lock.unlock();
    if (!batch.empty())
        signalSendCandidates.emit(this, batch);
}

void transport::createChannelW()
{
    if (m_channel)
        return;
    transportChannelImpl *created = createTransportChannel();
    created->signalStateChange.connect(this, &transport::onChannelStateChange);
    created->signalCandidatesReady.connect(this, &transport::onChannelCandidatesReady);
    created->signalLinkKind.connect(this, &transport::onChannelLinkKind);
    created->signalChannelState.connect(this, &transport::onChannelState);
    {
        const std::lock_guard lock(m_lock);
        m_channel = created;
    }
    if (m_connectRequested) {
        created->connect();
        m_manager.sessionThread().post(this, MSG_CONNECTING);
    }
}

void transport::destroyChannelW()
{
    // Sent messages overtake posted ones, which must not run while the session thread deletes this object.
    m_manager.streamThread().clear(this);
    std::unique_lock lock(m_lock);
    transportChannelImpl *channel = std::exchange(m_channel, nullptr);
    lock.unlock();
    if (!channel)
        return;
    P2P_LOG(INFO, "begin destroyW tarnsort %p", this);
    destroyTransportChannel(channel);
    P2P_LOG(INFO, "end destroyW tarnsort %p", this);
}

void transport::connectChannelW()
{
    if (std::exchange(m_connectRequested, true))
        return;
    m_manager.sessionThread().post(this, MSG_SEND_CANDIDATES);
    if (m_channel) {
        m_channel->connect();
        m_manager.sessionThread().post(this, MSG_CONNECTING);
    }
}

void transport::onChannelStateChange(transportChannel *, bool readableChanged)
{
    if (!readableChanged)
        m_manager.sessionThread().post(this, MSG_WRITABLE_STATE);
}

void transport::onChannelCandidatesReady(transportChannelImpl *, const Json::Value &candidates)
{
    if (!candidates.isNull()) {
        const std::lock_guard lock(m_lock);
        m_pendingLocal.push_back(candidates);
    }
    if (m_connectRequested)
        m_manager.sessionThread().post(this, MSG_SEND_CANDIDATES);
}

void transport::onChannelState(int state)
{
    if (state == CHANNEL_STATE_LOST || state == CHANNEL_STATE_WRITABLE)
        m_manager.sessionThread().post(this, state == CHANNEL_STATE_LOST ? MSG_CHANNEL_LOST : MSG_CHANNEL_WRITABLE);
}

bool transport::onRemoteCandidates(const Json::Value &message)
{
    for (const Json::Value &element : message["candidates"]) {
        candidate parsed;
        if (!parseCandidate(element, parsed))
            return false;
        if (!m_destroying)
            m_manager.streamThread().post(this, MSG_REMOTE_CANDIDATE, KESHBase::wrapData(element));
    }
    return !message["candidates"].empty();
}

// Keeps a peer from aiming our pings at this machine or at well-known services. Returns the objection, if any.
std::string transport::checkAddress(const socketAddress &address, int portNumber) const
{
    if (address.ip().isAny())
        return "candidate has address of zero";
    if (address.isLocalhost() && !m_allowLoopback)
        return "candidate has local IP address " + address.toString();
    if (portNumber == 80 || portNumber == 443)
        return address.ip().isPrivate() ? "candidate has port of 80 or 443 with private" : "";
    return portNumber < 1024 || portNumber > 0xFFFF ? "candidate has port below 1024, but not 80 or 443" : "";
}

bool transport::parseCandidate(const Json::Value &element, candidate &parsed)
{
    const int portNumber = element["port"].asInt();
    parsed.address = socketAddress(element["address"].asString(), static_cast<std::uint16_t>(portNumber));
    parsed.username = element["username"].asString();
    parsed.preference = element["preference"].asDouble();
    parsed.protocol = element["protocol"].asString();
    parsed.generation = element["generation"].asUInt();
    parsed.password = element["password"].asString();
    parsed.type = element["type"].asString();

    std::string error = element.isNull() ? "candidate missing required elem" : checkAddress(parsed.address, portNumber);
    if (error.empty() && !isBase64Text(parsed.username))
        error = "candidate username has non-base64 encoded characters";
    if (!error.empty())
        signalCandidateError.emit(this, error);
    return error.empty();
}

bool transport::writeCandidates(const std::vector<candidate> &candidates, Json::Value &out)
{
    if (candidates.empty())
        return false;
    out = Json::arrayValue;
    for (const candidate &each : candidates) {
        Json::Value &element = out.append(Json::objectValue);
        element["address"] = each.address.hostText();
        element["port"] = each.address.port();
        element["preference"] = each.preference;
        element["username"] = each.username;
        element["protocol"] = each.protocol;
        element["generation"] = each.generation;
        if (!each.password.empty())
            element["password"] = each.password;
        if (!each.type.empty())
            element["type"] = each.type;
    }
    return true;
}

p2pTransport::~p2pTransport()
{
    destroyChannel();
}

transportChannelImpl *p2pTransport::createTransportChannel()
{
    auto *channel = new p2pTransportChannel(*this, m_manager.allocator());
    P2P_LOG(INFO, "create p2p transport Channel %p #####  ###", channel);
    return channel;
}

void p2pTransport::destroyTransportChannel(transportChannelImpl *channel)
{
    P2P_LOG(INFO, "destroy p2p transport Channel %p #####  ###", channel);
    delete channel;
}

} // namespace KESHP2P
