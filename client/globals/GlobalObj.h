#pragma once

#include "globals/SharedObjects.h"
#include "globals/VideoTypes.h"

#include <Tervain/Singleton.h>

#include <QMap>
#include <QObject>

#include <vector>

struct StandardLayout
{
    int mode; // a SPLIT_SCREEN_MODE. A new one needs no enumerator.
    int rows;
    int columns;
    const char *name;        // before its translation
    QString usageEvent = {}; // recorded when the user chooses the layout

    int windowCount() const { return rows * columns; }
};

// The display names of the video page's values, and the owner of the shared icons and the layout table.
// InitTables runs on the GUI thread at start-up. The name tables do not change afterwards, so any thread may read them.
class GlobalObj : public QObject, public Base::CSingleton<GlobalObj>
{
    Q_OBJECT

public:
    // Translates the names into the current language, loads g_sharedPictures and adds the standard layouts.
    void InitTables();

    // Each name is empty for an unknown value.
    QString GetVideoQualityName(int quality) const { return m_qualityNames.value(quality); }
    QString GetVideoSpeedName(int speed) const { return m_speedNames.value(speed); }
    QString GetTimelineTypeName(int type) const { return m_timelineTypeNames.value(type); }
    QString GetPollTimeName(int pollTime) const { return m_pollTimeNames.value(pollTime); }
    QString GetServerAlarmType(const QString &alarmType) const { return m_alarmTypeNames.value(alarmType); }
    QString GetEventTypeName(int eventType) const { return m_eventTypeNames.value(eventType); }

    POLL_TIME_E GetPollTimeByName(const QString &name) const; // -1 when unknown

    QString GetPlayErrorText(int code) const;

    // GUI thread only. 0 for a mode that is not in the table.
    int GetSplitWindowCount(int mode) const;

    // From the smallest to the largest.
    static const std::vector<StandardLayout> &standardLayouts();

    // The smallest standard layout that holds that many devices, or else the largest.
    int GetSplitModeForDevices(int deviceCount) const;

private:
    void initAlarmNames();
    void initPlayErrors();

    QMap<int, QString> m_qualityNames;
    QMap<int, QString> m_speedNames;
    QMap<int, QString> m_timelineTypeNames;
    QMap<int, QString> m_pollTimeNames;
    QMap<QString, QString> m_alarmTypeNames;
    QMap<int, QString> m_eventTypeNames;
    QMap<int, QString> m_playErrors;
};
