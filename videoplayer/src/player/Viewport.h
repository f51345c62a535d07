#pragma once

#include <PlatformDisplay/VideoWindow.h>

#include <mutex>

// Where frames go in the window: stretched over it or fitted into it, then zoomed and moved. Thread-safe.
class Viewport
{
public:
    void Reset(bool keepsAspect, double rotation);

    // These return whether anything has changed.
    bool Zoom(float scale, display::Size window);
    bool Move(int64_t dx, int64_t dy, display::Size window);

    // A new frame size, or a window that has changed by more than 15 pixels, ends the zoom. `shownWidth` is the frame's
    // width if its pixels were square.
    display::Layout LayoutFor(display::Size frame, int shownWidth, display::Size window);

    int Rotation() const;

    // Of a frame with square pixels, turned but without zoom.
    display::Size ShownSize(display::Size frame, display::Size window) const;

private:
    display::Size Turned(display::Size frame) const;

    mutable std::mutex m_mutex; // guards the members below
    bool m_keepsAspect = false;
    int m_rotation = 0;
    std::optional<display::Rect> m_zoomed; // the window's rectangle after zooming and moving
    display::Size m_zoomedWindow;
    display::Size m_frameSize;
};
