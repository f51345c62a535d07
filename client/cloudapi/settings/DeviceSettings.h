#pragma once

#include "cloudapi/schema/Messages.h"
#include "globals/ValueTypes.h"

#include <cstdint>
#include <string>
#include <vector>

// The settings of a device. Some devices keep them as attributes, others as an XML document; this record covers both.
namespace qv {

// `Value` is meaningful only when the device supports the setting.
template <typename T>
struct Setting
{
    QvBoolean Support = 0;
    T Value{};
};

enum NIGHT_VISION_STATUS : std::int32_t { NIGHT_VISION_OFF = 0, NIGHT_VISION_ON = 1, NIGHT_VISION_AUTO = 2 };

// A time span, in seconds since 1970.
struct TURN_OFF_SCHEDULE_ITEM
{
    QvBoolean Status = 0; // 1 when it is on
    std::int32_t Type = 0;
    std::int32_t RepeatType = 0;
    QvUInt32 Repeat = 0; // the days of the week: bit 0 is Sunday
    QvInt64 Start = 0;
    QvInt64 End = 0;
    QvInt64 ActiveStart = 0;
    QvInt64 ActiveEnd = 0;
};

// The schedule by which a camera switches itself off.
struct TURNOFF_SCHEDULE_SETTING
{
    std::int32_t Status = 0; // 1 when it is on
    std::vector<TURN_OFF_SCHEDULE_ITEM> Items;
};

// Where people are counted, in thousandths of the image.
struct PERSON_REGION
{
    QvUInt32 x = 0;
    QvUInt32 y = 0;
    QvUInt32 height = 0;
    QvUInt32 width = 0;
};

struct SD_CARD_SETTING
{
    QvBoolean Support = 0;
    std::int32_t Status = 1;      // 3 when the card can be used
    std::int32_t RecordModel = 2; // 1 records nothing, 2 events, 3 all day
};

struct DEVICE_CURRENT_SETTING_NEEDED
{
    Setting<std::string> timeZone;
    Setting<std::string> Title;
    Setting<std::string> WifiNetWork;
    Setting<std::int32_t> Status; // 1 is on; with attributes any number of SettingModeMap
    Setting<QvBoolean> HDVideo;
    Setting<QvBoolean> CameraSound;
    Setting<QvBoolean> StatusLight;
    Setting<std::int32_t> CameraImageRotate; // in degrees
    Setting<NIGHT_VISION_STATUS> NightVision;
    Setting<std::int32_t> SoundSensitivity;
    Setting<std::int32_t> MotionSensitivity;
    Setting<TURNOFF_SCHEDULE_SETTING> TurnOffSchedule;

    // People counting: only on devices with an XML document.
    Setting<std::int32_t> PersonStatus; // 0 on, 1 switched off by hand, 2 switched off by the schedule
    Setting<std::vector<PERSON_REGION>> PersonRegion;
    Setting<std::vector<TURN_OFF_SCHEDULE_ITEM>> PersonSchedules;

    SD_CARD_SETTING SdCardSetting;
};

// Asks the services for the settings of a device and blocks until they are there. The request holds "deviceid",
// "channelNo" and "token", the device's; the record is a new one. Returns a status (ReplyStatus.h).
int ServiceProfileAppGetCurrentSettingStruct(const iot::api::DeviceSettingReq &request,
                                             DEVICE_CURRENT_SETTING_NEEDED &record);

// The steps of the above. They append to the record's lists and leave values that the response lacks unchanged.

// Returns iot::UnreadableReply when this is not a settings document. The string is modified while parsing.
int ParseDeviceCurrentSetting(std::string &document, DEVICE_CURRENT_SETTING_NEEDED &record);

int ParseDeviceCurrentJsonSetting(const iot::bms::JsonSettingRsp &reply, const iot::api::DeviceSettingReq &request,
                                  DEVICE_CURRENT_SETTING_NEEDED &record); // always 0

// Reads which settings the device supports. Returns -1 when the response doesn't say.
int ParseDeviceCurrentCapability(const iot::bms::JsonSettingRsp &reply, DEVICE_CURRENT_SETTING_NEEDED &record);

// Reads their values. Returns -1 when the response has no attributes.
int ParseDeviceCurrentAttribute(const iot::api::DeviceSettingReq &request, const iot::bms::JsonSettingRsp &reply,
                                DEVICE_CURRENT_SETTING_NEEDED &record);

} // namespace qv
