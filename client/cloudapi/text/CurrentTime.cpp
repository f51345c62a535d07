/*
 * Reads the system clock, which can jump when it is set.
 */
#include "cloudapi/text/CurrentTime.h"

#include <chrono>

namespace qv {

std::int64_t GetCurrentTimeMs()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

} // namespace qv
