#pragma once

#include <QJsonObject>

#include <string>
#include <vector>

// Detection of objects thrown from a height on cameras of the second family. Positions are in device coordinates.

// How much a camera accepts.
struct HighThrowLimits
{
    bool supported = false;
    int maxDetectZones = 0;
    int maxDetectZonePoints = 0;
    int maxShieldZones = 0;
    int maxShieldZonePoints = 0;
    int maxFloors = 0;
};

// A horizontal line from A, where its label stands, to B on the right edge.
struct HighThrowFloor
{
    int floorId = 0;
    std::string detail;
    int ax = 0, ay = 0, bx = 0, by = 0;
};

struct HighThrowPoint
{
    int pointId = 0;
    int x = 0, y = 0;
};

struct HighThrowZone
{
    int areaId = 0;
    std::vector<HighThrowPoint> points;
};

// The "parabolic_aerial_detection" section of the configuration document.
struct HighThrowConfig
{
    static HighThrowConfig fromSection(const QJsonObject &section);

    bool on = false;
    int sensitivity = 40; // from 0 to 100
    std::vector<HighThrowFloor> floors;
    std::vector<HighThrowZone> detectZones;
    std::vector<HighThrowZone> shieldZones;
};
