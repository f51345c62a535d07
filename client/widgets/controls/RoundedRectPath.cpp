/*
 * Traces the outline counter-clockwise from the top left corner, as four quarter arcs joined by
 * straight lines.
 */
#include "widgets/controls/RoundedRectPath.h"

QPainterPath CreateRoundedRectPath(QRect rect, int diameter)
{
    const int left = rect.left(), top = rect.top(), right = rect.right(), bottom = rect.bottom();
    const int radius = diameter / 2;
    QPainterPath path(QPointF(left + radius, top));
    // Qt counts angles in degrees, counter-clockwise from three o'clock, so 90 to 180 leads from
    // the top to the left side.
    path.arcTo(left, top, diameter, diameter, 90, 90);
    path.lineTo(left, bottom - radius);
    path.arcTo(left, bottom - diameter, diameter, diameter, 180, 90);
    path.lineTo(right - radius, bottom);
    path.arcTo(right - diameter, bottom - diameter, diameter, diameter, 270, 90);
    path.lineTo(right, top + radius);
    path.arcTo(right - diameter, top, diameter, diameter, 0, 90);
    return path;
}
