#include <Fennick/GraphicsItem.h>

#include <QPainter>
#include <QStyleOptionGraphicsItem>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace Fennick {

GraphicsItem::GraphicsItem(QGraphicsItem *parent) : AbstractShapeType(parent)
{
    addBoxHandles();
    setFlags(ItemIsMovable | ItemIsSelectable | ItemSendsGeometryChanges);
    setAcceptHoverEvents(true);
}

QPixmap GraphicsItem::image()
{
    QPixmap picture(64, 64);
    picture.fill(Qt::transparent);
    setPen(QPen(Qt::black));
    setBrush(Qt::white);
    QPainter painter(&picture);
    const QStyleOptionGraphicsItem option;
    paint(&painter, &option, nullptr);
    return picture;
}

QVariant GraphicsItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemSelectedHasChanged) {
        if (qgraphicsitem_cast<QGraphicsItemGroup *>(parentItem())) {
            setSelected(false);
            return false;
        }
        setState(value.toBool() ? HandleVisibleActive : HandleHidden);
    }
    return QGraphicsItem::itemChange(change, value);
}

// Shapes have no menu, and what lies below them must not show its own.
void GraphicsItem::contextMenuEvent(QGraphicsSceneContextMenuEvent *) {}

void GraphicsItem::setLocalRect(const QRectF &rect)
{
    m_localRect = rect;
    m_width = rect.width();
    m_height = rect.height();
}

bool GraphicsItem::readBaseAttributes(QXmlStreamReader *reader)
{
    const QXmlStreamAttributes attributes = reader->attributes();
    const auto number = [&](const char *name) { return attributes.value(QLatin1String(name)).toDouble(); };
    m_width = number("width");
    m_height = number("height");
    setZValue(number("z"));
    setRotation(number("rotate"));
    setPos(number("x"), number("y"));
    return true;
}

bool GraphicsItem::writeBaseAttributes(QXmlStreamWriter *writer)
{
    const std::pair<const char *, double> attributes[] = {
        {"rotate", rotation()}, {"x", x()}, {"y", y()}, {"z", zValue()}, {"width", m_width}, {"height", m_height},
    };
    for (const auto &[name, value] : attributes)
        writer->writeAttribute(name, QString::number(value));
    return true;
}

} // namespace Fennick
