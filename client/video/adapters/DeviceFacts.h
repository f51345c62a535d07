#pragma once

#include "globals/VideoTypes.h"

#include <QDateTime>

// What the video windows need of a device's record. Any thread may call these functions.
struct DeviceFacts
{
    QString name;
    int family = -1;
    bool isAwake = false;     // online and not asleep
    int utcOffset = 8 * 3600; // seconds, at present
    VIEW_TIMELINE_TYPE_E timelineType = VIEW_TIMELINE_CLOUD;
    double latitude = 0;
    double longitude = 0;
};

DeviceFacts deviceFacts(const QString &deviceId);

// When a date begins on the clock of `time`, in milliseconds since the epoch.
qint64 startOfDay(QDateTime time, QDate date);

void storeTimelineType(const QString &deviceId, VIEW_TIMELINE_TYPE_E type);
void storeVideoQuality(const QString &deviceId, VIDEO_QUALITY quality);
void storePlayStartTime(const QString &deviceId);
void storeOnline(const QString &deviceId);

// The zone of a time, such as "UTC+8", if it differs from the computer's; otherwise empty.
QString foreignZoneOf(const QDateTime &time);

// The names of files hold times of the computer's clock. This is its zone at that time, such as "-UTC+1", if the
// device's time line shows another; otherwise empty.
QString zoneInFileName(const QString &deviceId, qint64 time);

// Shortens a name so that `rest`, a file number and a suffix still fit into the file name.
QString fitIntoFileName(const QString &name, const QString &rest);

// The name, without folder and suffix, of a snapshot or recording that is taken now.
QString captureFileStem(const QString &deviceId);

// Where recordings and snapshots are stored.
QString recordFolder();
QString captureFolder();
