#include "AlarmSearch.h"

#include "core/models/AlarmQueries.h"
#include "core/models/ModelListView.h"
#include "records/DeviceMgr.h"

namespace {

constexpr int requestSize = 5 * AlarmSearch::pageSize;
constexpr int blockSize = 10 * AlarmSearch::pageSize;

} // namespace

AlarmSearch::AlarmSearch(const Qv_DEVICE_INFO &device, QDateTime begin, QDateTime end, QVariant type)
    : m_device(device)
    , m_isOwnFamily(isOwnFamily(DeviceMgr::Instance()->GetDevice(device.deviceId)->getType()))
    , m_begin(begin)
    , m_end(end)
    , m_type(type)
    , m_nextEndTime(end)
{
}

bool AlarmSearch::mayHaveMore() const
{
    return m_alarmCount > 0 && m_alarmCount % blockSize == 0;
}

bool AlarmSearch::count(const RequestGuard &guard)
{
    const int blockEnd = (m_alarmCount / blockSize + 1) * blockSize;
    return m_isOwnFamily ? requestAlarmListSize(blockEnd, guard) : requestJxAlarmListSize(blockEnd, guard);
}

bool AlarmSearch::add(const AlarmBatch &batch, int blockEnd)
{
    const int earlierCount = m_alarmCount;
    for (const AlarmEvent &alarm : batch.alarms) {
        if (m_alarmCount == blockEnd)
            break;
        const QDateTime start = QDateTime::fromMSecsSinceEpoch(alarm.startTime);
        const QDateTime end = endToInclude(start);
        const auto isLater = [&end](const AlarmEvent &last) { return last.startTime > end.toMSecsSinceEpoch(); };
        m_lastAlarms.erase(std::remove_if(m_lastAlarms.begin(), m_lastAlarms.end(), isLater), m_lastAlarms.end());
        QStringList lastIds;
        for (const AlarmEvent &last : m_lastAlarms)
            lastIds << last.eventId;
        if (lastIds.contains(alarm.eventId))
            continue;

        if (batch.isSuccess && m_alarmCount % pageSize == 0) {
            m_pageStartTimes << start.toString(timeFormat);
            m_earlierIds << lastIds;
        }
        m_lastAlarms.push_back(alarm);
        m_nextEndTime = end;
        ++m_alarmCount;
    }
    return m_alarmCount > earlierCount;
}

bool AlarmSearch::requestAlarmListSize(int blockEnd, const RequestGuard &guard)
{
    const QString cloudId = cloudIdOf(m_device);
    while (m_alarmCount < blockEnd && m_nextEndTime >= m_begin && guard.isWanted()) {
        const AlarmBatch batch =
            requestLarrowEvents(m_device, cloudId, {m_begin, m_nextEndTime}, requestSize, m_type.toInt());
        const bool hasNew = add(batch, blockEnd);
        if (!batch.isSuccess || batch.alarms.size() < requestSize)
            return batch.isSuccess;
        if (!hasNew) // this second has more alarms than a response
            m_nextEndTime = m_nextEndTime.addSecs(-1);
    }
    return true;
}

// A request covers one day at most.
bool AlarmSearch::requestJxAlarmListSize(int blockEnd, const RequestGuard &guard)
{
    while (m_alarmCount < blockEnd && m_nextEndTime >= m_begin && guard.isWanted()) {
        const QDateTime dayStart = m_nextEndTime.date().startOfDay();
        const AlarmBatch batch = requestJxAlarms(m_device.deviceId, {qMax(m_begin, dayStart), m_nextEndTime},
                                                 requestSize, m_type.toString());
        const bool hasNew = add(batch, blockEnd);
        if (!batch.isSuccess)
            return false;
        if (batch.alarms.size() < requestSize && m_alarmCount < blockEnd)
            m_nextEndTime = dayStart.addMSecs(-1);
        else if (!hasNew)
            m_nextEndTime = m_nextEndTime.addSecs(-1);
    }
    return true;
}

void AlarmSearch::loadPage(int page, ModelListView &model) const
{
    if (page < 1 || page > m_pageStartTimes.size())
        return;
    const QString begin = m_begin.toString(timeFormat), end = m_end.toString(timeFormat);
    const QStringList &earlierIds = m_earlierIds[page - 1];
    if (m_isOwnFamily)
        model.requestLarrowAlarmList(m_pageStartTimes, m_device, begin, end, page, pageSize, m_type.toInt(),
                                     earlierIds);
    else
        model.requestJxDeviceAlarmList(m_pageStartTimes, m_device.deviceId, begin, end, page, pageSize,
                                       m_type.toString(), earlierIds);
}
