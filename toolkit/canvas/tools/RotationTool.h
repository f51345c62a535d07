#pragma once

#include "tools/DragOutline.h"

#include <Fennick/DrawTool.h>
#include <Fennick/ShapePointer.h>

namespace Fennick {

// Turns the selected shape by one of its handles, in whole degrees.
class RotationTool : public DrawTool
{
public:
    RotationTool() : DrawTool(ShapeRotate) {}

    void mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;

private:
    // What the shape's angle becomes with the pointer where it is now.
    double newAngle() const;
    void endTurn(DrawScene *scene);

    ShapePointer m_shape;    // while it is turned
    double m_startAngle = 0; // of the pointer, seen from the shape's middle, when the button was pressed
    QPointer<DragOutline> m_outline;
};

} // namespace Fennick
