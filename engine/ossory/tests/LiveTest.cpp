/*
 * Checks live playback by what reaches the screen, the sound output, the recordings and the status
 * messages. Each test opens a player on liveUrl with a camera that feeds it: RelayCamera brings
 * the stream through the relay, where faults can be added, and FootageCamera lets the test stall,
 * hurry or change the footage directly. Cameras and listeners are declared before the player, so
 * that they still exist while it is being destroyed. Progress is measured by the frame numbers
 * read off the screen, not by the player's word alone.
 */
#include "PlayerTest.h"
#include "RelayCamera.h"
#include "StallWatch.h"

#include <Drosk/AudioRenderInterface.h>
#include <Footage/Mp4Check.h>
#include <Testbed/SoundServer.h>

#include <json/json.h>

#include <future>
#include <random>

using namespace std::chrono_literals;
using namespace testing;
using namespace vosk;

namespace {

using Clock = std::chrono::steady_clock;
using Live = PlayerTest;
constexpr char liveUrl[] = "tcpliveview://";

// Notes when the beeps that accompany the key frames begin to play.
class BeepListener : public IAudioPlayCallback
{
public:
    int OnAudioPlayed(const std::uint8_t *data, int length) override
    {
        constexpr auto blockLength = 80ms;
        const auto *samples = reinterpret_cast<const std::int16_t *>(data);
        const auto *loud =
            std::find_if(samples, samples + length / 2, [](int sample) { return std::abs(sample) > 3000; });
        // The block is taken to last 80 ms from now: if sample 160 of 640 is the first loud one,
        // the beep begins 20 ms from now.
        const auto time = Clock::now() + blockLength * (loud - samples) / (length / 2);
        // A beep can span several blocks, so loud samples within a second of the last noted beep
        // count as part of it.
        if (loud != samples + length / 2 && (beeps.empty() || time - beeps.back() > 1s))
            beeps.push_back(time);
        return 0;
    }
    int OnAudioOutputRelease() override { return 0; }

    std::vector<Clock::time_point> beeps;
};

} // namespace

TEST_F(Live, ARelayCameraShowsEveryFrameInStepWithTheSoundAndIsRecorded)
{
    RelayCamera camera("WW24011101");
    BeepListener listener;
    TestPlayer player(window, &camera);
    player.SetVolume(100);
    ASSERT_TRUE(player.open(liveUrl));
    const PlayerStatusData first = player.waitFor(PLAYER_STATUS_RENDERING_START);
    ASSERT_GT(first.dwWidth, 0);
    EXPECT_TRUE(player.StartRecord(path("a.mp4").c_str(), 0));
    void *output = nullptr;
    player.GetAudioOutputHandle(&output);
    ASSERT_TRUE(output);
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener);

    // No frame may be missing, unless the machine has just held up the player, which then drops frames to catch up, or
    // this test. However busy the machine is, a whole group of pictures must be flawless.
    StallWatch stalls;
    std::vector<Clock::time_point> keyFrames;
    int last = -1, unbroken = 0, longest = 0, seen = 0, missed = 0;
    ASSERT_TRUE(eventually([&] {
        const int number = shownFrame();
        stalls.notePoll();
        if (number < 0 || number == last)
            return false;
        // Frame numbers start again with each loop. If a loop had 120 frames, going from 119 to 1
        // would give (1 - 119 + 120) % 120 = 2, which is one frame missed.
        const int step = last < 0 ? 1 : (number - last + footage::framesPerLoop) % footage::framesPerLoop;
        // A step backwards wraps round to nearly a whole loop, so even after a stall anything
        // above half a loop fails.
        EXPECT_LE(step, stalls.hasJustStalled() ? footage::framesPerLoop / 2 : 1) << number << " after " << last;
        ++seen;
        missed += step - 1;
        // A step other than 1 sets the run back to 0, while longest keeps the best run so far.
        longest = std::max(longest, unbroken = step == 1 ? unbroken + 1 : 0);
        // The first frame seen is left out, since it may have been on the screen for a while
        // before this loop looked.
        if (number % footage::framesPerGop == 0 && last >= 0)
            keyFrames.push_back(Clock::now());
        last = number;
        return keyFrames.size() >= 3 && longest >= footage::framesPerGop && number % footage::framesPerGop > 3;
    }));
    int result = -1;
    EXPECT_TRUE(player.Snapshot(path("a.jpg").c_str(), result, 0, 1));
    // The recording is never stopped explicitly, so closing the player has to finish a.mp4. It
    // also comes before the beeps are read below.
    player.Close();

    EXPECT_EQ(std::stoi(probe(path("a.jpg"), "v", "width")), first.dwWidth);
    // ffmpeg prints nothing but errors here and run() includes them in its result, so an empty
    // string means that the whole file was decoded.
    EXPECT_EQ(run("ffmpeg -v error -xerror -i " + path("a.mp4") + " -f null -"), "");
    // There is one more frame than there are intervals between frames: at 15 frames a second, 2000
    // ms are 30 intervals and so 31 frames.
    EXPECT_NEAR(std::stoi(probe(path("a.mp4"), "v", "nb_read_frames")),
                player.recordedTime() * footage::framesPerSecond / 1000.0 + 1, 1);

    std::vector<long> offsets;
    // Pairs each key frame with the beeps less than a second away, whichever of the two came
    // first.
    for (const auto shown : keyFrames) {
        for (const auto heard : listener.beeps) {
            if (std::chrono::abs(shown - heard) < 1s)
                offsets.push_back(std::chrono::abs(shown - heard) / 1ms);
        }
    }
    std::printf("%d frames seen, %d missed in stalls, sound offsets %s ms\n", seen, missed,
                PrintToString(offsets).c_str());
    ASSERT_GE(offsets.size(), 2u);
    std::sort(offsets.begin(), offsets.end());
    // Judges by the median, so that a single late poll among three offsets does not fail the test.
    // Of two offsets it takes the larger.
    EXPECT_LE(offsets[offsets.size() / 2], 100);
}

