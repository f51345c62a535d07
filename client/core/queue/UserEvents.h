#pragma once

#include <QJsonObject>
#include <QString>

// Records a usage event of the signed-in user.
void recordUserEvent(const QString &eventId, qint64 durationMs, const QJsonObject &extra);
