/*
 * Manages a bare X window inside a widget by sending raw requests over Qt's connection. m_id
 * starts as the host's id and stays so outside X11; this equality marks that there is no window of
 * our own, and makes place(), setVisible() and the destructor send nothing. Windows that were
 * created are listed in allWindows, from which areasWithin() adds up what they cover. Requests are
 * flushed at the end of each change, since nothing else here would send them promptly.
 */
#include <PlatformCompositor/ChildWindow.h>

#include <QX11Info>

#include <xcb/shape.h>

#include <cstdlib>
#include <set>
#include <vector>

namespace compositor {

namespace {

// Qt's own connection, so that the server handles our requests in order with those for the host. Null on other
// platforms, where drawing into the host has to do.
xcb_connection_t *connection()
{
    return QX11Info::isPlatformX11() ? QX11Info::connection() : nullptr;
}

std::set<const ChildWindow *> allWindows; // used by the GUI thread only

std::vector<xcb_rectangle_t> toRectangles(const QRegion &region, double scale)
{
    std::vector<xcb_rectangle_t> rectangles;
    for (const QRect &rect : region) {
        // Each number is cut to whole pixels by itself: at a scale of 1.5, an x of 3 becomes 4 and
        // a width of 5 becomes 7.
        rectangles.push_back({int16_t(rect.x() * scale), int16_t(rect.y() * scale), uint16_t(rect.width() * scale),
                              uint16_t(rect.height() * scale)});
    }
    return rectangles;
}

} // namespace

ChildWindow::ChildWindow(QWidget *host) : m_host(host), m_hostId(host->winId()), m_id(m_hostId)
{
    xcb_connection_t *const server = connection();
    if (!server)
        return;
    const uint32_t window = xcb_generate_id(server);
    const uint32_t gravity = XCB_GRAVITY_NORTH_WEST; // keeps the picture until the player has drawn the new size
    xcb_create_window(server, XCB_COPY_FROM_PARENT, window, uint32_t(m_hostId), 0, 0, 1, 1, 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_BIT_GRAVITY, &gravity);
    // X puts a new window above its siblings, so it has to be lowered.
    const uint32_t below = XCB_STACK_MODE_BELOW;
    xcb_configure_window(server, window, XCB_CONFIG_WINDOW_STACK_MODE, &below);
    // An input shape without rectangles lets the pointer's events through to the host.
    xcb_shape_rectangles(server, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED, window, 0, 0, 0,
                         nullptr);
    // The server handles a connection's requests in order, so any reply proves that the window
    // exists and that other connections can use its id. The answer itself is not needed.
    free(xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr));
    m_id = window;
    allWindows.insert(this);
}

ChildWindow::~ChildWindow()
{
    allWindows.erase(this);
    // If the host's native window has gone, the server has destroyed this one along with it.
    if (isValid() && m_id != m_hostId) {
        xcb_destroy_window(connection(), uint32_t(m_id));
        xcb_flush(connection());
    }
}

bool ChildWindow::isValid() const
{
    // Unlike winId(), internalWinId() doesn't create a native window when there is none.
    return m_host && m_host->internalWinId() == m_hostId;
}

void ChildWindow::place(const QRect &rect, const QRegion &holes)
{
    if (!isValid() || m_id == m_hostId || (rect == m_rect && holes == m_holes))
        return;
    m_rect = rect;
    m_holes = holes;
    const uint32_t window = uint32_t(m_id);
    const double scale = m_host->devicePixelRatioF();
    // Positions may be negative. They go through int, since converting a negative double straight
    // to an unsigned type is undefined.
    const uint32_t geometry[] = {uint32_t(int(rect.x() * scale)), uint32_t(int(rect.y() * scale)),
                                 uint32_t(rect.width() * scale), uint32_t(rect.height() * scale)};
    xcb_configure_window(connection(), window,
                         XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         geometry);
    // The shape is relative to the window's own corner: with the window at (100, 50), a hole at
    // (120, 60) is cut out at (20, 10).
    const std::vector<xcb_rectangle_t> shape = toRectangles((QRegion(rect) - holes).translated(-rect.topLeft()), scale);
    xcb_shape_rectangles(connection(), XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, XCB_CLIP_ORDERING_UNSORTED, window, 0,
                         0, uint32_t(shape.size()), shape.data());
    xcb_flush(connection());
}

void ChildWindow::setVisible(bool isVisible)
{
    if (!isValid() || m_id == m_hostId)
        return;
    m_isVisible = isVisible;
    if (isVisible)
        xcb_map_window(connection(), uint32_t(m_id));
    else
        xcb_unmap_window(connection(), uint32_t(m_id));
    xcb_flush(connection());
}

QRegion ChildWindow::areasWithin(const QWidget *window)
{
    QRegion areas;
    for (const ChildWindow *child : allWindows) {
        // m_isVisible holds only what setVisible() was told, so the host's visibility is checked
        // separately.
        if (child->m_isVisible && child->isValid() && child->m_host->isVisible() && child->m_host->window() == window)
            areas += (QRegion(child->m_rect) - child->m_holes).translated(child->m_host->mapToGlobal({0, 0}));
    }
    return areas;
}

} // namespace compositor
