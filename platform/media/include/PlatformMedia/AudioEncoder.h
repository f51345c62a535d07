#pragma once

#include <PlatformMedia/Encoding.h>
#include <PlatformMedia/Sample.h>

namespace media {

// Encodes interleaved 16-bit PCM.
class PLATFORMMEDIA_API AudioEncoder
{
public:
    // Null for a codec or format that cannot be encoded. A bit rate of 0 stands for the codec's default. The frame
    // length is for codecs that have none of their own; 0 stands for 40 ms.
    static std::unique_ptr<AudioEncoder> open(uint32_t codec, int sampleRate, int channels, int bitRate = 0,
                                              int frameLength = 0);

    // Calls `write` for each packet that the samples complete. Packets of AAC are bare frames. Their times count
    // samples and begin below 0 where a decoder needs a run-up. False after an error.
    bool encode(const int16_t *samples, size_t count, const PacketWriter &write);

    // Encodes what still waits. Nothing can follow.
    bool finish(const PacketWriter &write);

    const AVCodecContext &context() const { return *m_context; }

    // Samples of each channel in a packet.
    int frameLength() const { return m_frameLength; }

private:
    AudioEncoder(Owned<AVCodecContext> context, int frameLength);
    bool encodeFrame(const int16_t *samples, int length, const PacketWriter &write);

    const Owned<AVCodecContext> m_context;
    const int m_frameLength;
    std::vector<int16_t> m_pending;
    int64_t m_sampleCount = 0;
};

} // namespace media
