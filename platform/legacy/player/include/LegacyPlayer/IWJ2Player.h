#pragma once

#include <LegacyPlayer/Export.h>

#include <cstdint>

// The player of the older engine: one object plays one source.

// Behind each option, the type that `value` points to; texts and pointers are passed as they are. The window comes
// first; only the volume, zoom and pan may be set before it.
enum WJ2PlayerOption : uint32_t {
    WJ2_OPT_USE_SOUNDTOUCH = 0x41,
    WJ2_OPT_LOG_COLLECT = 0x45,      // int: 1 collects the statistics below
    WJ2_OPT_AUDIO_OUTPUT = 0x800010, // to read, void *: for IWJ2Recorder
    WJ2_OPT_PLAY_MODE = 0x1000004,   // WJ2PlayMode
    WJ2_OPT_LOG_CONFIGURE = 0x100000F,
    WJ2_OPT_CODEC_MODE = 0x1000018, // int: 1 decodes in hardware where that works
    WJ2_OPT_PARENT = 0x1000025,     // pointer
    WJ2_OPT_SOURCE_RECORD = 0x5000017,
    WJ2_OPT_TIMELINE = 0x5000073,             // int64_t: number of spans; for each, its start and end in ms since 1970
    WJ2_OPT_HTTPS_CERT_FILE = 0x500007F,      // text
    WJ2_OPT_WATERMARK_START_TIME = 0x5000085, // to read, int64_t
    // Text: the source to go on with, once both this and a new timeline have been set.
    WJ2_OPT_UPDATE_TIMELINE_URL = 0x500008F,
    WJ2_OPT_REQUEST_ID = 0x5000098,              // text
    WJ2_OPT_LIVE_NEED_BUFFER = 0x50000A0,        // int
    WJ2_OPT_LIVE_DYNAMIC_BUFFER = 0x50000A3,     // int
    WJ2_OPT_LIVE_MAX_DYNAMIC_BUFFER = 0x50000A4, // int: ms
    WJ2_OPT_CACHE_PATH = 0x50000A5,              // text
    WJ2_OPT_CACHE_SIZE = 0x50000A6,              // int
    WJ2_OPT_CLOUD_SESSION = 0x50000A7,           // text
    WJ2_OPT_PRECISE_REQUEST = 0x50000A8,         // int
    WJ2_OPT_PLAYBACK_CACHE = 0x50000A9,          // int
    WJ2_OPT_HTTP_HEADERS = 0x50000CF,            // text
    WJ2_OPT_LOG_LEVEL = 0x50000ED,               // int
    WJ2_OPT_CONNECT_TIMEOUT = 0x50000F2,         // int: ms
    WJ2_OPT_RECEIVE_TIMEOUT = 0x50000F3,         // int: ms
    WJ2_OPT_RECONNECT_COUNT = 0x50000F4,         // int
    WJ2_OPT_STATISTIC_INFO = 0x50000F6,          // int: 1 measures the frame rate
    WJ2_OPT_DISUSE_TURN = 0x50000F7,             // int
    WJ2_OPT_VIDEO_TYPE = 0x50000F8,              // to read, int
    WJ2_OPT_AUDIO_TYPE = 0x50000F9,              // to read, int
    WJ2_OPT_WINDOW = 0x9000001,                  // pointer: the native window
    WJ2_OPT_DISPLAY_STATUS = 0x9000003,          // int: 0 before the player stops
    WJ2_OPT_FE_SUPPORT = 0x9000022,              // int
    WJ2_OPT_FE_PINCH = 0x9000027,                // float: scale, x, y
    WJ2_OPT_FE_DRAG = 0x9000028,                 // float: x1, y1, x2, y2
    WJ2_OPT_FE_MODE = 0x900002A,                 // int: 0 for a plain picture
    WJ2_OPT_FE_YUV_BUFFER = 0x900002C,           // pointer
    WJ2_OPT_FE_YUV_BUFFER_SIZE = 0x900002D,      // int
    WJ2_OPT_FE_TOUCH_DOWN = 0x900002E,           // float: x, y
    WJ2_OPT_FE_TOUCH_UP = 0x900002F,             // float: x, y
    WJ2_OPT_FE_MOVE_VELOCITY = 0x9000030,        // float: x, y
    WJ2_OPT_FE_YUV_CONTEXT = 0x9000031,          // pointer
    WJ2_OPT_FE_TOUCH_DOUBLE = 0x9000033,         // float: x, y
    WJ2_OPT_FE_CRUISE = 0x9000034,               // int
    WJ2_OPT_FE_CRUISE_VELOCITY = 0x900003B,      // float
    WJ2_OPT_FE_RESERVED = 0x900003C,
    WJ2_OPT_FE_BASIC_ANIMATION = 0x900003D, // int
    WJ2_OPT_FE_STAR = 0x900003E,            // int
    WJ2_OPT_FE_CLOUD = 0x900003F,           // int
    WJ2_OPT_FE_RESTORE_STATE = 0x9000041,   // WJ2FishEyeState
    WJ2_OPT_FE_STATE = 0x9000045,           // to read, WJ2FishEyeState *: valid as long as the player
    WJ2_OPT_FE_PLATFORM = 0x9000047,        // int
    WJ2_OPT_SCALE_RATIO = 0x9000049,        // int: percent
    WJ2_OPT_LIMITED_EVALUATION = 0x900004A, // int
    WJ2_OPT_MAX_SCALE = 0x900004C,          // int: percent
    WJ2_OPT_FONT_PATH = 0x9000050,          // text
    WJ2_OPT_FACE_OPTION = 0x9000053,        // int
    WJ2_OPT_ZOOM = 0x9000056,               // WJ2Zoom
    WJ2_OPT_MAX_ZOOM = 0x9000057,           // double
    WJ2_OPT_PAN = 0x9000058,                // float: x1, y1, x2, y2
    WJ2_OPT_DISPLAY_OPTIMIZE = 0x9000059,   // int
    WJ2_OPT_VOLUME_BOOST = 0x11000040,      // float
    WJ2_OPT_BITRATE = 0x80000014,           // to read, uint32_t
    WJ2_OPT_FRAME_RATE = 0x80000015,        // to read, uint32_t

