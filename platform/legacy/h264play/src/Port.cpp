/*
 * Keeps what one port shows: whether its stream is open, its window, and a function that lays out
 * picture and text. setText() stores that function, and show() passes it to the window along with
 * each picture.
 */
#include "Port.h"

#include <PlatformMedia/Ffmpeg.h>

extern "C" {
#include <libavutil/imgutils.h>
}

#include <cstring>

namespace {

// The picture fills the window, and the text lies on it.
display::Layout layOut(const display::Label &label, display::Size picture, display::Size window)
{
    display::Layout layout;
    layout.source = {0, 0, picture.width, picture.height};
    layout.target = {0, 0, window.width, window.height};
    layout.labels = {label};
    // The text may reach to the right edge: 301 pixels in a window of 321 with the text at 20.
    layout.labels[0].rect.width = window.width - label.rect.x;
    return layout;
}

} // namespace

void Port::openStream()
{
    const std::lock_guard lock(m_lock);
    m_isOpen = true;
}

void Port::setText(const H264Play_Text &text)
{
    display::Label label;
    // Points to pixels at 96 per inch: 12 becomes 16. The width depends on the window and is set
    // in layOut().
    label.rect = {text.left, text.top, 0, text.size * 96 / 72};
    label.colour = 0xFF000000 | uint32_t(text.colour);
    // Stops at the end of the array if there is no closing null.
    label.text.assign(text.text, strnlen(text.text, sizeof text.text));
    label.fontFamily = "Noto Sans CJK SC";
    const std::lock_guard lock(m_lock);
    m_layout = [label](display::Size picture, display::Size window) { return layOut(label, picture, window); };
}

bool Port::play(uintptr_t window)
{
    const std::lock_guard lock(m_lock);
    m_window = display::VideoWindow::attach(window);
    return m_window != nullptr;
}

bool Port::show(const uint8_t *picture, int width, int height)
{
    uint8_t *planes[4];
    int strides[4];
    media::Owned<AVFrame> frame = media::makeVideoFrame(AV_PIX_FMT_YUV420P, width, height);
    // Only points into the caller's picture; alignment 1 means rows without padding.
    if (!frame || av_image_fill_arrays(planes, strides, picture, AV_PIX_FMT_YUV420P, width, height, 1) < 0)
        return false;
    av_image_copy(frame->data, frame->linesize, const_cast<const uint8_t **>(planes), strides, AV_PIX_FMT_YUV420P,
                  width, height);

    const std::lock_guard lock(m_lock);
    // Without a window, a picture for an open stream counts as shown.
    return m_isOpen && (!m_window || m_window->show(*frame, m_layout));
}
