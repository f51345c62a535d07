/*
 * Turns raw pictures into a Clip with libx264 or libx265. The constructor sets up the codec for a
 * quality, add numbers each picture and encodes it, and finish drains the encoder and hands the
 * clip over, which ends the encoder's use. Both pass through encode, which appends the finished
 * packets to the clip. The profile of the quality sets the size, the frame rate and whether the
 * settings suit noisy pictures.
 */
#include "Encoder.h"

extern "C" {
#include <libavutil/opt.h>
}

#include <stdexcept>

namespace footage {
namespace {

constexpr int gopSeconds = framesPerGop / framesPerSecond;

} // namespace

const Profile &profileOf(Quality quality)
{
    static constexpr Profile profiles[] = {
        {640, framesPerSecond, false}, {1280, framesPerSecond, false}, {1920, 25, true}, {3840, 25, true}};
    return profiles[int(quality)];
}

Owned<AVFrame> makeFrame(Quality quality)
{
    Owned<AVFrame> frame(av_frame_alloc());
    frame->format = AV_PIX_FMT_YUV420P;
    frame->width = profileOf(quality).width;
    frame->height = frame->width * 9 / 16;
    if (av_frame_get_buffer(frame.get(), 0) < 0)
        throw std::bad_alloc();
    return frame;
}

VideoEncoder::VideoEncoder(Quality quality, VideoCodec codec) : m_profile(profileOf(quality))
{
    const bool isH265 = codec == VideoCodec::H265, isLarge = m_profile.hasNoise;
    const AVCodec *encoder = avcodec_find_encoder_by_name(isH265 ? "libx265" : "libx264");
    if (!encoder)
        throw std::runtime_error("FFmpeg lacks libx264 or libx265");

    m_context.reset(avcodec_alloc_context3(encoder));
    m_context->width = m_clip.width = m_profile.width;
    m_context->height = m_clip.height = m_clip.width * 9 / 16;
    m_context->pix_fmt = AV_PIX_FMT_YUV420P;
    m_context->time_base = {1, m_profile.framesPerSecond};
    m_context->framerate = {m_profile.framesPerSecond, 1};
    // The GOP lasts equally long in each profile: 2 seconds are 50 frames at 25 per second. Equal
    // maximum and minimum keep the encoder from placing key frames elsewhere.
    m_context->gop_size = m_context->keyint_min = gopSeconds * m_profile.framesPerSecond;
    m_context->max_b_frames = 0;
    m_context->thread_count = isLarge ? 0 : 1;
    // Puts the parameter sets into extradata rather than into the packets. They are kept as the
    // clip's config, and encode puts them in front of each key frame.
    m_context->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;

    void *options = m_context->priv_data;
    av_opt_set(options, "preset", isLarge && !isH265 ? "veryfast" : "ultrafast", 0);
    if (!isLarge)
        av_opt_set(options, "tune", "zerolatency", 0);
    // With the noise, 23 gives 3 Mbit/s for 1080p and 9 for 4K. That changes quickly with either of them.
    av_opt_set(options, "crf", isLarge ? "23" : isH265 ? "24" : "22", 0);
    if (isH265)
        av_opt_set(options, "x265-params",
                   isLarge ? "log-level=error:open-gop=0:info=0:scenecut=0"
                           : "log-level=error:pools=none:frame-threads=1:open-gop=0:info=0",
                   0);
    else
        av_opt_set(options, "x264-params", isLarge ? "scenecut=0" : "cabac=1:deblock=0,0:8x8dct=1:partitions=i8x8,i4x4",
                   0);
    // The options above take effect only when set before this call, and extradata is filled only
    // by it.
    if (avcodec_open2(m_context.get(), encoder, nullptr) < 0)
        throw std::runtime_error("the video encoder does not open");

    m_clip.codec = isH265 ? MKBETAG('h', 'e', 'v', 'c') : MKBETAG('2', '6', '4', ' ');
    m_clip.config.assign(reinterpret_cast<const char *>(m_context->extradata), m_context->extradata_size);
}

void VideoEncoder::add(AVFrame &frame)
{
    // The time base is one frame, so the timestamp is simply the frame's number.
    frame.pts = m_frameCount++;
    encode(&frame);
}

Clip VideoEncoder::finish()
{
    // A null frame tells the encoder to give out what it still holds.
    encode(nullptr);
    m_clip.duration = m_profile.timeOfFrame(m_frameCount);
    return std::move(m_clip);
}

void VideoEncoder::encode(const AVFrame *frame)
{
    if (avcodec_send_frame(m_context.get(), frame) < 0)
        throw std::runtime_error("the video encoder refuses a frame");
    const Owned<AVPacket> packet(av_packet_alloc());
    // With several threads the encoder may hold frames back, so one call can yield no packet or
    // several.
    while (avcodec_receive_packet(m_context.get(), packet.get()) == 0) {
        Frame &encoded = m_clip.frames.emplace_back();
        encoded.isKey = packet->flags & AV_PKT_FLAG_KEY;
        encoded.time = m_profile.timeOfFrame(packet->pts);
        // Taken as the difference of two rounded times, so that the durations leave no gaps. At 15
        // frames per second the times are 0, 66, 133 and 200, and the durations 66, 67 and 67.
        encoded.duration = m_profile.timeOfFrame(packet->pts + 1) - encoded.time;
        if (encoded.isKey)
            encoded.data = m_clip.config;
        encoded.data.append(reinterpret_cast<const char *>(packet->data), packet->size);
    }
}

} // namespace footage
