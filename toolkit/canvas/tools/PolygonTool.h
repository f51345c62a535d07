#pragma once

#include <Fennick/DrawTool.h>
#include <Fennick/GraphicsPolygonItem.h>

#include <QPointer>

namespace Fennick {

// Draws polygons, polylines and Bezier curves with a click for each point, up to the limit, a right click, or a
// polygon's first corner; and lines with one drag.
class PolygonTool : public DrawTool
{
public:
    using DrawTool::DrawTool;

    void mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;

    // Ends what has been begun, without the point that follows the pointer.
    void finishAtLastClick();

    // Deletes what has been begun.
    void giveUp();

private:
    void begin(DrawScene *scene);
    bool isClosedBy(QPointF click, const DrawScene &scene) const;
    void moveNewestPoint();
    void finish(DrawScene *scene);

    QPointer<GraphicsPolygonItem> m_item; // while it is being drawn
};

} // namespace Fennick
