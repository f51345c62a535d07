/*
 * Reads the scene and number that a frame shows in a row of bright and dark cells at its lower
 * left, from a picture scaled to any size.
 */
#include <Footage/FrameMark.h>

#include "MarkCells.h"

namespace footage {

std::optional<FrameMark> readMark(const void *pixels, int width, int height, int bytesPerRow)
{
    using namespace mark;
    if (!pixels || width <= 0 || height <= 0)
        return {};

    const int y = (frameHeight - cellHeight / 2) * height / frameHeight;
    const uint8_t *row = static_cast<const uint8_t *>(pixels) + size_t(y) * bytesPerRow;
    // Samples the cell's centre, with 4 bytes per pixel and green second. At width 160, cell 1 is
    // read at 12 * 160 / 640 = 3.
    const auto green = [&](int cell) { return row[(cell * cellWidth + cellWidth / 2) * width / frameWidth * 4 + 1]; };

    const int bright = green(0), dark = green(1);
    if (bright - dark < (brightLuma - darkLuma) / 2)
        return {};
    unsigned found = 0;
    for (int cell = 0; cell < cellCount; ++cell)
        found |= unsigned(green(cell) > (bright + dark) / 2) << cell;
    if (found != cells(sceneOf(found), numberOf(found)) || numberOf(found) >= framesPerLoop)
        return {};
    return FrameMark{Scene(sceneOf(found)), int(numberOf(found))};
}

} // namespace footage
