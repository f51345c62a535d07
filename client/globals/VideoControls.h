#pragma once

#include <QMap>
#include <QString>

#include <algorithm>
#include <cstdint>
#include <map>

// The choices that the video controls offer, and their values for devices and the player.

// The pad offers four directions. Both device families know four more, 4 to 7.
enum PTZ_DIRECTION : std::int32_t { PTZ_LEFT = 0, PTZ_UP = 1, PTZ_RIGHT = 2, PTZ_DOWN = 3, PTZ_NONE = 8 };

// For the player of the first device family. PTZ_NONE also ends a movement.
inline const std::map<PTZ_DIRECTION, std::int32_t> g_ptzCodes{
    {PTZ_LEFT, 1},         {PTZ_UP, 3},           {PTZ_RIGHT, 2},        {PTZ_DOWN, 4},  {PTZ_DIRECTION(4), 5},
    {PTZ_DIRECTION(5), 7}, {PTZ_DIRECTION(6), 8}, {PTZ_DIRECTION(7), 6}, {PTZ_NONE, -1},
};

// For cameras of the second device family, which are sent nothing for PTZ_NONE.
inline const std::map<PTZ_DIRECTION, QString> g_ptzTexts{
    {PTZ_LEFT, "3"},         {PTZ_UP, "1"},           {PTZ_RIGHT, "4"},        {PTZ_DOWN, "2"},
    {PTZ_DIRECTION(4), "5"}, {PTZ_DIRECTION(5), "6"}, {PTZ_DIRECTION(6), "8"}, {PTZ_DIRECTION(7), "7"},
};

// The speeds of a playback. The toolbar offers them in this order.
enum VIDEO_SPEED : std::int32_t {
    VIDEO_SPEED_QUARTER = 0,
    VIDEO_SPEED_HALF = 1,
    VIDEO_SPEED_NORMAL = 2,
    VIDEO_SPEED_DOUBLE = 3,
    VIDEO_SPEED_FOURFOLD = 4
};

inline const std::map<VIDEO_SPEED, float> g_videoSpeedFactors{
    {VIDEO_SPEED_QUARTER, 0.25f}, {VIDEO_SPEED_HALF, 0.5f},     {VIDEO_SPEED_NORMAL, 1.0f},
    {VIDEO_SPEED_DOUBLE, 2.0f},   {VIDEO_SPEED_FOURFOLD, 4.0f},
};

// How long a polling task shows a page of cameras. The toolbar offers these, in this order.
enum POLL_TIME_E : std::int32_t {
    POLL_TIME_30S = 1,
    POLL_TIME_60S = 2,
    POLL_TIME_90S = 3,
    POLL_TIME_120S = 4,
    POLL_TIME_180S = 5
};

// In milliseconds.
inline const QMap<POLL_TIME_E, std::int32_t> g_pollIntervals{
    {POLL_TIME_30S, 30000},   {POLL_TIME_60S, 60000},   {POLL_TIME_90S, 90000},
    {POLL_TIME_120S, 120000}, {POLL_TIME_180S, 180000},
};

inline constexpr int defaultPollSeconds = 30;

// The default for an interval that the client doesn't offer.
inline int pollIntervalOrDefault(int seconds)
{
    const bool isOffered = std::any_of(g_pollIntervals.begin(), g_pollIntervals.end(),
                                       [=](int milliseconds) { return milliseconds / 1000 == seconds; });
    return isOffered ? seconds : defaultPollSeconds;
}

// How many minutes a division of the playback time line stands for, by its zoom from 0 to 4.
inline const std::map<std::int32_t, std::int32_t> g_timeSpanMinutes{{0, 5}, {1, 10}, {2, 30}, {3, 60}, {4, 120}};
