/*
 * Reads images only after checks on their raw bytes. The first bytes decide the format, a walk
 * through the file's segments or chunks estimates the cost, and the header gives the size, all
 * before a pixel is decoded. Reading and measuring both pass through openImage, and the JPEG walk
 * also tells whether a file is complete.
 */
#include "globals/OutsideImage.h"

#include <QFile>
#include <QImageReader>
#include <QtEndian>

#include <algorithm>

namespace {

// Qt would choose a reader by the file's name, or ask each installed one.
QByteArray formatOf(const QByteArray &start)
{
    const std::pair<const char *, const char *> signatures[] = {
        {"\x89PNG\r\n\x1a\n", "png"}, {"\xff\xd8\xff", "jpeg"}, {"GIF87a", "gif"}, {"GIF89a", "gif"}, {"BM", "bmp"}};
    for (const auto &[signature, format] : signatures) {
        // The signature is taken as a C string, so none may contain a zero byte.
        if (start.startsWith(signature))
            return format;
    }
    return {};
}

struct JpegMarkers
{
    int scanCount = 0;
    bool hasEnd = false;
};

JpegMarkers markersIn(const QByteArray &jpeg)
{
    JpegMarkers markers;
    // Segments are skipped, since a preview in one of them has markers, too.
    const auto byteAt = [&](int i) { return i < jpeg.size() ? uchar(jpeg[i]) : 0; };
    // Starts behind the two bytes that open each JPEG. Positions past the end read as 0, so a
    // truncated segment ends the loop.
    for (int i = 2; i < jpeg.size() && !markers.hasEnd;) {
        const int marker = byteAt(i) == 0xff ? byteAt(i + 1) : 0;
        markers.hasEnd = marker == 0xd9;
        markers.scanCount += marker == 0xda;
        const bool hasNoLength = marker <= 1 || marker == 0xff || (marker >= 0xd0 && marker <= 0xd7);
        // Picture data and markers without a length are passed byte by byte. Otherwise the length,
        // which counts its own two bytes, is added to the marker's two: bytes ff c0 00 11 give a
        // step of 2 + 17 = 19.
        i += hasNoLength ? 1 : 2 + byteAt(i + 2) * 256 + byteAt(i + 3);
    }
    return markers;
}

int compressedTextsIn(const QByteArray &png)
{
    int count = 0;
    // A chunk has 12 bytes besides its data, so one at 8 with 13 bytes of data is followed by the
    // next at 33. The length can reach 4 GB, hence the 64-bit sum.
    for (qint64 i = 8; i + 8 <= png.size(); i += 12 + qint64(qFromBigEndian<quint32>(png.data() + i))) {
        const QByteArray type = png.mid(int(i) + 4, 4);
        // In an iTXt chunk, the byte after the keyword's terminating zero is 1 if the text is
        // compressed; zTXt is always compressed.
        const int keywordEnd = type == "iTXt" ? png.indexOf('\0', int(i) + 8) : -1;
        count += type == "zTXt" || (keywordEnd >= 0 && png.mid(keywordEnd + 1, 1) == "\1");
    }
    return count;
}

// A reader unpacks each text, to 8 MB at most, and goes over the whole picture for each scan.
bool isTooCostly(const QByteArray &image, const QByteArray &format)
{
    constexpr int maxCompressedTexts = 8, maxScans = 100;
    return (format == "png" && compressedTextsIn(image) > maxCompressedTexts) ||
           (format == "jpeg" && markersIn(image).scanCount > maxScans);
}

// Returns whether the source has one of the formats and may be read.
bool openImage(QImageReader &reader, QIODevice &source)
{
    if (!source.isOpen() && !source.open(QIODevice::ReadOnly))
        return false;
    // Peeking leaves the position unchanged, so the reader still finds the image's start.
    const QByteArray image = source.peek(source.size());
    const QByteArray format = formatOf(image);
    reader.setAutoDetectImageFormat(false);
    reader.setFormat(format);
    reader.setDevice(&source);
    return !format.isEmpty() && !isTooCostly(image, format);
}

} // namespace

QImage outsideImage::read(QIODevice &source, qint64 byteLimit)
{
    QImageReader reader;
    // The byte limit is tested first, so that an oversized source is not loaded for the checks.
    if (source.size() > byteLimit || !openImage(reader, source))
        return {};
    const QSize size = reader.size();
    // An unknown size counts as empty and is refused. 10000 x 5000 pixels are exactly the limit
    // and still pass.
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
    return formatOf(bytes) == "jpeg" && !markersIn(bytes).hasEnd;
}

QSize outsideImage::sizeOf(const QString &path)
{
    QFile file(path);
    QImageReader reader;
    return openImage(reader, file) ? reader.size() : QSize();
}

QImage outsideImage::scaledForList(const QImage &image)
{
    constexpr int longestSide = 800;
    // 1600 x 1200 becomes 800 x 600. Smaller images are not enlarged.
    return std::max(image.width(), image.height()) <= longestSide
               ? image
               : image.scaled(longestSide, longestSide, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}
