#pragma once

#include "globals/VideoTypes.h"

#include <QMetaType>
#include <QTimeZone>

#include <string>

// The device record of the player and stream layers, which keep copies of it. The character arrays hold
// zero-terminated UTF-8: write them with setText() of <Pennock/TextField.h>.

struct QvDeviceDetailInfo
{
    char shareId[30] = {}; // not empty for a device that was shared to this account
    char channelNo[50] = {};
    char token[50] = {};
    char cloudId[50] = {};
    char cloudHost[100] = {};      // of its cloud recordings
    int cloudStorageDays = 0;      // 0 without a plan
    QTimeZone timeZone;            // not valid until the camera has told one that is known here
    int utcOffsetMinutes = 8 * 60; // without a time zone; negative west of Greenwich
    int talkAudioMode = 0;         // a key of talkAudioCodecs
    VIEW_TIMELINE_TYPE_E timelineType = VIEW_TIMELINE_CLOUD;
    std::string livePolicy;       // how live view chooses its link (JSON)
    std::string sdPlaybackPolicy; // the same for memory-card playback
};

// How the device is reached through its own access point.
struct QvDeviceLanInfo
{
    char address[20] = {};
    int port = 0;
    char key[20] = {};
    // For qv::ProcessDeviceEncryptInfo.
    char secret[50] = {};
    char keySalt[20] = {};
    char ivSalt[20] = {};
};

struct QvDeviceAbilities
{
    bool ptz = false;
    bool talk = true;
    bool fullDuplexTalk = false;
    bool newP2p = false;     // live view may alternate between relay and peer-to-peer links
    bool cloudSource = true; // may record to the cloud; live view then starts on a relay
    bool hasSdPlaybackPolicy = false;
    bool support4k = false;
    bool supportZoom = false;
    bool supportFocus = false;
    bool ebikeDetect = false;
};

struct Qv_DEVICE_INFO
{
    // Whether the device's recordings are fetched from the cloud.
    bool IsCloudSource() const;

    char deviceId[70] = {};
    char sessionTag[20] = {}; // distinguishes several stream sessions of one device
    bool detailValid = false; // `detail` and `abilities` hold the result of the latest detail query
    bool nationalStandard = false;
    bool apMode = false; // reached through its own access point
    QvDeviceDetailInfo detail;
    QvDeviceLanInfo lan;
    QvDeviceAbilities abilities;
};
Q_DECLARE_METATYPE(Qv_DEVICE_INFO)
