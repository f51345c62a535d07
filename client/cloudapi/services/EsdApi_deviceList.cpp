#include "cloudapi/services/AttributeText.h"
#include "cloudapi/services/EsdApi.h"
#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/text/Encoding.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/SignedRequests.h"

#include <algorithm>
#include <vector>

namespace iot {

namespace {

using api::SettingValues;
using api::SupportValues;

// An attribute that holds one number, {"value":3} or {"status":1}, and the setting it maps to.
const struct
{
    int id;
    const char *member;
    void (SettingValues::*set)(std::int32_t);
} numberSettings[] = {
    {CANARY_REMOTE_WAKE_UP_SWITCH_MASK, "status", &SettingValues::set_remotewakeupswitch},
    {CANARY_ALARM_VOLUME, "value", &SettingValues::set_alarmareavolume},
    {CANARY_VIDEO_QUALITY, "value", &SettingValues::set_videoquality},
    {CANARY_REGION_DETECT, "value", &SettingValues::set_regionintrusionareaswitch},
    {CANARY_DETECT_STATUS, "status", &SettingValues::set_detectstatus},
    {CANARY_EBIKE_DETECT_ALARM, "value", &SettingValues::set_ebikedetectalarm},
    {CANARY_DETECREGION_PRECISION, "value", &SettingValues::set_detectprecision},
    {CANARY_DETECREGION_CONFIDENCE, "value", &SettingValues::set_detectconfidence},
    {CANARY_EBIKE_DETECT_PRECISION, "value", &SettingValues::set_ebikedetectprecision},
    {CANARY_LADDER_CONTROL_EVENT, "value", &SettingValues::set_laddercontroleventtrigger},
    {CANARY_VOIDE_MASK_DETECT, "status", &SettingValues::set_maskdetect},
    {CANARY_VOIDE_CAP_DETECT, "status", &SettingValues::set_capdetect},
    {CANARY_VOIDE_CLOTHES_DETECT, "status", &SettingValues::set_clothesdetect},
    {CANARY_VOIDE_KITCHEN_THREE_WHITE_DETECT_PRECISION, "value", &SettingValues::set_kitchenthreewhiteprecision},
    {CANARY_VOIDE_CLOTHES_COLOR, "value", &SettingValues::set_clothescolor},
};

// A device reports its capabilities as bits in a few words.
const struct
{
    void (SupportValues::*set)(bool);
    std::size_t word;
    std::uint32_t mask;
} capabilityBits[] = {
    {&SupportValues::set_support4k, 1, 0x40000},
    {&SupportValues::set_bsdplaybackbyrelay, 1, 0x1000000},
    {&SupportValues::set_supportcustomosd, 2, 0x100},
    {&SupportValues::set_supportdetectregion, 2, 0x400},
    {&SupportValues::set_supportfocus, 1, 0x2000000},
    {&SupportValues::set_supportzoom, 1, 0x4000000},
    {&SupportValues::set_supportdetectprecision, 2, 0x10000000},
    {&SupportValues::set_supportdetectconfidence, 2, 0x20000000},
    {&SupportValues::set_supportebikedetectprecision, 2, 0x40000000},
    {&SupportValues::set_supportebikedetectalarm, 2, 0x4000000},
    {&SupportValues::set_supportbikedetectalarm, 3, 0x1},
    {&SupportValues::set_supportdefensealarm, 0, 0x1},
    {&SupportValues::set_supportalarmareavolume, 1, 0x8000},
    {&SupportValues::set_supportregionintrusion, 2, 0x20},
    {&SupportValues::set_supportmaskdetect, 3, 0x4000},
    {&SupportValues::set_supportcapdetect, 3, 0x8000},
    {&SupportValues::set_supportclothesdetect, 3, 0x10000},
    {&SupportValues::set_supportkitchenthreewhiteprecision, 3, 0x20000},
    {&SupportValues::set_supportclothescolor, 3, 0x40000},
    {&SupportValues::set_supportkitchenthreewhitedetectregion, 3, 0x80000},
    {&SupportValues::set_supportxml2json, 3, 0x2000},
    {&SupportValues::set_supportptz, 3, 0x80},
    {&SupportValues::set_supportremotewakeupswitch, 2, 0x400000},
    {&SupportValues::set_supportremotewakeup, 0, 0x400000},
};

// A set bit in a device's capability words means that it has the feature.
bool hasBit(const std::vector<std::int64_t> &words, std::size_t word, std::uint32_t mask)
{
    return word < words.size() && (static_cast<std::uint32_t>(words[word]) & mask) != 0;
}

void readCustomOsd(const std::string &json, bms::CustomOsdData &osd)
{
    api::CapabilitySetEncode text;
    readAttribute(json, text);
    const bool isCompressed = text.encode() == 1;
    readAttribute(isCompressed ? qv::Base64DecodeZlib(text.value(), text.size()) : text.value(), osd);
}

// Settings that the record has too. On devices that keep their settings as attributes, readable attributes take
// precedence.
void mergeSetting(const api::AttributeInfo &info, api::DeviceListItem &device)
{
    if (info.id() == AttributeId_timeZone) {
        const std::string timeZone = textIn(info.value(), "timezone");
        if (!timeZone.empty())
            device.set_timezone(timeZone);
    } else if (info.id() == AttributeId_title) {
        const std::string title = textIn(info.value(), "title");
        if (!title.empty())
            device.set_devicename(title);
    } else if (info.id() == AttributeId_HDVideo) {
        if (const auto status = numberIn(info.value(), "status"))
            device.mutable_settingvalues()->set_hdvideo(*status == 1 ? "On" : "Off");
    } else if (info.id() == AttributeId_status) {
        const auto mode = numberIn(info.value(), "value");
        for (const auto &[word, number] : SettingModeMap) {
            if (number == mode)
                device.set_devicestatus(word);
        }
    }
}

// The services write the object with square brackets.
void readComment(api::DeviceListItem &device)
{
    std::string json = device.comment();
    std::replace(json.begin(), json.end(), '[', '{');
    std::replace(json.begin(), json.end(), ']', '}');
    api::DeviceInfoComment comment;
    if (readAttribute(json, comment))
        device.mutable_devcomment()->Swap(&comment);
}

// Default values for features that a device has but reports no setting for.
void fillDefaults(api::DeviceListItem &device)
{
    constexpr int ptzFeature = 16, precision = 50, clothesColor = 2;

    const SupportValues &support = device.supportvalues();
    SettingValues &settings = *device.mutable_settingvalues();
    if (support.supportptz() && support.supportxml2json())
        device.mutable_devcomment()->set_feature(ptzFeature);
    if (support.supportkitchenthreewhiteprecision() && settings.kitchenthreewhiteprecision() == -1)
        settings.set_kitchenthreewhiteprecision(precision);
    if (support.supportclothescolor() && settings.clothescolor() == 0)
        settings.set_clothescolor(clothesColor);
}

} // namespace

int EsdApi::DeviceListByUserId(api::DeviceListByUserIdReq &request, api::DeviceListByUserIdResp &response) const
{
    const Credentials own = credentials();
    api::DeviceListByUserIdReq complete = request; // callers may send theirs again
    for (const std::string &path : SettingPathList)
        complete.add_settingpaths(path);
    for (const std::string &path : SupportPathList)
        complete.add_supportpaths(path);
    for (const std::int32_t code : SettingCodeList)
        complete.add_settingcodes(code);
    if (!complete.has_oemcode())
        complete.set_oemcode(own.accessKey);
    complete.add_withoutreturnparams("onlineStatus");
    const int status =
        reportFailure(ProtoBufPostDes(own.host, "pavro/service/device/deviceListApp", complete, response, OnlyReads),
                      "iot::EsdApi::DeviceListByUserId", "DeviceListByUserId fail,ret:{}");
    MergeAttributes(response);
    return status;
}

void EsdApi::MergeAttributes(api::DeviceListByUserIdResp &response)
{
    rapidjson::Document elements;
    if (!readDocument(response.settingextends(), elements))
        NetworkLog::error("iot::EsdApi::DeviceListByUserId", "DeviceListByUserId parse settingextends {}",
                          response.settingextends());
    for (int i = 0; i < response.devicelist_size(); ++i) {
        api::DeviceListItem &device = *response.mutable_devicelist(i);
        SettingValues &settings = *device.mutable_settingvalues();
        settings.set_videoquality(settings.hdvideo() == "Off" ? 0 : 1);
        if (elements.IsArray() && static_cast<unsigned>(i) < elements.Size())
            ParseCarnary(elements[i], device);
        readComment(device);
        fillDefaults(device);
    }
}

void EsdApi::ParseCarnary(const rapidjson::Value &element, api::DeviceListItem &device)
{
    const rapidjson::Value &list = memberOf(element, "attributeList"), &attributes = list.IsNull() ? element : list;
    if (!attributes.IsObject())
        return;
    bool keepsAttributes = false;
    if (const rapidjson::Value &value = memberOf(memberOf(attributes, "501"), "value"); value.IsString()) {
        const auto words = capabilityWords(value.GetString());
        if (!words) {
            NetworkLog::error("iot::EsdApi::ParseCarnary", "pase desc failed");
            return;
        }
        keepsAttributes = hasBit(*words, 3, 0x2000);
        NetworkLog::info("iot::EsdApi::ParseCarnary", "bsupport xml2json = {} ", keepsAttributes);
    }
    for (const auto &attribute : attributes.GetObject()) {
        const rapidjson::Value &id = memberOf(attribute.value, "id"), &value = memberOf(attribute.value, "value");
        api::AttributeInfo info;
        if (id.IsInt())
            info.set_id(id.GetInt());
        if (value.IsString())
            info.set_value(value.GetString(), value.GetStringLength());
        ParseAttrbuteInfo(info, keepsAttributes, device);
    }
}

void EsdApi::ParseAttrbuteInfo(const api::AttributeInfo &info, bool keepsAttributes, api::DeviceListItem &device)
{
    const std::string &value = info.value();
    SettingValues &settings = *device.mutable_settingvalues();
    Log::write(spdlog::level::debug, NetworkLog::module, "iot::EsdApi::ParseAttrbuteInfo", "{} = {}", info.id(), value);
    for (const auto &setting : numberSettings) {
        if (setting.id == info.id())
            (settings.*setting.set)(numberIn(value, setting.member).value_or(0));
    }
    switch (info.id()) {
    case AttributeId_capabilitySet:
        ParseCanaryset(value, *device.mutable_supportvalues());
        break;
    case CANARY_LIVE_RELAY_POLICY:
        settings.set_liveplayp2prelaypolicy(value);
        break;
    case CANARY_PLAYBACK_RELAY_POLICY:
        settings.set_sdplaybackbyrelaypolicy(value);
        break;
    case CANARY_DEFENSE_ALARM:
        readAttribute(value, *settings.mutable_defensealarm());
        break;
    case CANARY_REGION_INTRUSION_REGION_SETTING:
        readAttribute(value, *settings.mutable_regionintrusionarea());
        break;
    case CANARY_DETECT_DATA:
        readAttribute(value, *settings.mutable_detectdata());
        break;
    case CANARY_DETECREGION_KITCHEN_THREE_WHITE:
        readAttribute(value, *settings.mutable_kitchenthreewhitedetectregion());
        break;
    case CANARY_CUSTOM_OSD:
        readCustomOsd(value, *settings.mutable_customosd());
        break;
    default:
        if (keepsAttributes)
            mergeSetting(info, device);
    }
}

void EsdApi::ParseCanaryset(const std::string &capabilities, api::SupportValues &support)
{
    const auto words = capabilityWords(capabilities).value_or(std::vector<std::int64_t>());
    for (const auto &capability : capabilityBits)
        (support.*capability.set)(hasBit(words, capability.word, capability.mask));
}

} // namespace iot
