#pragma once

#include <PlatformDisplay/VideoWindow.h>

// Drawing on top of a frame. Whatever lies outside the image is cut off.
namespace display {

Rect intersection(const Rect &a, const Rect &b);

void fill(Image &image, const Rect &rect, uint32_t colour);
void draw(Image &image, const Box &box);
void draw(Image &image, const Label &label);

} // namespace display
