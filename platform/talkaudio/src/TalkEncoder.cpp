/*
 * Wraps the media encoder for the talk codecs. create() checks the format and opens the encoder,
 * and encode() collects the packets that come out of it, each with its length in samples.
 */
#include "TalkEncoder.h"

namespace {

constexpr int aacBitRate = 64000;
constexpr int g726BitsPerSample = 4;

} // namespace

std::unique_ptr<TalkEncoder> TalkEncoder::create(int sampleRate, std::uint32_t codec)
{
    if (sampleRate < 8000 ||
        (codec != media::Aac && codec != media::G711A && codec != media::G711U && codec != media::G726))
        return nullptr;
    // G.726 at 8000 Hz gets 32000 bit/s. The G.711 variants pass 0, as their rate follows from the
    // sample rate.
    const int bitRate = codec == media::Aac ? aacBitRate : codec == media::G726 ? sampleRate * g726BitsPerSample : 0;
    auto encoder = media::AudioEncoder::open(codec, sampleRate, 1, bitRate);
    if (!encoder)
        return nullptr;
    return std::unique_ptr<TalkEncoder>(
        new TalkEncoder(std::move(encoder), media::makeAudioFormat(codec, sampleRate, 1)));
}

TalkEncoder::TalkEncoder(std::unique_ptr<media::AudioEncoder> encoder, const media::Format &format)
    : m_encoder(std::move(encoder)), m_format(format)
{
}

std::vector<TalkEncoder::Frame> TalkEncoder::encode(const std::int16_t *samples, int count)
{
    std::vector<Frame> frames;
    // The lambda runs once for each finished packet, so a call may return no frame or several.
    m_encoder->encode(samples, count, [&](const AVPacket &packet) {
        Frame &frame = frames.emplace_back(Frame{{}, m_encoder->frameLength()});
        // No audio configuration travels with talk audio, so each AAC frame describes itself.
        if (m_format.codec == media::Aac)
            frame.bytes = media::makeAdtsHeader(m_format, packet.size);
        // Appended, because an AAC frame already holds its header here.
        frame.bytes.insert(frame.bytes.end(), packet.data, packet.data + packet.size);
    });
    return frames;
}
