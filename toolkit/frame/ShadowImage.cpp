#include "ShadowImage.h"

#include <cmath>

namespace Fennick {
namespace {

// The shadow at `depth` pixels from the outside.
QRgb shade(int depth, int shadowSize)
{
    const double strength = depth == shadowSize ? 4.8 : 4;
    const double alpha = (1 - std::cos(double(depth) / shadowSize * 3.14 * 0.5)) * strength * depth;
    return qRgba(0, 0, 0, std::min(static_cast<int>(std::abs(alpha)), 255));
}

} // namespace

NinePieces cutIntoNine(const QRect &whole, int cornerSize)
{
    if (cornerSize < 1 || cornerSize >= whole.width() / 2 || cornerSize >= whole.height() / 2)
        return {};

    // Neighbours share no pixel: each piece starts one after the last one's end.
    const int right = whole.left() + whole.width();
    const int bottom = whole.top() + whole.height();
    const int starts[2][3] = {{whole.left(), whole.left() + cornerSize + 1, right - cornerSize + 1},
                              {whole.top(), whole.top() + cornerSize + 1, bottom - cornerSize + 1}};
    const int ends[2][3] = {{whole.left() + cornerSize, right - cornerSize, right},
                            {whole.top() + cornerSize, bottom - cornerSize, bottom}};
    NinePieces pieces;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            pieces[row * 3 + column] = {QPoint(starts[0][column], starts[1][row]),
                                        QPoint(ends[0][column], ends[1][row])};
    return pieces;
}

QImage renderShadow(int shadowSize)
{
    const int size = 2 * shadowSize + 10;
    const int corner = shadowSize + 3;
    const auto isAtEnd = [&](int position) { return position < corner || position >= size - corner; };
    const auto fromCorner = [&](int position) {
        return position < corner ? corner - 1 - position : position - (size - corner);
    };

    QImage image(size, size, QImage::Format_ARGB32);
    image.fill(Qt::black);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            if (isAtEnd(x) && isAtEnd(y)) {
                const int dx = fromCorner(x);
                const int dy = fromCorner(y);
                const int distance = static_cast<int>(std::sqrt(dx * dx + dy * dy));
                image.setPixel(x, y, shade(corner - std::min(distance, corner), shadowSize));
            } else if (isAtEnd(x) || isAtEnd(y)) {
                const int across = isAtEnd(x) ? x : y;
                const int depth = std::min(across + 1, size - across);
                const int deepest = across < corner ? shadowSize : shadowSize + 1;
                if (depth <= deepest)
                    image.setPixel(x, y, shade(depth, shadowSize));
            }
        }
    }
    return image;
}

} // namespace Fennick
