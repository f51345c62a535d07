/*
 * Walks bit by bit through H.265 sequence and picture parameter sets: the first for the picture
 * size and frame interval, the second to see whether it is intact. Most values are thrown away,
 * but they must be read in the exact order and width of the standard, because the place of a field
 * depends on those before it. Both entry points hand one BitReader down through the helpers.
 * Values out of range end the parse early, while failed reads are asked for once, at the end.
 */
#include "HevcSets.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr uint32_t maxSubLayers = 3;
constexpr uint32_t maxReferencePictures = 16;
// Limits one step between pictures to 32768, so that a sum of 16 steps stays far inside the range
// of int.
constexpr uint32_t maxPictureDistance = 1 << 15;

// The pictures that a picture may refer to: how far they lie before and after it.
struct ReferenceSet
{
    // Signed distances, negative in before and positive in after, nearest first. The order
    // matters: the flags of a predicted set are matched to these pictures by index.
    std::vector<int> before, after;

    size_t size() const { return before.size() + after.size(); }
};

bool readHeader(BitReader &bits, uint32_t type)
{
    bits.skipBits(1);
    const bool hasType = bits.ReadBits(6) == type;
    bits.skipBits(9); // layer and temporal ids
    return hasType;
}

// The presence flags of all sub-layers come ahead of their data, so they are kept for the second
// loop. subLayers must not exceed maxSubLayers, the length of the arrays.
void skipProfileAndLevel(BitReader &bits, uint32_t subLayers)
{
    constexpr int profileBits = 88, levelBits = 8;
    bits.skipBits(profileBits + levelBits);
    bool hasProfile[maxSubLayers] = {}, hasLevel[maxSubLayers] = {};
    for (uint32_t i = 0; i < subLayers; ++i) {
        hasProfile[i] = bits.ReadFlag();
        hasLevel[i] = bits.ReadFlag();
    }
    // The flags are padded to eight pairs once there is a sub-layer: with 2 of them, 4 flag bits
    // and 12 more make 16.
    if (subLayers > 0)
        bits.skipBits(2 * int(8 - subLayers));
    for (uint32_t i = 0; i < subLayers; ++i)
        bits.skipBits((hasProfile[i] ? profileBits : 0) + (hasLevel[i] ? levelBits : 0));
}

void skipScalingLists(BitReader &bits)
{
    for (int size = 0; size < 4; ++size) {
        for (int matrix = 0; matrix < 6; matrix += size == 3 ? 3 : 1) {
            if (!bits.ReadFlag()) {
                bits.ReadUe(); // the matrix to copy
                continue;
            }
            if (size > 1)
                bits.ReadSe();
            // The shift gives 16, 64, 256 and 1024 for the four sizes, but no more than 64
            // coefficients are sent.
            for (int i = 0; i < std::min(64, 16 << 2 * size); ++i)
                bits.ReadSe();
        }
    }
}

// A set that is described by its difference to the one before.
bool readPredictedSet(BitReader &bits, const ReferenceSet &previous, ReferenceSet &set)
{
    const bool isBackwards = bits.ReadFlag();
    const uint32_t distance = bits.ReadUe() + 1;
    if (distance > maxPictureDistance)
        return false;
    const int shift = isBackwards ? -int(distance) : int(distance);

    // Whether the new set takes each picture of the previous one, and at last the picture that set belongs to.
    std::vector<bool> isTaken;
    // The second flag is in the stream only when the first is 0, which the short circuit follows.
    // The last round is for the previous set's own picture.
    for (size_t i = 0; i <= previous.size(); ++i)
        isTaken.push_back(bits.ReadFlag() || bits.ReadFlag());

    // Files a moved distance by its sign; 0 would be the current picture itself and is dropped.
    // With -1 and -3 before, a shift of -1 and all flags set, the calls give -2, -4 and -1, sorted
    // below to -1, -2, -4.
    const auto take = [&](int distance, size_t index) {
        if (isTaken[index] && distance < 0)
            set.before.push_back(distance);
        else if (isTaken[index] && distance > 0)
            set.after.push_back(distance);
    };
    for (size_t i = 0; i < previous.before.size(); ++i)
        take(previous.before[i] + shift, i);
    for (size_t i = 0; i < previous.after.size(); ++i)
        take(previous.after[i] + shift, previous.before.size() + i);
    take(shift, previous.size());
    // Restores nearest first, which the flags of the next predicted set count on.
    const auto isNearer = [](int a, int b) { return std::abs(a) < std::abs(b); };
    std::sort(set.before.begin(), set.before.end(), isNearer);
    std::sort(set.after.begin(), set.after.end(), isNearer);
    // Each prediction can add one picture, so the limit has to be checked again.
    return set.size() <= maxReferencePictures;
}

