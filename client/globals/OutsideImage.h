#pragma once

#include <QImage>

class QIODevice;

// Images that services, cameras and people provide: PNG, JPEG, GIF or BMP, whatever their names say. They are all read
// here, since a small file may unpack to gigabytes, and an SVG file can open others.
namespace outsideImage {

constexpr qint64 maxBytes = 10 << 20;
constexpr qint64 maxPixels = 50'000'000;

// Null when the image has another format, is too large or damaged, or would take a reader much memory or time.
QImage read(QIODevice &source, qint64 byteLimit = maxBytes);
QImage read(const QString &path);

// At most 800 pixels wide and high: enough for each list that shows it, also on a sharp screen.
QImage scaledForList(const QImage &image);

// Whether it is a JPEG file whose picture is incomplete. Qt reads that, with a grey rest.
bool isCutOffJpeg(const QString &path);

// As the header of the file says. Empty when it has another format.
QSize sizeOf(const QString &path);

inline bool hasTooManyPixels(const QSize &size)
{
    return qint64(size.width()) * size.height() > maxPixels;
}

} // namespace outsideImage
