#pragma once

#include "tools/DragOutline.h"

#include <Fennick/DrawTool.h>

#include <QPointer>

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
    // The shape's angle when the pointer is where it is now.
    double newAngle(const QGraphicsItem &shape) const;

    double m_startAngle = 0; // of the pointer, seen from the shape's centre
    QPointer<DragOutline> m_outline;
};

} // namespace Fennick
