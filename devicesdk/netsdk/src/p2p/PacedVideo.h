#pragma once

#include "helpers/MediaQueue.h"

#include <array>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <string_view>

namespace netsdk {

// Video on its way to the application, which gets the frames at the camera's pace, however unevenly they arrive. For
// that, the first frames of a session wait until about a second of them is there. Thread-safe.
class PacedVideo
{
public:
    PacedVideo();

    // Frames a second of the main and the sub-stream; 0 or less: not known.
    void setFrameRates(std::array<int, 2> rates);

    // Takes the pace of this stream, when it is known.
    void choose(int stream);

    // Between the two, take() returns nothing.
    void hold();
    void release();

    void put(std::int64_t time, bool isKey, std::string_view frame);
    void clear() { m_queue.clear(); }

    // Copies the time (64 bits), 1 for a key frame, and the frame, and waits until it is due, at most one interval.
    // Returns the length, or 0 when there is none.
    int take(void *destination);

private:
    using Clock = std::chrono::steady_clock;

    // The time of the frame is that of the camera.
    std::chrono::milliseconds timeUntilDue(std::int64_t frameTime);

    MediaQueue m_queue;

    std::mutex m_lock; // guards the rest
    std::array<int, 2> m_rates{};
    int m_rate = 20;
    std::chrono::milliseconds m_interval{0};
    bool m_isHeld = true;
    Clock::time_point m_lastDelivery; // the clock's start when there was none
    std::int64_t m_lastFrameTime = 0;
};

} // namespace netsdk
