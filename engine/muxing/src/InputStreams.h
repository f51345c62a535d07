#pragma once

#include <Muxing/Mp4Muxer.h>
#include <PlatformMedia/Ffmpeg.h>

namespace muxing {

// What the configuration packets and the first key frame say about the two tracks.
struct InputStreams
{
    Failure parse_audio_codecpar(uint32_t codec, const media::Bytes &config);
    Failure parse_video_codecpar(uint32_t codec, const media::Bytes &parameterSets);
    // Decodes the frame to learn the size, the profile and the frame rate.
    Failure parseKeyFrame(const media::Bytes &frame);

    std::optional<media::Format> audioFormat;
    media::Owned<AVCodecParameters> input_audio_codecpar_;
    media::Owned<AVCodecParameters> input_video_codecpar_;
    int frameRate = 15;
};

// Null when that fails.
media::Owned<AVCodecContext> openDecoder(const AVCodecParameters &parameters);

} // namespace muxing
