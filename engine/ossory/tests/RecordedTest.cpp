/*
 * Checks the playing of recordings, which have a length, positions and an end, unlike live video.
 * They come from a raw file written by writeClip, from a camera asked for a past period, or from
 * the testbed's cloud service. The tests compare the player's position with the frame on the
 * screen: the footage has 15 frames a second, so position 6000 belongs to frame 90.
 */
#include "PlayerTest.h"

#include <Ardley/Results.h>
#include <Deployment/Deployment.h>
#include <Drosk/AudioRenderInterface.h>
#include <Testbed/Service.h>

#include <json/json.h>

using namespace std::chrono_literals;
using namespace testing;
using namespace vosk;

namespace {

struct Recorded : PlayerTest
{
    std::string writeClip(std::uint32_t duration, const footage::Clip *audio)
    {
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before its path is returned. Each call overwrites the last clip.
        std::ofstream(path("clip.raw")) << footage::rawStream(footage::video(footage::Scene::Yard), audio, duration);
        return path("clip.raw");
    }
};

} // namespace

TEST_F(Recorded, AFileIsPlayedPausedSoughtAndCompleted)
{
    // The cast gives both list elements the same type, which a bare nullptr would not have.
    for (const footage::Clip *audio : {&aac, static_cast<const footage::Clip *>(nullptr)}) {
        SCOPED_TRACE(audio ? "with audio" : "without audio");
        TestPlayer player(window);
        ASSERT_TRUE(player.open(writeClip(8000, audio)));
        // The ready status carries the duration. The margin is about one frame, 1000 / 15 = 67 ms.
        EXPECT_NEAR(player.waitFor(PLAYER_STATUS_READY).lParam, 8000, 70);
        ASSERT_TRUE(eventually([&] { return player.GetPosition() > 300; }));

        EXPECT_TRUE(player.Pause());
        const int position = player.GetPosition(), frame = shownFrame();
        EXPECT_NEAR(frame * 1000 / footage::framesPerSecond, position, 300);
        EXPECT_TRUE(player.SeekToTime(3500)); // between two key frames
        // 3500 * 15 / 1000 is 52.5, so frame 52 is the one showing at that time, and not merely
        // the nearest key frame.
        EXPECT_TRUE(eventually([&] { return shownFrame() == 52; })) << shownFrame();
        EXPECT_TRUE(player.SeekToTime(6000));
        EXPECT_TRUE(eventually([&] { return shownFrame() == 90; })) << shownFrame();
        EXPECT_EQ(player.GetPosition(), 6000);

        // Zooming a paused frame draws it again, which moves its mark out of sight.
        player.ViewTouchPinch(4, 300, 10);
        EXPECT_TRUE(eventually([&] { return shownFrame() == -1; }));
        player.ViewTouchPinch(1, 300, 10);
        EXPECT_TRUE(eventually([&] { return shownFrame() == 90; }));

        EXPECT_TRUE(player.Start());
        player.waitFor(PLAYER_STATUS_COMPLETED);
        // 8000 ms hold 120 frames, numbered from 0, and the last one stays on the screen.
        EXPECT_EQ(shownFrame(), 119);
        EXPECT_EQ(player.GetPlayerStatus(), 3u);
        EXPECT_TRUE(player.Stop());
        player.waitFor(PLAYER_STATUS_STOPPED);
        // Opening, ready, first frame, playing, paused, playing, end of the video, complete, stopped.
        EXPECT_THAT(player.kinds(),
                    AnyOf(ElementsAre(17, 4, 6, 1, 2, 1, 7, 1, 14, 3), ElementsAre(17, 4, 6, 1, 2, 1, 7, 14, 3)));
    }
}

TEST_F(Recorded, ASeekBeforeTheStartPausesOnThatFrame)
{
    TestPlayer player(window);
    player.startsWhenReady = false;
    player.open(writeClip(8000, &g711));
    player.waitFor(PLAYER_STATUS_READY);
    EXPECT_TRUE(player.SeekToTime(4000));
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_PAUSED).lParam, 4000);
    EXPECT_TRUE(eventually([&] { return shownFrame() == 60; }));

    EXPECT_TRUE(player.SeekToTime(0));
    EXPECT_TRUE(player.Start());
    EXPECT_TRUE(eventually([&] { return player.GetPosition() > 200; }));
    // Position 4000 was frame 60, so a lower number shows that playback really began again from 0.
    EXPECT_LT(shownFrame(), 60);
}

