/*
 * Encodes interleaved 16-bit samples into packets with FFmpeg. Input of any length collects in a
 * buffer, from which whole frames are cut, converted to the encoder's sample format and sent; the
 * packets that become ready go to the caller's writer at once. Finishing sends the shorter rest
 * and drains the encoder, so it has to come last.
 */
#include <PlatformMedia/AudioEncoder.h>

#include <algorithm>

namespace media {
namespace {

// For codecs without a frame size of their own: at 8000 Hz this gives 320 samples, or 40 ms, per
// packet.
constexpr int unframedPacketsPerSecond = 25;

const AVCodec *findEncoder(AVCodecID id)
{
    const char *const preferred = id == AV_CODEC_ID_AAC ? "libfdk_aac" : id == AV_CODEC_ID_OPUS ? "libopus" : nullptr;
    const AVCodec *codec = preferred ? avcodec_find_encoder_by_name(preferred) : nullptr;
    if (!codec)
        codec = avcodec_find_encoder(id);
    // An encoder that lists no sample formats is refused, since opening takes the first one of the
    // list.
    return codec && codec->type == AVMEDIA_TYPE_AUDIO && codec->sample_fmts ? codec : nullptr;
}

} // namespace

std::unique_ptr<AudioEncoder> AudioEncoder::open(uint32_t code, int sampleRate, int channels, int bitRate,
                                                 int frameLength)
{
    const AVCodec *codec = findEncoder(toCodecId(code));
    Owned<AVCodecContext> context = codec && sampleRate > 0 && channels > 0 ? makeContext(codec) : nullptr;
    if (!context)
        return {};
    context->sample_rate = sampleRate;
    // One tick is one sample, so a frame's time is simply the number of samples before it.
    context->time_base = {1, sampleRate};
    context->sample_fmt = codec->sample_fmts[0];
    // encodeFrame() can fill only these two: interleaved 16-bit integers, and floats with a plane
    // for each channel.
    if (context->sample_fmt != AV_SAMPLE_FMT_S16 && context->sample_fmt != AV_SAMPLE_FMT_FLTP)
        return {};
    av_channel_layout_default(&context->ch_layout, channels);
    context->flags |= AV_CODEC_FLAG_GLOBAL_HEADER; // else one of the AAC encoders adds ADTS headers
    if (bitRate > 0)
        context->bit_rate = bitRate;
    if (codec->id == AV_CODEC_ID_ADPCM_G726)
        context->strict_std_compliance = FF_COMPLIANCE_UNOFFICIAL; // the standard knows only 8 kHz
    if (avcodec_open2(context.get(), codec, nullptr) < 0)
        return {};
    return std::unique_ptr<AudioEncoder>(new AudioEncoder(std::move(context), frameLength));
}

// A frame size that the encoder demands wins over the caller's wish, and the default applies only
// when there is neither.
AudioEncoder::AudioEncoder(Owned<AVCodecContext> context, int frameLength)
    : m_context(std::move(context))
    , m_frameLength(m_context->frame_size > 0 ? m_context->frame_size
                    : frameLength > 0         ? frameLength
                                              : m_context->sample_rate / unframedPacketsPerSecond)
{
}

bool AudioEncoder::encode(const int16_t *samples, size_t count, const PacketWriter &write)
{
    m_pending.insert(m_pending.end(), samples, samples + count);
    const size_t step = size_t(m_frameLength) * m_context->ch_layout.nb_channels;
    bool isIntact = true;
    // Counts values, not samples per channel. With 1024 stereo samples per frame a step is 2048,
    // so 5000 pending values give two frames and 904 stay for the next call. They are erased once,
    // after the loop, to move the rest only once. Frames that failed are dropped as well.
    size_t done = 0;
    for (; m_pending.size() - done >= step; done += step)
        isIntact &= encodeFrame(&m_pending[done], m_frameLength, write);
    m_pending.erase(m_pending.begin(), m_pending.begin() + done);
    return isIntact;
}

bool AudioEncoder::finish(const PacketWriter &write)
{
    const int length = int(m_pending.size()) / m_context->ch_layout.nb_channels;
    const bool isIntact = length == 0 || encodeFrame(m_pending.data(), length, write);
    m_pending.clear();
    // No frame has ever reached the encoder's input, so there is nothing to drain.
    if (m_sampleCount == 0)
        return isIntact;
    // `isIntact` stands last so that an earlier failure does not keep the encoder from being
    // drained.
    return avcodec_send_frame(m_context.get(), nullptr) == 0 && receivePackets(*m_context, write) && isIntact;
}

bool AudioEncoder::encodeFrame(const int16_t *samples, int length, const PacketWriter &write)
{
    const Owned<AVFrame> frame(av_frame_alloc());
    if (!frame)
        return false;
    frame->format = m_context->sample_fmt;
    frame->nb_samples = length;
    frame->sample_rate = m_context->sample_rate;
    av_channel_layout_copy(&frame->ch_layout, &m_context->ch_layout);
    if (av_frame_get_buffer(frame.get(), 0) < 0)
        return false;

    const int channels = frame->ch_layout.nb_channels, count = length * channels;
    if (frame->format == AV_SAMPLE_FMT_S16) {
        std::copy_n(samples, count, reinterpret_cast<int16_t *>(frame->data[0]));
    } else {
        // Value 5 of a stereo input goes to plane 1, position 2. Dividing by 32768 maps -32768 to
        // -1 and 16384 to 0.5. `extended_data` also reaches the planes beyond the eight that
        // `data` has room for.
        for (int i = 0; i < count; ++i)
            reinterpret_cast<float *>(frame->extended_data[i % channels])[i / channels] = samples[i] / 32768.0f;
    }
    // Frames of 1024 samples get the times 0, 1024, 2048. The count advances before sending, so a
    // frame that the encoder refuses leaves a gap instead of moving all later sound forward.
    frame->pts = m_sampleCount;
    m_sampleCount += length;
    return avcodec_send_frame(m_context.get(), frame.get()) == 0 && receivePackets(*m_context, write);
}

} // namespace media
