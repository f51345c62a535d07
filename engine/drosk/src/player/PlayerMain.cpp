/*
 * Carries the calls that a client makes on the player. Open connects the demuxer and leaves the
 * player in the opening state, from which the thread takes it on. Play, Pause, Seek and Stop check
 * the actual state and then hand the thread a command; Play and Stop only queue it, while Pause
 * and Seek wait for it. Queries and options read or set shared fields directly, or pass through to
 * the audio output and the demuxer. Close ends the thread first and then takes down what the
 * thread was using.
 */
#include "player/PlayerMain.h"

#include "player/MP4Recorder.h"
#include "player/PlayerTrace.h"

#include <PlatformOs/Threads.h>
#include <Quillan/QuillanSplitter.h>

#include <unistd.h>

namespace vosk {

CVoskPlayerMain::CVoskPlayerMain(GlobalConfiger &config, DisplayConfig *displayConfig, std::int64_t openTime)
    : m_pConfiger(&config)
    , m_options(config.GetConfigBaseData())
    , m_pDisplayConfig(displayConfig)
    , m_statistics(config, openTime)
    , m_sourceEventRecord{reinterpret_cast<std::int64_t>(this), &SourceSpliterCallback}
{
}

CVoskPlayerMain::~CVoskPlayerMain()
{
    // Open sets the demuxer and Close clears it. Close also joins the thread, and destroying a
    // std::thread that is still joinable would end the process.
    if (m_pVoskDemuxer)
        Close();
}

int CVoskPlayerMain::Open(CVoskDemuxer *demuxer)
{
    PLAYER_TRACE("CVoskPlayerMain(%p)[index:%d]::Open In, player handle(%p) m_dwPlayerState = %d", this,
                 m_options.dwPlayerIndex.load(), m_options.hPlayerHandle.load(), m_dwPlayerState.load());
    // A second Open needs a Close first, even after a failed one, because the demuxer stays set on
    // the error paths below.
    if (!demuxer || m_pVoskDemuxer)
        return demuxer ? VERR_WRONG_STATE : VERR_INVALID_PARAM;
    m_pVoskDemuxer = demuxer;
    m_pDemuxerMgr = std::make_unique<CVoskDemuxerMgr>(demuxer);
    m_pDemuxerMgr->RegisterPlaybackSpeedCallback(&UpdatePlaybackSpeed, reinterpret_cast<std::int64_t>(this));
    m_pDemuxerMgr->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, m_pConfiger);

    IQuillanSourceControl *control = nullptr;
    const int result = demuxer->GetSourceControl(&control);
    PLAYER_TRACE("CVoskPlayerMain::Open(%d) In, Get media source controller, res = %d", __LINE__, result);
    // A controller means that the thread will ask it for the status. VERR_NOT_INIT leaves the
    // opening to be completed later. VERR_NONE without a controller means that the source is
    // ready, so the player is set up right here. Other results end the opening.
    if (control) {
        m_pSourceController = control;
    } else if (result == VERR_NOT_INIT) {
        m_isOpenPending = true;
    } else if (result == VERR_NONE) {
        PLAYER_TRACE("CVoskPlayerMain::Open(%d) In, No media source controller, Init Player", __LINE__);
        if (const int error = InitPlayer()) {
            PLAYER_TRACE("CVoskPlayerMain::Open(%d) In, Init Player failed, res = %d", __LINE__, error);
            return error;
        }
    } else {
        NotifyClientErrorOccurs(result);
        m_resLastErr = result;
        PLAYER_TRACE("CVoskPlayerMain::Open(%d) from source splitter, res = %d", __LINE__, result);
        return result;
    }

    // The actual state stays at opening even when InitPlayer has already run. DoQuery moves it to
    // opened, and Play is refused until then.
    SetState(WJ2_STATE_PLAYER_OPENED, WJ2_STATE_PLAYER_OPENING);
    PLAYER_TRACE("CVoskPlayerMain(%p)[index:%d]::Open Out. player handle(%p)", this, m_options.dwPlayerIndex.load(),
                 m_options.hPlayerHandle.load());
    return VERR_NONE;
}

void CVoskPlayerMain::StartThread()
{
    // The capture calls gettid on the calling thread, so Run receives the id of its parent and not
    // its own.
    m_thread = os::startThread("player", [this, parent = gettid()] { Run(parent); });
}

