#pragma once

#include "cloudapi/settings/DeviceSettings.h"

// Each of these changes one setting of one device, as an attribute or in its XML document, whichever the device has.
// They block until the service has answered, and return a status (ReplyStatus.h). The token is the device's.
namespace qv {

int ModifyCurrentSettingCameraStatus(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, QvBoolean on);
int ModifyCurrentSettingHDVideo(const std::string &deviceId, const std::string &channelNo,
                                const std::string &deviceToken, QvBoolean on);
int ModifyCurrentSettingCameraSound(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, QvBoolean on);
int ModifyCurrentSettingStatusLight(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, QvBoolean on);
int ModifyCurrentSettingNightVision(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, NIGHT_VISION_STATUS status);
int ModifyCurrentSettingImageRotate(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, QvUInt32 degrees);
int ModifyCurrentSettingSoundSensitivity(const std::string &deviceId, const std::string &channelNo,
                                         const std::string &deviceToken, QvUInt32 sensitivity);
int ModifyCurrentSettingMotionSensitivity(const std::string &deviceId, const std::string &channelNo,
                                          const std::string &deviceToken, QvUInt32 sensitivity);
int ModifyCurrentSettingSDRecordMode(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, int mode);
int ModifyCurrentSettingTimeZone(const std::string &deviceId, const std::string &channelNo,
                                 const std::string &deviceToken, const std::string &timeZone);
int ModifyCurrentSettingTitle(const std::string &deviceId, const std::string &channelNo, const std::string &deviceToken,
                              const std::string &title);

// In an XML document the schedule is always enabled, and each span repeats on the days of its `Repeat`.
int ModifyCurrentSettingClosePlan(const std::string &deviceId, const std::string &channelNo,
                                  const std::string &deviceToken, const TURNOFF_SCHEDULE_SETTING &plan);
// A schedule of one span. `repeat` holds the days of the week.
int ModifyCurrentSettingClosePlan(const std::string &deviceId, const std::string &channelNo,
                                  const std::string &deviceToken, QvInt64 start, QvInt64 end, int repeat);

// Counting people: always in the document. For the status see DEVICE_CURRENT_SETTING_NEEDED.
int ModifyCurrentSettingPersonStatus(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, int status);
int ModifyCurrentSettingPersonRegion(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, const PERSON_REGION &region);
int ModifyCurrentSettingPersonSchedules(const std::string &deviceId, const std::string &channelNo,
                                        const std::string &deviceToken, QvInt64 start, QvInt64 end);

// What the switches and numbers above have in common. `element` is their name in the document; iot::NotSent for others.
int ModifyCurrentSettingOnOff(const std::string &element, const std::string &deviceId, const std::string &channelNo,
                              const std::string &deviceToken, QvBoolean on, QvBoolean isOffByHand);
int ModifyCurrentSettingNumber(const std::string &element, const std::string &deviceId, const std::string &channelNo,
                               const std::string &deviceToken, QvUInt32 value);

} // namespace qv
