#include "Log.h"

#include <Secrets/Mask.h>

#include <spdlog/logger.h>
#include <spdlog/sinks/rotating_file_sink.h>

#include <cstdarg>
#include <cstdio>
#include <memory>
#include <mutex>

namespace zarn {

namespace {

constexpr char logFile[] = "./log/p2pEngine.log";
constexpr std::size_t largestFile = 50 * 1024 * 1024, rotatedFiles = 99;
constexpr std::size_t longestMessage = 4096;

struct Log
{
    std::mutex lock; // guards the logger
    std::shared_ptr<spdlog::logger> logger;
};

// Never destroyed, since the transport logs until the process has ended.
Log &log()
{
    static Log &log = *new Log;
    return log;
}

// "zarn::P2PEngine::Init" from "virtual int zarn::P2PEngine::Init(int)".
std::string functionIn(std::string signature)
{
    signature.resize(std::min(signature.size(), signature.find('(')));
    return signature.substr(signature.find_last_of(" *&") + 1);
}

} // namespace

void openLog()
{
    const std::lock_guard lock(log().lock);
    log().logger.reset();
    try {
        auto file = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(logFile, largestFile, rotatedFiles);
        auto logger = std::make_shared<spdlog::logger>("p2pEngine", std::move(file));
        logger->set_pattern("[%Y-%m-%d %H:%M:%S:%e] [%l] [%t] [%s:%# %!] %v");
        logger->flush_on(spdlog::level::info);
        log().logger = std::move(logger);
    } catch (const spdlog::spdlog_ex &) { // the folder cannot be written
    }
}

void writeLog(spdlog::level::level_enum level, const char *file, int line, const char *signature, const char *format,
              ...)
{
    std::unique_lock lock(log().lock);
    const std::shared_ptr<spdlog::logger> logger = log().logger;
    lock.unlock();
    if (!logger)
        return;
    char text[longestMessage];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    const std::string function = functionIn(signature);
    logger->log({file, line, function.c_str()}, level, secrets::mask(text));
}

} // namespace zarn
