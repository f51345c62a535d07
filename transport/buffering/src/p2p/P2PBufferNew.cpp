/*
 * Carries out the caller's side of a stream's peer-to-peer session. Starting a playback or a
 * pre-setup records what is wanted under m_lock, then starts or wakes the worker thread, which
 * reads it there, connects and sends. Received packages come in through OnSessionData, which feeds
 * the media and thumbnail buffers and turns their effects into client notifications and owner
 * callbacks. m_lock is held just for short reads and writes of the shared state, and is free
 * during joins and callbacks, because the worker needs it to finish.
 */
#include "p2p/P2PBufferNew.h"

#include "Registry.h"
#include "common/CInfoReport.h"
#include "common/Strings.h"
#include "manager/AudioVideoManager.h"
#include "protocol/Commands.h"

#include <PlatformOs/Threads.h>
#include <RelayMessage.pb.h>

#include <utility>

namespace KESH {

namespace {

constexpr std::size_t longestPlaybackParam = 511;

} // namespace

P2PBufferNew::P2PBufferNew(SessionOwner &owner, const StreamCallbacks &callbacks)
    : m_owner(owner), m_callbacks(callbacks)
{
}

P2PBufferNew::~P2PBufferNew()
{
    Stop();
}

int P2PBufferNew::StartBuffer(const ConnectParams &params)
{
    const std::lock_guard lock(m_lock);
    m_params = params;
    return 0;
}

void P2PBufferNew::Stop()
{
    // The gate that session data and round-trip reports pass through closes first, then the worker
    // ends, and the channel is let go last, when playback and talk no longer use it.
    m_gate->close();
    endPlayback();
    m_talk.Shutdown();
    // Declared before the guard and so destroyed after it: if this is the last reference, the
    // channel's destructor, which calls the transport, runs with m_lock released.
    P2PChannelPtr released;
    const std::lock_guard lock(m_lock);
    released.swap(m_p2pChannel);
}

int P2PBufferNew::StartPlayback(bool start, long long time, int mode, const char *requestId)
{
    CORVANE_LOG("%s play, mode:%d, ipcamtime:%lld, reqid:%s\n", start ? "start" : "stop", mode, time,
                OrEmpty(requestId).c_str());
    start ? beginPlayback(time, mode, requestId) : endPlayback();
    CORVANE_LOG("end__\n");
    return 0;
}

void P2PBufferNew::beginPlayback(long long time, int mode, const char *requestId)
{
    StreamStatistics statistics;
    {
        const std::lock_guard lock(m_lock);
        // Without an id, statistics keep that of the last playback start that had one. A pre-setup
        // changes m_requestId alone, so its id never reaches the statistics.
        if (requestId)
            m_requestId = m_statisticsRequestId = requestId;
        statistics.Begin(time == 0 ? "p2plive" : "p2ppb", m_params.channelno, time, m_params.dstdeviceid,
                         m_statisticsRequestId);
    }
    m_hasFallenBehind = false;
    StreamStatistics previous = m_media.start(time, statistics);
    // Only a start with a time reports, at this point, the statistics of the playback it replaces.
    if (time != 0)
        previous.Report();
    {
        const std::lock_guard lock(m_lock);
        m_playbackTime = time;
        // The parameter belonged to the earlier playback. If its pending flag is still set,
        // sendDueMessage clears it and sends nothing for the empty text.
        m_playbackParam.clear();
        // m_isPlaying keeps the worker going, m_needsStart makes it send a start on a session that
        // is already open. Both change in one hold of the lock, after the media buffer has been
        // prepared.
        m_isPlaying = m_needsStart = true;
        m_requestedMode = mode;
        m_deviceLogRequestId = OrEmpty(requestId);
    }
    StartP2PThread();
}

void P2PBufferNew::endPlayback()
{
    {
        const std::lock_guard lock(m_lock);
        // With no playback and no pre-setup left, shouldWorkerGoOn ends the worker's loop, so a
        // stop also gives up a running pre-setup. The lock must be free before the join below, as
        // the worker takes it to decide.
        m_isPlaying = m_needsStart = false;
        m_preSetupsLeft = 0;
        m_playbackTime = 0;
    }
    StopP2PThread();
    m_media.stop().Report();
}

int P2PBufferNew::PreSetupChannel(int count, const char *requestId)
{
    const std::string id = requestId ? requestId : CInfoReport::GetInstance().MakeReqId();
    {
        const std::lock_guard lock(m_lock);
        // Replaces what an earlier call left instead of adding to it: a call with 3 while 2
        // attempts remain leaves 3.
        m_preSetupsLeft = count;
        m_requestId = id;
        CORVANE_LOG("%p: presetup p2p channel,dstid:%s, cnt:%d, reqid:%s\n", static_cast<void *>(this),
                    m_params.dstdeviceid.c_str(), count, id.c_str());
    }
    StartP2PThread();
    return 0;
}

void P2PBufferNew::StartP2PThread()
{
    std::unique_lock lock(m_lock);
    // The flag decides, not joinable(): the worker clears it in shouldWorkerGoOn under the same
    // lock. If it was true, the worker has yet to make its last decision and will see the new
    // wish. If it was false, the thread is absent or already leaving, and a new one is needed.
    const bool isRunning = std::exchange(m_isWorkerRunning, true);
    lock.unlock();
    if (isRunning)
        return m_waiter->Wake();
    // A thread that has ended stays joinable until joined, and assigning to a joinable std::thread
    // would terminate the process.
    if (m_worker.joinable())
        m_worker.join();
    m_worker = os::startThread("corvane-p2p", [this] { P2PBufferNewProc(); });
    CORVANE_LOG("P2PBufferManager %p: create thread ok!\n", static_cast<void *>(this));
}

void P2PBufferNew::StopP2PThread()
{
    // A stop from one of the worker's own callbacks: it ends by itself once that returns.
    if (IsWorkerThread() || !m_worker.joinable())
        return;
    CORVANE_LOG("stop p2p thread begin__\n");
    // Cancelling ends the loop in play, and IsWorkerAwaited reports it meanwhile. It is taken back
    // after the join because the next worker uses the same waiter and would otherwise leave each
    // session at once.
    m_waiter->SetCancelled(true);
    m_worker.join();
    m_waiter->SetCancelled(false);
    CORVANE_LOG("stop p2p thread end__\n");
}

void P2PBufferNew::UpdatePbParam(const std::string &text)
{
    if (text.empty())
        return;
    const std::lock_guard lock(m_lock);
    // Just the latest text is kept. Two updates before the worker gets to send result in one
    // message, with the second text.
    m_playbackParam = text.substr(0, longestPlaybackParam);
    m_isParamPending = true;
    CORVANE_LOG("update playback msg: %s\n", m_playbackParam.c_str());
    m_waiter->Wake();
}

void P2PBufferNew::UpdateConnectParam(const ConnectUpdate &update)
{
    const std::lock_guard lock(m_lock);
    // Cut to what the fixed-size field holds beside its terminating null, so a field of 64 bytes
    // would keep 63 characters. An open channel is left alone; the worker reads the new id at its
    // next connect.
    m_params.dstdeviceid = update.dstdeviceid.substr(0, sizeof _TCPBufferConnectParam::dstdeviceid - 1);
    m_params.cloudtoken = update.cloudtoken.substr(0, sizeof _TCPBufferConnectParam::cloudtoken - 1);
    m_params.port = update.port;
}

int P2PBufferNew::SetNetworkStatus(bool up)
{
    CORVANE_LOG("%p: network status:%d, m_p2pChannel:%p\n", static_cast<void *>(this), up,
                static_cast<void *>(channel().get()));
    return 0;
}

ConnectParams P2PBufferNew::params() const
{
    const std::lock_guard lock(m_lock);
    return m_params;
}

P2PChannelPtr P2PBufferNew::channel() const
{
    const std::lock_guard lock(m_lock);
    return m_p2pChannel;
}

int P2PBufferNew::ReadData(unsigned char *buffer, int capacity)
{
    // The exchange hands ERR_FELL_BEHIND to one read only, which takes no data; the next read
    // continues with the media buffer.
    return m_hasFallenBehind.exchange(false) ? ERR_FELL_BEHIND : m_media.ReadData(buffer, capacity);
}

int P2PBufferNew::GetP2PMode() const
{
    const P2PChannelPtr current = channel();
    // A missing channel counts as an unknown type and so ends up as CHANNEL_MODE_NONE below.
    const int type = current ? current->connectType() : KESHP2P::CHANNAL_TYPE_UNKNOWN;
    return type == KESHP2P::CHANNAL_TYPE_DIRECT         ? CHANNEL_MODE_P2P
           : type == KESHP2P::CHANNAL_TYPE_RETURN       ? CHANNEL_MODE_RETURN
           : type == KESHP2P::CHANNAL_TYPE_DIRECT_LOCAL ? CHANNEL_MODE_P2P_LOCAL
                                                        : CHANNEL_MODE_NONE;
}

bool P2PBufferNew::GetChannelInfo(KESHP2P::_channelInfo &info) const
{
    const P2PChannelPtr current = channel();
    if (current)
        info = current->GetChannelInfo();
    return current != nullptr;
}

int P2PBufferNew::GetChannelRTT() const
{
    KESHP2P::_channelInfo info;
    if (!GetChannelInfo(info))
        return -1;
    CORVANE_LOG("id:%s,local:%s,peer:%s,local nat:%s,peer nat:%s\n", info.channelId.c_str(), info.localId.c_str(),
                info.peerId.c_str(), info.localNatType.c_str(), info.peerNatType.c_str());
    CORVANE_LOG("connInfo:%s\n", info.connInfo.c_str());
    return info.rtt;
}

int P2PBufferNew::StartAudioTalk(void *audioBuffer)
{
    // The copied pointer keeps the channel alive through Start, which may wait for seconds,
    // without holding m_lock.
    if (const P2PChannelPtr current = channel())
        m_talk.Start(audioBuffer, current, current->localId);
    return 0;
}

void P2PBufferNew::SetLiveThumbnailParam(int width, int height, const char *requestId, int timeout)
{
    // The request is stored before the wake, so the woken worker finds it in sendDueMessage, where
    // a due start or parameter goes first.
    m_thumbnails.SetLiveThumbnailParam(width, height, requestId, timeout);
    CORVANE_LOG("send live thumb request\n");
    m_waiter->Wake();
}

bool P2PBufferNew::sOnP2PMsg(unsigned char signalType, const std::string &fromId, const std::string &toId,
                             const std::string &payload)
{
    CORVANE_LOG("local:%s, peerid:%s\n", fromId.c_str(), toId.c_str());
    // False, when no stream joins the two ends, lets P2PChannelMgr::SendP2PMsg keep a message for
    // the server until someone fetches it.
    const StreamPtr stream = GetInstanceByPeerId(fromId, toId);
    if (!stream)
        return false;
    std::string requestId;
    if (const P2PBufferNew *self = stream->GetP2PBuffer()) {
        const std::lock_guard lock(self->m_lock);
        requestId = self->m_requestId;
    }
    stream->relay().SendP2PMessage(toId, signalType, payload, 0, requestId);
    return true;
}

void P2PBufferNew::sOnRTT(const std::string &channelId, const std::string &localId, const std::string &peerId, int rtt)
{
    const StreamPtr stream = GetInstanceByPeerId(localId, peerId);
    if (!stream || !stream->GetP2PBuffer())
        return;
    CORVANE_LOG("get inst succ by deviceid(%s) peerid(%s)\n", localId.c_str(), peerId.c_str());
    P2PBufferNew &self = *stream->GetP2PBuffer();
    // The stream pointer keeps the object alive during the call, and the gate ties the report to
    // Stop, which closes it.
    self.m_gate->run([&] { self.onRoundTrip(channelId, rtt); });
}

void P2PBufferNew::onRoundTrip(const std::string &channelId, int rtt)
{
    // Without a typed callback the owner is not told of the channel either.
    if (!m_callbacks.get().typed)
        return;
    notify(NOTIFY_ROUND_TRIP, JsonObject({{"rtt", rtt}, {"channelId", channelId}}));
    m_owner.PrivateCb(PRIVATE_CHANNEL_STATUS, 1);
}

void P2PBufferNew::OnSessionData(const RelayMessage &message, std::string_view payload)
{
    if (message.type() == RELAY_IPCAM_CMD) {
        CORVANE_LOG("recv ipcam cmd:%u.\n", message.ipcam_cmd().cmd());
        if (message.ipcam_cmd().cmd() == IPCAM_CLIENT_LIMIT) {
            CORVANE_LOG("p2p client reach to max.\n");
            notify(NOTIFY_P2P_CLIENT_LIMIT, JsonObject());
        }
    }
    if (message.type() != RELAY_MEDIA_PACKAGE)
        return;
    if (message.media_package().package_type() == PACKAGE_THUMBNAIL)
        return m_thumbnails.SetLiveThumbnail(payload);

    // Called without m_lock, which channel() and notify() below take themselves.
    const P2PMediaBuffer::Effects effects = m_media.OnMediaPackageData(message.media_package(), payload);
    if (effects.baseTime) {
        const P2PChannelPtr current = channel();
        const int linkType = current ? current->connectType() : 0;
        CORVANE_LOG("first key frame time:%lld. spend %lld(ms), [mode:%s]\n", *effects.baseTime,
                    GetTickMs() - m_media.startTick(), linkType == KESHP2P::CHANNAL_TYPE_RETURN ? "return" : "p2p");
        notify(NOTIFY_BASE_TIME, JsonObject({{"basetime", JsonInt64(*effects.baseTime)}, {"p2ptype", linkType}}));
    }
    if (effects.newTimeOffset)
        m_owner.PrivateCb(PRIVATE_TIME_OFFSET, *effects.newTimeOffset);
    if (effects.newSession) {
        CORVANE_LOG("live video fell behind, start a new session.\n");
        // Or-ed with the old value, so that a new session for another reason does not wipe a
        // notice that no reader has fetched yet.
        m_hasFallenBehind = m_hasFallenBehind || effects.newSession == transport::DelayWatch::SlowLine;
        // Set before the wake, because play tests it when woken. It then drops the session and
        // opens the next without the usual pause.
        m_isSessionLate = true;
        m_waiter->Wake();
    }
}

void P2PBufferNew::notify(NotificationType type, Json::Value members) const
{
    const StreamCallbacks::Set client = m_callbacks.get();
    if (!client.typed)
        return;
    // params() takes m_lock, which is not recursive, so notify must be called without it.
    const ConnectParams own = params();
    members["deviceid"] = own.dstdeviceid;
    members["channelno"] = own.channelno;
    std::string text = JsonToText(members);
    CORVANE_LOG("%s_%s_%p: type callback %d:%s\n", own.deviceid.c_str(), own.dstdeviceid.c_str(),
                static_cast<const void *>(this), type, text.c_str());
    // Round-trip and mismatch notices go out in the form just logged, the others as indented text.
    if (type != NOTIFY_ROUND_TRIP && type != NOTIFY_LOCAL_MISMATCH)
        text = members.toStyledString();
    // The text is a local string, so the pointer is valid only until the callback returns.
    client.typed(type, 0, text.data(), nullptr, client.user);
}

} // namespace KESH
