#pragma once

#include "CWJ3MediaInputStream.h"
#include "CWJ3WIN32AudioCapture.h"

#include <Drosk/AudioRenderInterface.h>
#include <Jorvale/VoskDenoise.h>

#include <atomic>
#include <memory>

// Takes the microphone's sound, suppresses noise, amplifies it and passes it on to the stream.
//
// One thread at a time records, pauses and stops. Any thread may call the rest.
class CWJ3AudioRecorder final : private vosk::IAudioPlayCallback
{
public:
    CWJ3AudioRecorder(std::unique_ptr<CWJ3MediaInputStream> stream, const AudioInfo &info, uint32_t blockLength);
    ~CWJ3AudioRecorder() { Stop(); }

    int Init() { return m_capture.Initialize(); }
    int Record() { return m_capture.Record(); }
    int Pause() { return m_capture.Stop(); }
    int Stop();

    // Registers with the output, and leaves the previous one.
    void SetAudioOutput(void *output);
    void *audioOutput() const { return m_audioOutput; }
    void SetBoost(float factor);
    uint32_t GetAudioDb() const { return m_stream->level(); }

private:
    void RecordBuffer(int16_t *samples, size_t count);
    void suppressNoise(int16_t *samples, size_t count);
    int OnAudioPlayed(const uint8_t *, int) override { return 0; }
    int OnAudioOutputRelease() override;

    const std::unique_ptr<CWJ3MediaInputStream> m_stream;
    std::atomic<vosk::IVoskAudioRenderInterface *> m_audioOutput{nullptr};
    std::atomic<float> m_boost{1};
    std::vector<std::unique_ptr<vosk::VoskSpeexDenoise>> m_denoisers; // one for each channel
    std::vector<int16_t> m_channel;
    CWJ3WIN32AudioCapture m_capture; // last, since it calls RecordBuffer
};
