/*
 * Draws the frames published on a board into a native window and fills snapshot requests from the
 * latest one. Handlers registered for the board's keys change the shared window, frame and view
 * under one mutex. A new scale, a drag or a new frame then leads to draw(), which corrects the
 * view and shows the frame only in fish-eye mode.
 */
#include <Brakka/VoskDisplay.h>

#include <PlatformDisplay/VideoWindow.h>
#include <PlatformMedia/Ffmpeg.h>

extern "C" {
#include <libavutil/imgutils.h>
}

#include <algorithm>

namespace vosk {
namespace {

// Zoom and drag, as the board's keys set them.
struct View
{
    double scale = 1;
    double maxScale = 8;
    double centreX = 0.5; // of the visible part, as a fraction of the frame
    double centreY = 0.5;

    // The scale comes first because the range of the centre depends on it. At scale 2 half of the
    // frame is visible, so the centre may lie between 0.25 and 0.75; at scale 1 only 0.5 is left.
    void keepInsideFrame()
    {
        scale = std::clamp(scale, 1.0, maxScale);
        centreX = std::clamp(centreX, 0.5 / scale, 1 - 0.5 / scale);
        centreY = std::clamp(centreY, 0.5 / scale, 1 - 0.5 / scale);
    }

    // Lets a View serve as the layout function of show() and render(). For a 640 x 360 frame at
    // scale 2, centred, the source starts at (160, 90), measures 320 x 180 and fills the whole
    // window.
    display::Layout operator()(display::Size frame, display::Size window) const
    {
        display::Layout layout;
        layout.source = {int((centreX - 0.5 / scale) * frame.width), int((centreY - 0.5 / scale) * frame.height),
                         int(frame.width / scale), int(frame.height / scale)};
        layout.target = {0, 0, window.width, window.height};
        return layout;
    }
};

class VoskDisplay : public DisplayConfigKit
{
public:
    VoskDisplay(DisplayConfig *board, GlobalConfiger *configuration)
        : DisplayConfigKit(board), m_options(configuration->GetConfigBaseData())
    {
        observe(DISPLAY_CONFIG_WINDOW, &VoskDisplay::setWindow);
        observe(DISPLAY_CONFIG_MAX_SCALE, &VoskDisplay::setMaxScale);
        observe(DISPLAY_CONFIG_SCALE, &VoskDisplay::setScale);
        observe(DISPLAY_CONFIG_TOUCH_DRAG, &VoskDisplay::drag);
        observe(DISPLAY_CONFIG_FRAME, &VoskDisplay::showFrame);
        observe(DISPLAY_CONFIG_SNAPSHOT, &VoskDisplay::fillSnapshot);
        observe(DISPLAY_CONFIG_FISHEYE_MODE, &VoskDisplay::setMode);
    }

    // The callbacks capture `this`, so they are withdrawn before the members they use are
    // destroyed. The base class's destructor would run too late for that.
    ~VoskDisplay() override { unRegistAll(); }

private:
    using Value = const DisplayConfigUserData &;

    void observe(DisplayKey key, void (VoskDisplay::*handler)(Value))
    {
        // The mutex is held while a handler runs, so handlers use the members freely but must not
        // lock it again.
        const auto callback = [this, handler](DisplayConfig &, DisplayConfigUserData &value) {
            const std::lock_guard lock(m_mutex);
            (this->*handler)(value);
            return 0;
        };
        regist(key, callback, DISPLAY_EVENT_STORED | DISPLAY_EVENT_PRESENT);
    }

    void setWindow(Value value)
    {
        m_handle = value.getPlain<uintptr_t>();
        // Belongs to the previous handle; the next draw() attaches to the new one.
        m_window.reset();
    }

    // Outside the fish-eye mode the video reader draws into the window.
    void setMode(Value value)
    {
        if (value.getPlain<int>() == 0)
            m_window.reset();
    }

