#pragma once

#include <TestScreen/Export.h>

#include <Footage/FrameMark.h>

#include <memory>

namespace testbed {

struct TESTSCREEN_API Screenshot
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels; // 0xAARRGGBB; alpha is 0xFF unless the window has a 32-bit visual

    uint32_t at(int x, int y) const { return pixels.at(size_t(y) * width + x); }

    // The mark of the footage frame that fills the screenshot.
    std::optional<footage::FrameMark> mark() const;
};

// An X screen for tests of video output, with plain windows to play in. Throws std::runtime_error when there is none.
// Any thread may call it.
class TESTSCREEN_API Screen
{
public:
    enum Kind {
        Virtual, // starts Xvfb (1920x1080, no window manager) and sets DISPLAY; must outlive all players
        Remote,  // the same without shared memory, like a server on another machine
        Existing // the screen that DISPLAY names
    };
    explicit Screen(Kind kind = Virtual);
    ~Screen();

    // A visible, dark blue window above all others.
    uintptr_t createWindow(int x, int y, int width, int height, uintptr_t parent = 0, bool hasAlpha = false);
    void resize(uintptr_t window, int width, int height);
    void setVisible(uintptr_t window, bool visible);
    void destroy(uintptr_t window);

    // Empty when the window is not visible.
    Screenshot capture(uintptr_t window) const;

    // The number of the footage frame that fills the window, or -1.
    int frameNumber(uintptr_t window) const;

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace testbed
