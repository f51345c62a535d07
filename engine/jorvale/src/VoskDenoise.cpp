/*
 * Suppresses noise in 16-bit audio with the Speex preprocessor, in frames of 20 ms. Bytes that do
 * not fill a frame wait in m_pending for the next call, and m_readPosition marks where they begin.
 * A pointer handed out by process or takeRest lies in that buffer, so it holds only until process
 * is called again.
 */
#include <Jorvale/VoskDenoise.h>

#include <speex/speex_preprocess.h>

#include <algorithm>
#include <cmath>

namespace vosk {

VoskSpeexDenoise::VoskSpeexDenoise(int *result, int sampleRate, int fadeInLength, int suppression)
    : VoskDenoise(sampleRate * 20 / 1000), m_fadeInLength(fadeInLength)
{
    if (m_frameSize > 0)
        m_state = speex_preprocess_state_init(m_frameSize, sampleRate);
    *result = m_state ? 0 : -1;
    if (!m_state)
        return;
    int on = 1;
    speex_preprocess_ctl(m_state, SPEEX_PREPROCESS_SET_DENOISE, &on);
    speex_preprocess_ctl(m_state, SPEEX_PREPROCESS_SET_NOISE_SUPPRESS, &suppression);
    speex_preprocess_ctl(m_state, SPEEX_PREPROCESS_SET_DEREVERB, &on);
}

VoskSpeexDenoise::~VoskSpeexDenoise()
{
    if (m_state)
        speex_preprocess_state_destroy(m_state);
}

void VoskSpeexDenoise::setFadeInLength(int frames)
{
    m_fadeInLength = frames;
    m_frameCount = 0;
}

// With `output`, the input is queued and the result lies in the buffer; without it, the samples
// are changed in place and a tail shorter than a frame stays as it was. Sizes count bytes: at 8000
// Hz a frame has 320, so 1000 bytes give 960 and keep 40.
int VoskSpeexDenoise::process(std::int16_t *input, unsigned inputSize, std::int16_t **output, int *outputSize)
{
    if (!m_state)
        return -1;
    std::int16_t *samples = input;
    std::size_t size = inputSize;
    if (output) {
        const auto *bytes = reinterpret_cast<const std::uint8_t *>(input);
        m_pending.erase(m_pending.begin(), m_pending.begin() + m_readPosition);
        m_pending.insert(m_pending.end(), bytes, bytes + inputSize);
        *output = samples = reinterpret_cast<std::int16_t *>(m_pending.data());
        size = m_pending.size();
    }
    if (m_frameCount <= m_fadeInLength)
        ++m_frameCount;

    const std::size_t frameBytes = m_frameSize * sizeof(std::int16_t);
    std::size_t done = 0;
    for (; size - done >= frameBytes; done += frameBytes, samples += m_frameSize) {
        speex_preprocess_run(m_state, samples);
        if (m_frameCount <= m_fadeInLength)
            fadeIn(samples);
    }
    if (output)
        m_readPosition = done;
    if (outputSize)
        *outputSize = int(done);
    return 0;
}

// With a fade of 10 and a count of 5, a frame begins at a gain of 0.5^4 = 0.0625. The gain passes
// 1 at the last count, hence the clamp.
void VoskSpeexDenoise::fadeIn(std::int16_t *frame) const
{
    for (int i = 0; i < m_frameSize; ++i) {
        const double gain = std::pow((i + double(m_frameSize) * m_frameCount) / m_frameSize / m_fadeInLength, 4);
        frame[i] = std::int16_t(std::clamp<double>(frame[i] * gain, INT16_MIN, INT16_MAX));
    }
}

int VoskSpeexDenoise::takeRest(std::uint8_t **output, int *outputSize)
{
    *output = m_pending.data() + m_readPosition;
    *outputSize = int(m_pending.size() - m_readPosition);
    m_readPosition = m_pending.size();
    return 0;
}

} // namespace vosk
