#include <Wendal/P2PClient.h>

#include "base/log.h"
#include "tunnel/tunnelClient.h"

#include <PlatformOs/Threads.h>

#include <climits>
#include <utility>

// A macro, so that the log line names the exported function.
#define REFUSE_IF(condition, message)                                                                                  \
    do {                                                                                                               \
        if (condition) {                                                                                               \
            P2P_LOG(ERROR, message);                                                                                   \
            return -1;                                                                                                 \
        }                                                                                                              \
    } while (false)

namespace KESHP2P {

namespace {

// Atomic, because a callback may use the record while destroyP2PClient clears it.
tunnelClient *clientOf(_KESHP2PClient *record)
{
    return record ? static_cast<tunnelClient *>(__atomic_load_n(&record->client, __ATOMIC_ACQUIRE)) : nullptr;
}

signed char toResult(bool succeeded)
{
    return succeeded ? 0 : -1;
}

template <typename Callback>
signed char setCallback(_KESHP2PClient *record, std::atomic<Callback> clientCallbacks::*member, Callback callback)
{
    tunnelClient *client = clientOf(record);
    return toResult(client && clientCallbacks::setOnce(client->callbacks.*member, callback));
}

} // namespace

signed char createP2PClient(_KESHP2PClient *record, short maxChannels, unsigned char)
{
    if (!record)
        return -1;
    P2P_LOG(ERROR, "createP2PClient >>> build:[%s %s]", __DATE__, __TIME__);
    initKESHP2PLogParams();
    REFUSE_IF(maxChannels < 1, "max channel should been > 0");
    record->client = new tunnelClient(record, maxChannels);
    return 0;
}

signed char initP2PClient(_KESHP2PClient *record, const std::string &stunHost, int stunPort,
                          const std::string &returnHost, int returnPort)
{
    tunnelClient *client = clientOf(record);
    if (client)
        client->initTunnelClient(stunHost, stunPort, returnHost, returnPort);
    return toResult(client);
}

signed char startP2PClient(_KESHP2PClient *record)
{
    tunnelClient *client = clientOf(record);
    if (client)
        client->startTunnelClient();
    return toResult(client);
}

signed char stopP2PClient(_KESHP2PClient *record, bool destroyChannels)
{
    tunnelClient *client = clientOf(record);
    return toResult(client && client->stopTunnelClient(destroyChannels));
}

signed char destroyP2PClient(_KESHP2PClient *record)
{
    auto *client =
        record ? static_cast<tunnelClient *>(__atomic_exchange_n(&record->client, nullptr, __ATOMIC_ACQ_REL)) : nullptr;
    if (!client)
        return -1;
    if (client->isOwnThread()) {
        // Called from a callback. A thread cannot join itself, and the record may be gone once this returns.
        client->callbacks.record = nullptr;
        os::startThread("WDP2P_EXIT_THRD", [client] { delete client; }).detach();
    } else {
        delete client;
    }
    return 0;
}

signed char setP2PSignalHandler(_KESHP2PClient *record, P2PSignalHandler handler)
{
    tunnelClient *client = clientOf(record);
    if (!client || !client->isInitialised() || !handler)
        return -1;
    client->callbacks.signalHandler = handler;
    return 0;
}

signed char handleP2PSignal(_KESHP2PClient *record, unsigned char type, unsigned char *data, unsigned int length)
{
    tunnelClient *client = clientOf(record);
    return toResult(client && data && client->handleSignal(type, {reinterpret_cast<const char *>(data), length}));
}

signed char setP2PChanStatusCb(_KESHP2PClient *record, P2PChanStatusCb callback)
{
    return setCallback(record, &clientCallbacks::channelStatus, callback);
}

signed char setP2PChanRTTCb(_KESHP2PClient *record, P2PChanRTTCb callback)
{
    return setCallback(record, &clientCallbacks::rtt, callback);
}

signed char setP2PSessionStatusCb(_KESHP2PClient *record, P2PSessionStatusCb callback)
{
    return setCallback(record, &clientCallbacks::sessionStatus, callback);
}

signed char setP2PSessionRecvCb(_KESHP2PClient *record, P2PSessionRecvCb callback)
{
    return setCallback(record, &clientCallbacks::sessionData, callback);
}

signed char createP2PChannel(_KESHP2PClient *record, const std::string &localId, const std::string &peerId,
                             _p2pAddressInfo *, int timeoutMs, std::string &channelId)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    REFUSE_IF(peerId.empty(), "KESHP2PClient peerId is invalid");
    REFUSE_IF(localId.empty(), "KESHP2PClient localId is invalid");
    channelId = client->createTunnel(localId, peerId, timeoutMs);
    return toResult(!channelId.empty());
}

