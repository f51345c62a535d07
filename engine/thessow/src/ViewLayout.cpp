/*
 * Works out which part of a frame fills the window, and where boxes and labels go.
 * ComputeSourceRect adapts the stored pan to a new window size, then to a new zoom, and takes the
 * visible range of both axes with the same arithmetic. DrawRects follows, as it places items
 * relative to that source rectangle. All of this changes or reads the view under its mutex.
 */
#include "ViewLayout.h"

#include <algorithm>
#include <cmath>

namespace vosk {
namespace {

// Zoom and pan along one axis. The pan and the zoom centre are in window pixels.
struct Axis
{
    int frame;
    int window;
    double centre;
    // Refers to the field of the view, so changes made here are stored there.
    double &pan;

    int lengthAt(double zoom) const { return int(frame / zoom); }
    double frameUnitsPerPixel(double zoom) const { return frame / zoom / window; }

    int startAt(double zoom) const
    {
        // A frame of 1920 at zoom 2 shows 960 units and leaves a margin of 960. In a window of 960
        // pixels, a pan of 100 starts at 480 + 100 = 580, and a pan of 1000 stops at 960.
        const int margin = frame - lengthAt(zoom);
        return int(std::clamp(margin / 2 + frameUnitsPerPixel(zoom) * pan, 0.0, double(margin)));
    }

    void keepCentre(double oldZoom, double newZoom)
    {
        const auto underCentre = [this](double zoom) { return frameUnitsPerPixel(zoom) * centre + startAt(zoom); };
        const double wanted = underCentre(oldZoom);
        pan = 0; // measured from the middle, where the edges of the frame do not interfere
        // Frame 1920, window 960, centre 240, zoom from 1 to 2: the point under the centre is 480,
        // but without a pan it would become 240 + 480 = 720. The pan of -240 moves the start to
        // 240, and 240 + 240 is 480 again.
        pan = (wanted - underCentre(newZoom)) / frameUnitsPerPixel(newZoom);
    }

    void limitPan(double zoom)
    {
        // Half the margin, converted to window pixels. At zoom 1 there is no margin, so the pan
        // returns to 0.
        const double limit = (frame - lengthAt(zoom)) / 2.0 / frameUnitsPerPixel(zoom);
        if (std::abs(pan) > limit)
            pan = std::trunc(std::copysign(limit, pan));
    }

    // Start and length. Both are even, as the chroma planes have half the resolution.
    std::pair<int, int> visibleRange(double zoom) const
    {
        // A start of 241 with length 960 gives 240 and 1200 - 240 = 960. The minimum of 2 prevents
        // an empty range at extreme zooms.
        const int start = startAt(zoom);
        return {start & ~1, std::max(2, ((start + lengthAt(zoom)) & ~1) - (start & ~1))};
    }
};

display::Rect ComputeSourceRect(ViewState &view, display::Size frame, display::Size window, double zoom)
{
    // The pan is in window pixels and grows with the window: 100 in a width of 800 becomes 200 in
    // 1600. A stored size of 0 would be a zero divisor.
    if (view.dwTrackWidth > 0 && view.dwTrackHeight > 0 && view.dwTrackWidth != window.width &&
        view.dwTrackHeight != window.height) {
        view.dPanOffsetX *= double(window.width) / view.dwTrackWidth;
        view.dPanOffsetY *= double(window.height) / view.dwTrackHeight;
    }
    view.dwTrackWidth = window.width;
    view.dwTrackHeight = window.height;

    Axis x{frame.width, window.width, view.dZoomCentreX, view.dPanOffsetX};
    Axis y{frame.height, window.height, view.dZoomCentreY, view.dPanOffsetY};
    for (Axis *axis : {&x, &y}) {
        // dViewScaleBase still holds the zoom of the previous layout here. Values below 1 count as
        // 1, as they do for the new zoom.
        if (view.dViewScaleBase != zoom)
            axis->keepCentre(std::max(1.0, view.dViewScaleBase), zoom);
    }
    view.dViewScaleBase = zoom;

    const auto [left, width] = x.visibleRange(zoom);
    const auto [top, height] = y.visibleRange(zoom);
    // The ranges above are already clamped by startAt. This only stops the stored pan from running
    // on past the edge, which the user would have to undo before the view moved back.
    x.limitPan(zoom);
    y.limitPan(zoom);
    return {left, top, width, height};
}

std::vector<std::string> labelLines(const AiItem &item, int flags)
{
    std::vector<std::string> lines;
    if (flags & AiOverlay::DrawLabel && !item.label.empty())
        lines.push_back(item.label);
    if (flags & AiOverlay::DrawGender)
        lines.push_back(item.isMale ? "male" : "female");
    if (flags & AiOverlay::DrawNumber)
        lines.push_back(std::to_string(item.number));
    return lines;
}

void DrawRects(display::Layout &layout, const AiOverlay &overlay, double scaleX, double scaleY, int fontHeight)
{
    constexpr uint32_t green = 0xFF00FF00, red = 0xFFFF0000;
    constexpr int lineWidth = 3, labelWidth = 400;
    // The coordinates come from the camera and may be anything.
    const auto pixels = [](double value) { return int(std::clamp(value, -1e6, 1e6)); };

    for (const AiItem &item : overlay.items) {
        // Subtracting as double avoids integer overflow, and the clamp comes before the conversion
        // to int, which is undefined for values out of range.
        const display::Rect box{pixels((double(item.rect.x) - layout.source.x) * scaleX),
                                pixels((double(item.rect.y) - layout.source.y) * scaleY),
                                pixels(item.rect.width * scaleX), pixels(item.rect.height * scaleY)};
        const uint32_t colour = item.isMale ? green : red;
        if (overlay.flags & AiOverlay::DrawBox)
            layout.boxes.push_back({box, colour, lineWidth});
        if (overlay.fontFamily.empty())
            continue;
        const std::vector<std::string> lines = labelLines(item, overlay.flags);
        // The lines stand right of the box, centred on its middle: three lines of height 54 start
        // 81 pixels above it.
        display::Rect place{box.x + box.width + fontHeight / 5,
                            box.y + box.height / 2 - int(lines.size()) * fontHeight / 2, labelWidth, fontHeight};
        for (const std::string &line : lines) {
            layout.labels.push_back({place, colour, line, overlay.fontFamily});
            place.y += fontHeight;
        }
    }
}

} // namespace

display::Layout layOutView(ViewState &view, display::Size frame, display::Size window, const AiOverlay &overlay)
{
    display::Layout layout;
    // Both sizes are divisors below. The view is left as it was.
    if (frame.isEmpty() || window.isEmpty())
        return layout;
    const std::lock_guard lock(view.viewMutex);
    const double zoom = std::max(1.0, view.dZoomScale); // the view cannot be larger than the frame
    view.dwFrameWidth = frame.width;
    view.dwFrameHeight = frame.height;
    layout.source = ComputeSourceRect(view, frame, window, zoom);
    layout.target = {0, 0, window.width, window.height};
    DrawRects(layout, overlay, zoom * window.width / frame.width, zoom * window.height / frame.height,
              frame.height / 20);
    return layout;
}

} // namespace vosk
