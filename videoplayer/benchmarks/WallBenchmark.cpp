/*
 * Compares the processor time of 64 bare H.264 decoders with that of 64 players showing the same
 * frames in windows. `plain` gives each stream a thread that decodes at the clip's pace. `ours`
 * first has ffmpeg write the frames into a file, plays it in every window and waits until each
 * player has ended or failed. The players' logs then tell what share of the frames was shown.
 */
#include <Footage/Footage.h>
#include <Glimmet/IJxPlayer.h>
#include <PlatformMedia/Ffmpeg.h>
#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>

#include <benchmark/benchmark.h>

#include <atomic>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

// 64 streams of 640x360 in real time. The reported time is the processor time of this process.
namespace {

constexpr int streamCount = 64;
constexpr int frameCount = 5 * footage::framesPerLoop; // 40 seconds, including the opening

const footage::Clip &clip()
{
    return footage::video(footage::Scene::Shop);
}

// std::clock adds up all threads of the process: 64 threads busy for 0.5 seconds each make 32.
// ffmpeg is a process of its own and doesn't count.
double processorSeconds()
{
    return double(std::clock()) / CLOCKS_PER_SEC;
}

void decodeInRealTime()
{
    const AVCodec *codec = avcodec_find_decoder(AV_CODEC_ID_H264);
    const auto decoder = media::makeContext(codec);
    avcodec_open2(decoder.get(), codec, nullptr);
    const media::Owned<AVFrame> frame(av_frame_alloc());
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < frameCount; ++i) {
        // Each deadline is counted from the thread's start, so one late frame doesn't delay all
        // those after it.
        std::this_thread::sleep_until(start + std::chrono::milliseconds(clip().timeOf(i)));
        const std::string &data = clip().frameAt(i).data;
        avcodec_send_packet(decoder.get(),
                            media::makePacket(reinterpret_cast<const uint8_t *>(data.data()), data.size()).get());
        avcodec_receive_frame(decoder.get(), frame.get());
    }
}

void plain(benchmark::State &state)
{
    for (auto _ : state) {
        const double start = processorSeconds();
        std::vector<std::thread> threads;
        for (int i = 0; i < streamCount; ++i)
            threads.emplace_back(decodeInRealTime);
        for (std::thread &thread : threads)
            thread.join();
        state.SetIterationTime(processorSeconds() - start);
    }
}

// Each player logs the number when it stops.
int countShownFrames(const std::string &logFolder)
{
    const std::string label = "frames_shown_:";
    int count = 0;
    for (const auto &entry : std::filesystem::directory_iterator(logFolder)) {
        std::ifstream log(entry.path());
        for (std::string word; entry.path().extension() == ".log" && log >> word;)
            count += word.rfind(label, 0) == 0 ? std::stoi(word.substr(label.size())) : 0;
    }
    return count;
}

void ours(benchmark::State &state)
{
    const std::string folder = os::writableFolder() + "/wall-benchmark/", file = folder + "clip.flv";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    // Raw H.264 has no container timestamps, so -r 15 sets the pace of the file.
    FILE *muxer = popen(("ffmpeg -v fatal -r 15 -f h264 -i - -c copy '" + file + "'").c_str(), "w");
    for (int i = 0; i < frameCount; ++i)
        fwrite(clip().frameAt(i).data.data(), 1, clip().frameAt(i).data.size(), muxer);
    // Waits for ffmpeg to finish, so the file is complete before a player opens it.
    if (pclose(muxer) != 0)
        return state.SkipWithError("ffmpeg has failed");

    testbed::Screen screen;
    for (auto _ : state) {
        const double start = processorSeconds();
        std::atomic<int> finished{0};
        std::vector<std::unique_ptr<IJxPlayer>> players;
        for (int i = 0; i < streamCount; ++i) {
            IJxPlayer &player = *players.emplace_back(IJxPlayer::CreatePlayer());
            // A failed start counts as finished too, or the loop below would never end.
            player.RegisterCallback(
                [](int code, void *count) {
                    *static_cast<std::atomic<int> *>(count) +=
                        code == JX_STATUS_ENDED || code == JX_STATUS_START_FAILED;
                },
                &finished);
            player.SetUserInfoAndDevInfo("", std::to_string(i).c_str(), "", "", "", 0);
            player.SetLogPath(folder.c_str());
            // A grid of 8 by 8: player 63 starts at 1680, 945 and ends at 1920, 1080.
            player.BindWindow(int(screen.createWindow(i % 8 * 240, i / 8 * 135, 240, 135)));
            player.StartPlay(file.c_str(), true, false);
        }
        while (finished < streamCount)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        // Inside the measured span, so stopping counts too. It also completes the logs for
        // countShownFrames.
        players.clear();
        state.SetIterationTime(processorSeconds() - start);
    }
    state.counters["shown %"] = 100.0 * countShownFrames(folder) / (streamCount * frameCount);
    std::filesystem::remove_all(folder);
}

} // namespace

// UseManualTime makes the library report what SetIterationTime was given, not the 40 seconds that
// passed.
BENCHMARK(plain)->Name("64 players/plain")->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(ours)->Name("64 players/ours")->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);
