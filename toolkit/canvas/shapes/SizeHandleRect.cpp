/*
 * A small handle on a shape: a square for resizing, or a round control point. It starts hidden;
 * setState shows or hides it, and the shape that owns it places it with move.
 */
#include <Fennick/SizeHandleRect.h>

#include <QPainter>

namespace Fennick {

// The rectangle is centred on the handle's own origin, so move sets where its middle lies.
SizeHandleRect::SizeHandleRect(QGraphicsItem *parent, int number, bool controlPoint)
    : QGraphicsRectItem(-4, -4, 8, 8, parent), m_dir(number), m_controlPoint(controlPoint)
{
    setAcceptHoverEvents(true);
    hide();
}

void SizeHandleRect::setState(SelectionHandleState state)
{
    if (state == m_state)
        return;
    // Each repaint visits every item that ignores transformations, so the many hidden handles don't set that flag.
    setFlag(ItemIgnoresTransformations, state != HandleHidden);
    setVisible(state != HandleHidden);
    // Drops the blue of a hover, so that the handle enters its new state white.
    m_color = Qt::white;
    m_state = state;
    update();
}

void SizeHandleRect::move(qreal x, qreal y)
{
    setPos(x, y);
}

void SizeHandleRect::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing, false);
    if (m_controlPoint) {
        painter->setPen(QPen(Qt::red, 1));
        painter->setBrush(Qt::green);
        painter->drawEllipse(rect().center(), 3, 3);
    } else {
        painter->setPen(QPen(Qt::black, 1));
        painter->setBrush(m_color);
        painter->drawRect(rect());
    }
    painter->restore();
}

void SizeHandleRect::hoverEnterEvent(QGraphicsSceneHoverEvent *event)
{
    // Only square handles show this; control points are painted green regardless of m_color.
    m_color = Qt::blue;
    update();
    QGraphicsRectItem::hoverEnterEvent(event);
}

void SizeHandleRect::hoverLeaveEvent(QGraphicsSceneHoverEvent *event)
{
    m_color = Qt::white;
    update();
    QGraphicsRectItem::hoverLeaveEvent(event);
}

} // namespace Fennick
