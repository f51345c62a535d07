#pragma once

#include "InputStreams.h"

#include <PlatformMedia/AudioDecoder.h>
#include <PlatformMedia/VideoFilter.h>

#include <functional>

namespace vosk {

using PacketWriter = std::function<void(AVPacket &packet)>;

// Decodes audio, suppresses its noise and encodes it as AAC. The packets' times count samples.
class AudioTranscoder
{
public:
    bool init_codec(const InputStreams &input);
    const AVCodecContext &encoder() const { return *m_encoder; }

    void transcode(const TavPacket &packet, const PacketWriter &write);
    void flush(const PacketWriter &write);

private:
    void encode_audio_frame(const std::int16_t *samples, const PacketWriter &write);

    std::unique_ptr<media::AudioDecoder> m_decoder;
    std::shared_ptr<VoskDenoise> m_denoiser;
    media::Owned<AVCodecContext> m_encoder;
    std::vector<std::int16_t> m_fifo;
    std::int64_t m_sampleCount = 0;
};

// Draws the local time into the video and encodes it as H.264. Each frame gives its packet at once.
class WaterMarker
{
public:
    bool init_codec(const InputStreams &input);
    // `startTime` is the time of position 0, in milliseconds since 1970.
    bool init_filter(const std::string &fontPath, std::int64_t startTime);
    const AVCodecContext &encoder() const { return *m_encoder; }

    void transcode(const TavPacket &packet, const PacketWriter &write);

private:
    void filter_encode_write_frame(media::Owned<AVFrame> frame, std::int64_t time, const PacketWriter &write);

    media::Owned<AVCodecContext> m_decoder;
    media::VideoFilter m_filter;
    media::Owned<AVCodecContext> m_encoder;
    std::int64_t m_frameCount = 0;
};

} // namespace vosk