signed char getChannelInfo(_KESHP2PClient *record, const std::string &channelId, _channelInfo &info)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    REFUSE_IF(channelId.empty(), "KESHP2PClient channel Id is invalid");
    if (const auto channel = client->findChannel(channelId))
        info = channel->information();
    return 0;
}

signed char setP2PChanMaxSession(_KESHP2PClient *record, const std::string &channelId, unsigned char maximum)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    REFUSE_IF(channelId.empty(), "KESHP2PClient channel Id is invalid");
    if (const auto channel = client->findChannel(channelId))
        channel->setSessionLimit(maximum);
    return 0;
}

signed char getP2PChanInfo(_KESHP2PClient *record, const std::string &channelId, _KESHP2PChanInfo *info)
{
    if (!clientOf(record))
        return -1;
    REFUSE_IF(channelId.empty(), "KESHP2PClient channel Id is invalid");
    REFUSE_IF(!info, "KESHP2PClient channel info is null");
    P2P_LOG(ERROR, "KESHP2PClient this method not implement");
    return -1;
}

signed char destroyP2PChannel(_KESHP2PClient *record, const std::string &channelId)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    REFUSE_IF(channelId.empty(), "KESHP2PClient channel Id is invalid");
    return toResult(client->destroyChannel(channelId));
}

signed char createP2PSession(_KESHP2PClient *record, const std::string &channelId, _uint8Array *,
                             unsigned char limitMode, _p2pSessionId &handle)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    REFUSE_IF(channelId.empty(), "KESHP2PClient channel Id is invalid");
    return toResult(client->createSession(channelId, limitMode, handle));
}

signed char getChannelInfo(_KESHP2PClient *record, _p2pSessionId &handle, _channelInfo &info)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    const auto found = client->findSession(handle);
    REFUSE_IF(!found.channel, "KESHP2PClient session Id is invalid");
    info = found.channel->information();
    return 0;
}

int sendSessionData(_KESHP2PClient *record, _p2pSessionId &handle, unsigned char *data, unsigned int length,
                    bool encrypt, int timeoutMs)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    const auto found = client->findSession(handle);
    REFUSE_IF(!found.channel, "KESHP2PClient session Id is invalid");
    REFUSE_IF(!data || length == 0, "KESHP2PClient send sessionData data is invalid");
    const std::string_view bytes(reinterpret_cast<const char *>(data), std::min<unsigned>(length, INT_MAX));
    return found.channel->sendData(*found.stream, bytes, encrypt, timeoutMs);
}

signed char destroyP2PSession(_KESHP2PClient *record, _p2pSessionId &handle)
{
    tunnelClient *client = clientOf(record);
    if (!client)
        return -1;
    const auto found = client->findSession(std::exchange(handle, {}));
    REFUSE_IF(!found.channel, "KESHP2PClient session Id is invalid");
    found.stream->markClosing();
    found.channel->destorySession(*found.stream);
    return 0;
}

void setKESHP2PLevel(unsigned char level)
{
    KESHBase::KESHP2PLog::instance().setLevel(level);
}

void setKESHP2PLogCb(KESHP2PLogCb callback)
{
    KESHBase::KESHP2PLog::instance().setCallback(callback);
}

void resetKESHP2PLogModule(const char *name, unsigned short length)
{
    if (name && length > 0)
        KESHBase::KESHP2PLog::instance().setModuleName(std::string(name, length));
}

void initKESHP2PLogParams()
{
    KESHBase::KESHP2PLog::instance().initialise();
}

void destoryKESHP2PLogParams()
{
    KESHBase::KESHP2PLog::instance().release();
}

} // namespace KESHP2P
