#pragma once

#include "helpers/MediaQueue.h"

#include <array>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <string_view>

namespace netsdk {

// Video on its way to the application, which gets the frames at the camera's pace, however unevenly they arrive. For
// that, the first frames of a session wait for about a second. Thread-safe.
class PacedVideo
{
public:
    // Frames a second of the main and the sub-stream; 0 or less: not known.
    void setFrameRates(std::array<int, 2> rates);

    // Takes the pace of this stream, when it is known.
    void choose(int stream);

    // Between the two, take() returns nothing.
    void hold();
    void release();

    void put(std::int64_t time, bool isKey, std::string_view frame);
    void clear();

    // Copies the time (64 bits), 1 for a key frame, and the frame, and waits until it is due, at most one interval.
    // When more than half a second of frames is left, it does not wait: they come faster than at the camera's pace,
    // as in fast playback. Returns the length, or 0 when there is none.
    int take(void *destination);

private:
    using Clock = std::chrono::steady_clock;

    // Whether the first frames still have to wait. The caller holds the lock.
    bool isGathering() const;

    // The time of the frame is that of the camera.
    std::chrono::milliseconds timeUntilDue(std::int64_t frameTime);

    PictureQueue m_queue{1048576 + 9};

    std::mutex m_lock; // guards the rest
    std::array<int, 2> m_rates{};
    int m_rate = 20;
    std::chrono::milliseconds m_interval{0};
    bool m_isHeld = true;
    Clock::time_point m_firstArrival; // of what waits at the start; these two are the clock's start when there was none
    Clock::time_point m_lastDelivery;
    std::int64_t m_lastFrameTime = 0;
};

} // namespace netsdk
