/*
 * Asks the X server which window has the keyboard. If that is a top-level window of this program,
 * but not the one Qt believes in, it is sent an imitated FocusIn event.
 */
#include <PlatformCompositor/Focus.h>

#include <QGuiApplication>
#include <QWindow>
#include <QX11Info>

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

void compositor::repeatFocusNotice()
{
    if (!QX11Info::isPlatformX11())
        return;
    xcb_connection_t *const server = QX11Info::connection();
    const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> reply(
        xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr), std::free);
    for (const QWindow *window : QGuiApplication::topLevelWindows()) {
        // The handle is checked first, because winId() would create a native window.
        if (!reply || !window->handle() || window->winId() != reply->focus || window == QGuiApplication::focusWindow())
            continue;
        union {
            xcb_focus_in_event_t event;
            char bytes[32]; // what the server reads
        } notice = {};
        notice.event.response_type = XCB_FOCUS_IN;
        notice.event.detail = XCB_NOTIFY_DETAIL_NONLINEAR;
        notice.event.event = reply->focus;
        // With an empty event mask, the event goes to the client that created the window, which is
        // Qt's connection.
        xcb_send_event(server, false, reply->focus, XCB_EVENT_MASK_NO_EVENT, notice.bytes);
        xcb_flush(server);
    }
}
