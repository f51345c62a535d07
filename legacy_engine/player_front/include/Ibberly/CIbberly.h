#pragma once

#include <Ibberly/Export.h>

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

class CIbberly;
class CMorvath;
class IWJ2Player;

struct __tag_rect
{
    int32_t left, top, right, bottom;
};

// The values of PLAYERSTATUSINFO::status. The comments say what `value` holds.
enum IbberlyStatus : uint32_t {
    IBBERLY_PLAYING = 1,         // the position in ms
    IBBERLY_PAUSED = 2,          // the position in ms
    IBBERLY_STOPPED = 3,         // 0 by the host, 100018 at the end of the source, else an error
    IBBERLY_READY = 4,           // the duration in ms: call Play
    IBBERLY_RENDERING_START = 6, // 0; extra1 and extra2 are the width and height
    IBBERLY_MESSAGE = 7,         // 32793: time to name the next address and timeline (UpdateTimelineURL, SetTimeline)
    IBBERLY_RENDERER_MESSAGE = 11,
    IBBERLY_EDGE_REACHED = 13,
    IBBERLY_OPENING = 17,
    IBBERLY_BUFFERING = 18, // 0 at the start, 100 at the end
    IBBERLY_STOPPING = 19
};

struct PLAYERSTATUSINFO
{
    uint32_t status;
    int32_t value;
    uint32_t extra1, extra2;
    CIbberly *player;
};

// Progress while recording, the path of a complete file, or an error.
struct MP4RECORDINFO
{
    int32_t progress; // ms
    char path[2048];
    int32_t error;
};

// Statistics, when the first picture is shown and when the player stops.
struct DATACOLLECTIONINFO
{
    int32_t type; // always 0
    char json[3072];
};

// The view of a fish-eye picture.
struct _tagWJ2FESaveStatusData
{
    uint8_t view[192];
    int32_t isCruising;
    int32_t reserved1;
    float cruiseVelocity;
    uint8_t reserved2[60];
};

// Behind each option of CIbberly::SetConfig and GetConfig, the type that `value` points to.
enum IbberlyOption : unsigned {
    WJ2_CFG_ENABLE_DATA_COLLECT = 7,           // int: 1 turns the statistics on
    WJ2_CFG_VIDEO_TYPE = 11,                   // to read, int
    WJ2_CFG_AUDIO_TYPE = 12,                   // to read, int
    WJ2_CFG_SCALE_RATIO = 13,                  // int: percent, from 100 to the maximum
    WJ2_CFG_LIMITED_EVALUATION = 14,           // int
    WJ2_CFG_MAX_SCALE = 16,                    // int: percent, from 100
    WJ2_CFG_IS_LIVE_NEED_BUFFER = 17,          // int
    WJ2_CFG_IS_LIVE_DYNAMIC_BUFFER = 18,       // int
    WJ2_CFG_DISPLAY_FONT_PATH = 19,            // the text itself
    WJ2_CFG_LIVE_MAX_DYNAMIC_BUF_LEN = 21,     // int: ms
    WJ2_CFG_VIDEO_ENABLE_PRECISE_REQUEST = 24, // int
    WJ2_CFG_VIDEO_ENABLE_PLAYBACK_CACHE = 25,  // int
    WJ2_CFG_WATERMARK_START_TIME = 26,         // to read, int64_t: when position 0 was, in ms since 1970

    // int: accepted, but without effect on the present player
    WJ2_CFG_P2P_DISUSE_TURN = 2,
    WJ2_CFG_DISPLAY_MULTI = 8,
    WJ2_CFG_FE_PLATFORM = 10,
    WJ2_CFG_DISPLAY_FACE_OPTION = 20,
    WJ2_CFG_ENABLE_DISPLAY_OPTIMIZE = 27,

    // For these three SetConfig returns the player's own result: 0 is success.
    WJ2_CFG_DISPLAY_ZOOM = 0x9000056,     // double: scale; float: x and y of the centre; 8 bytes
    WJ2_CFG_DISPLAY_MAX_ZOOM = 0x9000057, // double
    WJ2_CFG_DISPLAY_PAN = 0x9000058       // float: from x1, y1 to x2, y2
};

// Plays a video in a window:
//
//     CIbberly player(1);
//     player.CreatePlayer(window);
//     player.RegisterPlayerStatusCallback(...);
//     player.OpenWithPath("clip.mp4", nullptr, 0);   // and Play, once the status is IBBERLY_READY
//     player.Close();
//
// Unless said otherwise, functions return 1 for success and 0 for failure, also before CreatePlayer. Settings can be
// made at any time after it, and are kept for every source that is opened later; those that are passed on to the player
// return 0 while there is no source. Strings, lists and records are copied; Close forgets strings and timelines.
//
// Any thread may call it. Status and data callbacks come on a thread of the player and may make any call, except to
// delete the CIbberly. Those of a recording must not call it. None comes after Close has returned, unless Close is
// called within one.
class IBBERLY_API CIbberly
{
public:
    using PlayerStatusCallback = void (*)(PLAYERSTATUSINFO *info, unsigned long user);
    using Mp4RecordCallback = void (*)(MP4RECORDINFO *info, unsigned long user);
    using DataCollectionCallback = void (*)(DATACOLLECTIONINFO *info, unsigned long user);