// A null `previous` marks the first set, which has no prediction flag in the stream, so none is
// read.
bool readReferenceSet(BitReader &bits, const ReferenceSet *previous, ReferenceSet &set)
{
    if (previous && bits.ReadFlag())
        return readPredictedSet(bits, *previous, set);
    const uint32_t before = bits.ReadUe(), after = bits.ReadUe();
    // Each count is checked alone first, as the sum of two huge ones could wrap round to a small
    // number.
    if (before > maxReferencePictures || after > maxReferencePictures || before + after > maxReferencePictures)
        return false;
    // Values are gaps to the picture before in the list, less one: 0 and 1 with direction -1 give
    // -1 and -3.
    const auto read = [&](uint32_t count, int direction, std::vector<int> &pictures) {
        int distance = 0;
        for (uint32_t i = 0; i < count; ++i) {
            distance += int(std::min(bits.ReadUe(), maxPictureDistance - 1)) + 1;
            pictures.push_back(direction * distance);
            bits.skipBits(1); // used_by_curr_pic_flag
        }
    };
    read(before, -1, set.before);
    read(after, 1, set.after);
    return true;
}

// A set states no length and may build on the one before, so each is decoded just to find where
// the next begins.
bool skipReferenceSets(BitReader &bits)
{
    const uint32_t count = bits.ReadUe();
    if (count > 64)
        return false;
    ReferenceSet previous;
    for (uint32_t i = 0; i < count; ++i) {
        ReferenceSet set;
        if (!readReferenceSet(bits, i > 0 ? &previous : nullptr, set))
            return false;
        previous = std::move(set);
    }
    return true;
}

bool skipBufferModel(BitReader &bits, uint32_t subLayers)
{
    const bool hasNal = bits.ReadFlag(), hasVcl = bits.ReadFlag();
    bool hasSubPictures = false;
    if (hasNal || hasVcl) {
        hasSubPictures = bits.ReadFlag();
        // That is 46 bits with sub-picture parameters and 23 without.
        bits.skipBits((hasSubPictures ? 19 : 0) + 8 + (hasSubPictures ? 4 : 0) + 15);
    }
    for (uint32_t layer = 0; layer <= subLayers; ++layer) {
        bool hasLowDelay = false;
        // The second flag is read only when the first is 0. If either is set, a duration takes the
        // place of the low-delay flag.
        if (bits.ReadFlag() || bits.ReadFlag()) // a fixed picture rate
            bits.ReadUe();
        else
            hasLowDelay = bits.ReadFlag();
        const uint32_t count = hasLowDelay ? 0 : bits.ReadUe();
        if (count > 31)
            return false;
        // The count is stored less one, and NAL and VCL have entries of their own: a count of 1
        // with both present makes 4 rounds.
        for (uint32_t i = 0; i < (count + 1) * (hasNal + hasVcl); ++i) {
            for (int field = 0; field < (hasSubPictures ? 4 : 2); ++field)
                bits.ReadUe();
            bits.skipBits(1);
        }
    }
    return true;
}

void skipWindow(BitReader &bits)
{
    if (bits.ReadFlag()) {
        for (int side = 0; side < 4; ++side)
            bits.ReadUe();
    }
}

// The video usability information.
bool readUsability(BitReader &bits, uint32_t subLayers, int64_t &frameInterval)
{
    skipDisplayInfo(bits);
    if (bits.ReadFlag()) { // where the chroma samples lie
        bits.ReadUe();
        bits.ReadUe();
    }
    bits.skipBits(3); // neutral_chroma_indication_flag, field_seq_flag, frame_field_info_present_flag
    skipWindow(bits);
    if (bits.ReadFlag()) {
        const uint64_t ticks = bits.ReadBits(32), ticksPerSecond = bits.ReadBits(32);
        // In units of 100 ns: 1001 ticks at 30000 a second give 333666. The product of 10000000
        // and a 32-bit number fits into 64 bits. A rate of 0 leaves the interval as it was.
        if (ticksPerSecond > 0)
            frameInterval = int64_t(10000000 * ticks / ticksPerSecond);
        if (bits.ReadFlag())
            bits.ReadUe(); // vui_num_ticks_poc_diff_one_minus1
        if (bits.ReadFlag() && !skipBufferModel(bits, subLayers))
            return false;
    }
    if (bits.ReadFlag()) { // bitstream_restriction_flag
        bits.skipBits(3);
        for (int field = 0; field < 5; ++field)
            bits.ReadUe();
    }
    return true;
}

} // namespace

