#pragma once

#include "core/models/AlarmCards.h"

#include <QDateTime>

#include <vector>

class RequestGuard;
struct Qv_DEVICE_INFO;

// The requests behind a page of alarm cards. Any thread may call; a call blocks it. Alarms come newest first, and a
// failed request ends the list.

struct AlarmPeriod
{
    QDateTime start;
    QDateTime end;
};

// The end of a period that includes all alarms of this second. It lies on the same day.
QDateTime endToInclude(const QDateTime &time);

// What one request has listed. A refusal may list alarms too.
struct AlarmBatch
{
    bool isSuccess = false;
    std::vector<AlarmEvent> alarms;
};

// The period must lie within one day.
AlarmBatch requestJxAlarms(const QString &deviceId, const AlarmPeriod &period, int count, const QString &alarmType);
AlarmBatch requestLarrowEvents(const Qv_DEVICE_INFO &device, const QString &cloudId, const AlarmPeriod &period,
                               int count, int eventType);

// The one in the record, else the one that the organisation service knows, else an empty string.
QString cloudIdOf(const Qv_DEVICE_INFO &device);

// The service lists one day per request, so this goes back day by day until it has `count` alarms.
std::vector<AlarmEvent> fetchJxAlarms(const QString &deviceId, const AlarmPeriod &period, int count, QString alarmType,
                                      const RequestGuard &guard);

std::vector<AlarmEvent> fetchLarrowEvents(const Qv_DEVICE_INFO &device, const QString &cloudId,
                                          const AlarmPeriod &period, int count, int eventType);
