#pragma once

#include <QByteArray>
#include <QColor>
#include <QImage>
#include <QVector>

// Encodes an animated GIF, which Qt can only read. GIF has no partial transparency, so soft edges are blended with the
// background colour on which the animation will be shown.
QByteArray encodeGif(const QVector<QImage> &frames, int milliseconds, bool repeats, const QColor &ground);
