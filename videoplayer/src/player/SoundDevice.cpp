#include "SoundDevice.h"

#include <PlatformDisplay/VideoWindow.h>

#include <SDL.h>

#include <condition_variable>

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
        SDL_memset(stream, 0, length);
        static_cast<SoundDevice *>(self)->m_source(stream, length);
    };

    const std::lock_guard lock(display::sdlMutex());
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return std::string("SDL_InitSubSystem: ") + SDL_GetError();
    m_device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (m_device == 0) {
        const std::string error = std::string("SDL_OpenAudioDevice: ") + SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return error;
    }
    isTaken = true;
    SDL_PauseAudioDevice(m_device, 0);
    return {};
}

void SoundDevice::Close()
{
    if (m_device == 0)
        return;
    const std::lock_guard ownerLock(ownerMutex);
    SDL_CloseAudioDevice(m_device);
    m_device = 0;
    isTaken = false;
    released.notify_one();
    const std::lock_guard lock(display::sdlMutex());
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}
