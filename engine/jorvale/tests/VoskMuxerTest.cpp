/*
 * Tests the muxer from outside: recorded clips go in packet by packet, and FFmpeg's tools then
 * read the finished file back. The fixture is itself the callback and gathers errors, results and
 * progress. A test calls begin, sends its packets and calls stop before it looks at the file,
 * because the muxing thread may still be writing until then. The last test drives the denoiser
 * alone.
 */
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Jorvale/VoskDenoise.h>
#include <Jorvale/VoskMuxer.h>
#include <Testbed/Eventually.h>

#include <gmock/gmock.h>

#include <atomic>
#include <csignal>
#include <filesystem>
#include <mutex>
#include <optional>
#include <random>
#include <set>
#include <sys/resource.h>

using namespace testing;
using namespace vosk;
using footage::Clip;

namespace {

constexpr char font[] = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

// Error output is merged in, so an empty result means that the command had no complaint.
std::string run(const std::string &command)
{
    std::string output;
    FILE *pipe = popen((command + " 2>&1").c_str(), "r");
    // An int tells EOF from the byte 0xFF, which occurs when the output is raw video.
    for (int character; (character = fgetc(pipe)) != EOF;)
        output += char(character);
    pclose(pipe);
    return output;
}

struct Muxer : Test, IVoskMuxerCallback
{
    void onError(int code, const std::string &) override
    {
        // Errors arrive on the thread that finds them, which may be the muxing thread or the one
        // that sends. onCompleted needs no lock, because stop calls it on the test's own thread.
        const std::lock_guard lock(mutex);
        errors.push_back(code);
    }
    void onCompleted(int code, const std::string &name) override { results.emplace_back(code, name); }
    void onProgressUpdate(std::uint64_t time) override { progress = time; }
    void onMediaFormatChanged(const std::string &) override {}

    // May be called again within a test: emplace destroys the previous muxer before the new one
    // opens the same file. The font pointer also serves as the switch for the water mark.
    void begin(const Clip &video, const Clip *audio, const char *waterMarkFont = nullptr, bool hasFragments = false)
    {
        muxer.emplace(file, TavCodecID(video.codec), audio ? TavCodecID(audio->codec) : TAV_CODEC_G711A, waterMarkFont,
                      1700000000000, waterMarkFont ? waterMarkFont : "");
        muxer->set_callback(this);
        if (hasFragments)
            muxer->write_fragments();
        if (keepsGaps)
            muxer->keep_gaps();
        muxer->start();
        send(TAV_PACKET_VIDEO_CONFIG, 0, false, video.config);
        if (audio)
            send(TAV_PACKET_AUDIO_CONFIG, 0, false, audio->config);
    }

    int send(TavPacketType type, std::uint64_t time, bool isKey, const std::string &data)
    {
        return muxer->send_packet(type, time, isKey, reinterpret_cast<const std::uint8_t *>(data.data()), data.size());
    }

    // Sends the part of the clips between two times, moved by `shift`.
    void sendRange(const Clip &video, const Clip *audio, std::uint64_t from, std::uint64_t to, std::uint64_t shift)
    {
        std::uint64_t next = audio ? audio->indexAt(from) : 0;
        // If the frame found at `from` began earlier, the sound starts with the next one.
        next += audio && audio->timeOf(next) < from;
        for (std::uint64_t index = video.indexAt(from); video.timeOf(index) < to; ++index) {
            send(TAV_PACKET_VIDEO, video.timeOf(index) + shift, video.frameAt(index).isKey, video.frameAt(index).data);
            // Sound follows the video frame during which it begins, so both tracks arrive
            // interleaved by time.
            for (; audio && audio->timeOf(next) < video.timeOf(index + 1); ++next)
                send(TAV_PACKET_AUDIO, audio->timeOf(next) + shift, false, audio->frameAt(next).data);
        }
    }

