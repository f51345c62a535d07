/*
 * Works out where a frame is drawn in the window. Zoom() and Move() change one stored rectangle,
 * which LayoutFor() uses in place of the whole window, so that fitting and zooming combine.
 * Reset() belongs before a new stream, as it sets the rotation and forgets the old zoom and frame
 * size.
 */
#include "Viewport.h"

#include <algorithm>
#include <cmath>
#include <utility>

using display::Rect;
using display::Size;

namespace {

constexpr int zoomLimit = 3;
constexpr int sizeTolerance = 15;

int RoundDownToEven(int64_t length)
{
    return std::max(int(length) & ~1, 2);
}

// The frame's sides must not be 0, as both are divisors. 1920x1080 in an area of 800x600 gives
// 800x450, moved down by 75.
Rect CentredFit(Size frame, Rect area)
{
    const int width = RoundDownToEven(std::min<int64_t>(area.width, int64_t(area.height) * frame.width / frame.height));
    const int height =
        RoundDownToEven(std::min<int64_t>(area.height, int64_t(area.width) * frame.height / frame.width));
    return {area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height};
}

} // namespace

void Viewport::Reset(bool keepsAspect, double rotation)
{
    const std::lock_guard lock(m_mutex);
    m_keepsAspect = keepsAspect;
    // Rounds to quarter turns and drops whole ones: 450 becomes 90. A negative angle keeps its
    // sign.
    m_rotation = int(std::lround(rotation / 90)) % 4 * 90;
    m_frameSize = {};
    m_zoomed.reset();
}

bool Viewport::Zoom(float scale, Size window)
{
    if (!std::isfinite(scale) || scale <= 0 || scale == 1)
        return false;
    const std::lock_guard lock(m_mutex);
    if (scale < 1) {
        m_zoomed.reset();
        return true;
    }
    const Rect old = m_zoomed.value_or(Rect{0, 0, window.width, window.height});
    // In a window 1000 wide, steps of 1.5 give 1500 and 2250; the next, 3375, is refused.
    if (old.width * scale >= zoomLimit * window.width || old.height * scale >= zoomLimit * window.height)
        return false;
    const int width = int(old.width * scale), height = int(old.height * scale);
    m_zoomed = {old.x - (width - old.width) / 2, old.y - (height - old.height) / 2, width, height};
    m_zoomedWindow = window;
    return true;
}

bool Viewport::Move(int64_t dx, int64_t dy, Size window)
{
    const std::lock_guard lock(m_mutex);
    if (!m_zoomed)
        return false;
    // Keeps the window covered: a width of 1200 in a window of 800 allows -400 to 0. The inner min
    // keeps the lower bound at 0 or less, as std::clamp requires, even if the window has grown
    // slightly since the zoom.
    m_zoomed->x = int(std::clamp<int64_t>(m_zoomed->x + dx, std::min(window.width - m_zoomed->width, 0), 0));
    m_zoomed->y = int(std::clamp<int64_t>(m_zoomed->y + dy, std::min(window.height - m_zoomed->height, 0), 0));
    return true;
}

display::Layout Viewport::LayoutFor(Size frame, int shownWidth, Size window)
{
    const std::lock_guard lock(m_mutex);
    const Size previous = std::exchange(m_frameSize, frame);
    if ((!previous.isEmpty() && previous != frame) || std::abs(window.width - m_zoomedWindow.width) > sizeTolerance ||
        std::abs(window.height - m_zoomedWindow.height) > sizeTolerance)
        m_zoomed.reset();
    const Size shown = Turned({shownWidth, frame.height});
    frame = Turned(frame);

    const Rect area = m_zoomed.value_or(Rect{0, 0, window.width, window.height});
    return {{0, 0, frame.width, frame.height}, m_keepsAspect ? CentredFit(shown, area) : area, m_rotation, {}, {}};
}

// Requires the mutex.
Size Viewport::Turned(Size frame) const
{
    return m_rotation % 180 != 0 ? Size{frame.height, frame.width} : frame;
}

int Viewport::Rotation() const
{
    const std::lock_guard lock(m_mutex);
    return m_rotation;
}

Size Viewport::ShownSize(Size frame, Size window) const
{
    const std::lock_guard lock(m_mutex);
    frame = Turned(frame);
    // Without a window the frame counts at its own size.
    if (window.isEmpty())
        window = frame;
    const Rect fit = CentredFit(m_keepsAspect ? frame : window, {0, 0, window.width, window.height});
    return {fit.width, fit.height};
}
