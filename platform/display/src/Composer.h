#pragma once

#include <PlatformDisplay/VideoWindow.h>
#include <PlatformMedia/Ffmpeg.h>

namespace display {

// The result of `function`, or the layout in which the frame fills the window.
Layout layoutFor(const AVFrame &frame, Size window, const LayoutFunction &function);

// Makes the content of a window from a frame. Keeps its scalers and buffers from one frame to the next.
class Composer
{
public:
    bool compose(const AVFrame &frame, const Layout &layout, Size window, Image &result);

private:
    bool drawFrame(const AVFrame &frame, const Layout &layout, Image &result);
    bool convert(const AVFrame &frame, Image &result);

    media::Owned<SwsContext> m_scaler, m_colourConverter;
    media::Owned<AVFrame> m_scaled;
    Image m_part; // for a frame that leaves margins
};

} // namespace display
