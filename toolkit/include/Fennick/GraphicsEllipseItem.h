#pragma once

#include <Fennick/GraphicsRectItem.h>

namespace Fennick {

// An ellipse, or the slice of one between two angles that handles 9 and 10 drag.
class FENNICK_API GraphicsEllipseItem : public GraphicsRectItem
{
public:
    GraphicsEllipseItem(const QRect &rect, QGraphicsItem *parent);

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    QString displayName() const override;
    void control(int handle, const QPointF &pos) override;
    QGraphicsItem *duplicate() const override;

protected:
    void updatehandles(const QRectF &r) override;

private:
    bool isSlice() const;

    // In degrees, counter-clockwise from the right, the smaller first. A whole turn apart they make a full ellipse.
    int m_startAngle = 40;
    int m_endAngle = 400;
};

} // namespace Fennick
