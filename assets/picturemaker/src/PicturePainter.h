#pragma once

#include "PictureTable.h"
#include "SymbolLibrary.h"

#include <QImage>

// Draws the images of the table.
class PicturePainter
{
public:
    PicturePainter(const SymbolLibrary &symbols, const Picture &picture);

    // Why it can't be drawn; empty when it can.
    QString problem() const { return m_problem; }

    // The whole image as an SVG file that is `scale` times its size.
    QByteArray svg(int scale, double progress = 0) const;

    // Renders the image; for an animation, the frame at a phase between 0 and 1.
    QImage image(int scale, double progress = 0) const;

private:
    QString placement(double progress) const;

    Picture m_picture;
    Symbol m_symbol;
    QString m_problem;
};