    // At least 1, since std::clamp requires an upper bound that is not below the lower one.
    void setMaxScale(Value value) { m_view.maxScale = std::max(1, value.getPlain<int>()); }

    void setScale(Value value)
    {
        m_view.scale = std::max(1.0f, value.getPlain<float>());
        draw();
    }

    // The value holds two points in window pixels, the old and the new position. Moving 80 pixels
    // to the right in a window 320 wide at scale 2 shifts the centre by -80 / 320 / 2 = -0.125, so
    // the picture follows the pointer.
    void drag(Value value)
    {
        const auto *points = static_cast<const float *>(value.getData());
        const display::Size size = m_window ? m_window->size() : display::Size();
        if (!points || size.isEmpty())
            return;
        m_view.centreX += (points[0] - points[2]) / size.width / m_view.scale;
        m_view.centreY += (points[1] - points[3]) / size.height / m_view.scale;
        draw();
    }

    // The planes are valid only during this call.
    void showFrame(Value value)
    {
        const auto *source = value.getPlain<const FrameDescriptor *>();
        // Null leaves the last copy in place for later zooming, dragging and snapshots.
        if (!source)
            return;
        m_frame = media::makeVideoFrame(AV_PIX_FMT_YUV420P, int(source->dwWidth), int(source->dwHeight));
        if (!m_frame)
            return;
        const uint8_t *planes[4] = {source->pPlanes[0], source->pPlanes[1], source->pPlanes[2]};
        const int strides[4] = {int(source->dwStrides[0]), int(source->dwStrides[1]), int(source->dwStrides[2])};
        av_image_copy(m_frame->data, m_frame->linesize, planes, strides, AV_PIX_FMT_YUV420P, m_frame->width,
                      m_frame->height);
        draw();
    }

    void draw()
    {
        // Done even if nothing can be drawn, because snapshots use the same view.
        m_view.keepInsideFrame();
        if (!m_frame || m_options.dwFishEyeMode == 0)
            return;
        if (!m_window && m_handle)
            m_window = display::VideoWindow::attach(m_handle);
        if (m_window)
            m_window->show(*m_frame, m_view);
    }

    void fillSnapshot(Value value)
    {
        auto *request = value.getPlain<FishEyeSnapshot *>();
        if (!request || !m_frame)
            return;
        const display::Size size =
            request->bOriginalSize || !m_window ? display::Size{m_frame->width, m_frame->height} : m_window->size();
        // Calculated in 64 bits so that large sizes don't overflow. 640 x 360 pixels need 921600
        // bytes; with less room the request stays untouched, including its width and height.
        if (int64_t(size.width) * size.height * 4 > request->dwBufferSize)
            return;
        const std::optional<display::Image> image = display::render(*m_frame, size, m_view);
        if (!image)
            return;
        uint8_t *out = request->pBuffer;
        // Rows are written from the bottom up. A pixel 0x80112233 becomes the bytes 11 22 33 80.
        for (int y = size.height - 1; y >= 0; --y) {
            for (int x = 0; x < size.width; ++x) {
                for (const int shift : {16, 8, 0, 24}) // red, green, blue, alpha
                    *out++ = uint8_t(image->row(y)[x] >> shift);
            }
        }
        request->dwWidth = size.width;
        request->dwHeight = size.height;
    }

    // A reference to the configuration's own data, so draw() sees the current fish-eye mode.
    const WJConfigerBaseData &m_options;

    std::mutex m_mutex; // guards the members below
    uintptr_t m_handle = 0;
    std::unique_ptr<display::VideoWindow> m_window;
    media::Owned<AVFrame> m_frame;
    View m_view;
};

} // namespace
} // namespace vosk

std::shared_ptr<vosk::DisplayConfigKit> CreateVoskDisplay(vosk::DisplayConfig *board,
                                                          vosk::GlobalConfiger *configuration)
{
    if (!board || !configuration)
        return {};
    return std::make_shared<vosk::VoskDisplay>(board, configuration);
}
