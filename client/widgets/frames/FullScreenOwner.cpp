/*
 * Hands top-level windows to a full-screen window and gives them back at the end. The constructor
 * takes those already visible, then watches the whole application for widgets being shown. take()
 * decides about each and records its former owner, which the destructor uses.
 */
#include "widgets/frames/FullScreenOwner.h"

#include <PlatformCompositor/Ownership.h>

#include <QApplication>
#include <QEvent>

#include <algorithm>

FullScreenOwner::FullScreenOwner(QWidget *fullScreen)
    : QObject(fullScreen)
    , m_fullScreen(fullScreen)
    , m_owner(fullScreen->parentWidget() ? fullScreen->parentWidget()->window()->windowHandle() : nullptr)
{
    for (const QWidget *window : QApplication::topLevelWidgets()) {
        if (window->isVisible())
            take(window);
    }
    qApp->installEventFilter(this);
}

FullScreenOwner::~FullScreenOwner()
{
    for (const AdoptedWindow &window : m_adoptedWindows) {
        // A window that has been destroyed or has got another owner in the meantime is left alone.
        if (window.handle && window.handle->transientParent() == m_fullScreen->windowHandle())
            compositor::giveBack(window.handle, window.formerOwner);
    }
}

// This event comes when the window exists but is not on the screen yet.
bool FullScreenOwner::eventFilter(QObject *watched, QEvent *event)
{
    // Spontaneous show events come from the window system, for instance when a minimised window is
    // restored, and announce no new window.
    if (event->type() == QEvent::Show && !event->spontaneous() && watched->isWidgetType())
        take(static_cast<QWidget *>(watched));
    return false;
}

void FullScreenOwner::take(const QWidget *window)
{
    QWindow *const handle = window->windowHandle();
    if (!handle || !window->isWindow() || window->windowType() == Qt::Window || window == m_fullScreen)
        return;
    QWindow *const former = handle->transientParent();
    if (former && former != m_owner && !window->windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        return;
    // Drops the entries of destroyed windows, so that the list does not grow with each dialog that
    // comes and goes.
    m_adoptedWindows.erase(std::remove_if(m_adoptedWindows.begin(), m_adoptedWindows.end(),
                                          [](const AdoptedWindow &window) { return !window.handle; }),
                           m_adoptedWindows.end());
    m_adoptedWindows.push_back({handle, former});
    compositor::setOwner(handle, m_fullScreen->windowHandle());
}
