/*
 * Draws one picture into a canvas: the visible part of a frame, black around it, then boxes and
 * labels on top. The frame is rotated and cropped, halved while it is at least twice too large,
 * scaled to the exact size if that is still needed, and converted to BGRA at the end. A Composer
 * keeps its intermediate frames and scaler contexts for the next call, so a steady stream of equal
 * frames reuses them. Nothing locks them, so two threads must not use one Composer at the same
 * time.
 */
#include "Composer.h"

#include "Overlay.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <utility>

namespace display {
namespace {

// Opaque, or the desktop would show through a window with a 32-bit visual.
constexpr uint32_t black = 0xFF000000;

int roundUpToEven(int value)
{
    return (value + 1) & ~1;
}

// The part of the source that lands in `visible`. It starts on an even pixel, as the chroma planes do.
Rect visibleSource(const Layout &layout, const Rect &visible)
{
    const Rect &source = layout.source, &target = layout.target;
    // The product is 64 bits wide, as a strongly zoomed target could overflow an int. With a
    // source 1920 wide and a target 960 wide at x = -100, a window 640 wide shows the source from
    // 100 * 1920 / 960 = 200, for 640 * 1920 / 960 = 1280 pixels.
    const auto scaleX = [&](int64_t length) { return int(length * source.width / target.width); };
    const auto scaleY = [&](int64_t length) { return int(length * source.height / target.height); };
    return {(source.x + scaleX(int64_t(visible.x) - target.x)) & ~1,
            (source.y + scaleY(int64_t(visible.y) - target.y)) & ~1, std::max(2, scaleX(visible.width)),
            std::max(2, scaleY(visible.height))};
}

// Moves the plane pointers and reduces width and height; no pixel is copied. `rect` must lie
// inside the frame, as the crop fields are unsigned and a negative distance would wrap.
bool crop(AVFrame &frame, const Rect &rect)
{
    frame.crop_left = rect.x;
    frame.crop_top = rect.y;
    frame.crop_right = frame.width - rect.x - rect.width;
    frame.crop_bottom = frame.height - rect.y - rect.height;
    // Without the flag, the left edge could be moved to keep the pointers aligned.
    return !rect.isEmpty() && av_frame_apply_cropping(&frame, AV_FRAME_CROP_UNALIGNED) == 0;
}

// Replaces every 2 x 2 pixels by their average, in a third of the time that libswscale needs for it.
void halve(const AVFrame &frame, AVFrame &half)
{
    for (int plane = 0; plane < 3; ++plane) {
        // In YUV420P the two chroma planes have half the width and height of the first.
        const int columns = plane ? half.width / 2 : half.width, rows = plane ? half.height / 2 : half.height;
        for (int y = 0; y < rows; ++y) {
            const uint8_t *__restrict upper = frame.data[plane] + ptrdiff_t(2 * y) * frame.linesize[plane];
            const uint8_t *__restrict lower = upper + frame.linesize[plane];
            uint8_t *__restrict out = half.data[plane] + ptrdiff_t(y) * half.linesize[plane];
            for (int x = 0; x < columns; ++x)
                out[x] = uint8_t((upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1] + 2) / 4);
        }
    }
}

// Keeps the context as long as the sizes and formats stay the same.
bool prepare(media::Owned<SwsContext> &context, const AVFrame &frame, Size size, AVPixelFormat format)
{
    // The call takes over the old context and either returns it or frees it, so it must be
    // released first; otherwise reset() would free it again.
    context.reset(sws_getCachedContext(context.release(), frame.width, frame.height, AVPixelFormat(frame.format),
                                       size.width, size.height, format, SWS_AREA, nullptr, nullptr, nullptr));
    return context != nullptr;
}

bool scale(SwsContext *context, const AVFrame &frame, uint8_t *const *planes, const int *strides)
{
    return sws_scale(context, frame.data, frame.linesize, 0, frame.height, planes, strides) >= 0;
}

} // namespace

void Image::resize(Size newSize)
{
    size = newSize;
    // Canvas computes both figures, so a Canvas laid over these pixels has the same stride.
    stride = Canvas::strideFor(size);
    pixels.resize(Canvas::pixelCountFor(size));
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
    if (size.isEmpty())
        return {};
    Image image;
    image.resize(size);
    if (!Composer().compose(frame, layoutFor(frame, size, layout), Canvas(size, image.pixels.data())))
        return {};
    return image;
}

bool Composer::compose(const AVFrame &frame, const Layout &layout, const Canvas &window)
{
    if (!drawFrame(frame, layout, window))
        return false;
    for (const Box &box : layout.boxes)
        draw(window, box);
    for (const Label &label : layout.labels)
        draw(window, label);
    return true;
}

