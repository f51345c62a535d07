#include "P2PEngine.h"

#include "Log.h"
#include "Transport.h"

#include <openssl/crypto.h>

using namespace KESHP2P;

namespace zarn {

namespace {

constexpr short maxChannels = 32;
constexpr int channelTimeoutMs = 30000;

// The transport's threads must not wait for one that waits for them.
thread_local bool isTransportThread = false;

// The running engine of a client record, or null.
P2PEngine *engineOf(_KESHP2PClient *client)
{
    isTransportThread = true;
    return client ? static_cast<EngineClient *>(client)->owner.load() : nullptr;
}

signed char P2PEngineSignalCallback(_KESHP2PClient *client, unsigned char type, const std::string &from,
                                    const std::string &to, _uint8Array *message, int)
{
    P2PEngine *const engine = engineOf(client);
    return engine ? engine->OnSignalMsg(from, to, type, reinterpret_cast<const char *>(message->data),
                                        static_cast<int>(message->length))
                  : 0;
}

void P2PEngineChanStatusCallback(_KESHP2PClient *client, const std::string &channelId, unsigned char status)
{
    if (P2PEngine *const engine = engineOf(client))
        engine->OnChannelStatus(channelId, status);
}

void P2PEngineRTTCallback(_KESHP2PClient *client, const std::string &channelId, int rtt)
{
    ENGINE_LOG(info, "channel:%s, rtt:%d ", channelId.c_str(), rtt);
    if (P2PEngine *const engine = engineOf(client))
        engine->OnRtt(channelId, rtt);
}

void P2PEngineRecvCallback(_KESHP2PClient *client, const std::string &channelId, _p2pSessionId &id,
                           const unsigned char *data, unsigned length)
{
    if (P2PEngine *const engine = engineOf(client))
        engine->OnRecv(channelId, id, data, length);
    else
        ENGINE_LOG(err, "P2PEngineRecvCallback %s is null", client ? "P2PEngine" : "client");
}

void P2PEngineSessionStatusCallback(_KESHP2PClient *client, const std::string &channelId, _p2pSessionId &id,
                                    unsigned char status)
{
    ENGINE_LOG(info, "P2PEngineSessionStatusCallback, status = %d", status);
    if (P2PEngine *const engine = engineOf(client))
        engine->OnSessionStatus(channelId, id, status);
    else
        ENGINE_LOG(info, "P2PEngineSessionStatusCallback, %s = nullptr", client ? "p2pMgr" : "client");
}

void P2PEngineLogCallback(int, char *text, unsigned short length)
{
    const bool hasLineEnd = length > 0 && text[length - 1] == '\n';
    ENGINE_LOG(info, "####P2PEngine_log:%.*s", length - hasLineEnd, text);
}

std::string connectTypeOf(unsigned char status)
{
    const unsigned char type = status & 0x0f;
    return type == CHANNAL_TYPE_RETURN ? "reTurn" : type == CHANNAL_TYPE_DIRECT_LOCAL ? "P2P_Local" : "P2P";
}

void callAll(const std::list<IP2PEngine::SessionCallback> &callbacks, const std::shared_ptr<P2PNewChannel> &channel,
             const std::shared_ptr<_P2PSessionInfo> &session)
{
    for (const auto &callback : callbacks)
        callback(channel, session, channel->LocalId(), channel->PeerId());
}

signed char takeSignal(_KESHP2PClient &client, unsigned char type, const char *data, std::size_t length)
{
    std::string text(data, length); // the transport's parameter is not const
    return callTransport(handleP2PSignal, &client, type, reinterpret_cast<unsigned char *>(text.data()),
                         static_cast<unsigned>(length));
}

} // namespace

std::shared_mutex transportLock;

IP2PEngine *IP2PEngine::Instance()
{
    static P2PEngine engine;
    return &engine;
}

void IP2PEngine::SetOnAccept(SessionCallback callback)
{
    m_onAccept.push_back(std::move(callback));
}

void IP2PEngine::SetOnConnected(SessionCallback callback)
{
    m_onConnected.push_back(std::move(callback));
}

void IP2PEngine::SetOnClose(SessionCallback callback)
{
    m_onClose.push_back(std::move(callback));
}

void IP2PEngine::SetSendSignalCb(SignalCallback callback)
{
    m_sendSignal = std::move(callback);
}

void IP2PEngine::SetUpdateIce(IceCallback callback)
{
    m_updateIce = std::move(callback);
}

P2PEngine::P2PEngine()
{
    // The transport uses OpenSSL until the engine's destructor has stopped it. At the exit of the process, what was
    // initialised first is cleaned up last.
    OPENSSL_init_crypto(OPENSSL_INIT_LOAD_CRYPTO_STRINGS, nullptr);
}

std::unique_lock<std::mutex> P2PEngine::lockRunning()
{
    return isTransportThread ? std::unique_lock(m_running, std::try_to_lock) : std::unique_lock(m_running);
}

int P2PEngine::Init(const std::string &stunHost, int stunPort, const std::string &relayHost, int relayPort)
{
    const auto running = lockRunning();
    if (!running)
        return -1;
    openLog();
    if (m_client.owner)
        return 0;

    initKESHP2PLogParams();
    setKESHP2PLevel(P2P_LOG_INFO);
    setKESHP2PLogCb(P2PEngineLogCallback);
    m_client.owner = this;
    std::unique_lock transport(transportLock);
    const bool isCreated = createP2PClient(&m_client, maxChannels, 0) >= 0;
    transport.unlock();
    if (!isCreated || initP2PClient(&m_client, stunHost, stunPort, relayHost, relayPort) < 0) {
        ENGINE_LOG(err, "%s failed", isCreated ? "initP2PClient" : "createP2PClient");
        destroyClient();
        return -1;
    }
    setP2PSignalHandler(&m_client, P2PEngineSignalCallback);
    setP2PChanStatusCb(&m_client, P2PEngineChanStatusCallback);
    setP2PSessionStatusCb(&m_client, P2PEngineSessionStatusCallback);
    setP2PSessionRecvCb(&m_client, P2PEngineRecvCallback);
    setP2PChanRTTCb(&m_client, P2PEngineRTTCallback);
    return startP2PClient(&m_client);
}

void P2PEngine::Uninit()
{
    const auto running = lockRunning();
    if (!running || !m_client.owner)
        return;
    removeAllChannels(); // while their peers can still be told
    destroyClient();
    removeAllChannels();
}

void P2PEngine::destroyClient()
{
    // New calls fail from here on, and those under way end when the transport stops.
    _KESHP2PClient client{__atomic_exchange_n(&m_client.client, nullptr, __ATOMIC_ACQ_REL)};
    stopP2PClient(&client, true);
    std::unique_lock(transportLock).unlock();
    destroyP2PClient(&client);
    m_client.owner = nullptr;
    setKESHP2PLogCb(nullptr);
}

signed char P2PEngine::HandleSignal(unsigned char signalType, const char *data, int length)
{
    return data && length >= 0 ? takeSignal(m_client, signalType, data, std::size_t(length)) : -1;
}

std::shared_ptr<P2PNewChannel> P2PEngine::CreateChannel(const std::string &localId, const std::string &peerId)
{
    return CreateChannel(localId, peerId, nullptr);
}

std::shared_ptr<P2PNewChannel> P2PEngine::CreateChannel(const std::string &localId, const std::string &peerId,
                                                        void *context)
{
    _P2PChannelInfo info{localId, peerId, "", &m_client, context};
    std::shared_ptr<P2PNewChannel> channel, replaced;
    // Locked until the channel is in the map, since its status may come at once.
    const std::lock_guard lock(m_lock);
    if (callTransport(createP2PChannel, &m_client, localId, peerId, nullptr, channelTimeoutMs, info.channelId) != 0 ||
        info.channelId.empty())
        return nullptr;
    channel = std::make_shared<P2PNewChannel>(info);
    replaced = std::exchange(m_channels[info.channelId], channel); // released after the lock
    return channel;
}

void P2PEngine::UpdateIceInfo(std::string &iceInfo)
{
    if (takeSignal(m_client, GET_SERVER, iceInfo.data(), iceInfo.size()) == 0)
        ENGINE_LOG(info, "UpdateIceInfo ice server info %zu bytes", iceInfo.size());
}

std::shared_ptr<P2PNewChannel> P2PEngine::findChannel(const std::string &channelId)
{
    const std::lock_guard lock(m_lock);
    const auto found = m_channels.find(channelId);
    return found != m_channels.end() ? found->second : nullptr;
}

void P2PEngine::OnChannelStatus(const std::string &channelId, unsigned char statusByte)
{
    ENGINE_LOG(info, "channel[%s] status:0x%x", channelId.c_str(), statusByte);
    const unsigned char status = statusByte & 0xf0;
    if (status == CHANNEL_CREATE_OK) {
        if (const auto channel = findChannel(channelId)) {
            channel->SetConnecType(connectTypeOf(statusByte));
            channel->m_isOpen = true;
            channel->CreateSession();
        }
    } else if (status == CHANNEL_NEW) {
        addPeersChannel(channelId, connectTypeOf(statusByte));
    } else if (status == CHANNEL_CREATE_FAILED || status == CHANNEL_CLOSED) {
        removeChannel(channelId, status);
    }
}

void P2PEngine::addPeersChannel(const std::string &channelId, const std::string &connectType)
{
    _channelInfo known;
    callTransport([&](_KESHP2PClient *client) { return getChannelInfo(client, channelId, known); }, &m_client);
    const auto channel =
        std::make_shared<P2PNewChannel>(_P2PChannelInfo{known.localId, known.peerId, channelId, &m_client, nullptr});
    channel->SetConnecType(connectType);
    channel->m_isOpen = true;
    std::shared_ptr<P2PNewChannel> replaced = channel; // released after the lock
    const std::lock_guard lock(m_lock);
    replaced.swap(m_channels[channelId]);
}

void P2PEngine::removeChannel(const std::string &channelId, unsigned char status)
{
    std::unique_lock lock(m_lock);
    const auto entry = m_channels.extract(channelId);
    lock.unlock();
    if (!entry)
        return;
    const std::shared_ptr<P2PNewChannel> &channel = entry.mapped();
    channel->m_isOpen = false;
    if (status == CHANNEL_CREATE_FAILED) // hosts read the session without asking whether there is one
        reportEnd(channel, std::make_shared<_P2PSessionInfo>(), SESSION_CREATE_FAILED);
    for (const auto &[number, session] : channel->GetSessionMap())
        reportEnd(channel, session, SESSION_CLOSED);
}

void P2PEngine::reportEnd(const std::shared_ptr<P2PNewChannel> &channel,
                          const std::shared_ptr<_P2PSessionInfo> &session, unsigned char status)
{
    session->status = status;
    if (m_onClose.empty())
        return;
    channel->dropReceiver(*session);
    callAll(m_onClose, channel, session);
    session->userData.reset();
}

void P2PEngine::removeAllChannels()
{
    std::map<std::string, std::shared_ptr<P2PNewChannel>> channels;
    const std::lock_guard lock(m_lock);
    channels.swap(m_channels);
}

void P2PEngine::OnRtt(const std::string &channelId, int milliseconds)
{
    if (const auto channel = findChannel(channelId))
        channel->SetRTT(milliseconds);
}

void P2PEngine::OnRecv(const std::string &channelId, _p2pSessionId &id, const unsigned char *data, unsigned length)
{
    if (const auto channel = findChannel(channelId))
        channel->OnChannelRecv(id, data, length);
    else
        ENGINE_LOG(err, "P2PEngine::OnRecv channel is nullptr ");
}

void P2PEngine::OnSessionStatus(const std::string &channelId, const _p2pSessionId &id, unsigned char status)
{
    const auto channel = findChannel(channelId);
    if (!channel)
        return;
    ENGINE_LOG(info, "P2PEngine::OnSessionStatus status = %d", status);
    if (status == SESSION_CREATE_FAILED || status == SESSION_CLOSED) {
        if (const auto session = channel->GetSession(id))
            reportEnd(channel, session, status);
        channel->DestorySession(id);
        ENGINE_LOG(err, "DestorySession %d", status);
    } else if (status == SESSION_NEW) {
        ENGINE_LOG(info, "P2PEngine::OnSession  Status= SESSION_NEW");
        const auto session = channel->NewSession(id);
        channel->OnSessionStatus(id, status);
        callAll(m_onAccept, channel, session);
    } else if (status == SESSION_CREATE_OK) {
        ENGINE_LOG(info, "P2PEngine::OnSessionStatus status = SESSION_CREATE_OK");
        const auto session = channel->GetSession(id);
        channel->OnSessionStatus(id, status);
        callAll(m_onConnected, channel, session);
    }
}

signed char P2PEngine::OnSignalMsg(const std::string &fromId, const std::string &toId, unsigned char signalType,
                                   const char *data, int length)
{
    if (signalType != GET_SERVER) {
        if (m_sendSignal) {
            m_sendSignal(fromId, toId, signalType, data, length);
            return 0;
        }
        ENGINE_LOG(err, "SendSignal is empty");
        return -1;
    }
    if (m_updateIce) {
        std::string iceInfo;
        m_updateIce(iceInfo);
        takeSignal(m_client, GET_SERVER, iceInfo.data(), iceInfo.size());
        ENGINE_LOG(info, "get ice server info %zu bytes", iceInfo.size());
    }
    return 0;
}

} // namespace zarn
