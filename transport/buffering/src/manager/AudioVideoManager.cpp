#include "manager/AudioVideoManager.h"

#include "common/CInfoReport.h"
#include "common/Strings.h"
#include "p2p/P2PChannelMgr.h"

#include <thread>

namespace KESH {

AudioVideoManager::AudioVideoManager(std::uint32_t flags)
    : m_initFlag(flags)
    , m_relayBuf(flags, *this, m_callbacks)
    , m_p2pBuf(flags & FLAG_P2P ? std::make_unique<P2PBufferNew>(*this, m_callbacks) : nullptr)
{
    CORVANE_LOG("AudioVideoManager:%p:init flag=0x%x\n", static_cast<void *>(this), flags);
}

AudioVideoManager::~AudioVideoManager()
{
    Shutdown();
}

int AudioVideoManager::StartBuffer(const _tagtsParam *param)
{
    if (!param || !param->pParam1) {
        CORVANE_LOG("tsParam or pParam1 NULL!\n");
        return -1;
    }
    const ConnectParams params(*static_cast<const _TCPBufferConnectParam *>(param->pParam1));
    if (const int result = m_relayBuf.StartBuffer(params))
        return result;
    CORVANE_LOG("%p: ##### m_p2pBuf=%p.\n", static_cast<void *>(this), static_cast<void *>(m_p2pBuf.get()));
    if (m_p2pBuf)
        m_p2pBuf->StartBuffer(params);
    return 0;
}

void AudioVideoManager::Shutdown()
{
    {
        // A start that is under way ends first, so that no timer is set after the one below is cancelled.
        const std::lock_guard lock(m_lock);
        if (m_bExiting.exchange(true))
            return;
    }
    P2PChannelMgr::GetInstance().msgList().CancelTimer(this);
    {
        const std::lock_guard lock(m_linkCheckMutex);
        m_linkCheckRequested.notify_all();
    }
    if (m_linkCheckThread.joinable())
        m_linkCheckThread.join();

    StopQuery();
    m_relayBuf.Stop();
    if (m_p2pBuf)
        m_p2pBuf->Stop();
    // A thumbnail fetch still sends its report.
    const std::lock_guard fetching(m_thumbnailMutex);
    CInfoReport::GetInstance().RemoveStream(this);
}

void AudioVideoManager::StopQuery()
{
    m_relayBuf.queries().StopQuery();
    if (m_p2pBuf)
        m_p2pBuf->StopThumbnailWait();
}

// A callback on the peer-to-peer worker must not block on m_lock, as its holder may be waiting for that worker to end.
// In that case the returned lock is not held.
std::unique_lock<std::recursive_mutex> AudioVideoManager::lockForClient()
{
    if (!m_p2pBuf || !m_p2pBuf->IsWorkerThread())
        return std::unique_lock(m_lock);
    std::unique_lock lock(m_lock, std::defer_lock);
    while (!lock.try_lock() && !m_p2pBuf->IsWorkerAwaited())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return lock;
}

int AudioVideoManager::StartPlayback(bool start, long long deviceTime, EuChannelMode mode, const char *requestId,
                                     const char *logParam)
{
    CORVANE_LOG("%p: %s playback, llipcamtime=%lld, mode= %d, param %s.\n", static_cast<void *>(this),
                start ? "start" : "stop", deviceTime, mode, OrEmpty(logParam).c_str());
    const std::unique_lock lock = lockForClient();
    if (!lock) {
        m_isStopHandedOver = !start;
        return start ? -1 : 0;
    }
    if (m_bExiting)
        return 0;
    forgetLink();

    if (start) {
        if ((deviceTime > 0 && m_playbackTime == 0) || (deviceTime == 0 && m_playbackTime > 0)) {
            CORVANE_LOG("stop playback first\n");
            StopPlayback();
        }
        m_relayLiveCount = m_p2pLiveCount = m_returnLiveCount = 0;
        beginPlayback(deviceTime, mode, requestId);
    } else {
        m_bStarted = false;
        m_playbackTime = deviceTime;
        StopPlayback();
        m_relayBuf.talk().SetInPlaybackProc(false);
    }
    return 0;
}

// What was learned about the link of the previous playback says nothing about the next one.
void AudioVideoManager::forgetLink()
{
    m_bNotInLan = false;
    m_relayBuf.media().setTimeOffset(0);
    if (m_p2pBuf)
        m_p2pBuf->SetTimeOffset(0);
    m_bAutoMode = false;
}

void AudioVideoManager::beginPlayback(long long deviceTime, EuChannelMode mode, const char *requestId)
{
    m_bStarted = true;
    m_playbackTime = deviceTime;
    m_lastRttBadReport = m_relayStartTime = 0;
    m_recvDataSize = 0;
    m_firstP2PPts = m_switchTimestamp = 0;
    m_reportMode = CHANNEL_MODE_NONE;
    m_bCanSwitch = m_bForceSwitch = false;
    if (mode != CHANNEL_MODE_AUTO_SELECT) {
        StartPlaybackWithMode(deviceTime, mode, requestId);
    } else if (deviceTime == 0) {
        m_autoStartTime = GetTickMs();
        LivePreviewAutomode(requestId);
    } else if (deviceTime > 0) {
        PlaybackAutomode();
    }
    m_isStopHandedOver = false; // such a stop was meant for the previous playback
    m_relayBuf.talk().SetInPlaybackProc(true);
}

void AudioVideoManager::StartPlaybackWithMode(long long deviceTime, int mode, const char *requestId)
{
    CORVANE_LOG("llipcamtime=%lld, mode=%d\n", deviceTime, mode);
    if (mode == CHANNEL_MODE_RELAY) {
        m_relayBuf.StartPlayback(true, deviceTime, requestId);
        ++m_relayLiveCount;
        m_bInRelayPlaybackProc = true;
    } else if (m_p2pBuf) {
        m_p2pBuf->StartPlayback(true, deviceTime, mode, requestId);
        m_bInP2PPlaybackProc = true;
        m_p2pStartTime = GetTickMs();
        const int channelMode = p2pMode();
        m_p2pLiveCount += channelMode == CHANNEL_MODE_P2P || channelMode == CHANNEL_MODE_P2P_LOCAL;
        m_returnLiveCount += channelMode == CHANNEL_MODE_RETURN;
    }
    if (!m_bAutoMode)
        m_curMode = mode;
}

void AudioVideoManager::StopPlayback()
{
    CORVANE_LOG("statis:relay_live:%d, p2p_live:%d, return_live:%d\n", m_relayLiveCount, m_p2pLiveCount,
                m_returnLiveCount);
    StopOnePlayback(P2P);
    StopOnePlayback(Relay);
}

void AudioVideoManager::StopOnePlayback(Link link)
{
    if (link == P2P && m_p2pBuf && (m_bInP2PPlaybackProc || m_bPreSetupPending)) {
        m_p2pBuf->StartPlayback(false, 0, CHANNEL_MODE_NONE, nullptr);
        m_bInP2PPlaybackProc = m_bPreSetupPending = false;
    } else if (link == Relay && m_bInRelayPlaybackProc) {
        m_bInRelayPlaybackProc = false;
        m_relayBuf.StartPlayback(false, 0, nullptr);
    }
}

void AudioVideoManager::PlaybackAutomode()
{
    const std::optional<LinkStrategy::Candidate> first = m_playbackStrategy.FirstCandidate();
    if (first)
        CORVANE_LOG("[%s]:first mode:%s, timeout:%d\n", peer().c_str(), first->type.c_str(), first->timeout);
    const int mode = first ? first->mode : CHANNEL_MODE_P2P_DYNAMIC;

    if (!first || !m_playbackStrategy.SupportAutoSwitch()) {
        CORVANE_LOG("[%s]:[playback]:not support auto switch\n", peer().c_str());
        StartPlaybackWithMode(m_playbackTime, mode, nullptr);
        return;
    }
    CORVANE_LOG("m_bInRelayPlaybackProc:%d, m_bInP2PPlaybackProc:%d, play_mode=%d\n", m_bInRelayPlaybackProc,
                m_bInP2PPlaybackProc.load(), mode);
    if ((m_bInRelayPlaybackProc && mode == CHANNEL_MODE_P2P_DYNAMIC) ||
        (m_bInP2PPlaybackProc && mode == CHANNEL_MODE_RELAY))
        StopPlayback();
    StartPlaybackWithMode(m_playbackTime, mode, nullptr);
    if (first->timeout > 0) {
        CORVANE_LOG("set timer to check playback status\n");
        P2PChannelMgr::GetInstance().msgList().SetTimer(
            first->timeout, [this] { TimerProc(); }, this);
    }
}

// Moves a memory-card playback to the relay when its peer-to-peer link has delivered nothing in time.
void AudioVideoManager::TimerProc()
{
    const std::lock_guard lock(m_lock);
    const int firstMode = m_playbackStrategy.FirstCandidate().value_or(LinkStrategy::Candidate()).mode;
    if (m_playbackTime <= 0) {
        CORVANE_LOG("playback starttime zero\n");
        return;
    }
    CORVANE_LOG("timer is trigger to check playback status, first mode=%d, cur mode=%d\n", firstMode, m_curMode.load());
    if (!m_bStarted || m_bExiting)
        return;

    const auto isP2P = [](int mode) { return mode >= CHANNEL_MODE_P2P_DYNAMIC && mode <= CHANNEL_MODE_RETURN; };
    const long long received = m_recvDataSize;
    if (isP2P(firstMode) && isP2P(m_curMode)) {
        if (received != 0) {
            CORVANE_LOG("sdcard p2p playback mode ok, recv datasize:%lld\n", received);
            return;
        }
        CORVANE_LOG("can not recv sdcard data from p2p channel, try to switch to relay mode\n");
        StopPlayback();
        if (m_isStopHandedOver)
            StartPlayback(false, 0, CHANNEL_MODE_NONE, nullptr, nullptr);
        else
            StartPlaybackWithMode(m_playbackTime, CHANNEL_MODE_RELAY, nullptr);
    } else if (firstMode == CHANNEL_MODE_RELAY && m_curMode == CHANNEL_MODE_RELAY) {
        if (received != 0)
            CORVANE_LOG("sdcard relay playback mode ok, recv datasize:%lld\n", received);
        else
            CORVANE_LOG("can not recv sdcard data from relay channel, can not switch to p2p mode now\n");
    }
}

long long AudioVideoManager::GetIpcamTime()
{
    const bool usesP2P = m_bAutoMode ? m_curMode != CHANNEL_MODE_RELAY : m_bInP2PPlaybackProc.load();
    return usesP2P && m_p2pBuf ? m_p2pBuf->GetIpcamTime() : m_relayBuf.media().deviceTime();
}

int AudioVideoManager::PreSetupP2PChannel(const char *requestId)
{
    const std::unique_lock lock = lockForClient();
    if (!lock || !m_p2pBuf || m_bExiting)
        return -1;
    m_bPreSetupPending = true;
    return m_p2pBuf->PreSetupChannel(1, requestId);
}

void AudioVideoManager::PrivateCb(PrivateCommand command, int value)
{
    if (m_bExiting) {
        CORVANE_LOG("ignore cmd:%d\n", command);
        return;
    }
    switch (command) {
    case PRIVATE_CHANNEL_STATUS:
        if (m_bAutoMode)
            onChannelStatus(value != 0);
        break;
    case PRIVATE_TIME_OFFSET:
        CORVANE_LOG("starttime offset change to:%d\n", value);
        m_relayBuf.media().setTimeOffset(value);
        if (m_p2pBuf)
            m_p2pBuf->SetTimeOffset(value);
        break;
    case PRIVATE_NOT_IN_LAN:
        CORVANE_LOG("playback failed , not in lan\n");
        m_bNotInLan = true;
        break;
    }
}

int AudioVideoManager::SetRunningConfig(int command, const char *text)
{
    CORVANE_LOG("cmd:%d\n", command);
    const std::string value = OrEmpty(text);
    if (command == CONFIG_LIVE_STRATEGY) {
        m_liveStrategy.SetLinkStrategy(value);
    } else if (command == CONFIG_PLAYBACK_STRATEGY) {
        m_playbackStrategy.SetLinkStrategy(value);
    } else if (command == CONFIG_PLAYBACK_PARAM && m_p2pBuf) {
        m_p2pBuf->UpdatePbParam(value);
    } else if (command == CONFIG_CONNECT_PARAM) {
        const std::optional<Json::Value> json = ParseJsonObject(value);
        if (!json) {
            CORVANE_LOG("error: parse connect param failed!\n");
            return -1;
        }
        const auto member = [&](const char *name) { return StringMember(*json, name).value_or(""); };
        const ConnectUpdate update{member("dstdeviceid"), member("cloudtoken"), member("serveripv4"),
                                   member("serveripv6"), ToInt(member("port"))};
        m_relayBuf.locator().UpdateLoginParam(update);
        if (m_p2pBuf)
            m_p2pBuf->UpdateConnectParam(update);
    } else if (command == CONFIG_LONGEST_DELAY) {
        m_relayBuf.media().setLongestDelay(ToInt(value));
        if (m_p2pBuf)
            m_p2pBuf->setLongestDelay(ToInt(value));
    } else if (command == CONFIG_NEW_QUALITY) {
        m_relayBuf.media().qualityChanged();
        if (m_p2pBuf)
            m_p2pBuf->qualityChanged();
    }
    return 0;
}

int AudioVideoManager::SetNetworkStatus(bool isUp)
{
    m_relayBuf.SetNetworkStatus(isUp);
    if (m_p2pBuf)
        m_p2pBuf->SetNetworkStatus(isUp);
    return 0;
}

int AudioVideoManager::AddAudioBuffer(void *captureBuffer)
{
    const bool playsOverP2P = m_bInP2PPlaybackProc;
    if (playsOverP2P && (m_initFlag & FLAG_AP_MODE)) {
        m_p2pBuf->StartAudioTalk(captureBuffer);
        m_bP2PTalk = true;
        return 0;
    }
    // While the media flows peer-to-peer, no key frame arrives over the relay to grant the talk.
    return m_relayBuf.talk().AddAudioBuffer(captureBuffer, playsOverP2P);
}

void AudioVideoManager::RemoveAudioBuffer()
{
    if (m_bP2PTalk.exchange(false))
        m_p2pBuf->StopAudioTalk();
    else
        m_relayBuf.talk().RemoveAudioBuffer();
}

int AudioVideoManager::GetSDCardData(long long startTime, int span)
{
    if (startTime == 0)
        return -1;
    CORVANE_LOG("starttime :%lld, span :%d\n", startTime, span);
    return 0;
}

void AudioVideoManager::SetCbUserData(void *user)
{
    m_callbacks.SetCbUserData(user);
    CInfoReport::GetInstance().SetCbUserData(this, user);
}

void AudioVideoManager::SetTypeCallback(PlayerTypeCallback callback)
{
    m_callbacks.SetTypeCallback(callback);
    CInfoReport::GetInstance().SetTypeCallback(this, callback);
}

void AudioVideoManager::SetInternalCallback(PlayerInternalCallback callback)
{
    m_callbacks.SetInternalCallback(callback);
    m_relayBuf.context().wake(); // a lookup may be waiting for it
}

std::string AudioVideoManager::GetPeerId() const
{
    return isServerStream() ? "relay" : peer();
}

std::string AudioVideoManager::GetLocalId() const
{
    return m_relayBuf.context().params()->deviceid;
}

void AudioVideoManager::DealWithTypeCallback(NotificationType type, Json::Value members)
{
    const auto params = m_relayBuf.context().params();
    if (!params->dstdeviceid.empty())
        members["deviceid"] = params->dstdeviceid;
    members["channelno"] = params->channelno;
    CORVANE_LOG("callback msg:%s\n", JsonToText(members).c_str());
    m_relayBuf.context().notify(type, 0, members);
}

} // namespace KESH
