/*
 * Decodes each block to PCM, removes its noise and encodes the result as AAC. Blocks and AAC
 * frames differ in length, so a block may complete none, one or several frames; the running sample
 * count shows how far back each of them begins.
 */
#include "G711Transcoder.h"

namespace {

constexpr int bitRate = 32000;
constexpr size_t minBlockSize = 10;

} // namespace

std::unique_ptr<G711Transcoder> G711Transcoder::create(uint32_t codec, int sampleRate, int channels)
{
    const media::Format format = media::makeAudioFormat(codec, sampleRate, channels);
    auto decoder = media::AudioDecoder::open(format, sampleRate, channels);
    auto encoder = media::AudioEncoder::open(media::Aac, sampleRate, channels, bitRate);
    if (!decoder || !encoder)
        return nullptr;
    return std::unique_ptr<G711Transcoder>(new G711Transcoder(std::move(decoder), std::move(encoder)));
}

G711Transcoder::G711Transcoder(std::unique_ptr<media::AudioDecoder> decoder,
                               std::unique_ptr<media::AudioEncoder> encoder)
    : m_decoder(std::move(decoder)), m_encoder(std::move(encoder))
{
    int result = 0;
    m_denoiser = std::make_unique<vosk::VoskSpeexDenoise>(&result, m_encoder->context().sample_rate, 0);
}

std::vector<G711Transcoder::Frame> G711Transcoder::transcode(const uint8_t *data, size_t size)
{
    std::vector<int16_t> pcm;
    if (size < minBlockSize || !m_decoder->decode(data, size, pcm))
        return {};
    // The denoiser may point these at its own output, so the encoder takes them and not pcm.
    int16_t *samples = pcm.data();
    int byteCount = int(pcm.size() * sizeof(int16_t));
    m_denoiser->process(pcm.data(), unsigned(byteCount), &samples, &byteCount);

    const AVCodecContext &encoder = m_encoder->context();
    std::vector<Frame> frames;
    m_encoder->encode(samples, size_t(byteCount) / sizeof(int16_t), [&](const AVPacket &packet) {
        // The denoiser hands out each frame one frame late.
        const int64_t firstSample = packet.pts - m_denoiser->frameSize();
        // With 960 samples before this block, a pts of 0, a denoiser frame of 160 and 8000 Hz:
        // (960 + 160) * 1000 / 8000 = 140 ms.
        frames.push_back(
            {{packet.data, packet.data + packet.size}, (m_sampleCount - firstSample) * 1000 / encoder.sample_rate});
    });
    // Added after encoding, because delays count from the start of the block.
    m_sampleCount += int64_t(pcm.size()) / encoder.ch_layout.nb_channels;
    return frames;
}
