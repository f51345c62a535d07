/*
 * Follows a source from opening until it can play, and watches it while it buffers. DoQuery is the
 * step the thread repeats: it asks the source controller if there is one and otherwise the
 * demuxer, which may yield a controller for the next turn. Both ways lead to InitPlayer, which
 * reads the clip, sets up the audio output and settles the seek mode. The query methods only
 * change an Outcome, and DoQuery turns errors into a stop and applies the result.
 */
#include "player/PlayerMain.h"

#include "audio/AudioRender.h"
#include "player/PlayerTrace.h"

#include <Quillan/QuillanSplitter.h>

namespace vosk {
namespace {

// The source has no way to announce a new status, so it is asked at this interval (ms) while it opens or buffers.
constexpr std::int64_t QueryInterval = 20;

} // namespace

// Without a controller the defaults are returned, that is VERR_NONE and a status of 0.
CVoskPlayerMain::SourceStatus CVoskPlayerMain::GetSourceStatus()
{
    SourceStatus source;
    if (IQuillanSourceControl *control = m_pSourceController)
        source.result = control->GetStatus(&source.status, &source.percent, &source.busy);
    return source;
}

int CVoskPlayerMain::DoQuery()
{
    // Starts from the present states, so a query that leaves the outcome alone means that nothing
    // has changed.
    Outcome outcome{m_dwRequestState, m_dwPlayerState};
    if (m_pSourceController)
        QuerySource(outcome);
    else
        QueryDemuxer(outcome);

    if (outcome.result != VERR_NONE) {
        m_resLastErr = outcome.result;
        // Only a failed connection is notified here; other errors are left in m_resLastErr.
        if (outcome.result == VERR_NETWORK_CONNECT)
            NotifyClientErrorOccurs(outcome.result);
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
        PLAYER_TRACE("[=ERR=]DoQuery: Query failed(code %d)", outcome.result);
    }
    // Nothing has changed, so the next query waits 20 ms. After a change no delay is asked for and
    // the next step can follow directly.
    if (outcome.request == m_dwRequestState && outcome.state == m_dwPlayerState)
        m_turnDelay = QueryInterval;
    SetState(outcome.request, outcome.state);
    return outcome.result;
}

void CVoskPlayerMain::QuerySource(Outcome &outcome)
{
    const SourceStatus source = GetSourceStatus();
    outcome.result = source.result;
    // A source that has stopped by itself ends the playback too, but without an error.
    if (source.result != VERR_NONE || source.status == Vosk_SOURCE_PLAY_STATUS_STOPPED) {
        outcome.request = WJ2_STATE_PLAYER_STOPPED;
        return;
    }

    const bool isBuffering = source.status == Vosk_SOURCE_PLAY_STATUS_BUFFERING;
    if (outcome.state == WJ2_STATE_PLAYER_OPENING) {
        // A source that buffers and is still busy counts as opening; buffering without being busy
        // is enough to go on.
        if (source.status == Vosk_SOURCE_PLAY_STATUS_OPENING || (isBuffering && source.busy))
            return;
        PLAYER_TRACE("[=MSG=]DoQuery: The remote media file is opened now%s", isBuffering ? " 2" : "");
        // On failure the state stays at opening, and DoQuery turns the result into a stop.
        outcome.result = InitPlayer();
        if (outcome.result == VERR_NONE)
            outcome.state = WJ2_STATE_PLAYER_OPENED;
        return;
    }

    if (isBuffering) {
        // 100 would tell the client that buffering has ended.
        m_bufferingPercent = std::min(source.percent, 99u);
        if (outcome.state == WJ2_STATE_PLAYER_BUFFERING)
            KeepFishEyeViewMoving();
    } else if (source.status == Vosk_SOURCE_PLAY_STATUS_DATA_READY) {
        m_bufferingPercent = 100;
        // Lets GetPosition report the played time again after a seek to 0.
        m_bSwitchSeekCompleted = true;
        if (outcome.state == WJ2_STATE_PLAYER_BUFFERING) {
            PLAYER_TRACE("[=MSG =]DoQuery: Switch state to playing ...");
            outcome.request = WJ2_STATE_PLAYER_PLAYING;
            m_hasBufferingEnded = true;
        } else {
            PLAYER_TRACE("[=MSG=]DoQuery: Buffering end, switch state to paused ...");
            // Reached when the player was paused during buffering. The percentage is already 100,
            // so this report can tell the client that buffering is over before the request returns
            // to paused.
            DoPlaybackCallback(WJ2_STATE_PLAYER_BUFFERING);
            m_statistics.NoteBufferingEnded();
            outcome.request = WJ2_STATE_PLAYER_PAUSE;
        }
    }
}

void CVoskPlayerMain::QueryDemuxer(Outcome &outcome)
{
    std::int32_t isOpened = 0;
    int result = m_pVoskDemuxer->GetConfig(Vosk_OPT_DEMUXER_IS_OPENED, &isOpened);
    PLAYER_TRACE("[=Msg=]DoQuery() Enter m_pVoskDemuxer->GetConfig, res = %d, bOpened= %d", result, isOpened);
    // The unchanged outcome makes DoQuery ask again after the interval.
    if (!isOpened)
        return;

    IQuillanSourceControl *control = nullptr;
    result = m_pVoskDemuxer->GetSourceControl(&control);
    PLAYER_TRACE("res = m_pVoskDemuxer->GetSourceControl(&m_pSourceController);, res = %d", result);
    if (result == VERR_NOT_INIT) {
        PLAYER_TRACE("res == VERR_NOT_INIT, opening res = %d", result);
    } else if (result != VERR_NONE) {
        PLAYER_TRACE("m_pSourceController, error, res = %d", result);
        // The original code goes to the trace only; the client sees VERR_UNKNOWN.
        outcome.result = VERR_UNKNOWN;
    } else if (control) {
        // The state remains opening, and from the next turn on QuerySource does the asking.
        m_pSourceController = control;
    } else {
        VOSK_TRACE("It does't need source controller\r\n");
        outcome.result = InitPlayer();
        if (outcome.result == VERR_NONE)
            outcome.state = WJ2_STATE_PLAYER_OPENED;
    }
}

int CVoskPlayerMain::InitPlayer()
{
    // Open may have set up the player already, in which case DoQuery comes here again just to
    // reach the opened state.
    if (m_isInitialized)
        return VERR_NONE;

    _tag_clip_info clip;
    int result = m_pVoskDemuxer->GetClipInfo(&clip);
    if (m_pSourceController) {
        PLAYER_TRACE("CVoskPlayerMain::InitPlayer() Initialize in m_clipInfo.bHasAudio %d , m_clipInfo.bHasVideo %d",
                     clip.bHasAudio, clip.bHasVideo);
        // Codec errors are passed on before the result is checked, so the client learns of them
        // even when the clip information fails.
        std::uint32_t errors = 0;
        m_pVoskDemuxer->GetConfig(Vosk_OPT_DEMUXER_CODECERRSET, &errors);
        NotifyCodecErrors(errors);
    }
    if (result != VERR_NONE) {
        PLAYER_TRACE("CVoskPlayerMain::InitPlayer() GetClipInfo failed(code %d)", result);
        return result;
    }
    m_duration = clip.dwDuration;

    if (clip.bHasVideo) {
        _tag_video_info video;
        if ((result = m_pVoskDemuxer->GetVideoInfo(&video))) {
            PLAYER_TRACE("CVoskPlayerMain::InitPlayer() GetVideoInfo failed(code %d)", result);
            return result;
        }
        m_frameInfo = {video.dwPicWidth, video.dwPicHeight, 0, WJ2_COLOR_SPACE_YUV420PL, video.dwRotationDegree};
        m_videoDuration = video.dwDuration;
        m_pConfiger->GetLogCollection().GetLCData().dwVideoCodecType = video.dwVideoType;
    }
    // Failing audio is fatal only without video. Otherwise the audio track is turned off and the
    // video plays alone.
    if (clip.bHasAudio && (result = InitAudioOutput())) {
        if (!clip.bHasVideo)
            return result;
        m_pDemuxerMgr->SetTrackOffBits(TRACK_OFF_AUDIO);
    }

    // Has to follow the video information, because a mode set earlier was only stored while the
    // video duration was still 0.
    SetSeekMode(m_lSeekMode);
    BindReader();
    PLAYER_TRACE("CVoskPlayerMain::InitPlayer() Init Player Get Shared Memory %p, res %d", m_sharedFrame.load(),
                 VERR_NONE);
    m_isInitialized = true;
    return VERR_NONE;
}

int CVoskPlayerMain::InitAudioOutput()
{
    _tag_audio_info info;
    if (const int result = m_pVoskDemuxer->GetAudioInfo(&info)) {
        PLAYER_TRACE("CVoskPlayerMain::InitAudioOutput GetAudioInfo failed(code %d)", result);
        return result;
    }
    m_pConfiger->GetLogCollection().GetLCData().dwAudioCodecType = m_pVoskDemuxer->GetRecordingFormat().audioCodec;

    const auto output = std::make_shared<CVoskPlatAudioRender>();
    std::int32_t isHighSpeed = 0;
    m_pVoskDemuxer->GetConfig(Vosk_OPT_SOURCE_IS_HIGH_SPEED, &isHighSpeed);
    m_isHighSpeedSource = isHighSpeed;
    output->SetConfig(Vosk_OPT_SOURCE_IS_HIGH_SPEED, &isHighSpeed);
    // The present speed is handed over before Initialize, so a rate chosen before the output
    // existed is not lost.
    float rate = m_playerMode.load().fParam;
    output->SetConfig(Vosk_OPT_UTILITY_FORWARD_FACTOR, &rate);

    if (const int result = output->Initialize(&info, m_pDemuxerMgr.get(), &m_timeMgr)) {
        if (result == VERR_AUDIO_NOT_INIT) {
            NotifyClientErrorOccurs(result);
            m_options.bAudioOutputInit = 1;
        }
        PLAYER_TRACE("CVoskPlayerMain::InitAudioOutput Initialize audio device failed(code %d)", result);
        return result;
    }
    std::uint32_t unitLength = 0;
    output->GetConfig(Vosk_OPT_UTILITY_MIN_AUDIO_BUFFER_LEN, &unitLength);
    // A length of 0 says nothing useful, so it is not passed on.
    if (unitLength != 0)
        m_pDemuxerMgr->SetConfig(Vosk_OPT_UTILITY_MIN_AUDIO_BUFFER_LEN, &unitLength);

    // The output is published last and under the volume lock, so other threads see it only when it
    // is initialised and has its volume. A high-speed source is muted, while the stored volumes
    // keep their values.
    std::lock_guard lock(m_volumeMutex);
    output->SetVolume(isHighSpeed ? 0 : m_leftVolume, isHighSpeed ? 0 : m_rightVolume);
    m_pAudioOutput = output;
    return VERR_NONE;
}

void CVoskPlayerMain::ReleaseAudioOutput()
{
    // May be called without an output. A thread that still holds a copy keeps the object alive,
    // but uninitialised.
    if (const auto output = m_pAudioOutput.load())
        output->Uninitialize();
    m_pAudioOutput = nullptr;
}

// Mode 2 chooses between exact seeks (0) and seeks to key frames (1) by the distance of the key frames.
void CVoskPlayerMain::SetSeekMode(std::int32_t mode)
{
    // Without a video duration the mode is stored as it is, and InitPlayer passes it in again
    // later.
    if (const std::uint32_t duration = m_videoDuration) {
        if (mode == 2) {
            std::uint32_t keyFrames = 0;
            const bool isKnown = m_pVoskDemuxer->GetConfig(Vosk_OPT_SOURCE_KEYFRAME_COUNT, &keyFrames) == VERR_NONE;
            // A duration of 60000 with 10 key frames gives 6000 and so mode 1; with 2 key frames
            // it gives 30000 and mode 0. An unknown or zero count also gives 0, and the test for
            // zero protects the division.
            mode = isKnown && keyFrames != 0 && duration / keyFrames < 15000;
        }
        // A demuxer that refuses the mode leaves the player with exact seeks.
        if (m_pVoskDemuxer->SetConfig(Vosk_OPT_UTILITY_SEEK_MODE, &mode) != VERR_NONE)
            mode = 0;
    }
    m_lSeekMode = mode;
}

} // namespace vosk
