#include "tools/SelectTool.h"

#include "tools/Dragging.h"
#include "tools/Gesture.h"

#include <Fennick/DrawScene.h>

#include <QCursor>
#include <QGraphicsSceneMouseEvent>

#include <utility>

namespace Fennick {

namespace {

// A label has handles as well, but they are never shown and cannot stretch it.
int gripAt(QGraphicsItem *shape, const QPointF &scenePos)
{
    if (dynamic_cast<GraphicsTextItem *>(shape))
        return HandleNone;
    return handleAt(shape, scenePos);
}

} // namespace

void SelectTool::mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (event->button() != Qt::LeftButton)
        return;
    drop(scene);
    DrawTool::mousePressEvent(event, scene);
    // A handle sticks out of its shape. What lies beside the shape must not be selected instead.
    if (!gripAt(onlySelected(*scene), c_down))
        scene->mouseEvent(event);

    // With Ctrl held, shapes stay selected although the press was beside them.
    const QList<QGraphicsItem *> selected = scene->selectedItems();
    if (selected.isEmpty() || !event->isAccepted()) {
        g_interactionMode = ModeRubberBand;
        if (scene->view())
            scene->view()->setDragMode(QGraphicsView::RubberBandDrag);
        // Left to the view, which draws the rubber band.
        event->ignore();
        return;
    }
    grab(selected.first(), selected.size() == 1);
    setCursor(scene, Qt::ClosedHandCursor);
    if (selected.size() == 1 && dynamic_cast<GraphicsTextItem *>(selected.first()))
        emit scene->itemsTextSelected(selected.first());
}

void SelectTool::mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    const bool isDragging = event->buttons() & Qt::LeftButton;
    // The release may have gone elsewhere, such as to a dialog.
    if (!isDragging)
        drop(scene);
    DrawTool::mouseMoveEvent(event, scene);
    if (isDragging)
        drag(event, scene);
    else
        hover(event, scene);
}

void SelectTool::mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    DrawTool::mouseReleaseEvent(event, scene);
    if (event->button() != Qt::LeftButton)
        return;
    drop(scene);
    scene->mouseEvent(event);
}

void SelectTool::grab(QGraphicsItem *shape, bool isAlone)
{
    m_shape = shape;
    m_startPos = shape->pos();
    g_activeHandle = isAlone ? gripAt(shape, c_down) : HandleNone;
    if (g_activeHandle > HandleLeft) {
        g_interactionMode = ModeEditPoint;
        withShape(shape, [&](const auto &known) { m_handlePos = known.mapToScene(known.handlePos(g_activeHandle)); });
    } else if (g_activeHandle != HandleNone) {
        g_interactionMode = ModeResize;
        withShape(shape, [&](const auto &known) { m_anchor = known.opposite(g_activeHandle); });
        if (m_anchor.x() == 0)
            m_anchor.setX(1);
        if (m_anchor.y() == 0)
            m_anchor.setY(1);
    } else {
        g_interactionMode = ModeMove;
        if (isAlone)
            m_outline = new DragOutline(*shape);
    }
}

void SelectTool::drag(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (!m_shape || m_shape->scene() != scene)
        return;
    if (g_interactionMode == ModeResize) {
        if (const auto scale = stretchToPointer(m_shape, g_activeHandle, m_anchor))
            emit scene->itemResize(m_shape, g_activeHandle, *scale);
    } else if (g_interactionMode == ModeEditPoint) {
        withShape(m_shape, [](auto &shape) { shape.control(g_activeHandle, c_last); });
        emit scene->itemControl(m_shape, g_activeHandle, c_last, m_handlePos);
    } else if (m_outline) {
        m_outline->setPos(m_startPos + c_last - c_down);
    } else {
        scene->mouseEvent(event);
    }
}

// Ends whatever the mouse was doing.
void SelectTool::drop(DrawScene *scene)
{
    const InteractionMode mode = std::exchange(g_interactionMode, ModeIdle);
    const ShapePointer shape = std::exchange(m_shape, nullptr);
    const bool isAlone = m_outline;
    const QPointF place = isAlone ? m_outline->pos() : QPointF();
    delete m_outline;
    g_activeHandle = HandleNone;
    if (mode == ModeRubberBand && scene->view())
        scene->view()->setDragMode(QGraphicsView::NoDrag);
    if (!shape || shape->scene() != scene)
        return;

    if (mode == ModeMove) {
        // Several shapes have been moved by the scene.
        if (isAlone)
            shape->setPos(place);
        const QPointF delta = shape->pos() - m_startPos;
        if (!delta.isNull())
            emit scene->itemMoved(isAlone ? shape : nullptr, delta);
    } else {
        withShape(shape, [](auto &known) { known.updateCoordinate(); });
    }
}

void SelectTool::hover(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    setCursor(scene, gripAt(onlySelected(*scene), c_last) ? Qt::OpenHandCursor : Qt::ArrowCursor);
    // Lets the handle below the pointer light up.
    scene->mouseEvent(event);
}

} // namespace Fennick
