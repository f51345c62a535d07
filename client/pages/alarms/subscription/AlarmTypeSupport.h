#pragma once

#include <QStringList>

#include <optional>

// The keys of the alarm types that a device can raise, or nothing when its capabilities could not be read. Asks the
// service of the device's family, and waits for it.
std::optional<QStringList> querySupportedAlarmTypes(const QString &deviceId, const QString &branchId);

// The translated name of one of those keys.
QString alarmTypeName(const QString &key);
