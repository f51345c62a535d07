/*
 * Collects the samples that an audio output plays, so that another thread can fetch them. Each
 * output has one listener, which of() registers or finds again, and the registry shares it with
 * the callers. The output's callbacks add samples until its release takes the listener out of the
 * registry; callers may keep theirs after that.
 */
#include "streams/PlayedAudio.h"

#include <Ardley/Options.h>

#include <cstring>
#include <map>
#include <utility>

namespace {

// An output cannot be asked whether it still exists, so its listener is never unregistered: it is kept here until the
// output announces its end.
struct Registry
{
    std::mutex mutex; // guards `listeners`
    std::map<void *, std::shared_ptr<PlayedAudio>> listeners;
};

Registry &registry()
{
    static auto *const instance = new Registry;
    return *instance;
}

} // namespace

std::shared_ptr<PlayedAudio> PlayedAudio::of(void *handle)
{
    auto *const output = static_cast<vosk::IVoskAudioRenderInterface *>(handle);
    vosk::_tag_audio_info format;
    if (output)
        output->GetConfig(vosk::Vosk_OPT_MEIDACODEC_AUDIOINFO, &format);
    if (format.dwBitsPerSample != 16 || format.dwChannel == 0)
        return nullptr;

    const std::lock_guard lock(registry().mutex);
    // Creates an empty entry for a new handle. An entry that stays empty after a failed
    // registration makes the next call try again.
    std::shared_ptr<PlayedAudio> &listener = registry().listeners[handle];
    if (!listener) {
        // The constructor is private, so make_shared can't be used.
        listener.reset(new PlayedAudio(handle, format));
        if (output->RegisterPlayCallback(listener.get()) != vosk::VERR_NONE)
            listener.reset();
    }
    return listener;
}

std::vector<std::int16_t> PlayedAudio::takePlayed()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_samples, {});
}

int PlayedAudio::OnAudioPlayed(const std::uint8_t *data, int length)
{
    const std::lock_guard lock(m_mutex);
    // At 48000 Hz, more than 48000 samples, a second of sound, are thrown away before new ones are
    // added.
    if (m_samples.size() > m_format.dwSamplingRate)
        m_samples.clear(); // nobody is talking
    const int frameSize = static_cast<int>(m_format.dwChannel * sizeof(std::int16_t));
    // Takes the first channel only. In stereo a frame has 4 bytes, so 10 bytes give the samples at
    // 0 and 4, and the incomplete rest is ignored.
    for (int offset = 0; offset + frameSize <= length; offset += frameSize)
        std::memcpy(&m_samples.emplace_back(), data + offset, sizeof(std::int16_t));
    return 0;
}

int PlayedAudio::OnAudioOutputRelease()
{
    const std::lock_guard lock(registry().mutex);
    // The extracted node keeps this object alive until the method ends, even if the registry was
    // its last owner.
    const auto self = registry().listeners.extract(m_handle);
    return 0;
}
