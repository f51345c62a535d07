#pragma once

#include <xcb/xcb.h>

#include <cstdlib>

namespace tour {

// Counts how often a program has asked the window manager to move a window that the mouse drags.
class SystemMoves
{
public:
    SystemMoves() : m_connection(xcb_connect(nullptr, nullptr))
    {
        const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(m_connection)).data->root;
        const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
        xcb_change_window_attributes(m_connection, root, XCB_CW_EVENT_MASK, &events);
        const char name[] = "_NET_WM_MOVERESIZE";
        auto *atom =
            xcb_intern_atom_reply(m_connection, xcb_intern_atom(m_connection, 0, sizeof(name) - 1, name), nullptr);
        m_request = atom->atom;
        free(atom);
    }
    ~SystemMoves() { xcb_disconnect(m_connection); }

    // Those since the last call.
    int take()
    {
        int count = 0;
        while (xcb_generic_event_t *event = xcb_poll_for_event(m_connection)) {
            count += (event->response_type & 0x7f) == XCB_CLIENT_MESSAGE &&
                     reinterpret_cast<xcb_client_message_event_t *>(event)->type == m_request;
            free(event);
        }
        return count;
    }

private:
    xcb_connection_t *const m_connection;
    xcb_atom_t m_request;
};

} // namespace tour
