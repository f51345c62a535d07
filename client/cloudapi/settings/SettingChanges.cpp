#include "cloudapi/settings/SettingChanges.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/settings/ItemRecords.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/text/Conversion.h"
#include "cloudapi/text/CurrentTime.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Tervain/Logger.h>

#include <cereal/macros.hpp> // must precede the rapidxml headers

#include <cereal/external/rapidxml/rapidxml.hpp>
#include <cereal/external/rapidxml/rapidxml_print.hpp>

#include <iterator>
#include <map>

using namespace iot;

namespace qv {

namespace {

struct Device
{
    const std::string &id;
    const std::string &channelNo;
    const std::string &token;
};

// Logs the entry to and exit from a function.
class LoggedCall
{
public:
    explicit LoggedCall(const char *name) : m_name(name) { log("Enter"); }
    ~LoggedCall() { log("Leave"); }

private:
    void log(const char *event) const
    {
        Log::write(spdlog::level::info, "QvNetwork", ("qv::" + m_name).c_str(), "{} {}", event, m_name);
    }

    const std::string m_name;
};

std::string escaped(const std::string &text)
{
    namespace xml = cereal::rapidxml;
    xml::xml_node<> data(xml::node_data);
    data.value(text.data(), text.size());
    std::string result;
    xml::print(std::back_inserter(result), data, xml::print_no_indenting);
    return result;
}

std::string tagged(const std::string &element, const std::string &content)
{
    return "<" + element + ">" + content + "</" + element + ">";
}

std::string spanElement(const TURN_OFF_SCHEDULE_ITEM &item, int repeatType)
{
    return fmt::format(R"(<value start="{}" end="{}" activeStart="0" activeEnd="0" repeatType="{}" name="" type="0" )"
                       R"(repeat="{}" status="{}"/>)",
                       item.Start, item.End, repeatType, item.Repeat, item.Status ? "On" : "Off");
}

int changeElement(const Device &device, const std::string &name, const std::string &element)
{
    api::SaveDeviceSettingReq request;
    request.set_channelno(device.channelNo);
    request.set_deviceid(device.id);
    request.set_savetype("0");
    request.set_timestamp(GetCurrentTimeMs());
    request.set_token(device.token);
    api::SettingPath &change = *request.add_paths();
    change.set_path(settingPath(name));
    change.set_element(element);
    api::SaveDeviceSettingResp response;
    return CRestApiInterface::Instance()->SaveDeviceSetting(request, response);
}

// Changes the attribute, or the element of a device that has a document.
int change(const Device &device, AttributeId id, const SettingItem &value, const std::string &name,
           const std::string &element)
{
    CRestApiInterface *const cloud = CRestApiInterface::Instance();
    const int keepsAttributes = cloud->SupportXml2Json(device.token, device.id);
    if (keepsAttributes == NotSent)
        return NotSent; // a device with attributes would not notice a change of its document
    if (keepsAttributes != 1)
        return changeElement(device, name, element);
    bms::SaveJsonSettingReq request;
    request.mutable_data()->set_deviceid(device.id);
    bms::AttributeListItem &attribute = *request.mutable_data()->add_attributelist();
    attribute.set_id(id);
    attribute.set_value(value.ToText());
    bms::CommonResp response;
    return cloud->SaveJsonSettings(device.token, request, response);
}

int changeNumber(const Device &device, AttributeId id, int number, const std::string &name, const std::string &content)
{
    ValueAttr value;
    value.value = number;
    return change(device, id, value, name, tagged(name, content));
}

int changeText(const Device &device, AttributeId id, const SettingItem &value, const std::string &name,
               const std::string &text)
{
    const std::string content = AnsiToUtf8(text);
    if (content.empty() && !text.empty()) // unknown encoding: sending it would erase the device's value
        return NotSent;
    return change(device, id, value, name, tagged(name, escaped(content)));
}

int changePlan(const Device &device, const TURNOFF_SCHEDULE_SETTING &plan, const std::string &endOfElement)
{
    constexpr int onDaysOfTheWeek = 2;

    ScheduleAttr schedule;
    schedule.sta = plan.Status;
    std::string spans;
    for (const TURN_OFF_SCHEDULE_ITEM &item : plan.Items) {
        ScheduleSpanAttr &attribute = schedule.sch.emplace_back();
        attribute.end = item.End;
        attribute.rpt = item.RepeatType;
        attribute.sta = item.Status;
        attribute.start = item.Start;
        attribute.wk = static_cast<std::int32_t>(item.Repeat);
        spans += spanElement(item, onDaysOfTheWeek);
    }
    return change(device, AttributeId_scheduleTurnOff, schedule, "scheduleTurnOff",
                  R"(<scheduleTurnOff support="1">)" + tagged("schedules", spans) + endOfElement +
                      "</scheduleTurnOff>");
}

} // namespace

int ModifyCurrentSettingOnOff(const std::string &element, const std::string &deviceId, const std::string &channelNo,
                              const std::string &deviceToken, QvBoolean on, QvBoolean isOffByHand)
{
    static const std::map<std::string, AttributeId> attributes = {{"HDVideo", AttributeId_HDVideo},
                                                                  {"volumeMute", AttributeId_volumeMute},
                                                                  {"statusLight", AttributeId_statusLight}};
    const Device device = {deviceId, channelNo, deviceToken};
    const std::string word = on ? "On" : isOffByHand ? "OffByManual" : "Off";
    if (element == "status")
        return changeNumber(device, AttributeId_status, on != 0, element, word);
    const auto attribute = attributes.find(element);
    if (attribute == attributes.end())
        return NotSent;
    StatusAttr status;
    status.status = on != 0;
    return change(device, attribute->second, status, element, tagged(element, word));
}

int ModifyCurrentSettingNumber(const std::string &element, const std::string &deviceId, const std::string &channelNo,
                               const std::string &deviceToken, QvUInt32 value)
{
    static const std::map<std::string, AttributeId> attributes = {{"cameraImageRotate", AttributeId_cameraImageRotate},
                                                                  {"soundSensitivity", AttributeId_soundSensitivity},
                                                                  {"motionSensitivity", AttributeId_motionSensitivity}};
    const LoggedCall call(__func__);
    const auto attribute = attributes.find(element);
    if (attribute == attributes.end())
        return NotSent;
    return changeNumber({deviceId, channelNo, deviceToken}, attribute->second, static_cast<int>(value), element,
                        std::to_string(value));
}

int ModifyCurrentSettingCameraStatus(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, QvBoolean on)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingOnOff("status", deviceId, channelNo, deviceToken, on, true);
}

