#include <Fennick/GraphicsItemGroup.h>

#include "Grouping.h"
#include "ShapePainting.h"

namespace Fennick {

GraphicsItemGroup::GraphicsItemGroup(QGraphicsItem *parent) : AbstractShapeType(parent)
{
    addBoxHandles();
    setFlags(ItemIsMovable | ItemIsSelectable | ItemSendsGeometryChanges);
    setAcceptHoverEvents(true);
}

QRectF GraphicsItemGroup::boundingRect() const
{
    return m_currentRect;
}

void GraphicsItemGroup::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    paintSelectionFrame(*this, painter, option);
}

QString GraphicsItemGroup::displayName() const
{
    return tr("group");
}

int GraphicsItemGroup::itemType() const
{
    return 3;
}

void GraphicsItemGroup::control(int handle, const QPointF &)
{
    if (handle >= HandleLeft)
        updatehandles(boundingRect());
}

void GraphicsItemGroup::stretch(int handle, double sx, double sy, const QPointF &origin)
{
    for (QGraphicsItem *member : membersOf(*this)) {
        withShape(member, [&](auto &shape) { shape.stretch(handle, sx, sy, shape.mapFromParent(origin)); });
    }
    prepareGeometryChange();
    m_currentRect = stretching(handle, sx, sy, origin).mapRect(m_initialRect);
    m_width = m_currentRect.width();
    m_height = m_currentRect.height();
    updatehandles(boundingRect());
}

// Lets the group turn about its centre from now on, and leaves it where it is.
void GraphicsItemGroup::updateCoordinate()
{
    prepareGeometryChange();
    if (m_currentRect.isNull())
        m_currentRect = QGraphicsItemGroup::boundingRect();
    m_initialRect = m_currentRect;
    m_width = m_currentRect.width();
    m_height = m_currentRect.height();

    const QPointF centre = m_currentRect.center();
    const QPointF placed = mapToParent(centre);
    const QPointF offset = mapToScene(transformOriginPoint()) - mapToScene(centre);
    setTransform(QTransform(transform()).translate(offset.x(), offset.y()));
    setTransformOriginPoint(centre);
    setPos(pos() + placed - mapToParent(centre));

    for (QGraphicsItem *member : membersOf(*this))
        withShape(member, [](auto &shape) { shape.updateCoordinate(); });
    updatehandles(boundingRect());
}

QGraphicsItem *GraphicsItemGroup::duplicate() const
{
    GraphicsItemGroup *copy = createGroup(duplicateItems());
    copy->copyPlaceAndLook(*this);
    copy->updateCoordinate();
    copy->m_width = m_width;
    copy->m_height = m_height;
    return copy;
}

QVariant GraphicsItemGroup::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemSelectedHasChanged) {
        if (qgraphicsitem_cast<QGraphicsItemGroup *>(parentItem())) {
            setSelected(false);
            return false;
        }
        setState(value.toBool() ? HandleVisibleActive : HandleHidden);
        if (value.toBool())
            updateCoordinate();
    }
    return QGraphicsItem::itemChange(change, value);
}

GraphicsItemGroup *GraphicsItemGroup::createGroup(const QList<QGraphicsItem *> &items) const
{
    auto *group = new GraphicsItemGroup(commonParent(items));
    addMembers(group, items);
    return group;
}

QList<QGraphicsItem *> GraphicsItemGroup::duplicateItems() const
{
    QList<QGraphicsItem *> copies;
    for (QGraphicsItem *member : membersOf(*this)) {
        withShape(member, [&](const auto &shape) {
            if (QGraphicsItem *copy = shape.duplicate())
                copies.append(copy);
        });
    }
    return copies;
}

} // namespace Fennick
