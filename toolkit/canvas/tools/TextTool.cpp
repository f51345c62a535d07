#include "tools/TextTool.h"

#include <Fennick/DrawScene.h>

#include <QCoreApplication>
#include <QCursor>
#include <QGraphicsSceneMouseEvent>

#include <utility>

namespace Fennick {

void TextTool::mousePressEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (event->button() != Qt::LeftButton)
        return;
    DrawTool::mousePressEvent(event, scene);
    m_item = new GraphicsTextItem(QCoreApplication::translate("Fennick::GraphicsTextItem", "Text"), nullptr);
    m_item->setPos(c_down);
    scene->addItem(m_item);
}

void TextTool::mouseMoveEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    DrawTool::mouseMoveEvent(event, scene);
    setCursor(scene, Qt::CrossCursor);
}

void TextTool::mouseReleaseEvent(QGraphicsSceneMouseEvent *event, DrawScene *scene)
{
    if (event->button() != Qt::LeftButton)
        return;
    DrawTool::mouseReleaseEvent(event, scene);
    c_drawShape = ShapeSelect;
    GraphicsTextItem *item = std::exchange(m_item, nullptr);
    if (item && item->scene() == scene)
        emit scene->itemAdded(item);
}

} // namespace Fennick
