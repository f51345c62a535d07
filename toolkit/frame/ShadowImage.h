#pragma once

#include <QImage>
#include <QRect>

#include <array>

namespace Fennick {

// A frame of nine pieces, row by row; the fifth is the centre.
using NinePieces = std::array<QRect, 9>;

// Invalid pieces when the corners don't fit.
NinePieces cutIntoNine(const QRect &whole, int cornerSize);

// A shadow of that width around a small centre, darkest next to the window. Its outer pieces are stretched to any size.
QImage renderShadow(int shadowSize);

} // namespace Fennick
