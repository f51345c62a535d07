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
    for (const Guest &guest : m_guests) {
        if (guest.window && guest.window->transientParent() == m_fullScreen->windowHandle())
            compositor::setOwner(guest.window, guest.formerOwner);
    }
}

// This event comes when the window exists but is not on the screen yet.
bool FullScreenOwner::eventFilter(QObject *watched, QEvent *event)
{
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
    if (former && former != m_owner)
        return;
    m_guests.erase(std::remove_if(m_guests.begin(), m_guests.end(), [](const Guest &guest) { return !guest.window; }),
                   m_guests.end());
    m_guests.push_back({handle, former});
    compositor::setOwner(handle, m_fullScreen->windowHandle());
}