    std::string decodingErrors() const { return run("ffmpeg -v error -xerror -i '" + file + "' -f null -"); }
    std::string probe(const std::string &stream, const std::string &entries) const
    {
        return run("ffprobe -v error -count_frames -of csv=p=0 -select_streams " + stream + " -show_entries " +
                   entries + " '" + file + "'");
    }

    std::string file = std::string(getenv("HOME")) + "/out.mp4";
    const Clip &h264 = footage::video(footage::Scene::Yard);
    const Clip &aac = footage::audio(footage::AudioCodec::Aac);
    std::mutex mutex;
    std::vector<int> errors;
    std::vector<std::pair<int, std::string>> results;
    std::atomic<std::uint64_t> progress{0};
    // Declared after the lists and the mutex, so it is destroyed before them: its destructor may
    // still report to this object.
    std::optional<VoskMuxer> muxer;
    bool keepsGaps = false;
};

} // namespace

// Key frames come every 2000 ms, so of the range from 1000 to 6000 the file keeps 2000 to 6000: 4
// s, or 60 frames at 15 per second. The last one begins at 59 / 15 s, which is the progress of
// 3933 ms. The shift of 500000 must leave no trace in the times.
TEST_F(Muxer, EveryCodecGivesAFileThatBeginsAtTheFirstKeyFrame)
{
    const Clip &h265 = footage::video(footage::Scene::Yard, footage::Quality::Standard, footage::VideoCodec::H265);
    const Clip &g711 = footage::audio(footage::AudioCodec::G711A);
    Clip g726 = g711; // any bytes are G.726, at half the size
    g726.codec = TAV_CODEC_G726;
    for (footage::Frame &frame : g726.frames)
        frame.data.resize(frame.data.size() / 2);

    const struct
    {
        const Clip &video;
        const Clip *audio;
        const char *font, *videoStream;
    } cases[] = {{h264, &aac, nullptr, "h264,avc1,60\n"},
                 {h265, &g711, nullptr, "hevc,hvc1,60\n"},
                 {h264, &g726, nullptr, "h264,avc1,60\n"},
                 {h264, nullptr, nullptr, "h264,avc1,60\n"},
                 {h265, &aac, font, "h264,avc1,60\n"}};
    for (const auto &each : cases) {
        SCOPED_TRACE(&each - cases);
        results.clear();
        begin(each.video, each.audio, each.font);
        sendRange(each.video, each.audio, 1000, 6000, 500000);
        EXPECT_EQ(muxer->stop(), 0);
        // A second stop finds nothing running, and the single entry in `results` shows that it
        // reports nothing either.
        EXPECT_EQ(muxer->stop(), -1);

        EXPECT_THAT(errors, IsEmpty());
        EXPECT_THAT(results, ElementsAre(Pair(0, file)));
        EXPECT_EQ(progress, 3933u);
        EXPECT_EQ(decodingErrors(), "");
        EXPECT_EQ(probe("v", "stream=codec_name,codec_tag_string,nb_read_frames"), each.videoStream);
        EXPECT_NEAR(std::stod(probe("v", "stream=duration")), 4, 0.01);
        if (each.audio) {
            EXPECT_EQ(probe("a", "stream=codec_name"), "aac\n");
            EXPECT_NEAR(std::stod(probe("a", "stream=start_time")), 0, 0.07);
            EXPECT_NEAR(std::stod(probe("a", "stream=duration")), 4, 0.2);
        }
    }
}

// The jump from 1080 to 6000 shrinks to 1 ms, so 6000 becomes 81 and 5919 is subtracted from then
// on. The repeated 6000 would be 81 again and moves to 82, while 6040 gives 121.
TEST_F(Muxer, TimesIncreaseAndBlankSectionsShrink)
{
    begin(h264, nullptr);
    const std::uint64_t times[] = {1000, 1040, 1080, 6000, 6000, 6040};
    // The address tells the position in the array: only the first frame is a key frame.
    for (const std::uint64_t &time : times)
        send(TAV_PACKET_VIDEO, time, &time == times, h264.frames[&time - times].data);
    muxer->stop();
    EXPECT_EQ(probe("v", "packet=pts_time"), "0.000000\n0.040000\n0.080000\n0.081000\n0.082000\n0.121000\n");
}

