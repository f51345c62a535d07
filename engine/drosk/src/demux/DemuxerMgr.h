#pragma once

#include "demux/Demuxer.h"
#include "demux/QueueBuffer.h"

namespace vosk {

// A unit of audio as the output receives it. The bytes are valid until the next one is asked for.
struct AudioFrame
{
    std::uint8_t *data = nullptr;
    std::int32_t size = 0;
    std::uint32_t time = 0;
    bool hasData = false;
};

// Keeps decoded audio ready for the output, and hands the player the video frame that belongs to the clock's time:
// it holds early frames back, drops late ones, and jumps to a key frame or asks for another speed when video lags.
//
// It belongs to whoever holds the player's dispatch mutex. The exceptions are HasAudio and HasVideo, options that are
// only passed on, and GetAudioFrame, which the audio thread calls. The output must be stopped for Seek,
// ReallocAudioBuffer and Stop.
class CVoskDemuxerMgr
{
public:
    using SpeedCallback = void (*)(float speed, std::int64_t user);
    enum AudioBufferState { AudioBufferOff = 0, AudioBufferPartial = 1, AudioBufferEmpty = 2, AudioBufferFull = 3 };

    explicit CVoskDemuxerMgr(CVoskDemuxer *demuxer);

    void RegisterPlaybackSpeedCallback(SpeedCallback callback, std::int64_t user);
    int SetConfig(unsigned id, void *value);
    int GetConfig(unsigned id, void *value);
    void SetForwardFactor(float rate);
    // Adds TrackOff bits; 0 clears them.
    void SetTrackOffBits(std::uint32_t bits);

    int Start(std::uint32_t start, std::uint32_t end);
    int Stop();
    void Uninit();
    // `time` becomes the position that the video reached, or without `keepTime` the one that the audio reached.
    int Seek(std::uint32_t *time, bool keepTime, bool seekAudio, bool seekVideo);
    int SeekToKeyFrame(std::uint32_t time);
    int GetPosition(std::uint32_t *position);
    bool HasAudio() const { return m_isAudioOn; }
    bool HasVideo() const { return m_isVideoOn; }

    int UpdateBuffer(bool fill);
    int GetAudioFrame(AudioFrame &frame);
    int GetAudioBufferState(AudioBufferState *state);
    bool IsAudioUnderflow();
    // Whether the output should go on after it ran dry. A live view waits for a whole queue, or it would run dry again
    // at once. The audio thread calls it, too.
    bool IsAudioRefilled();
    int ReallocAudioBuffer(bool byType, std::uint32_t count);

    int PrepareVideoFrame(const std::shared_ptr<VideoFrame> &frame);
    // With `keep`, no frame is dropped.
    int GetSyncVideoFrame(std::uint32_t time, const std::shared_ptr<VideoFrame> &frame, bool keep);
    // The clock time from which GetSyncVideoFrame no longer holds the next frame back.
    std::int64_t GetNextVideoTime() const;
    // Whether more frames of a live view are there that the clock has already passed.
    bool IsLiveVideoBehind(std::uint32_t time);
    int GetSharedMem(SharedFrame **frame);
    void UpdateVideoWH(std::uint32_t width, std::uint32_t height);

private:
    template <typename T>
    T DemuxerValue(unsigned id, T fallback = T())
    {
        T value = fallback;
        return m_demuxer->GetConfig(id, &value) == VERR_NONE ? value : fallback;
    }
    void TurnTrackOff(TrackOff track);
    int InitialVideo();
    int InitialAudio();
    void SeekTracksToStart(std::uint32_t start);
    int SeekVideoTrack(std::uint32_t &time);
    int SeekAudioTrack(std::uint32_t &time);
    bool IsAudioRate() const;

    int ReadAudio(bool fillAll);
    int ReadAudioUnit(AudioUnit &unit);
    std::int32_t NextAudioCapacity(std::int32_t capacity);
    void DropQueuedAudio();

    bool IsLive();
    bool IsLate(std::int64_t time) const;
    void RefreshNextKeyFrame();
    bool ShouldJumpToKeyFrame(std::int64_t time);
    void SpeedUpAgain();
    int JumpToKeyFrame();
    int ReadUntilOnTime(std::int64_t time, const std::shared_ptr<VideoFrame> &frame, bool keep, bool waitForKeyFrame);
    int FinishVideoFrame(int result, std::int64_t time, const VideoFrame &frame);
    std::uint32_t EndOf(const VideoFrame &frame) const;
    void ResetDecoder();

    CVoskDemuxer *const m_demuxer;
    GlobalConfiger *m_config = nullptr;
    std::atomic<bool> m_isStarted{false};
    std::atomic<bool> m_isVideoOn{false};
    std::atomic<bool> m_isAudioOn{false};
    std::atomic<bool> m_isLiveAudio{false};
    std::uint32_t m_trackOffBits = 0;
    std::uint32_t m_endTime = UnknownTime;
    std::uint32_t m_videoEnd = 0; // 0 without the track, UnknownTime without a duration
    std::uint32_t m_audioEnd = 0;
    float m_fForwardFactor = 1.0f;
    std::int32_t m_sourceType = SOURCE_TYPE_UNKNOWN;
    bool m_isHighSpeedSource = false;

    std::unique_ptr<CMQueueBuffer> m_audioQueue;
    std::mutex m_consumerMutex; // guards the held unit, and keeps a look at the front unit apart from consuming it
    AudioUnit *m_heldUnit = nullptr;
    std::atomic<int> m_lastAudioResult{VERR_NONE};
    std::uint32_t m_audioPosition = 0; // the end of the last queued unit
    std::uint32_t m_audioUnitBytes = 0;
    std::uint32_t m_audioUnitSize = 0; // the same, rounded up to a multiple of 16
    std::uint32_t m_audioRemainder = 0;
    std::uint32_t m_dwABufferUnitCount = 5;
    std::uint32_t m_dwABufferUnitLen = 80;
    std::uint32_t m_dwABufferUnitLenMin = 80;

    int m_lastVideoResult = VERR_NONE;
    std::uint32_t m_dwCurVideoPosInBuffer = UnknownTime; // the end of the current frame
    std::uint32_t m_dwNextKeyFramePos = 0;
    std::uint32_t m_dwLastKeyFramePos = 0;
    std::uint32_t m_dwVBufSize = 0;
    std::uint32_t m_videoWidth = 0;
    std::int64_t m_lastFetchTime = 0;
    std::int64_t m_lastFrameDuration = 0;
    std::int64_t m_lateAllowance = 0;
    std::int32_t m_syncSeekType = 1; // 1: forward
    std::uint32_t m_dwMaxSkipCnt = 3;
    bool m_hasNoNextKeyFrame = false;
    bool m_isSkippingToKeyFrame = false;
    bool m_isFirstEarlyFrame = true;
    bool m_isPrepared = false;

    SpeedCallback m_speedCallback = nullptr;
    std::int64_t m_speedUser = 0;
    std::int64_t m_speedTimerStart = 0; // 0: not running
    std::uint32_t m_dwLastPlaybackSpeed = 1;
    float _minPlaySpeed = 10000.0f;
};

} // namespace vosk
