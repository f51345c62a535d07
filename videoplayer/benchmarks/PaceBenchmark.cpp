// Whether streams play at their speed that aren't as a player would like them: live ones whose sound comes late or
// that name a wrong frame rate, and long fragments from a server without ranges. As that depends on chance, each row
// tells the worst of six views.

#include <Glimmet/IJxPlayer.h>
#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>

#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <filesystem>
#include <fstream>
#include <memory>
#include <thread>
#include <vector>

namespace {

using namespace std::chrono_literals;

struct Stream
{
    const char *make;  // FFmpeg's options for the clip
    const char *serve; // and for the server
    bool isPlayback;
};

constexpr int viewCount = 6, seconds = 8;

// Gives one number for each log whose last count is above 0. The number must follow the colon
// directly, as in frames_shown_:200, since std::stoi throws on an empty string.
std::vector<int> shownFrames(const std::string &folder)
{
    const std::string label = "frames_shown_:";
    std::vector<int> counts;
    for (const auto &entry : std::filesystem::directory_iterator(folder)) {
        std::ifstream log(entry.path());
        int last = 0;
        for (std::string word; entry.path().extension() == ".log" && log >> word;) {
            if (word.rfind(label, 0) == 0)
                last = std::stoi(word.substr(label.size()));
        }
        if (last > 0)
            counts.push_back(last);
    }
    return counts;
}

// A player with a server of its own.
class View
{
public:
    View(const Stream &stream, const std::string &folder, int number, uintptr_t window)
        : m_stream(stream)
        , m_url("http://127.0.0.1:" + std::to_string(28100 + number) + (stream.isPlayback ? "/a.mp4" : "/a.flv"))
    {
        const std::string server = "timeout 30 ffmpeg -nostdin -v quiet " +
                                   std::string(stream.isPlayback ? "" : "-re ") + "-i " + folder + "clip.mkv -c copy " +
                                   stream.serve + " -listen 1 " + m_url + " &";
        // The `&` lets the shell return at once, so ffmpeg may not listen yet when StartPlay runs
        // below; isPlaying() then tries again.
        m_hasFailed = std::system(server.c_str()) != 0;
        // Runs on the player's threads, hence the atomics. It only sets flags, because a command
        // to the player from here would deadlock.
        player->RegisterCallback(
            [](int code, void *user) {
                auto &self = *static_cast<View *>(user);
                self.m_isPlaying = self.m_isPlaying || code == JX_STATUS_PLAYING;
                self.m_hasFailed = self.m_hasFailed || code == JX_STATUS_START_FAILED;
            },
            this);
        player->SetUserInfoAndDevInfo("", std::to_string(number).c_str(), "", "", "", 0);
        player->SetLogPath(folder.c_str());
        player->BindWindow(int(window));
        player->StartPlay(m_url.c_str(), stream.isPlayback, false);
    }

    bool isPlaying()
    {
        // The flag is cleared before the new start, so that another failure isn't lost. A failed
        // start needs a stop first.
        if (m_hasFailed.exchange(false)) { // the server doesn't listen yet
            player->StopPlay();
            player->StartPlay(m_url.c_str(), m_stream.isPlayback, false);
        }
        return m_isPlaying;
    }

    const std::unique_ptr<IJxPlayer> player{IJxPlayer::CreatePlayer()};

private:
    const Stream &m_stream;
    const std::string m_url;
    std::atomic<bool> m_isPlaying{false}, m_hasFailed{false};
};

void play(benchmark::State &state, const Stream &stream)
{
    // Counts on across the benchmarks, so each view has a port of its own. The first six take
    // 28101 to 28106, and the next six don't meet a server that still runs.
    static int number = 0;
    const std::string folder = os::writableFolder() + "/pace-benchmark/";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    const std::string make = "ffmpeg -nostdin -v error " + std::string(stream.make) + " -c:v libx264 -bf 0 -c:a aac ";
    if (std::system((make + folder + "clip.mkv").c_str()) != 0)
        return state.SkipWithError("ffmpeg has failed");

    testbed::Screen screen;
    for ([[maybe_unused]] auto _ : state) {
        // A deque doesn't move its elements when it grows at the end. Each player holds a pointer
        // to its View, and the atomics can't be moved.
        std::deque<View> views;
        for (int i = 0; i < viewCount; ++i)
            views.emplace_back(stream, folder, ++number, screen.createWindow(i % 3 * 640, i / 3 * 360, 640, 360));
        std::vector<int> positions;
        // All views must play before the first position is read, so that no start-up time counts
        // as slowness.
        for (View &view : views) {
            while (!view.isPlaying())
                std::this_thread::sleep_for(10ms);
        }
        for (View &view : views)
            positions.push_back(view.player->GetCurrentTime());
        std::this_thread::sleep_for(std::chrono::seconds(seconds));
        // Starts above any speed to expect. A view that advances 7600 ms in the 8 seconds gives
        // 7.6 / 8 = 0.95.
        double slowest = 100;
        for (int i = 0; i < viewCount; ++i)
            slowest = std::min(slowest, (views[i].player->GetCurrentTime() - positions[i]) / 1000.0 / seconds);
        // The players write their counts when they stop, so they go before the logs are read.
        views.clear();
        const std::vector<int> shown = shownFrames(folder);
        state.counters["slowest speed"] = slowest;
        state.counters["fewest pictures/s"] = double(*std::min_element(shown.begin(), shown.end())) / seconds;
    }
    std::filesystem::remove_all(folder);
}

constexpr char flv[] = "-f flv", fragments[] = "-f mp4 -movflags frag_keyframe+empty_moov";
// -itsoffset applies to the input after it, so the sound starts 0.4 seconds after the picture.
constexpr Stream lateSound{"-f lavfi -i testsrc=s=640x360:d=20 -itsoffset 0.4 -f lavfi -i sine=r=16000:d=20 -g 25", flv,
                           false};
// 100 seconds at 5 pictures/s are 500 pictures. Dividing their times by 5 squeezes them into 20
// seconds, so 25 come per second.
constexpr Stream wrongRate{"-f lavfi -i testsrc=s=640x360:d=100:r=5 -f lavfi -i sine=r=16000:d=20 -g 25 "
                           "-bsf:v setts=ts=TS/5",
                           flv, false};
// testsrc makes 25 pictures/s, so a key frame every 250 gives fragments of 10 seconds. Scene cuts
// must not add key frames, as frag_keyframe would start a fragment at each.
constexpr Stream longFragments{"-f lavfi -i testsrc=s=640x360:d=30 -f lavfi -i sine=r=16000:d=30 -g 250 "
                               "-keyint_min 250 -sc_threshold 0",
                               fragments, true};

} // namespace

BENCHMARK_CAPTURE(play, , lateSound)->Name("pace/live with late sound")->Iterations(1);
BENCHMARK_CAPTURE(play, , wrongRate)->Name("pace/live with a wrong frame rate")->Iterations(1);
BENCHMARK_CAPTURE(play, , longFragments)->Name("pace/long fragments")->Iterations(1);
