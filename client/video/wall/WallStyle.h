#pragma once

#include <QColor>
#include <QFont>

// The colours of the video wall, which is dark whatever the style of the pages around it.
namespace wall {

constexpr QRgb background = 0xFF0D1218;
constexpr QRgb idleWindow = 0xFF1A222D;
constexpr QRgb busyWindow = 0xFF131A22;
constexpr QRgb bar = 0xFF212B38;
constexpr QRgb frame = 0xFF2E3947;
constexpr QRgb accent = 0xFF26A5FF;
constexpr QRgb alarm = 0xFFF84714;
constexpr QRgb text = 0xFFE6ECF3;
constexpr QRgb dimText = 0xFF8593A3;

inline QFont sized(QFont font, int pixelSize)
{
    font.setPixelSize(pixelSize);
    return font;
}

} // namespace wall
