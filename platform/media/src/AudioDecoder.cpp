/*
 * Decodes compressed audio packets with FFmpeg and appends the result to the caller's vector as
 * interleaved 16-bit samples, at the rate and channel count chosen on opening. Each packet is sent
 * to the decoder, which is then emptied of frames, and each frame passes through a resampler. That
 * resampler is made with the first frame and kept until the frames' properties change or a flush
 * drops it.
 */
#include <PlatformMedia/AudioDecoder.h>

extern "C" {
#include <libswresample/swresample.h>
}

namespace media {

std::unique_ptr<AudioDecoder> AudioDecoder::open(const Format &format, int sampleRate, int channels)
{
    const AVCodec *codec = avcodec_find_decoder(toCodecId(format.codec));
    const Owned<AVCodecParameters> parameters(avcodec_parameters_alloc());
    if (!codec || codec->type != AVMEDIA_TYPE_AUDIO || !parameters || sampleRate <= 0 || channels <= 0)
        return {};
    parameters->codec_type = AVMEDIA_TYPE_AUDIO;
    parameters->codec_id = codec->id;
    parameters->sample_rate = format.sampleRate;
    av_channel_layout_default(&parameters->ch_layout, format.channels);
    if (format.codec == G726)
        parameters->bits_per_coded_sample = 4; // 32 kbit/s; nothing in the stream says so
    // The config is an AudioSpecificConfig whatever the codec, so only the AAC decoder is given
    // it.
    if (format.codec == Aac)
        setExtradata(*parameters, format.config.data(), format.config.size());

    std::unique_ptr<AudioDecoder> decoder(new AudioDecoder);
    decoder->m_sampleRate = sampleRate;
    decoder->m_channels = channels;
    decoder->m_context = makeContext(codec);
    if (!decoder->m_context || avcodec_parameters_to_context(decoder->m_context.get(), parameters.get()) < 0 ||
        avcodec_open2(decoder->m_context.get(), codec, nullptr) < 0)
        return {};
    return decoder;
}

bool AudioDecoder::decode(const uint8_t *data, size_t size, std::vector<int16_t> &pcm)
{
    const Owned<AVPacket> packet = makePacket(data, size);
    const Owned<AVFrame> frame(av_frame_alloc());
    // FFmpeg reserves a packet without data for the end of the stream, so an empty one is refused
    // here.
    if (size == 0 || !packet || !frame || avcodec_send_packet(m_context.get(), packet.get()) < 0)
        return false;
    bool isIntact = true;
    int result = 0;
    // A failed conversion does not end the loop: frames left in the decoder would get in the way
    // of the next packet. EAGAIN means that it wants more input, the only good end here; a packet
    // that gives no frame yet also counts as success.
    while ((result = avcodec_receive_frame(m_context.get(), frame.get())) == 0)
        isIntact &= convert(*frame, pcm);
    return isIntact && result == AVERROR(EAGAIN);
}

// For a jump in the stream. Both the decoder and the resampler hold on to earlier sound, which
// would otherwise be heard after the jump.
void AudioDecoder::flush()
{
    avcodec_flush_buffers(m_context.get());
    m_resampler.reset();
}

bool AudioDecoder::convert(const AVFrame &frame, std::vector<int16_t> &pcm)
{
    const std::tuple input{frame.format, frame.sample_rate, frame.ch_layout.nb_channels};
    if (!m_resampler || input != m_resamplerInput) {
        AVChannelLayout from, to;
        av_channel_layout_default(&from, frame.ch_layout.nb_channels);
        av_channel_layout_default(&to, m_channels);
        SwrContext *resampler = nullptr;
        const int result = swr_alloc_set_opts2(&resampler, &to, AV_SAMPLE_FMT_S16, m_sampleRate, &from,
                                               AVSampleFormat(frame.format), frame.sample_rate, 0, nullptr);
        // Takes ownership before the check, so that a resampler whose swr_init fails is freed too.
        m_resampler.reset(resampler);
        if (result < 0 || swr_init(resampler) < 0) {
            m_resampler.reset();
            return false;
        }
        m_resamplerInput = input;
    }

    const size_t oldSize = pcm.size();
    // An upper bound per channel, including what the resampler still holds. 160 samples at 8 kHz,
    // wanted as 48 kHz stereo, need room for about 960 per channel or 1920 values. The second
    // resize cuts off what was not filled, and after an error restores the old size.
    const int capacity = std::max(0, swr_get_out_samples(m_resampler.get(), frame.nb_samples));
    pcm.resize(oldSize + size_t(capacity) * m_channels);
    auto *output = reinterpret_cast<uint8_t *>(pcm.data() + oldSize);
    const int count = swr_convert(m_resampler.get(), &output, capacity,
                                  const_cast<const uint8_t **>(frame.extended_data), frame.nb_samples);
    pcm.resize(oldSize + size_t(std::max(0, count)) * m_channels);
    return count >= 0;
}

} // namespace media
