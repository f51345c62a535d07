/*
 * Holds what the drawing tools share: the chosen shape, the press and pointer positions, and the
 * list through which a tool is found by its shape. The tools are static objects that enter
 * themselves in that list when constructed. Their event handlers build on the ones here, which
 * record the positions and start a new gesture.
 */
#include <Fennick/DrawTool.h>

#include "tools/Gesture.h"
#include "tools/PolygonTool.h"
#include "tools/RectTool.h"
#include "tools/RotationTool.h"
#include "tools/SelectTool.h"
#include "tools/TextTool.h"

#include <Fennick/DrawScene.h>

#include <QCursor>
#include <QGraphicsSceneMouseEvent>

#include <algorithm>

namespace Fennick {

QList<DrawTool *> DrawTool::c_tools;
DrawShape DrawTool::c_drawShape = ShapeSelect;
unsigned int DrawTool::c_DrawValue = 0;
// A PolygonTool finishes its shape when addPoint returns more than this, so at 7 when the limit is
// 6.
unsigned int DrawTool::m_nMaxPointCnt = 6;
QPointF DrawTool::c_down;
QPointF DrawTool::c_last;

namespace {

// Constructed after the list above, in which they register.
SelectTool selectTool;
RectTool rectangleTool(ShapeRectangle);
RectTool roundRectangleTool(ShapeRoundRect);
RectTool ellipseTool(ShapeEllipse);
TextTool textTool;
PolygonTool lineTool(ShapeLine);
PolygonTool polygonTool(ShapePolygon);
PolygonTool bezierTool(ShapeBezier);
PolygonTool polylineTool(ShapePolyline);
RotationTool rotationTool;

// finishUnfinished and dropUnfinished reach only the tools listed here, so a further PolygonTool
// has to be added.
PolygonTool *const pointTools[] = {&lineTool, &polygonTool, &bezierTool, &polylineTool};

} // namespace

DrawTool::DrawTool(DrawShape shape) : m_drawShape(shape)
{
    c_tools.append(this);
}

void DrawTool::mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *)
{
    // A press with one tool discards what another has begun, while a point tool keeps its own
    // shape, which grows over several presses.
    dropUnfinished(this);
    c_down = c_last = event->scenePos();
    ++g_gesture;
    // What is drawn on the canvas must not drag the window below it.
    event->accept();
}

void DrawTool::mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *)
{
    c_last = event->scenePos();
}

void DrawTool::mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    // A click without a drag goes back to selecting.
    if (event->scenePos() == c_down)
        c_drawShape = ShapeSelect;
    setCursor(scene, Qt::ArrowCursor);
}

DrawTool *DrawTool::findTool(DrawShape shape)
{
    const auto found = std::find_if(c_tools.begin(), c_tools.end(),
                                    [shape](const DrawTool *tool) { return tool->m_drawShape == shape; });
    // The caller gets null when no tool is registered for the shape.
    return found == c_tools.end() ? nullptr : *found;
}

void DrawTool::finishUnfinished()
{
    for (PolygonTool *tool : pointTools)
        tool->finishAtLastClick();
}

void DrawTool::dropUnfinished(const DrawTool *except)
{
    for (PolygonTool *tool : pointTools) {
        if (tool != except)
            tool->giveUp();
    }
}

void DrawTool::setCursor(const DrawScene *scene, const QCursor &cursor)
{
    if (scene->view())
        scene->view()->viewport()->setCursor(cursor);
}

} // namespace Fennick