int ModifyCurrentSettingHDVideo(const std::string &deviceId, const std::string &channelNo,
                                const std::string &deviceToken, QvBoolean on)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingOnOff("HDVideo", deviceId, channelNo, deviceToken, on, false);
}

int ModifyCurrentSettingCameraSound(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, QvBoolean on)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingOnOff("volumeMute", deviceId, channelNo, deviceToken, on, false);
}

int ModifyCurrentSettingStatusLight(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, QvBoolean on)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingOnOff("statusLight", deviceId, channelNo, deviceToken, on, false);
}

int ModifyCurrentSettingNightVision(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, NIGHT_VISION_STATUS status)
{
    const LoggedCall call(__func__);
    const char *const word = status == NIGHT_VISION_OFF ? "Off" : status == NIGHT_VISION_ON ? "On" : "Auto";
    return changeNumber({deviceId, channelNo, deviceToken}, AttributeId_nightVision, status, "nightVision", word);
}

int ModifyCurrentSettingImageRotate(const std::string &deviceId, const std::string &channelNo,
                                    const std::string &deviceToken, QvUInt32 degrees)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingNumber("cameraImageRotate", deviceId, channelNo, deviceToken, degrees);
}

int ModifyCurrentSettingSoundSensitivity(const std::string &deviceId, const std::string &channelNo,
                                         const std::string &deviceToken, QvUInt32 sensitivity)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingNumber("soundSensitivity", deviceId, channelNo, deviceToken, sensitivity);
}

