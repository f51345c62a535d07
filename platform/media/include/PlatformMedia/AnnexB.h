#pragma once

#include <PlatformMedia/Sample.h>

// H.264 and H.265 byte streams with start codes.
namespace media {

// Points into the stream, behind the start code. Never empty.
struct NalUnit
{
    const uint8_t *data;
    size_t size;

    int type(uint32_t codec) const { return codec == Hevc ? data[0] >> 1 & 63 : data[0] & 31; }
};

PLATFORMMEDIA_API std::vector<NalUnit> splitNalUnits(const uint8_t *data, size_t size);

// The VPS, SPS and PPS units of a frame, each behind a four-byte start code.
PLATFORMMEDIA_API Bytes parameterSetsOf(uint32_t codec, const Bytes &frame);

// The format of the stream that begins with this key frame. Its size is 0 when the parameter sets are damaged.
PLATFORMMEDIA_API Format makeVideoFormat(uint32_t codec, const Bytes &parameterSets, const Bytes &keyFrame);

} // namespace media
