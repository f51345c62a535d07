/*
 * Converts zones to and from two JSON forms, an array of areas with points and a text with a
 * single region, and wraps a section of settings for sending. Coordinates that are read are forced
 * into the device range; those written are taken as they are.
 */
#include "pages/aisettings/common/ZoneJson.h"

#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"

#include <cmath>

namespace {

constexpr int maxRegionCorners = 64;

// `value` counts as 0 unless it is of the given type.
int coordinate(const QJsonValue &value, QJsonValue::Type type)
{
    // A string "12000" gives 10000, and text that is no number gives 0. "nan" does parse as a
    // number, so it is caught before the conversion to int.
    const double number = type == QJsonValue::String ? value.toString().toDouble() : value.toDouble();
    return std::isnan(number) ? 0 : int(qBound<double>(0, number, deviceRange));
}

} // namespace

QJsonArray zonesToJson(const Zones &zones, AreaIds ids)
{
    QJsonArray result;
    for (const QPolygon &zone : zones) {
        QJsonArray points;
        for (const QPoint &corner : zone)
            points.append(QJsonObject{{"pointId", points.size()}, {"x", corner.x()}, {"y", corner.y()}});
        // The size before the append serves as the number, so counted areas start at 0, as do the
        // points.
        result.append(QJsonObject{{"areaId", ids == AreaIds::Counted ? result.size() : 0}, {"point", points}});
    }
    return result;
}

Zones zonesFromJson(const QJsonArray &zones)
{
    Zones result;
    for (const QJsonValue zone : zones) {
        QPolygon corners;
        for (const QJsonValue value : GetJsonArray(zone.toObject(), "point")) {
            const QJsonObject point = value.toObject();
            corners << QPoint(qBound(0, GetJsonInt(point, "x"), deviceRange),
                              qBound(0, GetJsonInt(point, "y"), deviceRange));
        }
        // A zone without points is kept as an empty polygon, so positions in the list still match
        // the array.
        result.append(corners);
    }
    return result;
}

QString regionToText(const QPolygon &corners)
{
    QJsonArray list;
    for (const QPoint &corner : corners)
        list.append(QJsonObject{{"x", corner.x()}, {"y", corner.y()}, {"id", list.size()}});
    return JsonObjectToString({{"regionList", list}}, QJsonDocument::Compact);
}

QPolygon regionFromText(const QString &text)
{
    QPolygon corners;
    for (const QJsonValue corner : GetJsonArray(JsonObjectFromString(text), "regionList")) {
        const QJsonValue x = corner["x"];
        // The type of x decides for both: x "120" with a numeric y of 50 gives (120, 0). A corner
        // whose x is neither is skipped.
        if (x.isString() || x.isDouble())
            corners << QPoint(coordinate(x, x.type()), coordinate(corner["y"], x.type()));
        // Further corners are ignored, which bounds the polygon whatever the length of the text.
        if (corners.size() == maxRegionCorners)
            break;
    }
    return corners;
}

int sendDocumentSection(const QString &deviceId, const char *group, const char *name, const QJsonObject &section)
{
    // The section ends up under channels, "0", group and name, with no other settings beside it.
    const QJsonObject channel{{group, QJsonObject{{name, section}}}};
    return JxNetManager::Instance()->setAiDocumentConfig(deviceId, {{"channels", QJsonObject{{"0", channel}}}});
}
