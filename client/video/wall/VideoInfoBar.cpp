/*
 * Paints a one-line bar from the Content last given to setContent. paintEvent hands out the width
 * in order: quality badge and sound icon from the right, recording time from the left, and the
 * elided text gets what remains. The bar starts hidden, and its owner has to show it.
 */
#include "VideoInfoBar.h"

#include "video/wall/WallStyle.h"

#include <QIcon>
#include <QPainter>

namespace {

constexpr int smallText = 11;
constexpr int recordingDot = 13; // with the space behind it

// "mm:ss" or "h:mm:ss". A recording may last for days.
QString clockText(int seconds)
{
    // 3725 seconds give "1:02:05" and 59 give "00:59". Hours are not turned into days: 90000
    // seconds give "25:00:00".
    const QString hours = seconds < 3600 ? QString() : QString::number(seconds / 3600) + ':';
    return hours + QString::asprintf("%02d:%02d", seconds % 3600 / 60, seconds % 60);
}

} // namespace

VideoInfoBar::VideoInfoBar(QWidget *parent) : QWidget(parent)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    hide();
}

void VideoInfoBar::setContent(const Content &content)
{
    m_content = content;
    update();
}

int VideoInfoBar::recordingWidth() const
{
    // Font, clock text and dot width must match those in paintEvent, or the result no longer fits
    // what is drawn. Without a recording it measures "00:00".
    const QFontMetrics metrics(wall::sized(font(), smallText));
    return metrics.horizontalAdvance(clockText(m_content.recordSeconds.value_or(0))) + recordingDot + 2 * gap();
}

void VideoInfoBar::paintEvent(QPaintEvent *)
{
    const int gap = this->gap();
    QPainter painter(this);
    painter.fillRect(rect(), QColor(wall::bar));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setFont(wall::sized(font(), smallText));

    QRect free = rect().adjusted(gap, 0, -gap, 0);
    const auto takeFromRight = [&](int partWidth, int partHeight) {
        // QRect::right() is the last pixel inside, hence the + 1. In a bar 100 wide with a gap of
        // 4, `free` ends at 95, a part of 16 covers 80 to 95, and `free` then ends at 76.
        const QRect part(free.right() + 1 - partWidth, (height() - partHeight) / 2, partWidth, partHeight);
        free.setRight(part.left() - gap);
        return part;
    };

    if (!m_content.quality.isEmpty() && width() >= 160) {
        const QRect badge = takeFromRight(painter.fontMetrics().horizontalAdvance(m_content.quality) + 10, 16);
        painter.setPen(QColor(wall::dimText));
        // Half a pixel inwards, the thin line falls on pixel centres and stays sharp despite
        // antialiasing.
        painter.drawRoundedRect(QRectF(badge).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
        painter.setPen(QColor(wall::text));
        painter.drawText(badge, Qt::AlignCenter, m_content.quality);
    }
    if (m_content.isSounding)
        QIcon(":/Orvane/Assets/Image/Video/wall_sound.svg").paint(&painter, takeFromRight(16, 16));
    // On the left, since the feedback bubble may lie over the right end.
    if (const auto seconds = m_content.recordSeconds) {
        const QString time = clockText(*seconds);
        const QRect part(free.left(), 0, painter.fontMetrics().horizontalAdvance(time) + recordingDot, height());
        painter.setPen(QColor(wall::text));
        // Aligned right, the time leaves the 13 pixels on the left to the dot, which takes 8 of
        // them.
        painter.drawText(part, Qt::AlignRight | Qt::AlignVCenter, time);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(wall::alarm));
        painter.drawEllipse(QPointF(part.left() + 4, height() / 2.0), 4, 4);
        free.setLeft(part.right() + 1 + gap);
    }

    // Set before the text is elided, because fontMetrics() measures the painter's current font.
    painter.setFont(wall::sized(font(), isSmall() ? smallText : 12));
    painter.setPen(QColor(wall::text));
    painter.drawText(free, Qt::AlignLeft | Qt::AlignVCenter,
                     painter.fontMetrics().elidedText(m_content.text, Qt::ElideRight, free.width()));
}
