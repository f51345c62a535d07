#pragma once

#include <QGraphicsPathItem>
#include <QObject>

namespace Fennick {

// The dashed outline that shows where a shape will go while it is dragged. The scene may delete it, so its tool holds
// it by QPointer.
class DragOutline : public QObject, public QGraphicsPathItem
{
public:
    explicit DragOutline(const QGraphicsItem &shape);
};

} // namespace Fennick
