#pragma once

#include <Tervain/Logger.h>

// The log lines of the requests to the cloud.
namespace NetworkLog {

constexpr char module[] = "QvNetworkNew";

template <typename... Args>
void info(const char *function, fmt::string_view text, const Args &...args)
{
    Log::write(spdlog::level::info, module, function, text, args...);
}

template <typename... Args>
void error(const char *function, fmt::string_view text, const Args &...args)
{
    Log::write(spdlog::level::err, module, function, text, args...);
}

} // namespace NetworkLog
