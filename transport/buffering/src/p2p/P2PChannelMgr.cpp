/*
 * Keeps the one transport client of the process and shares channels among the streams that name
 * the same two ends. CheckCreateChannel finds or creates a channel and waits for its first status,
 * while the transport's static callbacks look channels up by id and pass on what arrives. The
 * table holds weak pointers, so a channel lives only as long as its users. The server address must
 * be set before Init, which reads it once for each client. m_lock guards the client, the table and
 * the cached message.
 */
#include "p2p/P2PChannelMgr.h"

#include "Registry.h"
#include "common/CInfoReport.h"
#include "common/Json.h"
#include "common/Log.h"

#include <utility>

namespace KESH {

using namespace KESHP2P;

namespace {

constexpr short maxChannels = 32;
constexpr int negotiationTimeout = 15000;

void P2PLogCb(int, char *text, unsigned short length)
{
    // The length limits the output, so the text needs no terminating null.
    CORVANE_LOG("####p2p_log:%.*s\n", length, text);
}

unsigned char transportSignalType(int deviceType)
{
    // Two message types share each signal type: 1 and 4 both give THROUGH_NAT_INFO. Other numbers,
    // such as 7, give 0.
    switch (deviceType) {
    case 1:
    case 4:
        return THROUGH_NAT_INFO;
    case 2:
    case 6:
        return CHANNEL_TYPE;
    case 3:
    case 5:
        return GET_SERVER;
    default:
        return 0;
    }
}

void reportChannel(const P2PChannel &channel, Millis cost)
{
    const _channelInfo info = channel.GetChannelInfo();
    CInfoReport::GetInstance().ReportStatisitcs(
        JsonObject({{"action", "p2phole"},
                    {"cost", JsonInt64(cost)},
                    {"localid", channel.localId},
                    {"peerid", channel.peerId},
                    {"status", channel.IsWorking() ? 0 : -1},
                    {"mode", channel.connectType() == CHANNAL_TYPE_RETURN ? "return" : "p2p"},
                    {"connInfo", info.connInfo},
                    {"localNatType", info.localNatType},
                    {"peerNatType", info.peerNatType},
                    {"rtt", info.rtt},
                    {"channelId", info.channelId}}));
}

} // namespace

P2PChannelMgr &P2PChannelMgr::GetInstance()
{
    // Never deleted, so that a transport thread still running while the process exits does not
    // reach a destroyed object.
    static auto *instance = new P2PChannelMgr;
    return *instance;
}

void P2PChannelMgr::SetMsgCallback(P2PMsgCallback onMessage, P2PRttCallback onRtt)
{
    m_pfnMsgCb = onMessage;
    m_pfnRttCb = onRtt;
}

void P2PChannelMgr::SetServerAddr(const std::string &stunHost, int stunPort, const std::string &turnHost, int turnPort)
{
    // Both hosts are needed, and the first pair stays in force until Uninit clears it; later calls
    // are ignored.
    if (stunHost.empty() || turnHost.empty() || !m_stunServer.empty())
        return;
    m_stunServer = stunHost;
    m_stunPort = stunPort;
    m_turnServer = turnHost;
    m_turnPort = turnPort;
    CORVANE_LOG("stunserver:%s:%d, turnserver:%s:%d\n", stunHost.c_str(), stunPort, turnHost.c_str(), turnPort);
}

P2PClientPtr P2PChannelMgr::client() const
{
    const std::lock_guard lock(m_lock);
    return m_client;
}

void P2PChannelMgr::Init()
{
    // A failure below leaves m_client null, so the next call tries again from the start.
    if (client())
        return;
    initKESHP2PLogParams();
    setKESHP2PLevel(P2P_LOG_INFO);
    setKESHP2PLogCb(P2PLogCb);

    // The deleter also covers the early returns. Each channel holds a share of the client, which
    // is therefore destroyed only after the last channel that uses it.
    const P2PClientPtr created(new Client, [](Client *client) {
        destroyP2PClient(client);
        delete client;
    });
    if (createP2PClient(created.get(), maxChannels, 0) < 0) {
        CORVANE_LOG("createP2PClient failed\n");
        return;
    }
    CORVANE_LOG("createP2PClient ok\n");
    if (initP2PClient(created.get(), m_stunServer, m_stunPort, m_turnServer, m_turnPort) < 0) {
        CORVANE_LOG("initP2PClient failed\n");
        return;
    }
    CORVANE_LOG("initP2PClient ok,p2p client:%p\n", created->client);
    setP2PSignalHandler(created.get(), SendP2PMsg);
    setP2PChanStatusCb(created.get(), onP2pChannelStatus);
    setP2PSessionStatusCb(created.get(), onSessionStatusCb);
    setP2PSessionRecvCb(created.get(), onSessionDataCb);
    setP2PChanRTTCb(created.get(), onRTTCb);
    CORVANE_LOG("initP2PClient ok 2,p2p client:%p\n", created->client);

    // The list runs before the client is published. Channels can be created only after that, so
    // their first events find it working.
    m_msgList.Start();
    const std::lock_guard lock(m_lock);
    m_client = created;
    CORVANE_LOG("init p2p ok,%p\n", static_cast<void *>(this));
}

int P2PChannelMgr::StartP2PClient()
{
    Init();
    const P2PClientPtr transport = client();
    if (!transport)
        return -1;
    // Set only by a successful start, so a failed one can be repeated, while a further call after
    // success returns 0.
    if (m_bStarted)
        return 0;
    CORVANE_LOG("start p2p client,p2pclient=%p.\n", transport->client);
    const int result = startP2PClient(transport.get());
    CORVANE_LOG("start p2p client,ret=%d.\n", result);
    m_bStarted = result == 0;
    return result;
}

void P2PChannelMgr::Uninit()
{
    // The list's and the transport's threads take m_lock, so they are stopped without it.
    std::unique_lock lock(m_lock);
    // With the client gone from the member, findOrCreateChannel fails, so no channel can be added
    // behind the copy of the table taken here.
    P2PClientPtr transport = std::move(m_client);
    const auto channels = std::exchange(m_channelMap, {});
    lock.unlock();

    m_msgList.Stop();
    m_bStarted = false;
    // Lets SetServerAddr accept an address for the next client.
    m_stunServer.clear();
    if (!transport)
        return;
    CORVANE_LOG("destroy p2p channel step1.\n");
    for (const auto &[id, entry] : channels) {
        // Streams may still hold these channels, so they are closed here, before the client stops.
        // Their destructors later find the work done.
        if (const P2PChannelPtr channel = entry.lock())
            channel->DestroyChannel();
    }
    CORVANE_LOG("destroy p2p client step2.\n");
    stopP2PClient(transport.get(), true);
    CORVANE_LOG("destroy p2p client step3\n");
    // Gives up this function's share; a channel still held by a stream keeps the client in
    // existence a little longer.
    transport.reset();
    CORVANE_LOG("destroy p2p client ok\n");
}

P2PChannelPtr P2PChannelMgr::FindChannel(const std::string &channelId) const
{
    const std::lock_guard lock(m_lock);
    const auto found = m_channelMap.find(channelId);
    // Null for an unknown id and also for a channel whose last user has left but whose entry is
    // still in the table.
    P2PChannelPtr channel = found != m_channelMap.end() ? found->second.lock() : nullptr;
    if (!channel)
        CORVANE_LOG("can not find channel:%s\n", channelId.c_str());
    return channel;
}

// One hold of the lock: no status is lost, and two callers get the same channel.
P2PChannelPtr P2PChannelMgr::findOrCreateChannel(const std::string &localId, const std::string &peerId, bool &isNew)
{
    std::vector<P2PChannelPtr> seen; // their users may leave meanwhile; they then close after the lock is released
    const std::lock_guard lock(m_lock);
    for (auto entry = m_channelMap.begin(); entry != m_channelMap.end();) {
        const P2PChannelPtr channel = seen.emplace_back(entry->second.lock());
        // Dead entries are cleared out during the search. A channel still being set up counts as
        // usable, so a second stream joins the running attempt instead of starting its own.
        if (!channel || (!channel->IsCreating() && !channel->IsWorking())) {
            entry = m_channelMap.erase(entry);
        } else if (channel->peerId == peerId && channel->localId == localId) {
            CORVANE_LOG("peerid: %s, channelid %s\n", peerId.c_str(), channel->channelId.c_str());
            return channel;
        } else {
            ++entry;
        }
    }
    std::string channelId;
    // Created with the lock held: a first status that arrives at once waits in closePeersChannel
    // until the entry exists. Otherwise the channel would be taken for one of the peer's and
    // destroyed.
    if (!m_client || createP2PChannel(m_client.get(), localId, peerId, nullptr, negotiationTimeout, channelId) < 0) {
        CORVANE_LOG("create channel failed.\n");
        return nullptr;
    }
    CORVANE_LOG("create channel, result=0, channel id:%s\n", channelId.c_str());
    const auto channel = std::make_shared<P2PChannel>(m_client, localId, peerId, channelId);
    m_channelMap[channelId] = channel;
    // Only the caller that created the channel sees true, so streams sharing it do not report it
    // twice.
    isNew = true;
    return channel;
}

P2PChannelPtr P2PChannelMgr::CheckCreateChannel(const std::string &localId, const std::string &peerId, Millis timeout,
                                                bool shouldReport, const std::shared_ptr<Waiter> &waiter)
{
    if (localId.empty() || peerId.empty())
        return nullptr;
    bool isNew = false;
    const P2PChannelPtr channel = findOrCreateChannel(localId, peerId, isNew);
    if (!channel)
        return nullptr;

    const Millis start = GetTickMs();
    // Registered before the condition is first tested, so a status that comes in between still
    // wakes the waiter.
    channel->Watch(waiter);
    waiter->WaitFor(timeout, [&] { return !channel->IsCreating(); });
    const bool isStopped = waiter->IsCancelled();
    // An attempt cut short by a stop says nothing about the connection and is left out of the
    // statistics.
    if (isNew && shouldReport && !isStopped)
        reportChannel(*channel, GetTickMs() - start);
    // After a time-out the channel has no working state yet, so the result is null. If no other
    // stream holds it, it closes when this function's reference goes.
    if (channel->IsWorking())
        return channel;
    CORVANE_LOG("create channel failed. m_bStop:%d\n", isStopped);
    return nullptr;
}

void P2PChannelMgr::HandleP2PMsg(int type, const std::string &message)
{
    CORVANE_LOG("recv p2p msg,type:%d, msg:%s.\n", type, message.c_str());
    // Copied because the transport takes a pointer to writable bytes. Without a client the message
    // is dropped.
    std::string bytes = message;
    if (const P2PClientPtr transport = client())
        handleP2PSignal(transport.get(), transportSignalType(type), reinterpret_cast<unsigned char *>(bytes.data()),
                        bytes.size());
}

std::optional<P2PCacheMsg> P2PChannelMgr::GetCacheP2PMsg()
{
    const std::lock_guard lock(m_lock);
    if (m_cacheMsg)
        CORVANE_LOG("get p2p cache msg:%s\n", m_cacheMsg->payload.c_str());
    // Hands the message out once; a second call finds nothing until another is cached.
    return std::exchange(m_cacheMsg, std::nullopt);
}

signed char P2PChannelMgr::SendP2PMsg(Client *, unsigned char type, const std::string &fromId, const std::string &toId,
                                      _uint8Array *message, int)
{
    CORVANE_LOG("send p2p msg, type:%d\n", type);
    P2PChannelMgr &self = GetInstance();
    const std::string payload(message->data, message->data + message->length);
    // Held from the delivery attempt until the message is cached, so whoever takes the registry
    // lock next finds an undelivered message already there.
    LockInstanceRegistry();
    const P2PMsgCallback send = self.m_pfnMsgCb;
    // Only messages for the server are kept, and only one at a time: a second undelivered one
    // replaces the first.
    if (send && !send(type, fromId, toId, payload) && toId == "server") {
        const std::lock_guard lock(self.m_lock);
        self.m_cacheMsg = P2PCacheMsg{type, fromId, toId, payload};
    }
    UnlockInstanceRegistry();
    CORVANE_LOG("send p2p msg ok\n");
    return 0;
}

// Streams only use channels that they opened themselves. One of the peer's would count towards the transport's limit
// for as long as the peer likes, and even after its end: the transport leaves a closed channel to its caller.
bool P2PChannelMgr::closePeersChannel(const std::string &channelId)
{
    const std::lock_guard lock(m_lock);
    // The table decides whose channel it is. An entry counts even if its users have left, because
    // P2PChannel then destroys the channel itself.
    if (!m_client || m_channelMap.count(channelId))
        return false;
    destroyP2PChannel(m_client.get(), channelId);
    return true;
}

void P2PChannelMgr::OnChannelStatus(const std::string &channelId, unsigned char status)
{
    CORVANE_LOG("status: %d  channel_new: %d  chanel_ok:%d\n", status & 0xF0, CHANNEL_NEW, CHANNEL_CREATE_OK);
    if (const P2PChannelPtr channel = FindChannel(channelId))
        channel->OnChannelStatus(status);
}

void P2PChannelMgr::onP2pChannelStatus(Client *, const std::string &channelId, unsigned char status)
{
    CORVANE_LOG("channel[%s] status:0x%x.\n", channelId.c_str(), status);
    if (GetInstance().closePeersChannel(channelId))
        return;
    // A new channel is marked at once on the transport's thread, while other states wait their
    // turn in the list.
    if ((status & 0xF0) == CHANNEL_NEW)
        GetInstance().OnChannelStatus(channelId, status);
    else
        GetInstance().m_msgList.InsertMsg([channelId, status] { GetInstance().OnChannelStatus(channelId, status); });
}

void P2PChannelMgr::onSessionStatusCb(Client *, const std::string &channelId, _p2pSessionId &id, unsigned char status)
{
    CORVANE_LOG("session[%u] status:%d, channel id:%s\n", id.id, status, channelId.c_str());
    // The id and the channel's name arrive by reference, so the task copies them; it runs after
    // this callback may have returned. The channel is looked up only then and may be gone.
    GetInstance().m_msgList.InsertMsg([channelId, id, status] {
        if (const P2PChannelPtr channel = GetInstance().FindChannel(channelId))
            channel->OnSessionStatus(id, status);
    });
}

void P2PChannelMgr::onSessionDataCb(Client *, const std::string &channelId, _p2pSessionId &id,
                                    const unsigned char *data, unsigned length)
{
    if (length == 0)
        return;
    // Media does not go through the list: the session gets a view of the transport's own bytes,
    // valid only during this callback.
    if (const P2PChannelPtr channel = GetInstance().FindChannel(channelId))
        channel->OnSessionData(id.id, {reinterpret_cast<const char *>(data), length});
}

void P2PChannelMgr::onRTTCb(Client *, const std::string &channelId, int rtt)
{
    CORVANE_LOG("channel:%s, rtt:%d.\n", channelId.c_str(), rtt);
    const P2PRttCallback deliver = GetInstance().m_pfnRttCb;
    // The transport names just the channel; the channel supplies the two ends by which the
    // receiver finds its stream. A report for a channel already gone is dropped.
    if (const P2PChannelPtr channel = GetInstance().FindChannel(channelId); channel && deliver)
        deliver(channelId, channel->localId, channel->peerId, rtt);
}

} // namespace KESH
