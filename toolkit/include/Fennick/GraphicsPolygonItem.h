#pragma once

#include <Fennick/GraphicsItem.h>

#include <QPainterPath>
#include <QPolygonF>

namespace Fennick {

// A closed polygon: the detection zones of the AI functions. Handle 9 drags its first vertex, 10 the second, ...
class FENNICK_API GraphicsPolygonItem : public GraphicsItem
{
public:
    explicit GraphicsPolygonItem(QGraphicsItem *parent = nullptr);

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    QString displayName() const override;
    int itemType() const override;
    void control(int handle, const QPointF &pos) override;
    void stretch(int handle, double sx, double sy, const QPointF &origin) override;
    void updateCoordinate() override;
    QGraphicsItem *duplicate() const override;

    // Adds a vertex while the shape is being drawn and returns their number.
    virtual int addPoint(const QPointF &scenePos);

    // Ends the drawing. A last vertex on the one before it, or one unit to its right, is dropped.
    virtual void endPoint(const QPointF &pos);

    // The vertices in scene coordinates, in the order they were added; the first is not repeated.
    QPolygonF getPolygonPoint() const;

    // Adds stored vertices, given in the shape's own coordinates.
    bool parsePoints(QVector<QPointF> points);

protected:
    void updatehandles(const QRectF &r) override;

    // The path that is drawn. What a click hits follows from it.
    virtual QPainterPath outline() const;

    SizeHandleRect *appendVertex(const QPointF &point, bool controlPoint);

    // Makes the fresh shape a copy of this one and returns it.
    QGraphicsItem *copyInto(GraphicsPolygonItem *copy) const;

    // Brings the box and the handles in line with the points.
    void followPoints();

    QPolygonF m_points;
    QPolygonF m_initialPoints;

private:
    // A stroke is expensive and needed many times per repaint, so it is cached until the points or the pen change.
    struct HitShape
    {
        QPolygonF points;
        QPen pen;
        QPainterPath path;
        QRectF bounds;
    };
    const HitShape &hitShape() const;

    mutable HitShape m_hitShape;
};

} // namespace Fennick
