#include "PictureFolder.h"

#include <QImageReader>

#include <gtest/gtest.h>

namespace {

bool isBlank(const QImage &image)
{
    const QRgb first = image.pixel(0, 0);
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (image.pixel(x, y) != first)
                return false;
        }
    }
    return qAlpha(first) == 0 || !image.hasAlphaChannel();
}

} // namespace

TEST(Resources, HoldEachPictureOfTheTableInBothResolutions)
{
    const PictureTable table(PICTURE_TABLE);
    EXPECT_EQ(table.problems(), QStringList());
    EXPECT_GT(table.pictures().size(), 40);
    for (const Picture &picture : table.pictures()) {
        const QImage single = QImageReader(picture.path).read();
        const QImage doubled = QImageReader(doubleSizePath(picture.path)).read();
        EXPECT_EQ(single.size(), picture.size) << qPrintable(picture.path);
        EXPECT_EQ(doubled.size(), picture.size * (picture.hasDoubleSize() ? 2 : 0)) << qPrintable(picture.path);
        EXPECT_FALSE(single.isNull() || isBlank(single)) << qPrintable(picture.path);
        EXPECT_FALSE(picture.hasDoubleSize() && isBlank(doubled)) << qPrintable(picture.path);
    }
}

TEST(Resources, SpinnerTurnsWithoutEnd)
{
    QImageReader reader(":/Fennick/Assert/Image/ico_waiting_transpraent.gif");
    EXPECT_EQ(reader.imageCount(), 12);
    EXPECT_EQ(reader.loopCount(), -1);
    const QImage first = reader.read();
    EXPECT_NE(reader.read(), first);
}