    // Statistics, to read: int32_t where nothing else is said.
    WJ2_STAT_CONNECT_TIME = 70,
    WJ2_STAT_CODEC_MODE = 71,
    WJ2_STAT_OPENGL_MODE = 72,
    WJ2_STAT_DECODE_TIME = 73, // microseconds
    WJ2_STAT_LIVE_DELAY = 75,
    WJ2_STAT_FISH_EYE_TYPE = 76,
    WJ2_STAT_DURATION = 77,   // ms
    WJ2_STAT_FRAME_RATE = 78, // a thousandth of a frame a second
    WJ2_STAT_VIDEO_SIZE = 79,
    WJ2_STAT_VIDEO_TYPE = 80,
    WJ2_STAT_AUDIO_TYPE = 81,
    WJ2_STAT_SOURCE_TYPE = 82,
    WJ2_STAT_OPEN_TIME = 89,
    WJ2_STAT_VERSION = 94,      // char[64]
    WJ2_STAT_SESSION = 95,      // int64_t
    WJ2_STAT_STATIC_VIDEO = 96, // ms
    WJ2_STAT_PLAY_TYPE = 97,
    WJ2_STAT_REQUESTED_BYTES = 98, // int64_t
    WJ2_STAT_RECEIVED_BYTES = 99   // int64_t
};

struct WJ2PlayMode
{
    int32_t mode; // 0 normal, 2 at this rate
    float rate;
};

struct WJ2Zoom
{
    double scale;
    float x, y; // the centre
    uint8_t reserved[8];
};

