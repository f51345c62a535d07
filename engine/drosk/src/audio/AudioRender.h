#pragma once

#include "audio/AudioClock.h"
#include "audio/AudioOutput.h"
#include "audio/SpeedChange.h"
#include "demux/DemuxerMgr.h"

#include <Drosk/AudioRenderInterface.h>

namespace vosk {

// Options of the audio output that only the player uses.
constexpr unsigned AudioPaceOption = 0x7200001;  // double: the speed at which a live view is played, see LivePace
constexpr unsigned AudioDelayOption = 0x7200002; // std::int64_t: the milliseconds until what is played now is heard

// Plays the PCM that the demux manager queues, and sets the player's clock to what is being heard. At other rates than
// 1 it plays silence and only keeps the time. One thread at a time initialises, plays, pauses and stops it.
class CVoskPlatAudioRender : public IVoskAudioRenderInterface
{
public:
    ~CVoskPlatAudioRender() override;

    int Initialize(const _tag_audio_info *info, CVoskDemuxerMgr *manager, CVoskTimeMgr *clock) override;
    int Uninitialize() override;
    int Play() override;
    int Pause() override;
    int Stop() override;
    int GetVolume(int *volume) override;
    int SetVolume(int left, int right) override;
    int SetConfig(unsigned id, void *value) override;
    int GetConfig(unsigned id, void *value) override;
    int RegisterPlayCallback(IAudioPlayCallback *callback) override;

private:
    enum State { Uninitialized = 0, Initialized = 1, Playing = 2, Paused = 3, Stopped = 6 };

    static int AudioOutputCallback(std::uint8_t *buffer, std::int32_t *length, int event, void *user);
    int PlayAudioPackage(std::uint8_t *destination, std::int32_t *length);
    int GetAudioPackage(AudioFrame &package, std::int64_t &span);
    int GetFrame(AudioFrame &frame);
    bool IsOutdated(const AudioFrame &frame);
    int SkipAudioPackage(AudioFrame &package, std::int64_t &span);
    void AdvanceClock(std::int64_t time, std::int64_t span);
    std::int64_t PlayedTime() const;
    AudioFrame Silence(std::int64_t duration);
    AudioFrame ChangeSpeed(const AudioFrame &package);
    void ApplyChannelMode(const AudioFrame &package) const;
    int CopyToOutput(const AudioFrame &package, std::uint8_t *destination, std::int32_t *length) const;

    CVoskDemuxerMgr *m_manager = nullptr;
    CVoskTimeMgr *m_timeManager = nullptr;
    VoskAudioOutput *m_output = nullptr;
    std::atomic<State> m_state{Uninitialized};

    std::mutex m_mutex; // guards what follows; held for the whole callback, never around a call that waits for it
    IAudioPlayCallback *m_playCallback = nullptr;
    bool m_isReleased = false;
    _tag_audio_info m_AudioInInfo;
    _tag_audio_info m_AudioOutInfo;
    std::uint32_t m_dwABufferUnitLen = 80;
    bool m_isHighSpeedSource = false;
    float m_rate = 1.0f;
    double m_pace = 1;
    std::optional<SpeedChange> m_speedChange; // from the first change of the pace on
    double m_unaccountedTime = 0;             // of the stream, beyond the time that the output took for it
    bool m_isRefilling = false;
    int m_channelMode = 3;
    int m_leftVolume = 50;
    int m_rightVolume = 50;
    bool m_isVolumePending = true;
    bool m_isResumePending = false;
    std::int64_t m_lastFill = 0;   // 0 since a stop
    std::int64_t m_catchUpEnd = 0; // audio that is behind the clock is left out until then
    AudioClock m_clock;
    std::uint32_t m_dwCurTime = 0;
    std::vector<std::uint8_t> m_silence;
    double m_skippedAhead = 0;     // milliseconds of input that were taken but are not accounted for yet
    std::int64_t m_skippedEnd = 0; // the time at which that input ends
};

} // namespace vosk