void CVoskPlayerMain::StopAndWait()
{
    // Nothing to wait for when the thread was never started or has been joined already, so Close
    // may follow StopAndWait. The player's own thread must not come here, since a thread cannot
    // join itself.
    if (!m_thread.joinable())
        return;
    Stop();
    PLAYER_TRACE("CVoskPlayerMain(%p)::Close() exit thread begin ", this);
    m_thread.join();
    PLAYER_TRACE("CVoskPlayerMain(%p)::Close() exit thread end ", this);
}

int CVoskPlayerMain::Close()
{
    PLAYER_TRACE("CVoskPlayerMain(%p)[index:%d]::Close() in  player handle(%p)", this, m_options.dwPlayerIndex.load(),
                 m_options.hPlayerHandle.load());
    // The order matters: the thread has to be gone before its objects are, and the audio output
    // was given plain pointers to the demuxer manager and the clock, so it is released before the
    // manager.
    StopAndWait();
    StopRecord(true);
    ReleaseAudioOutput();
    m_pDemuxerMgr.reset();
    m_pSourceController = nullptr;
    m_pVoskDemuxer = nullptr;
    m_dwRequestState = m_dwPlayerState = WJ2_STATE_PLAYER_CLOSED;
    PLAYER_TRACE(" CVoskPlayerMain(%p)::Close() out", this);
    return VERR_NONE;
}

int CVoskPlayerMain::Play()
{
    PlayerState state = m_dwPlayerState;
    if (state == WJ2_STATE_PLAYER_PLAYING)
        return VERR_NONE;
    // Buffering is refused as well, since the player then goes on to playing by itself.
    if (state != WJ2_STATE_PLAYER_OPENED && state != WJ2_STATE_PLAYER_PAUSE && state != WJ2_STATE_PLAYER_STOPPED)
        return VERR_WRONG_STATE;
    m_isStopReportAllowed = true;

    // The player was paused before buffering had ended, so the source is told to play too. Once
    // the data is ready, QuerySource changes the request to paused and Play takes the ordinary way
    // below.
    if (state == WJ2_STATE_PLAYER_PAUSE && m_dwRequestState == WJ2_STATE_PLAYER_BUFFERING) {
        if (IQuillanSourceControl *control = m_pSourceController)
            control->Play();
        ReportPosition(m_timeMgr.GetCurrentTime());
        AddCommand(WJ2_STATE_PLAYER_PLAYING);
        return VERR_NONE;
    }
    if (PlayerState next = WJ2_STATE_PLAYER_PLAYING; state == WJ2_STATE_PLAYER_PAUSE && m_pDemuxerMgr->HasVideo())
        m_pDemuxerMgr->SetConfig(Vosk_OPT_DEMUXER_VIDEO_STATE, &next);
    // Taken before the command is queued, so that an error caused by the new command is not
    // mistaken for an earlier one.
    const int result = TakeLastError();
    AddCommand(WJ2_STATE_PLAYER_PLAYING);
    return result;
}

int CVoskPlayerMain::Pause()
{
    // Play does not wait for the thread, so an opened or paused player may be about to play.
    WaitForCommand(WJ2_STATE_PLAYER_PLAYING);
    // Read only after the wait, because the pending play may have changed the state.
    const PlayerState state = m_dwPlayerState;
    if (state == WJ2_STATE_PLAYER_PAUSE)
        return VERR_NONE;
    if (state != WJ2_STATE_PLAYER_PLAYING && state != WJ2_STATE_PLAYER_BUFFERING)
        return VERR_WRONG_STATE;
    if (PlayerState next = WJ2_STATE_PLAYER_PAUSE; m_pDemuxerMgr->HasVideo())
        m_pDemuxerMgr->SetConfig(Vosk_OPT_DEMUXER_VIDEO_STATE, &next);
    return RunCommand(WJ2_STATE_PLAYER_PAUSE);
}

int CVoskPlayerMain::Seek(std::uint32_t position)
{
    const PlayerState state = m_dwPlayerState;
    if (state == WJ2_STATE_PLAYER_CLOSED || state == WJ2_STATE_PLAYER_OPENING)
        return VERR_WRONG_STATE;
    // Position 0 is accepted even from a source that cannot seek.
    if (position != 0 && !m_pVoskDemuxer->IsSeekable())
        return VERR_UNSUPPORTED;
    // GetPosition returns 0 from here until QuerySource sees that the source has its data ready.
    if (position == 0)
        m_bSwitchSeekCompleted = false;
    // Stored before the command is queued, so that the thread finds the new target when it runs
    // the seek.
    m_dwSeekTime = position;
    return RunCommand(WJ2_STATE_PLAYER_SEEKING);
}

