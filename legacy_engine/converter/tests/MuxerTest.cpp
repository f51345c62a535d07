/*
 * Feeds packets straight into TavMp4Muxer and checks its return values, its callbacks and the
 * files it writes; VoskLog is tested separately at the end. The Muxer fixture is itself the
 * callback receiver and collects errors and results in lists. create() replaces the muxer but not
 * the lists, so they run on across several muxers in a test. A usual run is create, start,
 * configuration, frames and stop, and the file is examined after that.
 */
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Gildry/TavMp4Muxer.h>
#include <Gildry/VoskLog.h>

#include <gmock/gmock.h>

#include <mutex>
#include <optional>

using namespace testing;
using namespace vosk;

namespace {

struct Muxer : Test, IVoskMuxerCallback
{
    void onError(int code, const char *) override { errors.push_back(code); }
    void onCompleted(int code, const char *file) override { results.emplace_back(code, file); }
    void onProgressUpdate(std::uint64_t) override {}
    void onMediaFormatChanged(const char *) override {}

    TavMp4Muxer &create(const std::string &path)
    {
        // Destroys the previous muxer first, which stops it, and ends the life of any reference
        // returned earlier.
        muxer.emplace(path.c_str(), TAV_CODEC_H264, TAV_CODEC_AAC, 0, false, 0, nullptr);
        muxer->set_callback(this);
        return *muxer;
    }
    int send(TavPacketType type, std::uint64_t time, int isKey, const std::string &data)
    {
        return muxer->send_packet(type, time, isKey, reinterpret_cast<const unsigned char *>(data.data()),
                                  unsigned(data.size()));
    }
    void sendFrames(int first, int end)
    {
        // The offset lets the times begin well after zero, as the muxer must not rely on a start
        // at zero.
        for (int i = first; i < end; ++i)
            send(TAV_PACKET_VIDEO, 90000 + video.timeOf(i), video.frameAt(i).isKey, video.frameAt(i).data);
    }

    const std::string folder = getenv("HOME");
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    std::vector<int> errors;
    std::vector<std::pair<int, std::string>> results;
    // Declared last and so destroyed first: its destructor may still report into the lists above.
    std::optional<TavMp4Muxer> muxer;
};

} // namespace

TEST_F(Muxer, NamesEachFileAfterTheTime)
{
    // The ending is compared with case, so "/a.MP4" counts as a folder.
    const std::pair<std::string, std::string> cases[] = {
        {"/a.mp4", "/a_[0-9]{13}\\.mp4"}, {"", "/[0-9]{13}\\.mp4"}, {"/a.MP4", "/a\\.MP4/[0-9]{13}\\.mp4"}};
    for (const auto &[path, name] : cases)
        EXPECT_THAT(create(folder + path).outfile_name(), MatchesRegex(folder + name));

    // Each name is copied into a string before the next create() destroys the muxer that owns it.
    const std::string names[] = {create(folder).outfile_name(), create(folder).outfile_name()};
    EXPECT_NE(names[0], names[1]);
}

TEST_F(Muxer, TakesTimesSince1970)
{
    constexpr std::uint64_t wrap = std::uint64_t(400) << 32; // the low 32 bits begin anew there
    create(folder).start();
    send(TAV_PACKET_VIDEO_CONFIG, 0, 0, video.config);
    // The 60 frames run from 2 seconds before the wrap to 2 seconds after it. Times cut to 32 bits
    // would jump back in the middle and spoil the duration.
    for (int i = 0; i < 60; ++i)
        send(TAV_PACKET_VIDEO, wrap - 2000 + video.timeOf(i), video.frameAt(i).isKey, video.frameAt(i).data);
    EXPECT_EQ(muxer->stop(), 0);
    ASSERT_THAT(results, ElementsAre(Pair(0, _)));
    EXPECT_EQ(footage::countVideoFrames(results[0].second), 60);
    EXPECT_NEAR(footage::durationOf(results[0].second), 4000, 10);
}

TEST_F(Muxer, KeepsTheFramesThatComeBeforeTheirConfiguration)
{
    const struct
    {
        // In the first case the 30 early frames are kept and 30 more follow. In the second, 450
        // are sent and 300 of them given up, which leaves 150.
        int framesBefore, framesInFile;
    } cases[] = {{30, 60}, {420, 150}}; // as many as it can hold, or it begins anew
    for (const auto &each : cases) {
        create(folder).start();
        sendFrames(0, each.framesBefore);
        send(TAV_PACKET_VIDEO_CONFIG, 0, 0, video.config);
        sendFrames(each.framesBefore, each.framesBefore + 30);
        EXPECT_EQ(muxer->stop(), 0);
        EXPECT_EQ(footage::countVideoFrames(muxer->outfile_name()), each.framesInFile);
    }
    // Counts the errors of both cases together, since create() does not clear the list.
    EXPECT_THAT(errors, AllOf(SizeIs(15), Each(MUXER_ERROR_INVALID_PARAM)));
}

