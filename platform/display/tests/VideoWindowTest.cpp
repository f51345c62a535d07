/*
 * Tests the video window by reading pixels back from a test screen, and the colour conversion
 * through render(), which needs no window. The frame has one white quarter, so a few pixels reveal
 * whether it was scaled, placed or rotated correctly. Repainting happens on another thread after
 * an event, so most checks poll the screen until a deadline instead of looking once.
 */
#include <PlatformDisplay/VideoWindow.h>
#include <PlatformMedia/Ffmpeg.h>
#include <TestScreen/Screen.h>

#include <gtest/gtest.h>

#include <cstring>
#include <thread>

using namespace display;

namespace {

constexpr uint32_t black = 0xFF000000;

// White in its upper left quarter, grey elsewhere.
media::Owned<AVFrame> makeFrame()
{
    auto frame = media::makeVideoFrame(AV_PIX_FMT_YUV420P, 640, 360);
    // In 4:2:0 the two chroma planes have half the rows, 180 of 360. The value 128 means no colour
    // there and a medium grey in the luma plane.
    for (int plane = 0; plane < 3; ++plane)
        std::memset(frame->data[plane], 128, size_t(frame->linesize[plane]) * (plane ? 180 : 360));
    for (int y = 0; y < 180; ++y)
        std::memset(frame->data[0] + y * frame->linesize[0], 235, 320);
    return frame;
}

bool isWhite(uint32_t pixel)
{
    // Green alone is enough, since the test frame has no colour.
    return (pixel >> 8 & 255) > 240;
}
bool isGrey(uint32_t pixel)
{
    // Luma 128 in limited range becomes (128 - 16) * 255 / 219, which is about 130.
    return std::abs(int(pixel >> 8 & 255) - 130) < 10;
}

bool eventuallyShowsFrame(const testbed::Screen &screen, uintptr_t window)
{
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (std::chrono::steady_clock::now() < deadline) {
        const testbed::Screenshot shot = screen.capture(window);
        // Looks four pixels to either side of the centre, because scaling blurs the edge between
        // white and grey. At 320 by 180 these are (156, 86) and (164, 86). The last pixel shows
        // that the picture reaches the corner.
        if (shot.width > 0 && isWhite(shot.at(shot.width / 2 - 4, shot.height / 2 - 4)) &&
            isGrey(shot.at(shot.width / 2 + 4, shot.height / 2 - 4)) &&
            isGrey(shot.at(shot.width - 1, shot.height - 1)))
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return false;
}

} // namespace

TEST(VideoWindow, KeepsAPausedFrameWhenCoveredResizedAndMinimised)
{
    testbed::Screen screen;
    const uintptr_t parent = screen.createWindow(0, 0, 900, 700), host = screen.createWindow(0, 0, 320, 180, parent);
    const auto window = VideoWindow::attach(host);
    // The only call to show() in this test: whatever appears later has to be repainted from the
    // frame that the window kept.
    ASSERT_TRUE(window && window->show(*makeFrame()));
    ASSERT_TRUE(eventuallyShowsFrame(screen, host));

    screen.destroy(screen.createWindow(0, 0, 900, 700));
    EXPECT_TRUE(eventuallyShowsFrame(screen, host)) << "uncovered";
    // One size is larger than the frame and one smaller. Both are odd and change the aspect ratio,
    // which the default layout fills by stretching.
    for (const Size size : {Size{801, 603}, Size{213, 119}}) {
        screen.resize(host, size.width, size.height);
        EXPECT_TRUE(eventuallyShowsFrame(screen, host)) << "resized to " << size.width;
    }
    // Hides the parent and not the host, so the host itself receives no unmap event.
    screen.setVisible(parent, false);
    screen.setVisible(parent, true);
    EXPECT_TRUE(eventuallyShowsFrame(screen, host)) << "restored";
}

TEST(VideoWindow, IsBlackUntilItsPictureReturns)
{
    testbed::Screen screen;
    // The black background pixel differs between windows with and without alpha.
    for (const bool hasAlpha : {false, true}) {
        const uintptr_t host = screen.createWindow(0, 0, 320, 180, 0, hasAlpha);
        const auto window = VideoWindow::attach(host);
        ASSERT_TRUE(window && window->show(*makeFrame()));
        ASSERT_TRUE(eventuallyShowsFrame(screen, host));
        // With the frame gone, nothing is drawn when the host reappears, so what shows is the
        // background that the server paints.
        window->forget();
        screen.setVisible(host, false);
        screen.setVisible(host, true);
        EXPECT_EQ(screen.capture(host).at(10, 10), black);
    }
}

TEST(VideoWindow, DrawsWithoutSharedMemory)
{
    testbed::Screen screen(testbed::Screen::Remote);
    // The image takes 801 * 603 * 4 = 1932048 bytes, which present() has to divide if the server's
    // request limit is lower.
    const uintptr_t host = screen.createWindow(0, 0, 801, 603);
    const auto window = VideoWindow::attach(host);
    ASSERT_TRUE(window && window->show(*makeFrame()));
    EXPECT_TRUE(eventuallyShowsFrame(screen, host));
}

TEST(VideoWindow, RotatesAndLeavesOpaqueMargins)
{
    testbed::Screen screen;
    const uintptr_t host = screen.createWindow(0, 0, 400, 200, 0, true);
    const auto window = VideoWindow::attach(host);
    ASSERT_TRUE(window);
    ASSERT_TRUE(window->show(*makeFrame(), [](Size frame, Size) {
        // The source rectangle is in coordinates of the rotated frame, hence 360 by 640. The
        // target leaves 100 pixels free on either side of the 400.
        return Layout{{0, 0, frame.height, frame.width}, {100, 0, 200, 200}, 90, {}, {}};
    }));
    testbed::Screenshot shot = screen.capture(host);
    // The point lies inside the target and is grey only once the picture has arrived, so the
    // margin is not tested too early.
    for (int attempt = 0; attempt < 2000 && !isGrey(shot.at(150, 50)); ++attempt) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        shot = screen.capture(host);
    }
    EXPECT_EQ(shot.at(50, 100), black);
    EXPECT_TRUE(isGrey(shot.at(150, 50)));
    // A clockwise quarter turn takes the white quarter from the upper left to the upper right.
    EXPECT_TRUE(isWhite(shot.at(250, 50)));
    EXPECT_EQ(shot.at(250, 50) >> 24, 0xFFu);
}

