/*
 * Turns the mouse events of one frameless window into moves, resizes and cursor shapes.
 * handleEvent() sends a left press to press(), which records the grabbed edges, the title hit and
 * the cursor's offset; moves then go to drag() until release() clears the grab. While the button
 * is up, moves update the cursor shape instead. With a rubber band in use, a drag changes the
 * outline, and release() gives its rectangle to the window. Window geometry includes the shadow,
 * whereas edge tests and the outline use the visible rectangle.
 */
#include "WidgetData.h"

#include <Fennick/WindowDrag.h>

#include <QHoverEvent>
#include <QMouseEvent>

#include <utility>

namespace Fennick {
namespace {

bool isBetween(int size, int minimum, int maximum)
{
    return minimum <= size && size <= maximum;
}

} // namespace

WidgetData::WidgetData(const FramelessSettings &settings, QWidget *widget, QWidget *shadowContainer)
    : m_settings(settings), m_widget(widget), m_shadowContainer(shadowContainer)
{
    widget->setMouseTracking(true);
    widget->setAttribute(Qt::WA_Hover);
    if (shadowContainer)
        m_savedMargins = shadowContainer->contentsMargins();
    updateRubberBand();
}

WidgetData::~WidgetData()
{
    // The QPointer is null when the widget was destroyed first; then there is nothing to reset.
    if (!m_widget)
        return;
    m_widget->setMouseTracking(false);
    m_widget->setAttribute(Qt::WA_Hover, false);
}

void WidgetData::handleEvent(QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        if (const auto &mouse = static_cast<const QMouseEvent &>(*event); mouse.button() == Qt::LeftButton)
            press(mouse);
        break;
    case QEvent::MouseButtonRelease:
        if (static_cast<const QMouseEvent *>(event)->button() == Qt::LeftButton)
            release();
        break;
    case QEvent::MouseMove:
        if (const auto &mouse = static_cast<const QMouseEvent &>(*event); m_leftButtonPressed)
            drag(mouse);
        else
            updateCursorShape(mouse.globalPos());
        break;
    case QEvent::HoverMove:
        // Hover positions count from the widget, but the edge zones are tested in screen
        // coordinates.
        if (!m_leftButtonPressed)
            updateCursorShape(m_widget->mapToGlobal(static_cast<const QHoverEvent *>(event)->pos()));
        break;
    case QEvent::Leave:
        if (!m_leftButtonPressed)
            m_widget->unsetCursor();
        break;
    default:
        break;
    }
}

void WidgetData::setShadowWidth(int width)
{
    m_shadowWidth = width;
    // A width of 0 leaves the title offset at the last positive width, so that
    // restoreUnderCursor() can still add it.
    if (width > 0)
        m_titleTopOffset = width;
}

// Has to run after an outline setting changes: press(), resizeTo() and moveTo() use the band
// without a null check when their setting is on.
void WidgetData::updateRubberBand()
{
    if (!m_settings.rubberBandOnMove && !m_settings.rubberBandOnResize)
        m_rubberBand.reset();
    else if (!m_rubberBand)
        m_rubberBand = std::make_unique<QRubberBand>(QRubberBand::Rectangle);
}

void WidgetData::press(const QMouseEvent &event)
{
    const QRect frame = m_widget->frameGeometry();
    const QRect visible = withoutShadow(frame);
    m_leftButtonPressed = true;
    // event.y() counts from the top of the widget, shadow included. With an offset of 10 and a
    // title height of 30, y 39 hits the title and y 40 does not.
    m_titlePressed =
        !m_widget->isFullScreen() && event.y() < m_titleTopOffset + static_cast<int>(FramelessSettings::titleHeight);
    m_pressZones = {};
    if (m_settings.widgetResizable && !hasFixedPlace())
        m_pressZones = WindowEdgeZones::at(event.globalPos(), visible, FramelessSettings::borderWidth);
    m_restoresOnMove = m_widget->isMaximized();
    // A press on a maximised window keeps the margins saved earlier, which restoreUnderCursor()
    // puts back.
    if (m_shadowContainer && !m_restoresOnMove)
        m_savedMargins = m_shadowContainer->contentsMargins();
    m_dragSize = frame.size();
    m_dragOffset = event.globalPos() - frame.topLeft();
    m_pressRatio = double(m_dragOffset.x()) / visible.width();
    m_rightDistance = frame.width() - m_dragOffset.x();

    // A grabbed edge decides which setting counts. A maximised window gets no outline yet;
    // moveTo() shows it after restoring.
    const bool showsOutline =
        m_pressZones.edges() ? m_settings.rubberBandOnResize : m_settings.rubberBandOnMove && !hasFixedPlace();
    if (showsOutline) {
        m_rubberBand->setGeometry(visible);
        m_rubberBand->show();
    }
}

void WidgetData::release()
{
    m_leftButtonPressed = false;
    m_titlePressed = false;
    m_pressZones = {};
    // A visible band means that the window has yet to take the dragged rectangle.
    if (m_rubberBand && m_rubberBand->isVisible()) {
        m_rubberBand->hide();
        m_widget->setGeometry(withShadow(m_rubberBand->geometry()));
    }
}

