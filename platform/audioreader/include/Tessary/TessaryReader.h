#pragma once

#include <Tessary/Export.h>

#include <cstdint>

class IQuillanSplitter;

constexpr int kTessaryReaderId = 0x6175; // "au"

// Decodes the audio frames of a splitter into interleaved 16-bit PCM with one or two channels.
// Results are those of <Ardley/Results.h>. Any thread may call it.
class ITessaryReader
{
public:
    // 20 when the codec cannot be decoded.
    virtual int Open(IQuillanSplitter *splitter) = 0;
    virtual int Close() = 0;

    // Drops the PCM that is decoded but not read yet.
    virtual int Flush() = 0;

    // Fills `buffer` completely, except at the end of the stream and before a gap in it. `size` receives the number of
    // bytes, `time` and `span` their position and length in ms. 18: not enough data yet; 0x2102: end of audio.
    virtual int ReadFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span) = 0;

    // Skips to `time`. The splitter is moved only when the clip has no video; otherwise the video reader has done that.
    virtual int Seek(uint32_t *time) = 0;

    // Takes the configuration object (0x1000027) and the splitter mutex (0x1100001d, a std::mutex).
    virtual int SetConfig(uint32_t id, void *value) = 0;

    // 0x11000004: the PCM's _tag_audio_info. 0x11000005: the smallest useful buffer in bytes (uint32_t).
    virtual int GetConfig(uint32_t id, void *value) = 0;

protected:
    virtual ~ITessaryReader() = default;
};

extern "C" {
TESSARY_API int CreateTessaryInstance(int id, ITessaryReader **reader);
TESSARY_API int ReleaseTessaryInstance(int id, ITessaryReader *reader);
}
