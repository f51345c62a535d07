#pragma once

#include <QtGlobal>

// Converts between times and x positions on the playback timeline, which has twelve divisions with `centreTime` in
// the middle. Times are in milliseconds since the epoch.
struct TimeScale
{
    static constexpr int divisions = 12;

    int left;
    int length;
    int minutesPerDivision;
    qint64 centreTime;

    bool isUsable() const { return length >= divisions; }
    int right() const { return left + length; }
    int centre() const { return left + length / 2; }
    qint64 divisionMs() const { return minutesPerDivision * 60000LL; }

    qint64 xOf(qint64 time) const
    {
        return centre() + (time - centreTime) * length / divisions / 60000 / minutesPerDivision;
    }

    // Only for a usable scale.
    qint64 durationOf(qint64 pixels) const { return pixels * divisions * 60000 / length * minutesPerDivision; }
};
