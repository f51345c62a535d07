/*
 * Adds a fixed offset to the computer's time for each kind of clock, but only after separateClocks
 * has set the shared flag, which stays set.
 */
#include "Clock.h"

#include <atomic>
#include <chrono>

namespace testbed {

namespace {

constexpr std::int64_t minute = 60 * 1000;
std::atomic<bool> areClocksSeparate{false};

std::int64_t timeWithOffset(std::int64_t offset)
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count() +
           (areClocksSeparate ? offset : 0);
}

} // namespace

std::int64_t now()
{
    return timeWithOffset(3 * minute);
}

std::int64_t timeOf(const nlohmann::json &camera)
{
    // Separated, camera 7 is four minutes behind the computer and camera 8 five ahead, so they are
    // nine apart.
    const bool isBehind = camera.at("id").get<int>() % 2 != 0;
    return timeWithOffset((isBehind ? -4 : 5) * minute);
}

std::int64_t computerTime()
{
    return timeWithOffset(0);
}

void separateClocks()
{
    areClocksSeparate = true;
}

} // namespace testbed
