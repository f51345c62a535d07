#pragma once

#include <PlatformMedia/SdlAudioDevice.h>
#include <Tervain/MMNotificationClient.h>

#include <functional>

// Records the default microphone in blocks of a fixed length. One thread at a time may call it.
class CWJ3WIN32AudioCapture
{
public:
    // Gets interleaved 16-bit samples on the device's thread, and may change them.
    using Callback = std::function<void(int16_t *samples, size_t count)>;

    CWJ3WIN32AudioCapture(uint32_t sampleRate, uint32_t channels, uint32_t blockLength, Callback callback);

    // Finds out whether there is a microphone for this format.
    int Initialize();
    int Record();
    // Waits for the callback.
    int Stop();

private:
    int openDevice();

    const uint32_t m_sampleRate, m_channels;
    const uint32_t m_blockLength; // ms
    const Callback m_callback;
    Base::CMMNotificationClient m_endpoints;
    media::SdlAudioDevice m_device; // last, since its thread uses the rest
};
