#pragma once

#include <Fennick/GraphicsPolygonItem.h>

namespace Fennick {

// The line between its first two points. It has no box handles.
class FENNICK_API GraphicsLineItem : public GraphicsPolygonItem
{
public:
    explicit GraphicsLineItem(QGraphicsItem *parent = nullptr);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    QString displayName() const override;
    int itemType() const override;
    void updateCoordinate() override;
    QGraphicsItem *duplicate() const override;
    int handleCount() const override;

    // The end that stays put while the box handle of that number would be dragged.
    virtual QPointF opposite(int handle);

    bool parsePoints(QVector<QPointF> points);

    // The points in the line's own coordinates; getPolygonPoint gives them in the scene's.
    QVector<QPointF> &getLinePoint() { return m_points; }

protected:
    QPainterPath outline() const override;
};

} // namespace Fennick