TEST_F(Muxer, ReportsWhatItRefusesAndThatNothingWasWritten)
{
    create(folder).start();
    EXPECT_EQ(muxer->start(), -1);
    // Refused packets are reported twice: by the return value and, as the first entry of errors,
    // through onError.
    EXPECT_EQ(muxer->send_packet(TAV_PACKET_VIDEO, 0, 1, nullptr, 5), 110004);
    for (const std::string config : {"\x14\x08\x01", "\x14\x40"}) // three bytes; a reserved number of channels
        send(TAV_PACKET_AUDIO_CONFIG, 0, 0, config);
    sendFrames(0, 1);
    // Zero only says that a run was ended. That it failed is seen from the code given to
    // onCompleted.
    EXPECT_EQ(muxer->stop(), 0);
    EXPECT_EQ(muxer->stop(), -1);
    EXPECT_STREQ(muxer->outfile_name(), "");
    EXPECT_THAT(errors, ElementsAre(110004, 110001, 110001, 110004));
    EXPECT_THAT(results, ElementsAre(Pair(110001, "")));
}

TEST_F(Muxer, AFileThatCannotBeWrittenIsNoSuccessAndASecondRunKeepsTheFirstFile)
{
    create(folder + "/missing").start();
    send(TAV_PACKET_VIDEO_CONFIG, 0, 0, video.config);
    sendFrames(0, 60);
    muxer->stop();
    EXPECT_THAT(results, ElementsAre(Pair(MUXER_ERROR_WRITE, "")));

    results.clear();
    create(folder);
    // Sent before the first start and not repeated, so the configuration must hold for both runs.
    send(TAV_PACKET_VIDEO_CONFIG, 0, 0, video.config);
    // Different lengths tell the files apart: had the second run overwritten the first file, its
    // count would be 60.
    for (int frames : {30, 60}) {
        muxer->start();
        sendFrames(0, frames);
        muxer->stop();
    }
    ASSERT_THAT(results, ElementsAre(Pair(0, _), Pair(0, _)));
    EXPECT_EQ(footage::countVideoFrames(results[0].second), 30);
    EXPECT_EQ(footage::countVideoFrames(results[1].second), 60);
}

TEST_F(Muxer, SoundStaysInStepWhenOnlyThePicturesPause)
{
    const footage::Clip &sound = footage::audio(footage::AudioCodec::G711A);
    muxer.emplace(folder.c_str(), TAV_CODEC_H264, TAV_CODEC_G711A, 0, false, 0, nullptr);
    muxer->start();
    send(TAV_PACKET_VIDEO_CONFIG, 0, 0, video.config);
    send(TAV_PACKET_AUDIO_CONFIG, 0, 0, sound.config);
    std::size_t nextSound = 0;
    for (std::size_t i = 0; video.timeOf(i) < 40000; ++i) {
        // This skips the sound loop too. The sound of the pause is sent in one go before the
        // picture at 20000, with its own times.
        if (video.timeOf(i) >= 10000 && video.timeOf(i) < 20000)
            continue;
        for (; sound.timeOf(nextSound) < video.timeOf(i); ++nextSound)
            send(TAV_PACKET_AUDIO, sound.timeOf(nextSound), 0, sound.frameAt(nextSound).data);
        send(TAV_PACKET_VIDEO, video.timeOf(i), video.frameAt(i).isKey, video.frameAt(i).data);
    }
    muxer->stop();
    std::vector<Matcher<double>> beeps;
    // Beeps from 14000 to 28000 cover the pause and the time after it. They must stay where they
    // were, although no pictures came for 10 seconds.
    for (int time = 14000; time < 29000; time += 2000)
        beeps.push_back(DoubleNear(time, 100));
    EXPECT_THAT(footage::beepTimesOf(muxer->outfile_name()), IsSupersetOf(beeps));
}

TEST(VoskLog, FiltersByLevelAndCutsLongLines)
{
    // Static, so that the lambda can reach it without a capture and still serve as a plain
    // function pointer.
    static std::vector<std::pair<LogLevel, std::string>> lines;
    const auto collect = [](LogLevel level, const char *line) { lines.emplace_back(level, line); };
    VoskLog &log = VoskLog::instance();
    log.set_cb(collect);
    // Holds whichever test ran before, because the muxers above are created with log level 0,
    // which sets the log to silent.
    log.error("silent at first\n");
    log.set_level(LOG_LEVEL_DEBUG);
    log.verbose("dropped\n");
    log.debug("%s\n", "written");
    VoskMuxer::log("tag", "function", "%d", 7);
    log.error("%s", std::string(50000, '.').c_str());
    // The log outlives this test, so the collecting output is removed again.
    log.init(LOG_LEVEL_SILENT, nullptr);
    ASSERT_THAT(lines,
                ElementsAre(Pair(LOG_LEVEL_DEBUG, MatchesRegex(R"(\[[-0-9]{10} [:.0-9]{12} tid:[0-9]+\]written.)")),
                            Pair(LOG_LEVEL_INFO, EndsWith("][tag] function 7")), Pair(LOG_LEVEL_ERROR, _)));
    // The line of 50000 dots is cut so that it fits a buffer of 40960 bytes with its terminating
    // zero.
    EXPECT_EQ(lines[2].second.size(), 40959u);
}
