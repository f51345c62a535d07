#pragma once

#include <Quillan/Export.h>

#include <Ardley/GlobalConfiger.h>
#include <Ardley/MediaTypes.h>

#include <cstdint>

// The source splitter: opens a URL and hands out its compressed audio and video frames.
//
//   tcpliveview://, rtpliveview://  the records of a stream buffer, read through the configuration's pCorvaneIo or,
//                                   without one, given to PushMediaData. Live, unless the timeline starts after 0.
//   ipcamera://{JSON}               the cloud recordings within the timeline
//   a path or file:// URL           a raw file, or any container that FFmpeg reads
//
// Video is Annex B. Times are milliseconds from the start of the source; for a recording, from the start of the
// timeline. Results are those of <Ardley/Results.h>.

enum QuillanSourceStatus : uint32_t {
    Vosk_SOURCE_PLAY_STATUS_OPENING = 1,
    Vosk_SOURCE_PLAY_STATUS_OPENED = 2,
    Vosk_SOURCE_PLAY_STATUS_DATA_READY = 3,
    Vosk_SOURCE_PLAY_STATUS_BUFFERING = 4,
    Vosk_SOURCE_PLAY_STATUS_STOPPED = 6
};

// What a recorder must know about the frames that it gets next. A live source is recorded as it arrives, also what its
// readers skip to catch up, so its recorder is ahead of them.
struct QuillanRecordingFormat
{
    uint32_t videoCodec = 0;
    uint32_t audioCodec = 0;
    vosk::SpecData videoConfig;
    vosk::SpecData audioConfig;
    int64_t startTime = 0; // of the recorder's time 0, in milliseconds since 1970
};

// Where what has arrived of a live source ends, by its readers' times.
struct QuillanArrival
{
    int64_t videoEnd = 0;
    int64_t audioEnd = 0;
};

// Options of IQuillanSplitter::GetConfig.
constexpr uint32_t QuillanRecordingFormatOption = 0x7100001;
constexpr uint32_t QuillanArrivalOption = 0x7100002; // not known to other sources than live ones

// Controls a source that arrives over time. Belongs to its splitter; any thread may call it.
class IQuillanSourceControl
{
public:
    virtual int Play() = 0;
    virtual int Pause() = 0;
    virtual int Stop() = 0;

    // `percent` and `busy` belong to the buffering status; busy means that the clip information is not known yet.
    // A source that has failed reports "stopped" once its frames are used up, and returns its error.
    virtual int GetStatus(uint32_t *status, uint32_t *percent, uint32_t *busy) = 0;

protected:
    ~IQuillanSourceControl() = default;
};

// Callers serialise their calls, except PushMediaData. Source events and recording packets are delivered on the thread
// that reads or on the splitter's own thread, never after Close has returned.
class IQuillanSplitter : public vosk::GlobalConfigObserver
{
public:
    // 0: open. 14: opening goes on, follow it through the source control. 4104: failed.
    // Needs Vosk_OPT_ENGINE_CONFIGER_OBJECT first.
    virtual int Open(const char *url) = 0;
    virtual int Close() = 0;
    virtual int Reset() = 0;

    // 18 while opening.
    virtual int GetClipInfo(vosk::_tag_clip_info *info) = 0;
    virtual int GetAudioInfo(vosk::_tag_audio_info *info) = 0;
    virtual int GetVideoInfo(vosk::_tag_video_info *info) = 0;

    // One frame per call. Without a buffer nothing is consumed, and `size` receives a capacity that holds the next
    // frame. 18: nothing yet; 0x410D: end; 0x4111: the frame needs `size` bytes; 0x4112 and 0x4113, video only: codec
    // or source have changed, ask for the information again. `keyFrame` becomes 1 or 0.
    virtual int ReadAudioFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span) = 0;
    virtual int ReadVideoFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span,
                               uint32_t *keyFrame) = 0;

    // Moves both tracks to the key frame at or before `time` and stores that frame's time there. 14: the source
    // fetches the new position and buffers meanwhile. 0x4109: past the end.
    virtual int Seek(uint32_t mode, uint32_t *time) = 0;
    virtual int IsSeekable() = 0;

    // A local file needs no control: the result is 0 and `control` null.
    virtual int GetSourceControl(IQuillanSourceControl **control) = 0;

    // The pointers in codec data stay valid until the splitter is released.
    virtual int GetConfig(uint32_t id, void *value) = 0;
    virtual int SetConfig(uint32_t id, void *value) = 0;

    // Goes on with another URL and the configuration's current timeline. A Seek to 0 after it drops what is left of
    // the old source; without one, the new frames follow the old ones.
    virtual int SwitchDataSource(const char *url) = 0;

    // Stream-buffer records in pieces of any size. Waits while the splitter's queue is full.
    virtual int PushMediaData(const uint8_t *data, uint32_t length) = 0;
};

extern "C" {
QUILLAN_API int CreateSourceInstance(IQuillanSplitter **splitter);

// Also closes the splitter and removes it from the configuration's observers.
QUILLAN_API int ReleaseSourceInstance(IQuillanSplitter *splitter);
}
