/*
 * Runs a talk from start to stop. start() prepares the encoder and the echo canceller before it
 * opens the microphone, whose thread then drives onCaptured() with each block.
 */
#include "TalkCapture.h"

#include <cmath>

namespace {

long decibels(const std::int16_t *samples, int count)
{
    // Ten times the logarithm of the mean square: a constant 32767 gives 90.3, so 90. A mean
    // square of 1 or less counts as 0, which also keeps zero out of the logarithm.
    double energy = 0;
    for (int i = 0; i < count; ++i)
        energy += double(samples[i]) * samples[i];
    return energy > count ? std::lround(10 * std::log10(energy / count)) : 0;
}

} // namespace

bool TalkCapture::start(KESH::AudioOutput *output)
{
    const std::lock_guard lock(m_captureMutex);
    // A running capture keeps its first output; the new one is ignored.
    if (m_microphone)
        return true;
    m_encoder = TalkEncoder::create(m_sampleRate, m_codec);
    if (!m_encoder)
        return false;
    const int blockSize = m_sampleRate > 16000 ? 1024 : 256;
    m_echoCanceller.reset();
    if (output && output->sampleRate() > 0)
        m_echoCanceller.emplace(*output, m_sampleRate, blockSize);

    m_microphone.emplace(m_sampleRate, blockSize,
                         [this](std::int16_t *samples, int count) { onCaptured(samples, count); });
    if (!m_microphone->isRecording())
        m_microphone.reset();
    return m_microphone.has_value();
}

bool TalkCapture::isUnplugged()
{
    const std::lock_guard lock(m_captureMutex);
    return m_microphone && !m_microphone->isRecording();
}

void TalkCapture::stop()
{
    const std::lock_guard lock(m_captureMutex);
    m_microphone.reset();
    // Reset after the microphone has gone, or a last block could set it again.
    m_level = 0;
}

void TalkCapture::setCallback(KESH::AudioRecordCallback callback, void *user)
{
    const std::lock_guard lock(m_callbackMutex);
    m_callback = callback;
    m_user = user;
}

void TalkCapture::onCaptured(std::int16_t *samples, int count)
{
    if (m_echoCanceller)
        m_echoCanceller->process(samples, count);
    m_level = decibels(samples, count);

    // Durations are differences of rounded times, so rounding errors don't add up: 1024-sample
    // frames at 48000 Hz start at 0, 21, 42 and 64 ms.
    const auto encodedTime = [this] { return static_cast<unsigned>(m_encodedSamples * 1000 / m_sampleRate); };
    for (TalkEncoder::Frame &frame : m_encoder->encode(samples, count)) {
        const unsigned start = encodedTime();
        m_encodedSamples += frame.sampleCount;
        const std::lock_guard lock(m_callbackMutex);
        if (m_callback)
            m_callback(frame.bytes.data(), static_cast<int>(frame.bytes.size()), start, encodedTime() - start, 0,
                       m_user);
    }
}