int ModifyCurrentSettingMotionSensitivity(const std::string &deviceId, const std::string &channelNo,
                                          const std::string &deviceToken, QvUInt32 sensitivity)
{
    const LoggedCall call(__func__);
    return ModifyCurrentSettingNumber("motionSensitivity", deviceId, channelNo, deviceToken, sensitivity);
}

int ModifyCurrentSettingSDRecordMode(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, int mode)
{
    const LoggedCall call(__func__);
    return changeNumber({deviceId, channelNo, deviceToken}, AttributeId_recordModel, mode, "sdCard",
                        tagged("status", "3") + tagged("recordModel", std::to_string(mode)));
}

int ModifyCurrentSettingTimeZone(const std::string &deviceId, const std::string &channelNo,
                                 const std::string &deviceToken, const std::string &timeZone)
{
    TimeZoneAttr value;
    value.timezone = timeZone;
    return changeText({deviceId, channelNo, deviceToken}, AttributeId_timeZone, value, "timeZone", timeZone);
}

int ModifyCurrentSettingTitle(const std::string &deviceId, const std::string &channelNo, const std::string &deviceToken,
                              const std::string &title)
{
    TitleAttr value;
    value.title = title;
    return changeText({deviceId, channelNo, deviceToken}, AttributeId_title, value, "title", title);
}

int ModifyCurrentSettingClosePlan(const std::string &deviceId, const std::string &channelNo,
                                  const std::string &deviceToken, const TURNOFF_SCHEDULE_SETTING &plan)
{
    const LoggedCall call(__func__);
    return changePlan({deviceId, channelNo, deviceToken}, plan, tagged("status", "On") + tagged("type", "0"));
}

int ModifyCurrentSettingClosePlan(const std::string &deviceId, const std::string &channelNo,
                                  const std::string &deviceToken, QvInt64 start, QvInt64 end, int repeat)
{
    const LoggedCall call(__func__);
    TURN_OFF_SCHEDULE_ITEM item;
    item.Status = true;
    item.RepeatType = 2;
    item.Repeat = static_cast<QvUInt32>(repeat);
    item.Start = start;
    item.End = end;
    return changePlan({deviceId, channelNo, deviceToken}, {true, {item}}, "");
}

int ModifyCurrentSettingPersonStatus(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, int status)
{
    const LoggedCall call(__func__);
    const char *const word = status == 0 ? "On" : status == 2 ? "OffBySchedule" : "OffByManual";
    return changeElement({deviceId, channelNo, deviceToken}, "personStatus", tagged("personStatus", word));
}

int ModifyCurrentSettingPersonRegion(const std::string &deviceId, const std::string &channelNo,
                                     const std::string &deviceToken, const PERSON_REGION &region)
{
    const LoggedCall call(__func__);
    const std::string sides = tagged("x", std::to_string(region.x)) + tagged("y", std::to_string(region.y)) +
                              tagged("height", std::to_string(region.height)) +
                              tagged("width", std::to_string(region.width));
    return changeElement({deviceId, channelNo, deviceToken}, "personRegion",
                         tagged("personRegion", tagged("regions", tagged("region", sides))));
}

int ModifyCurrentSettingPersonSchedules(const std::string &deviceId, const std::string &channelNo,
                                        const std::string &deviceToken, QvInt64 start, QvInt64 end)
{
    constexpr int everyDay = 127;

    const LoggedCall call(__func__);
    TURN_OFF_SCHEDULE_ITEM item;
    item.Status = true;
    item.Repeat = everyDay;
    item.Start = start;
    item.End = end;
    return changeElement({deviceId, channelNo, deviceToken}, "personSchedules",
                         tagged("personSchedules", tagged("schedules", spanElement(item, 1))));
}

} // namespace qv
