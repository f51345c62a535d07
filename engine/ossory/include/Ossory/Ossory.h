#pragma once

#include <Ardley/DisplayTypes.h>
#include <Ardley/ExternalCorvaneIo.h>
#include <Ardley/LogCallbackWrapper.h>
#include <Ardley/MediaTypes.h>
#include <Ardley/VoskLog.h>
#include <Ossory/Export.h>
#include <Ossory/OssoryCallback.h>

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace vosk {

class CVoskWinDrosk;
class DisplayConfig;

// The options of COssory::SetOption and GetOption. Values are 32-bit integers unless a comment says otherwise.
enum PublicOption : unsigned {
    Vosk_OPT_VIDEO_ENABLE_PLAYBACK_CACHE = 3,
    Vosk_OPT_ENABLE_LOG_COLLECT = 7,
    Vosk_OPT_DISPLAY_MULTI = 8,
    Vosk_OPT_VIDEO_TYPE = 10,  // get only
    Vosk_OPT_AUDIO_TYPE = 11,  // get only
    Vosk_OPT_SCALE_RATIO = 12, // percent
    Vosk_OPT_LIMITED_EVALUATION = 13,
    Vosk_OPT_MAX_SCALE = 14, // a float when it is set for the plain view
    Vosk_OPT_IS_LIVE_NEED_BUFFER = 15,
    Vosk_OPT_IS_LIVE_DYNAMIC_BUFFER = 16,
    Vosk_OPT_LIVE_MAX_DYNAMIC_BUF_LEN = 17,
    Vosk_OPT_VIDEO_ENABLE_PRECISE_REQUEST = 19,
    Vosk_OPT_WATERMARK_START_TIME = 20, // get only; int64
    Vosk_OPT_VIDEO_SMALL_OPTIMIZE = 21,
    Vosk_OPT_IP_MODE = 22,
    Vosk_OPT_FEATURE_TRACKING = 23,
    Vosk_OPT_FEATURE_TRACKING_SMOOTH_PARAM = 24,
    Vosk_OPT_VOLUME_BOOST_MULTIPLE = 26, // float
};

enum TouchType : unsigned { TOUCH_DOWN = 0, TOUCH_UP = 1, TOUCH_DRAG = 2, TOUCH_DOUBLE = 3 };

// The media player of one window. A typical life: CreatePlayer, SetMediaPlayerCallback, SetCorvaneIo, PrepareAsync,
// Start once the status is "ready", Stop, Close, DestroyPlayer.
//
// Any thread may call it. Operations return 1 for success and 0 for failure, and fail before CreatePlayer.
// Times are milliseconds.
class OSSORY_API COssory
{
public:
    explicit COssory(unsigned index);
    virtual ~COssory();

    static std::string GetVersion();

    // The log level and function hold for the whole process.
    int CreatePlayer(WindowHandle window, LogLevel level, LogFunction log);
    void DestroyPlayer();
    void SetMediaPlayerCallback(IOssoryCallback *callback);
    void SetCorvaneIo(IExternalCorvaneIo *io);
    void SetExternalLogCallback(IExternalLogCallback *callback);
    void SetOnMdcTraceInfo(void (*function)(MdcFilterResult &));

    int PrepareAsync(const char *url, const char *headers = nullptr);
    // A timeline is a count followed by that many pairs of start and end.
    int SwitchDataSource(const char *url, std::int64_t *timeline);
    int SwitchDataSource(const char *url, const std::vector<_GopMetaFile> &gopMetaList);
    int SetTimeline(std::int64_t *timeline);
    int SetGopMetaList(const std::vector<_GopMetaFile> &gopMetaList);
    // Returns 0 when the data was accepted, else an error code.
    int PushMediaData(unsigned char *data, unsigned length);

    int Start();
    int Pause();
    int Stop();
    // Lets PrepareAsync fail soon where another thread has called it, until the next Close has returned.
    void CancelOpening();
    // Also forgets the callback: no status arrives after this has returned.
    int Close();
    int SeekToTime(unsigned position);
    int SetSpeed(float rate);
    int SetVolume(int volume);

    // 0 to 100; -1 before CreatePlayer.
    int GetVolume();
    int GetPosition();
    int GetPositionUTC(std::int64_t *time);
    unsigned GetDuration();
    __tag_vosk_rect GetVideoSize();
    unsigned GetBitrate();
    unsigned GetPlayFPS();
    // A PlayerStatus.
    unsigned GetPlayerStatus();
    int GetAudioOutputHandle(void **handle);

    int EnableHardwareDecoder(int enable);
    int IsHardwareDecoder();
    // A time-out of 0 stays as it is.
    int SetConnRecvTimeOut(unsigned connect, unsigned receive);
    int EnableStatisticInfo(int enable);
    int SetOption(unsigned option, void *value);
    int GetOption(unsigned option, void *value);
    int UpdateHeaders(const char *headers);
    int SetRequestId(const char *id);
    int SetSplitterHttpsCertFile(const char *path);
    int SetFontPath(const char *path);
    int SetCacheParam(const char *text, unsigned length);
    int SetCloudParam(const char *text);
    int SetFaceParam(const char *text, unsigned length);

    int StartRecord(const char *path, int withWaterMark);
    int StopRecord();
    // Writes a JPEG file and sets `result` to the engine's result; a fish-eye view is written as a BMP file.
    int Snapshot(const char *path, int &result, int withPosition, int originalSize);

    int SetFishEyeMode(int mode);
    int SetFishEyeBasicAnimation(int enable);
    int SetStarCloudBackground(int needStar, int needCloud);
    // `type` is a TouchType; a drag goes from (a, b) to (c, d).
    int ViewTouchEvent(unsigned type, float a, float b, float c, float d);
    int ViewTouchMoveVelocity(float velocityX, float velocityY);
    int ViewTouchPinch(float scale, float centreX, float centreY);
    int ViewCuriseModeVelocity(int cruise, float velocity);

private:
    std::shared_ptr<CVoskWinDrosk> loader() const;
    int SetEngineOption(unsigned id, const void *value);
    unsigned GetEngineValue(unsigned id);
    int SwitchSource(CVoskWinDrosk &player, const char *url, bool inPlace, unsigned listOption, const void *list);
    int SnapshotFishEye(const char *path, FishEyeSnapshot request);

    const std::shared_ptr<DisplayConfig> pDisplayConfig;
    std::shared_ptr<CVoskWinDrosk> m_pMorvath; // accessed atomically
    std::atomic<std::int32_t> dwDisplayMulti{0};
    const unsigned dwIndex;
    std::atomic<std::int32_t> nFishEyeMode{0};
};

} // namespace vosk
