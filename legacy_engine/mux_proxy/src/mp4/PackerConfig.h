#pragma once

#include <cstdint>

namespace mp4 {

struct VideoParam
{
    enum Codec { Mpeg4 = 1, H264 = 2, H263 = 3, MotionJpeg = 12, H264MultiView = 18, H265 = 20 };

    int dwCodec = 0;
    int dwHeight = 0;
    int dwWidth = 0;
    double frameInterval = 0; // ms; 0 when it is not known
    int dwBitrate = 0;        // MP4 files do not tell it
};

struct AudioParam
{
    enum Codec {
        Aac = 4,
        AmrNarrowBand = 5,
        Mp3 = 8,
        ImaAdpcm = 10,
        Uncompressed = 13,
        G711U = 14,
        MsAdpcm = 15,
        PcmBigEndian = 16,
        PcmLittleEndian = 17,
        G711A = 19
    };

    int dwCodec = 0;
    int dwChannels = 0;
    int dwSampleRate = 0;
    int dwBitsPerSample = 0;

    // Uncompressed sound and ADPCM only.
    int averageRate = 0; // bytes a second
    int blockAlign = 0;
    int extraSize = 0;
    const uint16_t *extraData = nullptr; // ADPCM: samples in a block; MS ADPCM also the number of pairs, and the pairs
};

// What a caller may add. MP4 files have no place for it.
struct AuxInfo
{
    int values[4] = {};
};

} // namespace mp4