TEST_F(Live, ARelayCameraPlaysOnAfterFaultsAPauseAndASwitch)
{
    using testbed::StreamFault;
    const std::string serial = "WW24011101";
    RelayCamera camera(serial);
    TestPlayer player(window, &camera);
    player.open(liveUrl);
    ASSERT_TRUE(showsFrames(3));

    // More frames than the player can have buffered.
    constexpr int frames = 50;
    for (const StreamFault::Kind fault : {StreamFault::Garbage, StreamFault::Cut}) {
        // The fault strikes while the player is running, and the frames awaited next must come
        // from a stream that has recovered from it.
        camera.relay().addFault(serial, {fault});
        ASSERT_TRUE(showsFrames(frames)) << fault;
    }
    EXPECT_TRUE(player.Pause());
    EXPECT_TRUE(player.Start());
    ASSERT_TRUE(showsFrames(3));

    // Clears the earlier statuses, so that the rendering start awaited below is that of the new
    // source.
    player.skipStatuses();
    // Laid out like the timeline of a recording, a count of sections followed by start and end,
    // but with both times 0 for live video.
    std::int64_t live[] = {1, 0, 0};
    EXPECT_TRUE(player.SwitchDataSource(liveUrl, live));
    player.SeekToTime(0);
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640);
    EXPECT_TRUE(showsFrames(15));
}

TEST_F(Live, ARelayCameraShowsTheVideoFileThatItNames)
{
    const std::string serial = "WW24011101", file = path("own.avi");
    const std::string magentaThenGreen = "-f lavfi -i color=magenta:d=1 -f lavfi -i color=lime:d=1 -lavfi concat ";
    ASSERT_EQ(run("ffmpeg -nostdin -v error " + magentaThenGreen + file), "");
    RelayCamera camera(serial);
    // Done before the player opens the stream, so the first picture is already that of the file.
    camera.service().changeCamera(serial, R"({"video": ")" + file + R"("})");
    TestPlayer player(window, &camera);
    ASSERT_TRUE(player.open(liveUrl));

    // The file plays in a loop.
    for (const std::uint32_t colour : {0xC000C0, 0x00C000, 0xC000C0})
        ASSERT_TRUE(eventually([&] { return (screen.capture(window).at(160, 90) & 0xC0C0C0) == colour; })) << colour;
}

TEST_F(Live, ThePictureGoesOnThroughAndAfterAStallOfTheSoundDevice)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    FootageCamera camera(&g711);
    BeepListener listener;
    TestPlayer player(window, &camera);
    player.SetVolume(100);
    player.open(liveUrl);
    ASSERT_TRUE(showsFrames(3));

    // The sink is suspended for the first three seconds' worth of frames and resumed for the other
    // three, so the longest gap covers the stall, the resumption and the time after it.
    server.command({"suspend-sink", "speaker", "1"});
    Clock::duration longestGap{};
    for (int frame = 0; frame < 6 * footage::framesPerSecond; ++frame) {
        if (frame == 3 * footage::framesPerSecond)
            server.command({"suspend-sink", "speaker", "0"});
        const auto start = Clock::now();
        ASSERT_TRUE(showsFrames(1));
        longestGap = std::max(longestGap, Clock::now() - start);
    }
    EXPECT_LT(longestGap, 1s);

    // The listener is registered only now, after the stall, so a beep in its list proves that
    // sound is being played again.
    void *output = nullptr;
    player.GetAudioOutputHandle(&output);
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener);
    EXPECT_TRUE(showsFrames(4 * footage::framesPerSecond));
    player.Close();
    EXPECT_FALSE(listener.beeps.empty());
}

