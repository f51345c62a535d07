#pragma once

#include "PictureTable.h"
#include "SymbolLibrary.h"

#include <QImage>

// Draws the pictures of the table.
class PicturePainter
{
public:
    PicturePainter(const SymbolLibrary &symbols, const Picture &picture);

    // Why it can't be drawn; else empty.
    QString problem() const { return m_problem; }

    // The whole picture as an SVG file that is `scale` times its size.
    QByteArray svg(int scale, double progress = 0) const;

    // The picture in pixels; an animation at a point between 0 and 1 of its course.
    QImage image(int scale, double progress = 0) const;

private:
    QString placement(double progress) const;

    Picture m_picture;
    Symbol m_symbol;
    QString m_problem;
};
