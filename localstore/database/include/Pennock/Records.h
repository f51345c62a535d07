#pragma once

#include <QString>

#include <cstdint>

// The records of the local database. Pennock/TextField.h fills and reads their fixed-width texts.

// A user who signed in on this machine.
struct _StruUserInfo
{
    std::int32_t id = 0; // given by the database
    char user_name[108] = {};
    char phone_num[16] = {};
    char email[108] = {};
    char user_id[108] = {};
    char pass_word[108] = {};    // in readable form; the database stores it encrypted
    std::int32_t auto_login = 0; // the client keeps its split-screen mode here
};
using StruUserInfo = _StruUserInfo;

// Times have the form yyyy-MM-dd HH:mm:ss: they are compared as text.
struct _StruAlarmMsgInfo
{
    std::int32_t id = 0; // given by the database
    std::int32_t alarm_type = 0;
    std::int32_t hasService = 0;
    char user_id[108] = {};
    char event_id[48] = {};
    char device_name[108] = {};
    char device_id[108] = {};
    char start_datetime[24] = {};
    char end_datetime[24] = {};
    char url[256] = {};
};
using StruAlarmMsgInfo = _StruAlarmMsgInfo;

// Which alarms to look for: those of a user that started after `start_time` and before `end_time`.
struct _StruQueryAlarmInfo
{
    std::int32_t alarm_type = 0; // 0 for every type
    char user_id[108] = {};
    char start_time[24] = {};
    char end_time[24] = {};
};
using StruQueryAlarmInfo = _StruQueryAlarmInfo;

// A device that the user viewed.
struct _StruHistoryInfo
{
    std::int32_t id = 0; // given by the database
    char user_id[256] = {};
    char device_name[512] = {};
    char device_id[256] = {};
    char brandId[256] = {}; // the organisation branch of the device
    char date_time[24] = {};
    char url[256] = {};
};
using StruHistoryInfo = _StruHistoryInfo;

// What plays in a window of the live view.
struct StruPlayDeviceInfo
{
    std::int32_t windowIndex = -1;
    char deviceId[70] = {};
    char userId[100] = {};
    char brandId[200] = {}; // the organisation branch of the device
    std::int32_t productType = 0;
    std::int32_t splitMode = -1;
    std::int32_t currentSplitMode = -1;
    std::int32_t IsAudioPlaying = -1;
};

// A recording that the user downloads.
struct StruRecordDown
{
    QString userId;
    QString taskName; // unique for each user
    QString brandId;  // the organisation branch of the device
    QString deviceId;
    QString deviceName;
    QString startTime; // the recorded span
    QString endTime;
    QString dirPath;    // the folder that receives the files
    QString updatetime; // given by the database at each change
    std::int32_t productType = 0;
    std::int32_t status = 0;
};
