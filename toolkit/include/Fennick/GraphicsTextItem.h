#pragma once

#include <Fennick/AbstractShapeType.h>

namespace Fennick {

// A label on the canvas, such as the name of a floor. It is moved and selected, but not edited in place.
class FENNICK_API GraphicsTextItem : public AbstractShapeType<QGraphicsTextItem>
{
    Q_OBJECT
    Q_PROPERTY(QColor pen READ penColor WRITE setPen)
    Q_PROPERTY(QColor brush READ brushColor WRITE setBrushColor)
    Q_PROPERTY(double width READ width WRITE setWidth)
    Q_PROPERTY(double height READ height WRITE setHeight)
    Q_PROPERTY(QPointF position READ pos WRITE setPos)

public:
    GraphicsTextItem(const QString &text, QGraphicsItem *parent);

    QString displayName() const override;
    int itemType() const override;

    QString geText() const;
    void seText(const QString &text);
    void setFontSize(int px);

    // A tag of the shape's owner, as on GraphicsItem.
    int getOperationItemType() const { return m_operationItemType; }
    void setOperationItemType(int type) { m_operationItemType = type; }

signals:
    // The shape is about to be deleted by its editor.
    void signalDeleteItem();

private:
    int m_operationItemType = 0;
};

} // namespace Fennick
