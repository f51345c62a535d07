#include "mp4/CMP4MFPacker.h"
#include "mp4/PackerError.h"

#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>

#include <gmock/gmock.h>

#include <fstream>

using namespace mp4;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Converts milliseconds to the units in which the packer takes its times.
constexpr double millisecond = unitsPerSecond / 1000;

const uint8_t *bytesOf(const std::string &data)
{
    return reinterpret_cast<const uint8_t *>(data.data());
}

class PackerTest : public testing::Test
{
protected:
    // Writes the clip's first two groups of pictures.
    void writeVideo(CMP4MFPacker &packer) const
    {
        for (int i = 0; i < 60; ++i) {
            const footage::Frame &frame = video.frames[i];
            const double time = frame.time * millisecond;
            // A failed ASSERT leaves just this function, so the calling test still goes on to
            // Close. Both times are the same, as no picture is reordered here.
            ASSERT_EQ(packer.WriteVideoSample(bytesOf(frame.data), int(frame.data.size()), frame.isKey, time, time), 0);
        }
    }

    std::string read() const
    {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // What the ffprobe program tells of the file.
    std::string probe(const std::string &arguments) const
    {
        const std::string output = path + ".txt";
        // With csv=p=0 the answer has bare values without section names, so it can be compared as
        // text. The program must be on the PATH.
        EXPECT_EQ(system(("ffprobe -v error -of csv=p=0 " + arguments + " " + path + " > " + output).c_str()), 0);
        std::ifstream file(output);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const std::string path = std::string(getenv("HOME")) + "/out.mp4";
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    // The height comes before the width. The value is built from video, which therefore has to be
    // declared first.
    const VideoParam videoConfig{VideoParam::H264, video.height, video.width};
};

} // namespace

TEST_F(PackerTest, WritesTheMovieWhereItIsWanted)
{
    const struct
    {
        int options;
        const char *brand;
        size_t moviePosition; // 0: behind the media
    } cases[] = {{0, "isom", 0},
                 {BoxStyle::FrontLayout, "3gr6", 24},
                 {BoxStyle::QuickTime, "qt  ", 0},
                 {BoxStyle::LocalTime, "mp42", 0},
                 {BoxStyle::SlicesOnly, "isom", 0}};
    for (const auto &test : cases) {
        SCOPED_TRACE(test.options);
        CMP4MFPacker packer(false, {}, false, test.options);
        // With FrontLayout the movie must fit into the room that follows from this estimate, so it
        // covers the whole 4000 ms of the 60 pictures.
        packer.EstimateHeaderSize(4000, &videoConfig, nullptr);
        EXPECT_EQ(packer.SetCopyright("nobody", 6), 0);
        ASSERT_EQ(packer.Open(path.c_str()), 0);
        ASSERT_EQ(packer.SetVideoConfig(videoConfig), 0);
        packer.AddMovieHeader();
        writeVideo(packer);
        EXPECT_EQ(packer.Close(), 0);

        EXPECT_EQ(footage::countVideoFrames(path), 60);
        EXPECT_NEAR(footage::durationOf(path), 4000, 1);
        const std::string file = read();
        // The major brand lies behind the size and type of the first box, at byte 8.
        EXPECT_EQ(file.substr(8, 4), test.brand);
        // What counts is whether the position is above 0; the 24 itself is not compared.
        EXPECT_EQ(file.find("moov") < file.find("mdat"), test.moviePosition > 0);
        EXPECT_EQ(file.substr(file.size() - 6), "nobody");
    }
}

TEST_F(PackerTest, RefusesAMovieThatDoesNotFitInFront)
{
    CMP4MFPacker packer(false, {}, false, BoxStyle::FrontLayout);
    // An estimate of 40 ms leaves too little room for the tables of 60 pictures. Close must then
    // report the failure and leave no moov in the file.
    packer.EstimateHeaderSize(40, &videoConfig, nullptr);
    ASSERT_EQ(packer.Open(path.c_str()), 0);
    ASSERT_EQ(packer.SetVideoConfig(videoConfig), 0);
    packer.AddMovieHeader();
    writeVideo(packer);
    EXPECT_EQ(packer.Close(), MovieFailed);
    EXPECT_EQ(read().find("moov"), std::string::npos);
}

// Pictures after it are shown when they should be, whatever becomes of a sample.
TEST_F(PackerTest, KeepsItsTablesWhenASampleFails)
{
    const std::string &key = video.frames[0].data, &plain = video.frames[1].data;
    const std::string damaged = "no start code";
    std::string large; // does not wait in memory
    // Repeating a whole picture keeps the sample well-formed, so it gets past the search for start
    // codes and fails on the file instead.
    while (large.size() < 100000)
        large += plain;
    CMP4MFPacker packer;
    ASSERT_EQ(packer.Open(path.c_str()), 0);
    ASSERT_EQ(packer.SetVideoConfig(videoConfig), 0);
    packer.AddMovieHeader();
    const auto write = [&](const std::string &data, int time) {
        return packer.WriteVideoSample(bytesOf(data), int(data.size()), false, time * millisecond, time * millisecond);
    };
    EXPECT_EQ(write(video.config, 0), EmptySample);
    EXPECT_EQ(write(key, 0), 0);
    EXPECT_EQ(write(damaged, 100), NoStartCode);
    {
        // The limit allows 10 bytes beyond the present file. It ends with this block, so the
        // samples after it can be written again.
        const footage::FileSizeLimit limit(read().size() + 10);
        EXPECT_EQ(write(large, 200), FileError);
    }
    EXPECT_EQ(write(plain, 300), 0);
    EXPECT_EQ(write(plain, 250), 0); // times never go back
    EXPECT_EQ(write(plain, 500), 0);
    EXPECT_EQ(packer.Close(), 0);
    // The failed samples at 100 and 200 leave no entry, so the key picture lasts 300 ms. The step
    // from 300 back to 250 becomes a single tick, about 11 microseconds, as on a 90000 Hz clock.
    // The next step is measured from the time given last, 500 - 250 = 250 ms, and gives 0.300011 +
    // 0.25 = 0.550011.
    EXPECT_EQ(probe("-show_entries packet=pts_time"), "0.000000\n0.300000\n0.300011\n0.550011\n");
}

TEST_F(PackerTest, TellsTheLengthOfMoreThanHalfADay)
{
    CMP4MFPacker packer;
    ASSERT_EQ(packer.Open(path.c_str()), 0);
    ASSERT_EQ(packer.SetVideoConfig(videoConfig), 0);
    packer.AddMovieHeader();
    // At 90000 ticks a second, one step of 7 hours is 2268000000 ticks and still fits in 32
    // unsigned bits, but 14 hours are 4536000000 and do not. Sums of durations therefore need 64
    // bits.
    for (const double hours : {0, 7, 14}) {
        const std::string &data = video.frames[0].data;
        const double time = hours * 3600 * unitsPerSecond;
        ASSERT_EQ(packer.WriteVideoSample(bytesOf(data), int(data.size()), true, time, time), 0);
    }
    EXPECT_EQ(packer.Close(), 0);
    // The last picture has no successor to end it, so it lasts as long as the one before.
    EXPECT_EQ(probe("-show_entries stream=duration:format=duration"), "75600.000000\n75600.000000\n"); // 3 * 7 hours
    EXPECT_EQ(probe("-show_entries packet=pts_time"), "0.000000\n25200.000000\n50400.000000\n");
}

TEST_F(PackerTest, KeepsTheOrderInWhichPicturesAreShown)
{
    CMP4MFPacker packer;
    ASSERT_EQ(packer.Open(path.c_str()), 0);
    ASSERT_EQ(packer.SetVideoConfig(videoConfig), 0);
    packer.AddMovieHeader();
    // Listed in the order of decoding, one picture every 40 ms. The third is decoded at 80 and
    // shown at 160, while the fourth and fifth are shown 40 ms before their decoding times of 120
    // and 160. The difference between the two times can thus have either sign.
    const int showingTimes[] = {0, 40, 160, 80, 120};
    for (int i = 0; i < 5; ++i) {
        const std::string &data = video.frames[i].data;
        ASSERT_EQ(packer.WriteVideoSample(bytesOf(data), int(data.size()), i == 0, showingTimes[i] * millisecond,
                                          i * 40 * millisecond),
                  0);
    }
    EXPECT_EQ(packer.Close(), 0);
    EXPECT_EQ(probe("-show_entries packet=pts_time"), "0.000000\n0.040000\n0.160000\n0.080000\n0.120000\n");
}

TEST_F(PackerTest, DescribesEachCodecSoThatPlayersKnowIt)
{
    // The extra data of a WAVE format, which begin with the samples per block: (256 - 4) * 2 + 1 =
    // 505 for IMA and (256 - 7) * 2 + 2 = 500 for MS. MS goes on with 7 pairs of coefficients,
    // negative ones in two's complement, such as 65280 for -256. The settings below point to these
    // arrays and give their lengths in bytes, 2 and 32.
    const uint16_t ima[] = {505}, ms[] = {500, 7, 256, 0, 512, 65280, 0, 0, 192, 64, 240, 0, 460, 65328, 392, 65304};
    // Behind the bits per sample come the bytes per second and the block size: 8000 samples a
    // second in blocks of 505 samples and 256 bytes make 4055.
    const std::pair<AudioParam, const char *> sounds[] = {
        {{AudioParam::AmrNarrowBand, 1, 8000, 16}, "amr_nb,8000,1"},
        {{AudioParam::Mp3, 2, 44100, 16}, "mp3,44100,2"},
        {{AudioParam::ImaAdpcm, 1, 8000, 4, 4055, 256, 2, ima}, "adpcm_ima_wav,8000,1"},
        {{AudioParam::MsAdpcm, 1, 8000, 4, 4096, 256, 32, ms}, "adpcm_ms,8000,1"},
        {{AudioParam::Uncompressed, 1, 8000, 8, 8000, 1}, "pcm_u8,8000,1"},
        {{AudioParam::PcmBigEndian, 2, 48000, 16, 192000, 4}, "pcm_s16be,48000,2"},
        {{AudioParam::PcmLittleEndian, 1, 16000, 16, 32000, 2}, "pcm_s16le,16000,1"},
        {{AudioParam::G711U, 1, 8000, 8, 8000, 1}, "pcm_mulaw,8000,1"},
        {{AudioParam::G711A, 1, 8000, 8, 8000, 1}, "pcm_alaw,8000,1"}};
    for (const auto &[config, expected] : sounds) {
        CMP4MFPacker packer;
        ASSERT_EQ(packer.Open(path.c_str()), 0);
        ASSERT_EQ(packer.SetAudioConfig(config), 0);
        packer.AddMovieHeader();
        // 512 bytes are a whole number of blocks for each block size above, two for ADPCM, and
        // last 64 ms at 8000 bytes a second. The content is filler, since the description is what
        // is checked.
        const std::string block(512, '\x34');
        for (int i = 0; i < 10; ++i)
            EXPECT_EQ(packer.WriteAudioSample(bytesOf(block), int(block.size()), i * 64 * millisecond), 0);
        EXPECT_EQ(packer.Close(), 0);
        EXPECT_THAT(probe("-show_entries stream=codec_name,sample_rate,channels"), HasSubstr(expected));
    }

    const std::pair<int, const char *> pictures[] = {{VideoParam::Mpeg4, "mpeg4"},
                                                     {VideoParam::H263, "h263"},
                                                     {VideoParam::MotionJpeg, "mjpeg"},
                                                     {VideoParam::H264MultiView, "h264"}};
    for (const auto &[codec, expected] : pictures) {
        CMP4MFPacker packer(codec == VideoParam::Mpeg4); // in the style of MSNV
        ASSERT_EQ(packer.Open(path.c_str()), 0);
        ASSERT_EQ(packer.SetVideoConfig({codec, 360, 640}), 0);
        packer.AddMovieHeader();
        // H.264 takes its parameter sets from the samples, so multi-view needs a real key picture.
        // The made-up sample has an MPEG-4 header and a picture start code; its length is given
        // because the text contains zeros.
        const std::string sample = codec == VideoParam::H264MultiView
                                       ? video.frames[0].data
                                       : std::string("\0\0\1\xB0\1\0\0\1\xB6\x10", 10) + std::string(100, 'x');
        for (int i = 0; i < 3; ++i)
            packer.WriteVideoSample(bytesOf(sample), int(sample.size()), true, i * 40 * millisecond,
                                    i * 40 * millisecond);
        EXPECT_EQ(packer.Close(), 0);
        EXPECT_THAT(probe("-show_entries stream=codec_name"), HasSubstr(expected));
    }
}

TEST_F(PackerTest, KeepsMpeg4HeadersThatComeAlone)
{
    CMP4MFPacker packer;
    ASSERT_EQ(packer.Open(path.c_str()), 0);
    ASSERT_EQ(packer.SetVideoConfig({VideoParam::Mpeg4, 360, 640}), 0);
    packer.AddMovieHeader();
    const std::string headers("\0\0\1\xB0headers", 11), picture("\0\0\1\xB6picture", 11);
    // EmptySample means that no picture was stored, not that the headers are lost: they must be in
    // the file although the picture comes without them.
    EXPECT_EQ(packer.WriteVideoSample(bytesOf(headers), int(headers.size()), true, 0, 0), EmptySample);
    EXPECT_EQ(packer.WriteVideoSample(bytesOf(picture), int(picture.size()), true, 0, 0), 0);
    EXPECT_EQ(packer.Close(), 0);
    EXPECT_THAT(read(), HasSubstr(headers));
}

TEST_F(PackerTest, ReportsMisuse)
{
    CMP4MFPacker packer;
    EXPECT_EQ(packer.Close(), FileError);
    EXPECT_EQ(packer.Open(nullptr), InvalidArgument);
    EXPECT_EQ(packer.Open("/no/such/folder/file"), CreatingFailed);
    {
        // Ten bytes cannot hold the file type box, so Open fails after the file was created. The
        // packer must not count as open then, and the next Open has to succeed.
        const footage::FileSizeLimit limit(10);
        EXPECT_EQ(packer.Open(path.c_str()), FileTypeFailed);
        EXPECT_EQ(packer.Close(), FileError);
    }
    ASSERT_EQ(packer.Open(path.c_str()), 0);
    EXPECT_EQ(packer.SetVideoConfig({}), InvalidArgument);
    EXPECT_EQ(packer.SetAudioConfig({}), InvalidArgument);
    EXPECT_EQ(packer.SetAuxInfo(nullptr), InvalidArgument);
    EXPECT_EQ(packer.SetOmitLastDuration(true), NoTrack);
    // The refused settings above must not have created a track.
    EXPECT_EQ(packer.WriteAudioSample(bytesOf("x"), 1, 0), NoTrack);
    ASSERT_EQ(packer.SetVideoConfig(videoConfig), 0);
    EXPECT_EQ(packer.WriteVideoSample(nullptr, 1, true, 0, 0), InvalidArgument);
    packer.AddMovieHeader();
    EXPECT_EQ(packer.Close(), MovieFailed); // without a sample there are no parameter sets
}
