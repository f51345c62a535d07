#pragma once

#include <PlatformMedia/AudioEncoder.h>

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
    TalkEncoder(std::unique_ptr<media::AudioEncoder> encoder, const media::Format &format);

    const std::unique_ptr<media::AudioEncoder> m_encoder;
    const media::Format m_format;
};
