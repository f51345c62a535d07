/*
 * Draws a rectangle, plain or with rounded corners, whose handles resize it and set its corner
 * radii. The extent is held twice: m_localRect is what is drawn now, m_initialRect is what a
 * stretch starts from. Each stretch scales m_initialRect anew, and updateCoordinate makes the
 * current extent the next starting point. The corner radii are kept as fractions of the sides, so
 * they grow and shrink with the shape. A change of extent or fraction has to be followed by
 * updatehandles, or the handles stay behind.
 */
#include <Fennick/GraphicsRectItem.h>

#include "ShapePainting.h"

#include <QGraphicsScene>
#include <QPainter>

#include <algorithm>
#include <cmath>

namespace Fennick {

namespace {

constexpr int crossArm = 6;

// The cross is clipped in a thin shape, because Qt repaints only within the bounding rectangle.
int armWithin(double side)
{
    // A side of 20 gives the full 6, a side of 10 gives 4, and a side below 4 gives 0 instead of a
    // negative arm.
    return qBound(0, int(side / 2) - 1, crossArm);
}

// How much of a side a corner takes up when its handle is dragged to `pointer`: half of it at most.
double cornerRatio(double corner, double middle, int pointer, double length)
{
    // The braces make std::minmax return values; with two plain arguments it would return
    // references to temporaries. Sorting is needed because the middle is the larger number for the
    // top edge and the smaller for the right one. With corner 100, middle 50 and length 100, a
    // pointer at 80 gives 0.2, and one at 30 is held at 50 and gives 0.5.
    const auto [low, high] = std::minmax({int(corner), int(middle)});
    const int end = qBound(low, pointer, high);
    return float(std::abs(corner - end)) / float(qMax(int(length), 1));
}

} // namespace

GraphicsRectItem::GraphicsRectItem(const QRect &rect, bool rounded, QGraphicsItem *parent)
    : GraphicsItem(parent), m_rounded(rounded), m_initialRect(rect)
{
    setLocalRect(rect);
    if (m_rounded) {
        // updatehandles finds these two at indices 8 and 9, so they must come after eight others
        // and in this order.
        m_handles.append(new SizeHandleRect(this, 9, true));
        m_handles.append(new SizeHandleRect(this, 10, true));
    }
    GraphicsRectItem::updatehandles(m_localRect);
}

QRectF GraphicsRectItem::boundingRect() const
{
    return withOutline(m_localRect);
}

QPainterPath GraphicsRectItem::shape() const
{
    QPainterPath path;
    if (m_rounded)
        path.addRoundedRect(rect(), cornerRadii().width(), cornerRadii().height());
    else
        path.addRect(rect());
    return path;
}

void GraphicsRectItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    m_pen.setColor(outlineRed(getOperationItemType()));
    painter->setPen(m_pen);
    painter->setBrush(m_brush);
    if (m_rounded)
        painter->drawRoundedRect(rect(), cornerRadii().width(), cornerRadii().height());
    else
        painter->drawRect(rect());

    painter->setPen(Qt::blue);
    const int x = int(m_stretchOrigin.x());
    const int y = int(m_stretchOrigin.y());
    const int armX = armWithin(m_width);
    const int armY = armWithin(m_height);
    painter->drawLine(x - armX, y, x + armX, y);
    painter->drawLine(x, y - armY, x, y + armY);
    paintSelectionFrame(*this, painter, option);
}

QString GraphicsRectItem::displayName() const
{
    return GraphicsItem::tr("rectangle");
}

int GraphicsRectItem::itemType() const
{
    return 2;
}

QRectF GraphicsRectItem::rect() const
{
    return m_localRect;
}

void GraphicsRectItem::control(int handle, const QPointF &pos)
{
    const QPointF pointer = mapFromParent(pos);
    const QRectF r = rect();
    prepareGeometryChange();
    if (handle == 9)
        m_cornerRatioY = cornerRatio(r.top(), r.center().y(), wholePart(pointer.y()), r.height());
    else if (handle == 10)
        m_cornerRatioX = cornerRatio(r.right(), r.center().x(), wholePart(pointer.x()), r.width());
    updatehandles(m_localRect);
}

