/*
 * Plays silence through the audio output while a PulseAudio server that the tests control appears,
 * stops or hangs. Nothing plays by itself here: the tests call play() about every 30 ms, and the
 * output has to find or lose its device within those calls. A delay above 0 is the sign that a
 * device is in use.
 */
#include "audio/AudioOutput.h"

#include <Testbed/SoundServer.h>

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using namespace vosk;
using Clock = std::chrono::steady_clock;

namespace {

int playSilence(std::uint8_t *buffer, std::int32_t *length, int event, void *)
{
    if (event == AUDIO_EVENT_FILL)
        std::fill_n(buffer, *length, 0);
    return 0;
}

struct AudioOutput : testing::Test
{
    AudioOutput()
    {
        _tag_audio_info format;
        format.dwSamplingRate = 8000;
        format.dwChannel = 2;
        format.dwBitsPerSample = 16;
        // 2560 bytes are 80 ms of sound: 8000 frames a second with 2 channels of 2 bytes make 32
        // bytes a millisecond.
        output = VoskAudioOutputInitialize(AudioOutputKind::Null, format, 2560, &playSilence, nullptr);
    }
    ~AudioOutput() override { VoskAudioOutputUninitialize(output); }

    void play()
    {
        EXPECT_EQ(VoskAudioOutputPlay(output), 0);
        std::this_thread::sleep_for(30ms);
    }

    // Only a device has a delay.
    void playUntil(bool isHeard)
    {
        while ((VoskAudioOutputGetDelay(output) > 0) != isHeard)
            play();
    }

    VoskAudioOutput *output = nullptr;
};

} // namespace

// As with a headset that is plugged in while a camera plays.
TEST_F(AudioOutput, ChangesToASoundDeviceThatComesLater)
{
    // The second round shows that the output finds a device again after it has lost one.
    for (int round = 0; round < 2; ++round) {
        testbed::SoundServer server;
        if (!server.waitUntilReady())
            GTEST_SKIP() << "PulseAudio is not installed";
        playUntil(true);
        server.stop();
        playUntil(false);
    }
}

// The caller is the player's thread, which also draws.
TEST_F(AudioOutput, DoesNotWaitForASoundServerThatHangs)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    server.hang();
    Clock::duration longest{};
    for (const auto end = Clock::now() + 5s; Clock::now() < end;) {
        const auto start = Clock::now();
        play();
        // The turn includes the 30 ms that play() sleeps.
        longest = std::max(longest, Clock::now() - start);
    }
    EXPECT_LT(longest / 1ms, 1500) << "a search for a device ends after 2 s";
}