TEST_F(Live, ReportsStatisticsAndBuffersThroughAStall)
{
    FootageCamera camera;
    TestPlayer player(window, &camera);
    int on = 1;
    player.SetOption(Vosk_OPT_ENABLE_LOG_COLLECT, &on);
    player.EnableStatisticInfo(1);
    player.open(liveUrl);
    ASSERT_TRUE(eventually([&] { return player.GetPlayFPS() >= 12 && player.GetBitrate() > 0; }));
    EXPECT_EQ(player.GetVideoSize().right, 640);
    // A live stream cannot be sought in.
    EXPECT_FALSE(player.SeekToTime(1000));

    player.skipStatuses();
    // Reads now return 0 bytes without an error, which the player has to treat as a stream that is
    // slow and not as one that has ended.
    camera.speed = 0;
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_BUFFERING).lParam, BufferingStart);
    camera.speed = 1;
    // Each call takes a further buffering status, until one comes that does not announce another
    // start.
    EXPECT_TRUE(eventually([&] { return player.waitFor(PLAYER_STATUS_BUFFERING).lParam != BufferingStart; }));
    EXPECT_TRUE(showsFrames(5));

    EXPECT_TRUE(player.Stop());
    const PlayerStatusData stopped = player.waitFor(PLAYER_STATUS_STOPPED);
    // The second value is the error code, 0 for a stop that was asked for. The next test gets
    // 60007 there when the stream fails.
    EXPECT_EQ(std::pair(stopped.wParam, stopped.lParam), std::pair(3, 0));
    const std::vector<std::string> documents = player.documents();
    // Exactly two documents are expected in this order, so the one at index 1 is the report of the
    // stop.
    ASSERT_THAT(documents, ElementsAre(HasSubstr("playerprepared"), HasSubstr("playerstop")));
    Json::Value stop;
    std::istringstream(documents[1]) >> stop;
    EXPECT_GE(stop["bufcnt"].asInt(), 1);
    EXPECT_GT(stop["duration"].asDouble(), 1);
}

TEST_F(Live, AFailedStreamStopsWithItsCodeAndThePlayerCanOpenAgain)
{
    FootageCamera camera(&g711);
    TestPlayer player(window, &camera);
    // Shortens the receive limit to 1000 ms, so that the stall below soon counts as a failure.
    player.SetConnRecvTimeOut(1000, 1000);
    player.open(liveUrl);
    ASSERT_TRUE(showsFrames(3));

    camera.speed = 0;
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_STOPPED).lParam, 60007);
    // The player has closed the camera by itself. Stop is still accepted after that and reports a
    // second stopped status, this time with code 0.
    EXPECT_FALSE(camera.isOpen);
    EXPECT_FALSE(player.Pause());
    EXPECT_TRUE(player.Stop());
    const PlayerStatusData again = player.waitFor(PLAYER_STATUS_STOPPED);
    EXPECT_EQ(std::pair(again.wParam, again.lParam), std::pair(3, 0));

    // The footage must flow again and the limit be long again before the source is reopened, or
    // the new stream would fail like the first.
    camera.speed = 1;
    player.SetConnRecvTimeOut(15000, 15000);
    EXPECT_TRUE(player.SwitchDataSource(liveUrl, nullptr));
    EXPECT_TRUE(showsFrames(3));
    player.Stop();
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_STOPPED).lParam, 0);
}

