#pragma once

#include <Fennick/DrawTool.h>
#include <Fennick/GraphicsTextItem.h>

#include <QPointer>

namespace Fennick {

// Places a label with a click.
class TextTool : public DrawTool
{
public:
    TextTool() : DrawTool(ShapeText) {}

    void mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene) override;

private:
    QPointer<GraphicsTextItem> m_item; // until the button is released
};

} // namespace Fennick
