/*
 * Packs MP4 boxes into memory and compares their sizes, types and single fields with fixed
 * numbers. The helpers turn a box into a string and read it at byte positions, relying on the
 * big-endian size and the four-character type that each box starts with. Media data go through a
 * real file below HOME instead, because their size has to pass 32 bits. The last test looks at the
 * raw bytes around an allocated block.
 */
#include "Memory.h"
#include "mp4/CMP4MFPacker.h"
#include "mp4/PackerError.h"

#include <gtest/gtest.h>

#include <endian.h>
#include <fstream>

using namespace mp4;

namespace {

std::string written(CBox &box)
{
    BoxWriter out;
    EXPECT_EQ(box.PackBoxData(out), 0);
    return {out.data().begin(), out.data().end()};
}

// A position beyond the end makes copy throw; one exactly at the end gives 0.
uint32_t numberAt(const std::string &bytes, size_t position)
{
    uint32_t value = 0;
    bytes.copy(reinterpret_cast<char *>(&value), sizeof value, position);
    return be32toh(value);
}

std::string typeAt(const std::string &bytes, size_t position)
{
    return bytes.substr(position + 4, 4);
}

} // namespace

TEST(Boxes, HaveExactSizesAndOrder)
{
    const BoxStyle style, msnv{true, 0};
    CMovieBox movie(style);
    // Children are added in the reverse of their order in the file: the mvhd added last is written
    // first.
    movie.AddChild(std::make_unique<CMovieUuidBox>(msnv, "title"));
    CTrackHeaderBox &first = movie.AddChild(std::make_unique<CTrackHeaderBox>(style));
    movie.AddChild(std::make_unique<CEditBox>(style));
    CTrackHeaderBox &last = movie.AddChild(std::make_unique<CTrackHeaderBox>(style));
    movie.AddChild(std::make_unique<CMovieHeaderBox>(style));
    // The search runs the same way: null starts at the child added last, and a found child leads
    // on to those added before it.
    EXPECT_EQ(movie.FindChild(nullptr, code("tkhd")), &last);
    EXPECT_EQ(movie.FindChild(&last, code("tkhd")), &first);
    EXPECT_EQ(movie.FindChild(&first, code("tkhd")), nullptr);

    const std::string bytes = written(movie);
    EXPECT_EQ(numberAt(bytes, 0), bytes.size());
    // The children start behind the movie's own size and type: 8 + 108 + 92 + 48 + 92 + 168 makes
    // 516 bytes.
    size_t position = 8;
    const std::pair<const char *, uint32_t> children[] = {
        {"mvhd", 108}, {"tkhd", 92}, {"edts", 48}, {"tkhd", 92}, {"uuid", 80 + 2 * (19 + 5 + 20)}};
    for (const auto &[type, size] : children) {
        EXPECT_EQ(typeAt(bytes, position), type);
        EXPECT_EQ(numberAt(bytes, position), size) << type;
        position += size;
    }
    EXPECT_EQ(position, bytes.size());

    const CameraInfo camera{640, 480, 25};
    std::unique_ptr<CBox> boxes[] = {
        std::make_unique<CFileTypeBox>(style),
        std::make_unique<CFileTypeBox>(msnv),
        std::make_unique<CMediaHeaderBox>(style),
        std::make_unique<CHandlerBox>(style, code("vide")),
        std::make_unique<CVideoMediaHeaderBox>(style),
        std::make_unique<CSoundMediaHeaderBox>(style),
        std::make_unique<CDataReferenceBox>(style),
        std::make_unique<CCopyrightBox>(style, ""),
        std::make_unique<CUDTA_CAMERA>(style, camera),
        std::make_unique<CUDAT_STILLCAM>(style, camera, std::string(29, 'c')),
        std::make_unique<CUuidBox>(msnv),
        std::make_unique<CTrackUuidBox>(msnv),
    };
    // One size for each box above, in the same order. The msnv style makes the file type box 4
    // bytes longer, 28 instead of 24.
    const uint32_t sizes[] = {24, 28, 32, 45, 20, 16, 28, 15, 64, 116, 148, 52};
    for (size_t i = 0; i < std::size(boxes); ++i) {
        const std::string box = written(*boxes[i]);
        EXPECT_EQ(box.size(), sizes[i]) << typeAt(box, 0);
        EXPECT_EQ(numberAt(box, 0), box.size());
    }
}