void GraphicsRectItem::stretch(int handle, double sx, double sy, const QPointF &origin)
{
    prepareGeometryChange();
    moveCross(origin);
    // Factors count from the start of the drag: with an initial width of 100, 1.5 and then 1.2
    // give 150 and then 120, not 180.
    setLocalRect(stretching(handle, sx, sy, origin).mapRect(m_initialRect));
    updatehandles(m_localRect);
}

// Puts the shape's own origin at its centre, so that it turns about that, and leaves it where it is in the scene.
void GraphicsRectItem::updateCoordinate()
{
    moveCross(m_localRect.center());
    if (!parentItem()) {
        const QPointF centre = mapToScene(m_localRect.center());
        prepareGeometryChange();
        m_localRect = QRectF(-m_width / 2, -m_height / 2, m_width, m_height);
        setTransformOriginPoint(m_localRect.center());
        // The new origin changes the mapping, so the shift is measured only now. An unrotated
        // rectangle (1, 1, 40, 20) at position (100, 100) has its centre at (121, 111); the new
        // centre maps to (100, 100), so the position becomes (121, 111).
        setPos(pos() + centre - mapToScene(m_localRect.center()));
        m_stretchOrigin = m_localRect.center();
        updatehandles(m_localRect);
    }
    m_initialRect = m_localRect;
}

void GraphicsRectItem::move(const QPointF &delta)
{
    moveBy(delta.x(), delta.y());
}

QGraphicsItem *GraphicsRectItem::duplicate() const
{
    // toRect() rounds, so copyExtent puts the exact extent back, and updateCoordinate then renews
    // m_initialRect, which copyExtent leaves alone. The copy has no parent and is in no scene yet.
    auto *copy = new GraphicsRectItem(rect().toRect(), m_rounded, nullptr);
    copy->copyExtent(*this);
    copy->copyPlaceAndLook(*this);
    copy->updateCoordinate();
    return copy;
}

void GraphicsRectItem::updatehandles(const QRectF &r)
{
    GraphicsItem::updatehandles(r);
    if (m_rounded) {
        m_handles[8]->move(r.right(), r.top() + r.height() * m_cornerRatioY);
        m_handles[9]->move(r.right() - r.width() * m_cornerRatioX, r.top());
    }
}

int GraphicsRectItem::wholePart(double dragged)
{
    // Mapping may turn 20 into 19.9999999, which int() alone would cut to 19. The nudge goes away
    // from zero, so negative values work too.
    return int(dragged + std::copysign(1e-3, dragged));
}

QRectF GraphicsRectItem::withOutline(const QRectF &r) const
{
    const double margin = m_pen.style() == Qt::NoPen ? 0 : m_pen.widthF() / 2;
    return r.adjusted(-margin, -margin, margin, margin);
}

void GraphicsRectItem::copyExtent(const GraphicsRectItem &other)
{
    m_localRect = other.m_localRect;
    m_width = other.m_width;
    m_height = other.m_height;
    m_cornerRatioY = other.m_cornerRatioY;
    m_cornerRatioX = other.m_cornerRatioX;
}

// During a stretch the cross sticks out of the shape, so its place is repainted apart.
void GraphicsRectItem::moveCross(const QPointF &place)
{
    if (place == m_stretchOrigin)
        return;
    constexpr int reach = crossArm + 1;
    for (const QPointF &middle : {m_stretchOrigin, place}) {
        // Both the old and the new place are repainted, one unit beyond the arms.
        if (scene())
            scene()->update(mapRectToScene(QRectF(middle, middle).adjusted(-reach, -reach, reach, reach)));
    }
    m_stretchOrigin = place;
}

QSizeF GraphicsRectItem::cornerRadii() const
{
    // A ratio of 0 keeps the corner square; otherwise a side of 100 with ratio 0.2 gives 20.5.
    const auto radius = [](double length, double ratio) { return ratio > 0 ? length * ratio + 0.5 : 0; };
    return {radius(m_width, m_cornerRatioX), radius(m_height, m_cornerRatioY)};
}

} // namespace Fennick