TEST_F(Recorded, ACameraRecordingPlaysAtTheChosenSpeed)
{
    FootageCamera camera(&aac);
    // The camera has to deliver faster than the highest rate below, 40, or playback would wait for
    // data.
    camera.speed = 100;
    TestPlayer player(window, &camera);
    // One section of 3600000 ms, an hour, which is more than all the rates together use up.
    std::int64_t timeline[] = {1, 1700000000000, 1700003600000};
    player.SetTimeline(timeline);
    player.open("tcpliveview://");
    player.waitFor(PLAYER_STATUS_RENDERING_START);

    for (const float rate : {2.0f, 0.5f, 8.0f, 40.0f, 8.0f, 1.0f}) {
        ASSERT_TRUE(player.SetSpeed(rate));
        // Lets the new speed take hold before it is measured.
        ASSERT_TRUE(showsFrames(3)) << rate;
        const auto start = std::chrono::steady_clock::now();
        const int from = player.GetPosition();
        // At the right speed this takes one second whatever the rate: at 8 the position has to
        // advance by 8000 ms.
        ASSERT_TRUE(eventually([&] { return player.GetPosition() >= from + 1000 * rate; })) << rate;
        const auto elapsed = (std::chrono::steady_clock::now() - start) / 1ms;
        EXPECT_GT(elapsed, 800) << rate;
        // A busy machine may not decode fast enough for the high rates.
        EXPECT_TRUE(rate > 2 || elapsed < 1800) << rate << " took " << elapsed;
    }
}

TEST_F(Recorded, LeavingAHighSpeedDoesNotRestartAFile)
{
    TestPlayer player(window);
    player.startsWhenReady = false;
    player.open(writeClip(8000, nullptr));
    player.waitFor(PLAYER_STATUS_READY);
    player.SeekToTime(4000);
    player.SetSpeed(8);
    player.SetSpeed(1);
    EXPECT_EQ(player.GetPosition(), 4000);
}

TEST_F(Recorded, TheVolumeBoostScalesTheSound)
{
    struct : IAudioPlayCallback
    {
        int OnAudioPlayed(const std::uint8_t *data, int length) override
        {
            const auto *samples = reinterpret_cast<const std::int16_t *>(data);
            // Runs while the test polls the peak, hence the atomic.
            peak = std::max<int>(peak, *std::max_element(samples, samples + length / 2));
            return 0;
        }
        int OnAudioOutputRelease() override { return 0; }
        std::atomic<int> peak{0};
    } listener;
    TestPlayer player(window);
    float boost = 1000;
    player.SetOption(Vosk_OPT_VOLUME_BOOST_MULTIPLE, &boost);
    player.open(writeClip(8000, &g711));
    player.waitFor(PLAYER_STATUS_READY);
    void *output = nullptr;
    player.GetAudioOutputHandle(&output);
    ASSERT_TRUE(output);
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener);
    // So strong a boost must hold the samples at the limit of 32767.
    EXPECT_TRUE(eventually([&] { return listener.peak == INT16_MAX; })) << listener.peak;

    // Talk may start just when the player reconnects.
    player.Close();
    // The output obtained earlier is still called after the close, and must answer with an error
    // instead of accepting the listener.
    EXPECT_NE(static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener), VERR_NONE);
}

TEST_F(Recorded, CloudSectionsFollowEachOtherUntilPlaybackIsComplete)
{
    testbed::Service service;
    Json::Value access;
    access["clientId"] = deployment::text("organisation.accessKey");
    access["secretKey"] = deployment::text("organisation.signingKey");
    access["cloudDid"] = 81000011101;
    access["host"] = service.url();
    access["token"] = service.openSession();
    const std::string url = "ipcamera://" + access.toStyledString();
    const std::int64_t start = time(nullptr) * 1000LL - 3600000;
    // The first section lasts 1 second and the second 3 seconds, beginning a minute after the
    // first.
    std::int64_t first[] = {1, start, start + 1000}, second[] = {1, start + 60000, start + 63000};

    TestPlayer player(window);
    player.onStatus = [&, hasSwitched = false](const PlayerStatusData &status) mutable {
        if (status.lParam == Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END && status.wParam == 7 &&
            !std::exchange(hasSwitched, true)) {
            player.SwitchDataSource(url.c_str(), second);
            player.SeekToTime(0);
        }
    };
    player.SetTimeline(first);
    player.open(url);
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640);
    // Each section brings a rendering start of its own.
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_RENDERING_START).dwWidth, 640);
    // The position counts from the start of the second section, not from that of the first, which
    // would give about 60000.
    EXPECT_LT(player.GetPosition(), 2000);
    EXPECT_TRUE(eventually([&] { return player.GetPosition() > 2500; }));
    EXPECT_EQ(player.waitFor(PLAYER_STATUS_COMPLETED).wParam, PLAYER_STATUS_COMPLETED);
}

TEST_F(Recorded, AMissingFileFailsToOpen)
{
    TestPlayer player(window);
    EXPECT_FALSE(player.open(path("none.mp4")));
    EXPECT_FALSE(player.Start());
    EXPECT_EQ(player.PushMediaData(nullptr, 0), 60022);
}
