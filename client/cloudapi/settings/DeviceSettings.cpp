/*
 * Fills one settings record from whichever form the device uses. The answer about attributes
 * decides between a JSON reply, read here, and an XML document, which is handed to
 * ParseDeviceCurrentSetting. A JSON reply is read in two independent passes: the capability words
 * give the Support flags, the attribute list gives the values. Neither pass consults the other, so
 * a value can be present for a setting that isn't supported. In both forms the title is the
 * client's own name for the device.
 */
#include "cloudapi/settings/DeviceSettings.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/settings/CapabilitySet.h"
#include "cloudapi/settings/ItemRecords.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Tervain/Logger.h>

using namespace iot;

namespace qv {

namespace {

// Logs under a fixed function name, so lines from the helpers below appear as coming from the
// parsing step they serve.
template <typename... Args>
void logValue(fmt::string_view text, const Args &...args)
{
    Log::write(spdlog::level::info, "QvNetwork", "qv::ParseDeviceCurrentAttribute", text, args...);
}

template <typename T, typename Value>
void take(const char *name, Setting<T> &setting, const Value &value)
{
    setting.Value = static_cast<T>(value);
    logValue("{}.Value = {}", name, value);
}

// Appends one item for each span and never clears the list, so reading a second plan into the same
// record would add to the first.
void readPlan(const std::string &text, TURNOFF_SCHEDULE_SETTING &plan)
{
    const ScheduleAttr schedule(text);
    plan.Status = schedule.sta;
    logValue("scheduleOnOff.Value Status = {}", plan.Status);
    for (const ScheduleSpanAttr &span : schedule.sch) {
        TURN_OFF_SCHEDULE_ITEM &item = plan.Items.emplace_back();
        item.Status = static_cast<QvBoolean>(span.sta);
        // The type belongs to the schedule as a whole and is repeated in each item. ActiveStart
        // and ActiveEnd aren't set here and stay 0.
        item.Type = schedule.tp;
        item.RepeatType = span.rpt;
        item.Repeat = static_cast<QvUInt32>(span.wk);
        item.Start = span.start;
        item.End = span.end;
        logValue("scheduleOnOff.Value schedulesItem  Status = {}  Type = {}  Start = {}  End = {}  RepeatType = {}  "
                 "Repeat = {}",
                 item.Status, item.Type, item.Start, item.End, item.RepeatType, item.Repeat);
    }
}

// Each id has its own text format, so the matching parser is chosen here. Ids without a case are
// skipped, and settings whose attribute is absent keep their earlier value.
void readAttribute(const bms::AttributeListItem &attribute, const std::string &deviceId,
                   DEVICE_CURRENT_SETTING_NEEDED &record)
{
    const std::string &text = attribute.value();
    switch (attribute.id()) {
    case AttributeId_timeZone:
        return take("timeZone", record.timeZone, TimeZoneAttr(text).timezone);
    case AttributeId_title: // the client's own name for the device
        return take("Title", record.Title, GetDeviceNameByDeviceId(deviceId.c_str()));
    case AttributeId_wifiNetWork:
        return take("WifiNetWork", record.WifiNetWork, SsidAttr(text).ssid);
    case AttributeId_status:
        return take("Status", record.Status, ValueAttr(text).value);
    case AttributeId_HDVideo:
        return take("HDVideo", record.HDVideo, StatusAttr(text).status);
    case AttributeId_volumeMute:
        record.CameraSound.Value = static_cast<QvBoolean>(StatusAttr(text).status);
        return;
    case AttributeId_statusLight:
        return take("StatusLight", record.StatusLight, StatusAttr(text).status);
    case AttributeId_cameraImageRotate:
        return take("CameraImageRotate", record.CameraImageRotate, ValueAttr(text).value);
    case AttributeId_nightVision:
        return take("NightVision", record.NightVision, ValueAttr(text).value);
    case AttributeId_soundSensitivity:
        return take("SoundSensitivity", record.SoundSensitivity, ValueAttr(text).value);
    case AttributeId_motionSensitivity:
        return take("MotionSensitivity", record.MotionSensitivity, ValueAttr(text).value);
    case AttributeId_scheduleTurnOff:
        return readPlan(text, record.TurnOffSchedule.Value);
    case AttributeId_sdCard:
        // The card's state and its record mode are separate attributes. In a new record an absent
        // one leaves the default, 1 for Status or 2 for RecordModel.
        record.SdCardSetting.Status = ValueAttr(text).value;
        return logValue("SdCardSetting.Status Value = {}", record.SdCardSetting.Status);
    case AttributeId_recordModel:
        record.SdCardSetting.RecordModel = ValueAttr(text).value;
        return logValue("SdCardSetting.RecordModel Value = {}", record.SdCardSetting.RecordModel);
    }
}

} // namespace

int ServiceProfileAppGetCurrentSettingStruct(const api::DeviceSettingReq &request,
                                             DEVICE_CURRENT_SETTING_NEEDED &record)
{
    CRestApiInterface *const cloud = CRestApiInterface::Instance();
    int status;
    const int keepsAttributes = cloud->SupportXml2Json(request.token(), request.deviceid());
    // Must come before the comparison with 1, which would send a device that was never asked down
    // the document path.
    if (keepsAttributes == NotSent)
        return NotSent;
    if (keepsAttributes == 1) {
        bms::JsonSettingRsp reply;
        status = cloud->GetDeviceJsonSetting(request.token(), request.deviceid(), reply);
        if (status != 0) {
            Log::write(spdlog::level::err, "QvNetwork", "qv::ServiceProfileAppGetCurrentSettingStruct",
                       "CRestApiInterface::Instance()->GetDeviceXml2JsonSetting faield ret = {}", status);
            return status;
        }
        ParseDeviceCurrentJsonSetting(reply, request, record);
    } else {
        api::DeviceSettingResp reply;
        status = cloud->GetDeviceSetting(request, reply);
        // The parser modifies the text in place, hence the mutable string; the reply's content
        // isn't usable as a document afterwards.
        if (status == 0)
            status = ParseDeviceCurrentSetting(*reply.mutable_content(), record);
        // Replaces any title read from the document. This happens even when the request failed, so
        // the title is filled in regardless of the status.
        record.Title = {true, GetDeviceNameByDeviceId(request.deviceid().c_str())};
    }
    return status;
}

int ParseDeviceCurrentJsonSetting(const bms::JsonSettingRsp &reply, const api::DeviceSettingReq &request,
                                  DEVICE_CURRENT_SETTING_NEEDED &record)
{
    // Both 200 and 0 count as success. With any other code the record stays untouched and the
    // caller still gets 0, so the log is the only sign of the refusal.
    if (reply.code() == 200 || reply.code() == 0) {
        ParseDeviceCurrentCapability(reply, record);
        ParseDeviceCurrentAttribute(request, reply, record);
    } else {
        Log::write(spdlog::level::err, "QvNetwork", "qv::ParseDeviceCurrentJsonSetting", "request failed, msg = {}",
                   reply.msg());
    }
    return 0;
}

int ParseDeviceCurrentCapability(const bms::JsonSettingRsp &reply, DEVICE_CURRENT_SETTING_NEEDED &record)
{
    const char *const function = "qv::ParseDeviceCurrentCapability";

    const std::optional<CapabilitySet> capabilities = CapabilitySet::in(reply, function);
    if (!capabilities)
        return -1;
    // The loop below writes both through the references in the table before they are read.
    QvBoolean hasCardStatus, hasRecordMode;
    const struct
    {
        int word, bit;
        const char *name;
        QvBoolean &support;
    } flags[] = {
        {10, 1, "WifiNetWork", record.WifiNetWork.Support},
        {11, 14, "Status", record.Status.Support},
        {10, 13, "HDVideo", record.HDVideo.Support},
        {10, 2, "CameraSound", record.CameraSound.Support},
        {10, 20, "StatusLight", record.StatusLight.Support},
        {10, 26, "CameraImageRotate", record.CameraImageRotate.Support},
        {10, 17, "NightVision", record.NightVision.Support},
        {10, 10, "SoundSensitivity", record.SoundSensitivity.Support},
        {10, 8, "MotionSensitivity", record.MotionSensitivity.Support},
        {11, 15, "TurnOffSchedule", record.TurnOffSchedule.Support},
        {10, 21, "AttributeId_sdCard", hasCardStatus},
        {10, 22, "AttributeId_recordModel", hasRecordMode},
    };
    for (const auto &flag : flags) {
        // The table holds bit numbers while has() takes a mask: bit 13 for HDVideo becomes 0x2000,
        // tested in word 10. The flag is written either way, so an unsupported setting is reset to
        // false.
        flag.support = capabilities->has(flag.word, std::int64_t(1) << flag.bit);
        Log::write(spdlog::level::info, "QvNetwork", function, "{}.Support = {}", flag.name, flag.support);
    }
    // The card has no capability bit of its own; being able to report either its status or its
    // record mode is enough.
    record.SdCardSetting.Support = hasCardStatus || hasRecordMode;
    // These two have no bit in the table and count as supported as soon as a capability set
    // exists. Without one the function has already returned and they stay as they were.
    record.timeZone.Support = record.Title.Support = true;
    return 0;
}

int ParseDeviceCurrentAttribute(const api::DeviceSettingReq &request, const bms::JsonSettingRsp &reply,
                                DEVICE_CURRENT_SETTING_NEEDED &record)
{
    const auto &attributes = reply.data().attributelist();
    if (attributes.empty()) {
        Log::write(spdlog::level::err, "QvNetwork", "qv::ParseDeviceCurrentAttribute", "size less 0");
        return -1;
    }
    // Follows the order of the reply, so if an id occurs twice the later single value wins, while
    // the items of a schedule add up.
    for (const bms::AttributeListItem &attribute : attributes)
        readAttribute(attribute, request.deviceid(), record);
    return 0;
}

} // namespace qv
