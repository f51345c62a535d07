#pragma once

#include "cloudapi/settings/DeviceSettings.h"

#include <QTime>

// A turn-off schedule stores its times as seconds since 1970, of which only the time of day counts. They are converted
// at this computer's current UTC offset, whatever their date.
namespace schedule {

constexpr QvUInt32 everyDay = 127;
constexpr int allDayGap = 60; // an all-day entry turns the camera off so many seconds after turning it on

QTime timeOfDay(QvInt64 seconds);
QvInt64 todayAt(QTime time);
bool isAllDay(const qv::TURN_OFF_SCHEDULE_ITEM &item);

} // namespace schedule
