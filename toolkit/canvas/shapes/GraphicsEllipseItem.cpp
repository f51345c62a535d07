#include <Fennick/GraphicsEllipseItem.h>

#include "ShapePainting.h"

#include <QPainter>
#include <QtMath>

#include <cmath>
#include <utility>

namespace Fennick {

GraphicsEllipseItem::GraphicsEllipseItem(const QRect &rect, QGraphicsItem *parent)
    : GraphicsRectItem(rect, false, parent)
{
    m_handles.append(new SizeHandleRect(this, 9, true));
    m_handles.append(new SizeHandleRect(this, 10, true));
    GraphicsEllipseItem::updatehandles(m_localRect);
}

QRectF GraphicsEllipseItem::boundingRect() const
{
    return withOutline(shape().controlPointRect());
}

QPainterPath GraphicsEllipseItem::shape() const
{
    QPainterPath path;
    if (m_localRect.isNull())
        return path;
    if (isSlice()) {
        path.moveTo(m_localRect.center());
        path.arcTo(m_localRect, m_startAngle, m_endAngle - m_startAngle);
    } else {
        path.addEllipse(m_localRect);
    }
    path.closeSubpath();
    return path;
}

void GraphicsEllipseItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    m_pen.setColor(outlineRed(getOperationItemType()));
    painter->setPen(m_pen);
    painter->setBrush(m_brush.color());
    if (isSlice())
        painter->drawPie(m_localRect, m_startAngle * 16, (m_endAngle - m_startAngle) * 16);
    else
        painter->drawEllipse(m_localRect);
    paintSelectionFrame(*this, painter, option);
}

QString GraphicsEllipseItem::displayName() const
{
    return GraphicsItem::tr("ellipse");
}

void GraphicsEllipseItem::control(int handle, const QPointF &pos)
{
    // An ellipse is a circle that was stretched, and its angles are those of the circle.
    const QPointF arm = mapFromScene(pos) - m_localRect.center();
    const int angle = wholePart(-qRadiansToDegrees(std::atan2(arm.y() * m_width, arm.x() * m_height)));
    prepareGeometryChange();
    if (handle == 9)
        m_startAngle = angle;
    else if (handle == 10)
        m_endAngle = angle;

    if (m_startAngle > m_endAngle)
        m_startAngle -= 360;
    if (m_startAngle > m_endAngle)
        std::swap(m_startAngle, m_endAngle);
    if (m_endAngle - m_startAngle > 360) {
        m_startAngle = 40;
        m_endAngle = 400;
    }
    updatehandles(m_localRect);
}

QGraphicsItem *GraphicsEllipseItem::duplicate() const
{
    auto *copy = new GraphicsEllipseItem(m_localRect.toRect(), nullptr);
    copy->copyExtent(*this);
    copy->m_startAngle = m_startAngle;
    copy->m_endAngle = m_endAngle;
    copy->copyPlaceAndLook(*this);
    copy->updateCoordinate();
    return copy;
}

void GraphicsEllipseItem::updatehandles(const QRectF &r)
{
    GraphicsRectItem::updatehandles(r);
    const auto place = [this](SizeHandleRect *handle, int angle) {
        const double turn = -qDegreesToRadians(double(angle));
        const QPointF centre = m_localRect.center();
        handle->move(centre.x() + std::cos(turn) * m_width / 2, centre.y() + std::sin(turn) * m_height / 2);
    };
    place(m_handles[8], m_startAngle);
    place(m_handles[9], m_endAngle);
}

bool GraphicsEllipseItem::isSlice() const
{
    return (m_endAngle - m_startAngle) % 360 != 0;
}

} // namespace Fennick
