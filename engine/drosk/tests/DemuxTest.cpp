/*
 * Drives the demuxer, its manager and the audio output against the global scripted source. A test
 * sets fields of the source, opens the clip and asks for frames at times it chooses, so most
 * results follow from time stamps alone: frames are 40 ms apart and key frames 1000 ms. What the
 * source has recorded, such as created readers, seeks and the audio position, shows what the
 * demuxer did behind its results. The configuration object has to be set before a clip is opened,
 * which the fixture does.
 */
#include "ScriptedSource.h"
#include "Support.h"
#include "audio/AudioRender.h"
#include "player/TimeMgr.h"

#include <Thessow/VoskAVReader.h>

#include <gmock/gmock.h>

#include <future>
#include <thread>

using namespace vosk;
using testing::ElementsAre;

namespace {

struct Demux : testing::Test
{
    Demux()
    {
        // The source is global, so what an earlier test has set or recorded must be cleared first.
        source = {};
        demuxer.SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, &config);
        manager.SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, &config);
    }

    void start()
    {
        ASSERT_EQ(demuxer.Open("clip"), VERR_NONE);
        ASSERT_EQ(manager.Start(0, UnknownTime), VERR_NONE);
    }

    // The time stamp of the frame that is handed out, or minus the result.
    int frameFor(std::uint32_t time, bool keep = false)
    {
        // Negative results can't be confused with time stamps, so one number serves for both.
        const int result = manager.GetSyncVideoFrame(time, frame, keep);
        return result == VERR_NONE ? int(frame->dwTimeStamp) : -result;
    }

    // A clock that gains 100 ms on the video with every frame; returns the last frame.
    int lagUntil(std::uint32_t end)
    {
        int last = 0;
        // The turns up to 700 are 0, 140, 280, 420, 560 and 700. Without a jump they return the
        // frames 0 to 200, the last of them 500 ms late.
        for (std::uint32_t time = 0; time <= end; time += 140)
            last = frameFor(time, true);
        return last;
    }

    GlobalConfiger config;
    CVoskDemuxer demuxer;
    CVoskDemuxerMgr manager{&demuxer};
    const std::shared_ptr<VideoFrame> frame = std::make_shared<VideoFrame>();
};

} // namespace

TEST_F(Demux, LoadsTheReadersOfAnOpeningSourceAtTheFirstQuery)
{
    // While the source is still opening, Open() succeeds without any reader. The first query finds
    // the source ready and creates the reader.
    source.openResult = VERR_ASYNC;
    EXPECT_EQ(demuxer.Open("clip"), VERR_NONE);
    EXPECT_TRUE(source.createdReaders.empty());
    _tag_clip_info clip;
    EXPECT_EQ(demuxer.GetClipInfo(&clip), VERR_NONE);
    EXPECT_THAT(source.createdReaders, ElementsAre(WJ2_READER_TYPE_SW));

    source = {};
    source.hasVideo = false;
    EXPECT_EQ(demuxer.Open("clip"), VERR_MEDIACODEC_UNSUPPORT);
}

TEST_F(Demux, ReplacesAHardwareReaderThatFails)
{
    const struct
    {
        int initResult;
        int framesBeforeFailure;
        int expected;
    } cases[] = {{1, 0, VERR_MEDIACODEC_RESTART_EXCEPTION},
                 {0, 0, VERR_MEDIACODEC_HW2SW_DIRECT},
                 {0, 1, VERR_MEDIACODEC_RESTART_EXCEPTION}};
    // In the first case the hardware reader fails at once, and the error comes from the software
    // reader that replaced it. In the others the hardware reader fails while reading, and the
    // result tells whether it had handed out a frame before.
    for (const auto &each : cases) {
        source = {};
        source.hardwareInitResult = each.initResult;
        // Each failure turns hardware decoding off in the shared configuration, so each round has
        // to turn it on again.
        config.GetConfigBaseData().bUseHWCodec = 1;
        ASSERT_EQ(demuxer.Open("clip"), VERR_NONE);
        if (each.framesBeforeFailure)
            demuxer.ReadVideoFrame(frame);
        source.videoResults = {VERR_MEDIACODEC_RESTART_EXCEPTION};
        EXPECT_EQ(demuxer.ReadVideoFrame(frame), each.expected);
        EXPECT_THAT(source.createdReaders, ElementsAre(WJ2_READER_TYPE_HW, WJ2_READER_TYPE_SW));
        // Creating a reader clears this flag, so it proves that the replacement has received the
        // mutex too.
        EXPECT_TRUE(source.hasReaderSplitterMutex);
        EXPECT_EQ(config.GetConfigBaseData().bUseHWCodec, 0);
    }
}

