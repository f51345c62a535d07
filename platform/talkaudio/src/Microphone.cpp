/*
 * Opens the capture device for 16-bit mono and passes its blocks to the receiver until the device
 * is lost.
 */
#include "Microphone.h"

#include <SDL_audio.h>

Microphone::Microphone(int sampleRate, int blockSize, Receiver receiver) : m_receiver(std::move(receiver))
{
    SDL_AudioSpec format{};
    format.freq = sampleRate;
    format.format = AUDIO_S16SYS;
    format.channels = 1;
    format.samples = static_cast<Uint16>(blockSize);
    format.userdata = this;
    format.callback = [](void *self, Uint8 *bytes, int size) {
        // The size is in bytes, so 512 bytes are 256 samples.
        if (auto &microphone = *static_cast<Microphone *>(self); microphone.isRecording())
            microphone.m_receiver(reinterpret_cast<std::int16_t *>(bytes), size / 2);
    };
    m_device.open(media::SdlAudioDevice::Capture, format);
}

bool Microphone::isRecording()
{
    // Either caller, the device's thread or the owner, may notice the loss first.
    if (!m_device.isOpen() || !m_device.hasMicrophone())
        m_isUnplugged = true;
    return !m_isUnplugged;
}
