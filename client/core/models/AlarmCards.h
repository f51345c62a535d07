#pragma once

#include <QMetaType>
#include <QPixmap>
#include <QString>

#include <string>

// Where an alarm comes from: the cloud event list of the own device families, or the organisation service's alarm
// list for the second family.
enum AlarmSource : int { ALARM_SOURCE_NONE = -1, ALARM_SOURCE_LARROW = 1, ALARM_SOURCE_JX = 2 };

// An alarm as a service lists it.
struct AlarmEvent
{
    qint64 startTime = 0; // milliseconds since the epoch
    qint64 endTime = 0;
    QString eventId;
    QString picUrl; // Jx alarms only, like the next
    QString videoUrl;
    QString typeCode;
    QString typeName;
    std::string region; // Larrow events only: the host that has the event's image
};

// A card of the alarm list.
struct LISTVIEW_ITEM_INFO
{
    mutable qint16 hovered = 0; // written by the delegate
    QString deviceId;
    QString picUrl;
    QString videoUrl;
    QString startTime; // "yyyy-MM-dd HH:mm:ss", local time
    QString endTime;
    QString deviceName;
    QString eventId;
    QString typeCode;
    QString typeName;
    QPixmap thumbnail; // null until it has arrived
    qint16 checked = 0;
    bool fromPage = false; // the page has fetched the event itself; only then `source` is set
    int source = ALARM_SOURCE_NONE;
};
Q_DECLARE_METATYPE(LISTVIEW_ITEM_INFO)
Q_DECLARE_METATYPE(const LISTVIEW_ITEM_INFO *)
