#pragma once

#include <Footage/Footage.h>

extern "C" {
#include <libavcodec/avcodec.h>
}

#include <memory>

namespace footage {

struct FfmpegDeleter
{
    void operator()(AVCodecContext *context) const { avcodec_free_context(&context); }
    void operator()(AVFrame *frame) const { av_frame_free(&frame); }
    void operator()(AVPacket *packet) const { av_packet_free(&packet); }
};
template <typename Type>
using Owned = std::unique_ptr<Type, FfmpegDeleter>;

// What the cameras send in a quality.
struct Profile
{
    int width; // the height is 9/16 of it
    int framesPerSecond;
    bool hasNoise; // as that of a sensor, which takes most of the bit rate

    uint32_t timeOfFrame(int64_t number) const { return uint32_t(number * 1000 / framesPerSecond); }
};
const Profile &profileOf(Quality quality);

// A YUV 4:2:0 frame of the quality's size.
Owned<AVFrame> makeFrame(Quality quality);

// Encodes as a camera does: no B frames, a fixed GOP, parameter sets in front of every key frame.
// Throws std::runtime_error.
class VideoEncoder
{
public:
    VideoEncoder(Quality quality, VideoCodec codec);

    void add(AVFrame &frame);
    Clip finish();

private:
    void encode(const AVFrame *frame);

    const Profile &m_profile;
    Owned<AVCodecContext> m_context;
    int64_t m_frameCount = 0;
    Clip m_clip;
};

} // namespace footage
