#pragma once

#include <PlatformMedia/Ffmpeg.h>

#include <cstdint>
#include <vector>

// Turns mono samples into the frames of a talk codec.
class TalkEncoder
{
public:
    struct Frame
    {
        std::vector<unsigned char> bytes;
        int sampleCount;
    };

    // Null for a codec or rate that cannot be encoded.
    static std::unique_ptr<TalkEncoder> create(int sampleRate, std::uint32_t codec);

    // Returns the frames that the samples complete.
    std::vector<Frame> encode(const std::int16_t *samples, int count);

private:
    explicit TalkEncoder(media::Owned<AVCodecContext> context);
    void sendFrame();
    std::vector<unsigned char> frameHeader(int payloadSize) const;

    const media::Owned<AVCodecContext> m_context;
    const int m_frameSize;
    std::vector<std::int16_t> m_pending;
};
