#pragma once

#include <Fennick/Export.h>

#include <QList>
#include <QPointF>

class QCursor;
class QGraphicsSceneMouseEvent;

namespace Fennick {

class DrawScene;

// What the next press on a canvas does, or begins to draw.
enum DrawShape {
    ShapeSelect,
    ShapeRotate,
    ShapeLine,
    ShapeRectangle,
    ShapeRoundRect,
    ShapeEllipse,
    ShapeBezier,
    ShapePolygon,
    ShapePolyline,
    ShapeText = 10
};

// Turns what the mouse does on a canvas into shapes and changes of shapes. A scene hands each mouse event to the tool
// of the current shape. Tools live as long as the process, and all canvases share them.
class FENNICK_API DrawTool
{
public:
    // Registers the tool: the first one for a shape serves it.
    explicit DrawTool(DrawShape shape);

    virtual void mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene);
    virtual void mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene);
    virtual void mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene);

    // Null when no tool serves the shape.
    static DrawTool *findTool(DrawShape shape);

    // Deletes a shape of which only some points have been clicked, unless `except` is drawing it.
    static void dropUnfinished(const DrawTool *except = nullptr);

    // Ends such a shape at the last point that was clicked, and returns to the selection tool.
    static void finishUnfinished();

    static QList<DrawTool *> c_tools;
    static DrawShape c_drawShape;

    // The operation item type of polygons that are drawn, such as detection zone (0) or shield zone (1).
    static unsigned int c_DrawValue;

    // A polygon is finished when it has that many corners. Each page sets it before the operator draws.
    static unsigned int m_nMaxPointCnt;

    // Where the last press and the last event of any kind were, in the scene.
    static QPointF c_down;
    static QPointF c_last;

protected:
    static void setCursor(const DrawScene *scene, const QCursor &cursor);

    DrawShape m_drawShape;
};

} // namespace Fennick
