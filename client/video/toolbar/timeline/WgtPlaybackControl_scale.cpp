/*
 * Paints the time scale and turns mouse input on it into play positions. Painting and input both
 * convert through scale(), which is built anew from the widths, the zoom and m_curTime, so they
 * agree on what lies where. A press records a starting point, moves derive m_curTime from it, and
 * the release seeks if the time has changed. A leave or hide event ends the drag without a seek.
 */
#include "WgtPlaybackControl.h"

#include "video/adapters/DeviceFacts.h"
#include "video/toolbar/timeline/WgtTimelineTip.h"

#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>

namespace {

constexpr QRgb backgroundColour = 0xE1E3E6;
constexpr QRgb sectionColour = 0x26A5FF;
constexpr QRgb lineColour = 0xAFB1B3;
constexpr QRgb labelColour = 0x3D5266;

// By event type, in the order of painting. Events of other types are not shown.
constexpr std::pair<int, QRgb> eventColours[] = {
    {2, 0xFFED7B},  {1, 0x5DC5FA}, {4, 0x9DADFF},  {12, 0xFFED7B}, {5, 0x78B0FF},
    {10, 0x5DC5FA}, {3, 0xFBB878}, {11, 0x5DC5FA}, {9, 0x5DC5FA},
};

// Bands reach from the top down to here; ticks and labels are below.
constexpr int baseline = 41;
constexpr int labelTop = 50;

// Anything earlier (2001) means that the scale has not been given a time yet.
constexpr qint64 earliestTime = 1000000000000;

} // namespace

TimeScale WgtPlaybackControl::scale() const
{
    // The axis fills the gap between the buttons. At a width of 460 with buttons of 40, left is 40
    // and length is 300, which makes a division 25 pixels wide.
    const int left = pBtn_Backward->width();
    const int rightButtons = pBtn_TimeSpan->width() + pBtn_Forward->width() + pBtn_DatePicker->width();
    return {left, width() - left - rightButtons, g_timeSpanMinutes.at(m_timeSpanIndex), m_curTime};
}

void WgtPlaybackControl::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(backgroundColour));
    // On a narrow bar the length can be zero or negative, and the conversions divide by it.
    if (!scale().isUsable())
        return;
    paintRegions(painter);
    paintScale(painter);
}

void WgtPlaybackControl::paintRegions(QPainter &painter) const
{
    const TimeScale scale = this->scale();
    const auto paintBand = [&](const SPECIFIC_REGION &region, QRgb colour) {
        // Clipping is done in 64 bits, because a region far from the shown time can lie beyond the
        // range of int. A region wholly off the scale ends with start >= end and is skipped.
        const qint64 start = std::max<qint64>(scale.xOf(region.startTime), scale.left + 1);
        const qint64 end = std::min<qint64>(scale.xOf(region.endTime), scale.right() - 1);
        if (start < end)
            painter.fillRect(int(start), 0, int(end - start), baseline, QColor(colour));
    };
    for (const SPECIFIC_REGION &section : m_vctTimeSection)
        paintBand(section, sectionColour);

    if (!m_bEventColorByType) {
        for (const SPECIFIC_REGION &event : m_vctEventSection)
            paintBand(event, sectionColour);
        return;
    }
    // Colours are the outer loop, so that their order decides what is on top, not the order of the
    // events: type 9 covers type 2.
    for (const auto &[type, colour] : eventColours) {
        for (const SPECIFIC_REGION &event : m_vctEventSection) {
            if (event.type == type)
                paintBand(event, colour);
        }
    }
}

void WgtPlaybackControl::paintScale(QPainter &painter) const
{
    const TimeScale scale = this->scale();
    // Ticks lie at multiples of a division since the epoch. With 60 minutes per division and a
    // length of 300, a time 15 minutes past a tick puts that tick 6 pixels left of the centre.
    const qint64 sinceTick = m_curTime % scale.divisionMs();
    const int tickX = scale.centre() - int(sinceTick * scale.length / TimeScale::divisions / scale.divisionMs());
    const QDateTime tickTime = clockTime(m_curTime - sinceTick);

    QFont labelFont;
    labelFont.setPixelSize(10);
    painter.setFont(labelFont);
    painter.setPen(QColor(lineColour));
    painter.drawLine(0, baseline, width(), baseline);
    // tickX is less than one division left of the centre, or on it, so tick -6 would fall on or
    // beyond the left edge.
    for (int tick = -5; tick <= 6; ++tick) {
        const int x = tickX + tick * scale.length / TimeScale::divisions;
        painter.setPen(QColor(lineColour));
        painter.drawLine(x, baseline, x, baseline + 4);
        painter.setPen(QColor(labelColour));
        // The rectangle is one pixel wide, which centres the label on its tick; TextDontClip lets
        // it reach out on both sides.
        painter.drawText(QRect(x, labelTop, 1, height() - labelTop), Qt::AlignHCenter | Qt::TextDontClip,
                         tickTime.addMSecs(tick * scale.divisionMs()).toString("HH:mm"));
    }
    painter.drawText(rect().adjusted(0, labelTop, -8, 0), Qt::AlignRight, foreignZoneOf(tickTime));
    painter.drawPixmap(scale.centre() - 4, 0, m_pixCenterLine);
}

