/*
 * Draws rectangles, rounded rectangles and ellipses with one drag of the left button. The press
 * puts a tiny shape into the scene, each move stretches it from its upper left corner, and the
 * release either deletes it or hands it over with itemAdded.
 */
#include "tools/RectTool.h"

#include "tools/Dragging.h"

#include <Fennick/DrawScene.h>
#include <Fennick/GraphicsEllipseItem.h>

#include <QCursor>
#include <QGraphicsSceneMouseEvent>

#include <utility>

namespace Fennick {

namespace {

// A new shape is one unit large, a little right and below of the pointer, and its lower right corner is dragged.
const QRect seed(1, 1, 1, 1);
// Written out because QRect::bottomRight() would give (1, 1) for the seed.
const QPointF seedCorner(2, 2);

} // namespace

void RectTool::mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (event->button() != Qt::LeftButton)
        return;
    DrawTool::mousePressEvent(event, scene);
    scene->clearSelection();
    if (m_drawShape == ShapeEllipse)
        m_item = new GraphicsEllipseItem(seed, nullptr);
    else
        m_item = new GraphicsRectItem(seed, m_drawShape == ShapeRoundRect, nullptr);
    m_item->setPos(c_down);
    scene->addItem(m_item);
    m_item->setSelected(true);
    // The drag counts from the seed's corner, not the pointer. After a press at (100, 100) this is
    // (102, 102); a move to (142, 122) then scales by 41 and 21, which brings the corner exactly
    // under the pointer.
    c_down += seedCorner;
}

void RectTool::mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    DrawTool::mouseMoveEvent(event, scene);
    setCursor(scene, Qt::CrossCursor);
    if (m_item && m_item->scene() == scene)
        stretchToPointer(m_item, HandleBottomRight, seed.topLeft());
}

void RectTool::mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (event->button() != Qt::LeftButton)
        return;
    DrawTool::mouseReleaseEvent(event, scene);
    c_drawShape = ShapeSelect;
    GraphicsRectItem *item = std::exchange(m_item, nullptr);
    if (!item || item->scene() != scene)
        return;
    // Takes the shift of the press back, to see whether the pointer has moved at all.
    if (event->scenePos() == c_down - seedCorner) {
        delete item;
        return;
    }
    item->updateCoordinate();
    emit scene->itemAdded(item);
}

} // namespace Fennick
