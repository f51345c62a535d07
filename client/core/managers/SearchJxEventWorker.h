#pragma once

#include "globals/VideoTypes.h"

#include <vector>

// Collects the alarm events of a second-family device for the playback timeline.
class SearchJxEventWorker
{
public:
    // Appends the period's events to `regions`, page by page. A failed request ends the search with what it has, and
    // the result is false. Times are milliseconds since the epoch. Any thread may call; it blocks.
    static bool searchJxEventList(const QString &deviceId, qint64 startTime, qint64 endTime, const QString &alarmTypes,
                                  std::vector<SPECIFIC_REGION> *regions);
};
