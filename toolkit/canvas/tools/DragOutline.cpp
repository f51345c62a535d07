#include "tools/DragOutline.h"

#include <QGraphicsScene>
#include <QPen>

namespace Fennick {

DragOutline::DragOutline(const QGraphicsItem &shape) : QGraphicsPathItem(shape.shape().simplified())
{
    // The colour of selection frames, visible on day and night images.
    setPen(QPen(QColor("lightskyblue"), 2, Qt::DashLine));
    setPos(shape.pos());
    setTransformOriginPoint(shape.transformOriginPoint());
    setTransform(shape.transform());
    setRotation(shape.rotation());
    setScale(shape.scale());
    setZValue(shape.zValue());
    shape.scene()->addItem(this);
}

} // namespace Fennick
