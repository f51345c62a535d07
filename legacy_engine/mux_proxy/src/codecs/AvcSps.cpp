/*
 * Reads an H.264 sequence parameter set field by field to get the picture size and, where it is
 * told, the frame interval. Fields have no fixed place, so each helper must consume exactly its
 * own bits, even of values that nobody needs, or all later ones are misread. Values out of range
 * end the parsing at once. Reading past the end only sets the reader's failure state, which
 * `ParseAvcSps` checks last.
 */
#include "AvcSps.h"

#include <algorithm>

namespace {

constexpr uint32_t profiles[] = {66, 77, 88, 100, 110, 118, 122, 128, 144};
constexpr uint32_t multiViewProfiles[] = {118, 128};
// The listed profiles from this number on have the additional fields that `readHighProfileFields`
// reads.
constexpr uint32_t firstHighProfile = 100;

template <size_t count>
bool contains(const uint32_t (&values)[count], uint32_t value)
{
    return std::find(values, values + count, value) != values + count;
}

void skipScalingList(BitReader &bits, int size)
{
    uint32_t last = 8;
    for (int i = 0; i < size; ++i) {
        const uint32_t next = (last + uint32_t(bits.ReadSe())) & 0xFF;
        // A value of 0 ends the list early, and no more codes follow for it. A first difference of
        // -8 does so at once, as the list starts from 8.
        if (next == 0)
            return;
        last = next;
    }
}

bool readHighProfileFields(BitReader &bits, uint32_t &chromaFormat)
{
    chromaFormat = bits.ReadUe();
    if (chromaFormat > 3)
        return false;
    if (chromaFormat == 3)
        bits.skipBits(1); // separate_colour_plane_flag
    const uint32_t lumaDepth = bits.ReadUe(), chromaDepth = bits.ReadUe();
    if (lumaDepth > 4 || chromaDepth > 4)
        return false;
    bits.skipBits(1);      // qpprime_y_zero_transform_bypass_flag
    if (bits.ReadFlag()) { // seq_scaling_matrix_present_flag
        for (int i = 0; i < 8; ++i) {
            if (bits.ReadFlag())
                skipScalingList(bits, i < 6 ? 16 : 64);
        }
    }
    return true;
}

bool skipPictureOrder(BitReader &bits)
{
    const uint32_t type = bits.ReadUe();
    if (type == 0)
        return bits.ReadUe() <= 12; // log2_max_pic_order_cnt_lsb_minus4
    if (type == 1) {
        bits.skipBits(1); // delta_pic_order_always_zero_flag
        bits.ReadSe();
        bits.ReadSe();
        const uint32_t cycleLength = bits.ReadUe();
        if (cycleLength > 255)
            return false;
        for (uint32_t i = 0; i < cycleLength; ++i)
            bits.ReadSe();
    }
    // Type 2 has no fields of its own, so nothing is read for it.
    return type <= 2;
}

bool crop(BitReader &bits, uint32_t chromaFormat, uint32_t fieldFactor, uint64_t &width, uint64_t &height)
{
    const uint64_t left = bits.ReadUe(), right = bits.ReadUe(), top = bits.ReadUe(), bottom = bits.ReadUe();
    // Offsets count chroma samples, which are two pixels wide in formats 1 and 2 and two high in
    // format 1 only. For 1088 rows of frames in format 1, a bottom offset of 4 removes 8 and
    // leaves 1080.
    const uint64_t columns = (left + right) * (chromaFormat == 1 || chromaFormat == 2 ? 2 : 1);
    const uint64_t rows = (top + bottom) * (chromaFormat == 1 ? 2 : 1) * fieldFactor;
    // Checked before the subtraction, which would wrap around in unsigned numbers. At least one
    // row and column remain.
    if (columns >= width || rows >= height)
        return false;
    width -= columns;
    height -= rows;
    return true;
}

bool skipBufferModel(BitReader &bits)
{
    const uint32_t count = bits.ReadUe();
    if (count > 31)
        return false;
    bits.skipBits(8);
    // The count is stored less one, so 0 still means one entry.
    for (uint32_t i = 0; i <= count; ++i) {
        bits.ReadUe();
        bits.ReadUe();
        bits.skipBits(1);
    }
    bits.skipBits(20);
    return true;
}

// The video usability information.
bool readUsability(BitReader &bits, int64_t &frameInterval)
{
    skipDisplayInfo(bits);
    if (bits.ReadFlag()) {
        const uint32_t top = bits.ReadUe(), bottom = bits.ReadUe(); // where the chroma samples lie
        if (top > 5 || bottom > 5)
            return false;
    }
    if (bits.ReadFlag()) {
        const uint64_t ticks = bits.ReadBits(32), ticksPerSecond = bits.ReadBits(32);
        if (ticks == 0 || ticksPerSecond == 0)
            return false;
        // 1 tick at 50 per second gives 400000, which is 40 ms. When the rate is not fixed, the
        // interval stays 0. The product of a 32-bit number and 20000000 fits in 64 bits.
        if (bits.ReadFlag())                                            // fixed_frame_rate_flag
            frameInterval = int64_t(20000000 * ticks / ticksPerSecond); // a tick for each field
    }
    bool hasBufferModel = false;
    for (int i = 0; i < 2; ++i) {
        if (bits.ReadFlag()) {
            hasBufferModel = true;
            if (!skipBufferModel(bits))
                return false;
        }
    }
    // The low delay flag is there only when at least one of the two buffer models was.
    bits.skipBits(hasBufferModel ? 2 : 1); // low_delay_hrd_flag, pic_struct_present_flag
    if (!bits.ReadFlag())
        return true;

    bits.skipBits(1); // motion_vectors_over_pic_boundaries_flag
    for (int i = 0; i < 4; ++i) {
        if (bits.ReadUe() > 16)
            return false;
    }
    const uint32_t reorderedFrames = bits.ReadUe();
    // After a failed read both numbers are 0 and this passes; the caller notices the failure.
    return bits.ReadUe() >= reorderedFrames;
}

} // namespace

