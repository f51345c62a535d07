/*
 * Finds out from the first slice of an H.264 frame whether it is a key frame. testKeyFrame passes
 * over other NAL units, and reads the slice type from the header bits only when the unit type does
 * not settle it.
 */
#include "KeyFrames.h"

#include <PlatformMedia/AnnexB.h>

namespace vosk {
namespace {

// Reads the Exp-Golomb codes at the start of a slice header. Bits beyond its end read as 0.
class SliceHeader
{
public:
    explicit SliceHeader(const media::NalUnit &unit) : m_unit(unit) {}

    uint32_t nextCode()
    {
        // The bits 00101 hold two zeros, a 1 and then 01, which makes 5 and returns 4. The limit
        // of 31 ends the loop on all-zero data and keeps the code within 32 bits.
        int zeros = 0;
        while (zeros < 31 && !nextBit())
            ++zeros;
        uint32_t code = 1;
        while (zeros-- > 0)
            code = code << 1 | nextBit();
        return code - 1;
    }

private:
    uint32_t nextBit()
    {
        const size_t bit = m_position++;
        return bit / 8 < m_unit.size ? m_unit.data[bit / 8] >> (7 - bit % 8) & 1 : 0;
    }

    const media::NalUnit m_unit;
    size_t m_position = 8; // behind the NAL header
};

} // namespace

bool hasKeyFrameTest(uint32_t codec)
{
    return codec == media::H264 || codec == fourCC("m4va") || codec == fourCC("m4vs");
}

void testKeyFrame(KeyFrameTest &test)
{
    constexpr uint32_t intraSliceType = 2;

    // Data without a slice keeps these zeros.
    test.dwKind = test.dwSubKind = 0;
    for (const media::NalUnit &unit : media::splitNalUnits(test.pData, test.dwSize)) {
        const int type = unit.type(media::H264);
        if (type != media::H264Slice && type != media::H264IdrSlice)
            continue;
        SliceHeader header(unit);
        header.nextCode(); // first_mb_in_slice
        test.dwKind = type == media::H264IdrSlice || header.nextCode() % 5 == intraSliceType;
        test.dwSubKind = type;
        return;
    }
}

} // namespace vosk
