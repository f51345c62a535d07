/*
 * Keeps one image buffer for a foreign window and passes it back and forth between the drawing
 * code and the X server. The caller draws into what canvas() returns and then calls present(),
 * which queues the copying and returns. The next canvas() or release() first waits for that
 * copying to end, so the pixels are not overwritten while the server may still read them. The
 * buffer is replaced only when the size changes, and plain memory takes over wherever share()
 * fails.
 */
#include "HostWindow.h"

#include <algorithm>
#include <sys/shm.h>
#include <utility>

namespace display {
namespace {

bool hasSharedMemory(xcb_connection_t *connection)
{
    // This reply belongs to the connection's own cache, so unlike other replies it must not be
    // freed.
    const xcb_query_extension_reply_t *extension = xcb_get_extension_data(connection, &xcb_shm_id);
    return extension && extension->present;
}

// Rows start at multiples of four bytes.
template <typename Pixel, typename Conversion>
std::vector<uint8_t> packRows(const Canvas &canvas, int top, int count, Conversion convert)
{
    // A row of 213 pixels at 16 bits has 426 bytes, and (426 + 3) / 4 * 4 makes that 428.
    const size_t rowSize = (canvas.size.width * sizeof(Pixel) + 3) / 4 * 4;
    std::vector<uint8_t> data(rowSize * count);
    for (int y = 0; y < count; ++y) {
        const uint32_t *row = canvas.row(top + y);
        std::transform(row, row + canvas.size.width, reinterpret_cast<Pixel *>(&data[y * rowSize]), convert);
    }
    return data;
}

std::vector<uint8_t> packRows(const Canvas &canvas, int top, int count, int depth)
{
    switch (depth) {
    case 16:
        // Keeps the top 5, 6 and 5 bits of red, green and blue: 0xFF8040 becomes 0xF800 | 0x0400 |
        // 0x0008 = 0xFC08.
        return packRows<uint16_t>(canvas, top, count,
                                  [](uint32_t p) { return (p >> 8 & 0xF800) | (p >> 5 & 0x07E0) | (p >> 3 & 0x001F); });
    case 30:
        // Moves each 8-bit channel to the top of a 10-bit field, so 0xFFFFFF becomes 0x3FCFF3FC.
        return packRows<uint32_t>(canvas, top, count, [](uint32_t p) {
            return (p & 0xFF0000) << 6 | (p & 0x00FF00) << 4 | (p & 0x0000FF) << 2;
        });
    default:
        return packRows<uint32_t>(canvas, top, count, [](uint32_t p) { return p; });
    }
}

} // namespace

HostWindow::HostWindow(xcb_connection_t *connection, uint32_t window, int depth)
    : m_connection(connection)
    , m_window(window)
    , m_depth(uint8_t(depth))
    , m_graphicsContext(xcb_generate_id(connection))
{
    xcb_create_gc(connection, m_graphicsContext, window, 0, nullptr);
}

HostWindow::~HostWindow()
{
    // The connection outlives this object, so the requests queued here need the flush below to be
    // sent without delay.
    release();
    xcb_free_gc(m_connection, m_graphicsContext);
    xcb_flush(m_connection);
}

Canvas HostWindow::canvas(Size size)
{
    // Needed even if the size stays the same, because the caller then gets the very memory that
    // was presented last.
    waitForServer();
    if (m_size != size) {
        release();
        m_size = size;
        if (!share(Canvas::pixelCountFor(size)))
            m_private.resize(Canvas::pixelCountFor(size));
    }
    return currentCanvas();
}

Canvas HostWindow::currentCanvas()
{
    return {m_size, m_shared ? m_shared : m_private.data()};
}

// Fails when the server runs elsewhere, or needs another pixel format.
bool HostWindow::share(size_t pixelCount)
{
    if ((m_depth != 24 && m_depth != 32) || !hasSharedMemory(m_connection))
        return false;
    const int id = shmget(IPC_PRIVATE, pixelCount * sizeof(uint32_t), IPC_CREAT | 0600);
    if (id < 0)
        return false;
    void *const memory = shmat(id, nullptr, 0);
    m_segment = xcb_generate_id(m_connection);
    // Waits for the server's answer, since the outcome decides between shared and private memory.
    // The server attaches read-only.
    xcb_generic_error_t *error =
        xcb_request_check(m_connection, xcb_shm_attach_checked(m_connection, m_segment, uint32_t(id), true));
    shmctl(id, IPC_RMID, nullptr); // takes effect once both sides have let go of it
    // shmat() reports failure as -1, not as null.
    if (memory != reinterpret_cast<void *>(-1))
        m_shared = static_cast<uint32_t *>(memory);
    if (error)
        m_segment = XCB_NONE;
    free(error);
    // One side alone is of no use, so release() undoes whichever attachment succeeded.
    if (!m_shared || !m_segment)
        release();
    return m_shared;
}

void HostWindow::release()
{
    waitForServer();
    if (m_segment)
        xcb_shm_detach(m_connection, m_segment);
    if (m_shared)
        shmdt(m_shared);
    m_segment = XCB_NONE;
    m_shared = nullptr;
    m_private = {};
}

// Toolkits give their windows no background: when one becomes larger or visible again, it shows what was on the screen
// before. That is fine only until the first image, since it may be a notice that the video is loading.
void HostWindow::setBlackBackground()
{
    // The pixel is in the window's own format: at depth 32 the top byte is alpha and must be 0xFF
    // for an opaque black.
    const uint32_t black = m_depth == 32 ? 0xFF000000 : 0;
    xcb_change_window_attributes(m_connection, m_window, XCB_CW_BACK_PIXEL, &black);
}

void HostWindow::present()
{
    if (!std::exchange(m_hasBackground, true))
        setBlackBackground();
    const uint16_t width = uint16_t(m_size.width), height = uint16_t(m_size.height);
    const Canvas canvas = currentCanvas();
    if (m_shared) {
        // The stride goes in as the total width, so that the server finds the start of each row.
        // No completion event is requested, as m_copied does that job.
        xcb_shm_put_image(m_connection, m_window, m_graphicsContext, uint16_t(canvas.stride), height, 0, 0, width,
                          height, 0, 0, m_depth, XCB_IMAGE_FORMAT_Z_PIXMAP, false, m_segment, 0);
    } else {
        // The server states its limit in units of four bytes. With 65535 units, 262112 bytes
        // remain for pixels; a row of 801 pixels takes 3204, so 81 rows fit and a height of 603
        // needs 8 requests.
        const uint32_t maxSize = xcb_get_maximum_request_length(m_connection) * 4 - sizeof(xcb_put_image_request_t) - 4;
        const int rowsPerRequest = std::max(1, int(maxSize / (m_size.width * 4)));
        for (int top = 0; top < height; top += rowsPerRequest) {
            const int count = std::min(rowsPerRequest, height - top);
            const std::vector<uint8_t> data = packRows(canvas, top, count, m_depth);
            xcb_put_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, m_window, m_graphicsContext, width, uint16_t(count),
                          0, int16_t(top), 0, m_depth, uint32_t(data.size()), data.data());
        }
    }
    // Any cheap request with a reply would do: the server handles requests in order, so the answer
    // shows that the images before it are done.
    m_copied = xcb_get_input_focus(m_connection);
    xcb_flush(m_connection);
}

void HostWindow::waitForServer()
{
    if (!m_copied)
        return;
    free(xcb_get_input_focus_reply(m_connection, *m_copied, nullptr));
    // A reply can be fetched only once, so the cookie is dropped to let later calls return at
    // once.
    m_copied.reset();
    // Requests for a window that was destroyed meanwhile have failed, which does not matter.
    while (xcb_generic_event_t *error = xcb_poll_for_queued_event(m_connection))
        free(error);
}

} // namespace display
