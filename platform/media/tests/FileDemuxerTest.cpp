/*
 * Checks FileDemuxer on files that the ffmpeg program makes when a test runs: the times of
 * reordered frames, how far it reads ahead, cut files, and the description of HE-AAC. Each test
 * makes its own files through make(), so none depends on another. Most expectations follow from
 * the common source of 500 frames at 25 per second, which puts frame n at n * 40 ms. One test
 * opens its file through an InputOpener of its own to watch the reading position.
 */
#include <PlatformMedia/FileDemuxer.h>

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

// Makes a file with the ffmpeg program, and returns its path.
std::string make(const std::string &name, const std::string &arguments)
{
    // HOME must be set, and must not hold a file of this name yet: ffmpeg asks before it
    // overwrites one.
    const std::string path = std::string(getenv("HOME")) + '/' + name;
    // An ASSERT would not compile here, because the function returns a value.
    EXPECT_EQ(
        system(
            ("ffmpeg -v error -f lavfi -i testsrc2=size=160x90:rate=25:duration=20 " + arguments + ' ' + path).c_str()),
        0);
    return path;
}

} // namespace

// Files hold frames in the order of decoding, but the n-th is to be shown n-th.
TEST(FileDemuxer, FramesRiseInStepWithTheSoundWhateverTheirOrderAndRate)
{
    std::vector<int> steady, variable; // numbers of the source's frames
    for (int frame = 0; frame < 500; ++frame) {
        steady.push_back(frame);
        // Between frames 100 and 350 only each fifteenth stays, which leaves gaps of 600 ms. The
        // filter below must select the same frames; its plus signs mean "or".
        if (frame < 100 || frame > 350 || frame % 15 == 0)
            variable.push_back(frame);
    }
    // With vfr the gaps stay. A constant rate would fill them with repeated frames.
    const std::string drop = "-vf \"select='lt(n,100)+gt(n,350)+not(mod(n,15))'\" -vsync vfr ";
    // B-frames make the order of decoding differ from that of showing.
    const std::string h264 = "-c:v libx264 -bf 3 -g 50";
    const std::pair<std::string, const std::vector<int> &> cases[] = {
        {make("steady.mp4", h264), steady},
        {make("open.mp4", "-c:v libx265 -x265-params log-level=none:keyint=50:bframes=4"), steady},
        {make("variable.mp4", drop + h264), variable},
        {make("variable.mkv", drop + h264), variable},
        {make("variable.ts", drop + h264), variable},
    };
    for (const auto &[path, frames] : cases) {
        SCOPED_TRACE(path);
        const auto file = media::FileDemuxer::open(path);
        ASSERT_TRUE(file);
        for (const int frame : frames) {
            const std::optional<media::Sample> sample = file->next();
            ASSERT_TRUE(sample);
            // In the variable files, sample 100 is frame 105, due at 4200 ms. The tolerance of 1
            // ms allows for containers that round times.
            ASSERT_NEAR(sample->time, frame * 40, 1);
        }
        EXPECT_FALSE(file->next());
        EXPECT_FALSE(file->isDamaged());
    }
}

TEST(FileDemuxer, FramesDoNotWaitForTheEndOfTheSound)
{
    struct Input final : media::InputStream
    {
        Input(const std::string &path, int64_t &position) : file(path, std::ios::binary), position(position) {}
        int read(uint8_t *buffer, int capacity) override
        {
            const auto count = int(file.read(reinterpret_cast<char *>(buffer), capacity).gcount());
            // The position lives in the opener, where the test can read it while the demuxer uses
            // the stream. The opener is declared before the demuxer and so outlives it.
            position += count;
            return count;
        }
        bool seek(int64_t target) override
        {
            // Reading up to the end sets the stream's error flags, and seekg() would fail until
            // they are cleared.
            file.clear();
            position = target;
            return bool(file.seekg(target));
        }
        int64_t size() override { return -1; }

        std::ifstream file;
        int64_t &position;
    };
    struct Opener final : media::InputOpener
    {
        std::unique_ptr<media::InputStream> open(const std::string &path) override
        {
            return std::make_unique<Input>(path, position);
        }
        bool isInterrupted() override { return false; }

        int64_t position = 0;
    } opener;
    // 0.8 s of picture will stand beside 300 s of uncompressed sound, so nearly all of the file is
    // sound behind the last frame. Input 0 below is the source that make() adds, which is why only
    // 1 and 2 are mapped.
    const std::string video = make("video.mp4", "-vf trim=end_frame=20 -c:v libx264 -bf 3");
    const std::string path =
        make("short.mkv", "-i " + video + " -f lavfi -i sine=duration=300 -map 1 -map 2 -c:v copy -c:a pcm_s16le");
    const auto file = media::FileDemuxer::open(path, opener);
    ASSERT_TRUE(file);
    for (int frames = 0; frames < 20;)
        frames += file->next().value().kind == media::Sample::Video;
    EXPECT_LT(opener.position, int64_t(std::filesystem::file_size(path)) / 2);
}

TEST(FileDemuxer, ATruncatedMp4IsDamaged)
{
    // Both layouts have an index at the front that survives the cut. By default ffmpeg writes it
    // at the end, where it would be lost.
    for (const std::string flags : {"faststart", "frag_keyframe+empty_moov"}) {
        const std::string path = make(flags.substr(0, 4) + ".mp4", "-c:v libx264 -g 25 -movflags " + flags);
        std::filesystem::resize_file(path, std::filesystem::file_size(path) * 2 / 3);
        const auto file = media::FileDemuxer::open(path);
        ASSERT_TRUE(file);
        int count = 0;
        while (file->next())
            ++count;
        // The cut must not cost the frames before it: of 500, far more than 50 are still there.
        EXPECT_GT(count, 50);
        EXPECT_TRUE(file->isDamaged()) << flags;
    }
}

// The description of HE-AAC is longer than what the engine's muxers take.
TEST(FileDemuxer, HeAacIsDescribedByItsCore)
{
    const std::string path = make("sound.mp4", "-f lavfi -i sine=duration=2 -map 1 -ar 16000 -c:a aac");
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    const std::string content{std::istreambuf_iterator<char>(file), {}};
    const size_t config = content.find("\x05\x80\x80\x80\x05");
    ASSERT_NE(config, content.npos);
    // The new configuration replaces just as many bytes, so sizes and offsets in the file stay
    // true.
    file.seekp(std::streamoff(config) + 5);
    // The fifth byte is the zero that ends the literal.
    file.write("\x2C\x0A\x88\0", 5); // 16 kHz, and twice that with the extension
    file.close();

    const auto demuxer = media::FileDemuxer::open(path);
    ASSERT_TRUE(demuxer && demuxer->audioFormat());
    // Object type 5 has become 2, while the rate index 8 and the single channel have stayed.
    EXPECT_EQ(demuxer->audioFormat()->config, (media::Bytes{0x14, 0x08}));
}
