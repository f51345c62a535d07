#include "pages/devicesettings/older/ScheduleTimes.h"

#include "pages/devicesettings/MgrPcSetting.h"

#include <QDateTime>

namespace schedule {

QTime timeOfDay(QvInt64 seconds)
{
    return QDateTime::fromSecsSinceEpoch(seconds, Qt::OffsetFromUTC, MgrPcSetting::Instance()->utcOffsetSeconds())
        .time();
}

QvInt64 todayAt(QTime time)
{
    return QDateTime(QDate::currentDate(), time, Qt::OffsetFromUTC, MgrPcSetting::Instance()->utcOffsetSeconds())
        .toSecsSinceEpoch();
}

bool isAllDay(const qv::TURN_OFF_SCHEDULE_ITEM &item)
{
    return timeOfDay(item.End).addSecs(allDayGap) == timeOfDay(item.Start);
}

} // namespace schedule
