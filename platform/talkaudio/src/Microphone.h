#pragma once

#include <PlatformMedia/SdlAudioDevice.h>

#include <functional>

// The default capture device, which records from construction to destruction.
class Microphone
{
public:
    // Receives blocks of `blockSize` mono samples on the device's thread, and may change them.
    using Receiver = std::function<void(std::int16_t *samples, int count)>;

    Microphone(int sampleRate, int blockSize, Receiver receiver);

    bool isOpen() const { return m_device.isOpen(); }

private:
    const Receiver m_receiver;
    media::SdlAudioDevice m_device;
};
