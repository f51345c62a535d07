/*
 * Checks the timekeeping of playback with made-up times, so that hours of a stream pass in an
 * instant and no result depends on the speed of the machine. The pace tests close the loop
 * themselves: the speed that comes back changes the reserve that goes into the next call. The
 * speed change is measured on a sine wave, whose value is known at each point in time.
 */
#include "audio/AudioClock.h"
#include "audio/SpeedChange.h"
#include "player/LivePace.h"
#include "player/TimeMgr.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace vosk;

TEST(TimeMgr, LosesNothingHoweverOftenItIsRead)
{
    // At rate 0.5 the 1000 ms add 500 to the start of 100, which gives 600. If each read rounded
    // its half millisecond down, the clock would stay at 100.
    for (const auto &[rate, expected] : {std::pair(0.5f, 600u), {1.0f, 1100u}, {0.0f, 1100u}, {1.5f, 1600u}}) {
        std::int64_t now = 7;
        CVoskTimeMgr clock([&] { return now; });
        clock.SetSpeed(rate);
        EXPECT_EQ(clock.GetCurrentTime(), 0u);
        clock.Start(100, false);
        for (int tick = 0; tick < 1000; ++tick, ++now)
            clock.GetCurrentTime();
        clock.Pause();
        // Time that passes during a pause must not count.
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
    // The stamp is 180 after the last one instead of 80. The clock adds the extra 100 to 1160 and
    // still leaves out the jitter of 30.
    EXPECT_EQ(clock.onPackage(1290, 80, 160, 80), 1260) << "a gap of 100";
    clock.onSilence(20);
    EXPECT_EQ(clock.onPackage(1370, 80, 260, 80), 1340) << "silence takes no time of the stream";
    EXPECT_EQ(clock.onPackage(1510, 80, 340, 80), 1420);
    EXPECT_EQ(clock.onPackage(1650, 80, 420, 80), 1500);
    // From 1420 on, each stamp advances by 140, 60 more than a unit. The clock lags by 90, then by
    // 150, and would now lag by 1790 - 1580 = 210. That exceeds 160, so it moves to 1710, one unit
    // behind the stamp.
    EXPECT_EQ(clock.onPackage(1790, 80, 500, 80), 1710) << "drift of more than two units";
}

TEST(LivePace, KeepsTheDelayForHoursWhateverTheCamerasClockDoes)
{
    for (const double drift : {-0.01, -0.0002, 0.0, 0.0002, 0.01}) {
        LivePace pace;
        double reserve = 100, smallest = reserve, largest = reserve, previous = 1, fastestChange = 0;
        for (std::int64_t now = 0; now < 2 * 3600 * 1000; now += 30) {
            // Pieces of 80 ms arrive, so that the reserve falls by as much in between.
            const double speed = pace.update(now, std::int64_t(reserve) + 80 - now % 80);
            // In 30 ms the camera delivers 30 * (1 + drift) and the player uses up 30 * speed.
            reserve += 30 * (1 + drift - speed);
            fastestChange = std::max(fastestChange, std::fabs(speed - std::exchange(previous, speed)));
            // The first minute is left out, as the pace needs time to settle.
            if (now > 60 * 1000) {
                smallest = std::min(smallest, reserve);
                largest = std::max(largest, reserve);
            }
        }
        EXPECT_GT(smallest, 0) << drift;
        EXPECT_LT(largest, 450) << drift;
        EXPECT_LT(fastestChange, 0.015) << drift;
    }
}

TEST(LivePace, LeavesTheReserveThatAnUnevenLineNeeds)
{
    LivePace pace;
    double reserve = 500;
    for (std::int64_t now = 0; now < 600 * 1000; now += 30) {
        // For 400 ms in every 7 s the reserve looks 400 smaller, so that only 100 of the 500
        // remain. A pace that took the usual 500 for excess would run dry at the next hold-up.
        const double holdUp = now % 7000 < 400 ? 400 : 0;
        reserve += 30 * (1 - pace.update(now, std::int64_t(reserve - holdUp)));
    }
    EXPECT_NEAR(reserve, 500, 60);
}

TEST(SpeedChange, IsSmoothAndLosesNothing)
{
    constexpr double frequency = 2 * M_PI * 440 / 8000;
    constexpr int frames = 640, units = 50, delay = 2;
    for (const double speed : {1.0, 0.985, 1.01}) {
        SpeedChange change;
        std::size_t count = 0;
        double worst = 0;
        for (int unit = 0; unit < units; ++unit) {
            std::vector<std::int16_t> input;
            for (int i = 0; i < frames; ++i) {
                const double value = 10000 * std::sin(frequency * (unit * frames + i));
                // The second channel is the negative of the first, so mixed or swapped channels
                // show up as errors.
                input.insert(input.end(), {std::int16_t(value), std::int16_t(-value)});
            }
            const std::vector<std::int16_t> &output = change.apply(input.data(), frames, 2, speed);
            for (std::size_t i = 0; i < output.size(); i += 2, ++count) {
                // Output frame n stands for input frame n * speed - 2. The first ones would lie
                // before the input begins, so the first five are not compared.
                const double expected = 10000 * std::sin(frequency * (double(count) * speed - delay));
                if (count > 4)
                    worst = std::max({worst, std::fabs(output[i] - expected), std::fabs(output[i + 1] + expected)});
            }
        }
        // At 0.985 the 32000 input frames become about 32487. A loss at each border between units
        // would add up over the 50 units.
        EXPECT_NEAR(double(count), units * frames / speed, 1) << speed;
        EXPECT_LT(worst, 100) << speed;
    }
}
