#pragma once

namespace muxing {

// Where the muxer's log goes: each library that links the muxer defines these two.
bool isLogEnabled();
void writeLog(const char *function, const char *text);

[[gnu::format(printf, 2, 3)]] void formatLog(const char *function, const char *format, ...);

} // namespace muxing

#define MUXER_LOG(...) (::muxing::isLogEnabled() ? ::muxing::formatLog(__func__, __VA_ARGS__) : void())
