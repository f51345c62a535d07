/*
 * Holds the picture and its shapes, paints the background and turns input into tool calls or
 * arrow-key moves. Mouse presses, moves and releases go to the tool that DrawTool::findTool()
 * returns; mouseEvent() offers the default handling instead. Arrow keys move the selection at once
 * and add up in m_nudge, which is reported as one move when a key is released, another key is
 * pressed or the mouse is pressed. Queries on the selection share selectionFromTop(), which fixes
 * their order.
 */
#include <Fennick/DrawScene.h>

#include "Grouping.h"

#include <Fennick/DrawTool.h>
#include <Fennick/DrawView.h>
#include <Fennick/GridTool.h>

#include <QGraphicsSceneMouseEvent>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>

#include <algorithm>
#include <type_traits>
#include <utility>

namespace Fennick {

namespace {

// `itemType` tells a polygon from the shapes that derive from it.
template <typename Shape>
QList<Shape *> pick(const QList<QGraphicsItem *> &items, int itemType, int operationItemType)
{
    QList<Shape *> picked;
    for (QGraphicsItem *item : items) {
        auto *shape = dynamic_cast<Shape *>(item);
        // Shapes inside a group are skipped, while text items are found there too.
        if (!shape || shape->itemType() != itemType || (item->group() && !std::is_same_v<Shape, GraphicsTextItem>))
            continue;
        if (operationItemType == -1 || shape->getOperationItemType() == operationItemType)
            picked.append(shape);
    }
    return picked;
}

QPointF stepOf(int key)
{
    // Scene y grows downwards, so Up is -1. Other keys give a null point, by which keyPressEvent()
    // tells them from arrows.
    switch (key) {
    case Qt::Key_Left:
        return {-1, 0};
    case Qt::Key_Up:
        return {0, -1};
    case Qt::Key_Right:
        return {1, 0};
    case Qt::Key_Down:
        return {0, 1};
    default:
        return {};
    }
}

} // namespace

DrawScene::DrawScene(const QPixmap &picture, QObject *parent)
    : QGraphicsScene(parent), m_grid(std::make_unique<GridTool>()), m_pixmap(picture)
{
}

DrawScene::~DrawScene() = default;

void DrawScene::setPixmap(const QPixmap &picture)
{
    m_pixmap = picture;
    if (auto *view = qobject_cast<DrawView *>(m_view))
        view->updateRuler();
    // A view may keep the background in a cache, which a plain update() would not redraw.
    invalidate(sceneRect());
}

void DrawScene::setSelected(bool selected)
{
    for (QGraphicsItem *item : selectedItems())
        item->setSelected(selected);
}

QList<GraphicsPolygonItem *> DrawScene::getAllDetectItems(int type) const
{
    return pick<GraphicsPolygonItem>(items(), 7, type);
}

QList<GraphicsLineItem *> DrawScene::getAllDetectedLineItems(int type) const
{
    return pick<GraphicsLineItem>(items(), 1, type);
}

QList<GraphicsTextItem *> DrawScene::getAllTexttems(int type) const
{
    return pick<GraphicsTextItem>(items(), 10, type);
}

QList<GraphicsPolygonItem *> DrawScene::getSelectDetectItems(int type) const
{
    return pick<GraphicsPolygonItem>(selectionFromTop(), 7, type);
}

QList<GraphicsLineItem *> DrawScene::getSelectDetectedLineItems(int type) const
{
    return pick<GraphicsLineItem>(selectionFromTop(), 1, type);
}

QList<GraphicsTextItem *> DrawScene::getSelectTexttems(int type) const
{
    return pick<GraphicsTextItem>(selectionFromTop(), 10, type);
}

GraphicsItemGroup *DrawScene::createGroup(const QList<QGraphicsItem *> &items, bool addToScene)
{
    if (items.isEmpty())
        return nullptr;
    // A parent brings the group into its own scene, so addItem() is needed for a top-level group
    // alone.
    auto *group = new GraphicsItemGroup(commonParent(items));
    if (addToScene && !group->parentItem())
        addItem(group);
    // A selection has no particular order; the group keeps the stacking order.
    const QList<QGraphicsItem *> layers = this->items(Qt::AscendingOrder);
    QList<QGraphicsItem *> members = items;
    // With layers a, b, c from the bottom up, a selection of c, a is taken in as a, c. An item
    // outside this scene has index -1 and sorts first.
    std::sort(members.begin(), members.end(),
              [&](QGraphicsItem *left, QGraphicsItem *right) { return layers.indexOf(left) < layers.indexOf(right); });
    addMembers(group, members);
    group->updateCoordinate();
    return group;
}

void DrawScene::destroyGroup(QGraphicsItemGroup *group)
{
    // Deleting a group deletes its children as well, so the members must be out before.
    releaseMembers(group);
    delete group;
}

void DrawScene::mouseEvent(QGraphicsSceneMouseEvent *event)
{
    // The qualified calls go straight to the base class; virtual calls would end in the overrides
    // below and so in the tool.
    switch (event->type()) {
    case QEvent::GraphicsSceneMousePress:
        return QGraphicsScene::mousePressEvent(event);
    case QEvent::GraphicsSceneMouseMove:
        return QGraphicsScene::mouseMoveEvent(event);
    case QEvent::GraphicsSceneMouseRelease:
        return QGraphicsScene::mouseReleaseEvent(event);
    default:
        return;
    }
}

void DrawScene::clear()
{
    // Sent while the items still exist, so receivers can drop their pointers to them.
    emit aboutToClear();
    QGraphicsScene::clear();
}

void DrawScene::keyPressEvent(QKeyEvent *event)
{
    const QPointF step = stepOf(event->key());
    // The other key may undo or delete what has been nudged.
    if (step.isNull())
        reportNudge();
    const QList<QGraphicsItem *> selected = selectedItems();
    // A drag counts from where the shape was when it began.
    const bool nudges = !step.isNull() && !selected.isEmpty() && QGuiApplication::mouseButtons() == Qt::NoButton;
    if (nudges) {
        // Auto-repeat adds up here: five steps to the right make (5, 0), reported as a single
        // move.
        m_nudge += step;
        for (QGraphicsItem *item : selected)
            item->moveBy(step.x(), step.y());
    }
    QGraphicsScene::keyPressEvent(event);
    // The view would scroll by the same key.
    if (nudges)
        event->accept();
}

void DrawScene::keyReleaseEvent(QKeyEvent *event)
{
    // A held key may send releases between its repeats, and reporting on those would split one
    // nudge into many.
    if (!event->isAutoRepeat())
        reportNudge();
    QGraphicsScene::keyReleaseEvent(event);
}

void DrawScene::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // The press may select other shapes than those that were nudged.
    reportNudge();
    if (DrawTool *tool = DrawTool::findTool(DrawTool::c_drawShape))
        tool->mousePressEvent(event, this);
}