bool Composer::drawFrame(const AVFrame &frame, const Layout &layout, const Canvas &window)
{
    const auto [width, height] = window.size;
    const Rect visible = intersection(layout.target, {0, 0, width, height});
    if (!visible.isEmpty()) {
        const media::Owned<AVFrame> part = media::rotateFrame(frame, layout.rotation);
        // Clamped to the frame, as the minimum of 2 pixels or the layout's own source can reach
        // beyond it.
        if (!part || !crop(*part, intersection(visibleSource(layout, visible), {0, 0, part->width, part->height})))
            return false;
        // The range and the matrix matter only in the last step.
        const AVPixelFormat format = media::withoutRange(AVPixelFormat(part->format));
        // A format that changes here was a full-range one. Plain YUV420P is also what the fast
        // paths in shrink and convert look for.
        const Colours colours{media::matrixOf(frame), std::exchange(part->format, format) != format};
        if (!convert(*part, colours, {visible.width, visible.height}, window.row(visible.y) + visible.x, window.stride))
            return false;
    }

    // After the frame, as the scaler writes past its edges.
    const int right = visible.x + visible.width, bottom = visible.y + visible.height;
    // For a picture of 800 x 450 at y = 75 in a window of 800 x 600, the upper and lower bars are
    // 75 rows high and the side bars have no width.
    fill(window, {0, 0, width, visible.y}, black);
    fill(window, {0, bottom, width, height - bottom}, black);
    fill(window, {0, visible.y, visible.x, visible.height}, black);
    fill(window, {right, visible.y, width - right, visible.height}, black);
    return true;
}

// Halves the frame as long as it stays larger than `size`. Null when memory is short.
const AVFrame *Composer::shrink(const AVFrame &frame, Size size)
{
    const AVFrame *result = &frame;
    const bool isPlanar = frame.format == AV_PIX_FMT_YUV420P;
    // A side must be divisible by 4 so that its half is still even. For a target of 480 x 270,
    // 1920 x 1080 becomes 960 x 540 and then 480 x 270, where 270 ends the loop.
    for (size_t step = 0; isPlanar && result->width % 4 == 0 && result->height % 4 == 0 &&
                          result->width >= 2 * size.width && result->height >= 2 * size.height;
         ++step) {
        const Size halfSize{result->width / 2, result->height / 2};
        if (m_halves.size() == step)
            m_halves.emplace_back();
        media::Owned<AVFrame> &half = m_halves[step];
        // Each step has its own frame, which is overwritten as long as its size fits.
        if (!half || Size{half->width, half->height} != halfSize)
            half = media::makeVideoFrame(AV_PIX_FMT_YUV420P, halfSize.width, halfSize.height);
        if (!half)
            return nullptr;
        halve(*result, *half);
        result = half.get();
    }
    return result;
}

// Scaling in YUV and then converting takes half the time of doing both at once. The fast converter needs even sizes.
bool Composer::convert(const AVFrame &frame, Colours colours, Size size, uint32_t *pixels, int stride)
{
    // 641 x 361 becomes 642 x 362, so one column and one row more than asked may be written. The
    // canvas has spare pixels for that, and the black bars are drawn later.
    size = {roundUpToEven(size.width), roundUpToEven(size.height)};
    const AVFrame *yuv = shrink(frame, size);
    if (!yuv)
        return false;
    if (Size{yuv->width, yuv->height} != size || yuv->format != AV_PIX_FMT_YUV420P) {
        if (!m_scaled || Size{m_scaled->width, m_scaled->height} != size)
            m_scaled = media::makeVideoFrame(AV_PIX_FMT_YUV420P, size.width, size.height);
        if (!m_scaled || !prepare(m_scaler, *yuv, size, AV_PIX_FMT_YUV420P) ||
            !scale(m_scaler.get(), *yuv, m_scaled->data, m_scaled->linesize))
            return false;
        yuv = m_scaled.get();
    }
    // A context separate from m_scaler: sharing one would rebuild it twice for every frame that
    // needs both steps.
    if (!prepare(m_colourConverter, *yuv, size, AV_PIX_FMT_BGRA))
        return false;
    const int *const matrix = sws_getCoefficients(colours.matrix);
    // Set for each frame, as a reused context still has the colours of the previous one. 1 << 16
    // is 1.0 in fixed point, which leaves contrast and saturation unchanged.
    sws_setColorspaceDetails(m_colourConverter.get(), matrix, colours.isFullRange, matrix, 0, 0, 1 << 16, 1 << 16);
    uint8_t *const planes[4] = {reinterpret_cast<uint8_t *>(pixels)};
    // The scaler counts bytes, and a pixel has four.
    const int strides[4] = {stride * 4};
    return scale(m_colourConverter.get(), *yuv, planes, strides);
}

} // namespace display
