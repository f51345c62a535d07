/*
 * Starts or joins an X server, opens test windows on it through XCB and reads their pixels back,
 * from which the number of the footage frame on show is found. The constructor sets DISPLAY before
 * it connects, as the connection goes to the server named there. Requests that change a window
 * pass through Impl::waitFor, so the server has handled them when the method returns, and an X
 * error becomes an exception. Reading is gentler: a window that cannot be captured gives an empty
 * screenshot.
 */
#include <TestScreen/Screen.h>

#include <xcb/xcb.h>

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace testbed {
namespace {

// XCB allocates replies and errors with malloc and leaves them to the caller. A null reply gives
// an empty pointer, which callers test.
template <typename Reply>
auto owned(Reply *reply)
{
    return std::unique_ptr<Reply, void (*)(void *)>(reply, free);
}

pid_t startXvfb(bool hasSharedMemory)
{
    int ends[2];
    // Both ends close when Xvfb is executed, but the copy that dup2 makes as its standard output
    // stays open.
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("no pipe for Xvfb");
    const pid_t server = fork();
    if (server == 0) {
        // Ends Xvfb even if the test program dies without running any destructor.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        dup2(ends[1], STDOUT_FILENO);
        dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
        // With shared memory, the first nullptr ends the argument list early and "MIT-SHM" behind
        // it is ignored. Otherwise the list goes on with "-extension MIT-SHM".
        execlp("Xvfb", "Xvfb", "-displayfd", "1", "-screen", "0", "1920x1080x24", "-nolisten", "tcp", "-noreset",
               "-extension", "GLX", hasSharedMemory ? nullptr : "-extension", "MIT-SHM", nullptr);
        // Reached only when Xvfb cannot be executed. The pipe then closes without a digit, which
        // the parent reports.
        _exit(127);
    }
    // While the parent held this end open, read would never see the end of the pipe if Xvfb
    // failed.
    close(ends[1]);
    std::string display = ":";
    // Xvfb writes its display number and a newline once it accepts clients, so this also waits for
    // its start. "99\n" gives ":99".
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';)
        display += digit;
    close(ends[0]);
    if (display == ":")
        throw std::runtime_error("Xvfb does not start");
    setenv("DISPLAY", display.c_str(), 1);
    return server;
}

xcb_visualid_t visualWithAlpha(const xcb_screen_t *screen)
{
    for (auto depth = xcb_screen_allowed_depths_iterator(screen); depth.rem; xcb_depth_next(&depth)) {
        if (depth.data->depth == 32 && depth.data->visuals_len > 0)
            return xcb_depth_visuals(depth.data)->visual_id;
    }
    throw std::runtime_error("the screen has no 32-bit visual");
}

} // namespace

std::optional<footage::FrameMark> Screenshot::mark() const
{
    // The last argument is the length of a row in bytes; rows follow each other without padding.
    return footage::readMark(pixels.data(), width, height, width * 4);
}

struct Screen::Impl
{
    pid_t server = 0;
    xcb_connection_t *connection = nullptr;

    ~Impl()
    {
        // Xvfb may get the signal just before it waits for its clients. It then sleeps on until one of them does
        // something, like leaving it.
        if (server > 0)
            kill(server, SIGTERM);
        xcb_disconnect(connection);
        if (server > 0)
            waitpid(server, nullptr, 0);
    }

    void waitFor(xcb_void_cookie_t request) const
    {
        // Waits for the server's answer; null means success. It works only for requests sent with
        // a "_checked" function.
        if (const auto error = owned(xcb_request_check(connection, request)))
            throw std::runtime_error("X error " + std::to_string(error->error_code));
    }
};

Screen::Screen(Kind kind) : m_impl(std::make_unique<Impl>())
{
    if (kind != Existing)
        m_impl->server = startXvfb(kind == Virtual);
    // xcb_connect doesn't return null on failure, so the connection must be asked for its error.
    m_impl->connection = xcb_connect(nullptr, nullptr);
    if (xcb_connection_has_error(m_impl->connection))
        throw std::runtime_error("no connection to the X server");
}

Screen::~Screen() = default;

uintptr_t Screen::createWindow(int x, int y, int width, int height, uintptr_t parent, bool hasAlpha)
{
    xcb_connection_t *connection = m_impl->connection;
    const xcb_screen_t *screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
    const xcb_visualid_t visual = hasAlpha ? visualWithAlpha(screen) : screen->root_visual;
    const xcb_colormap_t colours = xcb_generate_id(connection);
    xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colours, screen->root, visual);

    const xcb_window_t window = xcb_generate_id(connection);
    // The values must follow the order of the mask's bits: background, border, colour map. A
    // window whose depth differs from its parent's needs a border and a colour map of its own, or
    // the server refuses it.
    const uint32_t values[] = {0x000060, 0, colours};
    m_impl->waitFor(xcb_create_window_checked(
        connection, hasAlpha ? 32 : screen->root_depth, window, parent ? xcb_window_t(parent) : screen->root,
        int16_t(x), int16_t(y), uint16_t(width), uint16_t(height), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, visual,
        XCB_CW_BACK_PIXEL | XCB_CW_BORDER_PIXEL | XCB_CW_COLORMAP, values));
    setVisible(window, true);
    return window;
}

void Screen::resize(uintptr_t window, int width, int height)
{
    const uint32_t values[] = {uint32_t(width), uint32_t(height)};
    m_impl->waitFor(xcb_configure_window_checked(m_impl->connection, window,
                                                 XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values));
}

void Screen::setVisible(uintptr_t window, bool visible)
{
    m_impl->waitFor((visible ? xcb_map_window_checked : xcb_unmap_window_checked)(m_impl->connection, window));
}

void Screen::destroy(uintptr_t window)
{
    m_impl->waitFor(xcb_destroy_window_checked(m_impl->connection, window));
}

Screenshot Screen::capture(uintptr_t window) const
{
    xcb_connection_t *connection = m_impl->connection;
    const auto geometry = owned(xcb_get_geometry_reply(connection, xcb_get_geometry(connection, window), nullptr));
    if (!geometry)
        return {};
    const auto request =
        xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, window, 0, 0, geometry->width, geometry->height, ~0u);
    const auto image = owned(xcb_get_image_reply(connection, request, nullptr));
    Screenshot shot{geometry->width, geometry->height, std::vector<uint32_t>(geometry->width * geometry->height)};
    // There is no image of an unmapped window. The length also differs if the window was resized
    // after its geometry was read, or if a pixel doesn't take four bytes.
    if (!image || size_t(xcb_get_image_data_length(image.get())) != shot.pixels.size() * 4)
        return {};
    std::memcpy(shot.pixels.data(), xcb_get_image_data(image.get()), shot.pixels.size() * 4);
    // Below depth 32 the top byte means nothing, so it is made opaque: 0x00000060 becomes
    // 0xFF000060.
    if (image->depth != 32) {
        for (uint32_t &pixel : shot.pixels)
            pixel |= 0xFF000000;
    }
    return shot;
}

int Screen::frameNumber(uintptr_t window) const
{
    const auto mark = capture(window).mark();
    return mark ? mark->number : -1;
}

} // namespace testbed
