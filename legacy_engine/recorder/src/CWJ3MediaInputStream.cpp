/*
 * Turns blocks of any length into encoded frames of the size that the encoder asks for. Create
 * sets the encoder up and learns that size; RecordAudioFrame then collects samples, and for each
 * full frame encodeFrame measures, encodes and calls back. What does not fill a frame waits in
 * m_pending for the next block. The callback runs on the thread that delivers the sound, before
 * RecordAudioFrame returns.
 */
#include "CWJ3MediaInputStream.h"

#include "Results.h"

#include <Onnery/Trace.h>

#include <algorithm>
#include <cmath>

namespace {

uint32_t CalcuAudioDbValue(const int16_t *samples, size_t count)
{
    int64_t energy = 0;
    for (size_t i = 0; i < count; ++i)
        energy += int64_t(samples[i]) * samples[i];
    const int rootMeanSquare = energy > 0 ? int(std::sqrt(float(energy) / float(count))) : 0;
    if (rootMeanSquare < 1)
        return 0;
    // Truncates the decibels and shifts them by 96. At full scale, 32767 / 65536 gives -6.02, cut
    // to -6, so the level is 90; a root mean square of 1 gives -96.3, cut to -96, and so 0.
    return uint32_t(std::clamp(int(20 * std::log10(rootMeanSquare / 65536.0)) + 96, 0, 96));
}

} // namespace

int CWJ3MediaInputStream::Create(const AudioInfo &info, uint32_t timespan)
{
    const int result = LoadEncoder(info, timespan);
    // A frame size of 0 is refused too, since the loop in RecordAudioFrame would never advance
    // with it.
    if (result == Success && m_frameSize > 0)
        return Success;
    WJ2Trace("CWJ3MediaInputStream::LoadEncoder Failed res = %d, type %d ", result, int(info.codec));
    return NoEncoder;
}

int CWJ3MediaInputStream::LoadEncoder(const AudioInfo &info, uint32_t timespan)
{
    ISulvaneEncoder *encoder = nullptr;
    if (const int result = CreateSulvaneInstance(info.codec, &encoder))
        return result;
    // Owned from here on, so the encoder is released even if one of the following steps fails.
    m_encoder = {encoder, [](ISulvaneEncoder *created) { ReleaseSulvaneInstance(0, created); }};

    const SulvaneAudioInfo format{info.channels, info.bitsPerSample, info.sampleRate};
    uint32_t encodedSize = 0;
    // The sizes are asked for only after format and time span are set. The first failure skips the
    // remaining steps and is what gets returned.
    int result = encoder->SetParam(SULVANE_AUDIO_INFO, &format);
    if (result == Success)
        result = encoder->SetParam(SULVANE_FRAME_TIMESPAN, &timespan);
    if (result == Success)
        result = encoder->GetParam(SULVANE_MIN_INPUT_SIZE, &m_frameSize);
    if (result == Success)
        result = encoder->GetParam(SULVANE_MIN_OUTPUT_SIZE, &encodedSize);
    m_encoded.resize(encodedSize);
    // Bytes of a frame over bytes in a second, in ms: 4096 bytes of 44100 Hz stereo are 4096000 /
    // 176400, about 23.22.
    m_frameDuration = m_frameSize * 1000.0 / (double(info.sampleRate) * info.channels * sizeof(int16_t));
    return result;
}

int CWJ3MediaInputStream::RecordAudioFrame(const int16_t *samples, size_t count)
{
    m_pending.insert(m_pending.end(), samples, samples + count);
    const size_t frameLength = m_frameSize / sizeof *samples;
    size_t done = 0;
    // With frames of 1024 samples, 2500 pending ones give two frames and leave 452. The used ones
    // are erased once after the loop, not frame by frame.
    for (; m_pending.size() - done >= frameLength; done += frameLength) {
        if (const int result = encodeFrame(&m_pending[done])) {
            m_pending.clear();
            return result;
        }
    }
    m_pending.erase(m_pending.begin(), m_pending.begin() + ptrdiff_t(done));
    return Success;
}

int CWJ3MediaInputStream::encodeFrame(const int16_t *samples)
{
    // Measured before encoding, so the callback already reads the level of its own frame, and a
    // failed frame still counts.
    m_level = CalcuAudioDbValue(samples, m_frameSize / sizeof *samples);
    uint32_t size = 0;
    if (const int result =
            m_encoder->EncodeFrame(samples, m_frameSize, m_encoded.data(), uint32_t(m_encoded.size()), &size)) {
        WJ2Trace("encode error, code = %d\r\n", result);
        return result;
    }
    if (size > m_encoded.size())
        return FrameTooLarge;
    // An encoder may take a frame and return no bytes; then there is no callback, and nextDuration
    // does not move on.
    if (m_callback && size > 0) {
        EncodedFrameInfo frame{{}, nextDuration(), 0, size, m_encoded.data()};
        m_callback(&frame, m_user);
    }
    return Success;
}

uint32_t CWJ3MediaInputStream::nextDuration()
{
    // Fractions added up in binary can end just below 1, as ten times 0.1 does. The tolerance
    // still counts that as a whole millisecond.
    constexpr double wholeMillisecond = 1 - 1e-9;
    const auto duration = uint32_t(m_frameDuration);
    if (m_carriedDuration >= wholeMillisecond) {
        m_carriedDuration -= 1;
        return duration + 1;
    }
    m_carriedDuration += m_frameDuration - duration;
    return duration;
}
