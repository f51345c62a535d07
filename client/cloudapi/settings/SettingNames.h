#pragma once

#include "globals/SettingModes.h"

#include <cstdint>
#include <string>
#include <vector>

// What the settings of a device are called. Older devices keep them as an XML document, in which each has a path.
// Others keep them as attributes: a number, and a JSON text as its value (see ItemRecords.h).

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

// "profile/general/nightVision"
std::string settingPath(const std::string &element);

// What a device list is asked to tell of each device: settings, capabilities, and attributes.
extern const std::vector<std::string> SettingPathList;
extern const std::vector<std::string> SupportPathList;
extern const std::vector<std::int32_t> SettingCodeList;

inline const std::map<std::string, std::int32_t> &SettingModeMap = g_settingModeMap;
