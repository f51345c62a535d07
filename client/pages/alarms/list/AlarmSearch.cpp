/*
 * Counts a camera's alarms backwards in time and hands single pages to the model. count() picks
 * the request loop for the device's family; both loops pass each response to add(), which drops
 * repeated alarms, notes where pages start and moves m_nextEndTime back. A loop ends when enough
 * alarms are counted, when m_nextEndTime lies before m_begin, when a request fails or when the
 * guard no longer wants the result. showPage() and loadPage() rely on the page starts noted on the
 * way.
 */
#include "AlarmSearch.h"

#include "core/models/AlarmQueries.h"
#include "core/models/ModelListView.h"
#include "records/DeviceMgr.h"
#include "restmgr/tools/SideBySide.h"

#include <Gorrin/TimeText.h>

namespace {

// A request asks for 100 alarms and a block holds 200. Successive requests overlap, so filling a
// block can take more than two of them.
constexpr int requestSize = 5 * AlarmSearch::pageSize;
constexpr int blockSize = 10 * AlarmSearch::pageSize;
constexpr int mostDaysAtOnce = 8;

} // namespace

// The time to live runs from here and not from the last count, so pages counted later expire
// together with the first ones.
AlarmSearch::AlarmSearch(const Qv_DEVICE_INFO &device, QDateTime begin, QDateTime end, QVariant type)
    : m_device(device)
    , m_isOwnFamily(isOwnFamily(DeviceMgr::Instance()->GetDevice(device.deviceId)->getType()))
    , m_begin(begin)
    , m_end(end)
    , m_type(type)
    , m_expiry(timeToLive)
    , m_nextEndTime(end)
{
}

// True only at the exact end of a block, such as 200 or 400 alarms, with time left to search. Any
// other count means that the block is not full.
bool AlarmSearch::mayHaveMore() const
{
    return alarmCount() > 0 && alarmCount() % blockSize == 0 && m_nextEndTime >= m_begin;
}

bool AlarmSearch::count(Extent extent, const RequestGuard &guard)
{
    // With 45 alarms counted the block ends at 200, and the next page needs 65. With exactly 200 a
    // new block opens, which ends at 400.
    const int blockEnd = (alarmCount() / blockSize + 1) * blockSize;
    const int wanted = extent == NextPage ? alarmCount() + pageSize : blockEnd;
    return m_isOwnFamily ? requestAlarmListSize(wanted, blockEnd, guard)
                         : requestJxAlarmListSize(wanted, blockEnd, guard);
}

// Expects the alarms newest first. Those beyond the end of the block are dropped, but
// m_nextEndTime stays at the last one counted, so a later count gets them again.
bool AlarmSearch::add(const AlarmBatch &batch, int blockEnd)
{
    const int earlierCount = alarmCount();
    for (const AlarmEvent &alarm : batch.alarms) {
        if (alarmCount() == blockEnd)
            break;
        const QDateTime start = QDateTime::fromMSecsSinceEpoch(alarm.startTime);
        const QDateTime end = endToInclude(start);
        // Alarms later than the new end cannot come back in a request that ends there, so only the
        // others are kept for comparison.
        const auto isLater = [&end](const AlarmEvent &last) { return last.startTime > end.toMSecsSinceEpoch(); };
        m_lastAlarms.erase(std::remove_if(m_lastAlarms.begin(), m_lastAlarms.end(), isLater), m_lastAlarms.end());
        QStringList lastIds;
        for (const AlarmEvent &last : m_lastAlarms)
            lastIds << last.eventId;
        if (lastIds.contains(alarm.eventId))
            continue;

        // Alarms 0, 20, 40 and so on open a page. lastIds was collected before this alarm was
        // added, so it names alarms of earlier pages only.
        if (batch.isSuccess && alarmCount() % pageSize == 0) {
            m_pageStartTimes << start.toString(Gorrin::timeFormat);
            m_earlierIds << lastIds;
        }
        m_lastAlarms.push_back(alarm);
        m_nextEndTime = end;
        m_alarms.push_back(alarm);
    }
    return alarmCount() > earlierCount;
}

