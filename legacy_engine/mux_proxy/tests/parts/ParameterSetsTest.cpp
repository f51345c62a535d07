/*
 * Feeds H.264 and HEVC parameter sets to the parsers and checks the size and interval they report
 * and the sets they refuse. For the limits, a case changes a field or two of AvcFields or
 * HevcFields, and the makeSps overload for that type writes the set through BitWriter. The order
 * of its calls is the syntax of the bitstream, so none can be moved or dropped alone. Sets of real
 * encoders and small pictures made of bare units cover the rest.
 */
#include "BitWriter.h"

#include "codecs/HevcSets.h"
#include "codecs/ParameterSets.h"

#include <Footage/Footage.h>

#include <gtest/gtest.h>

namespace {

std::optional<SpsInfo> parse(uint32_t codec, const std::string &sets)
{
    return ParseHeader(codec, reinterpret_cast<const uint8_t *>(sets.data()), sets.size());
}

// The defaults give 120 * 16 = 1920 by 68 * 16 = 1088 pixels, and cropping 4 units of 2 rows
// leaves 1080. A frame takes two ticks of 1/50 s, which is 40 ms or 400000 units of 100 ns.
struct AvcFields
{
    uint32_t profile = 100;
    uint32_t chromaFormat = 1;
    uint32_t columns = 120, rows = 68; // macroblocks
    uint32_t croppedBottom = 4;
    uint32_t ticks = 1, ticksPerSecond = 50;
    // Puts 40 zeros before a number, more than the 32 that the longest 32-bit value needs.
    bool hasEndlessNumber = false;
    // Written as one less than the number of buffers: 31 announces 32, which is accepted, and 32
    // announces 33, which is not.
    uint32_t bufferCount = 0;
};

std::string makeSps(const AvcFields &fields)
{
    BitWriter sps;
    sps.bits(0x67, 8).bits(fields.profile, 8).bits(0, 8).bits(40, 8).ue(0);
    // Profile 66 goes without these fields, so the parser has to decide by the profile whether to
    // read them.
    if (fields.profile >= 100)
        sps.ue(fields.chromaFormat).ue(0).ue(0).bits(0, 2);
    sps.ue(0).ue(0).ue(2).ue(1).bits(0, 1).ue(fields.columns - 1).ue(fields.rows - 1).bits(3, 2);
    sps.bits(1, 1).ue(0).ue(0).ue(0).ue(fields.croppedBottom);
    // usability: no aspect ratio, overscan, signal type or chroma location; then the timing
    sps.bits(1, 1).bits(0, 4).bits(1, 1).bits(fields.ticks, 32).bits(fields.ticksPerSecond, 32).bits(1, 1);
    sps.bits(1, 1).bits(0, fields.hasEndlessNumber ? 40 : 0).ue(fields.bufferCount).bits(0, 8);
    for (uint32_t i = 0; i <= fields.bufferCount && i < 32; ++i)
        sps.ue(1000).ue(1000).bits(0, 1);
    return sps.bits(0, 20).bits(0, 4).unit();
}

struct HevcFields
{
    uint32_t subLayers = 0;
    uint32_t width = 1920;
    uint32_t before = 4, after = 0; // in the first reference set
    uint32_t predictedSets = 0;     // each with all pictures of the set before it and one more
};

std::string makeSps(const HevcFields &fields)
{
    BitWriter sps;
    // The unit header: type 33, layer 0 and a temporal id field of 1.
    sps.bits(33 << 9 | 1, 16).bits(0, 4).bits(fields.subLayers, 3).bits(1, 1);
    sps.bits(0, 32).bits(0, 32).bits(0, 32); // profile and level
    // With sub-layers there are always 8 pairs of flags, whatever their number. They are 0, so no
    // further profiles or levels follow.
    if (fields.subLayers)
        sps.bits(0, 16);
    sps.ue(0).ue(1).ue(fields.width).ue(1088).bits(0, 1).ue(0).ue(0).ue(4).bits(1, 1);
    for (uint32_t i = 0; i <= fields.subLayers; ++i)
        sps.ue(4).ue(0).ue(0);
    sps.ue(0).ue(3).ue(0).ue(3).ue(0).ue(0).bits(0, 4);
    sps.ue(1 + fields.predictedSets).ue(fields.before).ue(fields.after);
    // Stops at 17, one more than is accepted, so that a count near 2^32 can be announced without
    // writing its entries.
    for (uint32_t i = 0; i < fields.before + fields.after && i < 17; ++i)
        sps.ue(0).bits(1, 1);
    // A predicted set has a flag for each picture of the set before it and one more for that set's
    // own distance. All are 1, so each set grows by one: from 4 pictures, 12 sets lead to 16,
    // which is accepted, and 13 to 17.
    for (uint32_t set = 0, size = fields.before; set < fields.predictedSets; ++set, ++size) {
        sps.bits(1, 1).bits(1, 1).ue(0);
        for (uint32_t i = 0; i <= size; ++i)
            sps.bits(1, 1);
    }
    sps.bits(0, 3).bits(1, 1); // usability follows
    sps.bits(0, 8).bits(1, 1).bits(1, 32).bits(25, 32).bits(0, 3);
    return sps.bits(0, 1).unit();
}

// The caller has to name Fields, as a generic lambda does not reveal it. The type also selects the
// makeSps to call.
template <typename Fields, typename Change>
std::string changed(Change change)
{
    Fields fields;
    change(fields);
    return makeSps(fields);
}

} // namespace

