/*
 * Turns usage events into commands and pushes them on the data core's queue, where they wait to be
 * sent. The two aspects differ only in when they record: both end in RecordEventAspect::Before, so
 * the command is the same for either.
 */
#include "core/queue/UsageRecording.h"

#include "core/QvDataCore.h"
#include "core/queue/Commands.h"

void recordGeneralEvent(const QString &eventId, const QString &userId, qint64 eventDuration, const QString &extra)
{
    QvDataCore::Instance()->PushContext(commands::generalRecordEvent(eventId, userId, eventDuration, extra), false);
}

void RecordEventAspect::Before(const QString &eventId, qint64 eventDuration, const QString &deviceId,
                               const QString &orgId)
{
    QvDataCore::Instance()->PushContext(commands::recordEvent(eventId, eventDuration, deviceId, orgId), false);
}

void UsageEventAspect::After(const QString &eventId, qint64 eventDuration, const QString &deviceId,
                             const QString &orgId)
{
    RecordEventAspect::Before(eventId, eventDuration, deviceId, orgId);
}
