#include "tools/PolygonTool.h"

#include <Fennick/DrawScene.h>
#include <Fennick/DrawView.h>
#include <Fennick/GraphicsBezier.h>

#include <QCursor>
#include <QGraphicsSceneMouseEvent>
#include <QLineF>

#include <utility>

namespace Fennick {

namespace {

constexpr double closingDistance = 8; // between a click and the first corner, in pixels of the screen

GraphicsPolygonItem *newShape(DrawShape shape)
{
    switch (shape) {
    case ShapeLine:
        return new GraphicsLineItem;
    case ShapeBezier:
        return new GraphicsBezier(true);
    case ShapePolyline:
        return new GraphicsBezier(false);
    default:
        auto *polygon = new GraphicsPolygonItem;
        polygon->setOperationItemType(int(DrawTool::c_DrawValue));
        return polygon;
    }
}

} // namespace

void PolygonTool::mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    DrawTool::mousePressEvent(event, scene);
    if (m_item && m_item->scene() != scene)
        giveUp();
    if (event->button() == Qt::LeftButton && isClosedBy(c_down, *scene)) {
        finishAtLastClick();
    } else if (event->button() == Qt::LeftButton) {
        // The pointer may have jumped here without a move.
        if (m_item)
            moveNewestPoint();
        else
            begin(scene);
        const int count = m_item->addPoint(c_down + QPointF(1, 0));
        if (unsigned(count) > m_nMaxPointCnt)
            finish(scene);
    } else if (event->button() == Qt::RightButton && m_item) {
        moveNewestPoint();
        finish(scene);
    }
}

void PolygonTool::mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    DrawTool::mouseMoveEvent(event, scene);
    setCursor(scene, Qt::CrossCursor);
    if (m_item && m_item->scene() == scene)
        moveNewestPoint();
}

void PolygonTool::mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    c_down = c_last = event->scenePos();
    if (m_drawShape == ShapeLine && m_item && m_item->scene() == scene) {
        moveNewestPoint();
        finish(scene);
    }
}

void PolygonTool::begin(DrawScene *scene)
{
    m_item = newShape(m_drawShape);
    m_item->setPos(c_down);
    scene->addItem(m_item);
    m_item->addPoint(c_down);
    m_item->setSelected(true);
}

// A click on the first corner closes a polygon. One more corner there would leave it open, while it looks finished. The
// last possible corner may lie anywhere: some zones need all of them.
bool PolygonTool::isClosedBy(QPointF click, const DrawScene &scene) const
{
    if (!m_item || m_drawShape != ShapePolygon)
        return false;
    const QPolygonF points = m_item->getPolygonPoint(); // the last one follows the pointer
    if (points.size() <= 3 || unsigned(points.size()) >= m_nMaxPointCnt)
        return false;
    const double zoom = scene.view() ? scene.view()->transform().m11() : 1;
    return QLineF(points.first(), click).length() * zoom < closingDistance;
}

void PolygonTool::moveNewestPoint()
{
    m_item->control(m_item->handleCount(), c_last);
}

void PolygonTool::finish(DrawScene *scene)
{
    c_drawShape = ShapeSelect;
    GraphicsPolygonItem *item = std::exchange(m_item, nullptr);
    item->endPoint(c_last);
    // Clicks on a single spot draw nothing, and two corners enclose nothing.
    const QPolygonF points = item->getPolygonPoint();
    if (points.boundingRect().isNull() || (m_drawShape == ShapePolygon && points.size() < 3)) {
        delete item;
        return;
    }
    item->updateCoordinate();
    emit scene->itemAdded(item);
}

void PolygonTool::finishAtLastClick()
{
    auto *const scene = m_item ? qobject_cast<DrawScene *>(m_item->scene()) : nullptr;
    if (!scene)
        return;
    // A newest point that lies on the one before it is dropped in the end.
    const int newest = m_item->handleCount();
    m_item->control(newest, m_item->mapToScene(m_item->handlePos(newest - 1)));
    finish(scene);
}

void PolygonTool::giveUp()
{
    // A shape that is in no scene was taken away by an undoable step and is no longer ours.
    if (m_item && m_item->scene())
        delete m_item;
    m_item = nullptr;
}

} // namespace Fennick
