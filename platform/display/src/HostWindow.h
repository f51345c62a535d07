#pragma once

#include "Canvas.h"

#include <xcb/shm.h>

#include <optional>

namespace display {

// Copies images into a window that belongs to somebody else. The X server reads them from shared memory, or gets them
// over the connection when it runs on another machine. One thread at a time uses it.
class HostWindow
{
public:
    HostWindow(xcb_connection_t *connection, uint32_t window, int depth);
    HostWindow(const HostWindow &) = delete;
    ~HostWindow();

    // Where to draw the next image. Waits until the server has copied the previous one.
    Canvas canvas(Size size);

    // Shows what is on the canvas, without waiting for the server.
    void present();

private:
    Canvas currentCanvas();
    bool share(size_t pixelCount);
    void release();
    void waitForServer();
    void setBlackBackground();

    xcb_connection_t *const m_connection;
    const uint32_t m_window;
    const uint8_t m_depth;
    const uint32_t m_graphicsContext;

    bool m_hasBackground = false;
    Size m_size;
    uint32_t *m_shared = nullptr;
    uint32_t m_segment = XCB_NONE;                        // the server's name for m_shared
    std::vector<uint32_t> m_private;                      // in use when the server cannot share memory
    std::optional<xcb_get_input_focus_cookie_t> m_copied; // its reply follows the copying
};

} // namespace display