TEST_F(Muxer, AudioStaysInStepAcrossABlankSection)
{
    begin(h264, &aac);
    sendRange(h264, &aac, 0, 4000, 0);
    // This sound already belongs behind the gap, although the video frame that ends the gap has
    // not come yet.
    send(TAV_PACKET_AUDIO, 63900, false, aac.frames[0].data);
    sendRange(h264, &aac, 4000, 8000, 60000);
    muxer->stop();
    // FFmpeg remarks on the two frames that are a millisecond apart, but must not fail.
    EXPECT_EQ(run("ffmpeg -v quiet -xerror -i " + file + " -f null - || echo failed"), "");
    // The frame due at 4000 follows the one at 3933 after 1 ms instead of 67, so 8 s become about
    // 7.93 s.
    EXPECT_NEAR(std::stod(probe("a", "stream=duration")), 7.93, 0.1);
    EXPECT_GE(std::stoi(probe("a", "stream=nb_read_frames")), 122);
}

// The second part moves from 4000 to 18000 and must stay there. The clip's beep at 6000 is then
// due at 20000, and the end at 8000 + 14000 = 22000.
TEST_F(Muxer, AGapStaysInARecordingWithTheSoundInStep)
{
    keepsGaps = true;
    for (const Clip *audio : {&aac, &footage::audio(footage::AudioCodec::G711A)}) {
        SCOPED_TRACE(audio->codec);
        begin(h264, audio, nullptr, true);
        sendRange(h264, audio, 0, 4000, 0);
        sendRange(h264, audio, 4000, 8000, 14000);
        muxer->stop();
        EXPECT_THAT(footage::keyFrameTimesOf(file), ElementsAre(0, 2000, 18000, 20000));
        EXPECT_THAT(footage::beepTimesOf(file), Contains(AllOf(Ge(20000), Le(20200))));
        EXPECT_EQ(decodingErrors(), "");
        EXPECT_NEAR(footage::durationInHeaderOf(file), 22000, 100);
    }
}

// The sound's clock is off by 0.2 percent, which adds up to 118 ms over 59 s, more than the 50 ms
// allowed. Sound that is merely laid end to end would therefore fail, and so would sound that
// closes the pause of 12 s.
TEST_F(Muxer, EncodedSoundStaysInStepThroughAPauseAndWithAnInexactClock)
{
    const Clip &g711 = footage::audio(footage::AudioCodec::G711A);
    for (const double rate : {0.998, 1.002}) {
        SCOPED_TRACE(rate);
        begin(h264, &g711);
        const auto isSilent = [](std::uint64_t time) { return time > 19000 && time < 31000; };
        for (std::uint64_t video = 0, audio = 0; h264.timeOf(video) < 59000; ++video) {
            send(TAV_PACKET_VIDEO, h264.timeOf(video), h264.frameAt(video).isKey, h264.frameAt(video).data);
            for (; g711.timeOf(audio) * rate < h264.timeOf(video + 1); ++audio) {
                if (!isSilent(g711.timeOf(audio)))
                    send(TAV_PACKET_AUDIO, g711.timeOf(audio) * rate, false, g711.frameAt(audio).data);
            }
        }
        muxer->stop();
        std::vector<Matcher<double>> beeps;
        for (int time = 2000; time < 59000; time += 2000) {
            if (!isSilent(time))
                beeps.push_back(DoubleNear(time * rate, 50));
        }
        EXPECT_THAT(footage::beepTimesOf(file), IsSupersetOf(beeps));
        EXPECT_EQ(decodingErrors(), "");
    }
}