TEST(Boxes, DescribeEachKindOfSample)
{
    const std::pair<uint32_t, size_t> sizes[] = {{code("raw "), 52},     {imaAdpcm, 124},     {msAdpcm, 154},
                                                 {code("samr"), 69},     {code("s263"), 117}, {code("jpeg"), 102},
                                                 {code("mp4a"), 16 + 87}};
    for (const auto &[type, size] : sizes) {
        CSampleDescriptionBox description({}, type);
        ASSERT_EQ(description.InitBoxData(0, type), 0);
        description.adpcm.coefficients.resize(14);
        if (description.esds)
            description.esds->decoderConfig = {0x12, 0x10};
        EXPECT_EQ(written(description).size(), size);
    }
    CSampleDescriptionBox unknown({}, code("????"));
    EXPECT_EQ(unknown.InitBoxData(0, code("????")), UnknownEntryType);
}

TEST(Boxes, KeepTablesOfSamples)
{
    CTimeToSampleBox durations({});
    // Only equal neighbours share a run, so 3000 appears twice, and a duration of 0 is stored as
    // 1. Four runs of 8 bytes behind a head of 16 make 48.
    for (const uint32_t duration : {3000, 3000, 3003, 3000, 0})
        durations.AddDuration(1, duration);
    const std::string runs = written(durations);
    const uint32_t expected[] = {48, 0x73747473, 0, 4, 2, 3000, 1, 3003, 1, 3000, 1, 1};
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_EQ(numberAt(runs, 4 * i), expected[i]);

    CSampleSizeBox sizes({});
    // While all sizes are equal, one number stands for them and the box keeps 20 bytes. The first
    // different size brings a table, here 4 entries of 4 bytes, 36 in all.
    sizes.AddSize(7);
    sizes.AddSize(7);
    EXPECT_EQ(written(sizes).size(), 20u);
    sizes.AddSize(8);
    sizes.AddSize(8);
    EXPECT_EQ(written(sizes).size(), 36u);

    CChunkOffsetBox offsets({});
    offsets.AddOffset(100);
    EXPECT_EQ(written(offsets).size(), 24u);
    offsets.AddOffset(200);
    offsets.AddOffset(0x100000000);
    const std::string narrow = written(offsets);
    // Three 32-bit offsets take 16 + 12 = 28 bytes, and a free box of 12 fills up to the 40 that
    // 64-bit offsets need. The width can thus change without moving what follows.
    EXPECT_EQ(numberAt(narrow, 0), 28u);
    EXPECT_EQ(typeAt(narrow, 28), "free");
    EXPECT_EQ(narrow.size(), 40u);
    offsets.has64Bits = true;
    const std::string wide = written(offsets);
    EXPECT_EQ(typeAt(wide, 0), "co64");
    EXPECT_EQ(numberAt(wide, 0), 40u);
    // The third 64-bit offset starts at 16 + 2 * 8 = 32, and its upper half is 1.
    EXPECT_EQ(numberAt(wide, 32), 1u);
}

TEST(Boxes, MediaDataGrowBeyond4Gigabytes)
{
    const std::string path = std::string(getenv("HOME")) + "/large";
    const std::vector<uint8_t> sample = {'s', 'a', 'm', 'p', 'l', 'e'};
    for (const bool hasReserve : {true, false}) {
        OutputFile file;
        ASSERT_TRUE(file.create(path.c_str()));
        CMediaDataBox media(file, hasReserve);
        // The box starts 10 bytes below the 32-bit limit. With the reserve its header has 16
        // bytes, which puts the sample at UINT32_MAX + 6; without it, append has to refuse.
        ASSERT_TRUE(media.open(UINT32_MAX - 10));
        uint64_t offset = 0;
        ASSERT_EQ(media.append(sample.data(), sample.size(), offset), hasReserve);
        if (!hasReserve)
            break;
        EXPECT_EQ(offset, UINT32_MAX + 6ull);
        ASSERT_TRUE(media.finish());
        std::ifstream written(path);
        written.seekg(UINT32_MAX - 10ll);
        const std::string bytes(std::istreambuf_iterator<char>(written), {});
        // A 32-bit size of 1 says that the real size follows the type: 16 + 6 = 22, or 0x16.
        EXPECT_EQ(bytes, std::string("\0\0\0\1mdat\0\0\0\0\0\0\0\x16sample", 22));
    }
}

TEST(Memory, LiesBetweenGuards)
{
    const MemoryBlock block(static_cast<uint8_t *>(MMemAlloc(nullptr, 5)));
    // The 5 bytes are rounded up to 8; that size is stored in front in little-endian order, and
    // the guards enclose these 8 bytes.
    EXPECT_EQ(std::string(reinterpret_cast<char *>(block.get()) - 8, 8), std::string("\x08\0\0\0AAAA", 8));
    EXPECT_EQ(std::string(reinterpret_cast<char *>(block.get()) + 8, 4), "AAAA");
    EXPECT_EQ(MMemAlloc(nullptr, UINT32_MAX), nullptr);
    MMemFree(nullptr, nullptr);
}
