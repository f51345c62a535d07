#include "ShapePainting.h"

#include <QGraphicsItem>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

#include <cmath>

namespace Fennick {

namespace {

QColor contrastTo(const QColor &color)
{
    const auto opposite = [](int channel) { return channel > 127 ? 0 : 255; };
    return {opposite(color.red()), opposite(color.green()), opposite(color.blue())};
}

} // namespace

QColor outlineRed(int operationItemType)
{
    return operationItemType == 0 ? QColor(255, 0, 0) : QColor(255, 125, 125);
}

void paintSelectionFrame(const QGraphicsItem &shape, QPainter *painter, const QStyleOptionGraphicsItem *option)
{
    if (!(option->state & QStyle::State_Selected))
        return;
    const QRectF painted = painter->transform().mapRect(shape.boundingRect());
    if (qMin(painted.width(), painted.height()) < 1)
        return;

    // At most half a pixel beyond the shape when zoomed in: Qt repaints only two pixels around it.
    const double zoom = std::sqrt(std::abs(painter->transform().determinant()));
    const double margin = 0.5 / qMax(zoom, 1.0);
    const QRectF frame = shape.boundingRect().adjusted(-margin, -margin, margin, margin);
    painter->setBrush(Qt::NoBrush);
    for (const QColor &color : {contrastTo(option->palette.windowText().color()), QColor("lightskyblue")}) {
        painter->setPen(QPen(color, 0));
        painter->drawRect(frame);
    }
}

QPainterPath strokedHitShape(const QPainterPath &outline, const QPen &pen)
{
    if (outline.isEmpty() || pen == QPen(Qt::NoPen))
        return outline;
    QPainterPathStroker stroker;
    stroker.setCapStyle(pen.capStyle());
    stroker.setJoinStyle(pen.joinStyle());
    stroker.setMiterLimit(pen.miterLimit());
    // A width of 0 would count as 1.
    stroker.setWidth(pen.widthF() > 0 ? pen.widthF() : 1e-8);
    QPainterPath hit = stroker.createStroke(outline);
    // Where stroke and outline wind in opposite directions they cancel out, and the line itself would not be hit.
    // Adding the outline twice prevents that.
    hit.addPath(outline);
    hit.addPath(outline);
    return hit;
}

} // namespace Fennick
