#pragma once

#include <QByteArray>
#include <QColor>
#include <QImage>
#include <QVector>

// Encodes an animation, which Qt can only read. A GIF's pixels are either there or not: soft edges are mixed with
// the colour of the ground on which the animation will be seen.
QByteArray encodeGif(const QVector<QImage> &frames, int milliseconds, bool repeats, const QColor &ground);
