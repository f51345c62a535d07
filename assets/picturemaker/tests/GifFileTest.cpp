#include "GifFile.h"

#include <QBuffer>
#include <QImageReader>

#include <gtest/gtest.h>

#include <random>

// Noise fills the code table of the format several times over.
TEST(GifFile, KeepsEveryPixel)
{
    std::mt19937 random(1);
    QVector<QImage> frames(2, QImage(160, 120, QImage::Format_ARGB32_Premultiplied));
    for (QImage &frame : frames) {
        for (int y = 0; y < frame.height(); ++y) {
            for (int x = 0; x < frame.width(); ++x) {
                const int grey = random() % 250;
                frame.setPixel(x, y, grey ? qRgb(grey, grey, 255 - grey) : qRgba(0, 0, 0, 0));
            }
        }
    }

    QByteArray gif = encodeGif(frames, 50, false, Qt::white);
    QBuffer buffer(&gif);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    for (const QImage &frame : qAsConst(frames)) {
        EXPECT_EQ(reader.read().convertToFormat(frame.format()), frame);
        EXPECT_EQ(reader.nextImageDelay(), 50);
    }
}
