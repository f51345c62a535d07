#pragma once

#include <H264Play/H264Play.h>
#include <PlatformDisplay/VideoWindow.h>

#include <mutex>

// A window and its text. Any thread may call it.
class Port
{
public:
    void openStream();
    void setText(const H264Play_Text &text);
    bool play(uintptr_t window);
    bool show(const uint8_t *picture, int width, int height);

private:
    std::mutex m_lock; // guards the rest
    bool m_isOpen = false;
    display::LayoutFunction m_layout;
    std::unique_ptr<display::VideoWindow> m_window;
};
