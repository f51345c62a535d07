#pragma once

#include <Jorvale/Export.h>

#include <cstdint>
#include <vector>

struct SpeexPreprocessState_;

namespace vosk {

// Suppresses noise in 16-bit PCM, in frames of 20 ms. Sizes are bytes.
class JORVALE_API VoskDenoise
{
public:
    virtual ~VoskDenoise() = default;

    virtual void setFadeInLength(int frames) = 0;
    // With `output`, samples that do not fill a frame wait for the next call, and the output stays valid until then.
    // Without it, the whole frames of `input` are processed in place.
    virtual int process(std::int16_t *input, unsigned inputSize, std::int16_t **output, int *outputSize) = 0;
    // Hands out the waiting samples, unprocessed.
    virtual int takeRest(std::uint8_t **output, int *outputSize) = 0;
    // In samples.
    virtual int frameSize() const { return m_frameSize; }

protected:
    explicit VoskDenoise(int frameSize) : m_frameSize(frameSize) {}

    const int m_frameSize;
};

class JORVALE_API VoskSpeexDenoise final : public VoskDenoise
{
public:
    // `result` becomes 0, or -1 when the preprocessor cannot be created. `suppression` is in dB.
    VoskSpeexDenoise(int *result, int sampleRate, int fadeInLength, int suppression = -40);
    VoskSpeexDenoise(const VoskSpeexDenoise &) = delete;
    ~VoskSpeexDenoise() override;

    void setFadeInLength(int frames) override;
    int process(std::int16_t *input, unsigned inputSize, std::int16_t **output, int *outputSize) override;
    int takeRest(std::uint8_t **output, int *outputSize) override;

private:
    void fadeIn(std::int16_t *frame) const;

    SpeexPreprocessState_ *m_state = nullptr;
    int m_fadeInLength;
    int m_frameCount = 0;
    std::vector<std::uint8_t> m_pending;
    std::size_t m_readPosition = 0;
};

} // namespace vosk
