#pragma once

#include <xcb/xcb.h>

#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <vector>

// Requests to the X server and to the window manager, on Qt's connection.
namespace xserver {

struct Free
{
    void operator()(void *reply) const { std::free(reply); }
};

template <class Reply>
std::unique_ptr<Reply, Free> own(Reply *reply)
{
    return std::unique_ptr<Reply, Free>(reply);
}

// XCB_ATOM_NONE when no program uses that name.
xcb_atom_t atom(const char *name);

// Empty when the window lacks it.
std::vector<uint32_t> property(xcb_window_t window, xcb_atom_t name, xcb_atom_t type);

void askWindowManager(xcb_window_t window, xcb_atom_t request, const std::array<uint32_t, 5> &values);

} // namespace xserver
