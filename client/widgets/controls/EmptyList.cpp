/*
 * Paints the list as usual, then a picture and a text over it while there is no model or its rows
 * don't exceed the threshold.
 */
#include "widgets/controls/EmptyList.h"

#include "globals/ScreenPixels.h"

#include <QPainter>

void EmptyList::setEmptyInfo(QString text, const QPixmap &picture, int threshold)
{
    m_text = text;
    m_picture = picture;
    m_threshold = threshold;
    viewport()->update();
}

void EmptyList::paintEvent(QPaintEvent *event)
{
    QListView::paintEvent(event);
    if (model() && model()->rowCount() > m_threshold)
        return;

    QPainter painter(viewport());
    // The text's box starts at 255, which leaves the picture 135 units of height.
    painter.drawPixmap(width() / 2 - sizeInUnits(m_picture).width() / 2, 120, m_picture);
    QFont textFont = font();
    textFont.setPixelSize(14);
    painter.setFont(textFont);
    painter.setPen(QColor("#666666"));
    painter.drawText(QRect(0, 255, width(), 24), Qt::AlignCenter, m_text);
}
