#pragma once

#include "core/models/AlarmCards.h"
#include "records/Qv_DEVICE_INFO.h"

#include <QDateTime>
#include <QDeadlineTimer>
#include <QStringList>
#include <QVariant>
#include <QVector>

#include <algorithm>
#include <chrono>
#include <vector>

class ModelListView;
class RequestGuard;
struct AlarmBatch;

// One search for a camera's alarms: its criteria, and the alarms that have been counted. The services have no page
// numbers, so the alarms are counted from the end backwards, 200 at a time. A page is shown from what the count has
// found, but for a few minutes only, since the addresses of images end. Then it is requested again, by the time of its
// newest alarm; alarms may share a second with that, so those of earlier pages are known by their ids. The search is a
// value; counting and loading block the calling thread.
class AlarmSearch
{
public:
    static constexpr int pageSize = 20;
    static inline std::chrono::milliseconds timeToLive = std::chrono::minutes(5); // of a counted page

    AlarmSearch() = default;

    // `type` is a value of the AlarmTypeCatalogue.
    AlarmSearch(const Qv_DEVICE_INFO &device, QDateTime begin, QDateTime end, QVariant type);

    // Counts the next page, and what else its requests bring, or the rest of the block. False after a failed request;
    // what was counted before it stays.
    enum Extent { NextPage, Block };
    bool count(Extent extent, const RequestGuard &guard);

    // On the GUI thread. False when the page has to be loaded.
    bool showPage(int page, ModelListView &model) const;

    // The model stays as it is for a page whose start is not known.
    void loadPage(int page, ModelListView &model) const;

    int alarmCount() const { return int(m_alarms.size()); }
    int alarmCountOf(int page) const { return std::clamp(alarmCount() - (page - 1) * pageSize, 0, pageSize); }
    int totalPages() const { return std::max(1, (alarmCount() + pageSize - 1) / pageSize); }
    bool mayHaveMore() const;

private:
    // These go on until `wanted` alarms are counted. A response may bring more, up to the end of the block.
    bool requestAlarmListSize(int wanted, int blockEnd, const RequestGuard &guard);
    bool requestJxAlarmListSize(int wanted, int blockEnd, const RequestGuard &guard);

    // Returns whether there were alarms that had not been counted.
    bool add(const AlarmBatch &batch, int blockEnd);

    Qv_DEVICE_INFO m_device;
    bool m_isOwnFamily = true;
    QDateTime m_begin;
    QDateTime m_end;
    QVariant m_type;

    QString m_cloudId; // of the own family
    std::vector<AlarmEvent> m_alarms;
    QDeadlineTimer m_expiry;
    QStringList m_pageStartTimes;
    QVector<QStringList> m_earlierIds;    // for each page
    std::vector<AlarmEvent> m_lastAlarms; // those that the next request may list again
    QDateTime m_nextEndTime;              // where the count goes on; before the begin when there are no more
};
