#include <Fennick/GraphicsLineItem.h>

#include "ShapePainting.h"

#include <QPainter>

namespace Fennick {

GraphicsLineItem::GraphicsLineItem(QGraphicsItem *parent) : GraphicsPolygonItem(parent)
{
    m_pen = QPen(Qt::red);
    qDeleteAll(m_handles);
    m_handles.clear();
}

void GraphicsLineItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    QPen pen = m_pen;
    pen.setWidth(5);
    pen.setColor(outlineRed(getOperationItemType()));
    setPen(pen);
    painter->setPen(m_pen);
    if (m_points.size() >= 2)
        painter->drawLine(m_points[0], m_points[1]);
}

QString GraphicsLineItem::displayName() const
{
    return GraphicsItem::tr("line");
}

int GraphicsLineItem::itemType() const
{
    return 1;
}

// A line stays at the position where it was made.
void GraphicsLineItem::updateCoordinate()
{
    m_initialPoints = m_points;
}

QGraphicsItem *GraphicsLineItem::duplicate() const
{
    return copyInto(new GraphicsLineItem);
}

int GraphicsLineItem::handleCount() const
{
    return m_handles.size() + HandleLeft;
}

QPointF GraphicsLineItem::opposite(int handle)
{
    if (handle < HandleTopLeft || handle > HandleLeft)
        return {};
    const bool isBelow = handle >= HandleBottomRight && handle <= HandleBottomLeft;
    return handlePos(isBelow ? 9 : 10);
}

bool GraphicsLineItem::parsePoints(QVector<QPointF> points)
{
    prepareGeometryChange();
    for (const QPointF &point : qAsConst(points))
        appendVertex(point, !m_points.isEmpty());
    followPoints();
    updateCoordinate();
    return true;
}

QPainterPath GraphicsLineItem::outline() const
{
    QPainterPath path;
    if (m_points.size() >= 2) {
        path.moveTo(m_points[0]);
        path.lineTo(m_points[1]);
    }
    return path;
}

} // namespace Fennick
