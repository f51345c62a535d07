// The worker thread: it opens the channel and the session, again whenever they fail, and sends the commands.

#include "p2p/P2PBufferNew.h"

#include "common/Json.h"
#include "common/Log.h"
#include "p2p/P2PChannelMgr.h"
#include "protocol/Builders.h"
#include "protocol/Framing.h"

#include <utility>

namespace KESH {

namespace {

// Applies to the channel and to the session separately, so one round of the worker may wait up to
// twice this long.
constexpr Millis setupTimeout = 15000;
constexpr Millis channelRetryDelay = 5000;
constexpr Millis sessionRetryDelay = 1000;
constexpr Millis linkTypeSettlingTime = 500;

// Each thread has its own copy, null unless it is a worker. That lets IsWorkerThread answer
// without a lock and without reading m_worker, which another thread may be changing.
thread_local const P2PBufferNew *ownerOfThread = nullptr;

} // namespace

bool P2PBufferNew::IsWorkerThread() const
{
    return ownerOfThread == this;
}

void P2PBufferNew::P2PBufferNewProc()
{
    ownerOfThread = this;
    CORVANE_LOG("start\n");
    // Only a worker's first attempt may be reported to the statistics; the repeats after a failure
    // are not.
    for (bool isFirstAttempt = true; shouldWorkerGoOn(); isFirstAttempt = false) {
        const P2PChannelPtr current = connect(isFirstAttempt);
        if (!current) {
            CORVANE_LOG("create p2p channel failed.\n");
            // Ends early once nothing is wanted. For a pre-setup of 2 without a playback, the
            // first failure leaves 1 and the full delay passes; the second leaves 0 and the wait
            // ends at once.
            m_waiter->WaitFor(channelRetryDelay, [this] {
                const std::lock_guard lock(m_lock);
                return !m_isPlaying && m_preSetupsLeft == 0;
            });
        } else if (!refusesChannelMode()) {
            play(*current);
        }
    }
    m_messages.Stop();
    CORVANE_LOG("__end\n");
}

// Decided under the lock, so that a start either is seen here or finds that it needs a new worker.
bool P2PBufferNew::shouldWorkerGoOn()
{
    const std::lock_guard lock(m_lock);
    return m_isWorkerRunning = m_isPlaying || m_preSetupsLeft > 0;
}

P2PChannelPtr P2PBufferNew::connect(bool shouldReport)
{
    if (P2PChannelPtr previous = channel(); previous && !previous->IsWorking()) {
        CORVANE_LOG("p2p channel not working, destroy it first\n");
        std::unique_lock lock(m_lock);
        // The member is cleared under the lock, but the last reference may go with previous, after
        // the unlock, since closing a channel calls the transport.
        m_p2pChannel.reset();
        lock.unlock();
        previous.reset();
        // A lost channel reports no more round-trip times, so nothing else would bring the relay back.
        m_owner.PrivateCb(PRIVATE_CHANNEL_STATUS, 0);
    }
    const ConnectParams own = params();
    // Returns the existing channel between the two ends if it still works, so a round after a mere
    // session failure does not negotiate again.
    const P2PChannelPtr current = P2PChannelMgr::GetInstance().CheckCreateChannel(own.deviceid, own.dstdeviceid,
                                                                                  setupTimeout, shouldReport, m_waiter);
    std::unique_lock lock(m_lock);
    // Stays alive until the function returns, past the unlock, so that a replaced channel does not
    // close under m_lock.
    const P2PChannelPtr replaced = std::exchange(m_p2pChannel, current);
    const bool isPreSetup = m_preSetupsLeft > 0;
    // Success ends the pre-setup, a failure uses up one attempt. With a count of 3 and no
    // connection it goes 2, 1, 0, and the client is told status 0 three times.
    if (isPreSetup)
        m_preSetupsLeft = current ? 0 : m_preSetupsLeft - 1;
    lock.unlock();

    if (isPreSetup) {
        CORVANE_LOG("%p:notify app p2p status:%d\n", static_cast<void *>(this), current != nullptr);
        notify(NOTIFY_PRE_SETUP, JsonObject({{"status", current ? "1" : "0"}}));
    }
    return current;
}

// A playback that must stay in the local network ends when the channel leaves it.
bool P2PBufferNew::refusesChannelMode()
{
    const auto isLocal = [this] { return GetP2PMode() == CHANNEL_MODE_P2P_LOCAL; };
    const auto wantsLocal = [this] {
        const std::lock_guard lock(m_lock);
        return m_isPlaying && m_requestedMode == CHANNEL_MODE_P2P_LOCAL;
    };
    CORVANE_LOG("create p2p channel success, mode:%d\n", GetP2PMode());
    // A new channel may not have its final link type yet, so it gets half a second to become
    // local.
    if (!wantsLocal() || m_waiter->WaitFor(linkTypeSettlingTime, isLocal))
        return false;
    {
        const std::lock_guard lock(m_lock);
        // Asked again, because a stop or a start with another mode may have come during the wait,
        // and clearing m_isPlaying would end that newer playback.
        if (!m_isPlaying || m_requestedMode != CHANNEL_MODE_P2P_LOCAL)
            return false;
        m_isPlaying = false;
    }
    const int mode = GetP2PMode();
    CORVANE_LOG("%p: exit playback process, because specified mode is:%d, current mode is:%d\n",
                static_cast<void *>(this), CHANNEL_MODE_P2P_LOCAL, mode);
    notify(NOTIFY_LOCAL_MISMATCH, JsonObject({{"mode", std::to_string(mode)}}));
    m_owner.PrivateCb(PRIVATE_NOT_IN_LAN, 0);
    return true;
}

void P2PBufferNew::play(P2PChannel &channel)
{
    std::unique_lock lock(m_lock);
    // After a pre-setup alone there is nothing to play: the channel stays open and the worker's
    // loop ends.
    if (!m_isPlaying)
        return;
    // The camera knows nothing of the playback in a new session, so each one begins with the start
    // message, also after a failure.
    m_needsStart = true;
    lock.unlock();

    const P2PSessionPtr session = channel.CreateSession(setupTimeout, m_waiter);
    if (!session) {
        CORVANE_LOG("create p2p session failed\n");
        return m_waiter->Sleep(sessionRetryDelay);
    }
    CORVANE_LOG("create session success.\n");
    m_media.sessionStarted();
    // Reset before the receive callback is set, so that lateness found in the new session's first
    // packages is not lost.
    m_isSessionLate = false;
    // The callback owns a share of the gate and can therefore still ask it when this object is
    // gone.
    session->SetRecvCallback(largestReceivedBody, [this, gate = m_gate](const auto &message, auto payload) {
        gate->run([&] { OnSessionData(message, payload); });
    });

    m_hasSession = true;
    const auto isLost = [&] { return !session->IsWorking() || !channel.IsWorking(); };
    // The condition also sends: each message sent ends the wait, and the loop enters it again for
    // the next. There is no time limit, so whoever changes a tested state must wake the waiter;
    // the channel does so for its own and its sessions' statuses.
    while (!isLost() && !m_isSessionLate && !m_waiter->IsCancelled())
        m_waiter->WaitFor(Waiter::forever, [&] { return isLost() || m_isSessionLate || sendDueMessage(*session); });
    m_hasSession = false;

    CORVANE_LOG("%s\n", isLost() ? "session is not working..." : " stop p2p playback");
    channel.DestroySession(session);
    // The pause keeps a failing session from being reopened in a tight loop. A late one is
    // replaced at once.
    if (!m_isSessionLate)
        m_waiter->Sleep(sessionRetryDelay);
}

bool P2PBufferNew::sendDueMessage(P2PSession &session)
{
    std::string message;
    {
        const std::lock_guard lock(m_lock);
        // One message per call, the start first, then the parameter, then a thumbnail. Flags are
        // cleared as they are read, so a request made during the sending below counts as new.
        if (std::exchange(m_needsStart, false))
            message = ConstructPlaybackMsg();
        else if (std::exchange(m_isParamPending, false) && !m_playbackParam.empty())
            message = constructUpdateParamMsg();
        else if (const std::optional<CLiveThumbInfo::Request> request = m_thumbnails.TakeRequest())
            message =
                SetClientCmd(m_params, CLIENT_THUMBNAIL, {}, request->requestId, {request->width, request->height});
        else
            return false;
    }
    const int sent = session.SendMessage(message);
    CORVANE_LOG("send p2p client cmd, datalen=%zu, sendlen=%d\n", message.size() + defaultHeadLength, sent);
    return true;
}

// Needs m_lock.
std::string P2PBufferNew::ConstructPlaybackMsg()
{
    CORVANE_LOG("send start play cmd, time:%lld\n", m_playbackTime);
    // The live start carries no parameter and leaves m_isParamPending set, so a parameter given
    // since then follows as a message of its own.
    if (m_playbackTime == 0)
        return SetClientCmd(m_params, CLIENT_START, {}, m_deviceLogRequestId);
    Json::Value content = JsonObject({{"starttime", JsonInt64(m_playbackTime)}});
    if (!m_playbackParam.empty()) {
        CORVANE_LOG("pbparam is %s\n", m_playbackParam.c_str());
        content["pbparam"] = m_playbackParam;
    }
    // The start has just carried the latest parameter, so a separate update would only repeat it.
    m_isParamPending = false;
    return SetClientCmd(m_params, CLIENT_START, content.toStyledString(), m_deviceLogRequestId);
}

// Needs m_lock.
std::string P2PBufferNew::constructUpdateParamMsg()
{
    CORVANE_LOG("pbparam is %s\n", m_playbackParam.c_str());
    return SetClientCmd(m_params, CLIENT_PLAYBACK_PARAM, JsonObject({{"pbparam", m_playbackParam}}).toStyledString(),
                        {});
}

} // namespace KESH
