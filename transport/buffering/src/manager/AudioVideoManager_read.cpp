// The reader's side: it takes the data of the current link and changes links at a key frame.

#include "manager/AudioVideoManager.h"

#include "common/CInfoReport.h"
#include "common/Strings.h"
#include "manager/StreamRecords.h"

namespace KESH {

namespace {

constexpr int roomNeededToSwitch = 102400;
constexpr std::uint32_t toleratedP2PLag = 100;
constexpr std::uint32_t longestCatchUp = 10000;

} // namespace

int AudioVideoManager::ReadData(unsigned char *buffer, int capacity)
{
    if (!buffer) {
        CORVANE_LOG("AudioVideoManager:%p:%s:  buf is null!!!\n", static_cast<void *>(this), __func__);
        return 0;
    }
    int size = 0;
    Millis switchCost = 0;
    switch (m_curMode) {
    case CHANNEL_MODE_RELAY:
        size = m_playbackTime == 0 ? ReadDataAutoMode(buffer, capacity) : m_relayBuf.ReadData(buffer, capacity);
        break;
    case CHANNEL_MODE_P2P_DYNAMIC:
    case CHANNEL_MODE_P2P:
    case CHANNEL_MODE_RETURN:
    case CHANNEL_MODE_P2P_LOCAL:
        size = readFromP2P(buffer, capacity, switchCost);
        break;
    }
    if (size <= 0)
        return size;

    m_recvDataSize += size;
    const int mode = m_curMode;
    if (mode == CHANNEL_MODE_P2P_DYNAMIC)
        return size;
    if (const int previous = m_reportMode.exchange(mode); previous != mode) {
        const bool hasRtt = m_p2pBuf && (mode == CHANNEL_MODE_P2P || mode == CHANNEL_MODE_RETURN);
        const int rtt = hasRtt ? m_p2pBuf->GetChannelRTT() : 0;
        CORVANE_LOG("######,report:%d, cur:%d\n", previous, mode);
        ReportLinkSwitch(previous, mode, rtt, previous == CHANNEL_MODE_RELAY ? switchCost : 0);
    }
    return size;
}

// Reads a live view from the relay, and leaves the relay once the peer-to-peer playback has caught up with it.
int AudioVideoManager::ReadDataAutoMode(unsigned char *buffer, int capacity)
{
    const int size = m_relayBuf.ReadData(buffer, capacity);
    if (!m_bInP2PPlaybackProc)
        return size;
    if (!m_bCanSwitch && !(m_bCanSwitch = CheckCanSwitchP2P(capacity - std::max(size, 0))))
        return size;

    const std::lock_guard lock(m_lock);
    const int mode = p2pMode();
    if (!m_bCanSwitch || !m_bInP2PPlaybackProc || mode == CHANNEL_MODE_NONE)
        return size;
    m_p2pDataRecv = true;
    if (m_bForceSwitch.exchange(false)) {
        CORVANE_LOG("[%s]:[linkswitch]: switch to p2p by force\n", peer().c_str());
        m_curMode = mode;
        StopOnePlayback(Relay);
        return size;
    }
    const std::optional<StreamRecord> keyFrame = FindKeyFrame(buffer, size);
    if (!keyFrame)
        return size;
    m_curMode = mode;
    m_switchTimestamp = keyFrame->header.start_time;
    m_switchStartTime = GetTickMs();
    CORVANE_LOG("[%s]:[linkswitch]: stream channel will switch to %s, seq:%u, time stamp:%u, now:%lld, switch "
                "timestamp:%u\n",
                peer().c_str(), ChannelModeName(mode), keyFrame->header.seq, keyFrame->header.start_time,
                GetCurrentTimeMs(), keyFrame->header.start_time);
    StopOnePlayback(Relay);
    return keyFrame->offset;
}

bool AudioVideoManager::CheckCanSwitchP2P(int room)
{
    if (room <= roomNeededToSwitch) {
        CORVANE_LOG("[%s]:[linkswitch] buffer size not enough:%d, will not check switch p2p\n", peer().c_str(), room);
        return false;
    }
    const std::uint32_t relayTime = m_relayBuf.media().newestVideoTime(), p2pTime = m_p2pBuf->GetPlayPts();
    if (m_firstP2PPts == 0)
        m_firstP2PPts = p2pTime;
    const std::uint32_t checked = p2pTime == 0 ? 0 : p2pTime - m_firstP2PPts;

    bool canSwitch = p2pTime != 0;
    if (canSwitch && relayTime == 0)
        m_bForceSwitch = true;
    else if (canSwitch && checked >= longestCatchUp)
        CORVANE_LOG("[%s]:p2p data can not reach to relay data in 10 seconds, switch to p2p by force\n",
                    peer().c_str());
    else if (relayTime > p2pTime && relayTime - p2pTime > toleratedP2PLag)
        canSwitch = false;
    CORVANE_LOG("[%s]:linkswitch: can %s switch, relay_pts:%u, p2p_pts:%u, delta:%d, checkdur:%u, len:%d\n",
                peer().c_str(), canSwitch ? "" : "not", relayTime, p2pTime, static_cast<int>(relayTime - p2pTime),
                checked, room);
    return canSwitch;
}

int AudioVideoManager::readFromP2P(unsigned char *buffer, int capacity, Millis &switchCost)
{
    if (!m_p2pBuf)
        return 0;
    const int size = m_p2pBuf->ReadData(buffer, capacity);
    if (m_bNotInLan)
        return ERR_NOT_IN_LAN;
    if (size <= 0)
        return size;
    if (const int mode = p2pMode(); mode != CHANNEL_MODE_NONE) {
        int undecided = CHANNEL_MODE_P2P_DYNAMIC;
        m_curMode.compare_exchange_strong(undecided, mode);
    }
    if (m_switchTimestamp == 0)
        return size;

    // What precedes the key frame at which the relay was left has been read from the relay.
    const std::optional<StreamRecord> keyFrame = FindKeyFrame(buffer, size, m_switchTimestamp);
    if (!keyFrame)
        return 0;
    std::memmove(buffer, buffer + keyFrame->offset, size - keyFrame->offset);
    m_switchTimestamp = 0;
    switchCost = GetTickMs() - m_switchStartTime;
    CORVANE_LOG("[%s]:[linkswitch]: stream channel switch from relay to %s ok, seq:%u, time stamp:%u, cost:%lld(ms)\n",
                peer().c_str(), ChannelModeName(m_curMode), keyFrame->header.seq, keyFrame->header.start_time,
                switchCost);
    return size - keyFrame->offset;
}

void AudioVideoManager::ReportLinkSwitch(int from, int to, int rtt, Millis cost)
{
    Json::Value report = JsonObject({{"mode1", ChannelModeName(from)}, {"mode2", ChannelModeName(to)}});
    DealWithTypeCallback(NOTIFY_LINK_SWITCH, report);
    report["action"] = "linkswitch";
    if (cost > 0)
        report["cost"] = JsonInt64(cost);
    report["rtt"] = rtt;
    report["status"] = 0;
    report["localid"] = GetLocalId();
    report["peerid"] = peer();
    CInfoReport::GetInstance().ReportStatisitcs(report);
}

} // namespace KESH