TEST_F(Live, RecordsAndGoesOnInASecondFileWhenTheSizeChanges)
{
    FootageCamera camera(&g711);
    TestPlayer player(window, &camera);
    player.open(liveUrl);
    player.waitFor(PLAYER_STATUS_RENDERING_START);
    ASSERT_TRUE(player.StartRecord(path("a.mp4").c_str(), 0));
    ASSERT_TRUE(eventually([&] { return player.recordedTime() > 500; }));

    // Takes effect at the next key frame of the footage, where the camera sends a new
    // configuration. The player answers with another rendering start that has the new width.
    camera.changeTo(footage::video(footage::Scene::Yard, footage::Quality::High));
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 1280);
    const int atChange = player.recordedTime();
    ASSERT_TRUE(eventually([&] { return player.recordedTime() > atChange + 1000; }));
    int result = -1;
    EXPECT_TRUE(player.Snapshot(path("a.jpg").c_str(), result, 0, 1));
    EXPECT_TRUE(player.StopRecord());

    std::vector<std::string> files;
    for (const Mp4RecordCallbackData &event : player.recordEvents()) {
        EXPECT_EQ(event.dwErrorCode, 0);
        // Events without a path name no file, so they are checked for errors only.
        if (event.szFilePath[0])
            files.push_back(event.szFilePath);
    }
    ASSERT_THAT(files, ElementsAre(path("a.mp4"), path("a_1.mp4")));
    int frames = 0;
    for (const std::string &file : files) {
        EXPECT_EQ(run("ffmpeg -v error -xerror -i " + file + " -f null -"), "");
        EXPECT_EQ(probe(file, "a", "codec_name"), "aac\n");
        frames += std::stoi(probe(file, "v", "nb_read_frames"));
    }
    // Each of the two files has one frame more than it has intervals, hence the 2.
    EXPECT_NEAR(frames, player.recordedTime() * footage::framesPerSecond / 1000 + 2, 1);
    EXPECT_EQ(probe(files[1], "v", "width"), "1280\n");
    EXPECT_EQ(probe(path("a.jpg"), "v", "codec_name,width,height"), "mjpeg,1280,720\n");

    // An empty path is refused, and the reason arrives as a record event.
    player.StartRecord("", 0);
    EXPECT_EQ(player.recordEvents().back().dwErrorCode, 60605);
}

TEST_F(Live, ARecordingIsNoShorterWhenALateViewSkipsToTheNewestPicture)
{
    const std::string serial = "WW24011101";
    RelayCamera camera(serial);
    char longestDelay[] = "1000";
    // Set on the stream buffer before the player opens it. With this limit of 1000 the view may
    // skip ahead when the stream comes late, while the recording must not lose what was skipped.
    KESH::KQ_player_set_config(camera.handle(), KESH::CONFIG_LONGEST_DELAY, longestDelay);
    TestPlayer player(window, &camera);
    player.open(liveUrl);
    ASSERT_TRUE(showsFrames(3));
    ASSERT_TRUE(player.StartRecord(path("a.mp4").c_str(), 0));
    ASSERT_TRUE(eventually([&] { return player.recordedTime() > 500; }));
    const auto start = Clock::now();
    const int startTime = player.recordedTime();
    camera.relay().addFault(serial, {testbed::StreamFault::Late, 5000});
    ASSERT_TRUE(eventually([&] { return player.recordedTime() > startTime + 7000; }));
    // Recorded time has to keep up with the clock. A recording that lacked the late 5000 ms would
    // be off by about twice the margin.
    EXPECT_NEAR((Clock::now() - start) / 1ms, player.recordedTime() - startTime, 2500);
    const int recordedTime = player.recordedTime();
    EXPECT_TRUE(player.StopRecord());
    EXPECT_NEAR(footage::durationOf(path("a.mp4")), recordedTime, 500);
}

TEST_F(Live, RecordsFromTheFirstFrameWhenStartedBeforeIt)
{
    FootageCamera camera;
    // Holds back even the configuration, so that the recording is started before the player has
    // received anything.
    camera.speed = 0;
    TestPlayer player(window, &camera);
    player.open(liveUrl);
    ASSERT_TRUE(player.StartRecord(path("a.mp4").c_str(), 0));
    camera.speed = 1;
    EXPECT_TRUE(eventually([&] { return player.recordedTime() > 500; }));
    EXPECT_TRUE(player.StopRecord());
    EXPECT_EQ(player.recordEvents().back().szFilePath, path("a.mp4"));
    // More than 500 ms have been recorded, which at 15 frames a second takes at least 8 frames. A
    // recording that missed the beginning would fall short of its own recorded time.
    EXPECT_GT(footage::countVideoFrames(path("a.mp4")), footage::framesPerSecond / 2);

    camera.speed = 0;
    player.open(liveUrl);
    ASSERT_TRUE(player.StartRecord(path("b.mp4").c_str(), 0));
    EXPECT_TRUE(player.StopRecord());
    // Stopping succeeds although no frame ever came, but the event reports that there is no
    // recording.
    EXPECT_EQ(player.recordEvents().back().dwErrorCode, 60602);
}

