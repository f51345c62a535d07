#pragma once

#include <QPolygon>
#include <QString>
#include <QVector>

// Devices store positions as whole numbers from 0 to this on both axes, whatever the size of their video.
constexpr int deviceRange = 10000;

// The operation item types of the canvas's polygons.
enum ZoneType { AnyZone = -1, DetectionZone = 0, ShieldZone = 1 };

using Zones = QVector<QPolygon>;

struct FloorLabel
{
    QString text;
    QPoint position; // of its top left corner
    int id = 0;      // of the text that the camera has stored; stays with the label when it is moved or renamed
};

// What a page shows over the snapshot, in device coordinates.
struct Drawing
{
    Zones detectionZones;
    Zones shieldZones = {};
    Zones lines = {};
    QVector<FloorLabel> floors = {};
};
