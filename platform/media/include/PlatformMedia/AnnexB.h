#pragma once

#include <PlatformMedia/Sample.h>

// H.264 and H.265 byte streams with start codes.
namespace media {

// What NalUnit::type returns, as far as it matters here.
enum NalType : int {
    H264Slice = 1, // 2 to 4 are the partitions of one
    H264IdrSlice = 5,
    H264Sps = 7,
    H264Pps = 8,
    H264SubsetSps = 15, // of a second view

    HevcBla = 16, // to 18
    HevcIdr = 19, // and 20
    HevcCra = 21,
    HevcVps = 32, // the first type that holds no part of a picture
    HevcSps = 33,
    HevcPps = 34
};

// Points into the stream, behind the start code. Never empty.
struct NalUnit
{
    const uint8_t *data;
    size_t size;

    int type(uint32_t codec) const { return codec == Hevc ? data[0] >> 1 & 63 : data[0] & 31; }

    bool isSlice(uint32_t codec) const
    {
        return codec == Hevc ? type(Hevc) < HevcVps : type(codec) >= H264Slice && type(codec) <= H264IdrSlice;
    }

    // Whether it is a VPS, SPS or PPS.
    bool isParameterSet(uint32_t codec) const
    {
        return codec == Hevc ? type(Hevc) >= HevcVps && type(Hevc) <= HevcPps
                             : type(codec) == H264Sps || type(codec) == H264Pps;
    }
};

PLATFORMMEDIA_API std::vector<NalUnit> splitNalUnits(const uint8_t *data, size_t size);

// Adds a four-byte start code and the unit.
PLATFORMMEDIA_API void appendUnit(Bytes &stream, const NalUnit &unit);

// The parameter sets of a frame, with start codes.
PLATFORMMEDIA_API Bytes parameterSetsOf(uint32_t codec, const Bytes &frame);

// The format of the stream that begins with this key frame. Its size is 0 when the parameter sets are damaged.
PLATFORMMEDIA_API Format makeVideoFormat(uint32_t codec, const Bytes &parameterSets, const Bytes &keyFrame);

} // namespace media
