#include <H264Play/H264Play.h>

#include <gtest/gtest.h>

#include <QImage>

#include <cstring>

namespace {

bool hasGreen(const QImage &image, const QRect &area)
{
    for (int y = area.top(); y <= area.bottom(); ++y) {
        for (int x = area.left(); x <= area.right(); ++x) {
            const QColor colour = image.pixelColor(x, y);
            if (colour.green() > colour.red() + 80 && colour.green() > colour.blue() + 80)
                return true;
        }
    }
    return false;
}

} // namespace

TEST(H264Play, WritesTextOnAPictureWithoutAWindow)
{
    const int width = 321, height = 179; // the chroma planes are rounded up
    const std::vector<uint8_t> grey(width * height + 2 * 161 * 90, 128);
    const std::string file = std::string(getenv("HOME")) + "/picture.jpg";

    int port = 0;
    ASSERT_EQ(H264Play_GetPort(&port), 1);
    EXPECT_EQ(H264Play_SetStreamMode(port, 0), 1);
    EXPECT_EQ(H264Play_ShowPicture(port, grey.data(), width, height), 0) << "no stream is open";
    EXPECT_EQ(H264Play_SavePicture(port, file.c_str()), 0);
    EXPECT_EQ(H264Play_OpenStream(port, nullptr, 0, 0), 1);

    H264Play_Text text;
    text.left = 20;
    text.top = 30;
    text.colour = 0xFF00;
    std::strcpy(text.text, "码流 H264");
    EXPECT_EQ(H264Play_SetText(port, &text), 1);
    EXPECT_EQ(H264Play_ShowPicture(port, grey.data(), width, height), 1);
    ASSERT_EQ(H264Play_SavePicture(port, file.c_str()), 1);

    const QImage picture(QString::fromStdString(file));
    ASSERT_EQ(picture.size(), QSize(width, height));
    EXPECT_TRUE(hasGreen(picture, {20, 30, 32, 16})) << "the two Chinese characters";
    EXPECT_TRUE(hasGreen(picture, {56, 30, 30, 16}));
    EXPECT_FALSE(hasGreen(picture, {0, 0, width, 28}));
    EXPECT_FALSE(hasGreen(picture, {0, 50, width, height - 50}));

    EXPECT_EQ(H264Play_FreePort(port), 1);
    EXPECT_EQ(H264Play_FreePort(port), 0);
    EXPECT_EQ(H264Play_ShowPicture(port, grey.data(), width, height), 0);
}
