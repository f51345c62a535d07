#pragma once

#include <chrono>
#include <cstdint>

namespace KESHBase {

// The monotonic clock. It has 64 bits so that sums never wrap; wire formats and the log use the low 32.
inline std::int64_t nowMs()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

inline std::int64_t nowSeconds()
{
    return nowMs() / 1000;
}

} // namespace KESHBase
