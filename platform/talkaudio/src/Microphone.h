#pragma once

#include <PlatformMedia/SdlAudioDevice.h>

#include <atomic>
#include <functional>

// The default capture device, which records from construction to destruction, or until it is unplugged.
class Microphone
{
public:
    // Receives blocks of `blockSize` mono samples on the device's thread, and may change them.
    using Receiver = std::function<void(std::int16_t *samples, int count)>;

    Microphone(int sampleRate, int blockSize, Receiver receiver);

    bool isRecording();

private:
    const Receiver m_receiver;
    std::atomic<bool> m_isUnplugged{false}; // stays so, since another microphone may never be connected to the stream
    media::SdlAudioDevice m_device;
};
