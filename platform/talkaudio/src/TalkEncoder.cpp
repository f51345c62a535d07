#include "TalkEncoder.h"

#include <algorithm>

namespace {

constexpr int aacBitRate = 64000;
constexpr int g726BitsPerSample = 4;
constexpr int g711FramesPerSecond = 25;
constexpr int adtsHeaderSize = 7;
constexpr int adtsRates[] = {96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000, 7350};

} // namespace

std::unique_ptr<TalkEncoder> TalkEncoder::create(int sampleRate, std::uint32_t codec)
{
    const AVCodecID id = media::toCodecId(codec);
    const bool isAac = id == AV_CODEC_ID_AAC, isG726 = id == AV_CODEC_ID_ADPCM_G726;
    const bool isG711 = id == AV_CODEC_ID_PCM_ALAW || id == AV_CODEC_ID_PCM_MULAW;
    const AVCodec *encoder = isAac || isG726 || isG711 ? avcodec_find_encoder(id) : nullptr;
    auto context = encoder && sampleRate >= 8000 ? media::makeContext(encoder) : nullptr;
    if (!context)
        return nullptr;

    context->sample_rate = sampleRate;
    context->sample_fmt = isAac ? AV_SAMPLE_FMT_FLTP : AV_SAMPLE_FMT_S16;
    av_channel_layout_default(&context->ch_layout, 1);
    if (isAac)
        context->bit_rate = aacBitRate;
    if (isG726) {
        context->bit_rate = sampleRate * g726BitsPerSample;
        context->strict_std_compliance = FF_COMPLIANCE_UNOFFICIAL; // the standard knows only 8 kHz
    }
    if (avcodec_open2(context.get(), encoder, nullptr) < 0)
        return nullptr;
    return std::unique_ptr<TalkEncoder>(new TalkEncoder(std::move(context)));
}

TalkEncoder::TalkEncoder(media::Owned<AVCodecContext> context)
    : m_context(std::move(context))
    , m_frameSize(m_context->frame_size > 0 ? m_context->frame_size : m_context->sample_rate / g711FramesPerSecond)
{
}

std::vector<TalkEncoder::Frame> TalkEncoder::encode(const std::int16_t *samples, int count)
{
    m_pending.insert(m_pending.end(), samples, samples + count);
    std::vector<Frame> frames;
    const media::Owned<AVPacket> packet(av_packet_alloc());
    while (packet && static_cast<int>(m_pending.size()) >= m_frameSize) {
        sendFrame();
        m_pending.erase(m_pending.begin(), m_pending.begin() + m_frameSize);
        while (avcodec_receive_packet(m_context.get(), packet.get()) == 0) {
            Frame &frame = frames.emplace_back(Frame{frameHeader(packet->size), m_frameSize});
            frame.bytes.insert(frame.bytes.end(), packet->data, packet->data + packet->size);
        }
    }
    return frames;
}

void TalkEncoder::sendFrame()
{
    const media::Owned<AVFrame> frame(av_frame_alloc());
    if (!frame)
        return;
    frame->format = m_context->sample_fmt;
    frame->nb_samples = m_frameSize;
    av_channel_layout_default(&frame->ch_layout, 1);
    if (av_frame_get_buffer(frame.get(), 0) < 0)
        return;
    if (frame->format == AV_SAMPLE_FMT_S16) {
        std::copy_n(m_pending.begin(), m_frameSize, reinterpret_cast<std::int16_t *>(frame->data[0]));
    } else {
        std::transform(m_pending.begin(), m_pending.begin() + m_frameSize, reinterpret_cast<float *>(frame->data[0]),
                       [](std::int16_t sample) { return sample / 32768.0f; });
    }
    avcodec_send_frame(m_context.get(), frame.get());
}

// No audio configuration travels with talk audio, so each AAC frame describes itself: ADTS, low complexity, mono.
std::vector<unsigned char> TalkEncoder::frameHeader(int payloadSize) const
{
    if (m_context->codec_id != AV_CODEC_ID_AAC)
        return {};
    const auto rate = std::find(std::begin(adtsRates), std::end(adtsRates), m_context->sample_rate) - adtsRates;
    const int size = adtsHeaderSize + payloadSize;
    const auto byte = [](auto value) { return static_cast<unsigned char>(value); };
    return {0xFF, 0xF1, byte(0x40 | rate << 2), byte(0x40 | size >> 11), byte(size >> 3), byte(size << 5 | 0x1F), 0xFC};
}
