#include <Ardley/VoskLog.h>

#include <Secrets/Mask.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <unistd.h>

namespace vosk {
namespace {

constexpr std::size_t LineSize = 40960;

std::string linePrefix()
{
    using namespace std::chrono;
    const auto milliseconds = duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
    const std::time_t seconds = milliseconds / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);

    char prefix[128];
    std::snprintf(prefix, sizeof prefix, "[%04d-%02d-%02d %02d:%02d:%02d.%03d tid:%lu]", local.tm_year + 1900,
                  local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec, int(milliseconds % 1000),
                  static_cast<unsigned long>(gettid()));
    return prefix;
}

} // namespace

VoskLog &VoskLog::instance()
{
    // Never destroyed: players that are released while the process exits still write to it.
    static VoskLog *const log = new VoskLog;
    return *log;
}

void VoskLog::init(LogLevel level, LogFunction callback)
{
    set_level(level);
    set_cb(callback);
}

#define DEFINE_LEVEL(name)                                                                                             \
    void VoskLog::name(const char *format, ...)                                                                        \
    {                                                                                                                  \
        va_list arguments;                                                                                             \
        va_start(arguments, format);                                                                                   \
        log(LogLevel::name, format, arguments);                                                                        \
        va_end(arguments);                                                                                             \
    }

DEFINE_LEVEL(verbose)
DEFINE_LEVEL(debug)
DEFINE_LEVEL(info)
DEFINE_LEVEL(warn)
DEFINE_LEVEL(error)

void VoskLog::log(LogLevel level, const char *format, va_list arguments)
{
    static const bool tracesToStandardError = std::getenv("DORVIK_ENGINE_TRACE") != nullptr;
    const LogFunction callback = m_callback;
    if (!should_log(level) || (!callback && !tracesToStandardError))
        return;

    char message[LineSize];
    if (std::vsnprintf(message, sizeof message, format, arguments) < 0)
        return;
    std::string line = linePrefix() + secrets::mask(message);
    if (line.size() >= LineSize)
        line.resize(LineSize - 1);

    if (callback) {
        callback(level, line.c_str());
    } else {
        std::lock_guard lock(m_outputMutex);
        std::fputs(line.c_str(), stderr);
    }
}

} // namespace vosk
