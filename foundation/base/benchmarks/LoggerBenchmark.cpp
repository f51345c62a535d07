/*
 * Measures what a log line costs through Log::info, beside the same line written by spdlog
 * directly. Each run works in a folder of its own that is deleted afterwards. A running number
 * goes into the text, so the lines differ.
 */
#include <Tervain/Logger.h>

#include <benchmark/benchmark.h>

#include <spdlog/sinks/rotating_file_sink.h>

#include <filesystem>

namespace {

constexpr char function[] = "LoggerBenchmark::writeLines";
constexpr char device[] = "QV-00112233";

// An empty folder for one run.
class BenchmarkFolder
{
public:
    BenchmarkFolder() { std::filesystem::create_directory(path); }
    ~BenchmarkFolder() { std::filesystem::remove_all(path); }

    const std::string path = std::filesystem::temp_directory_path() / "dorvik-benchmark";
};

// The same lines by spdlog alone.
void plainLogLines(benchmark::State &state)
{
    const BenchmarkFolder folder;
    const auto logger = spdlog::rotating_logger_mt("plain", folder.path + "/plain.log", 100 * 1024 * 1024, 5);
    logger->set_pattern("[%Y-%m-%d %H:%M:%S:%e] [TervainBenchmarks][thread %t] [%v]");
    // Trace is the lowest level, so each line is flushed.
    logger->flush_on(spdlog::level::trace);
    int line = 0;
    for (auto _ : state)
        logger->info(" {} {} device {} answered after {} ms", "PlaceHolder", function, device, ++line);
    // The registry of spdlog keeps the name, and a repeated run could not create "plain" again.
    spdlog::drop("plain");
}
BENCHMARK(plainLogLines)->Name("LogLines/plain");

void ourLogLines(benchmark::State &state)
{
    const BenchmarkFolder folder;
    setenv("DORVIK_WRITABLE_FOLDER", folder.path.c_str(), 1);
    BramwickInitialize("");
    int line = 0;
    for (auto _ : state)
        Log::info(function, "device {} answered after {} ms", device, ++line);
}
BENCHMARK(ourLogLines)->Name("LogLines/ours");

} // namespace
