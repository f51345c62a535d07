#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>

namespace transport {

// Tells when a live view has fallen so far behind its camera that it should go on over a new connection, as the line
// would first deliver all that it still holds of the old one.
//
// The clocks of the two ends differ, so a frame's delay counts from the smallest one on this connection. A camera's
// clock also drifts. One that adds 33 ms for each of 30 frames a second loses 1%, and others even more, so the smallest
// delay is taken to grow a little faster than that.
class DelayWatch
{
public:
    using Millis = std::int64_t;
    enum Reason { NotDue, NewQuality, SlowLine };

    // A delay that lasts for `lastingDelay` causes a new connection. On a line that can't carry the video at all, each
    // one only repeats a key frame, so they become rarer until the view has kept up for a while.
    static constexpr Millis lastingDelay = 1000;
    static constexpr Millis shortestPause = 5000, longestPause = 15000;
    static constexpr Millis recoveryTime = 60000;
    static constexpr Millis largestDrift = 50; // one part in so many

    // A view that has changed its quality doesn't wait for older video of more than this.
    static constexpr Millis delayWorthSkipping = 500;

    static constexpr Millis liveLimit = 3000;

    // The delay from which a view counts as late: `liveLimit`, or 0 for a recording, which may be paused.
    void setLimit(Millis limit) { m_limit = limit; }

    void connectionStarted()
    {
        m_hasFrames = m_isQualityNew = false;
        m_delay = m_lateSince = 0;
    }

    void frameReceived(std::uint32_t cameraTime, Millis now)
    {
        constexpr std::int32_t clockSetBack = -1000; // a smaller step may be due to B-frames
        const auto step = static_cast<std::int32_t>(cameraTime - m_lastCameraTime);
        m_lastCameraTime = cameraTime;
        if (!m_hasFrames || step < clockSetBack) {
            connectionStarted();
            m_hasFrames = true;
            m_cameraTime = m_smallest = 0;
            m_start = m_smallestTime = now;
            return;
        }
        m_cameraTime += step;
        const Millis offset = now - m_start - m_cameraTime;
        const Millis smallest = m_smallest + (now - m_smallestTime) / largestDrift;
        if (offset <= smallest) {
            m_smallest = offset;
            m_smallestTime = now;
        }
        m_delay = std::max<Millis>(0, offset - smallest);

        if (m_delay <= m_limit)
            m_lateSince = 0;
        else if (m_lateSince == 0)
            m_lateSince = now;
        if (m_lateSince != 0)
            m_lastLateTime = now;
        else if (now - m_lastLateTime > recoveryTime)
            m_pause = shortestPause;
    }

    // What the line still holds has the old quality.
    void qualityChanged() { m_isQualityNew = true; }

    Millis delay() const { return m_delay; }

    // Why a new connection is due; told once for each.
    Reason takeReconnect(Millis now)
    {
        if (m_limit == 0 || !m_hasFrames)
            return NotDue;
        const bool isQualityNew = std::exchange(m_isQualityNew, false);
        if (isQualityNew)
            m_pause = shortestPause;
        const bool isLate = m_lateSince != 0 && now - m_lateSince >= lastingDelay && now >= m_nextReconnect;
        if (!isLate && !(isQualityNew && m_delay > delayWorthSkipping))
            return NotDue;
        m_nextReconnect = now + m_pause;
        m_pause = std::min(2 * m_pause, longestPause);
        return isLate ? SlowLine : NewQuality;
    }

private:
    Millis m_limit = 0;
    bool m_hasFrames = false;
    bool m_isQualityNew = false;
    std::uint32_t m_lastCameraTime = 0;
    Millis m_cameraTime = 0; // since the first frame, like the offsets below
    Millis m_start = 0;
    Millis m_smallest = 0;
    Millis m_smallestTime = 0;
    Millis m_delay = 0;
    Millis m_lateSince = 0; // 0 while in time

    // These outlast a connection.
    Millis m_lastLateTime = 0;
    Millis m_nextReconnect = 0;
    Millis m_pause = shortestPause;
};

} // namespace transport
