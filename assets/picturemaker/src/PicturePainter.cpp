/*
 * Builds each picture as SVG text with the symbol placed inside it; bitmaps are rendered from that
 * same text, so both forms agree. The constructor fetches the coloured symbol. If problem() is not
 * empty after that, the picture must not be drawn, because the symbol's box may be empty and
 * placement() divides by its size.
 */
#include "PicturePainter.h"

#include <QPainter>
#include <QSvgRenderer>

#include <cmath>

PicturePainter::PicturePainter(const SymbolLibrary &symbols, const Picture &picture)
    : m_picture(picture)
    , m_symbol(symbols.symbol(picture.symbol, std::min(picture.place.width(), picture.place.height()), picture.colour))
{
    if (!m_symbol.problem.isEmpty())
        m_problem =
            QString("%1: %2: symbol \"%3\": %4").arg(picture.origin, picture.path, picture.symbol, m_symbol.problem);
}

QByteArray PicturePainter::svg(int scale, double progress) const
{
    const QSize size = m_picture.size;
    QString svg = QString("<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\""
                          " width=\"%1\" height=\"%2\" viewBox=\"0 0 %3 %4\">")
                      .arg(size.width() * scale)
                      .arg(size.height() * scale)
                      .arg(size.width())
                      .arg(size.height());
    // A GIF stays transparent here, as encodeGif() blends soft edges with the ground itself.
    if (m_picture.ground.isValid() && !m_picture.path.endsWith(".gif"))
        svg += QString("<rect width=\"%1\" height=\"%2\" fill=\"%3\"/>")
                   .arg(size.width())
                   .arg(size.height())
                   .arg(m_picture.ground.name());
    svg += QString("<g transform=\"%1\">").arg(placement(progress));
    return svg.toUtf8() + m_symbol.drawing + "</g></svg>\n";
}

// Centres the symbol in its place. It keeps its own size or a whole multiple of it, so that lines drawn on whole
// pixels stay there; only a symbol that is too large is shrunk.
QString PicturePainter::placement(double progress) const
{
    const QRectF place = m_picture.place;
    // A box of 16 in a place of 48 gives 3. One of 22 in 24 gives 1.09, cut to 1, with a margin of
    // 1. One of 22 in 16 is shrunk to 0.73.
    double factor = std::min(place.width() / m_symbol.box.width(), place.height() / m_symbol.box.height());
    if (factor > 1)
        factor = std::floor(factor);
    const double left = std::floor(place.x() + (place.width() - m_symbol.box.width() * factor) / 2);
    const double top = std::floor(place.y() + (place.height() - m_symbol.box.height() * factor) / 2);

    QString transform;
    const QPointF centre = place.center();
    // A turning symbol advances evenly. A leaving one speeds up because of the square: at phase
    // 0.5 it has moved a quarter of the width.
    if (m_picture.motion == "turning")
        transform = QString("rotate(%1 %2 %3) ").arg(360 * progress).arg(centre.x()).arg(centre.y());
    else if (m_picture.motion == "leaving")
        transform = QString("translate(%1 0) ").arg(place.width() * progress * progress);
    // SVG applies these from right to left: the box moves to the origin, is scaled, moves to its
    // place, and the motion comes last.
    return transform + QString("translate(%1 %2) scale(%3) translate(%4 %5)")
                           .arg(left)
                           .arg(top)
                           .arg(factor)
                           .arg(-m_symbol.box.x())
                           .arg(-m_symbol.box.y());
}

QImage PicturePainter::image(int scale, double progress) const
{
    QImage image(m_picture.size * scale, QImage::Format_ARGB32_Premultiplied);
    // The pixels of a new QImage are undefined until they are filled.
    image.fill(Qt::transparent);
    QPainter painter(&image);
    QSvgRenderer(svg(scale, progress)).render(&painter);
    return image;
}
