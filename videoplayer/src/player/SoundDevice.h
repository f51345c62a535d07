#pragma once

#include <PlatformMedia/SdlAudioDevice.h>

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

private:
    Source m_source;
    media::SdlAudioDevice m_device;
};
