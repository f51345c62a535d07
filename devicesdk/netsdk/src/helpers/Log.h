#pragma once

#include <string_view>

namespace netsdk {

// Writes a line "[Class::operation][source line]:text" to the trace of the older libraries. Any thread may call.
// Never pass it passwords, keys, or URLs that carry them.
[[gnu::format(printf, 3, 4)]] void writeLog(std::string_view signature, int line, const char *format, ...);

} // namespace netsdk

#define NETSDK_LOG(...) ::netsdk::writeLog(__PRETTY_FUNCTION__, __LINE__, __VA_ARGS__)
