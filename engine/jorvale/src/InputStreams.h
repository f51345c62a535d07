#pragma once

#include <Jorvale/TavPacket.h>
#include <Jorvale/VoskDenoise.h>
#include <PlatformMedia/Ffmpeg.h>
#include <PlatformMedia/Sample.h>

namespace vosk {

// What the configuration packets and the first key frame say about the two tracks.
// The functions return 0 or a MuxerError.
struct InputStreams
{
    int parseAudioConfig(TavCodecID codec, const TavPacket &packet);
    int parseVideoConfig(TavCodecID codec, const TavPacket &packet);
    // Decodes the frame to learn the size, the profile and the frame rate.
    int parseKeyFrame(const TavPacket &packet);

    std::optional<media::Format> audioFormat;
    media::Owned<AVCodecParameters> input_audio_codecpar_;
    media::Owned<AVCodecParameters> input_video_codecpar_;
    std::shared_ptr<VoskDenoise> denoiser; // for narrow-band audio
    int frameRate = 15;
};

// Null when that fails.
media::Owned<AVCodecContext> openDecoder(const AVCodecParameters &parameters);

} // namespace vosk