void DrawScene::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    if (DrawTool *tool = DrawTool::findTool(DrawTool::c_drawShape))
        tool->mouseMoveEvent(event, this);
}

void DrawScene::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    if (DrawTool *tool = DrawTool::findTool(DrawTool::c_drawShape))
        tool->mouseReleaseEvent(event, this);
}

void DrawScene::mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event)
{
    event->accept();
}

void DrawScene::drawBackground(QPainter *painter, const QRectF &rect)
{
    QGraphicsScene::drawBackground(painter, rect);
    painter->fillRect(sceneRect(), Qt::white);
    painter->setRenderHint(QPainter::SmoothPixmapTransform); // a view does not pass its hints on to its cache
    painter->drawPixmap(0, 0, m_pixmap);
    m_grid->paintGrid(painter, sceneRect().toRect());
}

QList<QGraphicsItem *> DrawScene::selectionFromTop() const
{
    // items() lists the topmost item first, whereas selectedItems() has no set order. Members of a
    // group drop out, so a selected group counts once.
    QList<QGraphicsItem *> selection = items();
    const auto isOut = [](const QGraphicsItem *item) { return !item->isSelected() || item->group(); };
    selection.erase(std::remove_if(selection.begin(), selection.end(), isOut), selection.end());
    return selection;
}

void DrawScene::reportNudge()
{
    // Cleared before the signal goes out, so a slot that leads back here does not report the move
    // twice. Steps that cancel out, such as right then left, sum to null and are not reported.
    const QPointF nudge = std::exchange(m_nudge, {});
    if (!nudge.isNull() && !selectedItems().isEmpty())
        emit itemMoved(nullptr, nudge);
}

} // namespace Fennick
