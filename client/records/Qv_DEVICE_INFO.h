#pragma once

#include <QMetaType>

#include <cstdint>
#include <string>

// The device record of the player and stream layers, which keep copies of it. The character arrays hold
// zero-terminated UTF-8: write them with setText() of <Pennock/TextField.h>.

struct QvDeviceDetailInfo
{
    char shareId[30] = {};    // not empty for a device that was shared to this account
    char extraTextA[50] = {}; // the channel number
    char extraTextB[30] = {};
    char token[50] = {};
    char cloudId[50] = {};
    char deviceName[100] = {};
    char region[100] = {}; // the host of the cloud recordings
    char did[20] = {};
    std::int32_t extraValueA = 0;
    std::int32_t audioType = 0;      // codec and sample rate of talk audio, 0 to 3
    std::int32_t channelDefault = 8; // the device's UTC offset: whole hours,
    std::int32_t offsetMinutes = 0;  // and what a zone like UTC+5:30 has beyond them (negative west of Greenwich)
    std::int32_t sourceMode = 1;     // recordings come from 1: the cloud, 2: the memory card
    std::int32_t serviceStatus = 0;
    std::int32_t serviceStatusNew = 0;
    std::int32_t iDVRDays = 0; // days of cloud recording
    std::int32_t extraValueB = 0;
    std::string text1; // link policy (JSON) of memory-card playback: "sdPlaybackByRelayPolicy"
    std::string text2; // link policy (JSON) of live view: "livePlayP2PRelayPolicy"
    std::int64_t time1 = 0;
    std::int64_t time2 = 0;
};

// How the device is reached in the local network or through its own access point.
struct QvDeviceLanInfo
{
    char lanText0[20] = {};
    char lanText1[20] = {};
    char lanCredential[20] = {};
    char lanText3[20] = {};
    char lanText4[50] = {};
    char lanText5[20] = {}; // the device's address
    std::int16_t lanCredentialSet = 0;
    std::int32_t lanValue = 0; // the device's port
};

// What the device supports; each is 0 or 1.
struct QvDeviceAccessInfo
{
    std::int16_t featureBit4 = 0; // pan and tilt
    std::int16_t webSocket = 0;
    std::int16_t timeOsd = 0;
    std::int16_t sdCard = 0;
    std::int16_t newP2p = 0; // live view may alternate between relay and peer-to-peer links
    std::int16_t talk = 1;
    std::int16_t fullDuplexTalk = 0;
    std::int16_t cloudSource = 1; // may record to the cloud; live view then starts on a relay
    std::int16_t support4k = 0;
    std::int16_t autoPolicy = 0; // memory-card playback follows a link policy: "bSDPlaybackByRelay"
    std::int16_t supportZoom = 0;
    std::int16_t supportFocus = 0;
    std::int16_t ebikeDetect = 0;
};

struct Qv_DEVICE_INFO
{
    // Whether the device's recordings are fetched from the cloud.
    bool IsCloudSource() const;

    char deviceId[70] = {};
    char deviceTag[20] = {};      // distinguishes several stream sessions of one device
    std::int16_t detailValid = 0; // `detail` and `access` hold the result of the latest detail query
    std::int16_t nationalStandard = 0;
    std::int16_t apMode = 0;   // reached through its own access point
    std::int16_t lanValid = 0; // `lan` holds data
    QvDeviceDetailInfo detail;
    QvDeviceLanInfo lan;
    QvDeviceAccessInfo access;
};
Q_DECLARE_METATYPE(Qv_DEVICE_INFO)
