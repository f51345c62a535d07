// A wall of 64 live players against decoding the same frames with libavcodec alone, both in real time. The reported
// time is the processor time of this process for one second of the wall, without that of the X server.

#include "FootageCamera.h"
#include "TestPlayer.h"

#include <Footage/BareDecoding.h>
#include <TestScreen/Screen.h>

#include <benchmark/benchmark.h>
#include <json/json.h>

#include <deque>
#include <sstream>

namespace {

constexpr int playerCount = 64;
constexpr int seconds = 20;

double processorTime()
{
    // On POSIX systems std::clock adds up the time of all threads of the process, so decoding on
    // the players' own threads is included.
    return double(std::clock()) / CLOCKS_PER_SEC;
}

const footage::Clip &clipOf(int player)
{
    // The scenes are dealt out in turn, and players whose indices differ by a multiple of
    // sceneCount share a clip.
    return footage::video(footage::Scene(player % footage::sceneCount));
}

void plain(benchmark::State &state)
{
    // Asks for the clips once beforehand, so that any cost of a first request falls outside the
    // measurement.
    for (int player = 0; player < playerCount; ++player)
        clipOf(player);
    for ([[maybe_unused]] auto _ : state) {
        const double before = processorTime();
        footage::decodeInRealTime(playerCount, seconds);
        state.SetIterationTime((processorTime() - before) / seconds);
    }
}

// The share of its frames that a stopped player has shown, by its own statistics.
double shownShare(TestPlayer &player, int position)
{
    // Needs a player that has been stopped and has delivered at least one document, because the
    // last one is taken as the summary.
    Json::Value stop;
    std::istringstream(player.documents().back()) >> stop;
    const double shown = stop["fps"].asDouble() * stop["duration"].asDouble();
    // At 25 frames per second a position of 20000 ms makes 20000 * 25 / 1000 + 1 = 501 expected
    // frames. The 1 counts the frame at position 0 and keeps the divisor above zero; the cap keeps
    // a surplus from hiding another player's loss in the average.
    return std::min(1.0, shown / (position * footage::framesPerSecond / 1000 + 1));
}

void ours(benchmark::State &state, const footage::Clip *audio)
{
    setenv("PULSE_SERVER", "/nonexistent", 1);
    testbed::Screen screen;
    // A deque leaves its elements in place as it grows, which the camera pointers held by the
    // players need. Cameras are declared before players so that they are destroyed after them.
    std::deque<FootageCamera> cameras;
    std::deque<TestPlayer> players;
    for (int index = 0; index < playerCount; ++index) {
        // Eight columns by eight rows: index 10 lands in column 2, row 1, at (480, 135).
        const std::uintptr_t window = screen.createWindow(index % 8 * 240, index / 8 * 135, 240, 135);
        TestPlayer &player = players.emplace_back(window, &cameras.emplace_back(audio, clipOf(index)));
        int on = 1;
        player.SetOption(vosk::Vosk_OPT_ENABLE_LOG_COLLECT, &on);
        player.SetVolume(0);
        player.open("tcpliveview://");
    }
    for (TestPlayer &player : players)
        player.waitFor(vosk::PLAYER_STATUS_RENDERING_START);

    for ([[maybe_unused]] auto _ : state) {
        const double before = processorTime();
        // This thread only sleeps; what is measured is the work of the process's other threads
        // meanwhile.
        std::this_thread::sleep_for(std::chrono::seconds(seconds));
        state.SetIterationTime((processorTime() - before) / seconds);
    }

    double shown = 0;
    for (TestPlayer &player : players) {
        const int position = player.GetPosition();
        player.Stop();
        shown += shownShare(player, position);
    }
    state.counters["shown %"] = 100 * shown / playerCount;
}

void withoutSound(benchmark::State &state)
{
    ours(state, nullptr);
}

void withSound(benchmark::State &state)
{
    ours(state, &footage::audio(footage::AudioCodec::Aac));
}

} // namespace

BENCHMARK(plain)->Name("wall/plain")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(withoutSound)->Name("wall/ours")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(withSound)->Name("wall/with sound")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
