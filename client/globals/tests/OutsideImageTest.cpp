/*
 * Checks which pictures outsideImage accepts, judged by their bytes. The helpers encode small
 * pictures in memory, the tests extend or cut those bytes, and an empty size stands for a refusal.
 */
#include <globals/OutsideImage.h>

#include <QBuffer>
#include <QImageWriter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

QByteArray encoded(const char *format, const QImage &image)
{
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    QImageWriter writer(&file, format);
    // A progressive JPEG spreads the picture over several scans, the part that a later test
    // multiplies.
    writer.setProgressiveScanWrite(true); // JPEG
    EXPECT_TRUE(writer.write(image)) << format;
    return file.data();
}

// One bit per pixel keeps even 8000 x 7000 pixels at 7 MB in memory.
QByteArray encoded(const char *format, QSize size = {20, 10})
{
    QImage image(size, QImage::Format_Mono);
    image.fill(1);
    return encoded(format, image);
}

// Takes a copy because QBuffer needs an array that it may change.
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
    // Qt reads GIF but doesn't write it, so this picture is given as bytes.
    const QByteArray gif = QByteArray::fromHex("47494638396114000a00f00000ffffff00000021f90400000000002c0000000014000a"
                                               "0000020c848fa9cbed0fa39cb4daeb0a003b");
    for (const QByteArray &content : {encoded("png"), encoded("jpg"), encoded("bmp"), gif}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        // Closing writes out what is still buffered, before the file is read by its path.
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
    // The link leads to a PNG that exists, so a refusal can't be due to a dead link.
    const QByteArray svg = "<svg xmlns='http://www.w3.org/2000/svg' xmlns:x='http://www.w3.org/1999/xlink' width='20' "
                           "height='10'><image width='20' height='10' x:href='" +
                           secret.toUtf8() + "'/></svg>";
    for (const QByteArray &content : {svg, encoded("ppm"), encoded("xpm"), QByteArray("no image"), QByteArray()})
        EXPECT_TRUE(readSize(content).isEmpty()) << content.left(20).toStdString();
}

TEST(OutsideImage, HasLimits)
{
    const QByteArray image = encoded("png");
    // A picture of one colour compresses to a small file, so it is the 56 million pixels that
    // count here.
    EXPECT_TRUE(readSize(encoded("png", {8000, 7000})).isEmpty());
    // A whole PNG followed by zeros, longer than maxBytes by the length of the picture.
    EXPECT_TRUE(readSize(image + QByteArray(outsideImage::maxBytes, '\0')).isEmpty());
    // Signature and header chunk take 33 bytes, so the cut falls inside the next chunk.
    EXPECT_TRUE(readSize(image.left(40)).isEmpty());
}

// Each compressed text can take 8 MB, and each scan as long as the whole picture.
TEST(OutsideImage, IsRefusedWhenItsContentIsCostly)
{
    const auto withTexts = [](int count, const QString &text) {
        QImage image(20, 10, QImage::Format_Mono);
        // Each text gets its own key, as an equal key would replace the one before.
        for (int i = 0; i < count; ++i)
            image.setText(QString::number(i), text);
        return encoded("png", image);
    };
    for (const QChar letter : {QChar('x'), QChar(0x67f3)}) { // the second needs another kind of chunk
        const QString longText(100, letter);                 // Qt compresses these
        EXPECT_EQ(readSize(withTexts(8, longText)), QSize(20, 10));
        EXPECT_TRUE(readSize(withTexts(9, longText)).isEmpty());
        // Nine short texts pass because they are stored uncompressed; only the compressed ones
        // count towards the limit of eight.
        EXPECT_EQ(readSize(withTexts(9, letter)), QSize(20, 10));
    }

    const QByteArray jpeg = encoded("jpg", QImage(20, 10, QImage::Format_Grayscale8));
    // FF DA starts a scan. The piece from there to the next FF byte is what gets repeated.
    const int scan = jpeg.indexOf("\xff\xda"), scanEnd = jpeg.indexOf('\xff', scan + 2);
    const auto withScans = [&](int count) {
        // Adds only as many copies as are lacking: a file with 6 scans gets 94 to reach 100.
        return QByteArray(jpeg).insert(scan, jpeg.mid(scan, scanEnd - scan).repeated(count - jpeg.count("\xff\xda")));
    };
    EXPECT_EQ(readSize(withScans(100)), QSize(20, 10));
    EXPECT_TRUE(readSize(withScans(101)).isEmpty());
    // A reader that took the FF FF for a length would jump 65535 bytes ahead and miss the scans.
    const QByteArray markerWithoutLength = "\xff\x01\xff\xff";
    EXPECT_TRUE(readSize(withScans(101).insert(2, markerWithoutLength)).isEmpty());
}
