#pragma once

#include <Fennick/GraphicsItemGroup.h>
#include <Fennick/GraphicsLineItem.h>
#include <Fennick/GraphicsTextItem.h>

#include <QGraphicsScene>
#include <QGraphicsView>
#include <QPixmap>
#include <QPointer>

#include <memory>

namespace Fennick {

class GridTool;

enum AlignType {
    AlignTops,
    AlignCenterY,
    AlignCenterX,
    AlignBottoms,
    AlignLefts,
    AlignRights,
    AlignCenters,
    DistributeHorizontally,
    DistributeVertically,
    SameWidth,
    SameHeight,
    SameSize
};

// The canvas on which operators draw detection zones over an image of the camera. It owns the shapes on it (see
// HeldShapes for those that an undo step took off), and tells by signals what has been done to them, so that it can be
// undone.
class FENNICK_API DrawScene : public QGraphicsScene
{
    Q_OBJECT

public:
    explicit DrawScene(const QPixmap &picture, QObject *parent = nullptr);
    ~DrawScene() override;

    // The view that tools give their cursors to.
    void setView(QGraphicsView *view) { m_view = view; }
    QGraphicsView *view() const { return m_view; }

    void setPixmap(const QPixmap &picture);

    // Applies to the shapes that are selected now, so that false clears the selection.
    void setSelected(bool selected);

    // The shapes of one kind and one operation item type, or of all types for -1; topmost first. Polygons and lines
    // that are in a group are left out.
    QList<GraphicsPolygonItem *> getAllDetectItems(int type) const;
    QList<GraphicsLineItem *> getAllDetectedLineItems(int type) const;
    QList<GraphicsTextItem *> getAllTexttems(int type) const;
    QList<GraphicsPolygonItem *> getSelectDetectItems(int type) const;
    QList<GraphicsLineItem *> getSelectDetectedLineItems(int type) const;
    QList<GraphicsTextItem *> getSelectTexttems(int type) const;

    // Null when there are no items. A group that comes into no scene belongs to the caller.
    GraphicsItemGroup *createGroup(const QList<QGraphicsItem *> &items, bool addToScene);
    void destroyGroup(QGraphicsItemGroup *group);

    // Lines up the selected shapes with the topmost of them.
    void align(AlignType type);

    // What a QGraphicsScene itself does when the mouse is pressed, moved or released: selecting and moving items.
    void mouseEvent(QGraphicsSceneMouseEvent *event);

public slots:
    // Deletes all shapes; this cannot be undone.
    void clear();

signals:
    // Without an item, all selected ones have moved.
    void itemMoved(QGraphicsItem *item, const QPointF &delta);
    void itemRotate(QGraphicsItem *item, double oldAngle);
    void itemAdded(QGraphicsItem *item);

    // These two come again and again while the mouse moves, with what has changed since it was pressed.
    void itemResize(QGraphicsItem *item, int handle, const QPointF &scale);
    void itemControl(QGraphicsItem *item, int handle, const QPointF &newPos, const QPointF &lastPos);

    void itemRemoved(QGraphicsItem *item);
    void itemsRemoved(QList<QGraphicsItem *> items);
    void itemsTextSelected(QGraphicsItem *item);

    // Emitted before all shapes are deleted, so that undo commands that refer to them can be dropped.
    void aboutToClear();

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event) override;
    void drawBackground(QPainter *painter, const QRectF &rect) override;

private:
    // Members of a group are selected with it, not by themselves.
    QList<QGraphicsItem *> selectionFromTop() const;
    void reportNudge();

    QPointer<QGraphicsView> m_view;
    std::unique_ptr<GridTool> m_grid;
    QPixmap m_pixmap;
    QPointF m_nudge; // by the arrow keys, since they were last released
};

} // namespace Fennick
