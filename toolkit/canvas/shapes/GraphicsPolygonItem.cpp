#include <Fennick/GraphicsPolygonItem.h>

#include "ShapePainting.h"

#include <QPainter>

#include <cmath>

namespace Fennick {

namespace {

constexpr int firstVertexHandle = 9;

// Finishing a shape with a double click leaves a last vertex on the one before it or one unit to its right. Scene
// positions of a zoomed view carry rounding errors.
bool isSurplus(const QPointF &before, const QPointF &last)
{
    const auto isNearly = [](double value, double expected) { return std::abs(value - expected) < 1e-6; };
    const QPointF step = last - before;
    return isNearly(step.y(), 0) && (isNearly(step.x(), 0) || isNearly(step.x(), 1));
}

// Each move and stretch leaves a rounding error. Unless it is removed, a corner on the edge of the image would lie
// outside it, and cameras refuse such a zone.
double withoutRoundingError(double value)
{
    constexpr double steps = 1 << 20;
    return std::round(value * steps) / steps;
}

} // namespace

GraphicsPolygonItem::GraphicsPolygonItem(QGraphicsItem *parent) : GraphicsItem(parent)
{
    m_pen = QPen(Qt::black);
}

QRectF GraphicsPolygonItem::boundingRect() const
{
    return hitShape().bounds;
}

QPainterPath GraphicsPolygonItem::shape() const
{
    return hitShape().path;
}

void GraphicsPolygonItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    QPen pen = m_pen;
    pen.setWidth(2);
    if (getOperationItemType() == 0)
        pen.setColor(Qt::green);
    else if (getOperationItemType() == 1)
        pen.setColor(Qt::red);
    setPen(pen);
    setBrushColor(QColor(255, 0, 0, 0));

    // The outline must not fade when a large image is scaled down.
    pen.setCosmetic(std::abs(painter->transform().determinant()) < 1);
    painter->setPen(pen);
    painter->setBrush(m_brush);
    painter->drawPolygon(m_points);
    paintSelectionFrame(*this, painter, option);
}

QString GraphicsPolygonItem::displayName() const
{
    return GraphicsItem::tr("polygon");
}

int GraphicsPolygonItem::itemType() const
{
    return 7;
}

void GraphicsPolygonItem::control(int handle, const QPointF &pos)
{
    const int index = handle - firstVertexHandle;
    if (index < 0 || index >= m_points.size())
        return;
    prepareGeometryChange();
    m_points[index] = mapFromScene(pos);
    m_initialPoints = m_points;
    followPoints();
}

void GraphicsPolygonItem::stretch(int handle, double sx, double sy, const QPointF &origin)
{
    prepareGeometryChange();
    m_points = stretching(handle, sx, sy, origin).map(m_initialPoints);
    followPoints();
}

// Puts the centre of the vertices on the point about which the shape turns, and leaves the vertices where they are
// in the scene.
void GraphicsPolygonItem::updateCoordinate()
{
    if (!parentItem()) {
        const QPointF centre = m_points.boundingRect().center();
        const QPointF moved = mapToScene(centre) - mapToScene(transformOriginPoint());
        prepareGeometryChange();
        m_points.translate(transformOriginPoint() - centre);
        setPos(pos() + moved);
        followPoints();
    }
    m_initialPoints = m_points;
}

QGraphicsItem *GraphicsPolygonItem::duplicate() const
{
    return copyInto(new GraphicsPolygonItem);
}

int GraphicsPolygonItem::addPoint(const QPointF &scenePos)
{
    prepareGeometryChange();
    appendVertex(mapFromScene(scenePos), true)->setState(HandleVisibleActive);
    m_initialPoints = m_points;
    followPoints();
    return m_points.size();
}

void GraphicsPolygonItem::endPoint(const QPointF &)
{
    const int count = m_points.size();
    if (count > 2 && isSurplus(m_points[count - 2], m_points[count - 1])) {
        prepareGeometryChange();
        m_points.removeLast();
        delete m_handles.takeLast();
        followPoints();
    }
    m_initialPoints = m_points;
}

QPolygonF GraphicsPolygonItem::getPolygonPoint() const
{
    QPolygonF points = mapToScene(m_points);
    for (QPointF &point : points)
        point = {withoutRoundingError(point.x()), withoutRoundingError(point.y())};
    return points;
}

bool GraphicsPolygonItem::parsePoints(QVector<QPointF> points)
{
    prepareGeometryChange();
    for (const QPointF &point : qAsConst(points))
        appendVertex(point, true);
    followPoints();
    updateCoordinate();
    return true;
}

void GraphicsPolygonItem::updatehandles(const QRectF &r)
{
    GraphicsItem::updatehandles(r);
    for (SizeHandleRect *handle : qAsConst(m_handles)) {
        const int index = handle->dir() - firstVertexHandle;
        if (index >= 0 && index < m_points.size())
            handle->setPos(m_points[index]);
    }
}

QPainterPath GraphicsPolygonItem::outline() const
{
    QPainterPath path;
    path.addPolygon(m_points);
    path.closeSubpath();
    return path;
}

SizeHandleRect *GraphicsPolygonItem::appendVertex(const QPointF &point, bool controlPoint)
{
    m_points.append(point);
    m_handles.append(new SizeHandleRect(this, firstVertexHandle + m_points.size() - 1, controlPoint));
    return m_handles.last();
}

QGraphicsItem *GraphicsPolygonItem::copyInto(GraphicsPolygonItem *copy) const
{
    for (const QPointF &point : m_points)
        copy->appendVertex(point, true);
    copy->copyPlaceAndLook(*this);
    copy->followPoints();
    copy->updateCoordinate();
    return copy;
}

void GraphicsPolygonItem::followPoints()
{
    setLocalRect(m_points.boundingRect());
    updatehandles(m_localRect);
}

const GraphicsPolygonItem::HitShape &GraphicsPolygonItem::hitShape() const
{
    if (m_hitShape.points != m_points || m_hitShape.pen != m_pen) {
        const QPainterPath path = strokedHitShape(outline(), m_pen);
        m_hitShape = {m_points, m_pen, path, path.controlPointRect()};
    }
    return m_hitShape;
}

} // namespace Fennick
