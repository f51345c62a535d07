/*
 * Changes a window's owner in Qt and, once the window exists on the X server, in its
 * WM_TRANSIENT_FOR property. giveBack() builds on setOwner(): it also clears the minimised state,
 * at once or when the window is next shown, and renews the place on top of a visible window that
 * has the flag.
 */
#include <PlatformCompositor/Ownership.h>

#include "XServer.h"

#include <QWindow>
#include <QX11Info>

#include <xcb/xcb.h>

void compositor::setOwner(QWindow *window, QWindow *owner)
{
    window->setTransientParent(owner);
    if (!QX11Info::isPlatformX11() || !window->handle())
        return;
    xcb_connection_t *const server = QX11Info::connection();
    const auto id = xcb_window_t(window->winId());
    if (owner) {
        // Creates the owner's native window if it has none yet.
        const auto ownerId = xcb_window_t(owner->winId());
        xcb_change_property(server, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, 32, 1,
                            &ownerId);
    } else {
        xcb_delete_property(server, id, XCB_ATOM_WM_TRANSIENT_FOR);
    }
    xcb_flush(server);
}

void compositor::giveBack(QWindow *window, QWindow *owner)
{
    setOwner(window, owner);
    if (!QX11Info::isPlatformX11() || !window->handle())
        return;
    const auto restore = [=] { window->setWindowStates(window->windowStates() & ~Qt::WindowMinimized); };
    if (!window->isVisible()) { // Qt would put it on the screen, so it is restored when it is shown again
        // Stands for this one connection: deleting it disconnects, and it goes with the window at
        // the latest.
        auto *const once = new QObject(window);
        const auto restoreIfShown = [=] {
            // The signal also comes when the window is hidden, and the window may be hidden again
            // before the queued call runs. The connection then stays for the next time.
            if (!window->isVisible())
                return;
            once->deleteLater();
            restore();
        };
        // Queued, since the desktop would otherwise see the window before Qt has told its other states.
        QObject::connect(window, &QWindow::visibleChanged, once, restoreIfShown, Qt::QueuedConnection);
        return;
    }
    restore();
    if (!window->flags().testFlag(Qt::WindowStaysOnTopHint))
        return;
    constexpr uint32_t removeState = 0, addState = 1, fromProgram = 1;
    const xcb_atom_t states = xserver::atom("_NET_WM_STATE"), above = xserver::atom("_NET_WM_STATE_ABOVE");
    // Adding a state that is already set would change nothing, so it is removed first.
    for (const uint32_t action : {removeState, addState})
        xserver::askWindowManager(xcb_window_t(window->winId()), states, {action, above, 0, fromProgram});
}