TEST_F(Demux, TheSourceTypeDecidesTheNumberOfAudioUnits)
{
    source.hasAudio = true;
    start();
    const auto unitsAfterSwitchTo = [&](const char *url) {
        demuxer.SwitchDataSource(url);
        manager.ReallocAudioBuffer(true, 0);
        // The source's audio position moves by 80 ms with each unit that is read, so the
        // difference counts the units that fill the buffer.
        const std::uint32_t before = source.audioTime;
        manager.UpdateBuffer(true);
        return (source.audioTime - before) / 80;
    };
    EXPECT_EQ(unitsAfterSwitchTo("FASTIPCAMERA://{}"), 35u);
    EXPECT_EQ(unitsAfterSwitchTo("tcpliveview://"), 2u);
    // With a timeline the same kind of address gets 5 units, 400 ms, instead of 2.
    std::int64_t timeline[] = {1, 1000, 2000};
    demuxer.GlobalConfigObserverUpdate(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline);
    EXPECT_EQ(unitsAfterSwitchTo("tcpliveview://"), 5u);
}

TEST_F(Demux, HoldsEarlyFramesAndDropsAtMostThreeLateOnes)
{
    start();
    EXPECT_EQ(frameFor(0), 0);
    EXPECT_EQ(frameFor(0), 40);
    // The next frame is 80. At 29 it would be 51 ms early and is held back; at 30 it is 50 ms
    // early and may be shown.
    EXPECT_EQ(frameFor(29), -VERR_PLAYER_SAME_VIDEO_FRAME);
    EXPECT_EQ(frameFor(30), 80);
    // Frame 120 is 140 ms late and is dropped, while 160 is exactly 100 ms late and is still
    // shown.
    EXPECT_EQ(frameFor(260), 160);
    // With keep set, even a frame that is 400 ms late is handed out.
    EXPECT_EQ(frameFor(600, true), 200);
    // 240, 280 and 320 are dropped. Then 360 is shown although it is 240 ms late, so that the
    // picture never stands still for long.
    EXPECT_EQ(frameFor(600), 360);
    EXPECT_EQ(frameFor(600), 520);
}

TEST_F(Demux, KeepsItsPositionWhenTheFirstFrameAfterBufferingIsDamaged)
{
    source.isLive = true;
    start();
    for (const int time : {0, 40, 80})
        ASSERT_EQ(frameFor(time), time);
    *frame = {};
    // The read fails and leaves the emptied frame behind. The position must still be 120, the end
    // of the third frame, and not the 0 in that frame.
    source.videoResults = {VERR_NOT_READY};
    ASSERT_EQ(manager.PrepareVideoFrame(frame), VERR_NOT_READY);
    std::uint32_t position = 0;
    EXPECT_EQ(manager.GetPosition(&position), VERR_NONE);
    EXPECT_EQ(position, 120u);
}

TEST_F(Demux, ALiveViewShowsEachFrameThatItHasDecoded)
{
    source.isLive = true;
    start();
    // The first frame is 450 ms late, far beyond what a recorded clip would tolerate, and is still
    // shown.
    for (int frame = 0; frame < 10; ++frame)
        EXPECT_EQ(frameFor(450), frame * 40);
}

TEST_F(Demux, LaggingVideoJumpsToTheNextKeyFrame)
{
    start();
    manager.SetForwardFactor(1.2f);
    EXPECT_EQ(lagUntil(700), 1000);
}

TEST_F(Demux, LaggingLiveVideoJumpsToTheNextKeyFrame)
{
    source.isLive = true;
    start();
    EXPECT_EQ(lagUntil(700), 1000);
}

TEST_F(Demux, WithHardwareDecodingThereIsNoJumpBelowDoubleSpeed)
{
    config.GetConfigBaseData().bUseHWCodec = 1;
    start();
    EXPECT_EQ(lagUntil(700), 200);
}

