/*
 * Builds a top-level window without the system's frame, in which a title bar sits above a client
 * widget. The constructor nests both in a root widget, installs the title bar as event filter of
 * the window and activates the frameless helper on it. Either widget can be exchanged later
 * through replaceInLayout(), which deletes the old one. The event handlers keep the styled border
 * painted and the window marked as mapped.
 */
#include <Fennick/WinAeroShadowWindow.h>

#include <Fennick/FramelessHelper.h>
#include <Fennick/TitleBar.h>

#include "StyledWidget.h"

#include <PlatformCompositor/Compositor.h>

#include <QEvent>
#include <QVBoxLayout>

namespace Fennick {

WinAeroShadowWindow::WinAeroShadowWindow(QWidget *parent, bool aeroShadow)
    : QWidget(parent, Qt::Window), m_frameless(new FramelessHelper(this))
{
    // The style sheet below selects by this name, which also keeps the border off the child
    // widgets.
    setObjectName("WinAeroShadowWindow");
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint | Qt::WindowMinimizeButtonHint |
                   Qt::WindowMaximizeButtonHint);
    resize(800, 600);
    // Without a shadow of the desktop's, one pixel of the style sheet's border stays visible.
    const int margin = aeroShadow && compositor::isRunning() ? 0 : 1;
    setContentsMargins(margin, margin, margin, margin);
    setStyleSheet("QWidget#WinAeroShadowWindow{border:3px solid; border-color:#A0A0A0; }");

    auto *root = new QWidget(this);
    auto *windowLayout = new QVBoxLayout(this);
    windowLayout->setContentsMargins(0, 0, 0, 0);
    windowLayout->addWidget(root);

    auto *titleBar = new TitleBar(this, this, this, true);
    installEventFilter(titleBar);
    m_titleBar = titleBar;
    m_clientWidget = new QWidget(this);
    new QVBoxLayout(m_clientWidget);

    m_rootLayout = new QVBoxLayout(root);
    m_rootLayout->setContentsMargins(0, 0, 0, 0);
    m_rootLayout->setSpacing(0);
    // The title bar has index 0 and the client widget index 1; setTitleBar() and setClientWidget()
    // insert at these places.
    m_rootLayout->addWidget(m_titleBar);
    m_rootLayout->addWidget(m_clientWidget);

    m_frameless->setShadowWidth(1);
    m_frameless->activateOn(this, this);
    m_frameless->setTitleHeight(m_titleBar->height());
}

WinAeroShadowWindow::~WinAeroShadowWindow() = default;

QWidget *WinAeroShadowWindow::titleBar() const
{
    return m_titleBar;
}

QWidget *WinAeroShadowWindow::clientWidget() const
{
    return m_clientWidget;
}

void WinAeroShadowWindow::setTitleBar(QWidget *titleBar)
{
    if (!titleBar || titleBar == m_titleBar)
        return;
    // The old bar has to be removed as filter first, because replaceInLayout() overwrites
    // m_titleBar and the old bar lives on until its deferred deletion.
    removeEventFilter(m_titleBar);
    replaceInLayout(m_titleBar, titleBar, 0);
    installEventFilter(titleBar);
}

void WinAeroShadowWindow::setTitleBarHeight(int height)
{
    if (height < 0 || !m_titleBar)
        return;
    m_titleBar->setFixedHeight(height);
    m_frameless->setTitleHeight(height);
}

void WinAeroShadowWindow::setClientWidget(QWidget *widget, int left, int top, int right, int bottom)
{
    if (!widget)
        return;
    // The root layout holds the title bar too, so these margins surround both. Passing the present
    // client widget changes the margins alone.
    m_rootLayout->setContentsMargins(left, top, right, bottom);
    if (widget != m_clientWidget)
        replaceInLayout(m_clientWidget, widget, 1);
}

// Callers must rule out a widget that is already the current one, since it would be inserted again
// and then deleted. The layout gives the new widget its parent.
void WinAeroShadowWindow::replaceInLayout(QPointer<QWidget> &current, QWidget *widget, int index)
{
    if (current) {
        m_rootLayout->removeWidget(current);
        current->deleteLater();
    }
    current = widget;
    m_rootLayout->insertWidget(index, widget);
}

void WinAeroShadowWindow::setRubberBandOnMove(bool on)
{
    m_frameless->setRubberBandOnMove(on);
}

void WinAeroShadowWindow::setRubberBandOnResize(bool on)
{
    m_frameless->setRubberBandOnResize(on);
}

void WinAeroShadowWindow::paintEvent(QPaintEvent *)
{
    paintStyledBackground(this);
}

// The window keeps being painted whatever the desktop does to its frame.
void WinAeroShadowWindow::resizeEvent(QResizeEvent *event)
{
    setAttribute(Qt::WA_Mapped);
    QWidget::resizeEvent(event);
}

void WinAeroShadowWindow::showEvent(QShowEvent *event)
{
    setAttribute(Qt::WA_Mapped);
    QWidget::showEvent(event);
}

void WinAeroShadowWindow::changeEvent(QEvent *event)
{
    // Covers minimising, maximising and restoring.
    if (event->type() == QEvent::WindowStateChange)
        setAttribute(Qt::WA_Mapped);
    QWidget::changeEvent(event);
}

} // namespace Fennick
