#pragma once

#include "tools/DragOutline.h"

#include <Fennick/DrawTool.h>
#include <Fennick/ShapePointer.h>

namespace Fennick {

// Selects shapes, and changes them by their handles: box handles stretch, others drag a single point. Elsewhere a drag
// moves what is selected. A single shape moves when the button is released, and until then its outline shows where to.
class SelectTool : public DrawTool
{
public:
    SelectTool() : DrawTool(ShapeSelect) {}

    void mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;

private:
    void grab(QGraphicsItem *shape, bool isAlone);
    void drag(QGraphicsSceneMouseEvent *event, DrawScene *scene);
    void drop(DrawScene *scene);
    void hover(QGraphicsSceneMouseEvent *event, DrawScene *scene);

    ShapePointer m_shape;            // the one that is dragged, or one of several that move together
    QPointF m_startPos;              // its position when the button was pressed
    QPointF m_anchor;                // the point that stays put while it is stretched
    QPointF m_handlePos;             // where its own point was, in the scene
    QPointer<DragOutline> m_outline; // while a single shape is moved
};

} // namespace Fennick