int CVoskPlayerMain::Stop()
{
    const PlayerState state = m_dwPlayerState;
    if (state == WJ2_STATE_PLAYER_CLOSED)
        return VERR_WRONG_STATE;
    if (state == WJ2_STATE_PLAYER_STOPPED)
        return VERR_NONE;
    m_isStopReportAllowed = false;
    const int result = TakeLastError();
    AddCommand(WJ2_STATE_PLAYER_STOPPED);
    return result;
}

// Hands out a stored error once: the exchange resets it to VERR_NONE. While a stop is requested
// the error is read and left in place.
int CVoskPlayerMain::TakeLastError()
{
    // The error that stops the player must still be there for the report of that stop.
    return m_dwRequestState == WJ2_STATE_PLAYER_STOPPED ? m_resLastErr.load() : m_resLastErr.exchange(VERR_NONE);
}

int CVoskPlayerMain::GetPosition(std::uint32_t *position)
{
    if (!position)
        return VERR_INVALID_PARAM;
    // A stopped player answers with the position kept for the stop and does not consult the clock.
    if (m_dwPlayerState == WJ2_STATE_PLAYER_STOPPED)
        *position = m_stopPosition;
    else
        *position = m_bSwitchSeekCompleted ? PlayedTime() : 0;
    return VERR_NONE;
}

// The audio output's time, unless that stands still: a camera may announce audio and send none.
std::uint32_t CVoskPlayerMain::PlayedTime()
{
    constexpr std::int64_t maxAudioLag = 300;
    const std::uint32_t clock = m_timeMgr.GetCurrentTime();
    std::uint32_t heard = 0;
    // The local shared pointer keeps the output alive should ReleaseAudioOutput drop the member
    // meanwhile.
    const auto output = m_pAudioOutput.load();
    const bool hasAudioTime =
        output && m_pDemuxerMgr->HasAudio() && output->GetConfig(Vosk_OPT_UTILITY_AUDIO_TIME, &heard) == VERR_NONE;
    // With the clock at 5000, an audio time of 4800 is used, as 4800 + 300 reaches 5000; 4000 is
    // taken as standing still and the clock wins. The 64-bit lag keeps the sum from overflowing.
    return hasAudioTime && heard + maxAudioLag >= clock ? heard : clock;
}

int CVoskPlayerMain::GetPlaybackStatus(std::uint32_t *state) const
{
    if (!state)
        return VERR_INVALID_PARAM;
    *state = m_dwPlayerState;
    return VERR_NONE;
}

int CVoskPlayerMain::GetBufferingPercent(std::uint32_t *percent) const
{
    if (!percent)
        return VERR_INVALID_PARAM;
    if (m_dwPlayerState == WJ2_STATE_PLAYER_STOPPED)
        return VERR_WRONG_STATE;
    *percent = m_bufferingPercent;
    return VERR_NONE;
}

int CVoskPlayerMain::GetVolume(int *volume)
{
    if (!volume)
        return VERR_INVALID_PARAM;
    std::lock_guard lock(m_volumeMutex);
    if (const auto output = m_pAudioOutput.load())
        return output->GetVolume(volume);
    *volume = m_leftVolume;
    return VERR_NONE;
}

int CVoskPlayerMain::SetStereoVolume(int left, int right)
{
    if (!isVolume(left) || !isVolume(right))
        return VERR_INVALID_PARAM;
    // The volumes are kept even without an output. InitAudioOutput applies them under the same
    // lock as it publishes the output, so a change made meanwhile is not lost.
    std::lock_guard lock(m_volumeMutex);
    m_leftVolume = left;
    m_rightVolume = right;
    const auto output = m_pAudioOutput.load();
    return output ? output->SetVolume(left, right) : VERR_NONE;
}

int CVoskPlayerMain::Snapshot(_tagVoskSnapshotInfo **request)
{
    return m_pVoskDemuxer->Snapshot(request);
}

