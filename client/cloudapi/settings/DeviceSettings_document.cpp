/*
 * Reads the XML form of the settings into the same record that the attributes fill. Each helper
 * looks up one element, derives Support from whether supportedSetting finds it, and then copies
 * the value. Numbers that are missing or out of range leave the defaults in place, whereas texts
 * with a fixed set of words fall back to a chosen value. Schedules for the camera and for people
 * counting share one reader.
 */
#include "cloudapi/settings/DeviceSettings.h"
#include "cloudapi/settings/SettingsDocument.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <cerrno>
#include <cstdlib>
#include <limits>

namespace qv {

namespace {

// A missing or malformed value leaves `number` unchanged.
template <typename Number>
void readNumber(const XmlValue *value, Number &number)
{
    if (!value)
        return;
    char *end = nullptr;
    // strtoll sets errno on overflow but doesn't clear it, so an old error would otherwise reject
    // a good number.
    errno = 0;
    const long long read = std::strtoll(value->value(), &end, 10);
    // The end pointer shows whether any digits were read. The limits are those of the target:
    // 5000000000 fits a 64-bit time but is refused for a 32-bit field, and -1 is refused for an
    // unsigned one.
    if (end != value->value() && errno == 0 && read >= std::numeric_limits<Number>::min() &&
        read <= std::numeric_limits<Number>::max())
        number = static_cast<Number>(read);
}

// Copies the text by its length, because the parsed document is gone once
// ParseDeviceCurrentSetting returns.
void readSetting(const XmlElement &settings, const char *name, Setting<std::string> &setting)
{
    const XmlElement *const element = supportedSetting(settings, name);
    setting.Support = element != nullptr;
    if (element)
        setting.Value.assign(element->value(), element->value_size());
}

// An element without a usable number still counts as supported; its value then stays what it was.
void readSetting(const XmlElement &settings, const char *name, Setting<std::int32_t> &setting)
{
    const XmlElement *const element = supportedSetting(settings, name);
    setting.Support = element != nullptr;
    readNumber(element, setting.Value);
}

// Any text other than "On" or "Off" means automatic. That includes a missing element, so the value
// is overwritten even when the setting isn't supported.
void readNightVision(const XmlElement &settings, Setting<NIGHT_VISION_STATUS> &setting)
{
    const XmlElement *const element = supportedSetting(settings, "nightVision");
    setting.Support = element != nullptr;
    setting.Value = isText(element, "On")    ? NIGHT_VISION_ON
                    : isText(element, "Off") ? NIGHT_VISION_OFF
                                             : NIGHT_VISION_AUTO;
}

// Expects a "schedules" element with "value" children that carry their data as attributes. Without
// that element, or without children, nothing is appended.
void readSpans(const XmlElement &element, std::vector<TURN_OFF_SCHEDULE_ITEM> &spans)
{
    const XmlElement *const schedules = element.first_node("schedules");
    const XmlElement *value = schedules ? schedules->first_node("value") : nullptr;
    for (; value; value = value->next_sibling("value")) {
        // The reference is valid only until the next emplace_back, which may move the items, so a
        // span is completed before the next one is added.
        TURN_OFF_SCHEDULE_ITEM &span = spans.emplace_back();
        span.Status = isText(value->first_attribute("status"), "On");
        readNumber(value->first_attribute("type"), span.Type);
        readNumber(value->first_attribute("repeatType"), span.RepeatType);
        readNumber(value->first_attribute("repeat"), span.Repeat);
        readNumber(value->first_attribute("start"), span.Start);
        readNumber(value->first_attribute("end"), span.End);
        readNumber(value->first_attribute("activeStart"), span.ActiveStart);
        readNumber(value->first_attribute("activeEnd"), span.ActiveEnd);
    }
}

void readPlan(const XmlElement &settings, Setting<TURNOFF_SCHEDULE_SETTING> &setting)
{
    const XmlElement *const element = supportedSetting(settings, "scheduleTurnOff");
    setting.Support = element != nullptr;
    if (!element)
        return;
    // Only "On" gives 1; a missing status element gives 0.
    setting.Value.Status = isText(element->first_node("status"), "On");
    readSpans(*element, setting.Value.Items);
}

// Each missing level yields null, so the loop simply doesn't run. Unlike the schedule spans, a
// region keeps its numbers in child elements rather than in attributes.
void readPersonRegions(const XmlElement &settings, std::vector<PERSON_REGION> &regions)
{
    const XmlElement *const element = settings.first_node("personRegion");
    const XmlElement *const list = element ? element->first_node("regions") : nullptr;
    const XmlElement *child = list ? list->first_node("region") : nullptr;
    for (; child; child = child->next_sibling("region")) {
        PERSON_REGION &region = regions.emplace_back();
        readNumber(child->first_node("x"), region.x);
        readNumber(child->first_node("y"), region.y);
        readNumber(child->first_node("height"), region.height);
        readNumber(child->first_node("width"), region.width);
    }
}

void readPersonCounting(const XmlElement &settings, DEVICE_CURRENT_SETTING_NEEDED &record)
{
    const XmlElement *const status = supportedSetting(settings, "personStatus");
    record.PersonStatus.Support = status != nullptr;
    // Here 0 means on, unlike the other switches. "OffBySchedule" gives 2, and any other text or a
    // missing element gives 1.
    record.PersonStatus.Value = isText(status, "On") ? 0 : isText(status, "OffBySchedule") ? 2 : 1;
    if (!status)
        return;
    // Regions and schedules are read only when the device has a person status; otherwise their
    // lists stay as they were.
    readPersonRegions(settings, record.PersonRegion.Value);
    const XmlElement *const schedules = settings.first_node("personSchedules");
    record.PersonSchedules.Support = schedules != nullptr;
    if (schedules)
        readSpans(*schedules, record.PersonSchedules.Value);
}

void readCard(const XmlElement &settings, SD_CARD_SETTING &card)
{
    const XmlElement *const element = supportedSetting(settings, "sdCard");
    card.Support = element != nullptr;
    if (!element)
        return;
    // Both numbers are child elements. In a new record a missing one leaves Status at 1 or
    // RecordModel at 2.
    readNumber(element->first_node("status"), card.Status);
    readNumber(element->first_node("recordModel"), card.RecordModel);
}

} // namespace

int ParseDeviceCurrentSetting(std::string &text, DEVICE_CURRENT_SETTING_NEEDED &record)
{
    // Must outlive the settings pointer, which refers to a node inside it.
    XmlDocument document;
    const XmlElement *const settings = settingsIn(text, document, "qv::ParseDeviceCurrentSetting");
    // Leaves before any field is written, so an unreadable document doesn't change the record.
    if (!settings)
        return iot::UnreadableReply;
    readSetting(*settings, "timeZone", record.timeZone);
    readSetting(*settings, "title", record.Title);
    readSetting(*settings, "wifiNetWork", record.WifiNetWork);
    readSwitch(*settings, "status", record.Status);
    readSwitch(*settings, "HDVideo", record.HDVideo);
    readSwitch(*settings, "volumeMute", record.CameraSound);
    readSwitch(*settings, "statusLight", record.StatusLight);
    readSetting(*settings, "cameraImageRotate", record.CameraImageRotate);
    readSetting(*settings, "soundSensitivity", record.SoundSensitivity);
    readSetting(*settings, "motionSensitivity", record.MotionSensitivity);
    readNightVision(*settings, record.NightVision);
    readPlan(*settings, record.TurnOffSchedule);
    readPersonCounting(*settings, record);
    readCard(*settings, record.SdCardSetting);
    return 0;
}

} // namespace qv