struct WJ2FishEyeState
{
    uint8_t view[192];
    int32_t isCruising;
    int32_t reserved1;
    float cruiseVelocity;
    uint8_t reserved2[60];
};

struct WJ2MediaInfo
{
    uint32_t type;
    uint32_t duration; // ms
    uint32_t width, height;
};

enum WJ2PlayerEventType : uint32_t {
    WJ2_EVENT_READY = 1,
    WJ2_EVENT_PLAY = 2,      // data: the position in ms
    WJ2_EVENT_PAUSE = 3,     // the same
    WJ2_EVENT_BUFFERING = 4, // data: 0 at the start, 100 at the end
    WJ2_EVENT_STOP = 6,      // value: 0 or an error; data: 1 when the source has been played to its end
    WJ2_EVENT_OPENING = 7,
    WJ2_EVENT_STOPPING = 8,
    WJ2_EVENT_RENDERING_START = 11, // width and height
    WJ2_EVENT_MESSAGE = 1000        // value: the message; messageId: what it is about
};

struct WJ2PlayerEvent
{
    uint32_t type; // a WJ2PlayerEventType
    int32_t value;
    int32_t data;
    uint32_t messageId;
    uint32_t width, height;
};

enum WJ2RecordEvent : int {
    WJ2_RECORD_PROGRESS = 1,  // int32_t: ms
    WJ2_RECORD_COMPLETED = 2, // text: the file
    WJ2_RECORD_FAILED = 3     // int32_t: an error
};

// Any thread may call it. Results: 0 success, 2 bad argument, 4 not supported, 5 not available, or another error.
class IWJ2Player
{
public:
    // Status events come in order on a thread of their own and may be answered with any call, also with the player's
    // release. None comes after Close, unless Close is called by one. Record events must not be answered with a call.
    using StatusCallback = void (*)(const WJ2PlayerEvent *event, void *user);
    using RecordCallback = void (*)(int event, const void *data, void *user);

    virtual ~IWJ2Player() = default;

    virtual int Open(const char *url) = 0;
    virtual int Close() = 0;
    virtual int GetClipInfo(int index, WJ2MediaInfo *info) = 0;
    virtual int Reserved4() { return 4; } // the two keep the places of the others in the table
    virtual int GetVideoInfo(int index, WJ2MediaInfo *info) = 0;
    virtual int SetStatusCallback(StatusCallback callback, void *user) = 0;
    virtual int SetRecordCallback(RecordCallback callback, void *user) = 0;
    virtual int StartRecord(const char *path, int withWaterMark) = 0;
    virtual int StopRecord() = 0;
    virtual int Play() = 0;
    virtual int Pause() = 0;
    virtual int Stop() = 0;
    virtual int Seek(uint32_t milliseconds) = 0;
    virtual int SetVolume(int volume) = 0;
    virtual int GetVolume(int *volume) = 0;
    virtual int GetPosition(int *milliseconds) = 0;
    virtual int Reserved17() { return 4; }
    // Writes a JPEG file, of a fish-eye view a BMP file.
    virtual int Snapshot(const char *path, int withWaterMark, int inOriginalSize) = 0;
    // 0 also for options that mean nothing to this player.
    virtual int SetConfig(uint32_t option, const void *value) = 0;
    virtual int GetConfig(uint32_t option, void *value) = 0;
    virtual int RefreshDisplay() = 0;
    // Due before Close: lets an Open that another thread waits for fail soon.
    virtual void CancelOpening() {}
};

enum : uint32_t {
    WJ2_LIVE_PLAYER_ID = 0x7274706C, // "rtpl"
    WJ2_PLAYER_ID = 0x706C7972       // "plyr"
};

extern "C" {
// `type` is one of the two ids above, the same for both functions.
LEGACYPLAYER_API int CreatePlayerInstance(uint32_t type, IWJ2Player **player);
LEGACYPLAYER_API int ReleasePlayerInstance(uint32_t type, IWJ2Player *player);
}
