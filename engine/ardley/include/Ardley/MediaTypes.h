#pragma once

#include <cstdint>
#include <string>

// The records that sources, readers and the player exchange. Times are milliseconds on the stream's time line.
namespace vosk {

// Codec codes are four characters, the first one in the most significant byte.
constexpr std::uint32_t fourCC(const char (&code)[5])
{
    return std::uint32_t(code[0]) << 24 | std::uint32_t(code[1]) << 16 | std::uint32_t(code[2]) << 8 |
           std::uint32_t(code[3]);
}

constexpr std::uint32_t UnknownTime = 0xFFFFFFFF;
// Seek targets that are no times.
constexpr std::uint32_t SeekNextKeyFrame = 0xFFFFFFFF;
constexpr std::uint32_t SeekPreviousKeyFrame = 0xFFFFFFFE;

struct _tag_clip_info
{
    std::int32_t dwClipType = 0;
    std::uint32_t dwDuration = 0; // 0: unknown
    std::uint32_t dwWidth = 0;
    std::uint32_t dwHeight = 0;
    std::uint32_t dwBitrate = 0;
    std::int32_t bHasAudio = 0;
    std::int32_t bHasVideo = 0;
};

struct _tag_video_info
{
    std::uint32_t dwVideoType = 0;
    std::uint32_t dwDuration = 0;
    std::uint32_t dwPicWidth = 0;
    std::uint32_t dwPicHeight = 0;
    float fFrameRate = 0;
    std::uint32_t dwBitrate = 0;
    std::uint32_t dwRotationDegree = 0; // 0, 90, 180 or 270
};

struct _tag_audio_info
{
    std::uint32_t dwAudioType = 0;
    std::uint32_t dwDuration = 0;
    std::uint32_t dwChannel = 0;
    std::uint32_t dwBitsPerSample = 0;
    std::uint32_t dwBlockAlign = 0;
    std::uint32_t dwSamplingRate = 0;
    std::uint32_t dwBitrate = 0; // while this is 0, the audio reader knows better than the source
};

constexpr std::uint32_t WJ2_COLOR_SPACE_YUV420PL = 1;
constexpr std::uint32_t WJ2_COLOR_SPACE_RGB565 = 0x1000;

// The format of the frames that a video reader produces.
struct FrameInfo
{
    std::uint32_t dwWidth = 0;
    std::uint32_t dwHeight = 0;
    std::uint32_t dwFrameSize = 0; // bytes
    std::uint32_t dwCSType = 0;
    std::uint32_t dwRotationDegree = 0;
};

// A track's codec configuration. The bytes belong to the source and stay valid until it is closed.
struct SpecData
{
    const std::uint8_t *pInfo = nullptr;
    std::uint32_t dwInfoSize = 0;
    const std::uint8_t *pPicture = nullptr;
    std::uint32_t dwPictureSize = 0;
    std::uint32_t dwFlag = 0; // 1: pPicture is set
};

struct DecodeCounters
{
    std::uint32_t dwCount = 0;
    std::uint32_t dwTotalTime = 0;
};

enum PlayMode : std::uint32_t { PLAY_MODE_NORMAL = 0, PLAY_MODE_RATE = 2, PLAY_MODE_UNCHANGED = 3 };

struct PlayerMode
{
    std::uint32_t dwMode = PLAY_MODE_NORMAL;
    float fParam = 1.0f; // the rate
};

enum TrackOff : std::uint32_t { TRACK_OFF_AUDIO = 1, TRACK_OFF_VIDEO = 2 };

enum CodecError : std::uint32_t {
    CODEC_ERROR_VIDEO = 1,
    CODEC_ERROR_AUDIO = 2,
    CODEC_ERROR_NO_VIDEO = 4,
    CODEC_ERROR_NO_AUDIO = 8,
    CODEC_ERROR_SOURCE = 0x10,
};

struct _GopMetaFile
{
    std::uint32_t words[4] = {};
    std::string text;
};

// A compressed frame on its way from the source to the recorder.
struct StreamPacket
{
    std::uint32_t bVideo = 0;
    const std::uint8_t *pData = nullptr;
    std::uint32_t dwSize = 0;
    std::uint32_t bSync = 0;
    std::uint32_t timestart = 0;
    std::uint32_t timespan = 0;
};

struct WJ2SPLITTERRECORDCALLBACK
{
    std::int64_t llUserData = 0;
    int (*pCallback)(const StreamPacket *packet, std::int64_t user) = nullptr;
};

enum MessageKind : std::uint32_t {
    MESSAGE_KIND_SOURCE = 257,
    MESSAGE_KIND_NOTICE = 258,
    MESSAGE_KIND_FATAL = 259,
    MESSAGE_KIND_STREAM = 260,
};

// An event of a source.
struct SourceMessage
{
    std::uint32_t dwType = MESSAGE_KIND_SOURCE;
    std::uint32_t dwCode = 0; // a PlayerMessage
    std::int32_t lValue = 0;
    std::int64_t llTime = 0;
    std::string strText;
};

struct _tag_WJ2SPLITERCallback
{
    std::int64_t llUserData = 0;
    int (*pCallback)(const SourceMessage *message, std::int64_t user) = nullptr;
};

} // namespace vosk