int WgtPlaybackControl::eventTypeAtCurrentTime() const
{
    for (auto event = m_vctEventSection.rbegin(); event != m_vctEventSection.rend(); ++event) {
        // Going backwards, the search ends at the first event that is already over, so it relies
        // on events in order of time.
        if (event->endTime < m_curTime)
            break;
        if (event->startTime < m_curTime)
            return event->type;
    }
    return 0;
}

void WgtPlaybackControl::showTipAbove(int x)
{
    m_pTimelineTip->move(mapToGlobal({x - m_pTimelineTip->width() / 2, -m_pTimelineTip->height()}));
    m_pTimelineTip->show();
}

void WgtPlaybackControl::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || m_bDragging || !scale().isUsable())
        return;
    m_bDragging = true;
    m_pressPos = event->pos();
    m_pressTime = m_curTime;
    m_pTimelineTip->setTime(clockTime(m_curTime));
    m_pTimelineTip->setEventType(eventTypeAtCurrentTime());
    showTipAbove(scale().centre());
    setCursor(Qt::ClosedHandCursor);
}

void WgtPlaybackControl::mouseMoveEvent(QMouseEvent *event)
{
    const TimeScale scale = this->scale();
    if (!scale.isUsable())
        return;
    const QPoint position(qBound(scale.left, event->x(), scale.right()), qBound(0, event->y(), height()));
    if (!m_bDragging)
        return hoverAt(position.x());
    // Puts a pointer that was dragged off the scale back to its edge.
    if (position != event->pos())
        QCursor::setPos(mapToGlobal(position));
    dragTo(position.x());
}

void WgtPlaybackControl::dragTo(int x)
{
    // Measured from the press, so rounding doesn't add up over many moves. Dragging right goes
    // back in time: at a length of 300 and 60 minutes per division, 25 pixels give -3600000 ms, an
    // hour earlier.
    const qint64 time = withinDay(m_pressTime + scale().durationOf(m_pressPos.x() - x));
    if (time < earliestTime || time == m_curTime)
        return;
    m_curTime = time;
    m_pTimelineTip->setEventType(eventTypeAtCurrentTime());
    m_pTimelineTip->setTime(clockTime(m_curTime));
    update();
}

void WgtPlaybackControl::hoverAt(int x)
{
    // Here the scale stands still, so right of the centre is later.
    const qint64 time = m_curTime + scale().durationOf(x - scale().centre());
    for (const SPECIFIC_REGION &event : m_vctEventSection) {
        if (event.startTime <= time && time <= event.endTime) {
            // The tip tells when the event began, not the time under the pointer.
            m_pTimelineTip->setTime(clockTime(event.startTime));
            m_pTimelineTip->setEventType(event.type);
            return showTipAbove(x);
        }
    }
    m_pTimelineTip->hide();
}

void WgtPlaybackControl::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || !m_bDragging)
        return;
    endDrag();
    // A press without a change of time must not disturb the playback.
    if (m_curTime != m_pressTime)
        seekToCurrentTime();
}

// Also runs when there is no drag, and then hides the tip of a hovered event.
void WgtPlaybackControl::endDrag()
{
    m_bDragging = false;
    setCursor(Qt::ArrowCursor);
    m_pTimelineTip->hide();
}

void WgtPlaybackControl::wheelEvent(QWheelEvent *event)
{
    const QPoint turn = event->angleDelta();
    // One wheel event changes the zoom by one index, however far it turned; onChangeTimeSpan()
    // limits the index.
    onChangeTimeSpan(m_timeSpanIndex + (turn.x() + turn.y() > 0 ? 1 : -1));
}

void WgtPlaybackControl::leaveEvent(QEvent *event)
{
    endDrag();
    QWidget::leaveEvent(event);
}