bool AlarmSearch::requestAlarmListSize(int wanted, int blockEnd, const RequestGuard &guard)
{
    // Looked up once and kept, as later counts and showPage() use it too.
    if (m_cloudId.isEmpty())
        m_cloudId = cloudIdOf(m_device);
    while (alarmCount() < wanted && m_nextEndTime >= m_begin && guard.isWanted()) {
        const AlarmBatch batch =
            requestLarrowEvents(m_device, m_cloudId, {m_begin, m_nextEndTime}, requestSize, m_type.toInt());
        const bool hasNew = add(batch, blockEnd);
        if (!batch.isSuccess)
            return false;
        // A response with fewer than 100 alarms is the last one, so the end moves before the
        // begin, which also makes mayHaveMore() false. At the end of the block the time stays,
        // because add() may have dropped some. A full response without new alarms steps back a
        // second, or the same request would repeat for ever.
        if (batch.alarms.size() < requestSize && alarmCount() < blockEnd)
            m_nextEndTime = m_begin.addSecs(-1);
        else if (!hasNew) // this second has more alarms than a response
            m_nextEndTime = m_nextEndTime.addSecs(-1);
    }
    return true;
}

// A request covers one day at most. After a quiet day, the next ones are requested side by side.
bool AlarmSearch::requestJxAlarmListSize(int wanted, int blockEnd, const RequestGuard &guard)
{
    int daysAtOnce = 1;
    while (alarmCount() < wanted && m_nextEndTime >= m_begin && guard.isWanted()) {
        const int countBefore = alarmCount();
        std::vector<AlarmPeriod> days;
        // Cuts the time into calendar days, newest first. From the 10th at 15:00 back to the 8th
        // at 09:00 gives the 10th from 00:00 to 15:00, the whole 9th, and the 8th from 09:00 on.
        for (QDateTime end = m_nextEndTime; end >= m_begin && int(days.size()) < daysAtOnce;) {
            const QDateTime dayStart = end.date().startOfDay();
            days.push_back({qMax(m_begin, dayStart), end});
            end = dayStart.addMSecs(-1);
        }
        std::vector<AlarmBatch> batches(days.size());
        // Each request writes to its own element of a vector that is already at full size, so they
        // share no data.
        requestSideBySide(guard, int(days.size()), [&](int day) {
            batches[day] = requestJxAlarms(m_device.deviceId, days[day], requestSize, m_type.toString());
            return true;
        });
        // The responses are taken from the newest day to the oldest, whichever came first, since
        // add() relies on that order.
        for (std::size_t day = 0; day < days.size(); ++day) {
            const bool hasNew = add(batches[day], blockEnd);
            if (!batches[day].isSuccess)
                return false;
            // The rest of this day has to be counted before older days, so their responses are
            // discarded and requested again later.
            if (batches[day].alarms.size() >= requestSize || alarmCount() == blockEnd) { // the day may have more
                if (!hasNew)
                    m_nextEndTime = m_nextEndTime.addSecs(-1);
                break;
            }
            // The day is complete. add() left the time at its last alarm, or unchanged if there
            // was none, so it moves on to the end of the day before.
            m_nextEndTime = days[day].end.date().startOfDay().addMSecs(-1);
        }
        // Quiet rounds request 1, 2, 4 and then 8 days at once; the first new alarm brings it back
        // to 1.
        daysAtOnce = alarmCount() == countBefore ? std::min(2 * daysAtOnce, mostDaysAtOnce) : 1;
    }
    return true;
}

bool AlarmSearch::showPage(int page, ModelListView &model) const
{
    if (m_expiry.hasExpired() || page < 1 || page > m_pageStartTimes.size())
        return false;
    std::vector<AlarmEvent> alarms;
    // With 45 alarms, page 3 starts at index 40 and has 5. Alarms without an id keep their place
    // in the count but are not shown, so a page may show fewer than it counts.
    const auto first = m_alarms.begin() + (page - 1) * pageSize;
    std::copy_if(first, first + alarmCountOf(page), std::back_inserter(alarms),
                 [](const AlarmEvent &alarm) { return !alarm.eventId.isEmpty(); });
    model.showAlarms(m_device, m_cloudId, m_isOwnFamily ? ALARM_SOURCE_LARROW : ALARM_SOURCE_JX, alarms);
    return true;
}

void AlarmSearch::loadPage(int page, ModelListView &model) const
{
    // m_earlierIds grows together with m_pageStartTimes, so this check covers the index into both.
    if (page < 1 || page > m_pageStartTimes.size())
        return;
    const QString begin = m_begin.toString(Gorrin::timeFormat), end = m_end.toString(Gorrin::timeFormat);
    const QStringList &earlierIds = m_earlierIds[page - 1];
    if (m_isOwnFamily)
        model.requestLarrowAlarmList(m_pageStartTimes, m_device, begin, end, page, pageSize, m_type.toInt(),
                                     earlierIds);
    else
        model.requestJxDeviceAlarmList(m_pageStartTimes, m_device.deviceId, begin, end, page, pageSize,
                                       m_type.toString(), earlierIds);
}
