#include "globals/OutsideImage.h"

#include <QFile>
#include <QImageReader>

namespace outsideImage {

bool hasAcceptableSize(const QImageReader &reader)
{
    constexpr qint64 maxPixels = 50'000'000;
    const QSize size = reader.size();
    return size.isValid() && qint64(size.width()) * size.height() <= maxPixels;
}

QImage read(QIODevice &source)
{
    QImageReader reader(&source);
    return source.size() <= maxBytes && hasAcceptableSize(reader) ? reader.read() : QImage();
}

QImage read(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? read(file) : QImage();
}

} // namespace outsideImage
