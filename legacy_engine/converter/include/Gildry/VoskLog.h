#pragma once

#include <Gildry/Export.h>

#include <atomic>
#include <cstdarg>
#include <mutex>

namespace vosk {

enum LogLevel : int {
    LOG_LEVEL_VERBOSE = 2,
    LOG_LEVEL_DEBUG = 3,
    LOG_LEVEL_INFO = 4,
    LOG_LEVEL_WARN = 5,
    LOG_LEVEL_ERROR = 6,
    LOG_LEVEL_SILENT = 7 // lets nothing through
};

// The muxer's log, one for the process. Any thread may write to it.
class GILDRY_API VoskLog
{
public:
    // Called on the thread that logs, with one line at a time. The line is valid during the call, and ends as the
    // logged text does.
    using Output = void (*)(LogLevel level, const char *line);

    static VoskLog &instance();
    virtual ~VoskLog() = default;

    // Silent at first. Without an output, lines go to standard error when the environment variable
    // DORVIK_LEGACY_TRACE is set, and nowhere otherwise. A muxer that is created sets the level and removes the output.
    void init(LogLevel level, Output output);
    void set_level(LogLevel level) { m_level = level; }
    LogLevel level() const { return m_level; }
    void set_cb(Output output);

    [[gnu::format(printf, 2, 3)]] void verbose(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void debug(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void info(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void warn(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void error(const char *format, ...);

private:
    VoskLog(LogLevel level, Output output) : m_level(level), m_output(output) {}
    bool should_log(LogLevel level) const { return level >= m_level; }
    void log(LogLevel level, const char *format, va_list arguments);

    std::atomic<LogLevel> m_level;
    std::recursive_mutex m_mutex; // guards m_output, also while it runs
    Output m_output;
};

} // namespace vosk
