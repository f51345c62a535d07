/*
 * Decodes packets and encodes them again: audio as AAC, with an optional filter on the samples,
 * and video as H.264 with the time drawn in. `init_codec` must succeed first, and for
 * `WaterMarker` then `init_filter`, which needs the encoder's size and pixel format. Output is
 * handed to a `PacketWriter` during the calls, and `flush` delivers the rest at the end. A packet
 * that cannot be decoded or encoded is logged and the stream goes on.
 */
#include "Transcoders.h"

#include <Muxing/Log.h>

extern "C" {
#include <libavutil/opt.h>
}

#include <algorithm>

namespace muxing {
namespace {

// The context is not open yet, as options must be set before that. Null if FFmpeg was built
// without this encoder.
media::Owned<AVCodecContext> makeEncoder(const char *name)
{
    const AVCodec *codec = avcodec_find_encoder_by_name(name);
    media::Owned<AVCodecContext> encoder = codec ? media::makeContext(codec) : nullptr;
    if (encoder)
        encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER; // MP4 always wants one
    else
        MUXER_LOG("Error: Necessary encoder not found\n");
    return encoder;
}

// A null frame drains the encoder.
void encode_write_frame(AVCodecContext &encoder, const AVFrame *frame, const PacketWriter &write)
{
    if (avcodec_send_frame(&encoder, frame) < 0)
        MUXER_LOG("Could not send packet for encoding\n");
    else if (!media::receivePackets(encoder, write))
        MUXER_LOG("Could not encode frame\n");
}

} // namespace

bool AudioTranscoder::init_codec(const InputStreams &input, const Settings &settings)
{
    // The audio configuration must have been parsed before.
    const media::Format &format = *input.audioFormat;
    if (settings.makeSampleFilter)
        m_filter = settings.makeSampleFilter(format.sampleRate);
    m_decoder = media::AudioDecoder::open(format, format.sampleRate, format.channels);
    if (!m_decoder) {
        MUXER_LOG("Failed to open decoder\n");
        return false;
    }
    // Same rate and channel count as the decoder's output, so the samples pass between them
    // without conversion.
    m_encoder = media::AudioEncoder::open(media::Aac, format.sampleRate, format.channels);
    if (!m_encoder)
        MUXER_LOG("Error: Necessary encoder not found\n");
    return m_encoder != nullptr;
}

void AudioTranscoder::transcode(const media::Bytes &data, int64_t time, const PacketWriter &write)
{
    std::vector<int16_t> samples;
    if (!m_decoder->decode(data.data(), data.size(), samples))
        MUXER_LOG("Error: error during decoding\n");
    // Silence is written in here, before the packet's own samples. Sound that a failed packet did
    // not deliver shows up as missing with later packets and is filled in the same way.
    keepInStep(samples, time, write);
    encode(std::move(samples), write);
}

// Cameras pause their sound, and its clock is not quite that of the pictures. Since the encoded frames follow each
// other without a gap, missing audio becomes silence, and audio that is too long loses its surplus.
void AudioTranscoder::keepInStep(std::vector<int16_t> &samples, int64_t time, const PacketWriter &write)
{
    constexpr int packetsPerCheck = 64; // the times of single packets are not exact
    const int channels = encoder().ch_layout.nb_channels, rate = encoder().sample_rate;
    // At 8000 Hz a pause is 800 samples, or 100 ms, the tolerance 80 and the overlap 4000.
    const int pause = rate / 10, tolerance = rate / 100;
    const int overlap = rate / 2; // where a blank section of the video was closed, but the sound had gone on

    // Positive if the audio written so far ends before this packet's time, negative if it reaches
    // beyond. At 8000 Hz a packet at 2000 ms belongs at sample 16000; if the audio ends at 15000,
    // 1000 are missing.
    int64_t missing = time * rate / 1000 - m_position;
    m_leastMissing = m_packetCount ? std::min(m_leastMissing, missing) : missing;
    m_mostMissing = m_packetCount ? std::max(m_mostMissing, missing) : missing;
    ++m_packetCount;
    // A gap before the very first sample, a real pause and a large overlap are corrected at once.
    // Anything smaller waits for a full round of packets.
    if (m_position > 0 && missing < pause && missing > -overlap) {
        // The clamp gives 0 if the differences of the round lie on both sides of 0, otherwise the
        // one nearest to 0, which is the drift that all packets agree on. Differences from 100 to
        // 400 give 100, those from -300 to -200 give -200.
        if (m_packetCount < packetsPerCheck)
            missing = 0;
        else if (missing = std::clamp<int64_t>(0, m_leastMissing, m_mostMissing); std::abs(missing) < tolerance)
            missing = 0;
    }
    // After a correction the collected differences no longer hold, so a new round begins, as it
    // does after each full check.
    if (missing != 0 || m_packetCount == packetsPerCheck)
        m_packetCount = 0;

    // Replaces an older surplus instead of adding to it: `missing` is measured from `m_position`,
    // which dropped samples do not advance, so it already contains the rest.
    if (missing != 0)
        m_surplus = std::max<int64_t>(0, -missing);
    // Cut from the packet's end, over several packets if need be. A surplus of 1000 takes three
    // packets of 320 samples whole and 40 samples of the fourth.
    const int64_t dropped = std::min<int64_t>(m_surplus, samples.size() / channels);
    samples.resize(samples.size() - dropped * channels);
    m_surplus -= dropped;
    m_position += samples.size() / channels + std::max<int64_t>(0, missing);
    // In pieces of at most one second, so that a long pause needs no large buffer; 2.5 seconds
    // make three pieces.
    for (; missing > 0; missing -= rate)
        encode(std::vector<int16_t>(std::min<int64_t>(missing, rate) * channels), write);
}

void AudioTranscoder::encode(std::vector<int16_t> samples, const PacketWriter &write)
{
    // The filter also gets the inserted silence, and so sees the sound just as it goes into the
    // file.
    if (m_filter)
        m_filter(samples);
    if (!m_encoder->encode(samples.data(), samples.size(), write))
        MUXER_LOG("Could not encode frame\n");
}

void AudioTranscoder::flush(const PacketWriter &write)
{
    if (!m_encoder->finish(write))
        MUXER_LOG("Could not encode frame\n");
}

bool WaterMarker::init_codec(const InputStreams &input)
{
    const AVCodecParameters &parameters = *input.input_video_codecpar_;
    m_decoder = openDecoder(parameters);
    m_encoder = makeEncoder("libx264");
    if (!m_decoder || !m_encoder)
        return false;
    m_encoder->width = parameters.width;
    m_encoder->height = parameters.height;
    m_encoder->sample_aspect_ratio = parameters.sample_aspect_ratio;
    // The first format the encoder offers; `filter_encode_write_frame` converts frames that
    // differ.
    m_encoder->pix_fmt = m_encoder->codec->pix_fmts[0];
    // One tick is one frame, matching `m_frameCount`. At 15 frames per second a key frame comes
    // after at most 60 frames, or four seconds.
    m_encoder->time_base = {1, input.frameRate};
    m_encoder->gop_size = 4 * input.frameRate;
    m_encoder->qcompress = 1;
    m_encoder->qmin = 1;
    m_encoder->qmax = 30;
    // `zerolatency` and the lack of B-frames make each frame come out at once and in display
    // order. `Mp4File` relies on this, as it gives an encoded packet the time of the last video
    // packet it took in.
    av_opt_set_from_string(m_encoder->priv_data, "tune=zerolatency:preset=veryfast:crf=28:profile=main", nullptr, "=",
                           ":");
    av_opt_set(m_encoder->priv_data, "x264opts", "bframes=0", 0);
    const bool isOpen = avcodec_open2(m_encoder.get(), m_encoder->codec, nullptr) == 0;
    if (!isOpen)
        MUXER_LOG("Cannot open video encoder for stream\n");
    return isOpen;
}

bool WaterMarker::init_filter(const std::string &fontPath, int64_t startTime)
{
    const int height = m_encoder->height;
    // The filter adds these whole seconds to the frame's time and prints the sum as local time.
    // The backslashes keep the colons from separating filter options.
    const std::string time = "%{pts\\:localtime\\:" + std::to_string(startTime / 1000) + '}';
    const std::string description = media::VideoFilter::watermark(time, fontPath, height);
    MUXER_LOG("filter_spec=%s\n", description.c_str());
    // Frame times are given to the filter in milliseconds.
    const int result = m_filter.init(description, m_encoder->width, height, m_encoder->pix_fmt, {1, 1000});
    if (result >= 0)
        return true;

    // Indexed by the failed step, so the order must match that enumeration; `Configure` has no
    // entry and is excluded below.
    static constexpr const char *failures[] = {"Cannot create buffer source", "Cannot create buffer sink",
                                               "Cannot set output pixel format"};
    if (m_filter.failedStep() != media::VideoFilter::Configure)
        MUXER_LOG("%s\n", failures[m_filter.failedStep()]);
    MUXER_LOG("Error: init_filter failed %d!\n", result);
    return false;
}

void WaterMarker::transcode(const Packet &packet, const PacketWriter &write)
{
    // The time in the recording, not in the file, so the drawn clock stays right after a blank
    // section was cut out.
    m_time = packet.time;
    if (const media::Owned<AVPacket> input = media::makePacket(packet.data.data(), packet.data.size()))
        decode(input.get(), write);
}

void WaterMarker::decode(const AVPacket *packet, const PacketWriter &write)
{
    if (avcodec_send_packet(m_decoder.get(), packet) < 0) {
        MUXER_LOG("Error: sending a packet for decoding\n");
        return;
    }
    for (;;) {
        media::Owned<AVFrame> frame(av_frame_alloc());
        // One packet can give no frame or several. EAGAIN means that the decoder wants more input,
        // and EOF that it is drained.
        const int result = frame ? avcodec_receive_frame(m_decoder.get(), frame.get()) : AVERROR(ENOMEM);
        if (result < 0) {
            if (result != AVERROR(EAGAIN) && result != AVERROR_EOF)
                MUXER_LOG("Error: error during decoding\n");
            return;
        }
        filter_encode_write_frame(std::move(frame), write);
    }
}

// Writes the frames that the decoder or the encoder still holds.
void WaterMarker::flush(const PacketWriter &write)
{
    // The decoder goes first, because its last frames must still pass through the encoder, which
    // takes none once it is drained.
    decode(nullptr, write);
    encode_write_frame(*m_encoder, nullptr, write);
}

void WaterMarker::filter_encode_write_frame(media::Owned<AVFrame> frame, const PacketWriter &write)
{
    // The encoder's size and format are fixed once it is open, while the decoded frames can change
    // during the stream.
    if (frame->format != m_encoder->pix_fmt || frame->width != m_encoder->width || frame->height != m_encoder->height)
        frame = media::convertFrame(*frame, m_encoder->pix_fmt, m_encoder->width, m_encoder->height);
    if (!frame) {
        MUXER_LOG("Error: input frame is invalid!\n");
        return;
    }
    // The lost part is between 0 and 999 ms, so adding half a second keeps the drawn time within
    // about half a second of the real one.
    frame->pts = m_time + 500; // the start time has lost its milliseconds
    if (m_filter.apply(*frame) < 0) {
        MUXER_LOG("Error while feeding the filtergraph\n");
        return;
    }
    // The packets get their real times afterwards.
    frame->pts = m_frameCount++;
    encode_write_frame(*m_encoder, frame.get(), write);
}

} // namespace muxing
