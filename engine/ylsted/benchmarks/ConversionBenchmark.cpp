// Converts an hour of raw data to MP4, with the downloader and with the converter. The baseline is the ffmpeg program
// copying the same streams from one MP4 file to another.

#include <Caddow/Caddow.h>
#include <Footage/Footage.h>
#include <Ylsted/Ylsted.h>

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <future>

using namespace vosk;
namespace fs = std::filesystem;

namespace {

// In milliseconds. It is both the length of the generated stream and the end of the time range
// that the download task asks for.
constexpr std::uint32_t duration = 3600000;

// A temporary working directory that holds the file "raw".
struct Folder
{
    Folder()
    {
        // mkdtemp replaces the X's inside `path` itself, so the destructor later finds the real
        // folder there. The working directory belongs to the whole process, which is why the
        // functions below get by with bare file names.
        fs::current_path(mkdtemp(path.data()));
        std::ofstream("raw") << footage::rawStream(footage::video(footage::Scene::Yard),
                                                   &footage::audio(footage::AudioCodec::Aac), duration);
    }
    ~Folder()
    {
        // Leaves the folder first, so that the process does not stay in a directory that is being
        // deleted.
        fs::current_path(fs::temp_directory_path());
        fs::remove_all(path);
    }

    std::string path = fs::temp_directory_path() / "dorvik-benchmark-XXXXXX";
};

// Each of these writes "out.mp4".

bool convertDownload()
{
    RawDataDownloadParam task;
    // One raw file, and currentIndex says that one is complete. By getProgress() that is 100 per
    // cent, which leaves the conversion as the work to measure.
    task.rawList.resize(1);
    task.currentIndex = 1;
    task.endTime = duration;
    task.outPath = ".";
    task.outFileName = "out";
    task.saveFileName = "download";
    fs::create_hard_link("raw", task.saveFileName); // the downloader deletes its input

    // Declared before the downloader and so destroyed after it, because the callback uses it from
    // the downloader's threads.
    std::promise<bool> isDone;
    Ylsted downloader;
    const auto onMessage = [&](const VoskMessage &message) {
        // Progress messages have higher numbers and pass by. The first other message settles the
        // result: an error gives false, completion gives true.
        if (message.type <= DOWNLOAD_MESSAGE_COMPLETED)
            isDone.set_value(message.type == DOWNLOAD_MESSAGE_COMPLETED);
        return 0;
    };
    downloader.Init(task, onMessage, LogLevel::silent, nullptr);
    downloader.Start();
    return isDone.get_future().get();
}

bool convertFile()
{
    struct Callback final : ICaddowCallback
    {
        // The latest progress call decides what onFilePath reports as the result.
        void onProgress(int, int completed) override { isCompleted = completed; }
        void onFilePath(const char *) override { isDone.set_value(isCompleted); }
        void ErrorCallback(int) override {}
        void InfoCallback(int, std::string) override {}

        bool isCompleted = false;
        std::promise<bool> isDone;
    } callback;

    CCaddow converter;
    converter.Create(LogLevel::silent, nullptr);
    converter.SetGildryCallback(&callback);
    converter.SetMp4Path("out.mp4");
    converter.Start("raw", nullptr, nullptr, 0);
    return callback.isDone.get_future().get();
}

bool copyStreams()
{
    return std::system("ffmpeg -nostdin -v error -i in.mp4 -c copy out.mp4") == 0;
}

void measure(benchmark::State &state, bool (*convert)())
{
    const Folder folder;
    // This first conversion runs outside the timed loop and supplies "in.mp4", the input of
    // copyStreams.
    if (!convertDownload())
        return state.SkipWithError("no input");
    fs::rename("out.mp4", "in.mp4");
    for (auto _ : state) {
        if (!convert())
            return state.SkipWithError("the conversion failed");
        // Without this the next ffmpeg run would fail, since with -nostdin it cannot ask whether
        // to overwrite an existing file.
        fs::remove("out.mp4");
    }
}

// The initialiser runs before main, so the cases are registered by the time the benchmarks start.
// Nothing reads the variable itself.
[[maybe_unused]] const bool isRegistered = [] {
    const std::pair<const char *, bool (*)()> cases[] = {{"convert a download/plain", copyStreams},
                                                         {"convert a download/ours", convertDownload},
                                                         {"convert a file/plain", copyStreams},
                                                         {"convert a file/ours", convertFile}};
    for (const auto &[name, convert] : cases)
        benchmark::RegisterBenchmark(name, measure, convert)->Iterations(3)->Unit(benchmark::kMillisecond);
    return true;
}();

} // namespace
