#pragma once

#include <Fennick/Export.h>

#include <QColor>
#include <QGraphicsRectItem>

namespace Fennick {

// The box handles of a shape, clockwise. Numbers above these belong to the shape's own points.
enum HandleNumber {
    HandleNone,
    HandleTopLeft,
    HandleTop,
    HandleTopRight,
    HandleRight,
    HandleBottomRight,
    HandleBottom,
    HandleBottomLeft,
    HandleLeft,
};

enum SelectionHandleState { HandleHidden, HandleVisible, HandleVisibleActive };

// The small mark by which an operator resizes a shape or drags one of its points. It is a child of its shape and
// keeps its size on the screen at any zoom.
class FENNICK_API SizeHandleRect : public QGraphicsRectItem
{
public:
    // A control point is drawn as a dot, a box handle as a square.
    SizeHandleRect(QGraphicsItem *parent, int number, bool controlPoint);

    int dir() const { return m_dir; }
    void setState(SelectionHandleState state);
    void move(qreal x, qreal y);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    void hoverEnterEvent(QGraphicsSceneHoverEvent *event) override;
    void hoverLeaveEvent(QGraphicsSceneHoverEvent *event) override;

private:
    int m_dir;
    bool m_controlPoint;
    SelectionHandleState m_state = HandleHidden;
    QColor m_color = "white";
};

} // namespace Fennick
