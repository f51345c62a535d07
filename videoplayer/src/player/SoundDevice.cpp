#include "SoundDevice.h"

#include <SDL_audio.h>

#include <algorithm>
#include <condition_variable>
#include <mutex>

namespace {

std::mutex ownerMutex; // guards isTaken
std::condition_variable released;
bool isTaken = false;

} // namespace

std::string SoundDevice::Open(int sampleRate, int channels, int samplesPerBlock, const std::atomic<bool> &isCancelled,
                              Source source)
{
    std::unique_lock ownerLock(ownerMutex);
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    while (isTaken) {
        if (isCancelled || std::chrono::steady_clock::now() >= deadline)
            return "Audio device is already opened";
        released.wait_for(ownerLock, std::chrono::milliseconds(100));
    }

    m_source = std::move(source);
    SDL_AudioSpec spec{};
    spec.freq = sampleRate;
    spec.format = AUDIO_S16SYS;
    spec.channels = Uint8(channels);
    spec.samples = Uint16(samplesPerBlock);
    spec.userdata = this;
    spec.callback = [](void *self, Uint8 *stream, int length) {
        std::fill_n(stream, length, 0);
        static_cast<SoundDevice *>(self)->m_source(stream, length);
    };

    const std::string error = m_device.open(media::SdlAudioDevice::Playback, spec);
    isTaken = error.empty();
    return error;
}

void SoundDevice::Close()
{
    if (!m_device.isOpen())
        return;
    const std::lock_guard ownerLock(ownerMutex);
    m_device.close();
    isTaken = false;
    released.notify_one();
}
