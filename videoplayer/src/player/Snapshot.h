#pragma once

#include <PlatformDisplay/VideoWindow.h>

// Writes the frame as an image file of this size, or nothing at all. The extension must be one for JPEG.
bool EncodeYUVToPicture(const std::string &path, const AVFrame &frame, display::Size size);
