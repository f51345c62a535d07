#include "LogFile.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/LimitedFolder.h>
#include <Secrets/Mask.h>

#include <spdlog/sinks/rotating_file_sink.h>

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

} // namespace

std::shared_ptr<spdlog::logger> openLogFile(const LogFile &file) noexcept
try {
    os::makeFolder(file.folder);
    os::removeOldFiles(file.folder, ".log", (rotatedFiles + 1) * file.maximumSize, keptLogs);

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
