/*
 * Runs the same check of pace, pause and stop on the silent stream and on one through a sound
 * server, and measures how long opening takes when the server hangs. The pull function supplies
 * silence and counts the bytes, from which the tests derive how much sound time has been consumed.
 */
#include <PlatformAudio/Playback.h>
#include <Testbed/Eventually.h>
#include <Testbed/SoundServer.h>

#include <gtest/gtest.h>

#include <atomic>
#include <cstring>
#include <thread>

using namespace std::chrono_literals;
using audio::Playback;
using testbed::eventually;

namespace {

using Clock = std::chrono::steady_clock;

// An odd rate, whose samples do not fill whole milliseconds.
constexpr audio::PcmFormat format{11025, 2, 16};
// At 44100 bytes per second, a block lasts about 80.5 ms.
constexpr std::size_t blockSize = 3552;

struct PlaybackTest : testing::Test
{
    std::chrono::milliseconds pulledTime() const
    {
        return std::chrono::milliseconds(pulled * 1000 / format.bytesPerSecond());
    }

    // The look-ahead is the sound that may be pulled before its time has come. The silent stream
    // pulls its first block at once: the 13th is due after 966 ms and brings the total to 1047 ms,
    // which 81 ms of look-ahead just cover.
    void expectPacedAndPausable(Playback &playback, std::chrono::milliseconds lookAhead)
    {
        const auto start = Clock::now();
        playback.play();
        ASSERT_TRUE(eventually([&] { return pulledTime() >= 1s; }));
        playback.pause();
        EXPECT_LE(pulledTime(), Clock::now() - start + lookAhead);

        const std::uint64_t atPause = pulled;
        std::this_thread::sleep_for(200ms);
        // An exact comparison is possible because no pull may run once pause() has returned.
        EXPECT_EQ(pulled, atPause);
        playback.play();
        EXPECT_TRUE(eventually([&] { return pulled > atPause; }));

        playback.stop();
        const std::uint64_t atStop = pulled;
        playback.play();
        // Four blocks are more than the two that the server is asked to buffer, so the stream must
        // really be running again and not just refilling.
        EXPECT_TRUE(eventually([&] { return pulled > atStop + 4 * blockSize; }));
    }

    // Atomic because pulls run on an audio thread while the test reads the values.
    std::atomic<std::uint64_t> pulled{0};
    std::atomic<std::chrono::milliseconds> lastDelay{};
    const Playback::Pull pull = [this](std::uint8_t *block, std::size_t capacity, std::chrono::milliseconds delay) {
        std::memset(block, 0, capacity);
        pulled += capacity;
        lastDelay = delay;
        return capacity;
    };
};

} // namespace

TEST_F(PlaybackTest, WithoutASoundServerTheSilentStreamKeepsTheTime)
{
    setenv("PULSE_SERVER", "/nonexistent", 1);
    EXPECT_FALSE(Playback::openDevice(format, blockSize, pull));
    expectPacedAndPausable(*Playback::openSilent(format, blockSize, pull), 81ms);
}

TEST_F(PlaybackTest, PlaysThroughASoundServerAndNoticesItsEnd)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    const std::unique_ptr<Playback> playback = Playback::openDevice(format, blockSize, pull);
    ASSERT_TRUE(playback);

    // The look-ahead covers the buffer of about 161 ms and leaves room for the server's own.
    expectPacedAndPausable(*playback, 400ms);
    EXPECT_TRUE(eventually([&] { return lastDelay.load() > 0ms && lastDelay.load() < 300ms; }));
    server.stop();
    EXPECT_TRUE(eventually([&] { return playback->hasFailed(); }));
}

// The caller is a player, whose pictures must not wait for the sound.
TEST_F(PlaybackTest, DoesNotWaitForAServerThatHangs)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    server.hang();
    // The first attempt may use up the 2 seconds of waiting. It also starts the pause after a
    // hang, during which the second must give up without waiting.
    for (const auto limit : {5s, 1s}) {
        const auto start = Clock::now();
        EXPECT_FALSE(Playback::openDevice(format, blockSize, pull));
        EXPECT_LT(Clock::now() - start, limit);
    }
}

TEST_F(PlaybackTest, DoesNotWaitForAServerThatHasBegunToHang)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    // This stream keeps the shared connection alive and ready, so the second attempt gets past
    // connecting and has to give up while its stream is being created.
    const std::unique_ptr<Playback> playing = Playback::openDevice(format, blockSize, pull);
    ASSERT_TRUE(playing);
    server.hang();
    const auto start = Clock::now();
    EXPECT_FALSE(Playback::openDevice(format, blockSize, pull));
    EXPECT_LT(Clock::now() - start, 5s);
}
