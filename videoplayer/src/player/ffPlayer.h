#pragma once

#include "SoundDevice.h"
#include "SyncClock.h"
#include "TaskQueueManager.h"
#include "Viewport.h"
#include "pipeline/Decoders.h"
#include "pipeline/Demuxer.h"

#include <Glimmet/IJxPlayer.h>

// Plays one stream after another:
//
//     Demuxer -> packets -> render thread: VideoDecoder -> window
//             -> packets -> audio thread: AudioDecoder -> audioQueue_ -> sound device, or the drain thread
//                                                                        while the sound is off
//
// A video frame is decoded when it is due and drawn at once, while it is in the processor's cache: on a wall of many
// videos that takes much less time than a queue of frames. Every queue is bounded, so the outputs set the pace; only a
// live view that can't be decoded in time skips to a key frame instead. The queries and QualityChanged may be called on
// any thread, everything else only on the command thread. The owner stops it before destroying it.
class ffPlayer final : private av_player_sdk::ffmpeg::DemuxerEvent, private av_player_sdk::ffmpeg::DecoderEvent
{
public:
    static constexpr size_t minUrlLength = 5;

    struct Identity
    {
        std::string userId, macId, deviceName, deviceId, token;
        bool isEncrypted = false;
    };

    ffPlayer(JxPlayerLog &log, TaskQueueManager &tasks);

    void RegisterCallback(JxPlayerCallback callback, void *user);
    void SetLogPath(const std::string &path) { log_path_ = path; }
    void SetUserInfoAndDevInfo(const Identity &identity);
    bool Start(const std::string &url, bool cloudPlayback, bool needAudio);
    void SetNext(const std::string &url, int position);
    void Stop();
    int StartRecordVideo(const std::string &path);
    void StopRecordVideo();

    bool AttachWindow(uintptr_t window);
    void DisplayZoom(float scale);
    void DisplayMove(int x1, int y1, int x2, int y2);
    void TakeSnapshot(const std::string &path);

    int AudioPlay();
    void AudioStop();
    void SetVolume(int volume);

    void PausePlay();
    void ResumePlay();
    void SetPlaySpeed(float speed);
    void SetAccelerThreshold(float seconds);
    void SetKeepAspect(bool keep) { m_keepsAspect = keep; }
    void QualityChanged() { demuxer_.QualityChanged(); }

    int GetPlayerStatus() const { return player_status; }
    int GetPlayTime() const { return play_time_ms_; }
    int GetVolume() const { return volume_; }
    bool IsAudioPlaying() const { return sdl_audio_playing_; }

private:
    using StreamMode = av_player_sdk::ffmpeg::StreamMode;
    enum class OpenResult { Opened, Failed, SizeUnknown };
    enum SavedSound { SoundWasOff = 0, SoundWasOn = 1, NothingSaved = 2 };

    void OnPacket(Packet packet, av_player_sdk::ffmpeg::MediaKind kind) override;
    void DuxEnd() override;
    void OnDemuxStatus(int code) override;
    void OnVideoFrame(PlayerFrame frame) override;
    void OnAudioFrame(PlayerFrame block) override;
    void OnVideoStatus(int code) override;

    bool StartPlay(const std::string &url);
    OpenResult open_ffmpeg();
    bool Stop_Play();
    void restart();
    std::shared_ptr<StreamKey> MakeKey();
    std::string MakeLogFileName() const;
    void ReportStatus(int code);
    void ChangeStatus(int code);
    bool HasAudio() const;

    void play_video_function();
    bool DecodeWhenDue(const PlayerFrame &last, double step);
    bool HasFallenBehind() const;
    void WatchDelay(double time, double step);
    void AcceptDelay();
    double DelayOf(double time, double step);
    bool WaitUntilDue(double time, double step);
    void Present(const PlayerFrame &frame);
    void SavePendingSnapshot(const PlayerFrame &frame);

    void GiveUpSound();
    void StartDrain();
    void audio_consume();
    void sdl_audio_callback(uint8_t *stream, int length);
    double BufferedAudioSeconds() const;

    JxPlayerLog &logger_;
    TaskQueueManager &task_manager_;
    JxPlayerCallback report_callback_ = nullptr; // these two are guarded by m_callbackMutex
    void *externDataHandle_ = nullptr;
    std::mutex m_callbackMutex;

    // The command thread's. Other threads read only what stays the same during a play.
    Identity m_identity;
    std::shared_ptr<StreamKey> m_key;
    std::string url_;
    std::string log_path_;
    uintptr_t hWnd_ = 0;
    std::unique_ptr<display::VideoWindow> m_window;
    bool run_flag_ = false;
    bool m_isPlayback = false;
    bool m_isLiveHls = false;
    bool need_play_audio_ = false;
    SavedSound sound_before_speed_ = NothingSaved;
    StreamMode stream_mode_ = StreamMode::NotOpened;
    int64_t probe_size_ = 102400;
    int64_t analyze_duration_ = 1000000;
    int m_restartsInARow = 0;
    Clock::time_point m_startTime;

    std::atomic<int> player_status{-1};
    std::atomic<int> play_time_ms_{0};
    std::atomic<int> volume_{120};
    std::atomic<float> play_speed_{1};
    std::atomic<float> acceler_threshold_{1};
    std::atomic<bool> m_keepsAspect{false};
    std::atomic<bool> paused_{false};
    std::atomic<bool> catch_up_{false};
    std::atomic<bool> sdl_audio_playing_{false};
    std::atomic<uint64_t> frames_shown_{0};
    std::atomic<bool> m_hasStalled{false};   // since the last frame was shown
    std::deque<PlayerFrame> m_decodedFrames; // these three are the render thread's
    double m_usualDelay = 0;                 // of live HLS: between time stamps and clock, in seconds
    int late_count_ = 0;
    Interval m_soundLog{5s}; // the sound device's

    std::mutex m_snapshotMutex; // guards snapshot_path_, which is empty while no snapshot is due
    std::string snapshot_path_;

    Viewport m_viewport;
    SyncClock sync_clock_;
    BoundedQueue<PlayerFrame> audioQueue_;
    av_player_sdk::ffmpeg::VideoDecoder vDecoder_{logger_, *this};
    av_player_sdk::ffmpeg::AudioDecoder aDecoder_{logger_, *this};
    av_player_sdk::ffmpeg::Demuxer demuxer_{logger_, *this, task_manager_.StopRequest()};
    SoundDevice m_soundDevice;
    Worker play_video_thread_;
    Worker m_audioDecodingThread;
    Worker audio_consume_thread_;
};
