#pragma once

#include <string_view>

namespace netsdk {

// Writes the local time to standard output: "9:5:7".
void log_time_prefix();

// Writes a line "time[Class::operation][source line]:text" to standard output. Any thread may call.
// Never pass it passwords, keys, or URLs that carry them.
[[gnu::format(printf, 3, 4)]] void writeLog(std::string_view signature, int line, const char *format, ...);

} // namespace netsdk

#define NETSDK_LOG(...) ::netsdk::writeLog(__PRETTY_FUNCTION__, __LINE__, __VA_ARGS__)