void skipDisplayInfo(BitReader &bits)
{
    constexpr uint32_t explicitAspectRatio = 255;
    // Only this value is followed by a width and a height of 16 bits each.
    if (bits.ReadFlag() && bits.ReadBits(8) == explicitAspectRatio)
        bits.skipBits(32);
    if (bits.ReadFlag())
        bits.skipBits(1); // overscan_appropriate_flag
    if (bits.ReadFlag()) {
        bits.skipBits(4);
        if (bits.ReadFlag())
            bits.skipBits(24); // colours
    }
}

std::optional<SpsInfo> ParseAvcSps(const media::NalUnit &unit)
{
    BitReader bits(unit.data, unit.size);
    // The unit begins with its header byte: one bit, two for the reference level and five for the
    // type.
    bits.skipBits(1);
    const bool isReference = bits.ReadBits(2) != 0;
    const uint32_t type = bits.ReadBits(5), profile = bits.ReadBits(8);
    if (!isReference || (type != media::H264Sps && type != media::H264SubsetSps) || !contains(profiles, profile))
        return {};
    bits.skipBits(16); // constraints and level
    if (bits.ReadUe() > 31)
        return {};

    // Profiles below 100 do not tell the format. Cropping needs it, and 1 is what they imply.
    uint32_t chromaFormat = 1;
    if (profile >= firstHighProfile && !readHighProfileFields(bits, chromaFormat))
        return {};
    if (bits.ReadUe() > 12 || !skipPictureOrder(bits))
        return {};
    bits.ReadUe();    // max_num_ref_frames
    bits.skipBits(1); // gaps_in_frame_num_value_allowed_flag
    // Sizes count blocks of 16 pixels, less one: 119 gives 1920 and 67 gives 1088. The `1ull`
    // makes the sum 64 bits wide, so a huge code cannot wrap to a small size.
    uint64_t width = (bits.ReadUe() + 1ull) * 16, height = (bits.ReadUe() + 1ull) * 16;
    // Without the flag, the height counts the rows of a field and is doubled. One more flag is
    // then present, so the same factor is also the number of bits to skip.
    const uint32_t fieldFactor = bits.ReadFlag() ? 1 : 2;
    height *= fieldFactor;
    bits.skipBits(fieldFactor); // mb_adaptive_frame_field_flag, direct_8x8_inference_flag
    if (bits.ReadFlag() && !crop(bits, chromaFormat, fieldFactor, width, height))
        return {};
    if (std::min(width, height) < 20 || std::max(width, height) > SpsInfo::maxSide || width > 18 * height ||
        height > 18 * width)
        return {};

    SpsInfo info{int(width), int(height)};
    if (bits.ReadFlag() && !readUsability(bits, info.frameInterval))
        return {};
    // In the multi-view profiles more data may follow here, so the end is not checked. For them
    // the failure state below is the only sign of data that was too short.
    if (!contains(multiViewProfiles, profile) && !bits.ReadTrailingBits())
        return {};
    return bits.hasFailed() ? std::nullopt : std::optional(info);
}
