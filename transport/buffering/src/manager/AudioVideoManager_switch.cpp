// Automatic live view: which link starts, and what each status of the peer-to-peer channel changes.

#include "manager/AudioVideoManager.h"

#include "common/CInfoReport.h"

#include <PlatformOs/Threads.h>

#include <utility>

namespace KESH {

namespace {

// Statuses come every 5 s, give or take a few milliseconds. One whole interval without data is too long.
constexpr Millis longestP2PSilence = 4900;
// A link that falls silent at once is noticed well before.
constexpr Millis lastingLink = 30000;
// Both limit the rtt_bad report in CheckStartP2PPlayback. With a status about every 5 s, a link
// that stays slow would otherwise send a report at each check.
constexpr Millis rttReportInterval = 300000;
constexpr Millis firstRttReportDelay = 30000;

// `detail` is the JSON key under which `value` goes. A refusal for a slow channel gives {"action":
// "linkswitch", "status": -1, "reason": "rtt_bad", "rtt": 420}.
void reportRefusedSwitch(const char *reason, const char *detail, int value)
{
    CInfoReport::GetInstance().ReportStatisitcs(
        JsonObject({{"action", "linkswitch"}, {"status", -1}, {"reason", reason}, {detail, value}}));
}

} // namespace

// Plays the best candidate alone if the strategy cannot switch by itself. Otherwise it tries the
// peer-to-peer link first when NeedTryRelayFirst allows that, and falls back to the relay with a
// peer-to-peer attempt beside it.
void AudioVideoManager::LivePreviewAutomode(const char *requestId)
{
    // An empty candidate list yields the relay here and also makes SupportAutoSwitch false, so the
    // relay then plays as a fixed link.
    const LinkStrategy::Candidate best =
        m_liveStrategy.BestCandidate().value_or(LinkStrategy::Candidate{CHANNEL_MODE_RELAY, "relay"});
    CORVANE_LOG("[%s]:[linkswitch]:best mode:%s\n", peer().c_str(), best.type.c_str());
    if (!m_liveStrategy.SupportAutoSwitch()) {
        CORVANE_LOG("[%s]:[linkswitch]:not support auto switch\n", peer().c_str());
        StartPlaybackWithMode(0, best.mode, requestId);
        return;
    }
    m_bAutoMode = true;
    // Zero tells onChannelStatus that no status has come since this start, so the first one cannot
    // be taken for a silent interval.
    m_lastStatusTime = 0;
    m_curMode = CHANNEL_MODE_NONE;
    if (best.mode != CHANNEL_MODE_P2P) {
        CORVANE_LOG("unsupport mode:%d\n", best.mode);
        return;
    }

    if (!NeedTryRelayFirst()) {
        CORVANE_LOG("[%s]:linkswitch: try p2p first\n", peer().c_str());
        m_curMode = p2pMode();
        CheckStartP2PPlayback(requestId);
        // CheckStartP2PPlayback returns nothing, so this flag tells whether it started. If it
        // refused, for example because the switch limit is exceeded, the relay below takes over.
        if (m_bInP2PPlaybackProc)
            return;
    }
    StartPlaybackWithMode(0, CHANNEL_MODE_RELAY, requestId);
    m_curMode = CHANNEL_MODE_RELAY;
    // Must be set before the check below, which measures from it how long the relay has been
    // silent.
    m_relayStartTime = GetTickMs();
    CheckStartP2PPlayback(requestId);
}

// The peer-to-peer link may go first only if its channel is up, its round-trip times pass and data
// has already come over it. The result is the pointer to the first obstacle found, so null means
// false.
bool AudioVideoManager::NeedTryRelayFirst()
{
    const bool isForced = m_liveStrategy.isAlwaysRelayFirst();
    CORVANE_LOG("[%s]:linkswitch: always try relay first:%s\n", peer().c_str(), isForced ? "true" : "false");
    if (isForced || !m_p2pBuf)
        return true;
    const int mode = p2pMode(), rtt = m_p2pBuf->GetChannelRTT();
    CORVANE_LOG("[%s]linkswitch:: m_p2pDataRecv:%d, p2p mode:%d, rtt:%d\n", peer().c_str(), m_p2pDataRecv.load(), mode,
                rtt);
    const char *obstacle = mode == CHANNEL_MODE_NONE          ? "p2p not ok"
                           : !m_liveStrategy.CheckRTTOK(mode) ? "p2p rtt not ok"
                           : !m_p2pDataRecv                   ? "p2p rtt ok, but can not recv data yet"
                                                              : nullptr;
    if (obstacle)
        CORVANE_LOG("[%s]:linkswitch:%s, try relay first\n", peer().c_str(), obstacle);
    return obstacle;
}

// Starts the peer-to-peer playback beside the relay if its channel is good enough.
void AudioVideoManager::CheckStartP2PPlayback(const char *requestId)
{
    if (!m_p2pBuf)
        return;
    if (m_bInP2PPlaybackProc) {
        CORVANE_LOG("already start\n");
        return;
    }
    const std::string id = peer();
    const int limit = m_liveStrategy.MaxSwitchTimes();
    // Either counter alone blocks both kinds of peer-to-peer link. With a limit of 3, a count of 3
    // still passes and 4 is refused.
    if (m_p2pLiveCount > limit || m_returnLiveCount > limit) {
        CORVANE_LOG("[%s]:[linkswitch]:p2p switch times:%d(%d), exceed threshold:%d, will not start p2p playback\n",
                    id.c_str(), m_p2pLiveCount, m_returnLiveCount, limit);
        reportRefusedSwitch("exceed_switch_times", "switchTimes", limit);
        return;
    }
    const int mode = p2pMode();
    // Without a channel there is nothing to measure yet. Once it reports a normal status,
    // onChannelStatus asks for this check again.
    if (mode == CHANNEL_MODE_NONE) {
        m_p2pBuf->PreSetupChannel(100, nullptr);
        m_bPreSetupPending = true;
        return;
    }
    // The strategy must list the relay before the return link, otherwise a switch to it would not
    // count as an improvement.
    if (mode == CHANNEL_MODE_RETURN && !m_liveStrategy.SupportRelayToReturn()) {
        CORVANE_LOG("[%s]:[linkswitch]:not support switch relay to return\n", id.c_str());
        return;
    }

    const int rtt = m_p2pBuf->GetChannelRTT();
    CORVANE_LOG("[%s]:[linkswitch]:####################################p2p rtt[%d] \n", id.c_str(), rtt);
    const Millis now = GetTickMs(), relayTimeout = m_liveStrategy.TimeoutOf(CHANNEL_MODE_RELAY);
    if (m_liveStrategy.CheckRTTOK(mode)) {
        CORVANE_LOG("[%s]:[linkswitch]:p2p rtt ok, will start p2p playback now\n", id.c_str());
        // A slow peer-to-peer link is still better than a relay that delivers nothing. With a
        // relay timeout of 8000 and a relay started at 100000, this branch opens at 108001,
        // provided the relay has no device time yet. A timeout of 0, which is also what an
        // unlisted relay gives, keeps it closed.
        StartPlaybackWithMode(0, mode, requestId);
    } else if (relayTimeout > 0 && m_relayBuf.media().deviceTime() <= 0 && now - m_relayStartTime > relayTimeout) {
        CORVANE_LOG("[%s]:[linkswitch]:p2p rtt[%d] bad, but can not recv data from relay[timeout:%lld], so try switch "
                    "to p2p now\n",
                    id.c_str(), rtt, relayTimeout);
        StartPlaybackWithMode(0, mode, requestId);
    } else {
        CORVANE_LOG("[%s]:[linkswitch]:p2p rtt not ok, will not switch now\n", id.c_str());
        // The first report needs only the 30 s since m_autoStartTime to be over. Each later one
        // also needs more than 300 s since the one before.
        if ((m_lastRttBadReport == 0 || now - m_lastRttBadReport > rttReportInterval) &&
            now - m_autoStartTime > firstRttReportDelay) {
            reportRefusedSwitch("rtt_bad", "rtt", rtt);
            m_lastRttBadReport = now;
        }
    }
}

// Turns a status into at most one request for the link-check thread: a start if the channel is
// normal and unused, a restart if it is lost while playing. The other two combinations need no
// action.
void AudioVideoManager::onChannelStatus(bool isNormal)
{
    CORVANE_LOG("P2P channel status:%s, datasize:%lld\n", isNormal ? "normal" : "abnormal", m_recvDataSize.load());
    // Has to come before the exchange below, which sets m_recvDataSize to zero, because the report
    // includes that size. It also stores the new round-trip time that the requested check will
    // judge.
    ReportChannelStatus(isNormal);

    const Millis now = GetTickMs(), previous = m_lastStatusTime.exchange(now);
    const bool hasData = m_recvDataSize.exchange(0) > 0;
    const bool playsOverP2P = m_bInP2PPlaybackProc;
    // A normal status does not prove that media flows. If two statuses are 5003 ms apart and no
    // byte came between them, the link counts as lost. Two statuses 40 ms apart prove nothing, so
    // the gap must exceed longestP2PSilence.
    if (playsOverP2P && isNormal && !hasData && previous != 0 && now - previous > longestP2PSilence) {
        CORVANE_LOG("%s:[linkswitch]: p2p channel can not recv data, try to restart playback\n", peer().c_str());
        CInfoReport::GetInstance().ReportStatisitcs(
            JsonObject({{"action", "exception"}, {"reason", "p2p_no_data"}, {"peerid", peer()}}));
        isNormal = false;
    }
    // Makes NeedTryRelayFirst choose the relay at the next start, until data has come over the
    // peer-to-peer link again.
    if (!isNormal)
        m_p2pDataRecv = false;

    if (isNormal && !playsOverP2P)
        requestLinkCheck(false);
    else if (!isNormal && playsOverP2P)
        requestLinkCheck(true);
}

void AudioVideoManager::ReportChannelStatus(bool isNormal)
{
    KESHP2P::_channelInfo channel;
    if (isNormal && m_p2pBuf)
        m_p2pBuf->GetChannelInfo(channel);
    const int mode = p2pMode();
    const char *modeName = mode == CHANNEL_MODE_P2P ? "p2p" : mode == CHANNEL_MODE_RETURN ? "return" : "invalid";
    // The size is cut to whole kilobytes, so 1536 bytes appear as "1(KB)".
    DealWithTypeCallback(NOTIFY_P2P_CHANNEL, JsonObject({{"rtt", std::to_string(channel.rtt)},
                                                         {"localnat", channel.localNatType},
                                                         {"peernat", channel.peerNatType},
                                                         {"mode", modeName},
                                                         {"data", std::to_string(m_recvDataSize / 1024) + "(KB)"}}));
    // One abnormal status discards the samples of both modes, so the channel must collect a full
    // set again before CheckRTTOK can pass on measured times. AddRtt ignores a sample taken while
    // there is no mode.
    if (isNormal)
        m_liveStrategy.AddRtt(mode, channel.rtt);
    else
        m_liveStrategy.ClearRtt();
}

// A status arrives on the transport's worker thread, which stopping a peer-to-peer playback may have to wait for.
void AudioVideoManager::requestLinkCheck(bool shouldRestart)
{
    const std::lock_guard lock(m_linkCheckMutex);
    if (m_bExiting)
        return;
    m_isLinkCheckPending = true;
    // Requests that arrive before the thread wakes merge into one. A restart stays pending even if
    // a plain check follows it.
    m_isRestartPending |= shouldRestart;
    if (!m_linkCheckThread.joinable())
        m_linkCheckThread = os::startThread("corvane-switch", [this] { runLinkChecks(); });
    m_linkCheckRequested.notify_all();
}

// Carries out the requests one at a time until m_bExiting is set.
void AudioVideoManager::runLinkChecks()
{
    for (;;) {
        std::unique_lock request(m_linkCheckMutex);
        m_linkCheckRequested.wait(request, [this] { return m_isLinkCheckPending || m_bExiting; });
        if (m_bExiting)
            return;
        m_isLinkCheckPending = false;
        const bool shouldRestart = std::exchange(m_isRestartPending, false);
        // Released before m_lock is taken, so that a status can still leave its request while a
        // playback is being stopped here.
        request.unlock();

        const std::lock_guard lock(m_lock);
        // Playback may have ended or changed its mode between the request and this point, so the
        // state is read again under m_lock. For the same reason a restart is dropped if no
        // peer-to-peer playback is running any more.
        if (!m_bStarted || !m_bAutoMode)
            continue;
        if (!shouldRestart) {
            CheckStartP2PPlayback(nullptr);
        } else if (m_bInP2PPlaybackProc) {
            // The start counters stay, so that the strategy's limit ends a series of failing switches. The loss of a
            // link that has lasted begins a new series. A talk goes on.
            CORVANE_LOG("p2p channel abnormal, stop p2p playback\n");
            // A link lost after 30001 ms starts again from zero, while one lost after 12000 ms
            // keeps its counts and comes closer to the limit.
            if (GetTickMs() - m_p2pStartTime > lastingLink)
                m_p2pLiveCount = m_returnLiveCount = 0;
            forgetLink();
            StopPlayback();
            if (m_isStopHandedOver)
                StartPlayback(false, 0, CHANNEL_MODE_NONE, nullptr, nullptr);
            else
                beginPlayback(0, CHANNEL_MODE_AUTO_SELECT, nullptr);
        }
    }
}

} // namespace KESH
