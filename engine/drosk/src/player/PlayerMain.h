#pragma once

#include "demux/DemuxerMgr.h"
#include "player/CommandList.h"
#include "player/LivePace.h"
#include "player/PlaybackStatistics.h"
#include "player/TimeMgr.h"

#include <Ardley/IOssory.h>
#include <Drosk/AudioRenderInterface.h>
#include <Thessow/VoskAVReader.h>

#include <condition_variable>
#include <optional>
#include <thread>

namespace vosk {

class CVoskMP4Recorder;

// Plays one source, on a thread of its own. Operations queue a command; in each turn the thread derives one step from
// the requested and the actual state, runs it, and reports the outcome through the player callback.
//
//     opening -> opened -> playing <-> buffering
//                             ^           ^
//                             +- paused --+          and from anywhere to stopped, where the thread ends
//
// Open, Close, Play, Pause, Seek, Stop and the two recording operations are serialised by the caller. Queries and
// options may come from any thread, except during Open and Close.
//
// Lock order: dispatch, the demuxer's splitter mutex, record, callback. The command mutex is taken last.
class CVoskPlayerMain
{
public:
    CVoskPlayerMain(GlobalConfiger &config, DisplayConfig *displayConfig, std::int64_t openTime);
    ~CVoskPlayerMain();

    int Open(CVoskDemuxer *demuxer);
    // Follows a successful Open.
    void StartThread();
    int Close();
    int Play();
    // These two return once the thread has carried them out.
    int Pause();
    int Seek(std::uint32_t position);
    int Stop();
    // Stops, and waits until the thread has sent its last report.
    void StopAndWait();

    int GetPosition(std::uint32_t *position);
    int GetPlaybackStatus(std::uint32_t *state) const;
    int GetBufferingPercent(std::uint32_t *percent) const;
    int GetVolume(int *volume);
    int SetStereoVolume(int left, int right);
    int Snapshot(_tagVoskSnapshotInfo **request);
    int SetConfig(unsigned id, void *value);
    int GetConfig(unsigned id, void *value);
    void RequestRedraw();
    void SetLastError(int code) { m_resLastErr = code; }

    int RegisterPlayerCallback(PlayerCallback callback, std::int64_t user);
    int RegisterMp4MuxCallBack(RecordCallback callback, std::int64_t user);
    // Sends the notice that belongs to a set of CodecError bits, if any.
    void NotifyCodecErrors(std::uint32_t errors);

    int StartRecord(bool progressContinue, bool keepPath);
    int StopRecord(bool shouldUninit);

private:
    enum class Action { Idle, Play, Stop, Pause, Resume, Seek, Query };
    struct SourceStatus
    {
        int result = VERR_NONE;
        std::uint32_t status = 0;
        std::uint32_t percent = 0;
        std::uint32_t busy = 0;
    };
    // What a step ends with.
    struct Outcome
    {
        PlayerState request;
        PlayerState state;
        int result = VERR_NONE;
    };

    std::uint32_t PlayedTime();

    // PlayerMain_thread.cpp
    void Run(unsigned long parentThread);
    void WaitForTurn();
    std::optional<std::int64_t> TimeUntilNextTurn() const;
    std::optional<std::int64_t> RedrawWait() const;
    void AddCommand(PlayerState command);
    int RunCommand(PlayerState command);
    void WaitForCommand(PlayerState command);
    void PopCommand();
    Action NextAction();
    void WhilePaused();
    void Dispatch(Action action);
    void PostponePlayTurn(std::int64_t limit);
    void SetState(PlayerState request, PlayerState state);
    int TakeLastError();

    // PlayerMain_open.cpp
    int DoQuery();
    void QuerySource(Outcome &outcome);
    void QueryDemuxer(Outcome &outcome);
    SourceStatus GetSourceStatus();
    int InitPlayer();
    int InitAudioOutput();
    void ReleaseAudioOutput();
    void SetSeekMode(std::int32_t mode);

    // PlayerMain_play.cpp
    int DoPlay();
    void ContinuePlaying(Outcome &outcome);
    void BeginPlaying(Outcome &outcome);
    void PlayVideoAfterStart(Outcome &outcome);
    bool CheckSource(Outcome &outcome, bool isBeginning);
    void StartBuffering(Outcome &outcome);
    bool ReseekAudio(Outcome &outcome);
    int UpdateAudioBuffer();
    bool RefillAudio(Outcome &outcome);
    std::uint32_t RestartTime();
    void RestartDecoder();
    int StartAudio();
    void StopAudio();
    void StartTimeMgr(std::uint32_t time, bool paused);
    bool IsAudioPlayable() const;
    bool PlaysAudio() const;

    // PlayerMain_steps.cpp
    int DoPause();
    int DoResume();
    int DoSeek();
    int PrepareSeek(Outcome &outcome);
    void SetSeekDirection(std::uint32_t target);
    void ContinueAfterSeek(Outcome &outcome, bool showFrame);
    int DoStop();

    // PlayerMain_video.cpp
    int PlayVideoFrame(bool first);
    void HandleFormatChange(int result);
    void ReportVideoSize();
    void BindReader();
    void PlayVideoFrameAfterAsyncSeek();
    int DrawFrame();
    int PublishSharedFrame(const SharedFrame &frame);
    void KeepFishEyeViewMoving();
    int DoRefreshDisplay();