int CVoskPlayerMain::SetConfig(unsigned id, void *value)
{
    // Handled before the null check, because a null value is valid here and clears the shared
    // frame.
    if (id == Vosk_OPT_UTILITY_SHAREDMEM) {
        m_sharedFrame = static_cast<SharedFrame *>(value);
        return m_pDemuxerMgr->SetConfig(Vosk_OPT_UTILITY_TIME_MANAGER, &m_timeMgr);
    }
    if (!value)
        return VERR_INVALID_PARAM;

    const auto output = m_pAudioOutput.load();
    switch (id) {
    case Vosk_OPT_UTILITY_SEEK_MODE:
        SetSeekMode(optionValue<std::int32_t>(value));
        return VERR_NONE;
    // Without an output the setting is dropped and still counts as a success.
    case Vosk_OPT_UTILITY_AUDIO_DEVICE_CONFIG:
        return output ? output->SetConfig(id, value) : VERR_NONE;
    case Vosk_OPT_UTILITY_MP4MUX_REOCORD_FILEPATH: {
        std::lock_guard lock(m_recordMutex);
        // The string takes a copy, so the caller may free its buffer afterwards.
        m_recordPath = static_cast<const char *>(value);
        PLAYER_TRACE("CVoskPlayerMain::SetConfig Vosk_OPT_UTILITY_MP4MUX_REOCORD_FILEPATH. %s", m_recordPath.c_str());
        return VERR_NONE;
    }
    case Vosk_OPT_ENGINE_MODE:
        return SwitchPlayMode(optionValue<PlayerMode>(value));
    case Vosk_OPT_ENGINE_MODE_ORIGINAL: {
        const PlayerMode mode = optionValue<PlayerMode>(value);
        if (mode.dwMode == PLAY_MODE_UNCHANGED)
            return VERR_NONE;
        m_playerModeOriginal = mode;
        PLAYER_TRACE("CVoskPlayerMain(%p)::SetConfig  Vosk_OPT_ENGINE_MODE_ORIGINAL m_playerModeOriginal.dwMode:%u, "
                     "m_playerModeOriginal.fParam:%f ",
                     this, mode.dwMode, mode.fParam);
        return m_pDemuxerMgr->SetConfig(Vosk_OPT_ENGINE_MODE, value);
    }
    case Vosk_OPT_ENGINE_SEEK_FLAG:
        m_seekKeepsTime = optionValue<std::int32_t>(value);
        return VERR_NONE;
    case Vosk_OPT_ENGINE_TRACK_OFF: {
        // Waits for the running step to finish, so the tracks do not change in the middle of it.
        std::lock_guard lock(m_dispatchMutex);
        m_pDemuxerMgr->SetTrackOffBits(optionValue<std::uint32_t>(value));
        return VERR_NONE;
    }
    case Vosk_OPT_RENDERER_DISPLAY_PARAM:
        m_pVoskDemuxer->SetConfig(id, value);
        return VERR_UNSUPPORTED;
    default:
        return VERR_UNSUPPORTED;
    }
}

int CVoskPlayerMain::GetConfig(unsigned id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    const auto output = m_pAudioOutput.load();
    switch (id) {
    case Vosk_OPT_UTILITY_TIME_MANAGER:
        optionValue<void *>(value) = &m_timeMgr;
        return VERR_NONE;
    case Vosk_OPT_GET_AUDIO_OUTPUT_HANDLE:
        // The caller gets a plain pointer that owns nothing, so the configuration is handed the
        // shared pointer first. Both are null when there is no output.
        m_pConfiger->KeepAudioOutput(output);
        optionValue<void *>(value) = output.get();
        return VERR_NONE;
    case Vosk_OPT_ENGINE_MODE:
        optionValue<PlayerMode>(value) = m_playerMode.load();
        return VERR_NONE;
    case Vosk_OPT_ENGINE_AUDIO_DEVICE:
        // Cleared first, so the caller reads null when there is no output to fill it in.
        optionValue<void *>(value) = nullptr;
        return output ? output->GetConfig(id, value) : VERR_NONE;
    case Vosk_OPT_ENGINE_DECODER_STATE:
        return m_pVoskDemuxer ? m_pVoskDemuxer->GetConfig(id, value) : VERR_NONE;
    case Vosk_OPT_SOURCE_EVENT_CALLBACK:
        optionValue<void *>(value) = &m_sourceEventRecord;
        return VERR_NONE;
    default:
        return VERR_UNSUPPORTED;
    }
}

} // namespace vosk