std::optional<SpsInfo> ParseHevcSps(const media::NalUnit &unit)
{
    BitReader bits(unit.data, unit.size);
    if (!readHeader(bits, media::HevcSps))
        return {};
    bits.skipBits(4); // sps_video_parameter_set_id
    const uint32_t subLayers = bits.ReadBits(3);
    if (subLayers > maxSubLayers)
        return {};
    bits.skipBits(1); // sps_temporal_id_nesting_flag
    skipProfileAndLevel(bits, subLayers);
    bits.ReadUe(); // sps_seq_parameter_set_id
    if (bits.ReadUe() == 3)
        bits.skipBits(1); // separate_colour_plane_flag
    const uint32_t width = bits.ReadUe(), height = bits.ReadUe();
    if (width == 0 || width > SpsInfo::maxSide || height == 0 || height > SpsInfo::maxSide)
        return {};
    skipWindow(bits);
    bits.ReadUe(); // luma and chroma bit depth
    bits.ReadUe();
    // Kept because the long-term pictures further down are coded with this many bits.
    const uint32_t pictureOrderBits = bits.ReadUe() + 4;
    if (pictureOrderBits > 16)
        return {};
    // With the flag there is an entry for each layer; without it the loop starts at its last value
    // and reads a single one.
    for (uint32_t i = bits.ReadFlag() ? 0 : subLayers; i <= subLayers; ++i) {
        for (int field = 0; field < 3; ++field)
            bits.ReadUe();
    }
    const uint32_t minBlockBits = bits.ReadUe() + 3, blockBits = minBlockBits + bits.ReadUe();
    if (minBlockBits > 6 || blockBits > 6)
        return {};
    for (int field = 0; field < 4; ++field) // transform sizes and depths
        bits.ReadUe();
    if (bits.ReadFlag() && bits.ReadFlag())
        skipScalingLists(bits);
    bits.skipBits(2);      // amp_enabled_flag, sample_adaptive_offset_enabled_flag
    if (bits.ReadFlag()) { // pcm_enabled_flag
        bits.skipBits(8);
        bits.ReadUe();
        bits.ReadUe();
        bits.skipBits(1);
    }
    if (!skipReferenceSets(bits))
        return {};
    if (bits.ReadFlag()) { // long_term_ref_pics_present_flag
        const uint32_t count = bits.ReadUe();
        if (count > 32)
            return {};
        // A picture order number and a flag for each entry. The checks above limit this to 32 * 17
        // = 544 bits.
        bits.skipBits(int(count * (pictureOrderBits + 1)));
    }
    bits.skipBits(2); // sps_temporal_mvp_enabled_flag, strong_intra_smoothing_enabled_flag

    SpsInfo sps;
    sps.width = int(width);
    sps.height = int(height);
    if (bits.ReadFlag() && !readUsability(bits, subLayers, sps.frameInterval))
        return {};
    bits.skipBits(1); // sps_extension_present_flag
    // Asked once for all reads above, so values are used before it is known whether they were
    // really there. The range checks keep the loops short until then.
    return bits.hasFailed() ? std::nullopt : std::optional(sps);
}

// Keeps nothing from the set. It is walked up to the extension flags, and fails on a wrong type,
// tile counts out of range or a failed read.
bool isHevcPps(const media::NalUnit &unit)
{
    BitReader bits(unit.data, unit.size);
    if (!readHeader(bits, media::HevcPps))
        return false;
    bits.ReadUe(); // the ids of both sets
    bits.ReadUe();
    bits.skipBits(7); // dependent_slice_segments_enabled_flag to cabac_init_present_flag
    bits.ReadUe();    // default numbers of references
    bits.ReadUe();
    bits.ReadSe();    // init_qp_minus26
    bits.skipBits(2); // constrained_intra_pred_flag, transform_skip_enabled_flag
    if (bits.ReadFlag())
        bits.ReadUe(); // diff_cu_qp_delta_depth
    bits.ReadSe();     // chroma offsets
    bits.ReadSe();
    bits.skipBits(4); // pps_slice_chroma_qp_offsets_present_flag to transquant_bypass_enabled_flag
    const bool hasTiles = bits.ReadFlag();
    bits.skipBits(1); // entropy_coding_sync_enabled_flag
    if (hasTiles) {
        const uint32_t columns = bits.ReadUe(), rows = bits.ReadUe();
        if (columns > SpsInfo::maxSide || rows > SpsInfo::maxSide)
            return false;
        if (!bits.ReadFlag()) { // uniform_spacing_flag
            // Counts are stored less one, and the last column and row have no entry: 2 and 1 mean
            // 3 columns and 2 rows, with 3 sizes to read.
            for (uint32_t i = 0; i < columns + rows; ++i)
                bits.ReadUe();
        }
        bits.skipBits(1); // loop_filter_across_tiles_enabled_flag
    }
    bits.skipBits(1);      // pps_loop_filter_across_slices_enabled_flag
    if (bits.ReadFlag()) { // deblocking_filter_control_present_flag
        bits.skipBits(1);
        if (!bits.ReadFlag()) {
            bits.ReadSe();
            bits.ReadSe();
        }
    }
    if (bits.ReadFlag())
        skipScalingLists(bits);
    bits.skipBits(1); // lists_modification_present_flag
    bits.ReadUe();    // log2_parallel_merge_level_minus2
    bits.skipBits(1); // slice_segment_header_extension_present_flag
    if (bits.ReadFlag())
        bits.skipBits(8); // the extensions that follow
    return !bits.hasFailed();
}
