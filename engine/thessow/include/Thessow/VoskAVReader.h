#pragma once

#include <Thessow/Export.h>

#include <Ardley/DisplayTypes.h>
#include <Ardley/GlobalConfiger.h>
#include <Ardley/MediaTypes.h>

#include <cstdint>
#include <memory>

class IQuillanSplitter;

namespace vosk {

constexpr int WJ2_READER_TYPE_HW = 0x6877; // "hw"
constexpr int WJ2_READER_TYPE_SW = 0x7377; // "sw"

// The caller's record of the frame that ReadVideoFrame has read.
struct VideoFrame
{
    uint32_t dwTimeStamp = 0; // ms
    uint32_t dwTimeSpan = 0;  // ms
    uint32_t dwBufferSize = 0;

    // For the draw callback. Belongs to the reader and stays valid as long as the reader; null in fish-eye mode.
    void *pPicture = nullptr;
    uint32_t dwWidth = 0;
    uint32_t dwHeight = 0;
    int32_t bValid = 0;
    uint32_t dwShownWidth = 0; // differs from dwWidth when the pixels are not square
};

// The answer to Vosk_OPT_MEIDACODEC_WINTHESSOW_DRAWCALLBACK: draw(frame.pPicture, reader) shows the frame.
struct DrawCallback
{
    int (*draw)(void *picture, void *reader) = nullptr;
    void *reader = nullptr;
};

// The value of option 0x11000027, which tests whether an H.264 frame is a key frame.
struct KeyFrameTest
{
    const uint8_t *pData = nullptr;
    uint32_t dwSize = 0;
    uint32_t dwKind = 0;    // out: 1 for a key frame, else 0
    uint32_t dwSubKind = 0; // out: the NAL unit type of the first slice
};

// Reads compressed video from a splitter, decodes it and draws it into the player's window.
// One thread reads, seeks and draws; snapshots, options and configuration updates may come from others.
class IVoskAVReader : public GlobalConfigObserver
{
public:
    virtual ~IVoskAVReader() = default;

    virtual int Open(IQuillanSplitter *splitter) = 0;
    virtual int Close() = 0;
    virtual int Initialize(IQuillanSplitter *splitter) = 0;
    virtual int Uninitialize() = 0;

    // Clears the read state, so that reading goes on with the next key frame.
    virtual int Flush() = 0;

    virtual int GetVideoInfo(_tag_video_info *info) = 0;
    virtual int GetAudioInfo(_tag_audio_info *info) = 0;
    virtual int ReadAudioFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span) = 0;
    virtual int ReadVideoFrame(std::shared_ptr<VideoFrame> frame) = 0;
    virtual int Seek(uint32_t *time) = 0;
    virtual int SetConfig(uint32_t id, void *value) = 0;
    virtual int GetConfig(uint32_t id, void *value) = 0;
    virtual int Reserved() = 0;
    virtual int Snapshot(_tagVoskSnapshotInfo **request) = 0;
    virtual int CheckHardware() { return 1; }
};

} // namespace vosk

// A reader is released by the function that matches the one that created it.
extern "C" {
THESSOW_API int CreateHWThessowInstance(int id, vosk::IVoskAVReader **reader);
THESSOW_API int CreateSWThessowInstance(int id, vosk::IVoskAVReader **reader);
THESSOW_API int ReleaseHWThessowInstance(int id, vosk::IVoskAVReader *reader);
THESSOW_API int ReleaseSWThessowInstance(int id, vosk::IVoskAVReader *reader);
}
