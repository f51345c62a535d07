#pragma once

#include <string>

namespace KESH {

using Millis = long long;

// The wall clock, for what people and peers read.
long long GetCurrentTimeUs();
inline Millis GetCurrentTimeMs()
{
    return GetCurrentTimeUs() / 1000;
}

// The monotonic clock, for every duration. Never 0.
Millis GetTickMs();

// Local time as "2024-05-17 09:30:00".
std::string FormatTimeMs(Millis time);

} // namespace KESH
