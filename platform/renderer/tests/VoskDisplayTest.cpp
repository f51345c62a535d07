/*
 * Runs the renderer on a test screen, with frames, zoom, drags and snapshot requests set as values
 * on a board. The published frame has one white corner; how wide it appears in the window's top
 * row tells which part of the frame is visible. Snapshots are checked in the request's buffer.
 */
#include <Brakka/VoskDisplay.h>

#include <TestScreen/Screen.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <thread>

using namespace vosk;

namespace {

constexpr int width = 640, height = 360;

struct Renderer : testing::Test
{
    Renderer()
    {
        // Set before the renderer exists, which therefore has to pick up values that are already
        // on the board.
        board.setPlain(DISPLAY_CONFIG_WINDOW, window);
        renderer = CreateVoskDisplay(&board, &config);
        setMode(1);
    }

    void setMode(int mode)
    {
        // Goes first, because the renderer takes the mode from the configuration when it draws.
        config.GetConfigBaseData().dwFishEyeMode = mode;
        board.setPlain(DISPLAY_CONFIG_FISHEYE_MODE, mode);
    }

    // A black frame that is white in its upper left corner, a quarter of its width and height.
    void publishFrame()
    {
        // In limited-range video 16 is black and 235 white, while chroma of 128 has no colour.
        std::vector<uint8_t> luma(width * height, 16), chroma(width * height / 4, 128);
        for (int y = 0; y < height / 4; ++y)
            std::fill_n(&luma[y * width], width / 4, 235);
        const FrameDescriptor frame{
            {luma.data(), chroma.data(), chroma.data()}, {width, width / 2, width / 2}, width, height};
        board.setPlain(DISPLAY_CONFIG_FRAME, &frame);
        // The frame and its planes are local, so their pointer must not stay on the board.
        board.setPlain(DISPLAY_CONFIG_FRAME, static_cast<void *>(nullptr));
    }

    // Whether the white at the top of the window comes to have this width.
    bool showsWhite(int expected) const
    {
        // Allows at least 10 seconds, 2000 pauses of 5 ms, for the window to show the drawing.
        for (int attempt = 0; attempt < 2000; ++attempt) {
            const testbed::Screenshot shot = screen.capture(window);
            const auto white = std::count_if(shot.pixels.begin(), shot.pixels.begin() + shot.width,
                                             [](uint32_t pixel) { return (pixel >> 8 & 255) > 128; });
            if (std::abs(white - expected) <= 1)
                return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return false;
    }

    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 320, 180);
    GlobalConfiger config;
    DisplayConfig board;
    std::shared_ptr<DisplayConfigKit> renderer;
};

} // namespace

TEST_F(Renderer, DrawsOnlyInFishEyeModeAndFollowsZoomAndDrag)
{
    setMode(0);
    const uint32_t background = screen.capture(window).at(0, 0);
    publishFrame();
    EXPECT_EQ(screen.capture(window).at(0, 0), background);

    setMode(1);
    publishFrame();
    // A quarter of the window's 320 pixels.
    EXPECT_TRUE(showsWhite(80));

    board.setPlain(DISPLAY_CONFIG_MAX_SCALE, 2);
    // Limited to 2 by the maximum. The visible part then starts at 0.25 of the frame, just where
    // the white ends.
    board.setPlain(DISPLAY_CONFIG_SCALE, 5.0f);
    EXPECT_TRUE(showsWhite(0)) << "the middle of the frame";
    // Moves the centre from 0.5 to 0.375 across and to 0.25 down. The visible part starts at 0.125
    // of the width, so half of the white is in view, magnified to 80 pixels.
    board.setValues(DISPLAY_CONFIG_TOUCH_DRAG, 0.0f, 0.0f, 80.0f, 90.0f);
    EXPECT_TRUE(showsWhite(80)) << "the frame follows the pointer";
    // The centre stops at 0.25, where the whole corner is visible at twice its size.
    board.setValues(DISPLAY_CONFIG_TOUCH_DRAG, 0.0f, 0.0f, 5000.0f, 5000.0f);
    EXPECT_TRUE(showsWhite(160)) << "and stops at its edge";
}

TEST_F(Renderer, FillsSnapshotsBottomRowFirstAndNeverBeyondTheBuffer)
{
    // Drawing this frame also attaches the window, whose size the second case asks for.
    publishFrame();
    const struct
    {
        bool isOriginalSize;
        // The last buffer is one byte too small, so the width must remain 0.
        int capacity, expectedWidth;
    } cases[] = {{true, width * height * 4, width}, {false, 320 * 180 * 4, 320}, {true, width * height * 4 - 1, 0}};
    for (const auto &each : cases) {
        std::vector<uint8_t> pixels(each.capacity);
        FishEyeSnapshot request{each.isOriginalSize, pixels.data(), each.capacity};
        board.setPlain(DISPLAY_CONFIG_SNAPSHOT, &request);
        board.setPlain(DISPLAY_CONFIG_SNAPSHOT, static_cast<void *>(nullptr));
        ASSERT_EQ(request.dwWidth, each.expectedWidth);
        if (request.dwWidth > 0) {
            // The buffer starts with the black bottom row; its last row is the top of the picture,
            // with the white corner.
            EXPECT_LT(pixels[0], 10);
            EXPECT_GT(pixels[(request.dwHeight - 1) * request.dwWidth * 4], 245);
        }
    }
}
