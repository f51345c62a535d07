#pragma once

#include <Ardley/DisplayTypes.h>
#include <Ardley/GlobalConfigObserver.h>
#include <Ardley/MediaTypes.h>

#include <memory>

namespace vosk {

enum EngineStatus : std::uint32_t {
    ENGINE_STATUS_NONE = 0,
    ENGINE_STATUS_READY = 1,     // data 2: duration
    ENGINE_STATUS_PLAY = 2,      // data 1: position, data 2: duration
    ENGINE_STATUS_PAUSE = 3,     // the same
    ENGINE_STATUS_BUFFERING = 4, // data 1: percent, data 2: position
    ENGINE_STATUS_STOP = 6,      // data 1: 1 at the end of the clip
    ENGINE_STATUS_OPENING = 7,
    ENGINE_STATUS_STOPPING = 8,
    ENGINE_STATUS_RENDERING_START = 11, // data 2: 0 first frame, 1 codec change, 2 source switch
    WJ2_STATE_PLAYER_MESSAGE = 1000,    // data 2: a MessageKind
    ENGINE_STATUS_EDGE = 1001,          // pData: a JSON document
};

struct _tag_player_callback_data
{
    std::uint32_t dwStatus = ENGINE_STATUS_NONE;
    std::int32_t resStatus = 0;
    std::uint32_t dwStatusData1 = 0;
    std::uint32_t dwStatusData2 = 0;
    const char *pData = nullptr;
    std::uint32_t dwWidth = 0;
    std::uint32_t dwHeight = 0;
};

enum RecordEvent : int {
    RECORD_EVENT_PROGRESS = 1,  // data: uint32 milliseconds
    RECORD_EVENT_COMPLETED = 2, // data: the file's path
    RECORD_EVENT_ERROR = 3,     // data: int code
};

using PlayerCallback = void (*)(_tag_player_callback_data *data, std::int64_t user);
using RecordCallback = void (*)(int type, void *data, std::int64_t user);

// The player of one window, as Drosk implements it. Any thread may call it; results are those of Results.h.
class ARDLEY_API IOssory : public GlobalConfigObserver
{
public:
    virtual int Open(void *url) = 0;
    virtual int Close() = 0;
    virtual int GetClipInfo(_tag_clip_info *info) = 0;
    virtual int GetAudioInfo(_tag_audio_info *info) = 0;
    virtual int GetVideoInfo(_tag_video_info *info) = 0;
    virtual int RegisterPlayerCallback(PlayerCallback callback, std::int64_t user) = 0;
    virtual int RegisterMp4MuxCallBack(RecordCallback callback, std::int64_t user) = 0;
    virtual int StartRecord(const char *path) = 0;
    virtual int StopRecord() = 0;
    virtual int Play() = 0;
    virtual int Pause() = 0;
    // Without `wait`, gives up when another operation is running.
    virtual int Stop(int wait) = 0;
    virtual int Seek(unsigned position) = 0;
    virtual int GetVolume(int *volume) = 0;
    virtual int GetPosition(int *position) = 0;
    virtual int GetPlaybackStatus(unsigned *state) = 0;
    virtual int Snapshot(_tagVoskSnapshotInfo **request) = 0;
    virtual int SetConfig(unsigned id, void *value) = 0;
    virtual int GetConfig(unsigned id, void *value) = 0;
    virtual int SetStereoVolume(int left, int right) = 0;
    virtual int GetBufferingPercent(unsigned *percent) = 0;
    virtual void GetLogCollectionStopped(char *buffer, int switched) = 0;
    virtual void GetLogCollectionRenderingStart(char *buffer, unsigned kind) = 0;
    virtual int SwitchDataSource(char *url) = 0;
    virtual int PushMediaData(unsigned char *data, unsigned length) = 0;
    virtual int GetPositionUTC(std::int64_t *time) = 0;
    // Asks for the last frame to be drawn again.
    virtual void setUIDisplay() {}
    // The pointer that owns this object, until it is released.
    virtual std::shared_ptr<IOssory> *getSharedSelf() { return sharedSelf; }
    virtual void setSharedSelf(std::shared_ptr<IOssory> *self) { sharedSelf = self; }
    virtual void setLastError(int code) = 0;

private:
    std::shared_ptr<IOssory> *sharedSelf = nullptr;
};

} // namespace vosk
