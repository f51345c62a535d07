/*
 * Walks backwards through a period, from its end to its start, one page of alarms per request. The
 * service lists the newest alarms first, so each further request ends just before the oldest alarm
 * of the page before it. Alarms of a known type become timeline regions, and the caller's list
 * keeps what was added before a failure.
 */
#include "core/managers/SearchJxEventWorker.h"

#include "globals/TimelineEvents.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/RequestGuard.h"

#include <optional>

namespace {

constexpr int pageSize = 100;
constexpr int maxPages = 100;
constexpr int sourceOfSearch = 3;
constexpr qint64 second = 1000;

qint64 timeIn(const QJsonValue &event, const char *key)
{
    return GetJsonInt64(event.toObject(), key);
}

// Newest first; nothing when the request fails.
std::optional<QJsonArray> fetchPage(const QString &deviceId, qint64 startTime, qint64 endTime,
                                    const QString &alarmTypes)
{
    // The reply itself tells whether the request succeeded, so the call's own result is not used.
    QJsonObject reply;
    BmsNetClient::fetchJxAlarmList({{"phone", JxHttpData::Instance()->m_phone.get()},
                                    {"mac", deviceId},
                                    {"startTime", startTime},
                                    {"endTime", endTime},
                                    {"alarmType", alarmTypes},
                                    {"pageSize", pageSize}},
                                   reply);
    return isSuccess(reply) ? std::optional(GetJsonArray(reply, "data")) : std::nullopt;
}

} // namespace

bool SearchJxEventWorker::searchJxEventList(const QString &deviceId, qint64 startTime, qint64 endTime,
                                            const QString &alarmTypes, std::vector<SPECIFIC_REGION> *regions)
{
    const RequestGuard guard;
    // The limit bounds a search to 100 pages of 100 alarms, or 10,000; reaching it still counts as
    // success.
    for (int page = 0; page < maxPages && guard.isWanted(); ++page) {
        const std::optional<QJsonArray> events = fetchPage(deviceId, startTime, endTime, alarmTypes);
        if (!events)
            return false;
        for (const QJsonValue &event : *events) {
            // Types that the timeline has no number for are left out, but still count towards the
            // page size below.
            const auto kind = g_timelineEventNumbers.find(event["alarmType"].toString());
            if (kind != g_timelineEventNumbers.end())
                regions->push_back({timeIn(event, "vStartTime"), timeIn(event, "vEndTime"), kind->second, 0,
                                    event["videoUrl"].toString(), sourceOfSearch});
        }
        // A page that is not full is the last one.
        if (events->size() != pageSize)
            return true;
        // If the oldest alarm starts at 50,000 ms, the next request ends at 49,000 ms. The end
        // must fall with each page and stay within the period; otherwise the search stops, so it
        // cannot ask for the same page again and again.
        const qint64 nextEnd = qMax(timeIn(events->last(), "vStartTime"), qint64(0)) - second;
        if (nextEnd >= endTime || nextEnd < startTime)
            return true;
        endTime = nextEnd;
    }
    return true;
}
