/*
 * Passes the event on with `m_phone` as the user id and the extra values as compact JSON text.
 */
#include "core/queue/UserEvents.h"

#include "core/queue/UsageRecording.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"

void recordUserEvent(const QString &eventId, qint64 durationMs, const QJsonObject &extra)
{
    recordGeneralEvent(eventId, JxHttpData::Instance()->m_phone, durationMs,
                       JsonObjectToString(extra, QJsonDocument::Compact));
}
