#pragma once

#include <Footage/Footage.h>

#include <optional>

// Every frame of the footage has a row of small grey cells in its lower left corner. They encode its scene and number.
namespace footage {

struct FrameMark
{
    Scene scene;
    int number; // below framesPerLoop
};

// Reads the mark of an image that shows a whole frame, stretched to any size from 160x90 up. Pixels have 32 bits with
// green in the second byte, as in QImage::Format_RGB32 and X images. Nothing when the image shows no such frame.
FOOTAGE_API std::optional<FrameMark> readMark(const void *pixels, int width, int height, int bytesPerRow);

} // namespace footage
