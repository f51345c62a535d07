#pragma once

#include <Fennick/AbstractShapeType.h>

#include <QObject>
#include <QPixmap>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace Fennick {

// Base of the rectangle, the ellipse and the shapes that are made of points.
class FENNICK_API GraphicsItem : public QObject, public AbstractShapeType<QGraphicsItem>
{
    Q_OBJECT
    Q_PROPERTY(QColor pen READ penColor WRITE setPen)
    Q_PROPERTY(QColor brush READ brushColor WRITE setBrushColor)
    Q_PROPERTY(double width READ width WRITE setWidth)
    Q_PROPERTY(double height READ height WRITE setHeight)
    Q_PROPERTY(QPointF position READ pos WRITE setPos)

public:
    explicit GraphicsItem(QGraphicsItem *parent = nullptr);

    // A tag of the shape's owner, such as detection zone (0) or shield zone (1).
    int getOperationItemType() const { return m_operationItemType; }
    void setOperationItemType(int type) { m_operationItemType = type; }

    // A small image of the shape. The black pen and white brush that it is drawn with stay on the shape.
    virtual QPixmap image();

signals:
    // The shape is about to be deleted by its editor.
    void signalDeleteItem();

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;
    void contextMenuEvent(QGraphicsSceneContextMenuEvent *event) override;

    // Stores the local rectangle together with the width and height that follow from it.
    void setLocalRect(const QRectF &rect);

    bool readBaseAttributes(QXmlStreamReader *reader);
    bool writeBaseAttributes(QXmlStreamWriter *writer);

private:
    int m_operationItemType = 0;
};

} // namespace Fennick
