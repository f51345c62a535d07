#pragma once

#include <QList>

class QGraphicsItem;
class QGraphicsItemGroup;

namespace Fennick {

// The item below which a group of these items belongs; null when they have none in common.
QGraphicsItem *commonParent(const QList<QGraphicsItem *> &items);

// Deselects the items and takes them into the group, but for those that are in a group already.
void addMembers(QGraphicsItemGroup *group, const QList<QGraphicsItem *> &items);

// The items in the group, without its own size handles.
QList<QGraphicsItem *> membersOf(const QGraphicsItem &group);

// Takes all members out of the group, selected and where they are.
void releaseMembers(QGraphicsItemGroup *group);

// Takes the item out of its group, if it is in one. An empty group would be an invisible obstacle, so it is deleted.
void leaveGroup(QGraphicsItem *item);

} // namespace Fennick
