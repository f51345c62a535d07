/*
 * Re-encodes the tracks that Mp4File does not copy. AudioTranscoder decodes to 16-bit PCM, removes
 * noise if there is a denoiser, collects samples into encoder-sized frames and encodes AAC.
 * WaterMarker decodes each picture, draws the time of day on it and encodes H.264. Both pass
 * finished packets to the caller's PacketWriter during the call. init_codec must succeed first,
 * and for WaterMarker init_filter after it.
 */
#include "Transcoders.h"

#include "MuxerLog.h"

extern "C" {
#include <libavutil/opt.h>
}

#include <algorithm>

namespace vosk {
namespace {

// The first of these encoders that FFmpeg was built with.
media::Owned<AVCodecContext> makeEncoder(std::initializer_list<const char *> names)
{
    // Only a missing encoder leads on to the next name. If the context of one that was found
    // cannot be allocated, the result is null at once.
    for (const char *name : names) {
        const AVCodec *codec = avcodec_find_encoder_by_name(name);
        if (!codec)
            continue;
        media::Owned<AVCodecContext> encoder = media::makeContext(codec);
        if (encoder)
            encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER; // MP4 always wants one
        else
            MUXER_LOG("Failed to allocate the encoder context\n");
        return encoder;
    }
    MUXER_LOG("Error: Necessary encoder not found\n");
    return {};
}

// Sizes, formats, time base and private options must be set before this call.
bool openEncoder(AVCodecContext &encoder)
{
    const bool isOpen = avcodec_open2(&encoder, encoder.codec, nullptr) == 0;
    if (!isOpen)
        MUXER_LOG("Cannot open video encoder for stream\n");
    return isOpen;
}

// A null frame drains the encoder.
void encode_write_frame(AVCodecContext &encoder, const AVFrame *frame, const PacketWriter &write)
{
    // One packet serves the whole loop: each receive call drops the old contents, so the writer
    // must be done with them when it returns.
    const media::Owned<AVPacket> packet(av_packet_alloc());
    if (!packet || avcodec_send_frame(&encoder, frame) < 0) {
        MUXER_LOG("Could not send packet for encoding\n");
        return;
    }
    int result = 0;
    while ((result = avcodec_receive_packet(&encoder, packet.get())) == 0)
        write(*packet);
    // These two codes are the normal ends of the loop: the encoder wants another frame, or it has
    // been drained.
    if (result != AVERROR(EAGAIN) && result != AVERROR_EOF)
        MUXER_LOG("Could not encode frame\n");
}

} // namespace

bool AudioTranscoder::init_codec(const InputStreams &input)
{
    // Requires a successful parseAudioConfig, which sets the format.
    const media::Format &format = *input.audioFormat;
    m_denoiser = input.denoiser;
    m_decoder = media::AudioDecoder::open(format, format.sampleRate, format.channels);
    if (!m_decoder) {
        MUXER_LOG("Failed to open decoder\n");
        return false;
    }
    m_encoder = makeEncoder({"libfdk_aac", "aac"});
    if (!m_encoder)
        return false;
    m_encoder->sample_rate = format.sampleRate;
    // Takes the format that the chosen encoder lists first, which is why encode_audio_frame
    // handles two kinds of samples.
    m_encoder->sample_fmt = m_encoder->codec->sample_fmts[0];
    // One tick is one sample, so a frame's pts is simply a count of samples.
    m_encoder->time_base = {1, format.sampleRate};
    av_channel_layout_default(&m_encoder->ch_layout, format.channels);
    return openEncoder(*m_encoder);
}

void AudioTranscoder::transcode(const TavPacket &packet, const PacketWriter &write)
{
    std::vector<std::int16_t> pcm;
    if (!m_decoder->decode(packet.payload.data(), packet.payload.size(), pcm))
        MUXER_LOG("Error: error during decoding\n");
    std::int16_t *samples = pcm.data();
    int size = int(pcm.size() * sizeof(std::int16_t));
    // Redirects samples and size, in bytes, to the denoiser's own buffer. That is valid only until
    // its next call, so the samples are copied into the queue right away. Without a denoiser both
    // still describe pcm.
    if (m_denoiser)
        m_denoiser->process(pcm.data(), size, &samples, &size);
    m_fifo.insert(m_fifo.end(), samples, samples + size / sizeof(std::int16_t));

    // Counts the samples of all channels together. With frames of 1024 in mono, packets of 160
    // samples queue up to 960 after six; the seventh makes 1120, one frame is encoded and 96
    // samples stay for the next call.
    const std::size_t frameLength = std::size_t(m_encoder->frame_size) * m_encoder->ch_layout.nb_channels;
    std::size_t done = 0;
    for (; m_fifo.size() - done >= frameLength; done += frameLength)
        encode_audio_frame(&m_fifo[done], write);
    // Erased once after the loop, so that the remaining samples are moved only once.
    m_fifo.erase(m_fifo.begin(), m_fifo.begin() + done);
}

void AudioTranscoder::encode_audio_frame(const std::int16_t *samples, const PacketWriter &write)
{
    const media::Owned<AVFrame> frame(av_frame_alloc());
    if (frame) {
        // av_frame_get_buffer sizes its buffers from these fields, so they must be set before it.
        frame->nb_samples = m_encoder->frame_size;
        frame->format = m_encoder->sample_fmt;
        frame->sample_rate = m_encoder->sample_rate;
        av_channel_layout_copy(&frame->ch_layout, &m_encoder->ch_layout);
    }
    if (!frame || av_frame_get_buffer(frame.get(), 0) < 0) {
        MUXER_LOG("Error: init output frame failed!!!\n");
        return;
    }

    // One of the two encoders takes the samples as they are, the other one planar floats.
    const int channels = frame->ch_layout.nb_channels, count = frame->nb_samples * channels;
    if (frame->format == AV_SAMPLE_FMT_S16) {
        std::copy_n(samples, count, reinterpret_cast<std::int16_t *>(frame->data[0]));
    } else {
        // Splits interleaved samples into one plane per channel and scales them to the range from
        // -1 to 1. In stereo, sample 5 goes to plane 1 at index 2, and a value of 16384 becomes
        // 0.5.
        for (int i = 0; i < count; ++i)
            reinterpret_cast<float *>(frame->data[i % channels])[i / channels] = samples[i] / 32768.0f;
    }
    // The third frame of 1024 samples gets 2048, which is 256 ms at 8 kHz.
    frame->pts = m_sampleCount;
    m_sampleCount += frame->nb_samples;
    encode_write_frame(*m_encoder, frame.get(), write);
}

void AudioTranscoder::flush(const PacketWriter &write)
{
    // If no frame was ever sent, there is nothing to drain.
    if (m_sampleCount > 0)
        encode_write_frame(*m_encoder, nullptr, write);
}

// Needs the picture size that parseKeyFrame stored in the parameters.
bool WaterMarker::init_codec(const InputStreams &input)
{
    const AVCodecParameters &parameters = *input.input_video_codecpar_;
    m_decoder = openDecoder(parameters);
    m_encoder = makeEncoder({"libx264"});
    if (!m_decoder || !m_encoder)
        return false;
    m_encoder->width = parameters.width;
    m_encoder->height = parameters.height;
    m_encoder->sample_aspect_ratio = parameters.sample_aspect_ratio;
    m_encoder->pix_fmt = m_encoder->codec->pix_fmts[0];
    m_encoder->time_base = {1, input.frameRate};
    // A key frame at least every four seconds: 60 frames at 15 per second.
    m_encoder->gop_size = 4 * input.frameRate;
    m_encoder->qcompress = 1;
    m_encoder->qmin = 1;
    m_encoder->qmax = 30;
    // With zero latency and no B-frames, each picture comes out as soon as it is sent, in display
    // order. Mp4File::addVideo relies on this, as it gives the output the time of the packet just
    // passed in and equal pts and dts.
    av_opt_set_from_string(m_encoder->priv_data, "tune=zerolatency:preset=veryfast:crf=28:profile=main", nullptr, "=",
                           ":");
    av_opt_set(m_encoder->priv_data, "x264opts", "bframes=0", 0);
    return openEncoder(*m_encoder);
}

bool WaterMarker::init_filter(const std::string &fontPath, std::int64_t startTime)
{
    const int height = m_encoder->height;
    // The font and its margin scale with the picture: a height of 720 gives size 36 at y = 9. The
    // filter adds the start time, in whole seconds, to each frame's pts and prints the sum as
    // local time. The escaped colons keep the filter parser from ending the text option early.
    const std::string description = "drawtext=fontfile='" + media::VideoFilter::escape(fontPath) +
                                    "':fontcolor=white:fontsize=" + std::to_string(height / 20) +
                                    ":x=0:y=" + std::to_string(height / 80) +
                                    ":text='%{pts\\:localtime\\:" + std::to_string(startTime / 1000) + "}'";
    MUXER_LOG("filter_spec=%s\n", description.c_str());
    // The time base of 1/1000 matches the millisecond pts that filter_encode_write_frame sets.
    const int result = m_filter.init(description, m_encoder->width, height, m_encoder->pix_fmt, {1, 1000});
    if (result >= 0)
        return true;

    // Indexed by the failed step, so the order must follow VideoFilter's steps. Configure has no
    // entry and is therefore excluded below.
    static constexpr const char *failures[] = {"Cannot create buffer source", "Cannot create buffer sink",
                                               "Cannot set output pixel format"};
    if (m_filter.failedStep() != media::VideoFilter::Configure)
        MUXER_LOG("%s\n", failures[m_filter.failedStep()]);
    MUXER_LOG("Error: init_filter failed %d!\n", result);
    return false;
}

void WaterMarker::transcode(const TavPacket &packet, const PacketWriter &write)
{
    const media::Owned<AVPacket> input = media::makePacket(packet.payload.data(), packet.payload.size());
    if (!input || avcodec_send_packet(m_decoder.get(), input.get()) < 0) {
        MUXER_LOG("Error: sending a packet for decoding\n");
        return;
    }
    // A packet may yield no frame, one or several, and each gets this packet's time. Running out
    // of frames ends the loop without a message.
    for (;;) {
        media::Owned<AVFrame> frame(av_frame_alloc());
        const int result = frame ? avcodec_receive_frame(m_decoder.get(), frame.get()) : AVERROR(ENOMEM);
        if (result < 0) {
            if (result != AVERROR(EAGAIN) && result != AVERROR_EOF)
                MUXER_LOG("Error: error during decoding\n");
            return;
        }
        filter_encode_write_frame(std::move(frame), packet.pts, write);
    }
}

void WaterMarker::filter_encode_write_frame(media::Owned<AVFrame> frame, std::int64_t time, const PacketWriter &write)
{
    // The filter and the encoder were set up for one format and size, so a stream that changes its
    // resolution is scaled to the first one.
    if (frame->format != m_encoder->pix_fmt || frame->width != m_encoder->width || frame->height != m_encoder->height)
        frame = media::convertFrame(*frame, m_encoder->pix_fmt, m_encoder->width, m_encoder->height);
    if (!frame) {
        MUXER_LOG("Error: input frame is invalid!\n");
        return;
    }
    // The lost part is 0 to 999 ms, so adding 500 keeps the error within half a second. A start of
    // 10900 and a time of 300 make 11200; the filter works with 10000 + 800 = 10800.
    frame->pts = time + 500; // the start time has lost its milliseconds
    if (m_filter.apply(*frame) < 0) {
        MUXER_LOG("Error while feeding the filtergraph\n");
        return;
    }
    // The packets get their real times afterwards.
    frame->pts = m_frameCount++;
    encode_write_frame(*m_encoder, frame.get(), write);
}

} // namespace vosk
