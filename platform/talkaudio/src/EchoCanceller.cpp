/*
 * Subtracts the loudspeaker's sound from each captured block. Each call first fetches what was
 * played, converts it to the microphone's rate and queues it in m_played. The filter then gets one
 * captured block with the oldest queued block, which leaves the queue.
 */
#include "EchoCanceller.h"

namespace {

// Covers the buffers of both devices and the reverberation of a room.
constexpr int longestEchoMs = 400;

} // namespace

EchoCanceller::EchoCanceller(KESH::AudioOutput &output, int sampleRate, int blockSize)
    : m_output(output)
    , m_sampleRate(sampleRate)
    , m_blockSize(blockSize)
    , m_filter(speex_echo_state_init(blockSize, sampleRate * longestEchoMs / 1000), speex_echo_state_destroy)
    , m_resampler(speex_resampler_init(1, output.sampleRate(), sampleRate, SPEEX_RESAMPLER_QUALITY_VOIP, nullptr),
                  speex_resampler_destroy)
{
    speex_echo_ctl(m_filter.get(), SPEEX_ECHO_SET_SAMPLING_RATE, &sampleRate);
    output.takePlayed(); // from before the talk
}

void EchoCanceller::process(std::int16_t *samples, int count)
{
    // A block of another size would overrun or starve the filter, so it passes unchanged, as it
    // does when the resampler could not be created.
    if (count != m_blockSize || !m_resampler)
        return;
    collectPlayed();
    // Pads with silence when less than a block was played.
    m_played.resize(std::max<std::size_t>(m_played.size(), count));
    const std::vector<std::int16_t> heard(samples, samples + count);
    speex_echo_cancellation(m_filter.get(), heard.data(), m_played.data(), samples);
    m_played.erase(m_played.begin(), m_played.begin() + count);
}

void EchoCanceller::collectPlayed()
{
    const std::vector<std::int16_t> played = m_output.takePlayed();
    auto inCount = static_cast<spx_uint32_t>(played.size());
    // Room for the converted samples with two spare: 256 samples from 8000 to 16000 Hz reserve
    // 514.
    auto outCount = static_cast<spx_uint32_t>(played.size() * m_sampleRate / m_output.sampleRate() + 2);
    const std::size_t before = m_played.size();
    m_played.resize(before + outCount);
    if (played.empty())
        outCount = 0;
    else
        speex_resampler_process_int(m_resampler.get(), 0, played.data(), &inCount, &m_played[before], &outCount);
    // The resampler has set outCount to what it wrote, so the unused room goes.
    m_played.resize(before + outCount);

    // After a stall of the microphone the backlog would arrive later than its own echo.
    if (m_played.size() > static_cast<std::size_t>(m_sampleRate * longestEchoMs / 1000))
        m_played.erase(m_played.begin(), m_played.end() - m_blockSize);
}
