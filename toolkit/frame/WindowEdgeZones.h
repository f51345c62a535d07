#pragma once

#include <QRect>

namespace Fennick {

// Which edges of a window a cursor can grab from where it is.
struct WindowEdgeZones
{
    bool left = false;
    bool right = false;
    bool top = false;
    bool bottom = false;

    static WindowEdgeZones at(const QPoint &cursor, const QRect &window, int borderWidth);

    bool edges() const { return left || right || top || bottom; }
    bool topLeft() const { return top && left; }
    bool topRight() const { return top && right; }
    bool bottomLeft() const { return bottom && left; }
    bool bottomRight() const { return bottom && right; }
};

} // namespace Fennick
