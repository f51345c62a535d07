/*
 * Hands the dragging of a window over to the window manager. startSystemMove() finds the window's
 * position, makes sure that the manager supports the request, gives up the pointer, sends the
 * request and finally posts a button release to Qt, which won't see the real one. Meanwhile
 * isButtonHeld() gets the button's state from the X server. Both need X11 and return false
 * elsewhere.
 */
#include <PlatformCompositor/SystemMove.h>

#include "XServer.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QWindow>
#include <QX11Info>

#include <algorithm>

namespace {

// Values of _NET_WM_MOVERESIZE.
constexpr uint32_t moveWithMouse = 8;
constexpr uint32_t fromProgram = 1;

bool isSupported(xcb_atom_t request)
{
    const auto root = xcb_window_t(QX11Info::appRootWindow());
    const std::vector<uint32_t> supported = xserver::property(root, xserver::atom("_NET_SUPPORTED"), XCB_ATOM_ATOM);
    // The window manager lists the requests it understands in a property of the root window.
    // Without the property the list is empty and nothing is supported.
    return request != XCB_ATOM_NONE && std::find(supported.begin(), supported.end(), request) != supported.end();
}

} // namespace

// QWindow::startSystemMove() gives the window manager a wrong position when a native child window lies under the
// pointer, as in the main window, which then jumps.
bool compositor::startSystemMove(QWindow *window, const QPoint &grip)
{
    if (!QX11Info::isPlatformX11())
        return false;
    xcb_connection_t *const server = QX11Info::connection();
    const auto root = xcb_window_t(QX11Info::appRootWindow());
    const auto id = xcb_window_t(window->winId());
    const xcb_atom_t request = xserver::atom("_NET_WM_MOVERESIZE");
    const auto corner = xserver::own(
        xcb_translate_coordinates_reply(server, xcb_translate_coordinates(server, id, root, 0, 0), nullptr));
    // Checked before anything has changed, so that the caller can still move the window in another
    // way.
    if (!corner || !isSupported(request))
        return false;

    // The corner is in pixels, the grip in Qt's units: a corner at (200, 100) and a grip of (30,
    // 10) at a ratio of 2 give (260, 120).
    const QPoint pixel = QPoint(corner->dst_x, corner->dst_y) + grip * window->devicePixelRatio();
    // The pressed button has given this client a grab of the pointer, which the window manager
    // cannot take over until it is released.
    xcb_ungrab_pointer(server, XCB_CURRENT_TIME);
    xserver::askWindowManager(
        id, request, {uint32_t(pixel.x()), uint32_t(pixel.y()), moveWithMouse, XCB_BUTTON_INDEX_1, fromProgram});

    // The real release goes to the window manager.
    QCoreApplication::postEvent(window, new QMouseEvent(QEvent::MouseButtonRelease, grip, window->mapToGlobal(grip),
                                                        Qt::LeftButton, Qt::NoButton, Qt::NoModifier));
    return true;
}

bool compositor::isButtonHeld()
{
    if (!QX11Info::isPlatformX11())
        return false;
    xcb_connection_t *const server = QX11Info::connection();
    const auto cookie = xcb_query_pointer(server, xcb_window_t(QX11Info::appRootWindow()));
    const auto reply = xserver::own(xcb_query_pointer_reply(server, cookie, nullptr));
    // Without a reply, the button counts as released.
    return reply && (reply->mask & XCB_BUTTON_MASK_1);
}
