#include "audio/AudioClock.h"
#include "player/TimeMgr.h"

#include <gtest/gtest.h>

using namespace vosk;

TEST(TimeMgr, LosesNothingHoweverOftenItIsRead)
{
    for (const auto &[rate, expected] : {std::pair(0.5f, 600u), {1.0f, 1100u}, {0.0f, 1100u}, {1.5f, 1600u}}) {
        std::int64_t now = 7;
        CVoskTimeMgr clock([&] { return now; });
        clock.SetSpeed(rate);
        EXPECT_EQ(clock.GetCurrentTime(), 0u);
        clock.Start(100, false);
        for (int tick = 0; tick < 1000; ++tick, ++now)
            clock.GetCurrentTime();
        clock.Pause();
        now += 5000;
        clock.Resume();
        EXPECT_EQ(clock.GetCurrentTime(), expected) << rate;
    }
}

TEST(AudioClock, SmoothsJitterAndFollowsGaps)
{
    AudioClock clock;
    EXPECT_EQ(clock.onPackage(1000, 80, 0, 80), 1000);
    EXPECT_EQ(clock.onPackage(1110, 80, 80, 80), 1080) << "jitter";
    EXPECT_EQ(clock.onPackage(1290, 80, 160, 80), 1260) << "a gap of 100";
    clock.onSilence(20);
    EXPECT_EQ(clock.onPackage(1370, 80, 260, 80), 1340) << "silence takes no time of the stream";
    EXPECT_EQ(clock.onPackage(1510, 80, 340, 80), 1420);
    EXPECT_EQ(clock.onPackage(1650, 80, 420, 80), 1500);
    EXPECT_EQ(clock.onPackage(1790, 80, 500, 80), 1710) << "drift of more than two units";
}
