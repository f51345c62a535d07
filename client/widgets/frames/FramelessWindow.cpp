/*
 * Gives a dialog without a system frame its own edges and title bar. hitTest() turns a point into
 * an area, and the cursor, a press and a double-click all go by its answer. A press on an edge
 * hands the resize to the window system, while one on the caption starts a drag that mouse moves
 * follow until the release.
 */
#include "widgets/frames/FramelessWindow.h"

#include "widgets/frames/Translucency.h"

#include <QMouseEvent>
#include <QWindow>

#include <algorithm>

FramelessWindow::FramelessWindow(QWidget *parent) : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint)
{
    makeTranslucent(this, shadowWidth);
    setAttribute(Qt::WA_Hover);
    setResizable(true);
}

void FramelessWindow::setResizable(bool resizable)
{
    m_resizable = resizable;
    setWindowFlag(Qt::WindowMaximizeButtonHint, resizable);
}

void FramelessWindow::setResizeBorderWidth(int width)
{
    // A width of 0 would make the bands empty, and no edge could be grabbed.
    m_borderWidth = std::max(width, 1);
}

void FramelessWindow::setTitleBar(QWidget *titleBar)
{
    m_titleBar = titleBar;
}

void FramelessWindow::addCaptionWidget(QWidget *widget)
{
    if (widget && !m_captionWidgets.contains(widget))
        m_captionWidgets.append(widget);
}

// Edges are tested before the caption, so the topmost strip of a title bar at the window's edge
// resizes instead of dragging. A point in both the top and the left band gives HitTopLeft.
FramelessWindow::HitArea FramelessWindow::hitTest(const QPointF &point) const
{
    const Qt::Edges edges = edgesAt(point);
    const bool left = edges & Qt::LeftEdge, right = edges & Qt::RightEdge;
    if (edges & Qt::TopEdge)
        return right ? HitTopRight : left ? HitTopLeft : HitTop;
    if (edges & Qt::BottomEdge)
        return right ? HitBottomRight : left ? HitBottomLeft : HitBottom;
    if (edges)
        return right ? HitRight : HitLeft;
    return isCaption({int(point.x()), int(point.y())}) ? HitCaption : HitNothing;
}

// Where the bands of a tiny window overlap, right wins over left and top over bottom.
Qt::Edges FramelessWindow::edgesAt(const QPointF &point) const
{
    Qt::Edges edges;
    if (!m_resizable)
        return edges;

    // The border is in physical pixels but the point is not: a width of 5 at a scale of 1.25 gives
    // a band of 4.
    const qreal band = m_borderWidth / devicePixelRatioF();
    const auto inBand = [band](qreal value, qreal start) { return value >= start && value < start + band; };
    // Equal limits mean a fixed width, where a resize cursor would promise something that cannot
    // happen. The height is judged separately below.
    if (minimumWidth() != maximumWidth()) {
        if (inBand(point.x(), width() - band))
            edges |= Qt::RightEdge;
        else if (inBand(point.x(), 0))
            edges |= Qt::LeftEdge;
    }
    if (minimumHeight() != maximumHeight()) {
        if (inBand(point.y(), 0))
            edges |= Qt::TopEdge;
        else if (inBand(point.y(), height() - band))
            edges |= Qt::BottomEdge;
    }
    return edges;
}

bool FramelessWindow::isCaption(const QPoint &point) const
{
    if (!m_titleBar)
        return false;
    // The way over screen coordinates works however deeply the title bar is nested in the window.
    const QPoint inTitleBar = m_titleBar->mapFromGlobal(mapToGlobal(point));
    if (!m_titleBar->rect().contains(inTitleBar))
        return false;
    // childAt() returns the innermost child, so a label inside a container must itself be
    // registered. Other children, such as buttons, keep their clicks.
    QWidget *child = m_titleBar->childAt(inTitleBar);
    return !child || m_captionWidgets.contains(child);
}

void FramelessWindow::showCursorFor(HitArea area)
{
    switch (area) {
    case HitLeft:
    case HitRight:
        return setCursor(Qt::SizeHorCursor);
    case HitTop:
    case HitBottom:
        return setCursor(Qt::SizeVerCursor);
    case HitTopLeft:
    case HitBottomRight:
        return setCursor(Qt::SizeFDiagCursor);
    case HitTopRight:
    case HitBottomLeft:
        return setCursor(Qt::SizeBDiagCursor);
    default:
        return unsetCursor();
    }
}

bool FramelessWindow::event(QEvent *event)
{
    // These events come without a pressed button because the constructor sets WA_Hover.
    if (event->type() == QEvent::HoverMove) {
        showCursorFor(hitTest(static_cast<QHoverEvent *>(event)->posF()));
    } else if (event->type() == QEvent::WindowStateChange && isMaximized() != m_maximized) {
        // Minimising changes the window state too, so the signal is sent only when the maximised
        // part differs from the last known value.
        m_maximized = isMaximized();
        emit signalMax(m_maximized);
    }
    return QDialog::event(event);
}

void FramelessWindow::mousePressEvent(QMouseEvent *event)
{
    const HitArea area = event->button() == Qt::LeftButton ? hitTest(event->localPos()) : HitNothing;
    if (area == HitNothing || !windowHandle())
        QDialog::mousePressEvent(event);
    else if (area == HitCaption)
        m_drag.start(this, *event);
    else
        windowHandle()->startSystemResize(edgesAt(event->localPos()));
}

void FramelessWindow::mouseMoveEvent(QMouseEvent *event)
{
    m_drag.follow(this, *event);
}

void FramelessWindow::mouseReleaseEvent(QMouseEvent *)
{
    m_drag.end();
}

void FramelessWindow::mouseDoubleClickEvent(QMouseEvent *event)
{
    // The exclusive or flips the maximised bit alone and leaves the other states as they are. A
    // window that is not resizable ignores the double-click on its caption.
    if (m_resizable && event->button() == Qt::LeftButton && hitTest(event->localPos()) == HitCaption)
        setWindowState(windowState() ^ Qt::WindowMaximized);
    else
        QDialog::mouseDoubleClickEvent(event);
}
