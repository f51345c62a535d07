/*
 * Takes a port through its whole life on a test screen and judges the text by the pixels captured
 * from the window. The picture is plain grey, so anything clearly green must come from the text.
 */
#include <H264Play/H264Play.h>
#include <TestScreen/Screen.h>

#include <gtest/gtest.h>

#include <cstring>
#include <thread>

namespace {

// Grey has as much green as red. The margin of 80 leaves out faint edges of letters.
bool hasGreen(const testbed::Screenshot &picture, int left, int top, int width, int height)
{
    for (int y = top; y < top + height; ++y) {
        for (int x = left; x < left + width; ++x) {
            const int red = picture.at(x, y) >> 16 & 0xFF, green = picture.at(x, y) >> 8 & 0xFF;
            if (green > red + 80)
                return true;
        }
    }
    return false;
}

} // namespace

TEST(H264Play, WritesTextOnAPicture)
{
    testbed::Screen screen;
    const int width = 321, height = 179; // the chroma planes are rounded up
    // Half of 321 and of 179, rounded up, gives 161 by 90. The value 128 in all planes is a medium
    // grey.
    const std::vector<uint8_t> grey(width * height + 2 * 161 * 90, 128);
    const uintptr_t window = screen.createWindow(0, 0, width, height);

    int port = 0;
    ASSERT_EQ(H264Play_GetPort(&port), 1);
    EXPECT_EQ(H264Play_SetStreamMode(port, 0), 1);
    EXPECT_EQ(H264Play_ShowPicture(port, grey.data(), width, height), 0) << "no stream is open";
    EXPECT_EQ(H264Play_OpenStream(port, nullptr, 0, 0), 1);
    EXPECT_EQ(H264Play_Play(port, window), 1);

    H264Play_Text text;
    text.left = 20;
    text.top = 30;
    text.colour = 0xFF00;
    std::strcpy(text.text, "码流 H264");
    EXPECT_EQ(H264Play_SetText(port, &text), 1);
    // Taken before the picture, so that the loop below can tell when it has arrived.
    const uint32_t background = screen.capture(window).at(0, 0);
    ASSERT_EQ(H264Play_ShowPicture(port, grey.data(), width, height), 1);

    testbed::Screenshot picture = screen.capture(window);
    // Waits 10 seconds at most.
    for (int attempt = 0; attempt < 2000 && picture.at(0, 0) == background; ++attempt) { // the X server draws later
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        picture = screen.capture(window);
    }
    ASSERT_EQ(picture.width, width);
    // The default 12 points are 16 pixels, so two square characters fill 32 pixels from x = 20.
    // The Latin part is looked for from 56 on, and no green may lie above row 28 or from row 50
    // down.
    EXPECT_TRUE(hasGreen(picture, 20, 30, 32, 16)) << "the two Chinese characters";
    EXPECT_TRUE(hasGreen(picture, 56, 30, 30, 16));
    EXPECT_FALSE(hasGreen(picture, 0, 0, width, 28));
    EXPECT_FALSE(hasGreen(picture, 0, 50, width, height - 50));

    EXPECT_EQ(H264Play_FreePort(port), 1);
    EXPECT_EQ(H264Play_FreePort(port), 0);
    EXPECT_EQ(H264Play_ShowPicture(port, grey.data(), width, height), 0);
}
