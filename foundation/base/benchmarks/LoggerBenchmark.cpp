#include <Tervain/Logger.h>

#include <benchmark/benchmark.h>

#include <spdlog/sinks/rotating_file_sink.h>

#include <filesystem>

namespace {

constexpr char function[] = "LoggerBenchmark::writeLines";
constexpr char device[] = "QV-00112233";

// Both write into the same folder, so that they meet the same disk.
std::string benchmarkFolder()
{
    static const std::string folder = std::filesystem::temp_directory_path() / "dorvik-benchmark";
    return folder;
}

void plainLogLines(benchmark::State &state)
{
    const auto logger = spdlog::rotating_logger_mt("plain", benchmarkFolder() + "/plain.log", 100 * 1024 * 1024, 5);
    logger->flush_on(spdlog::level::trace);
    int line = 0;
    for (auto _ : state)
        logger->info(" {} {} device {} answered after {} ms", "PlaceHolder", function, device, ++line);
    spdlog::drop("plain");
}
BENCHMARK(plainLogLines)->Name("LogLines/plain");

void ourLogLines(benchmark::State &state)
{
    setenv("DORVIK_WRITABLE_FOLDER", benchmarkFolder().c_str(), 1);
    BramwickInitialize("");
    int line = 0;
    for (auto _ : state)
        Log::info(function, "device {} answered after {} ms", device, ++line);
    std::filesystem::remove_all(benchmarkFolder());
}
BENCHMARK(ourLogLines)->Name("LogLines/ours");

} // namespace
