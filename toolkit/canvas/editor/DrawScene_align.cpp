/*
 * Lines up, spreads out or resizes the selected shapes. DrawScene::align() takes them from the top
 * down, starts a new gesture and then either distributes the whole list or moves or resizes item
 * by item, with the topmost shape as the model. A shape is changed first and the amount signalled
 * afterwards, so receivers learn of what has already happened.
 */
#include "tools/Gesture.h"

#include <Fennick/DrawScene.h>

#include <algorithm>

namespace Fennick {

namespace {

QPointF alignedCentre(AlignType type, const QRectF &item, const QRectF &reference)
{
    const QPointF exact = reference.center();
    const QPoint whole(int(exact.x()), int(exact.y()));
    // Half the difference in size, negative for an item larger than the reference. For a reference
    // from 0 to 100 and an item of height 40 it is 30, so AlignTops puts the centre at 50 - 30 =
    // 20 and the top edge at 0.
    const QSizeF overhang = (reference.size() - item.size()) / 2;
    switch (type) {
    case AlignTops:
        return {item.center().x(), whole.y() - overhang.height()};
    case AlignCenterY:
        return {item.center().x(), exact.y()};
    case AlignCenterX:
        return {exact.x(), item.center().y()};
    case AlignBottoms:
        return {item.center().x(), whole.y() + overhang.height()};
    case AlignLefts:
        return {whole.x() - overhang.width(), item.center().y()};
    case AlignRights:
        return {whole.x() + overhang.width(), item.center().y()};
    default:
        return exact;
    }
}

void moveBy(DrawScene &scene, QGraphicsItem *item, const QPointF &delta)
{
    item->moveBy(delta.x(), delta.y());
    emit scene.itemMoved(item, delta);
}

void distribute(DrawScene &scene, QList<QGraphicsItem *> items, Qt::Orientation direction)
{
    const auto start = [=](const QGraphicsItem *item) {
        return direction == Qt::Horizontal ? item->sceneBoundingRect().x() : item->sceneBoundingRect().y();
    };
    const auto size = [=](const QGraphicsItem *item) {
        return direction == Qt::Horizontal ? item->sceneBoundingRect().width() : item->sceneBoundingRect().height();
    };
    std::stable_sort(items.begin(), items.end(), [&](const QGraphicsItem *left, const QGraphicsItem *right) {
        return start(left) + size(left) / 2 < start(right) + size(right) / 2;
    });

    // Free space between the first and last item, negative if they overlap. Starts 0, 15, 90 with
    // sizes 10, 20, 10 leave 100 - 40 = 60, so two gaps of 30 and new starts 0, 40, 90.
    double gaps = start(items.last()) + size(items.last()) - start(items.first());
    for (const QGraphicsItem *item : qAsConst(items))
        gaps -= size(item);
    double next = start(items.first());
    for (QGraphicsItem *item : qAsConst(items)) {
        const double offset = next - start(item);
        moveBy(scene, item, direction == Qt::Horizontal ? QPointF(offset, 0) : QPointF(0, offset));
        next += size(item) + gaps / qMax(1, items.size() - 1);
    }
}

// Labels have no size of their own, and a shape may be flat: these are left unchanged.
double factor(double own, double wanted)
{
    return own > 0 && wanted > 0 ? wanted / own : 1;
}

void resizeTo(DrawScene &scene, QGraphicsItem *item, const QSizeF &wanted, int handle)
{
    // A line has no box handles, and so no point that stays put.
    if (dynamic_cast<GraphicsLineItem *>(item))
        return;
    withShape(item, [&](auto &shape) {
        const QPointF scale(handle == HandleBottom ? 1 : factor(shape.width(), wanted.width()),
                            handle == HandleRight ? 1 : factor(shape.height(), wanted.height()));
        // The model itself ends here, as does a shape that has the size already, without a signal.
        if (scale == QPointF(1, 1))
            return;
        shape.stretch(handle, scale.x(), scale.y(), shape.opposite(handle));
        shape.updateCoordinate();
        emit scene.itemResize(item, handle, scale);
    });
}

} // namespace

void DrawScene::align(AlignType type)
{
    const QList<QGraphicsItem *> items = selectionFromTop();
    if (items.isEmpty())
        return;
    // ResizeShapeCommand takes this number when it is built and merges only with an equal one,
    // which keeps this alignment apart from earlier gestures.
    ++g_gesture;
    if (type == DistributeHorizontally || type == DistributeVertically)
        return distribute(*this, items, type == DistributeHorizontally ? Qt::Horizontal : Qt::Vertical);

    const QRectF reference = items.first()->sceneBoundingRect();
    // Should the lambda not run, the size stays at -1 by -1 and factor() answers 1, so nothing is
    // resized.
    QSizeF size;
    withShape(items.first(), [&](const auto &shape) { size = {shape.width(), shape.height()}; });
    for (QGraphicsItem *item : items) {
        // Relies on the resize types being the highest values of the enum, from SameWidth up.
        if (type >= SameWidth) {
            const int handle = type == SameWidth ? HandleRight : type == SameHeight ? HandleBottom : HandleBottomRight;
            resizeTo(*this, item, size, handle);
            continue;
        }
        const QPointF centre = item->sceneBoundingRect().center();
        const QPointF delta = alignedCentre(type, item->sceneBoundingRect(), reference) - centre;
        if (!delta.isNull())
            moveBy(*this, item, delta);
    }
}

} // namespace Fennick
