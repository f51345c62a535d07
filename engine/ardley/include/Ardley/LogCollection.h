#pragma once

#include <Ardley/Atomic.h>
#include <Ardley/Export.h>

#include <cstdint>
#include <string>

namespace vosk {

constexpr char EngineVersion[] = "4.5.2.104_bfadf8dec";

// The size of the buffers that statistics documents are written to.
constexpr std::size_t StatisticsBufferSize = 8192;
// No document is larger than this, its terminating zero included.
constexpr std::size_t StatisticsDocumentSize = 6144;

// The counters of one playback. Times are milliseconds. Any thread may read and write them.
struct LogCollectionData
{
    Atomic<std::int64_t> llSessionId;
    Atomic<float> fVideoDec;
    Atomic<std::uint32_t> dwDuration;
    Atomic<float> fFps;
    Atomic<std::int32_t> dwVideoRes = 100;
    Atomic<std::int32_t> dwVideoType;
    Atomic<std::int32_t> dwAudioType;
    Atomic<std::uint32_t> dwIoConnect;
    Atomic<std::uint32_t> dwOpenCost;
    Atomic<std::int32_t> dwLiveDelay;
    Atomic<std::int32_t> dwIoType;
    Atomic<std::int32_t> dwFlushVideoCount;
    Atomic<std::int32_t> dwFlushVideoLen;
    Atomic<std::int32_t> dwLostVideoCount;
    Atomic<std::int32_t> dwLostVideoLen;
    Atomic<std::uint32_t> dwFirstVideo = 0xFFFFFFFF;
    Atomic<std::uint32_t> dwBufferTimeLen;
    Atomic<std::int32_t> dwBufferCount;
    Atomic<std::int32_t> dwPlayType;
    Atomic<std::uint32_t> dwFishEyeTypeBits;
    Atomic<std::uint32_t> dwStaticVideoLen;
    Atomic<std::int64_t> llReqDataSize;
    Atomic<std::int64_t> llRecvDataSize;
    Atomic<std::int32_t> dwStopError;
    Atomic<std::int32_t> dwLastError;
    Guarded<std::string> strErrorMsg;
    Atomic<std::int32_t> dwVideoCodecType;
    Atomic<std::int32_t> dwAudioCodecType;
};

// The playback statistics of one player, and the two JSON documents that report them.
class ARDLEY_API CLogCollection
{
public:
    LogCollectionData &GetLCData() { return m_data; }
    // Resets everything but the error message.
    void ClearLCData() { InitLCDefultValue(); }

    // `configer` is the player's GlobalConfiger and `buffer` holds StatisticsBufferSize zeros. Nothing is written while
    // statistics are off. Kinds: 0 first frame, 1 codec change, 2 source switch.
    void GetLogCollectionRenderingStart(void *configer, char *buffer, unsigned kind);
    void GetLogCollectionStopped(void *configer, char *buffer, int switched);
    void GetLogCollection_FishEyeType(unsigned type);

private:
    void InitLCDefultValue();

    LogCollectionData m_data;
};

} // namespace vosk