TEST_F(Demux, LargeVideoThatKeepsLaggingAsksForALowerRate)
{
    // The callback is a lambda without captures, so it can only reach a static variable.
    static std::vector<float> speeds;
    manager.RegisterPlaybackSpeedCallback([](float speed, std::int64_t) { speeds.push_back(speed); }, 0);
    start();
    manager.UpdateVideoWH(2560, 1440);
    manager.SetForwardFactor(2);
    // At first, seven turns raise the number of dropped frames from 3 to 10.
    const std::int64_t startTime = monotonicMs();
    // At most 358 turns of 5 ms or more make about 1.8 s, and the request must not come within the
    // first second.
    for (std::uint32_t time = 0; speeds.empty() && time < 50000; time += 140) {
        frameFor(time, true);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_THAT(speeds, ElementsAre(testing::FloatEq(1.6f)));
    EXPECT_GT(monotonicMs() - startTime, 1000);
}

TEST_F(Demux, SeeksBothTracksToTheKeyFrame)
{
    source.hasAudio = true;
    start();
    // The time goes in and out: the video reader rounds 2500 down to its key frame at 2000, and
    // the audio has to follow to that time.
    std::uint32_t time = 2500;
    EXPECT_EQ(manager.Seek(&time, true, true, true), VERR_NONE);
    EXPECT_EQ(time, 2000u);
    EXPECT_EQ(source.audioTime, 2000u);

    time = source.duration;
    EXPECT_EQ(manager.Seek(&time, true, true, true), VERR_NONE);
    EXPECT_FALSE(manager.HasVideo() || manager.HasAudio());
    source.isLive = true;
    EXPECT_EQ(manager.Seek(&time, true, true, true), VERR_ASYNC);
    // Neither the seek to the end nor the one in a live view reaches the video reader, so the
    // count stays at 1.
    EXPECT_EQ(source.seeks, 1);
}

TEST_F(Demux, TheAudioOutputPlaysMonoAsStereoAndSetsTheClock)
{
    struct Listener : IAudioPlayCallback
    {
        int OnAudioPlayed(const std::uint8_t *data, int length) override
        {
            // A promise accepts only one value, and the output goes on playing after the first
            // block.
            if (!std::exchange(hasHeard, true))
                first.set_value({data, data + length});
            return 0;
        }
        int OnAudioOutputRelease() override { return isReleased = true; }

        std::promise<std::vector<std::uint8_t>> first;
        bool hasHeard = false;
        bool isReleased = false;
    };

    // No sound server can be reached here, so the test doesn't depend on the sound devices of the
    // machine.
    setenv("PULSE_SERVER", "/nonexistent", 1);
    source.hasAudio = true;
    start();
    for (float rate : {1.0f, 2.0f}) {
        std::uint32_t time = 5000;
        manager.Seek(&time, true, true, true);
        manager.UpdateBuffer(true);
        CVoskTimeMgr clock;
        // The clock is paused, so only the output can move it.
        clock.Start(0, true);
        Listener listener;
        CVoskPlatAudioRender output;
        _tag_audio_info info;
        EXPECT_EQ(output.Initialize(&info, &manager, &clock), VERR_INVALID_PARAM);
        demuxer.GetAudioInfo(&info);
        ASSERT_EQ(output.Initialize(&info, &manager, &clock), VERR_NONE);
        output.SetConfig(Vosk_OPT_UTILITY_FORWARD_FACTOR, &rate);
        output.RegisterPlayCallback(&listener);

        output.Play();
        // The source's 80 ms of mono are 1280 bytes of 0x11, which fill 2560 bytes as stereo. At
        // double speed the block is silent, yet the clock must still be set.
        EXPECT_EQ(listener.first.get_future().get(), std::vector<std::uint8_t>(2560, rate == 1 ? 0x11 : 0));
        output.Uninitialize();
        // Playing starts at 5000, and up to four units of 80 ms may have passed by now.
        EXPECT_THAT(clock.GetCurrentTime(), testing::AllOf(testing::Ge(5000u), testing::Le(5320u)));
        EXPECT_TRUE(listener.isReleased);
    }
}
