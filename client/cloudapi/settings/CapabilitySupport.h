#pragma once

#include "cloudapi/settings/DeviceSettings.h"

namespace qv {

// What a camera can detect. `Value`, whether detection is on, is known only for sound, motion and people, and only for
// cameras that keep their settings in an XML document.
struct DEVICE_CAPABILITY_SUPPORT
{
    Setting<QvBoolean> MotionDetection;
    Setting<QvBoolean> SoundDetection;
    Setting<QvBoolean> PeopleDetection;
    Setting<QvBoolean> FaceDetection;
    Setting<QvBoolean> PirDetection; // passive infrared
    Setting<QvBoolean> RingEvent;
    Setting<QvBoolean> DoorbellLive;
    Setting<QvBoolean> DoorbellActive;
    Setting<QvBoolean> DemolitionsEvent;
    Setting<QvBoolean> RegionalInvasion;
    Setting<QvBoolean> Parabolic; // objects thrown from a height
    Setting<QvBoolean> EBikeDetection;
    Setting<QvBoolean> CarDetection;
    Setting<QvBoolean> MaskDetection;
    Setting<QvBoolean> CapDetection;
    Setting<QvBoolean> ClothesDetection;
};

// Asks the services and blocks until they have answered. The request holds "deviceid", "channelNo" and "token", the
// device's; the record is a new one. Returns a status (ReplyStatus.h).
int GetDeviceCurrentCapabilitySupport(const iot::api::DeviceSettingReq &request, DEVICE_CAPABILITY_SUPPORT &record);

// The first step of the above. Returns -1 when the response has no capability set.
int ParseDeviceCurrentCapabilityNew(const iot::bms::JsonSettingRsp &reply, DEVICE_CAPABILITY_SUPPORT &record);

} // namespace qv
