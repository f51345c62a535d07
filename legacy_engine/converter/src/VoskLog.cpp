/*
 * Filters printf-style messages by level and hands them to a callback, or to standard error if
 * there is none and an environment variable asks for it. The level methods come from one macro and
 * end in log(), which formats and delivers under m_mutex. Lines from several threads therefore do
 * not mix, but an output that logs again would lock the mutex a second time.
 */
#include <Gildry/VoskLog.h>

#include <Secrets/LogLine.h>

#include <cstdio>
#include <cstdlib>

namespace vosk {

VoskLog &VoskLog::instance()
{
    // Never destroyed: a muxer that ends with the process still writes to it.
    static VoskLog *const log = new VoskLog(LOG_LEVEL_SILENT, nullptr);
    return *log;
}

void VoskLog::init(LogLevel level, Output output)
{
    set_level(level);
    set_cb(output);
}

void VoskLog::set_cb(Output output)
{
    // Waits for a line that is being delivered, so the old output is no longer called once this
    // returns.
    const std::lock_guard lock(m_mutex);
    m_output = output;
}

#define DEFINE_LEVEL(name, level)                                                                                      \
    void VoskLog::name(const char *format, ...)                                                                        \
    {                                                                                                                  \
        va_list arguments;                                                                                             \
        va_start(arguments, format);                                                                                   \
        log(level, format, arguments);                                                                                 \
        va_end(arguments);                                                                                             \
    }

DEFINE_LEVEL(verbose, LOG_LEVEL_VERBOSE)
DEFINE_LEVEL(debug, LOG_LEVEL_DEBUG)
DEFINE_LEVEL(info, LOG_LEVEL_INFO)
DEFINE_LEVEL(warn, LOG_LEVEL_WARN)
DEFINE_LEVEL(error, LOG_LEVEL_ERROR)

void VoskLog::log(LogLevel level, const char *format, va_list arguments)
{
    // The environment is read once, at the first message, even if that message is then dropped.
    static const bool tracesToStandardError = std::getenv("DORVIK_LEGACY_TRACE") != nullptr;
    if (!should_log(level))
        return;
    const std::lock_guard lock(m_mutex);
    if (m_output)
        m_output(level, secrets::formatLogLine(format, arguments).c_str());
    else if (tracesToStandardError)
        std::fputs(secrets::formatLogLine(format, arguments).c_str(), stderr);
}

} // namespace vosk
