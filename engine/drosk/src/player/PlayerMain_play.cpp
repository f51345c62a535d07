/*
 * Carries out one turn of playback. DoPlay copies the requested and the current state into an
 * Outcome, passes it to ContinuePlaying or BeginPlaying, and commits what they leave in it through
 * SetState. Both settle a postponed audio seek first, refill the audio, ask the source whether
 * playing may go on, and only then draw video and start the sound. A helper that returns false has
 * already filled in the outcome, so its caller just returns. Shortages found while drawing are
 * kept in m_needsBuffering for a later turn's CheckSource.
 */
#include "player/PlayerMain.h"

#include "player/PlayerTrace.h"

#include <Quillan/QuillanSplitter.h>

namespace vosk {

int CVoskPlayerMain::DoPlay()
{
    // The helpers change only this copy, so the members keep their old values until SetState
    // below.
    Outcome outcome{m_dwRequestState, m_dwPlayerState};
    if (outcome.request != outcome.state)
        PLAYER_TRACE("CVoskPlayerMain::DoPlay in,m_dwRequestState=%d,m_dwPlayerState=%d", outcome.request,
                     outcome.state);
    m_lastSeekTarget = m_lastSeekReached = UnknownTime;

    if (outcome.state == WJ2_STATE_PLAYER_PLAYING)
        ContinuePlaying(outcome);
    else
        BeginPlaying(outcome);

    if (outcome.result != VERR_NONE)
        PLAYER_TRACE("CVoskPlayerMain::DoPlay res = %d, dwRequestState = %d, dwPlayerState = %d, m_resLastErr = %d",
                     outcome.result, outcome.request, outcome.state, m_resLastErr.load());
    // Reached on every path, failures included, because the helpers return instead of setting the
    // state themselves.
    SetState(outcome.request, outcome.state);
    return outcome.result;
}

void CVoskPlayerMain::ContinuePlaying(Outcome &outcome)
{
    // Audio first: decoding and drawing a frame may take longer than the queued audio lasts.
    if (!ReseekAudio(outcome) || !RefillAudio(outcome))
        return;
    // With no video to draw and no sound to play, for instance at a rate above MaxAudioRate,
    // nothing could move playback on, so the clip counts as ended.
    if (!m_pDemuxerMgr->HasVideo() && !PlaysAudio()) {
        m_hasClipEnded = true;
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Video End");
        return;
    }
    if (!CheckSource(outcome, false))
        return;

    // A clip without video takes the VERR_NONE path and goes straight on to the audio part below.
    switch (const int result = m_pDemuxerMgr->HasVideo() ? PlayVideoFrame(false) : VERR_NONE) {
    case VERR_NONE:
    case VERR_PLAYER_VIDEO_UNDERFLOW:
        break;
    case VERR_NOT_READY:
        // CheckSource has already run in this turn, so the flag takes effect in a later one. A
        // late video frame alone does not ask for buffering while the audio still has data.
        m_needsBuffering |= !m_pDemuxerMgr->HasAudio() || m_pDemuxerMgr->IsAudioUnderflow();
        break;
    case VERR_SOURCE_READ_END:
        // The result is left alone: running out of data ends the clip without an error.
        m_hasClipEnded = true;
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Read file error");
        return;
    case VERR_MEDIACODEC_RESTART_EXCEPTION:
        RestartDecoder();
        break;
    default:
        // A clip with sound plays on when its video fails; only a clip without audio stops here.
        if (m_pDemuxerMgr->HasAudio())
            break;
        m_hasClipEnded = true;
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
        // Two decoder errors reach the caller as they are; any other code is folded into
        // VERR_MEDIACODEC_UNSUPPORT.
        outcome.result = result == VERR_MEDIACODEC_DECODE || result == VERR_MEDIACODEC_NO_MEMORY
                             ? result
                             : VERR_MEDIACODEC_UNSUPPORT;
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Play one frame error(code %d)", result);
        return;
    }

    // Stays 0 when there is no output, which then counts as no error.
    std::int32_t audioError = 0;
    if (const auto output = m_pAudioOutput.load())
        output->GetConfig(Vosk_OPT_ENGINE_AUDIO_ERROR, &audioError);
    if (audioError != 0) {
        // An error of the output pauses playback rather than stopping it, and m_hasClipEnded stays
        // untouched.
        outcome.request = WJ2_STATE_PLAYER_PAUSE;
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Audio play error(code %d), pause", audioError);
    } else if (const int result = StartAudio()) {
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Audio play start error(code %d), stopping", result);
    }
}

// The start of playback, or the end of buffering.
void CVoskPlayerMain::BeginPlaying(Outcome &outcome)
{
    // Set before anything can fail, so a failed start leaves here with the state playing and the
    // request stopped.
    outcome.state = WJ2_STATE_PLAYER_PLAYING;
    m_isAsyncSeekPending = m_showsFrameWhenPaused = false;
    // False only until a start has succeeded. After buffering the demuxer is already running and
    // must not be started again.
    if (!m_isPlayStarted) {
        PLAYER_TRACE("CVoskPlayerMain::DoPlay m_pDemuxerMgr->Start 1");
        outcome.result = m_pDemuxerMgr->Start(m_dwStartTime, m_dwEndtime);
        PLAYER_TRACE("CVoskPlayerMain::DoPlay m_pDemuxerMgr->Start 2,m_dwStartTime = %d, m_dwEndtime = %d, res:%d",
                     m_dwStartTime, m_dwEndtime, outcome.result);
        if (outcome.result != VERR_NONE) {
            outcome.request = WJ2_STATE_PLAYER_STOPPED;
            PLAYER_TRACE("CVoskPlayerMain::DoPlay[=ERR =] DemuxerMgr start error(code %d), line = %d, stopping",
                         outcome.result, __LINE__);
            return;
        }
    }
    m_statistics.NotePlayStarted();
    if (!ReseekAudio(outcome))
        return;

    const int result = UpdateAudioBuffer();
    // Unsupported audio is tolerated when there is video to show. An invalid track stops playback
    // in either case, and other errors are only logged.
    if (result == VERR_SOURCE_TRACK_INVALID || (result == VERR_UNSUPPORTED && !m_pDemuxerMgr->HasVideo())) {
        outcome = {WJ2_STATE_PLAYER_STOPPED, outcome.state, result};
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Read file error");
        return;
    }
    if (result != VERR_NONE && result != VERR_NOT_READY)
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Update buffer error(code %d)", result);
    if (!CheckSource(outcome, true))
        return;

    // Read before the frame below is drawn, so that drawing cannot shift the time the clock starts
    // from.
    const std::uint32_t restartTime = RestartTime();
    if (m_pDemuxerMgr->HasVideo()) {
        PLAYER_TRACE("CVoskPlayerMain::DoPlay PlayVideoFrame(vosk_true) start");
        // The result is dropped on purpose of order: PlayVideoAfterStart plays another frame once
        // the clock runs and judges that one.
        PlayVideoFrame(true);
        PLAYER_TRACE("CVoskPlayerMain::DoPlay PlayVideoFrame(vosk_true) end");
    }
    // The clock first, since the audio thread corrects it from its first package on.
    StartTimeMgr(restartTime, false);
    // From here on, the next BeginPlaying is a return from buffering: it skips the demuxer start,
    // and RestartTime uses the current position.
    m_isPlayStarted = true;
    if (const int error = StartAudio())
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Audio play start error(code %d)", error);
    if (m_pDemuxerMgr->HasVideo())
        PlayVideoAfterStart(outcome);
}

// Picks the time at which the clock starts. After buffering it is the demuxer's position, or the
// clock's own time if that is unknown. On a first start it is the later of the start time and the
// position: with a start time of 5000, a position of 4800 gives 5000 and one of 5200 gives 5200.
std::uint32_t CVoskPlayerMain::RestartTime()
{
    std::uint32_t time = m_dwStartTime;
    if (m_isPlayStarted) {
        if (m_pDemuxerMgr->GetPosition(&time) != VERR_NONE)
            time = m_timeMgr.GetCurrentTime();
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Rebuffering ended, restart timemgr @ %u", time);
        return time;
    }
    if (std::uint32_t position = 0; m_pDemuxerMgr->GetPosition(&position) == VERR_NONE)
        time = std::max(time, position);
    PLAYER_TRACE("CVoskPlayerMain::DoPlay Rebuffering ended, restart m_dwStartTime @ %u on condition play not started",
                 time);
    return time;
}

// Judges the first frame played against the running clock. Missing data is left to the following
// turns, and other failures stop playback only when there is no audio to carry it. The end of the
// source marks the clip as ended instead of returning an error.
void CVoskPlayerMain::PlayVideoAfterStart(Outcome &outcome)
{
    const int result = PlayVideoFrame(false);
    if (result == VERR_NOT_READY) {
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Play Video Failed for data is not ready");
    } else if (result == VERR_MEDIACODEC_RESTART_EXCEPTION) {
        RestartDecoder();
    } else if (result != VERR_NONE && !m_pDemuxerMgr->HasAudio()) {
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
        PLAYER_TRACE("CVoskPlayerMain::DoPlay Video play start error(code %d), stopping", result);
        if (result == VERR_SOURCE_READ_END)
            m_hasClipEnded = true;
        else
            outcome.result = result;
    }
}

// False when the source has stopped or must buffer.
bool CVoskPlayerMain::CheckSource(Outcome &outcome, bool isBeginning)
{
    // Without a source controller there is no status to wait for, so shortages never lead to
    // buffering.
    if (!m_pSourceController)
        return true;
    const std::uint32_t status = GetSourceStatus().status;
    if (status == Vosk_SOURCE_PLAY_STATUS_STOPPED) {
        outcome = {WJ2_STATE_PLAYER_STOPPED, outcome.state, VERR_NOT_READY};
        PLAYER_TRACE("CVoskPlayerMain::DoPlay%s Vosk_SOURCE_PLAY_STATUS_STOPPED", isBeginning ? "" : "2");
        return false;
    }
    // Buffering takes both a source that is not ready and a shortage, either noted earlier or in
    // the audio now. A slow source with enough queued audio plays on.
    if (status == Vosk_SOURCE_PLAY_STATUS_DATA_READY || !(m_needsBuffering || m_pDemuxerMgr->IsAudioUnderflow()))
        return true;

    PLAYER_TRACE("CVoskPlayerMain::DoPlay %s", isBeginning ? "switch to buffer" : "Startbuffering begine");
    // Cleared here so that the old request does not send playback back into buffering as soon as
    // it resumes.
    m_needsBuffering = false;
    StartBuffering(outcome);
    if (const auto output = m_pAudioOutput.load()) {
        const int result = output->Pause();
        PLAYER_TRACE("CVoskPlayerMain::DoPlay m_pAudioOutput->Pause lRes1:%d", result);
    }
    PLAYER_TRACE("CVoskPlayerMain::DoPlay StartBuffering end");
    return false;
}

// Only asks for the buffering state; DoPlay commits it. The clock stops at once, so time does not
// run on while nothing plays.
void CVoskPlayerMain::StartBuffering(Outcome &outcome)
{
    outcome.request = WJ2_STATE_PLAYER_BUFFERING;
    m_bufferingPercent = 0;
    m_timeMgr.Pause();
}

// A seek to a key frame moves only the video; the audio follows when playback goes on. False when that fails.
bool CVoskPlayerMain::ReseekAudio(Outcome &outcome)
{
    // The flag is cleared before the attempt, so a failed seek is not repeated by the next turn.
    if (!std::exchange(m_audioNeedsSeek, false))
        return true;
    std::uint32_t time = m_dwSeekTime;
    const int result = m_pDemuxerMgr->Seek(&time, true, true, false);
    // Unknown and asynchronous results count as success; only the remaining codes stop playback.
    if (result == VERR_NONE || result == VERR_UNKNOWN || result == VERR_ASYNC)
        return true;
    PLAYER_TRACE("CVoskPlayerMain::DoPlay res = %d, line = %d", result, __LINE__);
    outcome = {WJ2_STATE_PLAYER_STOPPED, outcome.state, result};
    return false;
}

// Tells the demuxer whether the sound can be played at the current rate. A read error is announced
// to the client here and still returned, so callers need not announce it again.
int CVoskPlayerMain::UpdateAudioBuffer()
{
    const int result = m_pDemuxerMgr->UpdateBuffer(IsAudioPlayable());
    if (result == VERR_MEDIACODEC_READ)
        NotifyClientErrorOccurs(VERR_AUDIO_READ_NOTICE);
    return result;
}

// False when there is nothing left to read.
bool CVoskPlayerMain::RefillAudio(Outcome &outcome)
{
    const int result = UpdateAudioBuffer();
    // Only an invalid track ends the clip. Other errors pass, so that the video gets its turn.
    if (result != VERR_SOURCE_TRACK_INVALID)
        return true;
    PLAYER_TRACE("CVoskPlayerMain::DoPlay Read file error:%d", result);
    m_hasClipEnded = true;
    outcome.request = WJ2_STATE_PLAYER_STOPPED;
    return false;
}

// The new decoder needs a key frame, which a seek to the current time provides.
void CVoskPlayerMain::RestartDecoder()
{
    NotifyClientErrorOccurs(Vosk_PLAYER_MESSAGE_DECODER_RESTART);
    // Stored before the command is queued, so that the seek cannot start with an older target.
    m_dwSeekTime = m_timeMgr.GetCurrentTime();
    AddCommand(WJ2_STATE_PLAYER_SEEKING);
}

// Normal mode ignores the rate, which may be 0 there. In any other mode a rate of exactly
// MaxAudioRate still has sound.
bool CVoskPlayerMain::IsAudioPlayable() const
{
    const PlayerMode mode = m_playerMode.load();
    return mode.dwMode == PLAY_MODE_NORMAL || mode.fParam <= MaxAudioRate;
}

bool CVoskPlayerMain::PlaysAudio() const
{
    return m_pAudioOutput.load() && m_pDemuxerMgr->HasAudio() && IsAudioPlayable();
}

// Having nothing to play counts as success. ContinuePlaying calls this in its regular turns, which
// is how an output stopped by ChangeRate comes back.
int CVoskPlayerMain::StartAudio()
{
    return PlaysAudio() ? m_pAudioOutput.load()->Play() : VERR_NONE;
}

void CVoskPlayerMain::StopAudio()
{
    const auto output = m_pAudioOutput.load();
    if (const int result = output ? output->Stop() : VERR_NONE)
        PLAYER_TRACE("CVoskPlayerMain::DoStop m_pAudioOutput stop error:%d", result);
}

// The output gets the same time as the clock, and gets it first, so that its later corrections
// start from the same point.
void CVoskPlayerMain::StartTimeMgr(std::uint32_t time, bool paused)
{
    if (const auto output = m_pAudioOutput.load())
        output->SetConfig(Vosk_OPT_UTILITY_AUDIO_TIME, &time);
    m_timeMgr.Start(time, paused);
}

} // namespace vosk
