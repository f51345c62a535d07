#include <globals/OutsideImage.h>

#include <QBuffer>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

QByteArray encoded(const char *format, QSize size = {20, 10})
{
    QImage image(size, QImage::Format_Mono);
    image.fill(1);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    EXPECT_TRUE(image.save(&file, format)) << format;
    return file.data();
}

QSize readSize(QByteArray file)
{
    QBuffer source(&file);
    return outsideImage::read(source).size();
}

} // namespace

TEST(OutsideImage, IsReadByItsContentWhateverItsName)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("icon.svg");
    const QByteArray gif = QByteArray::fromHex("47494638396114000a00f00000ffffff00000021f90400000000002c0000000014000a"
                                               "0000020c848fa9cbed0fa39cb4daeb0a003b");
    for (const QByteArray &content : {encoded("png"), encoded("jpg"), encoded("bmp"), gif}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        file.close();
        EXPECT_EQ(outsideImage::read(path).size(), QSize(20, 10)) << content.left(4).toStdString();
        EXPECT_EQ(outsideImage::sizeOf(path), QSize(20, 10));
    }
}

// An SVG image can take any amount of memory and read any file of the operator, or wait for a pipe.
TEST(OutsideImage, OfOtherFormatsIsNotParsed)
{
    const QTemporaryDir folder;
    const QString secret = folder.filePath("secret.png");
    ASSERT_TRUE(QImage(20, 10, QImage::Format_Mono).save(secret));
    const QByteArray svg = "<svg xmlns='http://www.w3.org/2000/svg' xmlns:x='http://www.w3.org/1999/xlink' width='20' "
                           "height='10'><image width='20' height='10' x:href='" +
                           secret.toUtf8() + "'/></svg>";
    for (const QByteArray &content : {svg, encoded("ppm"), encoded("xpm"), QByteArray("no image"), QByteArray()})
        EXPECT_TRUE(readSize(content).isEmpty()) << content.left(20).toStdString();
}

TEST(OutsideImage, HasLimits)
{
    const QByteArray image = encoded("png");
    EXPECT_TRUE(readSize(encoded("png", {8000, 7000})).isEmpty());
    EXPECT_TRUE(readSize(image + QByteArray(outsideImage::maxBytes, '\0')).isEmpty());
    EXPECT_TRUE(readSize(image.left(40)).isEmpty());
}
