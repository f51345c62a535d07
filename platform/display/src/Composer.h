#pragma once

#include "Canvas.h"

#include <PlatformMedia/Ffmpeg.h>

namespace display {

// The result of `function`, or the layout in which the frame fills the window.
Layout layoutFor(const AVFrame &frame, Size window, const LayoutFunction &function);

// Draws the content of a window from a frame. Keeps its scalers and buffers from one frame to the next.
class Composer
{
public:
    bool compose(const AVFrame &frame, const Layout &layout, const Canvas &window);

private:
    struct Colours
    {
        int matrix;
        bool isFullRange;
    };

    bool drawFrame(const AVFrame &frame, const Layout &layout, const Canvas &window);
    const AVFrame *shrink(const AVFrame &frame, Size size);
    bool convert(const AVFrame &frame, Colours colours, Size size, uint32_t *pixels, int stride);

    media::Owned<SwsContext> m_scaler, m_colourConverter;
    std::vector<media::Owned<AVFrame>> m_halves; // each half as wide and high as the one before
    media::Owned<AVFrame> m_scaled;
};

} // namespace display