TEST_F(Live, TheFishEyeViewPlaysAndIsSavedAsABitmap)
{
    FootageCamera camera;
    TestPlayer player(window, &camera);
    player.SetFishEyeMode(2);
    player.open(liveUrl);
    ASSERT_TRUE(showsFrames(3));

    int result = -1;
    ASSERT_TRUE(player.Snapshot(path("a.bmp").c_str(), result, 0, 1));
    EXPECT_EQ(probe(path("a.bmp"), "v", "codec_name,width,height"), "bmp,640,360\n");
    // 640 * 360 pixels of 4 bytes are 921600 bytes, and the file header of 14 bytes and the info
    // header of 40 make 921654.
    EXPECT_EQ(std::filesystem::file_size(path("a.bmp")), 640u * 360 * 4 + 54);
    const std::string pixels = run("ffmpeg -v error -i " + path("a.bmp") + " -f rawvideo -pix_fmt bgra -");
    // The mark in the footage can be read only with the rows in the right order, so this notices a
    // bitmap saved bottom up as if it were top down.
    EXPECT_TRUE(footage::readMark(pixels.data(), 640, 360, 640 * 4)) << "upside down";

    player.skipStatuses();
    player.SetFishEyeMode(0);
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640);
    EXPECT_TRUE(showsFrames(3));
}

TEST_F(Live, TheClientMayCloseThePlayerFromItsCallback)
{
    FootageCamera camera;
    TestPlayer player(window, &camera);
    player.onStatus = [&](const PlayerStatusData &status) {
        // The player is destroyed while it is still delivering this status, so its teardown must
        // not wait for the callback to return.
        if (status.wParam == PLAYER_STATUS_RENDERING_START)
            player.DestroyPlayer();
    };
    player.open(liveUrl);
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640);
    EXPECT_FALSE(camera.isOpen);
}

TEST_F(Live, ALateStopStatusOfTheLastSourceLeavesTheNextOneOpen)
{
    FootageCamera camera;
    std::promise<void> reopened;
    TestPlayer player(window, &camera);
    // Holds up the status callback at the first picture until the player has been reopened, so
    // that the stopped status of the first source is delivered late. The shared future stays ready
    // afterwards, and the second rendering start passes straight through.
    player.onStatus = [&, isReopened = reopened.get_future().share()](const PlayerStatusData &status) {
        if (status.wParam == PLAYER_STATUS_RENDERING_START)
            isReopened.wait();
    };
    player.open(liveUrl);
    // Frames must go on appearing although the callback is blocked.
    EXPECT_TRUE(showsFrames(3));
    EXPECT_TRUE(player.Stop());
    EXPECT_TRUE(player.open(liveUrl));
    // Has to come before the waits below, as no further status gets past the blocked callback.
    reopened.set_value();

    // Waiting for the stop first also passes over the first source's rendering start, so the next
    // one belongs to the second source.
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_STOPPED).wParam, PLAYER_STATUS_STOPPED);
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640);
    EXPECT_TRUE(showsFrames(3));
}

TEST_F(Live, SurvivesQuickRoundsOfOpeningAndClosing)
{
    FootageCamera camera(&aac);
    camera.speed = 50;
    TestPlayer player(window, &camera);
    std::atomic<bool> isDone{false};
    // Questions and adjusts the player from a second thread while the rounds open and close it.
    // Only EXPECT is used until the join: a failed ASSERT would return and destroy a running
    // std::thread, which ends the process.
    std::thread asking([&] {
        for (int turn = 0; !isDone; ++turn) {
            player.GetPosition();
            player.GetVideoSize();
            player.SetVolume(turn % 100);
            player.ViewTouchPinch(1, 0, 0);
            std::this_thread::sleep_for(1ms);
        }
    });

    // The fixed seed gives the same pauses in each run.
    std::mt19937 random(1);
    // The divisors mix the cases. Round 12 records, pauses and closes, while round 1 does none of
    // this and leaves the player open, so that round 2 opens it again without a close.
    for (int round = 0; round < 200; ++round) {
        player.skipStatuses();
        EXPECT_TRUE(player.open(liveUrl));
        if (round % 4 == 0) {
            EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640) << "round " << round;
            player.StartRecord(path("round.mp4").c_str(), 0);
            player.SetFishEyeMode(round % 8);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 30));
        if (round % 3 == 0)
            player.Pause();
        if (round % 5 == 0)
            player.Stop();
        if (round % 2 == 0) {
            player.Close();
            EXPECT_FALSE(camera.isOpen);
        }
    }
    isDone = true;
    asking.join();
}
