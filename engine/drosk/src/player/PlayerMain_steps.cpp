/*
 * Carries out the pause, resume, seek and stop steps of the player and passes the new requested
 * and actual state to SetState. A request that differs from the state means that work remains, so
 * a failed seek only asks for STOPPED and leaves the stopping to a later turn. DoSeek calls
 * PrepareSeek first, then moves the demuxer, and goes on to ContinueAfterSeek only if the seek
 * succeeded at once. Flags such as m_isAsyncSeekPending outlive a step and steer later turns.
 */
#include "player/PlayerMain.h"

#include "player/PlayerTrace.h"

#include <Quillan/QuillanSplitter.h>

namespace vosk {

// Stops the clock first, so that the position stands still while audio and source are paused. The
// state changes even if the audio output fails; the result tells the caller.
int CVoskPlayerMain::DoPause()
{
    PLAYER_TRACE("CVoskPlayerMain::DoPause dwCurrenttime  %u", m_timeMgr.GetCurrentTime());
    m_timeMgr.Pause();
    const auto output = m_pAudioOutput.load();
    const int result = output ? output->Pause() : VERR_NONE;
    if (result != VERR_NONE)
        PLAYER_TRACE("CVoskPlayerMain::DoPause Failed to pause the audio play(code %d)", result);
    if (IQuillanSourceControl *control = m_pSourceController)
        control->Pause();

    // A pause must not end the buffering: request BUFFERING with state PAUSE makes NextAction
    // return Query, so the source is still watched.
    const bool isBuffering = m_dwPlayerState == WJ2_STATE_PLAYER_BUFFERING;
    SetState(isBuffering ? WJ2_STATE_PLAYER_BUFFERING : WJ2_STATE_PLAYER_PAUSE, WJ2_STATE_PLAYER_PAUSE);
    PLAYER_TRACE("CVoskPlayerMain::DoPause %s",
                 isBuffering ? "playstate = pause, req = buffering" : "play = pause, req = pause");
    return result;
}

// Re-seeks the audio, refills it and only then resumes the clock, so a failure of either leaves
// the clock alone. The Outcome handed to both helpers decides the new state and the result. A
// failed audio start is only traced.
int CVoskPlayerMain::DoResume()
{
    Outcome outcome{m_dwRequestState, WJ2_STATE_PLAYER_PLAYING};
    IQuillanSourceControl *control = m_pSourceController;
    if (control)
        control->Play();
    if (!m_isPlayStarted) {
        // Paused during the first buffering: this is the start of playback.
        PLAYER_TRACE("CVoskPlayerMain::DoResume Start timemgr, m_dwStartTime = %u", m_dwStartTime);
        return DoPlay();
    }

    m_isAsyncSeekPending = m_showsFrameWhenPaused = false;
    if (!ReseekAudio(outcome)) {
        PLAYER_TRACE("CVoskPlayerMain::DoResume::Audio Seek Error %d ", outcome.result);
    } else if (!RefillAudio(outcome)) {
        PLAYER_TRACE("CVoskPlayerMain::DoResume Read file error");
    } else {
        PLAYER_TRACE("CVoskPlayerMain::DoResume: Resume timemgr");
        m_timeMgr.Resume();
        // With a source control, audio starts in the next turn, once it is known that the source need not buffer.
        if (const int error = control ? VERR_NONE : StartAudio())
            PLAYER_TRACE("CVoskPlayerMain::DoResume Failed to resume the audio play(code %d)", error);
    }
    PLAYER_TRACE("CVoskPlayerMain::DoResume res = %d, dwRequestState = %d, dwPlayerState = %d", outcome.result,
                 outcome.request, outcome.state);
    SetState(outcome.request, outcome.state);
    return outcome.result;
}

// Both halves of the Outcome start from m_dwPlayerState. The request is still SEEKING at this
// point, and handing it back would run the same seek again in the next turn.
int CVoskPlayerMain::DoSeek()
{
    std::uint32_t time = m_dwSeekTime;
    Outcome outcome{m_dwPlayerState, m_dwPlayerState};
    PLAYER_TRACE("CVoskPlayerMain::DoSeek in,m_dwSeekTime:%u,playstate:%d,reqstate:%d!", time, outcome.state,
                 m_dwRequestState.load());
    const bool seeksKeyFrame = m_lSeekMode == 1;

    int result = PrepareSeek(outcome);
    if (result == VERR_NONE) {
        m_audioNeedsSeek = seeksKeyFrame;
        if (seeksKeyFrame)
            m_seekKeepsTime = false;
        // Compares the target with the position before the seek, so it must come before
        // StartTimeMgr.
        if (seeksKeyFrame && !m_pSourceController)
            SetSeekDirection(time);

        const bool hadVideo = m_pDemuxerMgr->HasVideo();
        PLAYER_TRACE("CVoskPlayerMain::DoSeek before seek,m_dwSeekTime=%u", time);
        result = m_pDemuxerMgr->Seek(&time, m_seekKeepsTime, !seeksKeyFrame, true);
        PLAYER_TRACE("CVoskPlayerMain::DoSeek after seek,m_dwSeekTime=%u,res=%d", time, result);
        // Seek can change the local copy, so from here on m_dwSeekTime is the time reached, not
        // the time asked for.
        m_dwSeekTime = time;
        m_isFrameDrawnSinceSeek = false;

        if (result == VERR_ASYNC) {
            // The seek is still going on. The clock gets the new time now, but its restart is left
            // to the next PlayVideoFrame call, so the wait is not counted as playing time.
            m_isAsyncSeekPending = m_resumesClockAtNextFrame = m_needsBuffering = true;
            m_hasClipEnded = false;
            StartTimeMgr(time, true);
            StartBuffering(outcome);
            PLAYER_TRACE("CVoskPlayerMain::DoSeek Async proc = %u(code %d) m_dwSeekTime:%u", time, result, time);
        } else if (result == VERR_NONE) {
            m_hasClipEnded = false;
            // A key-frame seek that lands where the last one did needs no new picture: targets
            // 5000 and 5300 may both reach 4800, and the second call then passes false. The
            // exchange stands on the left so that m_lastSeekReached is updated in either mode.
            ContinueAfterSeek(outcome, std::exchange(m_lastSeekReached, time) != time || !seeksKeyFrame);
            if (hadVideo != m_pDemuxerMgr->HasVideo() && outcome.state != WJ2_STATE_PLAYER_PLAYING)
                DoRefreshDisplay();
            result = outcome.result;
        }
    }

    // These results do not stop the player; VERR_UNKNOWN is forgiven only for a key-frame seek.
    // Any other error asks for STOPPED, which leads to DoStop in a later turn.
    if (result == VERR_ASYNC || result == VERR_SOURCE_SEEK_FAILED || result == VERR_SOURCE_READ_END ||
        (result == VERR_UNKNOWN && seeksKeyFrame))
        result = VERR_NONE;
    if (result != VERR_NONE)
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
    if (outcome.request != WJ2_STATE_PLAYER_BUFFERING)
        m_bSwitchSeekCompleted = true;
    PLAYER_TRACE("CVoskPlayerMain::DoSeek out , res = %d, dwRequestState = %d, dwPlayerState = %d", result,
                 outcome.request, outcome.state);
    SetState(outcome.request, outcome.state);
    return result;
}

// Gets the demuxer ready to be moved. Once playback has started, the audio must stop before its
// buffer is reallocated; before that, the demuxer itself has to be started. A player that was only
// opened becomes paused, so the seek can show a frame without starting to play.
int CVoskPlayerMain::PrepareSeek(Outcome &outcome)
{
    if (m_isPlayStarted) {
        StopAudio();
        const int result = m_pDemuxerMgr->ReallocAudioBuffer(true, 0);
        PLAYER_TRACE("CVoskPlayerMain::DoSeek m_pDemuxerMgr->ReallocAudioBuffer,res:%d", result);
        return result;
    }

    const bool isOnlyOpened = outcome.state == WJ2_STATE_PLAYER_OPENED;
    if (isOnlyOpened)
        outcome.request = outcome.state = WJ2_STATE_PLAYER_PAUSE;
    PLAYER_TRACE("CVoskPlayerMain::DoSeek m_pDemuxerMgr->Start %d", isOnlyOpened ? 1 : 3);
    const int result = m_pDemuxerMgr->Start(m_dwStartTime, m_dwEndtime);
    PLAYER_TRACE("CVoskPlayerMain::DoSeek m_pDemuxerMgr->Start %d,res:%d", isOnlyOpened ? 2 : 4, result);
    m_isPlayStarted = true;
    m_statistics.NotePlayStarted();
    return result;
}

// Tells the source on which side of the target the key frame should lie.
void CVoskPlayerMain::SetSeekDirection(std::uint32_t target)
{
    const std::uint32_t now = m_timeMgr.GetCurrentTime();
    const std::uint32_t previous = std::exchange(m_lastSeekTarget, target);
    // 1 means forward, 0 backward. Without an earlier target the clock decides. Otherwise the
    // targets are compared: 5000 and then 8000 gives 1, and 3000 after that gives 0. A repeated
    // target keeps the side on which the clock stands: for 8000, a clock at 8400 gives 1 and one
    // at 7600 gives 0.
    std::int32_t isForward = previous == UnknownTime ? now < target
                             : previous == target    ? now >= target
                                                     : previous < target;
    m_pVoskDemuxer->SetConfig(Vosk_OPT_SOURCE_SYNCSEEKTYPE, &isForward);
    PLAYER_TRACE("CVoskPlayerMain::DoSeek m_dwSeekTime:%u,playstate:%d,reqstate:%d,m_lSeekMode:%d,dwSeekType:%d",
                 target, m_dwPlayerState.load(), m_dwRequestState.load(), m_lSeekMode.load(), isForward);
}

void CVoskPlayerMain::ContinueAfterSeek(Outcome &outcome, bool showFrame)
{
    const bool isBufferEmpty = m_pDemuxerMgr->IsAudioUnderflow();
    PLAYER_TRACE("CVoskPlayerMain::DoSeek after seek m_pSourceController=%p,is_bufferEmpty=%d, needBuffering=%d ",
                 m_pSourceController.load(), isBufferEmpty, m_needsBuffering);
    StartTimeMgr(m_dwSeekTime, true);

    if (m_pSourceController && (isBufferEmpty || m_needsBuffering)) {
        m_isAsyncSeekPending = true;
        StartBuffering(outcome);
    } else if (outcome.state == WJ2_STATE_PLAYER_PLAYING) {
        PLAYER_TRACE("CVoskPlayerMain::DoSeek after seek hasAudio=%d,seekMode=%d ", m_pDemuxerMgr->HasAudio(),
                     m_lSeekMode.load());
        // The first frame comes first: reaching it may mean decoding a whole group of pictures.
        if (m_pDemuxerMgr->HasVideo())
            PlayVideoFrame(false);
        // Resumed only after the frame, so that decoding does not use up playing time. After a
        // key-frame seek m_audioNeedsSeek is set, and the audio is not started here.
        m_timeMgr.Resume();
        if (!m_audioNeedsSeek) {
            UpdateAudioBuffer();
            outcome.result = StartAudio();
        }
    } else if (showFrame && m_pDemuxerMgr->HasVideo()) {
        const int result = PlayVideoFrame(false);
        PLAYER_TRACE("CVoskPlayerMain::DoSeek PlayVideoFrame %d", result);
        if (result == VERR_MEDIACODEC_RESTART_EXCEPTION) {
            RestartDecoder();
        } else if (result == VERR_NOT_READY && m_pSourceController) {
            m_isAsyncSeekPending = true;
            StartBuffering(outcome);
        } else if (result == VERR_NOT_READY) {
            // With no source to buffer from, WhilePaused tries again in later turns.
            m_showsFrameWhenPaused = true;
        }
    }
}

// Returns VERR_NONE in every case and leaves errors in m_resLastErr. The order matters: the source
// error is read before the demuxer stops, the position before Reset sets the clock to 0, and the
// source status before the source control stops.
int CVoskPlayerMain::DoStop()
{
    PLAYER_TRACE("CVoskPlayerMain::DoStop in,m_dwPlayerState:%d,m_dwrequeststate:%d", m_dwPlayerState.load(),
                 m_dwRequestState.load());
    StopRecord(true);
    PLAYER_TRACE("CVoskPlayerMain::DoStop begine m_pAudioOutput->Stop()");
    StopAudio();
    PLAYER_TRACE("CVoskPlayerMain::DoStop end m_pAudioOutput->Stop()");

    std::int32_t sourceError = 0;
    m_pDemuxerMgr->GetConfig(Vosk_OPT_SOURCE_ERROR_CODE, &sourceError);
    m_pDemuxerMgr->Stop();
    m_stopPosition = m_timeMgr.GetCurrentTime();
    m_timeMgr.Reset();
    m_statistics.ClearRealtimeFPS();

    IQuillanSourceControl *control = m_pSourceController;
    const SourceStatus source = GetSourceStatus();
    if (source.result != VERR_NONE)
        m_resLastErr = source.result;
    if (control)
        PLAYER_TRACE("CVoskPlayerMain::DoStop Query source State, Result  %d,  Status %u ", source.result,
                     source.status);

    // A stop out of PLAYING without an error reports the full duration, as the last regular report
    // may fall short of it.
    if (m_isStopReportAllowed && m_resLastErr == VERR_NONE && m_dwPlayerState == WJ2_STATE_PLAYER_PLAYING) {
        PLAYER_TRACE("CVoskPlayerMain::DoStop playercallback begin");
        ReportPosition(m_duration);
        PLAYER_TRACE("CVoskPlayerMain::DoStop playercallback end");
    }
    if (control) {
        control->Stop();
        PLAYER_TRACE("CVoskPlayerMain::DoStop m_pSourceController stoped!");
    }
    // Stored last, so this code wins over the result of the status query.
    if (sourceError != 0) {
        m_resLastErr = sourceError;
        PLAYER_TRACE("CVoskPlayerMain::DoStop Ketterby has error code, Result  %d,  Status %u, dwKetterbyErr %d ",
                     source.result, source.status, sourceError);
    }

    m_bufferingPercent = 0;
    PLAYER_TRACE("CVoskPlayerMain::DoStop out,res:%d", m_resLastErr.load());
    SetState(WJ2_STATE_PLAYER_STOPPED, WJ2_STATE_PLAYER_STOPPED);
    return VERR_NONE;
}

} // namespace vosk
