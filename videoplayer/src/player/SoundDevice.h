#pragma once

#include <PlatformMedia/SdlAudioDevice.h>

#include <atomic>
#include <functional>

// The sound output, for 16-bit PCM. Only one SoundDevice of the process can be open.
class SoundDevice
{
public:
    // Called on SDL's audio thread with a buffer of silence.
    using Source = std::function<void(uint8_t *stream, int length)>;

    ~SoundDevice() { Close(); }

    // Waits up to a second for another player to close its device, unless `isCancelled` is set.
    // Returns the reason of a failure, else "".
    std::string Open(int sampleRate, int channels, int samplesPerBlock, const std::atomic<bool> &isCancelled,
                     Source source);

    // The source is not called after this has returned.
    void Close();

private:
    Source m_source;
    media::SdlAudioDevice m_device;
};
