#pragma once

#include <cstdint>

// The records that the player, the video reader and the renderers exchange.
namespace vosk {

// A native window: the value of QWidget::winId(), cast to a pointer.
using WindowHandle = void *;

struct __tag_vosk_rect
{
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = 0;
    std::int32_t bottom = 0;
};

struct DisplayParam
{
    WindowHandle hWnd = nullptr;
    __tag_vosk_rect rcDisplay;
    __tag_vosk_rect rcClip;
};

// Asks the video reader for a JPEG file of the current frame.
struct _tagVoskSnapshotInfo
{
    const char *pFilePath = nullptr;
    std::int32_t bOriginalSize = 0; // the size of the video, not of the window
};

// Asks the fish-eye renderer for the current view: four bytes a pixel (red first), bottom row first.
struct FishEyeSnapshot
{
    std::int32_t bOriginalSize = 0;
    std::uint8_t *pBuffer = nullptr;
    std::int32_t dwBufferSize = 0;
    std::int32_t dwWidth = 0;  // set by the renderer
    std::int32_t dwHeight = 0; // set by the renderer
    std::int32_t bWithPosition = 0;
    std::int32_t dwPosition = 0;
};

// The image circle of a fish-eye lens, in pixels of the frame.
struct FishEyeParam
{
    std::int32_t dwCentreX = 0;
    std::int32_t dwCentreY = 0;
    std::int32_t dwRadius = 0;
    std::int32_t dwMountType = 0;
};

// The last decoded I420 frame in fish-eye mode. The video reader owns it; it is valid until the next read.
struct SharedFrame
{
    std::uint32_t dwLumaStride = 0;
    std::uint32_t dwChromaStride = 0;
    std::uint32_t dwWidth = 0;
    std::uint32_t dwHeight = 0;
    std::uint32_t dwBufferIndex = 0;
    const std::uint8_t *pPlanes[3] = {};
};

// The frame to draw, valid while DISPLAY_CONFIG_FRAME is being stored.
struct FrameDescriptor
{
    const std::uint8_t *pPlanes[3] = {};
    std::uint32_t dwStrides[3] = {};
    std::uint32_t dwWidth = 0;
    std::uint32_t dwHeight = 0;
    const FishEyeParam *pFishEyeParam = nullptr;
};

// The keys of a DisplayConfig. "Plain" means that the stored pointer is the value itself. The frame, its fish-eye
// parameters and the snapshot request go back to null after each use: observers must expect that.
enum DisplayKey : std::int64_t {
    DISPLAY_CONFIG_WINDOW = 0x90000001,          // plain WindowHandle
    DISPLAY_CONFIG_FRAME = 0x90000002,           // FrameDescriptor
    DISPLAY_CONFIG_TOUCH_UP = 0x90000004,        // float x, y
    DISPLAY_CONFIG_TOUCH_DOWN = 0x90000005,      // float x, y
    DISPLAY_CONFIG_TOUCH_DOUBLE = 0x90000007,    // float x, y
    DISPLAY_CONFIG_TOUCH_DRAG = 0x90000008,      // float x1, y1, x2, y2
    DISPLAY_CONFIG_FISHEYE_MODE = 0x9000000c,    // plain int
    DISPLAY_CONFIG_SNAPSHOT = 0x9000000e,        // FishEyeSnapshot
    DISPLAY_CONFIG_MAX_SCALE = 0x90000017,       // plain int
    DISPLAY_CONFIG_SCALE = 0x90000018,           // plain float
    DISPLAY_CONFIG_FISHEYE_PARAM = 0x90000019,   // FishEyeParam
    DISPLAY_CONFIG_CRUISE = 0x9000001a,          // int state, float velocity
    DISPLAY_CONFIG_MOVE_VELOCITY = 0x9000001b,   // float x, y
    DISPLAY_CONFIG_BASIC_ANIMATION = 0x9000001c, // plain int
    DISPLAY_CONFIG_BACKGROUND = 0x9000001d,      // int need cloud, int need star
};

} // namespace vosk
