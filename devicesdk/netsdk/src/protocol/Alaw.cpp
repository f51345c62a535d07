/*
 * Converts between 16-bit linear samples and A-law bytes, one by one; decoding gives the middle of
 * the step in which the sample lay.
 */
#include "protocol/Alaw.h"

#include <algorithm>
#include <iterator>

namespace netsdk {

namespace {

// The magnitudes, of 12 bits, at which the segments end.
constexpr int segmentEnds[8] = {31, 63, 127, 255, 511, 1023, 2047, 4095};
constexpr std::uint8_t evenBits = 0x55; // inverted on the line
constexpr std::uint8_t positive = 0x80;

// For 1000 the magnitude is 125, the segment 2 and the mantissa 15, which makes 0xAF and,
// inverted, 0xFA. decode() turns that into 1008.
std::uint8_t encode(std::int16_t sample)
{
    // Mirrors negative samples so that -1 gives 0 and -32768 gives 4095, which still lies in the
    // last segment.
    const int magnitude = sample >= 0 ? sample >> 3 : -(sample >> 3) - 1;
    const int segment = int(std::lower_bound(std::begin(segmentEnds), std::end(segmentEnds), magnitude) - segmentEnds);
    // Segments 0 and 1 have the same step size, hence a shift of at least 1.
    const int mantissa = magnitude >> std::max(segment, 1) & 15;
    return std::uint8_t((segment << 4 | mantissa | (sample >= 0 ? positive : 0)) ^ evenBits);
}

std::int16_t decode(std::uint8_t byte)
{
    byte ^= evenBits;
    const int segment = byte >> 4 & 7;
    const int middle = (byte & 15) << 4 | 8; // of the step in which the sample lay
    const int magnitude = segment == 0 ? middle : (middle | 0x100) << (segment - 1);
    return std::int16_t(byte & positive ? magnitude : -magnitude);
}

} // namespace

std::uint16_t alaw_encode_buffer(const std::int16_t *samples, std::uint16_t count, std::uint8_t *bytes)
{
    if (!samples || !bytes)
        return 0;
    std::transform(samples, samples + count, bytes, encode);
    return count;
}

std::uint16_t alaw_decode_buffer(std::int16_t *samples, const std::uint8_t *bytes, std::uint16_t count)
{
    if (!samples || !bytes)
        return 0;
    std::transform(bytes, bytes + count, samples, decode);
    return count;
}

} // namespace netsdk
