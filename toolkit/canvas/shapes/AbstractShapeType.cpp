#include <Fennick/AbstractShapeType.h>

#include <QGraphicsScene>
#include <QGraphicsView>

#include <algorithm>

namespace Fennick {

namespace {

QPointF placeOnBox(int handle, const QRectF &box)
{
    switch (handle) {
    case HandleTopLeft:
        return box.topLeft();
    case HandleTop:
        return {box.center().x(), box.top()};
    case HandleTopRight:
        return box.topRight();
    case HandleRight:
        return {box.right(), box.center().y()};
    case HandleBottomRight:
        return box.bottomRight();
    case HandleBottom:
        return {box.center().x(), box.bottom()};
    case HandleBottomLeft:
        return box.bottomLeft();
    default:
        return {box.left(), box.center().y()};
    }
}

bool isBoxHandle(int handle)
{
    return handle >= HandleTopLeft && handle <= HandleLeft;
}

// Box handles are numbered clockwise, so their mirror images follow from the number.
int diagonalOf(int boxHandle)
{
    return (boxHandle + 3) % 8 + 1;
}

int upsideDownOf(int boxHandle)
{
    return 8 - boxHandle;
}

int leftToRightOf(int boxHandle)
{
    return (11 - boxHandle) % 8 + 1;
}

// A handle keeps its size on the screen, so how much of the scene it covers depends on the view's zoom.
bool covers(const SizeHandleRect &handle, const QPointF &scenePos)
{
    const QList<QGraphicsView *> views = handle.scene() ? handle.scene()->views() : QList<QGraphicsView *>();
    const QTransform zoom = views.isEmpty() ? QTransform() : views.first()->viewportTransform();
    return handle.contains(zoom.map(scenePos) - zoom.map(handle.scenePos()));
}

} // namespace

template <typename ItemType, typename Unused>
AbstractShapeType<ItemType, Unused>::AbstractShapeType(QGraphicsItem *parent) : ItemType(parent)
{
}

template <typename ItemType, typename Unused>
QString AbstractShapeType<ItemType, Unused>::displayName() const
{
    return QStringLiteral("AbstractType");
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::control(int, const QPointF &)
{
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::stretch(int, double, double, const QPointF &)
{
}

template <typename ItemType, typename Unused>
QRectF AbstractShapeType<ItemType, Unused>::rect() const
{
    return m_localRect;
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::updateCoordinate()
{
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::move(const QPointF &)
{
}

template <typename ItemType, typename Unused>
QGraphicsItem *AbstractShapeType<ItemType, Unused>::duplicate() const
{
    return nullptr;
}

template <typename ItemType, typename Unused>
int AbstractShapeType<ItemType, Unused>::handleCount() const
{
    return m_handles.size();
}

template <typename ItemType, typename Unused>
QPointF AbstractShapeType<ItemType, Unused>::handlePos(int handle) const
{
    const auto found = std::find_if(m_handles.rbegin(), m_handles.rend(),
                                    [handle](const SizeHandleRect *candidate) { return candidate->dir() == handle; });
    return found == m_handles.rend() ? QPointF() : (*found)->pos();
}

template <typename ItemType, typename Unused>
QPointF AbstractShapeType<ItemType, Unused>::opposite(int handle) const
{
    return isBoxHandle(handle) ? handlePos(diagonalOf(handle)) : QPointF();
}

template <typename ItemType, typename Unused>
int AbstractShapeType<ItemType, Unused>::swapHandle(int handle, const QPointF &scale) const
{
    const bool mirrorsX = scale.x() < 0;
    const bool mirrorsY = scale.y() < 0;
    if (!isBoxHandle(handle) || (!mirrorsX && !mirrorsY))
        return HandleNone;
    if (handle == HandleTop || handle == HandleBottom)
        return mirrorsY ? upsideDownOf(handle) : HandleNone;
    if (handle == HandleRight || handle == HandleLeft)
        return mirrorsX ? leftToRightOf(handle) : HandleNone;
    if (mirrorsX && mirrorsY)
        return diagonalOf(handle);
    return scale.x() > 0 ? upsideDownOf(handle) : leftToRightOf(handle);
}

template <typename ItemType, typename Unused>
int AbstractShapeType<ItemType, Unused>::collidesWithHandle(const QPointF &scenePos) const
{
    const auto found = std::find_if(m_handles.rbegin(), m_handles.rend(),
                                    [&](const SizeHandleRect *handle) { return covers(*handle, scenePos); });
    return found == m_handles.rend() ? HandleNone : (*found)->dir();
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::setPen(const QPen &pen)
{
    if (pen == m_pen)
        return;
    this->prepareGeometryChange();
    m_pen = pen;
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::setWidth(double width)
{
    m_width = width;
    updateCoordinate();
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::setHeight(double height)
{
    m_height = height;
    updateCoordinate();
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::updatehandles(const QRectF &r)
{
    for (SizeHandleRect *handle : qAsConst(m_handles)) {
        if (isBoxHandle(handle->dir()))
            handle->setPos(placeOnBox(handle->dir(), r));
    }
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::setState(SelectionHandleState state)
{
    for (SizeHandleRect *handle : qAsConst(m_handles))
        handle->setState(state);
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::addBoxHandles()
{
    for (int number = HandleTopLeft; number <= HandleLeft; ++number)
        m_handles.append(new SizeHandleRect(this, number, false));
}

template <typename ItemType, typename Unused>
QTransform AbstractShapeType<ItemType, Unused>::stretching(int handle, double sx, double sy, const QPointF &origin)
{
    if (handle == HandleTop || handle == HandleBottom)
        sx = 1;
    if (handle == HandleRight || handle == HandleLeft)
        sy = 1;
    return QTransform::fromTranslate(origin.x(), origin.y()).scale(sx, sy).translate(-origin.x(), -origin.y());
}

template <typename ItemType, typename Unused>
void AbstractShapeType<ItemType, Unused>::copyPlaceAndLook(const AbstractShapeType &other)
{
    this->setPos(other.pos());
    setPen(other.m_pen);
    m_brush = other.m_brush;
    this->setTransform(other.transform());
    this->setTransformOriginPoint(other.transformOriginPoint());
    this->setRotation(other.rotation());
    this->setScale(other.scale());
    this->setZValue(other.zValue() + 0.1);
}

template class AbstractShapeType<QGraphicsItem>;
template class AbstractShapeType<QGraphicsItemGroup>;
template class AbstractShapeType<QGraphicsTextItem>;

} // namespace Fennick
