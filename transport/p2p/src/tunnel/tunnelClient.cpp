#include "tunnel/tunnelClient.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "stream/pseudoTcp.h"

#include <climits>

namespace KESHP2P {

namespace {

const int defaultStunPort = 19302, defaultRelayPort = 5000;
const int serverReplyTimeoutMs = 10000, serverRetryBaseMs = 10000, serverRetryStepMs = 2000, maximumServerRetries = 6;

socketAddress serverAddress(const std::string &host, int portNumber, int defaultPort)
{
    return socketAddress(host, static_cast<std::uint16_t>(portNumber < 1 ? defaultPort : portNumber));
}

} // namespace

tunnelClient::tunnelClient(_KESHP2PClient *record, std::size_t maxChannels) : m_maxChannels(maxChannels)
{
    callbacks.record = record;
    m_mainThread.start();
    m_workerThread.start();
}

tunnelClient::~tunnelClient()
{
    if (isInitialised()) {
        m_signalTask->stopReceiving();
        stopTunnelClient(true);
        // A client that was stopped earlier may still have channels.
        m_mainThread.send(this, MSG_DESTROY_ALL);
    }
    // The worker goes first: streams that are being released still send their last message to the main thread.
    m_workerThread.stop();
    m_mainThread.stop();
}

bool tunnelClient::initTunnelClient(const std::string &stunHost, int stunPort, const std::string &returnHost,
                                    int returnPort)
{
    const std::lock_guard lock(m_channelLock);
    if (isInitialised()) {
        P2P_LOG(INFO, "client has been initialized");
        return false;
    }
    P2P_LOG(INFO, "initP2PClient stun host:%s,return host:%s", stunHost.c_str(), returnHost.c_str());
    const socketAddress stunServer = serverAddress(stunHost, stunPort, defaultStunPort);
    if (stunServer.ip().isLoopback())
        m_networkManager.setNetworks({{"lo", stunServer.ip(), KESHBase::nowMs()}});

    m_allocator = std::make_unique<basicPortAllocator>(
        m_networkManager, stunServer, std::vector{serverAddress(returnHost, returnPort, defaultRelayPort)});
    m_allocator->flags = ALLOCATOR_DISABLE_TCP;
    m_sessionManager = std::make_unique<sessionManager>(*m_allocator, m_mainThread, &m_workerThread);
    m_sessionManager->streamMode = pseudoTcp::MODE_NO_NAGLE;
    m_sessionManager->client = this;
    m_signalTask = std::make_unique<signalTask>(callbacks, *m_sessionManager);
    m_state = STATE_INITIALISED;
    return true;
}

void tunnelClient::startTunnelClient()
{
    const std::lock_guard lock(m_channelLock);
    if (m_state != STATE_INITIALISED) {
        P2P_LOG(WARNING, "p2p client is not initialization status");
        return;
    }
    P2P_LOG(INFO, "start get ice server");
    m_signalTask->setSending(true);
    m_state = STATE_STARTED;
    m_mainThread.post(this, MSG_REQUEST_SERVERS);
}

bool tunnelClient::stopTunnelClient(bool destroyChannels)
{
    std::unique_lock lock(m_channelLock);
    if (m_state != STATE_STARTED)
        return true;
    P2P_LOG(INFO, "stop get ice server(%d)", destroyChannels);
    m_state = STATE_INITIALISED;
    lock.unlock();
    if (destroyChannels)
        m_mainThread.send(this, MSG_DESTROY_ALL); // the peers are still told
    lock.lock();
    m_signalTask->setSending(m_state == STATE_STARTED);
    return true;
}

bool tunnelClient::checkStarted() const
{
    if (m_state == STATE_STARTED)
        return true;
    P2P_LOG(ERROR, "client has not been started");
    return false;
}

bool tunnelClient::handleSignal(unsigned char type, std::string_view text)
{
    Json::Value message;
    if (!parseJson(text, message))
        return false;
    if (type != THROUGH_NAT_INFO && type != GET_SERVER)
        return true;
    if (!isInitialised())
        return false;
    if (type == THROUGH_NAT_INFO)
        m_signalTask->queueIncoming(std::move(message));
    else if (isWellFormed(message))
        m_mainThread.post(this, MSG_SERVER_REPLY, KESHBase::wrapData(std::move(message)));
    else
        P2P_LOG(ERROR, "incoming message illegality!!");
    return true;
}

void tunnelClient::onMessage(KESHBase::message *msg)
{
    switch (msg->messageId) {
    case MSG_CREATE_CHANNEL:
        return openChannel(msg->value<tunnelData>());
    case MSG_DESTROY_CHANNEL:
        return closeChannel(msg->value<std::string>());
    case MSG_DESTROY_ALL:
        return destroyTunnel();
    case MSG_REQUEST_SERVERS:
        return getIceServerInfo();
    case MSG_SERVER_REPLY:
        return handerICEServerInfo(msg->value<Json::Value>());
    case MSG_SERVER_TIMEOUT:
        return handerICEServerInfo(Json::Value());
    }
}

std::string tunnelClient::createTunnel(const std::string &localId, const std::string &peerId, int timeoutMs)
{
    const std::lock_guard lock(m_channelLock);
    if (!checkStarted())
        return {};
    if (m_maxChannels < channelCount()) {
        P2P_LOG(ERROR, "create channel failed: maxChan(%u) < curChan(%u)", static_cast<unsigned>(m_maxChannels),
                static_cast<unsigned>(channelCount()));
        return {};
    }
    const std::string channelId = KESHBase::createRandomString(16);
    m_requestedChannels.insert(channelId);
    m_mainThread.post(this, MSG_CREATE_CHANNEL, KESHBase::wrapData(tunnelData{localId, peerId, channelId, timeoutMs}));
    return channelId;
}

void tunnelClient::openChannel(const tunnelData &request)
{
    session *negotiation =
        m_sessionManager->createSession(request.localId, "", request.channelId, false, request.timeoutMs);
    const auto channel = std::make_shared<tunnelChannel>(*this, *negotiation, request.peerId, m_mainThread);
    {
        const std::lock_guard lock(m_channelLock);
        m_requestedChannels.erase(request.channelId);
        m_channels[request.channelId] = channel;
    }
    negotiation->initiate(request.peerId, channel->ownChannelKey());
}

void tunnelClient::onCreateChannel(session *created, bool incoming)
{
    P2P_LOG(INFO, "create p2p channel(%d)", incoming);
    if (!incoming)
        return;
    auto channel = std::make_shared<tunnelChannel>(*this, *created, created->remoteId(), m_mainThread);
    const std::lock_guard lock(m_channelLock);
    m_channels[created->transId()] = std::move(channel);
}

void tunnelClient::onDestroyChannel(session *destroyed)
{
    P2P_LOG(INFO, "destroy channel(%s)", destroyed->transId().c_str());
    std::unique_lock lock(m_channelLock);
    const auto entry = m_channels.extract(destroyed->transId());
    lock.unlock();
    if (entry) {
        P2P_LOG(INFO, "enter release channel");
        entry.mapped()->releaseChannel();
    }
}

bool tunnelClient::destroyChannel(const std::string &channelId)
{
    const std::lock_guard lock(m_channelLock);
    if (const auto found = m_channels.find(channelId); found != m_channels.end())
        found->second->markClosed();
    else if (!m_requestedChannels.count(channelId))
        return false;
    m_mainThread.post(this, MSG_DESTROY_CHANNEL, KESHBase::wrapData(channelId));
    return true;
}

void tunnelClient::closeChannel(const std::string &channelId)
{
    if (const auto channel = findChannel(channelId))
        channel->terminate();
    m_sessionManager->destroySession(channelId);
}

void tunnelClient::destroyTunnel()
{
    std::vector<std::string> channelIds;
    {
        const std::lock_guard lock(m_channelLock);
        for (const int id :
             {MSG_CREATE_CHANNEL, MSG_DESTROY_CHANNEL, MSG_REQUEST_SERVERS, MSG_SERVER_REPLY, MSG_SERVER_TIMEOUT})
            m_mainThread.clear(this, id);
        m_requestedChannels.clear();
        for (const auto &entry : m_channels)
            channelIds.push_back(entry.first);
    }
    for (const std::string &channelId : channelIds) {
        P2P_LOG(INFO, "release channel[%s]", channelId.c_str());
        closeChannel(channelId);
    }
}

std::shared_ptr<tunnelChannel> tunnelClient::findChannel(const std::string &channelId)
{
    const std::lock_guard lock(m_channelLock);
    const auto found = m_channels.find(channelId);
    return found != m_channels.end() ? found->second : nullptr;
}

bool tunnelClient::isOverChannelLimit()
{
    const std::lock_guard lock(m_channelLock);
    return m_maxChannels < channelCount();
}

void tunnelClient::chanStatusHandler(const std::string &channelId, unsigned char status, unsigned char linkType,
                                     bool createdLocally)
{
    // The caller has never heard of a peer's channel that failed to come up.
    if (status != CHANNEL_CREATE_FAILED || createdLocally) {
        const unsigned char statusByte = status | linkType;
        if (callbacks.call(callbacks.channelStatus, channelId, statusByte) ||
            (status != CHANNEL_CLOSED && status != CHANNEL_CREATE_FAILED))
            return;
        P2P_LOG(WARNING, "not channel status callback,release resource internal");
    }
    destroyChannel(channelId);
}

bool tunnelClient::createSession(const std::string &channelId, unsigned char limitMode, _p2pSessionId &handle)
{
    const auto channel = checkStarted() ? findChannel(channelId) : nullptr;
    return channel && channel->createSession(limitMode, handle);
}

tunnelClient::sessionReference tunnelClient::findSession(const _p2pSessionId &handle)
{
    const std::lock_guard lock(m_channelLock);
    for (const auto &entry : m_channels) {
        if (auto found = entry.second->findSession(handle))
            return {entry.second, std::move(found)};
    }
    return {};
}

void tunnelClient::getIceServerInfo()
{
    P2P_LOG(INFO, "get ice server info");
    Json::Value request;
    request["serverType"] = 3;
    request["userId"] = KESHBase::createRandomString(6);
    m_sessionManager->signalSendMessage.emit(GET_SERVER, "", "server", request);
    m_mainThread.postDelayed(serverReplyTimeoutMs, this, MSG_SERVER_TIMEOUT);
}

// A null reply stands for the time-out.
void tunnelClient::handerICEServerInfo(const Json::Value &reply)
{
    m_mainThread.clear(this, MSG_REQUEST_SERVERS);
    m_mainThread.clear(this, MSG_SERVER_TIMEOUT);
    int lifetimeSeconds = 0;
    if (reply.isNull() || reportsFailure(reply)) {
        P2P_LOG(INFO, "get ice server error: %s", reply.isNull() ? "timeout" : reply["failmsg"].asString().c_str());
        m_allocator->setIceServers({});
    } else {
        lifetimeSeconds = applyServerList(reply);
    }

    m_serverRetryCount = lifetimeSeconds < 1 ? std::min(m_serverRetryCount + 1, maximumServerRetries) : 0;
    // The list is renewed at four fifths of its lifetime.
    const std::int64_t delayMs = lifetimeSeconds < 1
                                     ? serverRetryBaseMs + m_serverRetryCount * serverRetryStepMs
                                     : std::min<std::int64_t>(lifetimeSeconds * std::int64_t(800), INT_MAX);
    if (m_state == STATE_STARTED)
        m_mainThread.postDelayed(delayMs, this, MSG_REQUEST_SERVERS);
}

// Returns the shortest lifetime.
int tunnelClient::applyServerList(const Json::Value &reply)
{
    std::vector<iceServer> servers;
    int shortest = 0;
    for (const Json::Value &uri : reply["uris"]) {
        servers.push_back({uri["type"].asInt(), uri["proto"].asInt(), uri["port"].asInt(), uri["address"].asString(),
                           uri["username"].asString(), uri["password"].asString()});
        const int lifetime = uri["lifetime"].asInt();
        shortest = shortest < 1 ? lifetime : std::min(shortest, lifetime);
    }
    m_allocator->setIceServers(servers);
    P2P_LOG(INFO, "get ice servers delay:%d. result: %s", shortest, toLogText(reply).c_str());
    return shortest;
}

} // namespace KESHP2P
