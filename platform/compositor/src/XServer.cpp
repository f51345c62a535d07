/*
 * Wraps three exchanges with the X server: two questions that block until the reply is there, and
 * one message that is sent without waiting for an answer.
 */
#include "XServer.h"

#include <QX11Info>

#include <algorithm>
#include <cstring>

xcb_atom_t xserver::atom(const char *name)
{
    xcb_connection_t *const server = QX11Info::connection();
    const auto cookie = xcb_intern_atom(server, true, uint16_t(std::strlen(name)), name);
    const auto reply = own(xcb_intern_atom_reply(server, cookie, nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

std::vector<uint32_t> xserver::property(xcb_window_t window, xcb_atom_t name, xcb_atom_t type)
{
    // The request counts in units of four bytes, so a longer property is cut off after 4096 bytes.
    constexpr uint32_t mostValues = 1024;
    xcb_connection_t *const server = QX11Info::connection();
    const auto cookie = xcb_get_property(server, false, window, name, type, 0, mostValues);
    const auto reply = own(xcb_get_property_reply(server, cookie, nullptr));
    // A missing property has format 0.
    if (!reply || reply->format != 32)
        return {};
    const auto *first = static_cast<const uint32_t *>(xcb_get_property_value(reply.get()));
    return {first, first + reply->value_len};
}

void xserver::askWindowManager(xcb_window_t window, xcb_atom_t request, const std::array<uint32_t, 5> &values)
{
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = window;
    message.type = request;
    std::copy(values.begin(), values.end(), message.data.data32);
    // It goes to the root window, where window managers listen with these two masks;
    // `message.window` names the window concerned.
    xcb_send_event(QX11Info::connection(), false, xcb_window_t(QX11Info::appRootWindow()),
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char *>(&message));
    // Xcb buffers requests, so without this the message could stay in the process.
    xcb_flush(QX11Info::connection());
}
