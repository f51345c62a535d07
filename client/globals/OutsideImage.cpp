#include "globals/OutsideImage.h"

#include <QFile>
#include <QImageReader>

namespace {

// Qt would choose a reader by the file's name, or ask each installed one.
QByteArray formatOf(const QByteArray &start)
{
    const std::pair<const char *, const char *> signatures[] = {
        {"\x89PNG\r\n\x1a\n", "png"}, {"\xff\xd8\xff", "jpeg"}, {"GIF87a", "gif"}, {"GIF89a", "gif"}, {"BM", "bmp"}};
    for (const auto &[signature, format] : signatures) {
        if (start.startsWith(signature))
            return format;
    }
    return {};
}

// Returns whether the source has one of the formats.
bool openImage(QImageReader &reader, QIODevice &source)
{
    if (!source.isOpen() && !source.open(QIODevice::ReadOnly))
        return false;
    const QByteArray format = formatOf(source.peek(8));
    reader.setAutoDetectImageFormat(false);
    reader.setFormat(format);
    reader.setDevice(&source);
    return !format.isEmpty();
}

} // namespace

QImage outsideImage::read(QIODevice &source, qint64 byteLimit)
{
    QImageReader reader;
    if (source.size() > byteLimit || !openImage(reader, source))
        return {};
    const QSize size = reader.size();
    return size.isEmpty() || hasTooManyPixels(size) ? QImage() : reader.read();
}

QImage outsideImage::read(const QString &path)
{
    QFile file(path);
    return read(file);
}

bool outsideImage::isCutOffJpeg(const QString &path)
{
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.read(maxBytes) : QByteArray();
    if (formatOf(bytes) != "jpeg")
        return false;
    // Segments are skipped, since a preview in one of them has an end marker, too.
    const auto byteAt = [&](int i) { return i < bytes.size() ? uchar(bytes[i]) : 0; };
    for (int i = 2; i < bytes.size();) {
        const int marker = byteAt(i) == 0xff ? byteAt(i + 1) : 0;
        if (marker == 0xd9)
            return false;
        const bool isPictureData = marker == 0 || marker == 0xff || (marker >= 0xd0 && marker <= 0xd7);
        i += isPictureData ? 1 : 2 + byteAt(i + 2) * 256 + byteAt(i + 3);
    }
    return true;
}

QSize outsideImage::sizeOf(const QString &path)
{
    QFile file(path);
    QImageReader reader;
    return openImage(reader, file) ? reader.size() : QSize();
}
