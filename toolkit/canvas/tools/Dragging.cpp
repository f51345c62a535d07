/*
 * Helpers that turn a drag, held in DrawTool::c_down and c_last, into a handle number or a stretch
 * of the selected shape.
 */
#include "tools/Dragging.h"

#include <Fennick/AbstractShapeType.h>
#include <Fennick/DrawTool.h>

#include <QGraphicsScene>

#include <cmath>

namespace Fennick {

namespace {

constexpr double tiny = 1e-6;

// With the anchor at 0, a drag from 50 to 75 gives 1.5. A start on the anchor gives 1, which
// avoids a division by zero.
double growth(double anchor, double from, double to)
{
    return std::abs(from - anchor) < tiny ? 1 : (to - anchor) / (from - anchor);
}

} // namespace

QGraphicsItem *onlySelected(const QGraphicsScene &scene)
{
    const QList<QGraphicsItem *> selected = scene.selectedItems();
    return selected.size() == 1 ? selected.first() : nullptr;
}

int handleAt(QGraphicsItem *shape, const QPointF &scenePos)
{
    int handle = HandleNone;
    withShape(shape, [&](const auto &known) { handle = known.collidesWithHandle(scenePos); });
    return handle;
}

std::optional<QPointF> stretchToPointer(QGraphicsItem *shape, int handle, const QPointF &anchor)
{
    // In the shape's own coordinates the factors follow its sides even when it is rotated.
    const QPointF from = shape->mapFromScene(DrawTool::c_down);
    const QPointF to = shape->mapFromScene(DrawTool::c_last);
    QPointF scale(growth(anchor.x(), from.x(), to.x()), growth(anchor.y(), from.y(), to.y()));
    if (handle == HandleTop || handle == HandleBottom)
        scale.setX(1);
    if (handle == HandleLeft || handle == HandleRight)
        scale.setY(1);
    // The shape keeps its last extent, and the empty result tells the caller that nothing was
    // stretched.
    if (std::abs(scale.x()) < tiny || std::abs(scale.y()) < tiny)
        return {};
    withShape(shape, [&](auto &known) { known.stretch(handle, scale.x(), scale.y(), anchor); });
    return scale;
}

} // namespace Fennick
