/*
 * A text shape in bold green, movable and selectable but not editable in place; its text and pixel
 * size are changed through the setters.
 */
#include <Fennick/GraphicsTextItem.h>

#include <QFont>

namespace Fennick {

GraphicsTextItem::GraphicsTextItem(const QString &text, QGraphicsItem *parent) : AbstractShapeType(parent)
{
    QFont font("Microsoft YaHei");
    font.setPixelSize(16);
    font.setWeight(QFont::Bold);
    setFont(font);
    setDefaultTextColor(Qt::green);
    setFlags(ItemIsMovable | ItemIsSelectable);
    setTextInteractionFlags(Qt::NoTextInteraction);
    setPlainText(text);
    addBoxHandles();
    // Comes last, because the bounding rectangle depends on font and text, and the handles must
    // exist before they are placed.
    updatehandles(boundingRect());
}

QString GraphicsTextItem::displayName() const
{
    return tr("word");
}

int GraphicsTextItem::itemType() const
{
    return 10;
}

QString GraphicsTextItem::geText() const
{
    return toPlainText();
}

void GraphicsTextItem::seText(const QString &text)
{
    setPlainText(text);
}

void GraphicsTextItem::setFontSize(int px)
{
    QFont resized = font();
    resized.setPixelSize(px);
    setFont(resized);
}

} // namespace Fennick
