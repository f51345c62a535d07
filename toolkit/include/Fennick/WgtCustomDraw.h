#pragma once

#include <Fennick/DrawScene.h>
#include <Fennick/DrawTool.h>

#include <QJsonObject>
#include <QWidget>

#include <memory>

class QUndoCommand;
class QUndoStack;

namespace Ui {
class WgtCustomDraw;
}

namespace Fennick {

class DrawView;

// The editor in which operators draw detection zones, lines and labels over an image of the camera. Each edit can be
// undone with Ctrl+Z.
//
// Pages hand stored zones over as a zone document: getBaseJsonObject with one object for each shape in an array called
// "value". Its coordinates are the device's, and are stretched over the image. To save, pages call
// DrawTool::finishUnfinished() and then ask the scene for its shapes. They also call it before another kind of zone is
// drawn.
class FENNICK_API WgtCustomDraw : public QWidget
{
    Q_OBJECT

public:
    explicit WgtCustomDraw(QWidget *parent = nullptr);
    ~WgtCustomDraw() override;

    DrawScene *getScene() const { return m_scene; }
    DrawView *getView() const { return m_view; }

    // The scene takes the image's size; an empty image leaves it as it is.
    void updatePixmap(const QPixmap &picture);
    void setSceneRect(QRectF rect);

    // For all editors of the process.
    void setDrawShape(DrawShape shape);

    // Replaces all shapes by those of a zone document. This cannot be undone.
    void updateDetectInfo(const QString &text);

    // The parts of a zone document. `value` is the shape's operation item type.
    QJsonObject getBaseJsonObject(qint64 minX, qint64 minY, qint64 maxX, qint64 maxY) const;
    QJsonObject getPolygonJsonObject(const QPolygonF &points, int value) const;
    QJsonObject getBezierLineJsonObject(const QPolygonF &points, int value) const;
    QJsonObject getWordJsonObject(const QPointF &pos, const QString &text, int value, signed char fontSize) const;

    // These take two points: the ends of a line, or the place and the size of a box. Otherwise the object is empty.
    QJsonObject getLineJsonObject(const QPolygonF &points, int value) const;
    QJsonObject getRectangleJsonObject(const QPolygonF &points, int value) const;
    QJsonObject getEllipseJsonObject(const QPolygonF &points, int value) const;

    // Whether there is an edit that Ctrl+Z would undo.
    bool canUndo() const;

    void removeItem(QGraphicsItem *item);
    void removeItem(QList<QGraphicsItem *> items);

public slots:
    // Removes the selected shapes.
    void deleteItem();

    void itemAdded(QGraphicsItem *item);
    void itemMoved(QGraphicsItem *item, const QPointF &delta);
    void itemRotate(QGraphicsItem *item, double oldAngle);
    void itemResize(QGraphicsItem *item, int handle, const QPointF &scale);
    void itemControl(QGraphicsItem *item, int handle, const QPointF &newPos, const QPointF &lastPos);

    // These leave nothing to undo.
    void itemRemoved(QGraphicsItem *) {}
    void itemsRemoved(QList<QGraphicsItem *>) {}
    void itemSelected() {}

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void record(QUndoCommand *command);
    void removeSelection();

    const std::unique_ptr<Ui::WgtCustomDraw> m_ui;
    DrawScene *m_scene;
    QUndoStack *m_undoStack;
    DrawView *m_view;
};

} // namespace Fennick
