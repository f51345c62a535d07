// A recording of a 4K camera at four times its speed: the speed that is reached, and how many pictures are seen.

#include "FootageCamera.h"
#include "TestPlayer.h"

#include <TestScreen/Screen.h>

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <utility>

namespace {

using namespace std::chrono_literals;

// Polls the frame number shown in the window and counts its changes, while the positions before
// and after the loop give the speed.
void playQuickly(benchmark::State &state, footage::VideoCodec codec)
{
    constexpr auto length = 10s;
    // PulseAudio clients take their server from this variable, so it is set before a player
    // exists; no server answers at this path.
    setenv("PULSE_SERVER", "/nonexistent", 1);
    FootageCamera camera(nullptr, footage::video(footage::Scene::Entrance, footage::Quality::UltraHd, codec));
    camera.speed = 100;
    testbed::Screen screen;
    const std::uintptr_t window = screen.createWindow(0, 0, 960, 540);
    TestPlayer player(window, &camera);
    // One pair of start and end, 3,600,000 ms apart: an hour of recording, far more than the 40
    // seconds that ten seconds at 4x use up.
    std::int64_t timeline[] = {1, 1700000000000, 1700003600000};
    player.SetTimeline(timeline);
    player.open("tcpliveview://");
    player.waitFor(vosk::PLAYER_STATUS_RENDERING_START);
    player.SetSpeed(4);

    for ([[maybe_unused]] auto _ : state) {
        const int position = player.GetPosition();
        int pictures = 0, last = -1;
        for (const auto end = std::chrono::steady_clock::now() + length; std::chrono::steady_clock::now() < end;) {
            const int number = screen.frameNumber(window);
            // Numbers 5, 5, 6 count as two pictures. The initial -1 makes the first number seen
            // count as well.
            pictures += std::exchange(last, number) != number;
            std::this_thread::sleep_for(3ms);
        }
        state.counters["speed"] = double(player.GetPosition() - position) / double(length / 1ms);
        state.counters["pictures/s"] = double(pictures) / double(length / 1s);
    }
}

} // namespace

BENCHMARK_CAPTURE(playQuickly, , footage::VideoCodec::H264)->Name("playback/4K25 in H.264 at 4x")->Iterations(1);
BENCHMARK_CAPTURE(playQuickly, , footage::VideoCodec::H265)->Name("playback/4K25 in H.265 at 4x")->Iterations(1);
