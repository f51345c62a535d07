#include "Microphone.h"

#include <PlatformDisplay/VideoWindow.h>

#include <SDL.h>

namespace {

// Guards SDL's table of open audio devices. Not sdlMutex(), because a slow sound server would stall every video window.
std::mutex deviceTableMutex;

bool startSdlAudio()
{
    const std::lock_guard lock(display::sdlMutex());
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

} // namespace

Microphone::Microphone(int sampleRate, int blockSize, Receiver receiver)
    : m_receiver(std::move(receiver)), m_isSdlStarted(startSdlAudio())
{
    if (!m_isSdlStarted)
        return;
    SDL_AudioSpec format{};
    format.freq = sampleRate;
    format.format = AUDIO_S16SYS;
    format.channels = 1;
    format.samples = static_cast<Uint16>(blockSize);
    format.userdata = this;
    format.callback = [](void *self, Uint8 *bytes, int size) {
        static_cast<Microphone *>(self)->m_receiver(reinterpret_cast<std::int16_t *>(bytes), size / 2);
    };
    const std::lock_guard lock(deviceTableMutex);
    m_device = SDL_OpenAudioDevice(nullptr, SDL_TRUE, &format, nullptr, 0);
    if (m_device)
        SDL_PauseAudioDevice(m_device, 0);
}

Microphone::~Microphone()
{
    if (m_device) {
        const std::lock_guard lock(deviceTableMutex);
        SDL_CloseAudioDevice(m_device);
    }
    if (m_isSdlStarted) {
        const std::lock_guard lock(display::sdlMutex());
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
}
