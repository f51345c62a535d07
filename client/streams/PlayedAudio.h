#pragma once

#include <Drosk/AudioRenderInterface.h>
#include <Hesketh/Hesketh.h>

#include <memory>
#include <mutex>

// Collects what a player's audio output plays, for the echo cancellation of talk. It may outlive the output, and then
// yields nothing. Thread-safe.
class PlayedAudio final : public KESH::AudioOutput, private vosk::IAudioPlayCallback
{
public:
    // `handle` is that of COssory::GetAudioOutputHandle. Null for a null handle, a format that is not 16-bit, or an
    // output that the player has just released.
    static std::shared_ptr<PlayedAudio> of(void *handle);

    int sampleRate() const override { return static_cast<int>(m_format.dwSamplingRate); }
    std::vector<std::int16_t> takePlayed() override;

private:
    PlayedAudio(void *handle, const vosk::_tag_audio_info &format) : m_handle(handle), m_format(format) {}

    int OnAudioPlayed(const std::uint8_t *data, int length) override;
    int OnAudioOutputRelease() override;

    void *const m_handle;
    const vosk::_tag_audio_info m_format;
    std::mutex m_mutex; // guards m_samples
    std::vector<std::int16_t> m_samples;
};
