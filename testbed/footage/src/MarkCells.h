#pragma once

#include <cstdint>

// The layout of the frame mark, in pixels of a 640x360 frame.
namespace footage::mark {

constexpr int frameWidth = 640, frameHeight = 360;
constexpr int cellWidth = 8, cellHeight = 8, cellCount = 16;
constexpr uint8_t darkLuma = 48, brightLuma = 80;

// Bit n is cell n: a bright and a dark reference cell, 7 bits of number, 3 of scene and 4 check bits.
constexpr unsigned cells(unsigned scene, unsigned number)
{
    const unsigned data = number | scene << 7;
    return 1 | data << 2 | (data + 5) % 13 << 12;
}

constexpr unsigned numberOf(unsigned cells)
{
    return cells >> 2 & 127;
}
constexpr unsigned sceneOf(unsigned cells)
{
    return cells >> 9 & 7;
}

} // namespace footage::mark
