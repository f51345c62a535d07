#include <PlatformMedia/SdlAudioDevice.h>

#include <SDL.h>

#include <mutex>
#include <string_view>

namespace media {
namespace {

std::unique_lock<std::mutex> lockSdl()
{
    // SDL keeps an error buffer for every thread that calls it, and frees only those of its own threads.
    thread_local const struct ThreadCleanup
    {
        ~ThreadCleanup() { SDL_TLSCleanup(); }
    } cleanup;
    static std::mutex mutex;
    return std::unique_lock(mutex);
}

// Without a microphone, PulseAudio records what the loudspeaker plays, also in a stream that began with a microphone.
// SDL's list leaves that out.
bool lacksMicrophone()
{
    return std::string_view(SDL_GetCurrentAudioDriver()) == "pulseaudio" &&
           SDL_GetNumAudioDevices(SdlAudioDevice::Capture) == 0;
}

} // namespace

std::string SdlAudioDevice::open(Direction direction, const SDL_AudioSpec &format)
{
    close();
    const auto lock = lockSdl();
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return std::string("SDL_InitSubSystem: ") + SDL_GetError();
    const bool isMissing = direction == Capture && lacksMicrophone();
    m_id = isMissing ? 0 : SDL_OpenAudioDevice(nullptr, direction, &format, nullptr, 0);
    if (m_id == 0) {
        const std::string error = isMissing ? "no microphone" : std::string("SDL_OpenAudioDevice: ") + SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return error;
    }
    SDL_PauseAudioDevice(m_id, 0);
    return {};
}

void SdlAudioDevice::close()
{
    if (m_id == 0)
        return;
    const auto lock = lockSdl();
    SDL_CloseAudioDevice(m_id);
    m_id = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool SdlAudioDevice::hasMicrophone() const
{
    return SDL_GetAudioDeviceStatus(m_id) != SDL_AUDIO_STOPPED && !lacksMicrophone();
}

} // namespace media
