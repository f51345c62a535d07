#pragma once

#include <spdlog/common.h>

// Writes a printf-style message to the engine's log; `severity` is one of spdlog's levels.
#define ENGINE_LOG(severity, ...)                                                                                      \
    zarn::writeLog(spdlog::level::severity, __FILE__, __LINE__, __PRETTY_FUNCTION__, __VA_ARGS__)

namespace zarn {

// Opens ./log/p2pEngine.log, anew when it is open. Without a file nothing is logged.
void openLog();

void writeLog(spdlog::level::level_enum level, const char *file, int line, const char *signature, const char *format,
              ...) __attribute__((format(printf, 5, 6)));

} // namespace zarn