    // `index` tells the players apart in the trace.
    explicit CIbberly(unsigned index);
    virtual ~CIbberly();
    CIbberly(const CIbberly &) = delete;
    CIbberly &operator=(const CIbberly &) = delete;

    // `window` is a native window: on X11 its id, cast to a pointer.
    int CreatePlayer(void *window);
    int Close();
    void DestroyPlayer();

    // A file, an ipcamera:// address of cloud recordings, or "tcpliveview://tcphandle=N" for a stream of the stream
    // buffer. `headers` has a "name: value" line for each further header of HTTP requests, or is null. Replaces the
    // current source.
    int OpenWithPath(const char *path, const char *headers, int live);
    // After the end of a file or cloud recording, Play and Seek open it again: IBBERLY_READY follows once more.
    int Play();
    int Pause();
    int Seek(unsigned milliseconds);
    int Stop();
    int RefreshDisplay();
    // From 0 to 64; 1 is normal, and all that a live stream can do.
    int SetPlaybackSpeed(float rate);

    // From 0 to 100, 50 at first.
    int SetVolume(int volume);
    // -1 without a source.
    int GetVolume();
    // For the recorder's echo option. It belongs to the player, and is null without sound.
    int GetAudioOutputHandle(void **output);

    // 0 without a source. Times are milliseconds.
    int GetPosition();
    unsigned GetVideoDuration();
    __tag_rect GetVideoSize();
    unsigned GetBitrate();
    unsigned GetPlayFPS();
    int GetConfig(unsigned option, void *value);

    // Writes a JPEG file, of a fish-eye view a BMP file. `result` becomes 0, or the player's error; 5 without a source.
    int GetSnapshot(const char *path, int &result, int withWaterMarker, int originalPic);
    // Writes an MP4 file.
    int StartRecord(const char *path, int withWaterMarker);
    int StopRecord();

    int RegisterPlayerStatusCallback(PlayerStatusCallback callback, unsigned long user);
    int RegisterMp4RecordCallback(Mp4RecordCallback callback, unsigned long user);
    int RegisterDataCollectionCallback(DataCollectionCallback callback, unsigned long user);

    // A time-out of 0 stays as it is.
    int SetConnRecvTimeOut(unsigned connectMs, unsigned receiveMs);
    // The certificate authorities for HTTPS sources.
    int SetSplitterHttpsCertFile(const char *path);
    int UpdateHeaders(const char *headers);
    // The address to go on with. The player changes to it once it has a new timeline as well.
    int UpdateTimelineURL(const char *url);
    // A number of spans, followed by the start and the end of each in milliseconds since 1970. Of several that are set
    // before a source is opened, the first one counts.
    int SetTimeline(int64_t *timeline);
    int SetRequestId(const char *id);
    // For players with a cache of recordings; the present one has none.
    void setCacheParam(const char *path, unsigned maxSize);
    void setCloudParam(const char *sessionId);
    int SetPlayerCodecMode(int hardware);
    int EnableStatisticInfo(int on);
    int SetLogLevel(unsigned level);
    int SetConfig(unsigned option, void *value);

    // The first four always return 1.
    // `type`: 0 pressed, 1 released, 2 dragged from the first to the second point, 3 double-clicked.
    int UpdateFishEyeTouchEvent(unsigned type, float x1, float y1, float x2, float y2);
    int UpdateFishEyeTouchMoveVelocity(float vx, float vy);
    int UpdateFishEyeTouchPinch(float rate, float x, float y);
    int SetFishEyeCuriseModeVelocity(int cruise, float velocity);
    // 0 shows the plain picture.
    int SetFEMode(int mode);
    // `state` is what GetFECurrentStatus has returned, or null.
    int SetFEBasicAnimation(int needAnimation, _tagWJ2FESaveStatusData *state);
    int SetStarCloudBackground(int star, int cloud);
    // Kept until Close for a player that fills such a buffer; the present one does not. Null withdraws it.
    int SetFEYUVBuffer(unsigned char *buffer, unsigned size, void *context);
    // The state belongs to the player, and ends with the source.
    int GetFECurrentStatus(_tagWJ2FESaveStatusData **state);

private:
    std::shared_ptr<CMorvath> engine(const char *caller);
    std::shared_ptr<IWJ2Player> player(const char *caller);
    int set(const char *caller, unsigned id, const void *value);

    const unsigned m_index;
    std::mutex m_mutex; // guards the members below
    std::shared_ptr<CMorvath> m_engine;
    int m_maxScale = 400; // percent
    // The display options as they were last set, for the next CreatePlayer.
    std::map<unsigned, std::vector<unsigned char>> m_display;
};
