#pragma once

#include <chrono>
#include <thread>

namespace testbed {

// Waits until a condition is true. False when that takes longer than 40 seconds.
template <typename Condition>
bool eventually(Condition condition)
{
    using namespace std::chrono_literals;
    for (const auto deadline = std::chrono::steady_clock::now() + 40s; !condition(); std::this_thread::sleep_for(3ms)) {
        if (std::chrono::steady_clock::now() > deadline)
            return false;
    }
    return true;
}

} // namespace testbed
