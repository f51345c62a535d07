/*
 * Reads the section on thrown objects into plain structures. fromSection takes the switch and the
 * sensitivity itself, and leaves floors and both kinds of zones to the helpers, which keep the
 * stored order.
 */
#include "pages/aisettings/HighThrowConfig.h"

#include "records/JsonValues.h"

namespace {

std::vector<HighThrowZone> readZones(const QJsonArray &stored)
{
    std::vector<HighThrowZone> zones;
    for (const QJsonValue entry : stored) {
        // The reference stays valid for this pass, because zones grows again only at the start of
        // the next one.
        HighThrowZone &zone = zones.emplace_back();
        zone.areaId = GetJsonInt(entry.toObject(), "areaId");
        for (const QJsonValue corner : GetJsonArray(entry.toObject(), "point")) {
            const QJsonObject point = corner.toObject();
            zone.points.push_back({GetJsonInt(point, "pointId"), GetJsonInt(point, "x"), GetJsonInt(point, "y")});
        }
    }
    return zones;
}

HighThrowFloor readFloor(const QJsonObject &floor)
{
    const QJsonObject line = GetJsonObject(floor, "floor_line");
    // The values are assigned by position, so their order must match the members of
    // HighThrowFloor: id, label, then A and B with x before y.
    return {GetJsonInt(floor, "floor_id"), GetJsonString(floor, "detail").toStdString(),
            GetJsonInt(line, "A_x"),       GetJsonInt(line, "A_y"),
            GetJsonInt(line, "B_x"),       GetJsonInt(line, "B_y")};
}

} // namespace

HighThrowConfig HighThrowConfig::fromSection(const QJsonObject &section)
{
    HighThrowConfig config;
    config.on = GetJsonBool(section, "on");
    config.sensitivity = GetJsonInt(section, "sensitivity");
    for (const QJsonValue floor : GetJsonArray(section, "floor_configuration"))
        config.floors.push_back(readFloor(floor.toObject()));
    config.detectZones = readZones(GetJsonArray(section, "detect_zone"));
    config.shieldZones = readZones(GetJsonArray(section, "shield_zone"));
    return config;
}
