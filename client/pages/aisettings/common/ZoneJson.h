#pragma once

#include "pages/aisettings/common/Drawing.h"

#include <QJsonArray>
#include <QJsonObject>

// The JSON forms in which devices store zones.

// Reading clamps the corners to the device range.

// [{"areaId", "point": [{"pointId", "x", "y"}]}]
enum class AreaIds { Counted, AllZero };
QJsonArray zonesToJson(const Zones &zones, AreaIds ids);
Zones zonesFromJson(const QJsonArray &zones);

// {"regionList": [{"x", "y", "id"}]}, with numbers or strings. Reading skips corners without a position and
// stops after 64.
QString regionToText(const QPolygon &corners);
QPolygon regionFromText(const QString &text);

// Merges `section` into "channels"."0".`group`.`name` of a device's configuration document. Waits in an event loop and
// returns 0 for success.
int sendDocumentSection(const QString &deviceId, const char *group, const char *name, const QJsonObject &section);
