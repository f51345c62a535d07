#include "WindowEdgeZones.h"

namespace Fennick {
namespace {

// A broad border must not swallow the title strip, by which the window is moved.
constexpr int topReachInside = 5;

bool isWithin(int value, int from, int to)
{
    return from <= value && value <= to;
}

} // namespace

WindowEdgeZones WindowEdgeZones::at(const QPoint &cursor, const QRect &window, int borderWidth)
{
    const int right = window.left() + window.width();
    const int bottom = window.top() + window.height();
    WindowEdgeZones zones;
    zones.left = isWithin(cursor.x(), window.left() - borderWidth, window.left() + borderWidth);
    zones.right = isWithin(cursor.x(), right - borderWidth, right + borderWidth);
    zones.top = isWithin(cursor.y(), window.top() - borderWidth, window.top() + topReachInside);
    zones.bottom = isWithin(cursor.y(), bottom - borderWidth, bottom + borderWidth);
    return zones;
}

} // namespace Fennick
