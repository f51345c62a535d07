#pragma once

#include <PlatformDisplay/Export.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct AVFrame;

// Shows decoded frames in native windows, for every player of the process.
namespace display {

struct Size
{
    int width = 0;
    int height = 0;

    bool isEmpty() const { return width <= 0 || height <= 0; }
    bool operator==(const Size &other) const { return width == other.width && height == other.height; }
    bool operator!=(const Size &other) const { return !(*this == other); }
};

struct Rect
{
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool isEmpty() const { return width <= 0 || height <= 0; }
    bool operator==(const Rect &other) const
    {
        return x == other.x && y == other.y && width == other.width && height == other.height;
    }
};

// Pixels of 0xAARRGGBB, which is B, G, R, A in memory.
struct PLATFORMDISPLAY_API Image
{
    Size size;
    int stride = 0; // pixels from row to row
    std::vector<uint32_t> pixels;

    // Leaves spare pixels to the right of and below the image, which the scaler writes into.
    void resize(Size newSize);
    uint32_t *row(int y) { return pixels.data() + size_t(y) * stride; }
    const uint32_t *row(int y) const { return pixels.data() + size_t(y) * stride; }
};

// An outline, in window pixels.
struct Box
{
    Rect rect;
    uint32_t colour = 0xFFFF0000;
    int lineWidth = 1;

    bool operator==(const Box &other) const
    {
        return rect == other.rect && colour == other.colour && lineWidth == other.lineWidth;
    }
};

// A line of text as high as `rect`, starting at its left edge and cut off at its right edge.
struct Label
{
    Rect rect;
    uint32_t colour = 0xFFFFFFFF;
    std::string text;
    std::string fontFamily;

    bool operator==(const Label &other) const
    {
        return rect == other.rect && colour == other.colour && text == other.text && fontFamily == other.fontFamily;
    }
};

// Which part of a frame goes where. The rest of the window is black.
struct Layout
{
    Rect source;      // in the frame, after rotation
    Rect target;      // in the window; may reach beyond it
    int rotation = 0; // clockwise: 0, 90, 180 or 270
    std::vector<Box> boxes;
    std::vector<Label> labels;

    bool operator==(const Layout &other) const
    {
        return source == other.source && target == other.target && rotation == other.rotation && boxes == other.boxes &&
               labels == other.labels;
    }
};

// Called for every drawing, also on the display's own thread when the window was resized or uncovered. It must not
// call the VideoWindow. Without one, the frame fills the window.
using LayoutFunction = std::function<Layout(Size frame, Size window)>;

// Draws into a window that belongs to somebody else, and redraws the last frame whenever that window needs it.
// Any thread may call it. The host window may be destroyed at any time.
class PLATFORMDISPLAY_API VideoWindow
{
public:
    // `host` is an X11 window id, such as QWidget::winId(). Null when there is no display or no such window.
    static std::unique_ptr<VideoWindow> attach(uintptr_t host);

    // The layout function is not called any more once this has returned.
    ~VideoWindow();

    // In physical pixels.
    Size size() const;

    // Keeps a reference to the frame and draws it, unless the window is hidden. False when it could not be drawn.
    bool show(const AVFrame &frame, LayoutFunction layout = {});

    // Draws the last frame again, after a change of zoom for instance.
    bool redraw();

    // Forgets the last frame. The window keeps its content until its owner repaints it.
    void forget();

private:
    struct Impl;
    explicit VideoWindow(std::unique_ptr<Impl> impl);
    std::unique_ptr<Impl> m_impl;
};

// What a window of this size would show.
PLATFORMDISPLAY_API std::optional<Image> render(const AVFrame &frame, Size size, const LayoutFunction &layout = {});

// How many frames all windows of the process have put on the screen, not counting redraws.
PLATFORMDISPLAY_API uint64_t shownFrameCount();

} // namespace display
