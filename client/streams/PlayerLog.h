/*
 * Puts a fixed tag and one of four severities on each message and hands it to the common logger,
 * so that callers pass only their function name, a format string and its arguments.
 */
#pragma once

#include <Tervain/Logger.h>

// The log lines of the stream sessions and the player module.
namespace PlayerLog {

template <typename... Args>
void debug(const char *function, fmt::string_view text, const Args &...args)
{
    Log::write(spdlog::level::debug, "QvPlayerMaker", function, text, args...);
}

template <typename... Args>
void info(const char *function, fmt::string_view text, const Args &...args)
{
    Log::write(spdlog::level::info, "QvPlayerMaker", function, text, args...);
}

template <typename... Args>
void warn(const char *function, fmt::string_view text, const Args &...args)
{
    Log::write(spdlog::level::warn, "QvPlayerMaker", function, text, args...);
}

template <typename... Args>
void error(const char *function, fmt::string_view text, const Args &...args)
{
    // spdlog names this level `err`, so function and enumerator differ here.
    Log::write(spdlog::level::err, "QvPlayerMaker", function, text, args...);
}

} // namespace PlayerLog
