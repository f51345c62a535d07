#pragma once

#include <PlatformDisplay/VideoWindow.h>

namespace display {

// The pixels of an image that something else owns. The scaler writes past the end of a row and below the last one, so
// the memory needs some spare pixels there.
struct Canvas
{
    Size size;
    int stride = 0; // pixels from row to row
    uint32_t *pixels = nullptr;

    static int strideFor(Size size) { return (size.width + 31) & ~15; }
    static size_t pixelCountFor(Size size) { return size_t(strideFor(size)) * (size.height + 1); }

    Canvas(Size size, uint32_t *pixels) : size(size), stride(strideFor(size)), pixels(pixels) {}

    uint32_t *row(int y) const { return pixels + size_t(y) * stride; }
};

} // namespace display
