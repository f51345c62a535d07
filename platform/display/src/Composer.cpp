#include "Composer.h"

#include "Overlay.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <algorithm>

namespace display {
namespace {

// Opaque, or the desktop would show through a window with a 32-bit visual.
constexpr uint32_t black = 0xFF000000;

int roundUpToEven(int value)
{
    return (value + 1) & ~1;
}

media::Owned<AVFrame> rotate(const AVFrame &frame, int degrees)
{
    const int width = frame.width & ~1, height = frame.height & ~1;
    const bool swapsSides = degrees != 180;
    const auto upright = media::convertFrame(frame, AV_PIX_FMT_YUV420P, width, height);
    auto rotated = media::makeVideoFrame(AV_PIX_FMT_YUV420P, swapsSides ? height : width, swapsSides ? width : height);
    if (!upright || !rotated)
        return {};
    for (int plane = 0; plane < 3; ++plane) {
        const int columns = plane ? width / 2 : width, rows = plane ? height / 2 : height;
        for (int y = 0; y < rows; ++y) {
            for (int x = 0; x < columns; ++x) {
                const int newX = degrees == 90 ? rows - 1 - y : degrees == 180 ? columns - 1 - x : y;
                const int newY = degrees == 90 ? x : degrees == 180 ? rows - 1 - y : columns - 1 - x;
                rotated->data[plane][newY * rotated->linesize[plane] + newX] =
                    upright->data[plane][y * upright->linesize[plane] + x];
            }
        }
    }
    return rotated;
}

// The part of the source that lands in `visible`. It starts on an even pixel, as the chroma planes do.
Rect visibleSource(const Layout &layout, const Rect &visible)
{
    const Rect &source = layout.source, &target = layout.target;
    const auto scaleX = [&](int64_t length) { return int(length * source.width / target.width); };
    const auto scaleY = [&](int64_t length) { return int(length * source.height / target.height); };
    return {(source.x + scaleX(int64_t(visible.x) - target.x)) & ~1,
            (source.y + scaleY(int64_t(visible.y) - target.y)) & ~1, std::max(2, scaleX(visible.width)),
            std::max(2, scaleY(visible.height))};
}

bool crop(AVFrame &frame, const Rect &rect)
{
    frame.crop_left = rect.x;
    frame.crop_top = rect.y;
    frame.crop_right = frame.width - rect.x - rect.width;
    frame.crop_bottom = frame.height - rect.y - rect.height;
    return !rect.isEmpty() && av_frame_apply_cropping(&frame, AV_FRAME_CROP_UNALIGNED) == 0;
}

bool scale(media::Owned<SwsContext> &context, const AVFrame &frame, Size size, AVPixelFormat format,
           uint8_t *const *planes, const int *strides)
{
    context.reset(sws_getCachedContext(context.release(), frame.width, frame.height, AVPixelFormat(frame.format),
                                       size.width, size.height, format, SWS_AREA, nullptr, nullptr, nullptr));
    return context && sws_scale(context.get(), frame.data, frame.linesize, 0, frame.height, planes, strides) >= 0;
}

} // namespace

void Image::resize(Size newSize)
{
    size = newSize;
    stride = (size.width + 31) & ~15;
    pixels.resize(size_t(stride) * (size.height + 1));
}

Layout layoutFor(const AVFrame &frame, Size window, const LayoutFunction &function)
{
    if (function)
        return function({frame.width, frame.height}, window);
    Layout layout;
    layout.source = {0, 0, frame.width, frame.height};
    layout.target = {0, 0, window.width, window.height};
    return layout;
}

std::optional<Image> render(const AVFrame &frame, Size size, const LayoutFunction &layout)
{
    Image image;
    if (size.isEmpty() || !Composer().compose(frame, layoutFor(frame, size, layout), size, image))
        return {};
    return image;
}

bool Composer::compose(const AVFrame &frame, const Layout &layout, Size window, Image &result)
{
    result.resize(window);
    if (!drawFrame(frame, layout, result))
        return false;
    for (const Box &box : layout.boxes)
        draw(result, box);
    for (const Label &label : layout.labels)
        draw(result, label);
    return true;
}

bool Composer::drawFrame(const AVFrame &frame, const Layout &layout, Image &result)
{
    const Rect whole{0, 0, result.size.width, result.size.height}, visible = intersection(layout.target, whole);
    if (!(visible == whole))
        fill(result, whole, black);
    if (visible.isEmpty())
        return true;

    const bool isRotated = layout.rotation == 90 || layout.rotation == 180 || layout.rotation == 270;
    const media::Owned<AVFrame> part =
        isRotated ? rotate(frame, layout.rotation) : media::Owned<AVFrame>(av_frame_clone(&frame));
    if (!part || !crop(*part, intersection(visibleSource(layout, visible), {0, 0, part->width, part->height})))
        return false;
    if (visible == whole)
        return convert(*part, result);

    m_part.resize({visible.width, visible.height});
    if (!convert(*part, m_part))
        return false;
    for (int y = 0; y < visible.height; ++y)
        std::copy_n(m_part.row(y), visible.width, result.row(visible.y + y) + visible.x);
    return true;
}

// Scaling in YUV and then converting takes half the time of doing both at once. The fast converter needs even sizes.
bool Composer::convert(const AVFrame &frame, Image &result)
{
    const Size size{roundUpToEven(result.size.width), roundUpToEven(result.size.height)};
    const AVFrame *yuv = &frame;
    if (Size{frame.width, frame.height} != size || frame.format != AV_PIX_FMT_YUV420P) {
        if (!m_scaled || Size{m_scaled->width, m_scaled->height} != size)
            m_scaled = media::makeVideoFrame(AV_PIX_FMT_YUV420P, size.width, size.height);
        if (!m_scaled || !scale(m_scaler, frame, size, AV_PIX_FMT_YUV420P, m_scaled->data, m_scaled->linesize))
            return false;
        yuv = m_scaled.get();
    }
    uint8_t *const planes[4] = {reinterpret_cast<uint8_t *>(result.pixels.data())};
    const int strides[4] = {result.stride * 4};
    return scale(m_colourConverter, *yuv, size, AV_PIX_FMT_BGRA, planes, strides);
}

} // namespace display