// The quote, colon, backslash, comma and brackets in the name all have a meaning in FFmpeg's
// filter descriptions, so the path must reach the filter unharmed.
TEST_F(Muxer, TheWaterMarkIsDrawnWithAFontOfAnyName)
{
    const std::string odd = std::string(getenv("HOME")) + "/it's: a\\font,[1].ttf";
    std::filesystem::copy_file(font, odd);
    std::string corners[2];
    for (const bool isMarked : {false, true}) {
        begin(h264, nullptr, isMarked ? odd.c_str() : nullptr);
        sendRange(h264, nullptr, 0, 200, 0);
        muxer->stop();
        corners[isMarked] =
            run("ffmpeg -v error -i " + file + " -frames 1 -vf crop=200:24:0:0 -pix_fmt gray -f rawvideo -");
    }
    EXPECT_THAT(errors, IsEmpty());
    // Also catches a failed command, whose message would stand here in place of the 200 x 24 grey
    // pixels.
    ASSERT_EQ(corners[1].size(), corners[0].size());
    int brightened = 0;
    // Only the marked video is encoded anew, which alone changes pixels a little. The margin of 30
    // leaves such changes out.
    for (std::size_t i = 0; i < corners[0].size(); ++i)
        brightened += std::uint8_t(corners[1][i]) > std::uint8_t(corners[0][i]) + 30;
    EXPECT_GT(brightened, 100);
}

TEST_F(Muxer, ADamagedFirstKeyFrameBlocksNobodyAndTheNextOneBeginsTheFile)
{
    begin(h264, nullptr);
    send(TAV_PACKET_VIDEO, 100, true, "not a frame");
    // More frames than the 300 that may wait, so send would hang here if they were queued while no
    // file can begin.
    for (int i = 0; i < 1000; ++i)
        send(TAV_PACKET_VIDEO, 101 + i, false, h264.frames[1].data);
    sendRange(h264, nullptr, 0, 2000, 5000);
    muxer->stop();
    EXPECT_THAT(errors, ElementsAre(MUXER_ERROR_INVALID_PARAM));
    EXPECT_EQ(decodingErrors(), "");
    // Only the 2 s sent after the damage are in the file, at 15 frames per second.
    EXPECT_EQ(probe("v", "stream=nb_read_frames"), "30\n");
}

TEST_F(Muxer, RefusesBadPacketsAndLeavesNoFileWithoutAKeyFrame)
{
    file = getenv("HOME");
    begin(h264, nullptr);
    const std::string name = muxer->outfile_name();
    EXPECT_THAT(name, MatchesRegex(file + "/[0-9]{13}\\.mp4"));
    // The first and third of these fail on their length alone, being 1 and 3 bytes long where 2
    // are needed... the rest have the right length and fail on their content.
    for (const std::string config : {"\x14", "\x14\x08\x01", "\x17\x08", "\x14\x40"})
        send(TAV_PACKET_AUDIO_CONFIG, 0, false, config);
    send(TAV_PACKET_VIDEO_CONFIG, 0, false, h264.config);
    EXPECT_EQ(send(TAV_PACKET_VIDEO, 0, true, ""), MUXER_ERROR_INVALID_PARAM);
    EXPECT_EQ(muxer->send_packet(nullptr), MUXER_ERROR_INVALID_PARAM);
    muxer->stop();
    // Four audio configurations and the repeated video configuration give 60602; the empty key
    // frame and the null packet give 60605.
    EXPECT_THAT(errors, ElementsAre(60602, 60602, 60602, 60602, 60602, 60605, 60605));
    EXPECT_THAT(results, ElementsAre(Pair(60602, "")));
    EXPECT_FALSE(std::filesystem::exists(name));
}

TEST_F(Muxer, EachFileInAFolderHasItsOwnName)
{
    std::set<std::string> names;
    for (int i = 0; i < 50; ++i) {
        VoskMuxer each(getenv("HOME"), TAV_CODEC_H264, TAV_CODEC_AAC, false, 0, "");
        for (int run = 0; run < 2; ++run) {
            each.start();
            // Read before stop, which clears the name because no frame was sent and so no file
            // exists.
            names.insert(each.outfile_name());
            each.stop();
        }
    }
    EXPECT_EQ(names.size(), 100u);
}

