#pragma once

#include "core/models/AlarmCards.h"
#include "records/Qv_DEVICE_INFO.h"

#include <QDateTime>
#include <QStringList>
#include <QVariant>
#include <QVector>

#include <algorithm>
#include <vector>

class ModelListView;
class RequestGuard;
struct AlarmBatch;

// One search for a camera's alarms: its criteria, and the pages that have been counted. The services have no page
// numbers, so the alarms are counted from the end backwards, 200 at a time, and each page is known by the time of its
// newest alarm. Alarms may share a second with it, so those of earlier pages are known by their ids. It is a value;
// counting and loading block the calling thread.
class AlarmSearch
{
public:
    static constexpr char timeFormat[] = "yyyy-MM-dd HH:mm:ss";
    static constexpr int pageSize = 20;

    AlarmSearch() = default;

    // `type` is a value of the AlarmTypeCatalogue.
    AlarmSearch(const Qv_DEVICE_INFO &device, QDateTime begin, QDateTime end, QVariant type);

    // Counts the next block of alarms. False after a failed request; what was counted before it stays.
    bool count(const RequestGuard &guard);

    // The model stays as it is for a page whose start is not known.
    void loadPage(int page, ModelListView &model) const;

    int alarmCount() const { return m_alarmCount; }
    int alarmCountOf(int page) const { return std::clamp(m_alarmCount - (page - 1) * pageSize, 0, pageSize); }
    int totalPages() const { return std::max(1, (m_alarmCount + pageSize - 1) / pageSize); }
    bool mayHaveMore() const;

private:
    bool requestAlarmListSize(int blockEnd, const RequestGuard &guard);
    bool requestJxAlarmListSize(int blockEnd, const RequestGuard &guard);

    // Returns whether there were alarms that had not been counted.
    bool add(const AlarmBatch &batch, int blockEnd);

    Qv_DEVICE_INFO m_device;
    bool m_isOwnFamily = true;
    QDateTime m_begin;
    QDateTime m_end;
    QVariant m_type;

    QStringList m_pageStartTimes;
    QVector<QStringList> m_earlierIds;    // for each page
    std::vector<AlarmEvent> m_lastAlarms; // those that the next request may list again
    int m_alarmCount = 0;
    QDateTime m_nextEndTime; // where the count goes on
};
