#pragma once

#include <Ketterby/Export.h>
#include <Ketterby/Options.h>
#include <Ketterby/Records.h>

// Reads a media source: opens its address and hands out one coded frame at a time. Video has start codes and begins
// with a key frame at time 0; AAC comes without ADTS headers.
//
//   tcpliveview://tcphandle=N   a stream of the stream buffer, N being its handle as a decimal number; also with
//                               rtpliveview://. The host has started the stream, and nobody else reads it.
//   ipcamera://{JSON}           the cloud recordings within the timeline
//   http://, https://           an HLS playlist (.m3u8), or a file
//   a path or file:// URL       an MP4 or 3GP file, or raw camera records
//
//     CreateSourceInstance(WJ2_SPLITTER_ID, &parser);
//     parser->SetConfig(...);                         // the timeline, time-outs and callbacks
//     parser->Open(address);
//     parser->GetSourceControl(&controller);          // QueryStatus, until frames can be read
//     parser->ReadAudioFrame(...);                    // again and again in turn, until both tracks have ended
//     parser->ReadVideoFrame(...);
//     parser->Close();
//     ReleaseSourceInstance(WJ2_SPLITTER_ID, parser);

enum WJ2SourceState : uint32_t {
    WJ2_SOURCE_OPENING = 1,
    WJ2_SOURCE_OPENED = 2,
    // From here to WJ2_SOURCE_ENDING, frames can be read.
    WJ2_SOURCE_STREAMING = 3,
    WJ2_SOURCE_BUFFERING = 4,
    WJ2_SOURCE_ENDING = 5, // the input has ended, frames still wait
    WJ2_SOURCE_STOPPED = 6
};

// Belongs to its parser; any thread may call it. Frames flow without a call to Play.
class MWJ2MediaSourceController
{
public:
    virtual int Play() = 0;
    virtual int Pause() = 0;
    virtual int Stop() = 0;

    // `state` is a WJ2SourceState, `percent` belongs to buffering. After a failure, the result is its code and `state`
    // is not written.
    virtual int QueryStatus(uint32_t *state, uint32_t *percent, uint32_t *reserved) = 0;

protected:
    ~MWJ2MediaSourceController() = default;
};

// One thread opens, reads and seeks. Any thread may call the rest, and close while others are in a call. Callbacks come
// on a thread of the parser, which they must not close; they may call SetConfig.
class IWJ2Spliter
{
public:
    virtual ~IWJ2Spliter() = default;

    // 13: opening goes on, follow it through the controller. 1: a source is open already, or no address.
    // 4104: there cannot be such a source.
    virtual int Open(const char *address) = 0;
    // No callback runs once it has returned.
    virtual int Close() = 0;
    // Does nothing: frames are read on from the current position anyway. 8 without a source.
    virtual int Reset() = 0;

    // 5 until the source is known, and for a missing track.
    virtual int GetClipInfo(WJ2ClipInfo *info) = 0;
    virtual int GetAudioInfo(WJ2AudioInfo *info) = 0;
    virtual int GetVideoInfo(WJ2VideoInfo *info) = 0;

    // One frame. Without a buffer, `readSize` receives a size that all frames of the source fit into.
    //
    // 5: nothing yet. 16397: end of the data. 16402, video only: codec, size or parameter sets of a track are new from
    // the next frame on, ask for them again. 2: the frame needs a buffer of `readSize` bytes. After a failure, its
    // code.
    //
    // Sound is handed out in step with the video: `readSize` 0 says that none follows before `time`, where the next
    // picture is.
    virtual int ReadAudioFrame(uint8_t *buffer, uint32_t size, uint32_t *readSize, uint32_t *time, uint32_t *span) = 0;
    virtual int ReadVideoFrame(uint8_t *buffer, uint32_t size, uint32_t *readSize, uint32_t *time, uint32_t *span,
                               int *isKeyFrame) = 0;

    // Goes on with the key frame at or before `time`, and stores its time there. 13: it is still being fetched; the
    // next frame tells its time. 16397: behind the end. 3: the source is live.
    virtual int Seek(uint32_t *time) = 0;
    virtual int IsSeekable() = 0;

    // 8 before Open, after a pause of 10 ms. After a failure, its code.
    virtual int GetSourceControl(MWJ2MediaSourceController **controller) = 0;

    // See <Ketterby/Options.h>. 16396 without a place for the value.
    virtual int GetConfig(uint32_t option, void *value) = 0;

    // Copies what it is given, except the callbacks' user values. Options that it does not know are accepted and
    // ignored.
    virtual int SetConfig(uint32_t option, const void *value) = 0;
};

enum : uint32_t { WJ2_SPLITTER_ID = WJ2FourCharacterCode("splt") };

extern "C" {
// `id` is WJ2_SPLITTER_ID.
KETTERBY_API int CreateSourceInstance(uint32_t id, IWJ2Spliter **parser);

// Close the parser first.
KETTERBY_API int ReleaseSourceInstance(uint32_t id, IWJ2Spliter *parser);
}