// The configuration is refused first. The one key frame in the range then fails because no
// configuration was accepted, which gives the second error.
TEST_F(Muxer, RefusesADamagedH265ConfigurationThatFfmpegWouldReadForEver)
{
    Clip damaged = footage::video(footage::Scene::Yard, footage::Quality::Standard, footage::VideoCodec::H265);
    const std::size_t sps = damaged.config.find("\x42\x01\x01");
    ASSERT_NE(sps, std::string::npos);
    damaged.config[sps + 18] = '\x80';
    // Cuts the data 31 bytes after the start of the match, so that nothing follows the damaged
    // part.
    damaged.config.resize(sps + 31);
    begin(damaged, nullptr);
    sendRange(damaged, nullptr, 0, 1000, 0);
    muxer->stop();
    EXPECT_THAT(errors, ElementsAre(MUXER_ERROR_INIT, MUXER_ERROR_INVALID_PARAM));
}

TEST_F(Muxer, AFullDiskIsReportedOnceAndTheFragmentsBeforeItCanBePlayed)
{
    const rlimit limit{1000000, 1000000};
    // Ignoring the signal turns a write beyond the limit into an ordinary error; by default the
    // signal would end the process.
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &limit);
    begin(h264, &aac, nullptr, true);
    sendRange(h264, &aac, 0, 60000, 0);
    muxer->stop();
    EXPECT_THAT(errors, ElementsAre(MUXER_ERROR_WRITE));
    EXPECT_THAT(results, ElementsAre(Pair(MUXER_ERROR_WRITE, file)));
    const std::string frames = run("ffprobe -v quiet -count_frames -of csv=p=0 -select_streams v -show_entries "
                                   "stream=nb_read_frames '" +
                                   file + "'");
    // Two whole GOPs must be readable although the file was never finished.
    EXPECT_GE(std::atoi(frames.c_str()), 2 * footage::framesPerGop);
}

// Some cameras announce sound and send it only now and then, or never.
TEST_F(Muxer, FragmentsDoNotWaitForSoundAndItComesAtItsTime)
{
    begin(h264, &aac, nullptr, true);
    sendRange(h264, nullptr, 0, 30000, 0);
    // Checked before any sound is sent: the file can only grow this far if fragments are written
    // without waiting for it. The muxing thread writes them, hence the polling.
    EXPECT_TRUE(testbed::eventually([&] { return std::filesystem::file_size(file) > 100000; }));
    sendRange(h264, &aac, 30000, 40000, 0);
    muxer->stop();
    EXPECT_EQ(decodingErrors(), "");
    EXPECT_EQ(probe("v", "stream=nb_read_frames"), std::to_string(40 * footage::framesPerSecond) + "\n");
    // stod reads just the first number of the list, the time of the first sound packet.
    EXPECT_NEAR(std::stod(probe("a", "packet=pts_time")), 30, 0.1);
    EXPECT_NEAR(footage::durationInHeaderOf(file), 40000, 100);
}

// A frame is 160 samples or 320 bytes. The first 1000 bytes give 960 and leave 40; 200 more make
// 240, too few for a frame; the next 1000 make 1240 and give 960 again.
TEST(Denoise, WorksInWholeFramesAndSuppressesNoise)
{
    int result = -1;
    VoskSpeexDenoise denoiser(&result, 8000, 0);
    ASSERT_EQ(result, 0);
    std::mt19937 random(1);
    std::int16_t noise[500], *output = nullptr;
    std::vector<int> sizes;
    for (int block = 0; block < 100; ++block) {
        std::generate(std::begin(noise), std::end(noise), [&] { return int(random() % 2001) - 1000; });
        denoiser.process(noise, block == 1 ? 200 : 1000, &output, &sizes.emplace_back());
    }
    EXPECT_THAT(std::vector(sizes.begin(), sizes.begin() + 3), ElementsAre(960, 0, 960));
    // The filter needs some blocks to learn the noise, so only the last output is measured,
    // against an input that reaches 1000.
    EXPECT_LT(*std::max_element(output, output + sizes.back() / 2), 300);
}
