#pragma once

#include <cstdint>
#include <functional>

// The default capture device, which records from construction to destruction.
class Microphone
{
public:
    // Receives blocks of `blockSize` mono samples on the device's thread, and may change them.
    using Receiver = std::function<void(std::int16_t *samples, int count)>;

    Microphone(int sampleRate, int blockSize, Receiver receiver);
    ~Microphone();
    Microphone(const Microphone &) = delete;
    Microphone &operator=(const Microphone &) = delete;

    bool isOpen() const { return m_device != 0; }

private:
    const Receiver m_receiver;
    bool m_isSdlStarted = false;
    std::uint32_t m_device = 0;
};
