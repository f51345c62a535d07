#pragma once

#include <QPointF>

#include <optional>

class QGraphicsItem;
class QGraphicsScene;

namespace Fennick {

// The selected shape, when there is exactly one.
QGraphicsItem *onlySelected(const QGraphicsScene &scene);

// The number of the shape's handle at that place of the scene; 0 when there is none, or no shape.
int handleAt(QGraphicsItem *shape, const QPointF &scenePos);

// Stretches the shape so that its handle follows the pointer from where the button was pressed, while `anchor`, a point
// of the shape's own, stays put. Returns the scale. A shape never becomes flat: it could not be stretched back.
std::optional<QPointF> stretchToPointer(QGraphicsItem *shape, int handle, const QPointF &anchor);

} // namespace Fennick
