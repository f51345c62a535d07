#pragma once

#include "InputStreams.h"

#include <PlatformMedia/AudioDecoder.h>
#include <PlatformMedia/AudioEncoder.h>
#include <PlatformMedia/VideoFilter.h>

namespace muxing {

using media::PacketWriter;

// Decodes audio, filters it and encodes it as AAC. The packets' times count samples.
class AudioTranscoder
{
public:
    bool init_codec(const InputStreams &input, const Settings &settings);
    const AVCodecContext &encoder() const { return m_encoder->context(); }

    // `time` is that of the first sample, in milliseconds from the file's beginning.
    void transcode(const media::Bytes &data, int64_t time, const PacketWriter &write);
    void flush(const PacketWriter &write);

private:
    void keepInStep(std::vector<int16_t> &samples, int64_t time, const PacketWriter &write);
    void encode(std::vector<int16_t> samples, const PacketWriter &write);

    std::unique_ptr<media::AudioDecoder> m_decoder;
    SampleFilter m_filter;
    std::unique_ptr<media::AudioEncoder> m_encoder;

    int64_t m_position = 0; // the end of the audio so far, in samples of one channel
    int m_packetCount = 0;  // since the last check of what is missing
    int64_t m_leastMissing = 0, m_mostMissing = 0;
    int64_t m_surplus = 0; // what is still to be dropped, in samples of one channel
};

// Draws the local time into the video and encodes it as H.264. Each frame gives its packet at once.
class WaterMarker
{
public:
    bool init_codec(const InputStreams &input);
    // `startTime` is the time of position 0, in milliseconds since 1970.
    bool init_filter(const std::string &fontPath, int64_t startTime);
    const AVCodecContext &encoder() const { return *m_encoder; }

    void transcode(const Packet &packet, const PacketWriter &write);
    void flush(const PacketWriter &write);

private:
    void decode(const AVPacket *packet, const PacketWriter &write);
    void filter_encode_write_frame(media::Owned<AVFrame> frame, const PacketWriter &write);

    media::Owned<AVCodecContext> m_decoder;
    media::VideoFilter m_filter;
    media::Owned<AVCodecContext> m_encoder;
    int64_t m_frameCount = 0;
    int64_t m_time = 0; // of the last packet
};

} // namespace muxing
