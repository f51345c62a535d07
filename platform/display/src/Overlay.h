#pragma once

#include "Canvas.h"

// Drawing on top of a frame. Whatever lies outside the canvas is cut off.
namespace display {

Rect intersection(const Rect &a, const Rect &b);

void fill(const Canvas &canvas, const Rect &rect, uint32_t colour);
void draw(const Canvas &canvas, const Box &box);
void draw(const Canvas &canvas, const Label &label);

} // namespace display
