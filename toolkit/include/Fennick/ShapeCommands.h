#pragma once

#include <Fennick/Export.h>
#include <Fennick/ShapePointer.h>

#include <QGraphicsItemGroup>
#include <QGraphicsScene>
#include <QList>
#include <QPointF>
#include <QUndoCommand>

namespace Fennick {

// The shapes that one undoable step takes out of their scene or puts back into it.
//
// Who owns a shape at each moment:
// - In a scene, the scene does, from the press that begins to draw it on.
// - Out of every scene, the undoable step does that took it out, until that step puts it back or leaves the stack.
// - Nobody else does. Steps and tools that only change a shape hold it by ShapePointer, for a page may delete any
//   shape, or clear the scene, at any time.
class FENNICK_API HeldShapes
{
public:
    explicit HeldShapes(const QList<QGraphicsItem *> &shapes);
    ~HeldShapes();
    HeldShapes(const HeldShapes &) = delete;
    HeldShapes &operator=(const HeldShapes &) = delete;

    // Without those that have been deleted.
    QList<QGraphicsItem *> alive() const;

    // With them.
    int count() const { return m_shapes.size(); }

    // Whether shapes that are in no scene are deleted with this object. An undone command must not delete them: the
    // command that replaces it on the stack may just have taken the same shapes out again.
    void setOwner(bool isOwner) { m_isOwner = isOwner; }

private:
    QList<ShapePointer> m_shapes;
    bool m_isOwner = true;
};

class FENNICK_API AddShapeCommand : public QUndoCommand
{
public:
    AddShapeCommand(QGraphicsItem *item, QGraphicsScene *scene, QUndoCommand *parent = nullptr);

    void undo() override;
    void redo() override;

private:
    QString place() const;

    HeldShapes m_item;
    QGraphicsScene *m_scene;
    QPointF m_initialPosition;
};

// Takes the selected shapes out of the scene.
class FENNICK_API RemoveShapeCommand : public QUndoCommand
{
public:
    explicit RemoveShapeCommand(QGraphicsScene *scene, QUndoCommand *parent = nullptr);

    void undo() override;
    void redo() override;

private:
    // A shape and the one that lay right above it.
    struct Layer
    {
        ShapePointer shape, above;
    };

    HeldShapes m_items;
    QGraphicsScene *m_scene;
    QList<Layer> m_layers; // topmost first
};

// The commands below down to ControlShapeCommand are made when the mouse has already changed the shape. The redo that
// QUndoStack::push calls then changes nothing.

class FENNICK_API MoveShapeCommand : public QUndoCommand
{
public:
    MoveShapeCommand(QGraphicsItem *item, const QPointF &delta, QUndoCommand *parent = nullptr);

    // Moves all shapes that are selected now.
    MoveShapeCommand(QGraphicsScene *scene, const QPointF &delta, QUndoCommand *parent = nullptr);

    void undo() override;
    void redo() override;

private:
    // A group may be taken apart later, which cannot be undone. From then on its members move.
    struct Moved
    {
        ShapePointer shape;
        QList<ShapePointer> members;
    };

    void record(QGraphicsItem *item);
    void moveBy(const QPointF &delta);

    QList<Moved> m_items;
    QPointF m_delta;
    bool m_firstRedoPending = true;
};

// A drag of one of the box handles. Its scale counts from the start of the drag, so the reports that come while the
// mouse moves replace each other.
class FENNICK_API ResizeShapeCommand : public QUndoCommand
{
public:
    ResizeShapeCommand(QGraphicsItem *item, int handle, const QPointF &scale, QUndoCommand *parent = nullptr);

    int id() const override { return 1234; }
    bool mergeWith(const QUndoCommand *other) override;
    void undo() override;
    void redo() override;

private:
    // Stretches the shape about the point across from the handle.
    void stretch(int handle, const QPointF &scale);

    ShapePointer m_item;
    int m_handle;
    int m_swappedHandle = 0; // what the handle has become when the drag has mirrored the shape, else 0
    QPointF m_scale;
    int m_gesture;
    bool m_firstRedoPending = true;
};

// A drag of one of the shape's own points, with handle 9 or higher.
class FENNICK_API ControlShapeCommand : public QUndoCommand
{
public:
    ControlShapeCommand(QGraphicsItem *item, int handle, const QPointF &newPos, const QPointF &lastPos,
                        QUndoCommand *parent = nullptr);

    int id() const override { return 1235; }
    bool mergeWith(const QUndoCommand *other) override;
    void undo() override;
    void redo() override;

private:
    void control(const QPointF &pos);

    ShapePointer m_item;
    int m_handle;
    QPointF m_lastPos;
    QPointF m_newPos;
    int m_gesture;
    bool m_firstRedoPending = true;
};

class FENNICK_API RotateShapeCommand : public QUndoCommand
{
public:
    // The new angle is the one that the shape has now.
    RotateShapeCommand(QGraphicsItem *item, double oldAngle, QUndoCommand *parent = nullptr);

    void undo() override;
    void redo() override;

private:
    ShapePointer m_item;
    double m_oldAngle;
    double m_newAngle;
};

// What grouping and ungrouping have in common.
class FENNICK_API RegroupCommand : public QUndoCommand
{
protected:
    RegroupCommand(QGraphicsItemGroup *group, QGraphicsScene *scene, QUndoCommand *parent);

    void join();
    void separate();
    int count() const { return m_members.count(); }

private:
    HeldShapes m_group;
    HeldShapes m_members;
    QGraphicsScene *m_scene;
};

// Records a group that has just been made.
class FENNICK_API GroupShapeCommand : public RegroupCommand
{
public:
    GroupShapeCommand(QGraphicsItemGroup *group, QGraphicsScene *scene, QUndoCommand *parent = nullptr);

    void undo() override;
    void redo() override;
};

class FENNICK_API UnGroupShapeCommand : public RegroupCommand
{
public:
    UnGroupShapeCommand(QGraphicsItemGroup *group, QGraphicsScene *scene, QUndoCommand *parent = nullptr);

    void undo() override;
    void redo() override;
};

} // namespace Fennick
