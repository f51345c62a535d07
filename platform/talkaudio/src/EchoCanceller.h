#pragma once

#include <Hesketh/Hesketh.h>

#include <speex/speex_echo.h>
#include <speex/speex_resampler.h>

#include <memory>

// Removes from the microphone's signal what it picks up of an audio output. Used on the capture thread only.
class EchoCanceller
{
public:
    EchoCanceller(KESH::AudioOutput &output, int sampleRate, int blockSize);

    // Changes a block of `blockSize` samples in place.
    void process(std::int16_t *samples, int count);

private:
    void collectPlayed();

    KESH::AudioOutput &m_output;
    const int m_sampleRate;
    const int m_blockSize;
    const std::unique_ptr<SpeexEchoState, void (*)(SpeexEchoState *)> m_filter;
    const std::unique_ptr<SpeexResamplerState, void (*)(SpeexResamplerState *)> m_resampler;
    std::vector<std::int16_t> m_played; // at the microphone's rate, not yet matched with a block
};
