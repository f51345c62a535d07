#pragma once

#include <cstdint>
#include <string>

// The values that players exchange with their callers. Times are milliseconds since the epoch.

enum ZdrPlayMode : std::int32_t {
    ZDR_MODE_STOPPED = 0,
    ZDR_MODE_LIVE = 1,
    ZDR_MODE_REGIONS_REQUESTED = 2,
    ZDR_MODE_DEVICE_PLAYBACK = 3,
    ZDR_MODE_GB_DOWNLOAD = 4,
    ZDR_MODE_CLOUD_PLAYBACK = 5,
};

enum ZdrPlayState : std::int32_t {
    ZDR_STATE_FAILED = -1,
    ZDR_STATE_NONE = 0,
    ZDR_STATE_PREPARED = 1,
    ZDR_STATE_PLAYING = 2,
    ZDR_STATE_FIRST_FRAME = 3,
    ZDR_STATE_PAUSED = 4,
    ZDR_STATE_BUFFERING = 5,
    ZDR_STATE_BUFFERING_ENDED = 6,
    ZDR_STATE_COMPLETE = 7,
    ZDR_STATE_STOPPED = 8,
    ZDR_STATE_RETRYING = 9, // only reported, never the state of a player
};

struct QvSeekParam
{
    std::int32_t hdSd = 0;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
};

// The part of a cloud playback that one region's server holds.
struct ZdrPlaySection
{
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::string url;
};

// Callbacks run on threads of the player. They must neither stop nor destroy it.

// `statusCode` is a vosk::PlayerStatus and `code` its value. For ZDR_STATE_RETRYING they are the link kind of the next
// try and whether it differs from the last one.
using ZdrPlayerStatusCallback = void (*)(int playState, int statusCode, int code, void *userData);
// `value` is the recorded time in milliseconds; `text` is empty.
using ZdrRecordCallback = void (*)(std::string text, int value, void *userData);
using ZdrDownloadCallback = void (*)(int value, bool finished, void *userData);
using ZdrDownloadResultCallback = void (*)(int result, void *userData);
using ZdrFirstFrameCallback = void (*)(int width, int height, void *userData);
