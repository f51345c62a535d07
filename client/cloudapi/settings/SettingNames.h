#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// What the settings of a device are called. Older devices keep them as an XML document, in which each has a path.
// Others keep them as attributes: a number, and a JSON string as its value (see ItemRecords.h).

enum AttributeId : std::int32_t {
    AttributeId_capabilitySet = 501, // what the device can do, one bit each
    AttributeId_timeZone = 2000,
    AttributeId_wifiNetWork = 2001,
    AttributeId_volumeMute = 2002,
    AttributeId_motionSensitivity = 2011,
    AttributeId_soundSensitivity = 2013,
    AttributeId_HDVideo = 2016,
    AttributeId_nightVision = 2020,
    AttributeId_statusLight = 2023,
    AttributeId_sdCard = 2024,
    AttributeId_recordModel = 2025,
    AttributeId_cameraImageRotate = 2029,
    AttributeId_status = 2045, // one of SettingModeMap
    AttributeId_scheduleTurnOff = 2046,
    AttributeId_title = 2066
};

// Further attributes that appear in device lists.
enum CanaryId : std::int32_t {
    CANARY_LIVE_RELAY_POLICY = 992,
    CANARY_DEFENSE_ALARM = 995,
    CANARY_REMOTE_WAKE_UP_SWITCH_MASK = 1010,
    CANARY_ALARM_VOLUME = 1037,
    CANARY_VIDEO_QUALITY = 1042,
    CANARY_PLAYBACK_RELAY_POLICY = 1048,
    CANARY_REGION_DETECT = 1057,
    CANARY_REGION_INTRUSION_REGION_SETTING = 1060,
    CANARY_CUSTOM_OSD = 1063,
    CANARY_DETECT_STATUS = 1067,
    CANARY_DETECT_DATA = 1068,
    CANARY_EBIKE_DETECT_ALARM = 1082,
    CANARY_DETECREGION_PRECISION = 1084,
    CANARY_DETECREGION_CONFIDENCE = 1085,
    CANARY_EBIKE_DETECT_PRECISION = 1088,
    CANARY_LADDER_CONTROL_EVENT = 1091,
    CANARY_VOIDE_MASK_DETECT = 1102,
    CANARY_VOIDE_CAP_DETECT = 1103,
    CANARY_VOIDE_CLOTHES_DETECT = 1104,
    CANARY_VOIDE_KITCHEN_THREE_WHITE_DETECT_PRECISION = 1105,
    CANARY_VOIDE_CLOTHES_COLOR = 1106,
    CANARY_DETECREGION_KITCHEN_THREE_WHITE = 1107
};

// "profile/general/nightVision"
std::string settingPath(const std::string &element);

// The fields requested for each device of a list: settings, capabilities and attributes.
extern const std::vector<std::string> SettingPathList;
extern const std::vector<std::string> SupportPathList;
extern const std::vector<std::int32_t> SettingCodeList;

// The numbering of camera modes in AttributeId_status. g_settingModeMap has another number for "Off".
extern const std::map<std::string, std::int32_t> SettingModeMap;
