/*
 * Converts times between seconds and milliseconds, finds where local days and months begin, and
 * waits while events are handled.
 */
#include "restmgr/tools/Times.h"

#include <Gorrin/libGorrin.h>

#include <QDateTime>
#include <QElapsedTimer>

qint64 NormalizeTimeUnit(qint64 time, bool inMilliseconds)
{
    // Seconds reach this limit in 2065, and milliseconds passed it in February 1970. So 1700000000
    // is taken as seconds and becomes 1700000000000 when milliseconds are wanted.
    const bool isInMilliseconds = time >= 3000000000;
    if (isInMilliseconds == inMilliseconds)
        return time;
    return inMilliseconds ? time * 1000 : time / 1000;
}

qint64 GetMonthStartSecs()
{
    const QDate today = QDate::currentDate();
    // On the 15th this goes back 14 days, to the 1st.
    return today.addDays(1 - today.day()).startOfDay().toSecsSinceEpoch();
}

qint64 GetTodayStartSecs()
{
    return QDate::currentDate().startOfDay().toSecsSinceEpoch();
}

qint64 GetTomorrowStartSecs()
{
    // Adding a calendar day, not 86400 seconds, stays right when the clocks change.
    return QDate::currentDate().addDays(1).startOfDay().toSecsSinceEpoch();
}

qint64 WaitProcessingEvents(int totalMs, int stepMs)
{
    QElapsedTimer timer;
    timer.start();
    Gorrin::libGorrin::qWait(totalMs, stepMs);
    return timer.elapsed();
}
