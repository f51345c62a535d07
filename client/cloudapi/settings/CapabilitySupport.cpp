/*
 * Finds out what a camera can detect from up to two sources. The capability words come first and
 * set the Support flags listed in one table. A device that doesn't answer 1 to the attribute
 * question is then also asked for its XML document, whose findings go into the same record.
 * Because the document is read last, what it writes stands. Either source can mark the camera as a
 * doorbell.
 */
#include "cloudapi/settings/CapabilitySupport.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/settings/CapabilitySet.h"
#include "cloudapi/settings/SettingsDocument.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Tervain/Logger.h>

using namespace iot;

namespace qv {

namespace {

void logSupport(const char *caller, const char *name, QvBoolean support)
{
    Log::write(spdlog::level::info, "QvNetwork", caller, "{}.Support = {}", name, support);
}

// Sets the three doorbell flags together and only to true, so it can raise a flag that an earlier
// step left false but never clears one.
void markAsDoorbell(DEVICE_CAPABILITY_SUPPORT &record, const char *caller)
{
    record.RingEvent.Support = record.DoorbellActive.Support = record.DoorbellLive.Support = true;
    for (const char *name : {"RingEvent", "DoorbellActive", "DoorbellLive"})
        logSupport(caller, name, true);
}

void readDocument(std::string &text, DEVICE_CAPABILITY_SUPPORT &record, const char *caller)
{
    XmlDocument document;
    const XmlElement *const settings = settingsIn(text, document, caller);
    // Without readable settings the record keeps what the capability words gave, and the caller
    // still returns 0.
    if (!settings)
        return;
    readSwitch(*settings, "soundDetection", record.SoundDetection);
    logSupport(caller, "SoundDetection", record.SoundDetection.Support);
    readSwitch(*settings, "motionDetection", record.MotionDetection);
    logSupport(caller, "MotionDetection", record.MotionDetection.Support);
    readSwitch(*settings, "peopleDetection", record.PeopleDetection);
    logSupport(caller, "PeopleDetection", record.PeopleDetection.Support);
    if (isText(supportedSetting(*settings, "model"), "Doorbell"))
        markAsDoorbell(record, caller);
}

} // namespace

int GetDeviceCurrentCapabilitySupport(const api::DeviceSettingReq &request, DEVICE_CAPABILITY_SUPPORT &record)
{
    const char *const function = "qv::GetDeviceCurrentCapabilitySupport";
    CRestApiInterface *const cloud = CRestApiInterface::Instance();

    const int keepsAttributes = cloud->SupportXml2JsonNew(request.token(), request.deviceid());
    // NotSent says nothing about the device, so it has to leave before the comparison with 1
    // below.
    if (keepsAttributes == NotSent)
        return NotSent;
    bms::JsonSettingRsp attributes;
    int status = cloud->GetDeviceJsonSetting(request.token(), request.deviceid(), attributes);
    if (status != 0) {
        Log::write(spdlog::level::err, "QvNetwork", function,
                   "CRestApiInterface::Instance()->GetDeviceXml2JsonSetting faield ret = {}", status);
        return status;
    }
    // The result is ignored: without a capability set the flags stay as they were, and the
    // document can still supply some.
    ParseDeviceCurrentCapabilityNew(attributes, record);
    if (keepsAttributes != 1) {
        api::DeviceSettingResp settings;
        status = cloud->GetDeviceSetting(request, settings);
        if (status == 0)
            readDocument(*settings.mutable_content(), record, function);
    }
    // When the document request fails, its status is returned although the record already holds
    // the flags from the capability words.
    return status;
}

int ParseDeviceCurrentCapabilityNew(const bms::JsonSettingRsp &reply, DEVICE_CAPABILITY_SUPPORT &record)
{
    const char *const function = "qv::ParseDeviceCurrentCapabilityNew";

    const std::optional<CapabilitySet> capabilities = CapabilitySet::in(reply, function);
    if (!capabilities)
        return -1;
    // Each entry refers to a field of the record, so the loop fills the record directly. If word 2
    // is 0x420, RegionalInvasion (0x20) and Parabolic (0x400) become true and the other two
    // entries for word 2 false. A word missing from the set counts as zero.
    const struct
    {
        int word;
        std::int64_t mask;
        const char *name;
        QvBoolean &support;
    } flags[] = {
        {0, 0x20, "MotionDetection", record.MotionDetection.Support},
        {0, 0x40, "SoundDetection", record.SoundDetection.Support},
        {0, 0x10000, "FaceDetection", record.FaceDetection.Support},
        {0, 0x80, "PeopleDetection", record.PeopleDetection.Support},
        {0, 0x8000, "PirDetection", record.PirDetection.Support},
        {0, 0x40000, "RingEvent", record.RingEvent.Support},
        {0, 0x40000, "DoorbellLive", record.DoorbellLive.Support},
        {0, 0x40000, "DoorbellActive", record.DoorbellActive.Support},
        {0, 0x20000, "DemolitionsEvent", record.DemolitionsEvent.Support},
        {2, 0x20, "RegionalInvasion", record.RegionalInvasion.Support},
        {2, 0x400, "Parabolic", record.Parabolic.Support},
        {2, 0x40000000, "EBikeDetection", record.EBikeDetection.Support},
        {2, 0x8000000, "CarDetection", record.CarDetection.Support},
        {3, 0x4000, "MaskDetection", record.MaskDetection.Support},
        {3, 0x8000, "CapDetection", record.CapDetection.Support},
        {3, 0x10000, "ClothesDetection", record.ClothesDetection.Support},
    };
    for (const auto &flag : flags) {
        flag.support = capabilities->has(flag.word, flag.mask);
        logSupport(function, flag.name, flag.support);
    }
    // Must follow the loop, which would otherwise overwrite the three doorbell flags with bit
    // 0x40000 of word 0.
    if (capabilities->has(10, 0x40000))
        markAsDoorbell(record, function);
    return 0;
}

} // namespace qv
