// Converts an hour of raw data to MP4. The baseline is the ffmpeg program copying the same streams from one MP4 file to
// another.

#include <Footage/Footage.h>
#include <Gildry/CUlvering.h>

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <future>

namespace fs = std::filesystem;

namespace {

// Returns the file, or "" after a failure.
std::string convert(std::string source)
{
    // Declared before the converter and so destroyed after it: a callback that comes while the
    // converter shuts down still finds the promise.
    std::promise<std::string> file;
    CUlvering converter(0);
    converter.RegisterGildryFilePathCallback(
        [](char *path, unsigned long promise) {
            reinterpret_cast<std::promise<std::string> *>(promise)->set_value(path);
        },
        reinterpret_cast<unsigned long>(&file));
    std::string folder = ".";
    // Create discards earlier settings except callbacks, so the folder has to be set after it.
    converter.Create(0);
    converter.SetMp4Path(folder.data());
    converter.Start(source.data(), nullptr, nullptr, 0);
    // Start returns at once; this waits until the callback delivers the path, which is empty after
    // a failure.
    return file.get_future().get();
}

std::string copyStreams(std::string source)
{
    // With -c copy the streams are not encoded again, so only reading and writing the containers
    // is measured.
    const std::string command = "ffmpeg -nostdin -v error -i " + source + " -c copy out.mp4";
    return std::system(command.c_str()) == 0 ? "out.mp4" : "";
}

void measure(benchmark::State &state, std::string (*run)(std::string), const char *source)
{
    std::string folder = fs::temp_directory_path() / "dorvik-benchmark-XXXXXX";
    // mkdtemp replaces the X characters within folder, which names the real directory from here
    // on. Both converters write to relative paths, so it becomes the current directory.
    fs::current_path(mkdtemp(folder.data()));
    // The temporary stream is closed at the end of this statement, so the file of 3600000 ms is
    // complete before it is converted.
    std::ofstream("in.raw") << footage::rawStream(footage::video(footage::Scene::Yard),
                                                  &footage::audio(footage::AudioCodec::Aac), 3600000);
    // Makes the input of the baseline from the same footage, outside the timed loop.
    fs::rename(convert("in.raw"), "in.mp4");
    for (auto _ : state) {
        const std::string file = run(source);
        if (file.empty())
            return state.SkipWithError("the conversion failed");
        // With -nostdin ffmpeg cannot ask whether to overwrite out.mp4 and would fail in the
        // second iteration. The removal counts towards the measured time of both.
        fs::remove(file);
    }
    fs::current_path(fs::temp_directory_path());
    fs::remove_all(folder);
}

// The variable exists for its initialiser, which registers both benchmarks during static
// initialisation.
[[maybe_unused]] const bool isRegistered = [] {
    const auto add = [](const char *name, std::string (*run)(std::string), const char *source) {
        benchmark::RegisterBenchmark(name, measure, run, source)->Iterations(3)->Unit(benchmark::kMillisecond);
    };
    add("convert with the older engine/plain", copyStreams, "in.mp4");
    add("convert with the older engine/ours", convert, "in.raw");
    return true;
}();

} // namespace
