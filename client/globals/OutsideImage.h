#pragma once

#include <QImage>

class QIODevice;
class QImageReader;

// Images that services, cameras and people provide. A small file may unpack to gigabytes, so they are all read here.
namespace outsideImage {

constexpr qint64 maxBytes = 10 << 20;

// Whether the image announces no more than 50 million pixels. Reads the header only.
bool hasAcceptableSize(const QImageReader &reader);

// Null when the image is too large or damaged.
QImage read(QIODevice &source);
QImage read(const QString &path);

} // namespace outsideImage
