#pragma once

#include <Fennick/GraphicsPolygonItem.h>

namespace Fennick {

// An open path through its points: cubic curves of three points each, or straight lines.
class FENNICK_API GraphicsBezier : public GraphicsPolygonItem
{
public:
    explicit GraphicsBezier(bool bezier = true, QGraphicsItem *parent = nullptr);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    QString displayName() const override;
    int itemType() const override;
    QGraphicsItem *duplicate() const override;

protected:
    QPainterPath outline() const override;

private:
    bool m_bezier;
};

} // namespace Fennick
