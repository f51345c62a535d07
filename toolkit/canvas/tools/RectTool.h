#pragma once

#include <Fennick/DrawTool.h>
#include <Fennick/GraphicsRectItem.h>

#include <QPointer>

namespace Fennick {

// Draws a rectangle, a rounded one or an ellipse from one corner to the other.
class RectTool : public DrawTool
{
public:
    using DrawTool::DrawTool;

    void mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;

private:
    QPointer<GraphicsRectItem> m_item; // while it is being drawn
};

} // namespace Fennick
