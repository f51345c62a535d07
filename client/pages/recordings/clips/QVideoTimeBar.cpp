#include "QVideoTimeBar.h"

#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

namespace {

constexpr int toolTipIntervalMs = 200;

} // namespace

QVideoTimeBar::QVideoTimeBar(QWidget *parent) : QWidget(parent, Qt::FramelessWindowHint)
{
    setObjectName("QVideoTimeBar");
    setMouseTracking(true);
    m_sinceToolTip.start();
}

void QVideoTimeBar::setTimeRange(QDateTime start, QDateTime end)
{
    m_start = start;
    m_end = end;
}

void QVideoTimeBar::setCurrentTime(QDateTime time)
{
    m_position = time;
    update();
}

void QVideoTimeBar::setHovered(bool isHovered)
{
    m_isHovered = isHovered;
    update();
}

QDateTime QVideoTimeBar::timeAt(int x) const
{
    return m_start.addSecs(m_start.secsTo(m_end) * x / std::max(1, width()));
}

void QVideoTimeBar::paintEvent(QPaintEvent *)
{
    const qint64 length = m_start.secsTo(m_end);
    if (length <= 0)
        return;
    const int played = int(width() * qBound<qint64>(0, m_start.secsTo(m_position), length) / length);
    QPainter painter(this);
    painter.fillRect(rect(), QColor(0x80, 0x80, 0x80));
    painter.fillRect(0, 0, played, height(), QColor(0x3C, 0xBD, 0xFF));
    if (m_isHovered) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::white);
        painter.drawEllipse(played - height() / 2, 0, height(), height());
    }
}

void QVideoTimeBar::mouseMoveEvent(QMouseEvent *event)
{
    if (m_sinceToolTip.elapsed() < toolTipIntervalMs)
        return;
    QToolTip::showText(mapToGlobal(event->pos()), timeAt(event->x()).toString("yyyy-MM-dd HH:mm:ss"));
    m_sinceToolTip.start();
}

void QVideoTimeBar::mousePressEvent(QMouseEvent *event)
{
    setCurrentTime(timeAt(event->x()));
    emit signalCurrentPlaryTimeChange(m_position);
}
