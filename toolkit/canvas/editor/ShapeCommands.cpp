/*
 * Makes edits of shapes undoable by storing what it takes to repeat and reverse them.
 * QUndoStack::push() calls redo() at once, although moves, resizes and control moves have been
 * made by then, so these commands skip their change until a first undo() has cleared
 * m_firstRedoPending. Resizes and control moves of one gesture can merge into one step. HeldShapes
 * keeps shapes that are out of the scene, and the remove and group commands switch its owner flag
 * as shapes leave and return.
 */
#include <Fennick/ShapeCommands.h>

#include "Grouping.h"
#include "tools/Gesture.h"

#include <Fennick/AbstractShapeType.h>

namespace Fennick {

namespace {

QString scaleText(double factor)
{
    return QString("%1").arg(factor, 8, 'f', 2);
}

} // namespace

HeldShapes::HeldShapes(const QList<QGraphicsItem *> &shapes) : m_shapes(shapes.begin(), shapes.end()) {}

HeldShapes::~HeldShapes()
{
    // A group takes its members with it, so each is looked at anew.
    for (const ShapePointer &shape : qAsConst(m_shapes)) {
        // A scene deletes the shapes it holds, so a shape is deleted here only when it is in no
        // scene and this object owns it.
        if (m_isOwner && shape && !shape->scene())
            delete shape;
    }
}

QList<QGraphicsItem *> HeldShapes::alive() const
{
    QList<QGraphicsItem *> shapes(m_shapes.begin(), m_shapes.end());
    shapes.removeAll(nullptr);
    return shapes;
}

AddShapeCommand::AddShapeCommand(QGraphicsItem *item, QGraphicsScene *scene, QUndoCommand *parent)
    : QUndoCommand(parent), m_item({item}), m_scene(scene), m_initialPosition(item->pos())
{
}

void AddShapeCommand::undo()
{
    for (QGraphicsItem *item : m_item.alive()) {
        // The shape may have been grouped since it was added. Leaving the group first also deletes
        // a group that would stay behind empty.
        leaveGroup(item);
        if (item->scene())
            m_scene->removeItem(item);
    }
    setText(QObject::tr("Undo Add %1").arg(place()));
}

void AddShapeCommand::redo()
{
    for (QGraphicsItem *item : m_item.alive()) {
        if (!item->scene())
            m_scene->addItem(item);
        item->setPos(m_initialPosition);
    }
    setText(QObject::tr("Redo Add %1").arg(place()));
}

QString AddShapeCommand::place() const
{
    return QObject::tr("Item at (%1, %2)").arg(m_initialPosition.x()).arg(m_initialPosition.y());
}

RemoveShapeCommand::RemoveShapeCommand(QGraphicsScene *scene, QUndoCommand *parent)
    : QUndoCommand(parent), m_items(scene->selectedItems()), m_scene(scene)
{
    // Walks the top-level items from the top down, noting for each selected one its next neighbour
    // above. With A over B over C and B and C selected, B is stored with A, and C with B.
    QGraphicsItem *above = nullptr;
    for (QGraphicsItem *item : scene->items(Qt::DescendingOrder)) {
        if (item->parentItem())
            continue;
        if (item->isSelected())
            m_layers.append(Layer{item, above});
        above = item;
    }
}

void RemoveShapeCommand::undo()
{
    for (const Layer &layer : qAsConst(m_layers)) {
        if (!layer.shape)
            continue;
        m_scene->addItem(layer.shape);
        // Going from the top down, B is back before C is put under it. stackBefore() works between
        // siblings only, hence the checks; without such a neighbour the shape stays where
        // addItem() put it.
        if (layer.above && layer.above->scene() == m_scene && !layer.above->parentItem())
            layer.shape->stackBefore(layer.above);
    }
    m_items.setOwner(false);
    setText(QObject::tr("Undo Delete %1").arg(m_items.count()));
}

void RemoveShapeCommand::redo()
{
    for (const Layer &layer : qAsConst(m_layers)) {
        if (!layer.shape)
            continue;
        leaveGroup(layer.shape);
        m_scene->removeItem(layer.shape);
    }
    // removeItem() gives up the shapes without deleting them, so that now falls to the command.
    m_items.setOwner(true);
    setText(QObject::tr("Redo Delete %1").arg(m_items.count()));
}

MoveShapeCommand::MoveShapeCommand(QGraphicsItem *item, const QPointF &delta, QUndoCommand *parent)
    : QUndoCommand(parent), m_delta(delta)
{
    record(item);
}

MoveShapeCommand::MoveShapeCommand(QGraphicsScene *scene, const QPointF &delta, QUndoCommand *parent)
    : QUndoCommand(parent), m_delta(delta)
{
    for (QGraphicsItem *item : scene->selectedItems())
        record(item);
}

void MoveShapeCommand::undo()
{
    moveBy(-m_delta);
    m_firstRedoPending = false;
    setText(QObject::tr("Undo Move %1,%2").arg(-m_delta.x()).arg(-m_delta.y()));
}

void MoveShapeCommand::redo()
{
    if (!m_firstRedoPending)
        moveBy(m_delta);
    setText(QObject::tr("Redo Move %1,%2").arg(m_delta.x()).arg(m_delta.y()));
}

void MoveShapeCommand::record(QGraphicsItem *item)
{
    // The members are kept in case the group is gone later; moveBy() then moves them one by one.
    const QList<QGraphicsItem *> members = membersOf(*item);
    m_items.append(Moved{item, {members.begin(), members.end()}});
}

void MoveShapeCommand::moveBy(const QPointF &delta)
{
    for (const Moved &moved : qAsConst(m_items)) {
        // A living group carries its members along, so moving both would shift them twice.
        for (const ShapePointer &item : moved.shape ? QList<ShapePointer>{moved.shape} : moved.members) {
            if (item)
                item->moveBy(delta.x(), delta.y());
        }
    }
}

ResizeShapeCommand::ResizeShapeCommand(QGraphicsItem *item, int handle, const QPointF &scale, QUndoCommand *parent)
    : QUndoCommand(parent), m_item(item), m_handle(handle), m_scale(scale), m_gesture(g_gesture)
{
    // A value other than 0 is the handle that undo() pulls instead of m_handle.
    withShape(item, [&](const auto &shape) { m_swappedHandle = shape.swapHandle(handle, scale); });
}

bool ResizeShapeCommand::mergeWith(const QUndoCommand *other)
{
    const auto *later = dynamic_cast<const ResizeShapeCommand *>(other);
    if (!later || later->m_gesture != m_gesture || later->m_item != m_item || later->m_handle != m_handle)
        return false;
    m_swappedHandle = later->m_swappedHandle;
    // The scale is replaced, not multiplied, so the scales within a gesture have to count from the
    // shape as it was at its start.
    m_scale = later->m_scale;
    setText(QObject::tr(" mergeWith Resize %1,%2,%3,%4")
                .arg(scaleText(m_scale.x()), scaleText(m_scale.y()))
                .arg(m_handle)
                .arg(m_swappedHandle));
    return true;
}

void ResizeShapeCommand::undo()
{
    const int handle = m_swappedHandle ? m_swappedHandle : m_handle;
    // A scale of 2 is undone by 0.5. Neither part of the scale may be 0.
    const QPointF back(1 / m_scale.x(), 1 / m_scale.y());
    stretch(handle, back);
    m_firstRedoPending = false;
    setText(QObject::tr("Undo Resize %1,%2 ,handle:%3").arg(scaleText(back.x()), scaleText(back.y())).arg(handle));
}

void ResizeShapeCommand::redo()
{
    if (!m_firstRedoPending)
        stretch(m_handle, m_scale);
    setText(
        QObject::tr("Redo Resize %1,%2 ,handle:%3").arg(scaleText(m_scale.x()), scaleText(m_scale.y())).arg(m_handle));
}

void ResizeShapeCommand::stretch(int handle, const QPointF &scale)
{
    withShape(m_item, [&](auto &shape) {
        shape.stretch(handle, scale.x(), scale.y(), shape.opposite(handle));
        shape.updateCoordinate();
    });
}

ControlShapeCommand::ControlShapeCommand(QGraphicsItem *item, int handle, const QPointF &newPos, const QPointF &lastPos,
                                         QUndoCommand *parent)
    : QUndoCommand(parent), m_item(item), m_handle(handle), m_lastPos(lastPos), m_newPos(newPos), m_gesture(g_gesture)
{
}

bool ControlShapeCommand::mergeWith(const QUndoCommand *other)
{
    const auto *later = dynamic_cast<const ControlShapeCommand *>(other);
    if (!later || later->m_gesture != m_gesture || later->m_item != m_item || later->m_handle != m_handle)
        return false;
    // m_lastPos stays that of the first command, so undo() goes back to where the gesture began.
    m_newPos = later->m_newPos;
    setText(QObject::tr(" mergeWith Control %1,%2,%3").arg(m_newPos.x()).arg(m_newPos.y()).arg(m_handle));
    return true;
}

void ControlShapeCommand::undo()
{
    control(m_lastPos);
    m_firstRedoPending = false;
    setText(QObject::tr("Undo Control %1,%2").arg(m_lastPos.x()).arg(m_lastPos.y()));
}

void ControlShapeCommand::redo()
{
    if (!m_firstRedoPending)
        control(m_newPos);
    setText(QObject::tr("Redo Control %1,%2").arg(m_newPos.x()).arg(m_newPos.y()));
}

void ControlShapeCommand::control(const QPointF &pos)
{
    withShape(m_item, [&](auto &shape) {
        shape.control(m_handle, pos);
        shape.updateCoordinate();
    });
}

// Reads the new angle from the shape, so the shape has to be turned before the command is built.
// The redo() on push then sets the same angle again, which changes nothing.
RotateShapeCommand::RotateShapeCommand(QGraphicsItem *item, double oldAngle, QUndoCommand *parent)
    : QUndoCommand(parent), m_item(item), m_oldAngle(oldAngle), m_newAngle(item->rotation())
{
}

void RotateShapeCommand::undo()
{
    if (m_item)
        m_item->setRotation(m_oldAngle);
    setText(QObject::tr("Undo Rotate %1").arg(m_newAngle));
}

void RotateShapeCommand::redo()
{
    if (m_item)
        m_item->setRotation(m_newAngle);
    setText(QObject::tr("Redo Rotate %1").arg(m_newAngle));
}

RegroupCommand::RegroupCommand(QGraphicsItemGroup *group, QGraphicsScene *scene, QUndoCommand *parent)
    : QUndoCommand(parent), m_group({group}), m_members(membersOf(*group)), m_scene(scene)
{
    // Members remain in the scene when the group goes, so deleting them is not up to this list.
    m_members.setOwner(false);
}

void RegroupCommand::join()
{
    for (QGraphicsItem *item : m_group.alive()) {
        if (!item->scene())
            m_scene->addItem(item);
        addMembers(static_cast<QGraphicsItemGroup *>(item), m_members.alive());
        // The group is selected in place of its members, which addMembers() has deselected.
        item->setSelected(true);
    }
    m_group.setOwner(false);
}

void RegroupCommand::separate()
{
    for (QGraphicsItem *item : m_group.alive()) {
        // Members go first, since removing the group from the scene would take its children along.
        releaseMembers(static_cast<QGraphicsItemGroup *>(item));
        m_scene->removeItem(item);
    }
    // The emptied group is now in no scene and belongs to the command.
    m_group.setOwner(true);
}

GroupShapeCommand::GroupShapeCommand(QGraphicsItemGroup *group, QGraphicsScene *scene, QUndoCommand *parent)
    : RegroupCommand(group, scene, parent)
{
}

void GroupShapeCommand::undo()
{
    separate();
    setText(QObject::tr("Undo Group %1").arg(count()));
}

void GroupShapeCommand::redo()
{
    join();
    setText(QObject::tr("Redo Group %1").arg(count()));
}

UnGroupShapeCommand::UnGroupShapeCommand(QGraphicsItemGroup *group, QGraphicsScene *scene, QUndoCommand *parent)
    : RegroupCommand(group, scene, parent)
{
}

void UnGroupShapeCommand::undo()
{
    join();
    setText(QObject::tr("Undo UnGroup %1").arg(count()));
}

// The same two steps as for grouping, the other way round. The first redo() on push does the
// ungrouping, so the group must still be whole when the command is built.
void UnGroupShapeCommand::redo()
{
    separate();
    setText(QObject::tr("Redo UnGroup %1").arg(count()));
}

} // namespace Fennick
