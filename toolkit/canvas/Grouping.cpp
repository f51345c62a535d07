/*
 * Finds the parent for a new group, fills and empties groups, and drops a group once its last
 * member has left. The functions keep no state of their own and work on the parent links of the
 * items. Filling and releasing also settle the selection.
 */
#include "Grouping.h"

#include <Fennick/AbstractShapeType.h>

#include <QGraphicsScene>

namespace Fennick {

namespace {

QList<QGraphicsItem *> ancestorsOf(const QGraphicsItem *item)
{
    QList<QGraphicsItem *> ancestors;
    for (QGraphicsItem *parent = item->parentItem(); parent; parent = parent->parentItem())
        ancestors.append(parent);
    return ancestors;
}

} // namespace

QGraphicsItem *commonParent(const QList<QGraphicsItem *> &items)
{
    if (items.size() < 2)
        return nullptr;
    const QList<QGraphicsItem *> ancestors = ancestorsOf(items.first());
    QGraphicsItem *common = nullptr;
    for (QGraphicsItem *item : items.mid(1)) {
        common = item;
        while (common && !ancestors.contains(common))
            common = common->parentItem();
        if (!common)
            return nullptr;
    }
    return common;
}

void addMembers(QGraphicsItemGroup *group, const QList<QGraphicsItem *> &items)
{
    for (QGraphicsItem *item : items) {
        item->setSelected(false);
        // Deselect first: once the item is in a selected group, the scene would not notice.
        if (item->scene())
            item->scene()->selectedItems();
        // An item that contains the group must not join it, as that would close a loop of parents.
        if (!qgraphicsitem_cast<QGraphicsItemGroup *>(item->parentItem()) && !item->isAncestorOf(group))
            group->addToGroup(item);
    }
}

QList<QGraphicsItem *> membersOf(const QGraphicsItem &group)
{
    QList<QGraphicsItem *> members;
    for (QGraphicsItem *child : group.childItems()) {
        // The plain rectangle type marks a size handle, so a shape reporting that type would not
        // be seen as a member.
        if (child->type() != QGraphicsRectItem::Type)
            members.append(child);
    }
    return members;
}

void releaseMembers(QGraphicsItemGroup *group)
{
    group->setSelected(false);
    // The list is a copy, so taking members out does not disturb the loop.
    for (QGraphicsItem *member : membersOf(*group)) {
        group->removeFromGroup(member);
        member->setSelected(true);
        withShape(member, [](auto &shape) { shape.updateCoordinate(); });
    }
}

void leaveGroup(QGraphicsItem *item)
{
    QGraphicsItemGroup *group = item->group();
    if (!group)
        return;
    group->removeFromGroup(item);
    if (membersOf(*group).isEmpty())
        delete group;
}

} // namespace Fennick
