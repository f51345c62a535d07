#include <Fennick/GraphicsBezier.h>

#include "ShapePainting.h"

#include <QPainter>
#include <QStyleOptionGraphicsItem>

namespace Fennick {

GraphicsBezier::GraphicsBezier(bool bezier, QGraphicsItem *parent) : GraphicsPolygonItem(parent), m_bezier(bezier)
{
    m_brush = Qt::NoBrush;
}

void GraphicsBezier::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    painter->setPen(m_pen);
    painter->setBrush(m_brush);
    painter->drawPath(outline());
    if (option->state & QStyle::State_Selected) {
        painter->setPen(QPen(Qt::lightGray, 0));
        painter->setBrush(Qt::NoBrush);
        painter->drawPolyline(m_points);
    }
    paintSelectionFrame(*this, painter, option);
}

QString GraphicsBezier::displayName() const
{
    return GraphicsItem::tr("bezier");
}

int GraphicsBezier::itemType() const
{
    return 6;
}

QGraphicsItem *GraphicsBezier::duplicate() const
{
    return copyInto(new GraphicsBezier(m_bezier));
}

QPainterPath GraphicsBezier::outline() const
{
    QPainterPath path;
    if (m_points.isEmpty())
        return path;
    path.moveTo(m_points[0]);
    int next = 1;
    for (; m_bezier && next + 2 < m_points.size(); next += 3)
        path.cubicTo(m_points[next], m_points[next + 1], m_points[next + 2]);
    for (; next < m_points.size(); ++next)
        path.lineTo(m_points[next]);
    return path;
}

} // namespace Fennick
