#pragma once

#include <Fennick/GraphicsItem.h>

namespace Fennick {

// A rectangle. Rounded ones have two more handles, for the height (9) and the width (10) of their corners.
class FENNICK_API GraphicsRectItem : public GraphicsItem
{
public:
    GraphicsRectItem(const QRect &rect, bool rounded, QGraphicsItem *parent);

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    QString displayName() const override;
    int itemType() const override;
    QRectF rect() const override;
    void control(int handle, const QPointF &pos) override;
    void stretch(int handle, double sx, double sy, const QPointF &origin) override;
    void updateCoordinate() override;
    void move(const QPointF &delta) override;
    QGraphicsItem *duplicate() const override;

protected:
    void updatehandles(const QRectF &r) override;

    // Extra handles are dragged by whole units. An undo brings one back to such a unit, give or take a rounding error.
    static int wholePart(double dragged);

    // What is painted when the outline of `r` is drawn with the shape's pen.
    QRectF withOutline(const QRectF &r) const;

    // Takes over the exact rectangle, which may lie between whole pixels, and the corners.
    void copyExtent(const GraphicsRectItem &other);

private:
    void moveCross(const QPointF &place);
    QSizeF cornerRadii() const;

    bool m_rounded;
    double m_cornerRatioY = 1.0 / 3;
    double m_cornerRatioX = 0.1;
    QRectF m_initialRect;
    QPointF m_stretchOrigin;
};

} // namespace Fennick
