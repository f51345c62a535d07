#include "core/queue/UserEvents.h"

#include "core/queue/UsageRecording.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"

#include <QDateTime>

void recordUserEvent(const QString &eventId, qint64 durationMs, const QJsonObject &extra)
{
    recordGeneralEvent(eventId, JxHttpData::Instance()->m_phone, durationMs,
                       JsonObjectToString(extra, QJsonDocument::Compact));
}

QString usageTime(qint64 msSinceEpoch)
{
    return QDateTime::fromMSecsSinceEpoch(msSinceEpoch).toString("yyyy-MM-dd hh:mm:ss");
}