TEST(VideoWindow, ShowsTheColoursThatTheCameraMeans)
{
    // Each case encodes the same red, (200, 30, 30), as Y, U and V. With BT.709 in full range, Y
    // is 0.2126 * 200 + 0.7874 * 30 = 66; limited range makes that 16 + 66 * 219 / 255 = 73. The
    // cases without a matrix expect BT.709 at 720 lines and BT.601 at 360.
    const struct
    {
        Size size;
        AVPixelFormat format;
        AVColorSpace matrix;
        int values[3];
    } cases[] = {{{1920, 1080}, AV_PIX_FMT_YUV420P, AVCOL_SPC_BT709, {73, 111, 202}},
                 {{1920, 1080}, AV_PIX_FMT_YUVJ420P, AVCOL_SPC_BT709, {66, 109, 213}},
                 {{1280, 720}, AV_PIX_FMT_YUV420P, AVCOL_SPC_UNSPECIFIED, {73, 111, 202}},
                 {{640, 360}, AV_PIX_FMT_YUV420P, AVCOL_SPC_UNSPECIFIED, {85, 103, 203}},
                 {{640, 360}, AV_PIX_FMT_YUVJ420P, AVCOL_SPC_UNSPECIFIED, {81, 99, 213}}};
    // FFmpeg logs to stderr by default, so the capture has to span all conversions.
    testing::internal::CaptureStderr();
    for (const auto &each : cases) {
        const auto frame = media::makeVideoFrame(each.format, each.size.width, each.size.height);
        frame->colorspace = each.matrix;
        for (int plane = 0; plane < 3; ++plane)
            std::memset(frame->data[plane], each.values[plane],
                        size_t(frame->linesize[plane]) * each.size.height / (plane ? 2 : 1));
        // A frame of one colour looks the same when rotated, so both passes expect the same pixel.
        for (const int rotation : {0, 90}) {
            const auto image = render(*frame, {320, 180}, [&](Size source, Size window) {
                if (rotation)
                    std::swap(source.width, source.height);
                return Layout{
                    {0, 0, source.width, source.height}, {0, 0, window.width, window.height}, rotation, {}, {}};
            });
            ASSERT_TRUE(image);
            const uint32_t pixel = image->row(90)[160];
            // The tolerance of 3 absorbs the rounding of 8-bit YUV values.
            for (const auto &[shift, expected] : {std::pair(16, 200), {8, 30}, {0, 30}})
                EXPECT_NEAR(int(pixel >> shift & 255), expected, 3)
                    << each.size.height << " lines, format " << each.format << ", rotation " << rotation;
        }
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "libswscale complains about each frame";
}

TEST(VideoWindow, OutlivesItsHost)
{
    testbed::Screen screen;
    // Keeps the shared watcher alive, so all rounds use the same connections and errors left by
    // one host would meet the next.
    const auto keeper = VideoWindow::attach(screen.createWindow(400, 0, 10, 10));
    for (int round = 0; round < 50; ++round) {
        const uintptr_t host = screen.createWindow(0, 0, 320, 180);
        const auto window = VideoWindow::attach(host);
        ASSERT_TRUE(window);
        std::thread player([&] {
            // The results are ignored, since the host may disappear before or during any of these
            // calls.
            for (int i = 0; i < 5; ++i)
                window->show(*makeFrame());
        });
        screen.resize(host, 300 + round, 200);
        screen.destroy(host);
        player.join();
        // The query finds no window any more, which leaves the state at its empty default.
        EXPECT_TRUE(window->size().isEmpty());
        EXPECT_FALSE(VideoWindow::attach(host));
    }
}
