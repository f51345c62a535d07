/*
 * Turns mouse input on a round pad into pan-and-tilt signals. A press starts a single-shot timer.
 * A release before it fires emits one short click; otherwise the timer emits the start of a move,
 * which the release or the hiding of the pad ends with a stop. m_direction follows the pointer and
 * also selects the highlighted sector, while m_startedMove is set only as long as a started move
 * awaits its stop.
 */
#include "WgtPtz.h"

#include "widgets/frames/Translucency.h"

#include <QIcon>
#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr int padSize = 118;
constexpr QPoint centre(59, 59);
constexpr int innerRadius = 18;
constexpr int outerRadius = 53;
constexpr int longPressMs = 500; // then the camera moves, without further commands, until the release

// Both rectangles are in the pad's own pixels.
struct Sector
{
    PTZ_DIRECTION direction;
    char letter; // in the names of its images
    QRect highlight;
    QRect arrow;
};

constexpr Sector sectors[] = {
    {PTZ_LEFT, 'l', {7, 22, 40, 73}, {16, 55, 6, 8}},
    {PTZ_UP, 'u', {22, 7, 73, 40}, {55, 16, 8, 6}},
    {PTZ_RIGHT, 'r', {72, 22, 40, 73}, {96, 55, 6, 8}},
    {PTZ_DOWN, 'd', {22, 72, 73, 40}, {55, 96, 8, 6}},
};

// A point on a diagonal belongs to the sector that follows clockwise.
PTZ_DIRECTION directionAt(QPoint position)
{
    // For example, (99, 59) gives x = 40 and y = 0. Its squared distance of 1600 lies between 18 *
    // 18 = 324 and 53 * 53 = 2809, so the result is PTZ_RIGHT.
    const int x = position.x() - centre.x();
    const int y = position.y() - centre.y();
    const int squaredDistance = x * x + y * y;
    if (squaredDistance > outerRadius * outerRadius || squaredDistance < innerRadius * innerRadius)
        return PTZ_NONE;
    // On a diagonal the first test fails and the second decides: (20, -20) gives PTZ_RIGHT, while
    // (20, 20) falls through to PTZ_DOWN.
    if (qAbs(x) > qAbs(y) || x == -y)
        return x < 0 ? PTZ_LEFT : PTZ_RIGHT;
    return y < 0 ? PTZ_UP : PTZ_DOWN;
}

} // namespace

WgtPtz::WgtPtz(QWidget *parent) : QWidget(parent, Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint)
{
    setObjectName("WgtPtz");
    makeTranslucent(this);
    setMouseTracking(true);
    setFixedSize(padSize, padSize);
    m_longPressTimer.setSingleShot(true);
    m_longPressTimer.setInterval(longPressMs);
    connect(&m_longPressTimer, &QTimer::timeout, this, &WgtPtz::slotTimeout);
}

void WgtPtz::pointAt(QPoint position)
{
    // The exchange yields the old direction, so moves within a sector cause no repaint.
    if (std::exchange(m_direction, directionAt(position)) != directionAt(position))
        update();
}

void WgtPtz::mousePressEvent(QMouseEvent *event)
{
    m_longPressTimer.start();
    pointAt(event->pos());
    QWidget::mousePressEvent(event); // closes the pad when the press is outside
}

void WgtPtz::slotTimeout()
{
    // Kept for a stop that comes when the pointer is on no sector.
    m_startedMove = m_direction;
    emit signalChangePtz(m_direction, true, false);
}

void WgtPtz::mouseReleaseEvent(QMouseEvent *event)
{
    pointAt(event->pos());
    // Has to be read before the timer is stopped. Inactive means that the hold has begun or the
    // pad was hidden.
    const bool isClick = m_longPressTimer.isActive();
    m_longPressTimer.stop();
    if (m_startedMove)
        stopMove(m_direction);
    else if (isClick)
        emit signalChangePtz(m_direction, true, true);
    QWidget::mouseReleaseEvent(event);
}

// Cameras of the second family ignore a stop without a direction.
void WgtPtz::stopMove(PTZ_DIRECTION direction)
{
    // Needs a started move. Clearing it here keeps a hide after the release from sending a second
    // stop.
    const PTZ_DIRECTION started = *std::exchange(m_startedMove, std::nullopt);
    emit signalChangePtz(direction == PTZ_NONE ? started : direction, false, false);
}

void WgtPtz::mouseMoveEvent(QMouseEvent *event)
{
    pointAt(event->pos());
    QWidget::mouseMoveEvent(event);
}

void WgtPtz::hideEvent(QHideEvent *)
{
    m_longPressTimer.stop();
    // A hidden pad may not get the release, and the camera would go on moving.
    if (m_startedMove)
        stopMove(PTZ_NONE);
}

void WgtPtz::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const auto draw = [&](const QString &image, const QRect &place) {
        QIcon(":/ptz/Assets/Image/ptz/" + image + ".png").paint(&painter, place);
    };
    draw("ptz_main", rect());
    for (const Sector &sector : sectors) {
        draw(QString("icon_%1").arg(sector.letter), sector.arrow);
        if (sector.direction == m_direction) {
            // The highlight covers the place of the arrow, so the pressed arrow is drawn after it.
            draw(QString("ptz_%1_hover").arg(sector.letter), sector.highlight);
            draw(QString("icon_%1_press").arg(sector.letter), sector.arrow);
        }
    }
}
