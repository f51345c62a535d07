#pragma once

#include <Fennick/SizeHandleRect.h>

#include <QBrush>
#include <QGraphicsItemGroup>
#include <QGraphicsTextItem>
#include <QList>
#include <QPen>

namespace Fennick {

// What all shapes of the drawing canvas have in common, whichever Qt item they extend: a look, handles, and the
// operations by which tools and undo commands change them.
//
// Points, rectangles and handle positions are in the shape's own coordinates. Only `control` and
// `collidesWithHandle` take positions of the scene.
template <typename ItemType, typename = void>
class FENNICK_API AbstractShapeType : public ItemType
{
public:
    explicit AbstractShapeType(QGraphicsItem *parent = nullptr);

    virtual QString displayName() const;

    // Drags one of the shape's own points, a handle numbered 9 or more.
    virtual void control(int handle, const QPointF &pos);

    // Scales the shape about `origin`. The factors count from the shape as it was at its last `updateCoordinate`,
    // so a drag may call this on every move; a negative factor mirrors.
    virtual void stretch(int handle, double sx, double sy, const QPointF &origin);

    virtual QRectF rect() const;

    // 1 line, 2 rectangle or ellipse, 3 group, 6 Bezier curve, 7 polygon, 10 text
    virtual int itemType() const = 0;

    // Ends a change: the shape as it is now is where the next `stretch` starts from.
    virtual void updateCoordinate();

    virtual void move(const QPointF &delta);

    // A copy that belongs to no scene and to the caller; null where a shape cannot be copied.
    virtual QGraphicsItem *duplicate() const;

    virtual int handleCount() const;
    virtual QPointF handlePos(int handle) const;

    // Where the handle across from a box handle is: the point that stays put while that one is dragged.
    QPointF opposite(int handle) const;

    // The box handle that the dragged one becomes when a stretch by `scale` mirrors the shape; 0 when none does.
    int swapHandle(int handle, const QPointF &scale) const;

    // The number of the handle at that place of the scene, hidden ones included; 0 when there is none.
    int collidesWithHandle(const QPointF &scenePos) const;

    QPen pen() const { return m_pen; }
    QBrush brush() const { return m_brush; }
    QColor penColor() const { return m_pen.color(); }
    QColor brushColor() const { return m_brush.color(); }
    void setPen(const QPen &pen);
    void setBrush(const QBrush &brush) { m_brush = brush; }
    void setBrushColor(const QColor &color) { m_brush.setColor(color); }

    double width() const { return m_width; }
    double height() const { return m_height; }
    void setWidth(double width);
    void setHeight(double height);

protected:
    // Places the box handles on `r`, which is the rectangle that a stretch scales and not the larger one that is
    // painted: only then does the point opposite to a dragged handle stay the same, so that the stretch can be undone.
    virtual void updatehandles(const QRectF &r);

    void setState(SelectionHandleState state);
    void addBoxHandles();

    // What a stretch does to the shape's points. The handle in the middle of an edge moves that edge only.
    static QTransform stretching(int handle, double sx, double sy, const QPointF &origin);

    // Gives a fresh copy the other shape's place and look, a little above it.
    void copyPlaceAndLook(const AbstractShapeType &other);

    QBrush m_brush = QColor(255, 0, 0, 100);
    QPen m_pen = QPen(Qt::red, 5, Qt::NoPen);
    QList<SizeHandleRect *> m_handles;
    QRectF m_localRect;
    double m_width = 0;
    double m_height = 0;
};

extern template class AbstractShapeType<QGraphicsItem>;
extern template class AbstractShapeType<QGraphicsItemGroup>;
extern template class AbstractShapeType<QGraphicsTextItem>;

// Hands the item to `use` as the kind of shape that it is. False when it is no shape.
template <typename Use>
bool withShape(QGraphicsItem *item, Use &&use)
{
    if (auto *shape = dynamic_cast<AbstractShapeType<QGraphicsItem> *>(item))
        use(*shape);
    else if (auto *group = dynamic_cast<AbstractShapeType<QGraphicsItemGroup> *>(item))
        use(*group);
    else if (auto *text = dynamic_cast<AbstractShapeType<QGraphicsTextItem> *>(item))
        use(*text);
    else
        return false;
    return true;
}

} // namespace Fennick
