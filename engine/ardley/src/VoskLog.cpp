#include <Ardley/VoskLog.h>

#include <Secrets/LogLine.h>

#include <cstdio>
#include <cstdlib>

namespace vosk {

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

    const std::string line = secrets::formatLogLine(format, arguments);
    if (callback) {
        callback(level, line.c_str());
    } else {
        std::lock_guard lock(m_outputMutex);
        std::fputs(line.c_str(), stderr);
    }
}

} // namespace vosk
