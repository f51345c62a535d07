/*
 * Reads the system clock for wall time and the steady clock for durations, and formats wall time
 * as local text.
 */
#include "common/Clock.h"

#include <PlatformOs/LocalTime.h>

#include <chrono>

namespace KESH {

using std::chrono::duration_cast;
using std::chrono::milliseconds;

long long GetCurrentTimeUs()
{
    // Counted in whole milliseconds: 1234 ms gives 1234000.
    return duration_cast<milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count() * 1000;
}

Millis GetTickMs()
{
    // The added 1 rules out 0.
    return duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch()).count() + 1;
}

std::string FormatTimeMs(Millis time)
{
    return os::localTimeText("%Y-%m-%d %H:%M:%S", time / 1000);
}

} // namespace KESH
