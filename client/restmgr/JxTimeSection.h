#pragma once

#include <QString>

#include <cstdint>

// A recording, or an event in one. Times are in milliseconds since 1970.
struct JxTimeSection
{
    enum Source { InCloudStorage = 2, OnDevice = 3 };

    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::int32_t eventKind = 0; // 1 is an alarm
    std::int32_t reserved = 0;
    QString url; // of a recording in cloud storage
    std::int32_t sourceType = 0;
};
