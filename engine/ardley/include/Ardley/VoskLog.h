#pragma once

#include <Ardley/Export.h>

#include <atomic>
#include <cstdarg>
#include <cstdint>
#include <mutex>

namespace vosk {

enum class LogLevel : std::int32_t { verbose = 2, debug = 3, info = 4, warn = 5, error = 6, silent = 7 };

// Called from any thread of the engine, possibly from several at once.
using LogFunction = void (*)(LogLevel level, const char *line);

// The trace log that all engine libraries share. Secrets are masked here, so callers need not.
class ARDLEY_API VoskLog
{
public:
    static VoskLog &instance();
    virtual ~VoskLog() = default;

    // Without a callback, lines go to standard error if DORVIK_ENGINE_TRACE is set, else nowhere.
    void init(LogLevel level, LogFunction callback);
    void set_level(LogLevel level) { m_level = level; }
    LogLevel level() const { return m_level; }
    void set_cb(LogFunction callback) { m_callback = callback; }

    [[gnu::format(printf, 2, 3)]] void verbose(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void debug(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void info(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void warn(const char *format, ...);
    [[gnu::format(printf, 2, 3)]] void error(const char *format, ...);

private:
    VoskLog() = default;
    bool should_log(LogLevel level) const { return level >= m_level; }
    void log(LogLevel level, const char *format, va_list arguments);

    std::atomic<LogLevel> m_level{LogLevel::silent};
    std::mutex m_outputMutex; // keeps the lines on standard error apart
    std::atomic<LogFunction> m_callback{nullptr};
};

} // namespace vosk

// The engine's ordinary trace lines have the highest level, so that they pass whatever level the client chose.
#define VOSK_TRACE(...) ::vosk::VoskLog::instance().error(__VA_ARGS__)
