/*
 * Offers media::AudioEncoder through the interface of the older engine. Setting the format opens
 * the codec; until then, encoding and reading parameters give NotReady. Each encoded frame is
 * gathered in a buffer of the object and copied to the caller only if it fits. Objects come from
 * CreateSulvaneInstance and end in ReleaseSulvaneInstance.
 */
#include <PlatformMedia/AudioEncoder.h>
#include <Sulvane/AudioEncoder.h>

#include <algorithm>

namespace {

enum Result { Success = 0, Failed = 1, BadArgument = 2, Unsupported = 4, NotReady = 8 };

constexpr uint32_t codecs[] = {media::Aac, media::Pcm, media::G711A, media::G711U, media::G726, media::Opus};
// In milliseconds. It also limits the sample rate, to 2147483, so that rate times timespan fits
// into an int.
constexpr uint32_t longestTimespan = 1000;
constexpr int bitRate = 32000; // of each channel, for codecs that have the choice

class Encoder final : public ISulvaneEncoder
{
public:
    explicit Encoder(uint32_t codec) : m_codec(codec) {}

    int EncodeFrame(const int16_t *input, uint32_t inputSize, uint8_t *output, uint32_t capacity,
                    uint32_t *outputSize) override;
    int SetParam(uint32_t id, const void *value) override;
    int GetParam(uint32_t id, void *value) override;

private:
    // Opens a codec for the format and takes it over only on success, so a refused format leaves
    // the former encoder at work.
    int open(const SulvaneAudioInfo &info, uint32_t timespan);
    // Needs an open encoder. 320 samples of one channel are 640 bytes.
    uint32_t frameSize() const { return uint32_t(m_encoder->frameLength()) * m_info.channels * sizeof(int16_t); }

    const uint32_t m_codec;
    SulvaneAudioInfo m_info{};
    uint32_t m_timespan = 40;
    std::unique_ptr<media::AudioEncoder> m_encoder;
    media::Format m_format;
    media::Bytes m_encoded;
};

int Encoder::open(const SulvaneAudioInfo &info, uint32_t timespan)
{
    if (info.sampleRate > INT32_MAX / longestTimespan || info.channels > INT16_MAX || timespan > longestTimespan)
        return BadArgument;
    const int rate = int(info.sampleRate), channels = int(info.channels);
    const bool hasBitRate = m_codec == media::Aac || m_codec == media::Opus;
    // The last argument is the timespan in samples: 8000 * 40 / 1000 = 320.
    auto encoder = media::AudioEncoder::open(m_codec, rate, channels, hasBitRate ? bitRate * channels : 0,
                                             rate * int(timespan) / 1000);
    if (!encoder)
        return Unsupported;
    m_encoder = std::move(encoder);
    m_format = media::makeAudioFormat(m_codec, rate, channels);
    // The caller's bitsPerSample is not looked at; reading the format back gives 16.
    m_info = {info.channels, 16, info.sampleRate};
    return Success;
}

int Encoder::EncodeFrame(const int16_t *input, uint32_t inputSize, uint8_t *output, uint32_t capacity,
                         uint32_t *outputSize)
{
    if (!input || !output || !outputSize)
        return BadArgument;
    if (!m_encoder)
        return NotReady;
    m_encoded.clear();
    // The length is passed in 16-bit values, not bytes: 640 bytes are 320 values. If the codec
    // yields no packet, the buffer stays empty and the reported size is 0.
    const bool isIntact = m_encoder->encode(input, inputSize / sizeof *input, [this](const AVPacket &packet) {
        if (m_codec == media::Aac)
            m_encoded = media::makeAdtsHeader(m_format, size_t(packet.size));
        m_encoded.insert(m_encoded.end(), packet.data, packet.data + packet.size);
    });
    *outputSize = uint32_t(m_encoded.size());
    // The size has been reported already, so a caller with too little room learns how much the
    // frame needed.
    if (m_encoded.size() <= capacity)
        std::copy(m_encoded.begin(), m_encoded.end(), output);
    return isIntact ? Success : Failed;
}

int Encoder::SetParam(uint32_t id, const void *value)
{
    if (!value)
        return BadArgument;
    switch (id) {
    case SULVANE_AUDIO_INFO:
        // Uses the timespan set before, or the 40 ms of the start.
        return open(*static_cast<const SulvaneAudioInfo *>(value), m_timespan);
    case SULVANE_FRAME_TIMESPAN: {
        const uint32_t timespan = *static_cast<const uint32_t *>(value);
        // An open codec is opened anew at once, with the same format. Before that, the value is
        // only stored, and its range is checked when the format comes.
        const int result = m_encoder ? open(m_info, timespan) : Success;
        if (result == Success)
            m_timespan = timespan;
        return result;
    }
    default:
        return Unsupported;
    }
}

int Encoder::GetParam(uint32_t id, void *value)
{
    if (!value)
        return BadArgument;
    // Also protects frameSize(), which reads from the encoder.
    if (!m_encoder)
        return NotReady;
    switch (id) {
    case SULVANE_AUDIO_INFO:
        *static_cast<SulvaneAudioInfo *>(value) = m_info;
        return Success;
    // No codec makes a frame larger than its PCM.
    case SULVANE_MIN_INPUT_SIZE:
    case SULVANE_MIN_OUTPUT_SIZE:
        *static_cast<uint32_t *>(value) = frameSize();
        return Success;
    default:
        return Unsupported;
    }
}

} // namespace

int CreateSulvaneInstance(uint32_t codec, ISulvaneEncoder **encoder)
{
    if (!encoder)
        return BadArgument;
    // For an unknown code, the caller's pointer becomes null rather than staying as it was.
    const bool isKnown = std::find(std::begin(codecs), std::end(codecs), codec) != std::end(codecs);
    *encoder = isKnown ? new Encoder(codec) : nullptr;
    return isKnown ? Success : Unsupported;
}

int ReleaseSulvaneInstance(uint32_t, ISulvaneEncoder *encoder)
{
    delete encoder;
    return encoder ? Success : BadArgument;
}
