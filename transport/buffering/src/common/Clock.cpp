#include "common/Clock.h"

#include <chrono>
#include <ctime>

namespace KESH {

using std::chrono::duration_cast;
using std::chrono::milliseconds;

long long GetCurrentTimeUs()
{
    return duration_cast<milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count() * 1000;
}

Millis GetTickMs()
{
    return duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch()).count() + 1;
}

std::string FormatTimeMs(Millis time)
{
    const std::time_t seconds = time / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[64];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local)};
}

} // namespace KESH
