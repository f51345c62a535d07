#pragma once

#include "Worker.h"

#include <PlatformMedia/SdlAudioDevice.h>

#include <atomic>
#include <functional>

// The sound output of one player, for 16-bit PCM.
class SoundDevice
{
public:
    // Called on SDL's audio thread with a buffer of silence.
    using Source = std::function<void(uint8_t *stream, int length)>;

    // Returns the reason of a failure, else "".
    std::string Open(int sampleRate, int channels, int samplesPerBlock, Source source);

    // The source is not called after this has returned.
    void Close() { m_device.close(); }

    // Whether the open device has taken no sound for 5 seconds, as when the sound server hangs. Any thread may call.
    bool IsStalled() const { return Clock::now() - m_lastCall.load() > std::chrono::seconds(5); }

private:
    Source m_source;
    std::atomic<Clock::time_point> m_lastCall{};
    media::SdlAudioDevice m_device;
};
