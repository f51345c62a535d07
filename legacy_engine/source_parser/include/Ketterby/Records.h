#pragma once

#include <cstdint>

// The values that a source parser takes and hands out. Times are milliseconds.

// Four characters as a number, the first one highest: 'aac ' is "aac ".
constexpr uint32_t WJ2FourCharacterCode(const char (&text)[5])
{
    return uint32_t(uint8_t(text[0])) << 24 | uint32_t(uint8_t(text[1])) << 16 | uint32_t(uint8_t(text[2])) << 8 |
           uint8_t(text[3]);
}

enum WJ2CodecType : uint32_t {
    WJ2_CODEC_H264 = WJ2FourCharacterCode("264 "),
    WJ2_CODEC_HEVC = WJ2FourCharacterCode("hevc"),
    WJ2_CODEC_AAC = WJ2FourCharacterCode("aac "),
    WJ2_CODEC_G711A = WJ2FourCharacterCode("711a"),
    WJ2_CODEC_G711U = WJ2FourCharacterCode("711u"),
    WJ2_CODEC_G726 = WJ2FourCharacterCode("726 "),
    WJ2_CODEC_PCM = WJ2FourCharacterCode("pcm ")
};

enum WJ2Result : int {
    WJ2_ERR_NONE = 0,
    WJ2_ERR_ALREADY_OPEN = 1,
    WJ2_ERR_INVALID_PARAM = 2,
    WJ2_ERR_NO_MEMORY = 3,
    WJ2_ERR_UNSUPPORTED = 3,
    WJ2_ERR_NOT_AVAILABLE = 5,
    WJ2_ERR_NOT_INIT = 8,
    WJ2_ERR_WAITING = 13,
    WJ2_ERR_DAMAGED_DATA = 29,
    WJ2_ERR_UNKNOWN = 513,
    WJ2_ERR_RECEIVE_TIMEOUT = 770,
    WJ2_ERR_OPEN_FAILED = 4104,
    WJ2_ERR_UNKNOWN_FORMAT = 16390,
    WJ2_ERR_NULL_OUTPUT = 16396,
    WJ2_ERR_END_OF_DATA = 16397,
    WJ2_ERR_SPLITER_CODEINFO_CHANGED = 16402
};

struct WJ2ClipInfo
{
    uint32_t fileType; // always 0
    uint32_t duration; // 0 for a live source
    uint32_t width;
    uint32_t height;
    uint32_t bitRate; // always 0
    uint32_t hasAudio;
    uint32_t hasVideo;
    uint32_t hasText;
};

struct WJ2AudioInfo
{
    uint32_t codec; // a WJ2CodecType
    uint32_t bitsPerSample;
    uint32_t blockAlign;
    uint32_t channels;
    uint32_t duration;
    uint32_t samplingRate;
    uint32_t bitRate; // always 0
};

struct WJ2VideoInfo
{
    uint32_t codec; // a WJ2CodecType
    uint32_t duration;
    uint32_t height;
    uint32_t width;
    uint32_t bitRate;  // always 0
    uint32_t rotation; // clockwise, in degrees
};

// Codec configuration: for H.264 and H.265 the parameter sets with start codes, for sound two bytes.
struct WJ2SpecificData
{
    const uint8_t *data;
    uint32_t size;
    uint32_t words[3];
};

struct WJ2TimelineSpan
{
    int64_t start; // milliseconds since 1970
    int64_t end;
};

// A timeline is the number of its spans as an int64_t, followed by the spans.

struct WJ2SplitterEvent
{
    uint32_t kind;  // WJ2_EVENT_SPLITTER
    uint32_t value; // a WJ2SplitterEventValue
};

enum : uint32_t { WJ2_EVENT_SPLITTER = 258 };

enum WJ2SplitterEventValue : uint32_t {
    WJ2_SPLITTER_BUFFERING_BEGAN = 0x800C,
    WJ2_SPLITTER_BUFFERING_ENDED = 0x800D,
    // The last recording of the current address begins: now is the time to name the next address and timeline.
    WJ2_SPLITTER_NEAR_END = 32793
};

struct WJ2SPLITERCALLBACK
{
    void *user;
    int (*function)(const WJ2SplitterEvent *event, void *user);
};

struct WJ2SPLITTERRECORDCBDATA
{
    int isVideo;
    const uint8_t *data;
    uint32_t size;
    int isKeyFrame;
    uint32_t time;
    uint32_t span;
};

struct WJ2SPLITTERRECORDCALLBACK
{
    void *user;
    int (*function)(const WJ2SPLITTERRECORDCBDATA *frame, void *user);
};
