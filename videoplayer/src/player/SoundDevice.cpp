/*
 * Connects SDL's audio callback to the player's source and notes the time of each call, from which
 * IsStalled() judges the device.
 */
#include "SoundDevice.h"

#include <SDL_audio.h>

#include <algorithm>

std::string SoundDevice::Open(int sampleRate, int channels, int samplesPerBlock, Source source)
{
    m_source = std::move(source);
    // Opening counts as a call, else the device would seem stalled until the first callback.
    m_lastCall = Clock::now();
    SDL_AudioSpec spec{};
    spec.freq = sampleRate;
    spec.format = AUDIO_S16SYS;
    spec.channels = Uint8(channels);
    spec.samples = Uint16(samplesPerBlock);
    spec.userdata = this;
    spec.callback = [](void *self, Uint8 *stream, int length) {
        std::fill_n(stream, length, 0);
        auto *device = static_cast<SoundDevice *>(self);
        device->m_lastCall = Clock::now();
        device->m_source(stream, length);
    };
    return m_device.open(media::SdlAudioDevice::Playback, spec);
}
