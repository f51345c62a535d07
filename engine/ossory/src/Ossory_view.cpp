/*
 * Takes snapshots and turns touch gestures into changes of the view. Gestures of a fish-eye view
 * go to the display configuration and to engine options, while dragging and pinching a plain view
 * edit the ViewState through changeView, which then makes the engine refresh its display.
 * nFishEyeMode, set by SetFishEyeMode, chooses between the two for a drag or a pinch. A plain
 * snapshot is left to the engine; a fish-eye one is fetched into a buffer and written here as a
 * bitmap.
 */
#include <Ossory/Ossory.h>

#include "OssoryTrace.h"
#include "WinDrosk.h"

#include <Ardley/Results.h>

#include <algorithm>
#include <cstdio>

namespace vosk {
namespace {

// In bytes: room for 10,368,000 pixels of four bytes each.
constexpr std::int32_t FishEyeSnapshotSize = 41'472'000;

// Writes a 32-bit BMP file. The pixels have blue first, and the bottom row comes first.
bool writeBitmap(std::FILE *file, const std::uint8_t *pixels, std::uint32_t width, std::uint32_t height)
{
    // Two 16-bit fields in one word: 1 plane in the low half and 32 bits per pixel in the high
    // half, stored as the bytes 01 00 20 00.
    constexpr std::uint32_t headerSize = 54, infoSize = 40, onePlaneOf32Bits = 1 | 32 << 16;
    // Cannot overflow 32 bits, because SnapshotFishEye has already limited the picture to the size
    // of its buffer.
    const std::uint32_t size = width * 4 * height;
    std::vector<std::uint8_t> header{'B', 'M'};
    for (const std::uint32_t word :
         {size + headerSize, 0u, headerSize, infoSize, width, height, onePlaneOf32Bits, 0u, size}) {
        // Writes the lowest byte first, as the format demands, whatever the byte order of the
        // machine.
        for (int shift = 0; shift < 32; shift += 8)
            header.push_back(std::uint8_t(word >> shift));
    }
    // The two letters and nine words make 38 bytes; the remaining 16 header bytes are filled with
    // zeros.
    header.resize(headerSize);
    return std::fwrite(header.data(), headerSize, 1, file) == 1 && std::fwrite(pixels, size, 1, file) == 1;
}

template <typename Change>
void changeView(CVoskWinDrosk &player, Change change)
{
    {
        ViewState &view = player.config().GetConfigBaseData().viewState;
        std::lock_guard lock(view.viewMutex);
        change(view);
    }
    // The inner block has released viewMutex by now, so the engine is free to take it while it
    // refreshes. Without an engine the change simply stays in the view state.
    if (const auto engine = player.engine())
        engine->setUIDisplay();
}

} // namespace

int COssory::Snapshot(const char *path, int &result, int withPosition, int originalSize)
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    if (!player || !path)
        return 0;
    WJConfigerBaseData &options = player->config().GetConfigBaseData();
    // Read once, so that the option data and the fish-eye request carry the same position.
    const int position = withPosition ? GetPosition() : 0;
    options.bSnapshotWithPosition = withPosition;
    options.dwSnapshotPosition = position;

    int isWritten = 0;
    int code = VERR_NONE;
    if (options.dwFishEyeMode != 0) {
        isWritten = SnapshotFishEye(path, {originalSize, nullptr, 0, 0, 0, withPosition, position});
    } else {
        _tagVoskSnapshotInfo request{path, originalSize};
        _tagVoskSnapshotInfo *address = &request;
        const auto engine = player->engine();
        result = code = engine ? engine->Snapshot(&address) : VERR_NOT_READY;
        isWritten = code == VERR_NONE;
    }
    OSSORY_TRACE("Snapshot out bOK:%d, res:%d.", isWritten, code);
    return isWritten;
}

int COssory::SnapshotFishEye(const char *path, FishEyeSnapshot request)
{
    // Plain new leaves these 41 MB uninitialised; std::make_unique would clear them first.
    const std::unique_ptr<std::uint8_t[]> pixels(new std::uint8_t[FishEyeSnapshotSize]);
    request.pBuffer = pixels.get();
    request.dwBufferSize = FishEyeSnapshotSize;
    pDisplayConfig->setPlain(DISPLAY_CONFIG_SNAPSHOT, &request);
    // The request lives on this stack, so its address must not remain in the configuration after
    // the return. The picture therefore has to be complete when the first setPlain returns.
    pDisplayConfig->setPlain(DISPLAY_CONFIG_SNAPSHOT, static_cast<void *>(nullptr));

    // Widened before multiplying: 40000 x 30000 pixels would need 4.8 billion bytes, too many for
    // 32 bits. Unusable sizes end here, before a file is created.
    const std::int64_t size = std::int64_t(request.dwWidth) * request.dwHeight * 4;
    if (request.dwWidth <= 0 || request.dwHeight <= 0 || size > FishEyeSnapshotSize)
        return 0;
    std::FILE *file = std::fopen(path, "wb");
    if (!file) {
        VOSK_TRACE("COssory::Snapshot Cann't open the file!\r\n");
        return 0;
    }
    // Swaps the first and third byte of each pixel, since the bitmap wants blue first: 10, 20, 30,
    // 255 becomes 30, 20, 10, 255.
    for (std::int64_t offset = 0; offset < size; offset += 4)
        std::swap(pixels[offset], pixels[offset + 2]);
    const bool isWritten = writeBitmap(file, pixels.get(), request.dwWidth, request.dwHeight);
    // fclose stands first so that the file is closed even after a failed write. It can also report
    // buffered data that did not reach the disk, and then the partial file is removed.
    if (std::fclose(file) == 0 && isWritten)
        return 1;
    std::remove(path);
    return 0;
}

