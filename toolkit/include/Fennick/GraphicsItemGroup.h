#pragma once

#include <Fennick/AbstractShapeType.h>

#include <QObject>

namespace Fennick {

// Shapes that are selected, moved and stretched as one.
class FENNICK_API GraphicsItemGroup : public QObject, public AbstractShapeType<QGraphicsItemGroup>
{
    Q_OBJECT
    Q_PROPERTY(QColor pen READ penColor WRITE setPen)
    Q_PROPERTY(QColor brush READ brushColor WRITE setBrushColor)
    Q_PROPERTY(double width READ width WRITE setWidth)
    Q_PROPERTY(double height READ height WRITE setHeight)
    Q_PROPERTY(QPointF position READ pos WRITE setPos)

public:
    explicit GraphicsItemGroup(QGraphicsItem *parent = nullptr);

    QRectF boundingRect() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    QString displayName() const override;
    int itemType() const override;
    void control(int handle, const QPointF &pos) override;
    void stretch(int handle, double sx, double sy, const QPointF &origin) override;
    void updateCoordinate() override;
    QGraphicsItem *duplicate() const override;

signals:
    // The group is about to be deleted by its editor.
    void signalDeleteItem();

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

    // A group of these items, below their common parent and in no scene of its own.
    GraphicsItemGroup *createGroup(const QList<QGraphicsItem *> &items) const;

    // Copies of all members that can be copied.
    QList<QGraphicsItem *> duplicateItems() const;

private:
    QRectF m_currentRect;
    QRectF m_initialRect;
};

} // namespace Fennick
