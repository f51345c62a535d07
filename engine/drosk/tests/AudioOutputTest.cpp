#include "audio/AudioOutput.h"
#include "../../../platform/audio/tests/SoundServer.h"

#include <gtest/gtest.h>

using namespace vosk;

namespace {

int playSilence(std::uint8_t *buffer, std::int32_t *length, int event, void *)
{
    if (event == AUDIO_EVENT_FILL)
        std::fill_n(buffer, *length, 0);
    return 0;
}

} // namespace

// As with a headset that is plugged in while a camera plays. Only a device has a delay.
TEST(AudioOutput, ChangesToASoundDeviceThatComesLater)
{
    setenv("PULSE_SERVER", "/nonexistent", 1);
    _tag_audio_info format;
    format.dwSamplingRate = 8000;
    format.dwChannel = 2;
    format.dwBitsPerSample = 16;
    VoskAudioOutput *output = VoskAudioOutputInitialize(AudioOutputKind::Null, format, 2560, &playSilence, nullptr);
    ASSERT_TRUE(output);
    const auto playUntil = [output](bool isHeard) {
        while ((VoskAudioOutputGetDelay(output) > 0) != isHeard) {
            EXPECT_EQ(VoskAudioOutputPlay(output), 0);
            std::this_thread::sleep_for(std::chrono::milliseconds(30));
        }
    };
    for (int round = 0; round < 2; ++round) {
        SoundServer server;
        if (!server.isInstalled())
            GTEST_SKIP() << "There is no pulseaudio on this machine.";
        playUntil(true);
        server.stop();
        playUntil(false);
    }
    VoskAudioOutputUninitialize(output);
}