int COssory::SetFishEyeMode(int mode)
{
    OSSORY_TRACE_ENTRY();
    pDisplayConfig->setPlain(DISPLAY_CONFIG_FISHEYE_MODE, mode);
    const std::int32_t isSupported = 1;
    SetEngineOption(Vosk_OPT_RENDERER_OPENGLES_SUPPORT, &isSupported);
    SetEngineOption(Vosk_OPT_RENDERER_FISHEYE_MODE, &mode);
    nFishEyeMode = mode;
    return 1;
}

int COssory::SetFishEyeBasicAnimation(int enable)
{
    OSSORY_TRACE_ENTRY();
    pDisplayConfig->setPlain(DISPLAY_CONFIG_BASIC_ANIMATION, enable);
    return 1;
}

int COssory::SetStarCloudBackground(int needStar, int needCloud)
{
    OSSORY_TRACE_ENTRY();
    // Passes the cloud before the star, the reverse of this method's parameters.
    pDisplayConfig->setValues(DISPLAY_CONFIG_BACKGROUND, needCloud, needStar);
    return 1;
}

int COssory::ViewTouchEvent(unsigned type, float a, float b, float c, float d)
{
    OSSORY_TRACE_ENTRY();
    const float values[] = {a, b, c, d};
    // The display configuration gets the point alone, the engine option the address of all four
    // values.
    const auto sendPoint = [&](DisplayKey key, OptionId id) {
        pDisplayConfig->setValues(key, a, b);
        SetEngineOption(id, values);
    };

    switch (type) {
    case TOUCH_DOWN:
        sendPoint(DISPLAY_CONFIG_TOUCH_DOWN, Vosk_OPT_RENDERER_TOUCH_DOWN);
        break;
    case TOUCH_UP:
        sendPoint(DISPLAY_CONFIG_TOUCH_UP, Vosk_OPT_RENDERER_TOUCH_UP);
        break;
    case TOUCH_DOUBLE:
        sendPoint(DISPLAY_CONFIG_TOUCH_DOUBLE, Vosk_OPT_RENDERER_TOUCH_DOUBLE);
        break;
    case TOUCH_DRAG:
        pDisplayConfig->setValues(DISPLAY_CONFIG_TOUCH_DRAG, a, b, c, d);
        if (nFishEyeMode != 0) {
            SetEngineOption(Vosk_OPT_RENDERER_TOUCH_DRAG, values);
        } else if (const auto player = loader()) {
            changeView(*player, [&](ViewState &view) {
                // Offsets add up from start minus end: a drag from x = 100 to x = 80 adds 20, and
                // later drags continue from there.
                view.dPanOffsetX += a - c;
                view.dPanOffsetY += b - d;
            });
        }
        break;
    }
    return 1;
}

int COssory::ViewTouchMoveVelocity(float velocityX, float velocityY)
{
    OSSORY_TRACE_ENTRY();
    pDisplayConfig->setValues(DISPLAY_CONFIG_MOVE_VELOCITY, velocityX, velocityY);
    return 1;
}

int COssory::ViewTouchPinch(float scale, float centreX, float centreY)
{
    OSSORY_TRACE_ENTRY();
    if (nFishEyeMode != 0) {
        const float values[] = {scale, centreX, centreY};
        SetEngineOption(Vosk_OPT_RENDERER_TOUCH_PINCH, values);
    } else if (const auto player = loader(); player && scale > 0) {
        changeView(*player, [&](ViewState &view) {
            // The scale replaces the current zoom and does not multiply it: 3 with a limit of 2
            // gives 2. Zero, negative values and NaN never get here.
            view.dZoomScale = std::min<double>(scale, view.dMaxZoomScale);
            view.dZoomCentreX = centreX;
            view.dZoomCentreY = centreY;
        });
    }
    return 1;
}

int COssory::ViewCuriseModeVelocity(int cruise, float velocity)
{
    OSSORY_TRACE_ENTRY();
    // Goes to the display configuration alone, so it needs no player.
    pDisplayConfig->setValues(DISPLAY_CONFIG_CRUISE, cruise, velocity);
    return 1;
}

} // namespace vosk
