#include "LogFile.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/LimitedFolder.h>
#include <Secrets/Mask.h>

#include <spdlog/sinks/rotating_file_sink.h>

#include <algorithm>
#include <filesystem>
#include <vector>

namespace {

constexpr std::size_t rotatedFiles = 5; // of each log, beside the file that is being written
constexpr std::size_t keptLogs = 49;    // of a program that begins a new log at each start

class MaskingLogger : public spdlog::logger
{
public:
    using logger::logger;

protected:
    void sink_it_(const spdlog::details::log_msg &message) override
    {
        const std::string text = secrets::mask({message.payload.data(), message.payload.size()});
        spdlog::details::log_msg masked = message;
        masked.payload = text;
        logger::sink_it_(masked);
    }
};

void removeOldLogs(const std::filesystem::path &folder)
{
    struct Log
    {
        std::filesystem::file_time_type written;
        std::filesystem::path path;
    };
    std::vector<Log> logs;
    std::error_code gone; // another program may clean up at the same time
    for (const auto &entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() == ".log" && !entry.is_directory(gone))
            logs.push_back({entry.last_write_time(gone), entry.path()});
    }
    if (logs.size() <= keptLogs)
        return;

    std::sort(logs.begin(), logs.end(), [](const Log &a, const Log &b) { return a.written < b.written; });
    logs.resize(logs.size() - keptLogs);
    for (const Log &log : logs)
        std::filesystem::remove(log.path, gone);
}

} // namespace

std::shared_ptr<spdlog::logger> openLogFile(const LogFile &file) noexcept
try {
    os::makeFolder(file.folder);
    removeOldLogs(file.folder);
    os::removeOldFiles(file.folder, ".log", (rotatedFiles + 1) * file.maximumSize);

    const std::string path = file.folder + "/" + file.name;
    auto sink = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(path, file.maximumSize, rotatedFiles);
    auto logger = std::make_shared<MaskingLogger>(path, std::move(sink));
    logger->set_pattern(file.pattern, spdlog::pattern_time_type::local);
    logger->flush_on(spdlog::level::trace);
    logger->set_level(spdlog::level::info);
    logger->info("======== init_log=========");
    return logger;
} catch (...) {
    return nullptr;
}
