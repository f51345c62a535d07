/*
 * Works on each captured block in place: noise suppression first, then the boost, then the stream
 * that encodes it. The capture drives this by calling RecordBuffer through the lambda given to it
 * in the constructor. Beside that path, an audio output can be attached and detached at any time;
 * its presence switches the boost on. The output and the factor are atomics, because they are
 * changed while blocks are being processed.
 */
#include "CWJ3AudioRecorder.h"

#include <Onnery/Trace.h>

#include <algorithm>

namespace {

constexpr int noiseSuppression = -50; // dB

} // namespace

CWJ3AudioRecorder::CWJ3AudioRecorder(std::unique_ptr<CWJ3MediaInputStream> stream, const AudioInfo &info,
                                     uint32_t blockLength)
    : m_stream(std::move(stream))
    , m_capture(info.sampleRate, info.channels, blockLength,
                [this](int16_t *samples, size_t count) { RecordBuffer(samples, count); })
{
    // The capture already exists here but has only stored its settings and the callback. No block
    // can arrive before Init or Record opens the device, so the denoisers may still be added.
    WJ2Trace("CWJ3AudioRecorder::LoadCapture sample rate:%d, channel:%d, BitsPerSample:%d\r\n", int(info.sampleRate),
             int(info.channels), int(info.bitsPerSample));
    int result = 0;
    for (uint32_t channel = 0; channel < info.channels; ++channel)
        m_denoisers.push_back(
            std::make_unique<vosk::VoskSpeexDenoise>(&result, int(info.sampleRate), 0, noiseSuppression));
}

int CWJ3AudioRecorder::Stop()
{
    // The capture ends first, so the last blocks are still boosted; only then is the output left.
    const int result = m_capture.Stop();
    SetAudioOutput(nullptr);
    return result;
}

void CWJ3AudioRecorder::SetAudioOutput(void *output)
{
    auto *const next = static_cast<vosk::IVoskAudioRenderInterface *>(output);
    // The exchange hands each previous output to exactly one caller, so two threads that get here
    // together do not both unregister from the same one.
    if (auto *const previous = m_audioOutput.exchange(next))
        previous->RegisterPlayCallback(nullptr);
    if (next) {
        WJ2Trace("CWJ3AudioRecorder::LoadCapture RegisterPlayCallback\r\n");
        next->RegisterPlayCallback(this);
    }
}

void CWJ3AudioRecorder::SetBoost(float factor)
{
    WJ2Trace("CWJ3AudioRecorder::SetParam WJ2_CFG_RECORDER_AUDIO_BOOST_MULTIPLE m_fBoostMultiple = %f\r\n",
             double(factor));
    m_boost = factor;
}

int CWJ3AudioRecorder::OnAudioOutputRelease()
{
    WJ2Trace("CWJ3AudioRecorder::OnAudioOutputRelease m_pAudioOutputforCB!=MNull\r\n");
    // This calls RegisterPlayCallback(nullptr) on the output that is just being released, and
    // makes later blocks go without boost.
    SetAudioOutput(nullptr);
    return 0;
}

void CWJ3AudioRecorder::RecordBuffer(int16_t *samples, size_t count)
{
    suppressNoise(samples, count);
    if (m_audioOutput) {
        const float boost = m_boost;
        std::transform(samples, samples + count, samples, [boost](int16_t sample) {
            // Limits the product before the cast, as a float beyond the range of int16_t has no
            // defined conversion. A sample of 20000 with a boost of 2 gives 40000 and is stored as
            // 32767.
            return int16_t(std::clamp<float>(sample * boost, INT16_MIN, INT16_MAX));
        });
    }
    const int result = m_stream->RecordAudioFrame(samples, count);
    WJ2Trace("CWJ3AudioRecorder::RecordBuffer res=0x%x\r\n", unsigned(result));
}

void CWJ3AudioRecorder::suppressNoise(int16_t *samples, size_t count)
{
    // At least one denoiser is needed for this division; CWJ3Cathold::Create refuses sound with 0
    // channels. The length counts samples of one channel, but process takes bytes: 12 stereo
    // samples are 6 for each channel, or 12 bytes.
    const size_t channels = m_denoisers.size(), length = count / channels;
    const auto process = [this, size = unsigned(length * sizeof *samples)](size_t channel, int16_t *data) {
        m_denoisers[channel]->process(data, size, nullptr, nullptr);
    };
    if (channels == 1) {
        process(0, samples);
        return;
    }
    // Channels are interleaved, while each denoiser needs its own channel in one piece. In stereo,
    // channel 1 is gathered from samples 1, 3, 5 and so on, processed, and written back to the
    // same places.
    m_channel.resize(length);
    for (size_t channel = 0; channel < channels; ++channel) {
        for (size_t i = 0; i < length; ++i)
            m_channel[i] = samples[i * channels + channel];
        process(channel, m_channel.data());
        for (size_t i = 0; i < length; ++i)
            samples[i * channels + channel] = m_channel[i];
    }
}