// A grabbed edge goes before the title strip. Once the desktop has taken over the move, release()
// ends the drag here, or later mouse moves would move the window as well. With the move outline
// on, the desktop is not asked.
void WidgetData::drag(const QMouseEvent &event)
{
    if (m_pressZones.edges() && !hasFixedPlace())
        return resizeTo(event.globalPos());
    if (!m_settings.widgetMovable || !m_titlePressed)
        return;
    // A maximised window first takes its normal size back, which not every desktop would see to.
    if (!m_restoresOnMove && !m_settings.rubberBandOnMove && startSystemMove(m_widget, event, m_dragOffset))
        release();
    else
        moveTo(event.globalPos());
}

void WidgetData::updateCursorShape(const QPoint &cursor)
{
    if (!m_settings.widgetResizable)
        return;
    if (hasFixedPlace()) {
        if (m_cursorShapeChanged)
            m_widget->unsetCursor();
        return;
    }

    const auto zones =
        WindowEdgeZones::at(cursor, withoutShadow(m_widget->frameGeometry()), FramelessSettings::borderWidth);
    if (zones.edges()) {
        // Corners are tested first, because a corner also sets the flag of its left or right edge.
        if (zones.topLeft() || zones.bottomRight())
            m_widget->setCursor(Qt::SizeFDiagCursor);
        else if (zones.topRight() || zones.bottomLeft())
            m_widget->setCursor(Qt::SizeBDiagCursor);
        else if (zones.left || zones.right)
            m_widget->setCursor(Qt::SizeHorCursor);
        else
            m_widget->setCursor(Qt::SizeVerCursor);
        m_cursorShapeChanged = true;
    } else if (m_cursorShapeChanged) {
        m_widget->unsetCursor();
        m_cursorShapeChanged = false;
    }
}

void WidgetData::resizeTo(const QPoint &cursor)
{
    const bool outline = m_settings.rubberBandOnResize;
    // The window keeps its geometry until the release, so an outline drag continues from the band.
    // An axis refused below then keeps the outline's last size.
    const QRect old = outline ? withShadow(m_rubberBand->geometry()) : m_widget->frameGeometry();
    QRect frame = old;
    // The cursor marks the visible edge, and the frame reaches further out by the shadow: with a
    // shadow of 10, a cursor at x 200 puts the left of the frame at 190.
    if (m_pressZones.left)
        frame.setLeft(cursor.x() - m_shadowWidth);
    else if (m_pressZones.right)
        frame.setRight(cursor.x() + m_shadowWidth);
    if (m_pressZones.top)
        frame.setTop(cursor.y() - m_shadowWidth);
    else if (m_pressZones.bottom)
        frame.setBottom(cursor.y() + m_shadowWidth);
    // The cursor has passed the opposite edge, so this step is dropped.
    if (!frame.isValid())
        return;

    // An axis on which the window cannot have that size is left unchanged; otherwise the opposite edge would move.
    if (!isBetween(frame.width(), m_widget->minimumWidth(), m_widget->maximumWidth())) {
        // With a minimum width of 300 and an old frame from x 100 to 499, a new left of 250 leaves
        // a width of 250, so the left returns to 100.
        frame.setLeft(old.left());
        frame.setRight(old.right());
    }
    if (!isBetween(frame.height(), m_widget->minimumHeight(), m_widget->maximumHeight())) {
        frame.setTop(old.top());
        frame.setBottom(old.bottom());
    }

    if (outline)
        m_rubberBand->setGeometry(withoutShadow(frame));
    else
        m_widget->setGeometry(frame);
}

void WidgetData::moveTo(const QPoint &cursor)
{
    // Only the first move after a press on a maximised window restores it. This comes before the
    // frame is computed, since restoring changes both the drag offset and the drag size.
    const bool restores = std::exchange(m_restoresOnMove, false);
    if (restores)
        restoreUnderCursor();

    const QRect frame(cursor - m_dragOffset, m_dragSize);
    const bool outline = m_settings.rubberBandOnMove;
    if (outline) {
        m_rubberBand->setGeometry(withoutShadow(frame));
        m_rubberBand->show();
    }
    // The size is given too: what Qt knows of it may still be from the time before the window was restored.
    if (!outline || restores)
        m_widget->setGeometry(frame);
}

// Gives a maximised window its normal size back, with the cursor at the same relative place of its title.
void WidgetData::restoreUnderCursor()
{
    m_dragSize = m_widget->normalGeometry().size();
    // Near the right end the distance from the right is kept, near the left end the offset from
    // the left, and between them the ratio. Without a shadow, a press at x 960 of 1920 gives 0.5,
    // hence 400 in a window 800 wide; a press at 1800 keeps its 120 from the right, hence 680.
    if (m_pressRatio >= 0.7)
        m_dragOffset.setX(m_dragSize.width() - m_rightDistance);
    else if (m_pressRatio > 0.3)
        m_dragOffset.setX(static_cast<int>(m_dragSize.width() * m_pressRatio));
    m_dragOffset.ry() += m_titleTopOffset;
    if (m_shadowContainer)
        m_shadowContainer->setContentsMargins(m_savedMargins);
    m_widget->showNormal();
}

bool WidgetData::hasFixedPlace() const
{
    return m_widget->isMaximized() || m_widget->isFullScreen();
}

QRect WidgetData::withoutShadow(const QRect &frame) const
{
    return frame.marginsRemoved({m_shadowWidth, m_shadowWidth, m_shadowWidth, m_shadowWidth});
}

QRect WidgetData::withShadow(const QRect &visible) const
{
    return visible.marginsAdded({m_shadowWidth, m_shadowWidth, m_shadowWidth, m_shadowWidth});
}

} // namespace Fennick