TEST(ParameterSets, TellTheSizeAndIntervalOfPictures)
{
    const auto avc = [](auto change) { return changed<AvcFields>(change); };
    const auto hevc = [](auto change) { return changed<HevcFields>(change); };
    // Several cases sit right at a limit: cropping 544 units removes all 1088 rows, and 1025
    // columns are 16400 pixels. UINT32_MAX columns must be refused too, although 16 times that
    // wraps in 32 bits.
    const struct
    {
        uint32_t codec;
        std::string sets;
        int width, height; // 0: refused
        int64_t interval;
    } cases[] = {
        {media::H264, makeSps(AvcFields()), 1920, 1080, 400000},
        {media::H264, avc([](auto &f) { f.profile = 66; }), 1920, 1080, 400000},
        {media::H264, avc([](auto &f) { f.bufferCount = 31; }), 1920, 1080, 400000},
        {media::H264, avc([](auto &f) { f.bufferCount = 32; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.profile = 244; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.chromaFormat = 4; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.croppedBottom = 544; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.columns = 1025, f.rows = 100; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.columns = UINT32_MAX, f.rows = UINT32_MAX; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.columns = 2, f.rows = 100; }), 0, 0, 0},
        {media::H264, avc([](auto &f) { f.ticks = 0; }), 0, 0, 0},
        {media::H264, std::string("\0\0\1\x67\x42\0\x28\0\0\0\0\0\0", 13), 0, 0, 0},
        {media::H264, std::string("\0\0\1\x68\xCE\x3C\x80", 7), 0, 0, 0}, // no sequence parameter set
        {media::H264, avc([](auto &f) { f.hasEndlessNumber = true; }), 0, 0, 0},
        {media::Hevc, makeSps(HevcFields()), 1920, 1088, 400000},
        {media::Hevc, hevc([](auto &f) { f.subLayers = 3; }), 1920, 1088, 400000},
        {media::Hevc, hevc([](auto &f) { f.subLayers = 4; }), 0, 0, 0},
        {media::Hevc, hevc([](auto &f) { f.width = 16385; }), 0, 0, 0},
        {media::Hevc, hevc([](auto &f) { f.before = 16; }), 1920, 1088, 400000},
        {media::Hevc, hevc([](auto &f) { f.before = 17; }), 0, 0, 0},
        {media::Hevc, hevc([](auto &f) { f.before = UINT32_MAX - 3; }), 0, 0, 0},
        {media::Hevc, hevc([](auto &f) { f.predictedSets = 12; }), 1920, 1088, 400000},
        {media::Hevc, hevc([](auto &f) { f.predictedSets = 13; }), 0, 0, 0}, // 17 pictures
        {media::Hevc, makeSps(HevcFields()) + std::string("\0\0\1\x44\1", 5), 0, 0, 0},
        {media::Hevc, makeSps(HevcFields()) + std::string("\0\0\1\x42\x09", 5), 1920, 1088, 400000}, // a further layer
    };
    for (const auto &test : cases) {
        // The index tells which case failed. The subtraction needs test to be a reference into the
        // array, not a copy.
        SCOPED_TRACE(&test - cases);
        const std::optional<SpsInfo> info = parse(test.codec, test.sets);
        ASSERT_EQ(info.has_value(), test.width > 0);
        if (info) {
            EXPECT_EQ(info->width, test.width);
            EXPECT_EQ(info->height, test.height);
            EXPECT_EQ(info->frameInterval, test.interval);
        }
    }
}

TEST(ParameterSets, OfRealEncodersAreReadToTheirEnd)
{
    for (const auto codec : {footage::VideoCodec::H264, footage::VideoCodec::H265}) {
        const footage::Clip &clip = footage::video(footage::Scene::Yard, footage::Quality::High, codec);
        const std::optional<SpsInfo> info = parse(clip.codec, clip.config);
        ASSERT_TRUE(info);
        EXPECT_EQ(info->width, clip.width);
        EXPECT_EQ(info->height, clip.height);
        for (const media::NalUnit &unit :
             media::splitNalUnits(reinterpret_cast<const uint8_t *>(clip.config.data()), clip.config.size())) {
            const int type = unit.type(clip.codec);
            // Each shorter piece of a sequence parameter set, type 7 in H.264 and 33 in HEVC, must
            // be refused. A parser that stopped once it had the size and timing would accept some
            // of them.
            for (size_t size = 1; size < unit.size && (type == 7 || type == 33); ++size)
                EXPECT_FALSE(type == 7 ? ParseAvcSps({unit.data, size}).has_value()
                                       : ParseHevcSps({unit.data, size}).has_value());
        }
    }
}

TEST(ParameterSets, AndPicturesTellWhereDecodingCanBegin)
{
    const auto begins = [](uint32_t codec, std::initializer_list<int> types) {
        std::string picture;
        // H.264 keeps the type in the low bits of the header byte, HEVC one bit higher.
        for (const int type : types)
            picture += std::string(2, '\0') + '\1' + char(codec == media::Hevc ? type << 1 : type) + "\1unit";
        return isEntryPoint(codec, reinterpret_cast<const uint8_t *>(picture.data()), picture.size());
    };
    // Behind a video parameter set, type 32, only types 19 to 21 count, which are the IDR and CRA
    // pictures; 16 to 18 do not.
    for (int type = 0; type < 48; ++type)
        EXPECT_EQ(begins(media::Hevc, {32, type}), type >= 19 && type <= 21) << type;
    EXPECT_TRUE(begins(media::H264, {9, 7, 8, 6, 5}));
    // The first slice decides: type 1 comes before the 5.
    EXPECT_FALSE(begins(media::H264, {9, 1, 5}));
    // Parameter sets without a picture are no place to begin.
    EXPECT_FALSE(begins(media::H264, {7, 8}));
}