    // PlayerMain_speed.cpp
    int SwitchPlayMode(PlayerMode mode);
    int CheckPlayMode(PlayerMode mode);
    void ChangeRate(float rate);
    void ReallocAudioBuffer(float rate);
    void FollowCameraClock();
    static void UpdatePlaybackSpeed(float forwardFactor, std::int64_t user);
    void ApplyPendingSpeed();

    // PlayerMain_reports.cpp
    void Report(_tag_player_callback_data data);
    void DoPlaybackCallback(PlayerState status);
    void ReportPosition(std::uint32_t position);
    void NotifyClientErrorOccurs(int code);
    void NotifyVideoResult(int result);
    void SendVideoSizeChange(std::uint32_t width, std::uint32_t height, std::uint32_t kind);
    static int SourceSpliterCallback(const SourceMessage *message, std::int64_t user);
    void HandleSourceMessage(std::uint32_t code);
    void LogCollectionStopped();

    // PlayerMain_record.cpp
    void InitMP4Mux(bool keepPath);
    void ContinueRecordInNextFile();
    static void MP4MUXRecordCallBack(int type, void *data, std::int64_t user);

    GlobalConfiger *const m_pConfiger;
    WJConfigerBaseData &m_options;
    DisplayConfig *const m_pDisplayConfig;
    CVoskDemuxer *m_pVoskDemuxer = nullptr;
    std::unique_ptr<CVoskDemuxerMgr> m_pDemuxerMgr;
    Guarded<std::shared_ptr<IVoskAudioRenderInterface>> m_pAudioOutput;
    std::atomic<IQuillanSourceControl *> m_pSourceController{nullptr};
    CVoskTimeMgr m_timeMgr;
    PlaybackStatistics m_statistics;
    _tag_WJ2SPLITERCallback m_sourceEventRecord;

    // Read and written across threads.
    std::atomic<PlayerState> m_dwPlayerState{WJ2_STATE_PLAYER_CLOSED};
    std::atomic<PlayerState> m_dwRequestState{WJ2_STATE_PLAYER_CLOSED};
    std::atomic<int> m_resLastErr{VERR_NONE};
    std::atomic<std::uint32_t> m_dwSeekTime{0};
    std::atomic<std::uint32_t> m_duration{0};
    std::atomic<std::uint32_t> m_videoDuration{0};
    std::atomic<std::uint32_t> m_stopPosition{0};
    std::atomic<std::uint32_t> m_bufferingPercent{0};
    std::atomic<std::int32_t> m_lSeekMode{2};
    std::atomic<bool> m_seekKeepsTime{true};
    std::atomic<bool> m_bSwitchSeekCompleted{true};
    std::atomic<bool> m_isStopReportAllowed{false};
    std::atomic<SharedFrame *> m_sharedFrame{nullptr}; // set in fish-eye mode only
    Guarded<PlayerMode> m_playerMode;
    Guarded<PlayerMode> m_playerModeOriginal;

    std::mutex m_volumeMutex; // guards the volumes, and keeps them in step with the audio output
    int m_leftVolume = 100;
    int m_rightVolume = 100;

    std::thread m_thread;
    std::mutex m_commandMutex; // guards the four fields below
    CommandList commandList;
    PlayerState m_runningCommand = WJ2_STATE_PLAYER_CLOSED;
    bool m_isRedrawRequested = false;
    bool m_hasThreadExited = false;
    std::condition_variable m_wake;
    std::condition_variable m_turnEnded;

    // Used by the thread only.
    std::int64_t m_nextPlayTurn = 0;
    std::int64_t m_lastYield = 0;
    std::int64_t m_turnDelay = 0; // what a step asks to wait before the next turn
    std::optional<float> m_pendingRate;

    std::mutex m_dispatchMutex; // held while a step runs or the speed changes; guards what follows
    std::uint32_t m_dwStartTime = 0;
    std::uint32_t m_dwEndtime = UnknownTime;
    std::uint32_t m_lastSeekTarget = UnknownTime;
    std::uint32_t m_lastSeekReached = UnknownTime;
    bool m_isInitialized = false;
    bool m_isOpenPending = false;
    bool m_isPlayStarted = false;
    bool m_needsBuffering = true;
    bool m_hasBufferingEnded = false;
    bool m_hasClipEnded = false;
    bool m_isHighSpeedSource = false;
    bool m_audioNeedsSeek = false;
    bool m_isAsyncSeekPending = false;
    bool m_resumesClockAtNextFrame = false;
    bool m_showsFrameWhenPaused = false;
    bool m_isFrameDrawnSinceSeek = false;
    bool m_bFirstVideoDisplay = false;
    bool m_isSizeReportDue = true;
    std::uint32_t m_sizeReportKind = 0;
    std::uint32_t m_highestReportedPosition = 0;
    PlayerState m_lastReportedState = WJ2_STATE_PLAYER_CLOSED;
    LivePace m_livePace;
    std::int64_t m_lastPaceTime = 0;
    double m_paceShift = 0; // milliseconds by which the clock is still to be changed
    const std::shared_ptr<VideoFrame> m_frame = std::make_shared<VideoFrame>();
    FrameInfo m_frameInfo;
    FishEyeParam m_fishEyeParam;
    DrawCallback m_drawCallback;

    std::mutex m_callbackMutex; // serialises the reports
    Guarded<std::pair<PlayerCallback, std::int64_t>> m_callback;
    Guarded<std::pair<RecordCallback, std::int64_t>> m_recordCallback;

    std::recursive_mutex m_recordMutex; // guards what follows
    std::unique_ptr<CVoskMP4Recorder> m_recorder;
    std::string m_recordPath;
    bool m_isRecording = false;
};

} // namespace vosk
