#include <PlatformCompositor/SystemMove.h>

#include <QCoreApplication>
#include <QMouseEvent>
#include <QWindow>
#include <QX11Info>

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>

namespace {

// Values of _NET_WM_MOVERESIZE.
constexpr uint32_t moveWithMouse = 8;
constexpr uint32_t fromProgram = 1;

struct Free
{
    void operator()(void *reply) const { std::free(reply); }
};

template <class Reply>
std::unique_ptr<Reply, Free> own(Reply *reply)
{
    return std::unique_ptr<Reply, Free>(reply);
}

xcb_atom_t atom(xcb_connection_t *server, const char *name)
{
    const auto cookie = xcb_intern_atom(server, true, uint16_t(std::strlen(name)), name);
    const auto reply = own(xcb_intern_atom_reply(server, cookie, nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

bool isSupported(xcb_connection_t *server, xcb_window_t root, xcb_atom_t request)
{
    const auto cookie = xcb_get_property(server, false, root, atom(server, "_NET_SUPPORTED"), XCB_ATOM_ATOM, 0, 1024);
    const auto reply = own(xcb_get_property_reply(server, cookie, nullptr));
    if (!reply || request == XCB_ATOM_NONE)
        return false;
    const auto *first = static_cast<const xcb_atom_t *>(xcb_get_property_value(reply.get()));
    const auto *end = first + xcb_get_property_value_length(reply.get()) / int(sizeof(xcb_atom_t));
    return std::find(first, end, request) != end;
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
    const xcb_atom_t request = atom(server, "_NET_WM_MOVERESIZE");
    const auto corner =
        own(xcb_translate_coordinates_reply(server, xcb_translate_coordinates(server, id, root, 0, 0), nullptr));
    if (!corner || !isSupported(server, root, request))
        return false;

    const QPoint pixel = QPoint(corner->dst_x, corner->dst_y) + grip * window->devicePixelRatio();
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = id;
    message.type = request;
    message.data.data32[0] = uint32_t(pixel.x());
    message.data.data32[1] = uint32_t(pixel.y());
    message.data.data32[2] = moveWithMouse;
    message.data.data32[3] = XCB_BUTTON_INDEX_1;
    message.data.data32[4] = fromProgram;
    xcb_ungrab_pointer(server, XCB_CURRENT_TIME);
    xcb_send_event(server, false, root, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char *>(&message));
    xcb_flush(server);

    // The real release goes to the window manager.
    QCoreApplication::postEvent(window, new QMouseEvent(QEvent::MouseButtonRelease, grip, window->mapToGlobal(grip),
                                                        Qt::LeftButton, Qt::NoButton, Qt::NoModifier));
    return true;
}
