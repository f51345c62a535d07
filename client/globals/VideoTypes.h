#pragma once

#include "globals/ValueTypes.h"
#include "globals/VideoControls.h"

#include <QMetaType>
#include <QString>

#include <cstdint>
#include <vector>

// The values that the video wall exchanges with the rest of the client.

inline constexpr int g_wallWindowCount = 64;

enum VIDEO_MODE : std::int32_t {
    VIDEO_MODE_LIVE = 0,
    VIDEO_MODE_PLAYBACK = 1,        // in window 0 of the wall
    VIDEO_MODE_SINGLE_PLAYBACK = 2, // in a window outside the wall
};

enum VIDEO_QUALITY : std::int32_t {
    VIDEO_QUALITY_SD = 0,
    VIDEO_QUALITY_HD = 1,
    VIDEO_QUALITY_UC = 2,
    VIDEO_QUALITY_LD = 3
};

// Where the recordings of a playback come from.
enum VIEW_TIMELINE_TYPE_E : std::int32_t {
    VIEW_TIMELINE_UNKNOWN = 0,
    VIEW_TIMELINE_CLOUD = 1,
    VIEW_TIMELINE_SD_CARD = 2
};

enum PLAY_STATUS_E : std::int32_t {
    PLAY_STATUS_STOPPED = 0,
    PLAY_STATUS_STOPPING = 1,
    PLAY_STATUS_LOADING = 2,
    PLAY_STATUS_PLAYING = 3,
    PLAY_STATUS_RETRYING = 4, // the player tries another route by itself
    PLAY_STATUS_BUFFERING = 5,
    PLAY_STATUS_PAUSED = 7,
    PLAY_STATUS_FAILED = 8, // reported with an error code, see GlobalObj::GetPlayErrorText
    PLAY_STATUS_FINISHED = 9,
};

constexpr bool isRunningStatus(PLAY_STATUS_E status)
{
    return status == PLAY_STATUS_LOADING || status == PLAY_STATUS_PLAYING || status == PLAY_STATUS_BUFFERING ||
           status == PLAY_STATUS_PAUSED;
}

// The codes that come with PLAY_STATUS_FAILED, besides those of the player, which have PLAY_ERROR_ENGINE_BASE added.
enum PlayError : std::int32_t {
    PLAY_ERROR_GENERAL = -1,
    PLAY_ERROR_NO_DEVICE = 515,
    PLAY_ERROR_NO_LIVE_ADDRESS = 516,
    PLAY_ERROR_SERVICE_FAILED = 518,
    PLAY_ERROR_OFFLINE = 521,
    PLAY_ERROR_ASLEEP = 522,
    PLAY_ERROR_NO_DEVICE_DATA = 523,
    PLAY_ERROR_NO_RECORDING = 530,
    PLAY_ERROR_RECORDINGS_UNAVAILABLE = 531,
    PLAY_ERROR_ENGINE_BASE = 0x7E000000,
    PLAY_ERROR_NO_INTERNET = 0x7F000003,
};

// The state of a window's live view or playback, as the toolbar shows it.
struct PlayControlState
{
    QvBoolean recording = 0;
    QvBoolean mute = 1;
    QvBoolean talking = 0;
    QvBoolean startingTalk = 0; // until the microphone is open
    QvBoolean downloading = 0;
    std::int32_t volume = 50; // 0 to 100
    PLAY_STATUS_E playStatus = PLAY_STATUS_STOPPED;
    VIDEO_QUALITY quality = VIDEO_QUALITY_HD;
    VIDEO_SPEED speed = VIDEO_SPEED_NORMAL;
    VIEW_TIMELINE_TYPE_E timelineType = VIEW_TIMELINE_CLOUD;
};

// A recorded section, or an event, on the playback timeline. Times are in milliseconds since the epoch.
struct SPECIFIC_REGION
{
    qint64 startTime = 0;
    qint64 endTime = 0;
    int type = 0; // of an event
    int reserved = 0;
    QString url;
    int source = 0; // 3 for events found by SearchJxEventWorker
};

Q_DECLARE_METATYPE(VIDEO_MODE)
Q_DECLARE_METATYPE(VIDEO_QUALITY)
Q_DECLARE_METATYPE(VIDEO_SPEED)
Q_DECLARE_METATYPE(VIEW_TIMELINE_TYPE_E)
Q_DECLARE_METATYPE(PLAY_STATUS_E)
Q_DECLARE_METATYPE(POLL_TIME_E)
Q_DECLARE_METATYPE(PTZ_DIRECTION)
Q_DECLARE_METATYPE(SPECIFIC_REGION)

// Registers these types by name, for queued signals. May be called more than once.
void registerVideoTypes();
