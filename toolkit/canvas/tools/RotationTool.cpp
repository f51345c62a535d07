/*
 * Rotates the one selected shape by a drag on one of its handles. During the drag only a dashed
 * outline turns; the shape itself keeps its old angle until endTurn applies the new one and emits
 * itemRotate. A press that hits no handle is passed on to the select tool.
 */
#include "tools/RotationTool.h"

#include "tools/Dragging.h"
#include "tools/Gesture.h"

#include <Fennick/DrawScene.h>

#include <QCursor>
#include <QGraphicsSceneMouseEvent>
#include <QtMath>

#include <cmath>

namespace Fennick {

namespace {

QCursor rotationCursor()
{
    return QCursor(QPixmap(":/icons/rotate.png"));
}

// In degrees from the shape's middle. The scene's y axis points down, so right of it is 0 and
// straight below is 90, clockwise as in setRotation.
double pointerAngle(const QGraphicsItem &shape)
{
    const QPointF arm = DrawTool::c_last - shape.mapToScene(shape.boundingRect().center());
    return qRadiansToDegrees(std::atan2(arm.y(), arm.x()));
}

// Shapes turn about their own origin, which only for lines and texts is not their middle.
void turnAboutMiddle(QGraphicsItem *shape)
{
    const bool liesAside = dynamic_cast<GraphicsLineItem *>(shape) || dynamic_cast<GraphicsTextItem *>(shape);
    // Moving the origin of a shape that is already rotated would make it jump.
    if (liesAside && shape->rotation() == 0)
        shape->setTransformOriginPoint(shape->boundingRect().center());
}

} // namespace

void RotationTool::mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (event->button() != Qt::LeftButton)
        return;
    DrawTool::mousePressEvent(event, scene);
    // The scene sees the press first unless it hits a handle, and may change the selection, which
    // is why the selection is read again below.
    if (!handleAt(onlySelected(*scene), c_down))
        scene->mouseEvent(event);
    event->accept();

    if (scene->selectedItems().isEmpty())
        return;
    QGraphicsItem *shape = onlySelected(*scene);
    g_activeHandle = handleAt(shape, c_down);
    if (!g_activeHandle) {
        c_drawShape = ShapeSelect;
        // The scene is going to see this press once more, as a new one.
        if (scene->mouseGrabberItem())
            scene->mouseGrabberItem()->ungrabMouse();
        findTool(ShapeSelect)->mousePressEvent(event, scene);
        return;
    }
    turnAboutMiddle(shape);
    g_interactionMode = ModeRotate;
    m_shape = shape;
    m_startAngle = pointerAngle(*shape);
    delete m_outline;
    m_outline = new DragOutline(*shape);
    setCursor(scene, rotationCursor());
}

void RotationTool::mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    const bool isDragging = event->buttons() & Qt::LeftButton;
    // The release may have gone elsewhere, such as to a dialog.
    if (!isDragging)
        endTurn(scene);
    DrawTool::mouseMoveEvent(event, scene);
    if (m_shape && m_outline) {
        m_outline->setRotation(newAngle());
        return;
    }
    setCursor(scene, handleAt(onlySelected(*scene), c_last) ? rotationCursor() : QCursor(Qt::ArrowCursor));
    // The scene would move shapes that are dragged, and nobody would record it.
    if (!isDragging)
        scene->mouseEvent(event);
}

void RotationTool::mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    DrawTool::mouseReleaseEvent(event, scene);
    if (event->button() != Qt::LeftButton)
        return;
    // newAngle works from c_last, which the base class does not update on release.
    c_last = event->scenePos();
    endTurn(scene);
    scene->mouseEvent(event);
}

double RotationTool::newAngle() const
{
    // Turns in whole degrees, counted from the unchanged rotation of the shape. With a start angle
    // of 10, the pointer at 55.7 and an old rotation of 350, this is 45 + 350 = 395, which becomes
    // 35.
    double angle = int(pointerAngle(*m_shape) - m_startAngle) + m_shape->rotation();
    if (angle > 360)
        angle -= 360;
    if (angle < -360)
        angle += 360;
    return angle;
}

void RotationTool::endTurn(DrawScene *scene)
{
    g_interactionMode = ModeIdle;
    g_activeHandle = HandleNone;
    delete m_outline;
    // A shape that has left this scene meanwhile is not turned. The signal carries the old angle
    // and is sent only if the angle really changed.
    if (m_shape && m_shape->scene() == scene) {
        const double oldAngle = m_shape->rotation();
        m_shape->setRotation(newAngle());
        if (m_shape->rotation() != oldAngle)
            emit scene->itemRotate(m_shape, oldAngle);
    }
    m_shape = nullptr;
}

} // namespace Fennick
