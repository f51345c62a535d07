/*
 * Checks how a device's settings become a DEVICE_CURRENT_SETTING_NEEDED, whether they come as an
 * XML document or as numbered attributes holding JSON. The document tests mostly go through
 * recordOf, which wraps a few elements in a complete profile and expects it to parse. The
 * attribute tests hand replies built by attributeReply straight to the parsers. The last test uses
 * the fixture's service instead, makes one request fail and looks at the status that reaches the
 * caller.
 */
#include "cloudapi/settings/DeviceSettings.h"

#include "SettingsTest.h"

using namespace qv;
using namespace testing;
using testbed::Fault;

namespace {

const std::string start = "<profile><general>", end = "</general></profile>";

DEVICE_CURRENT_SETTING_NEEDED recordOf(const std::string &elements)
{
    DEVICE_CURRENT_SETTING_NEEDED record;
    // The document begins with a UTF-8 byte order mark, so each test that uses this helper also
    // needs the parser to accept one.
    std::string document = "\xEF\xBB\xBF<?xml version=\"1.0\"?>" + start + elements + end;
    // A refused document is reported with its elements, but the record is still returned, so the
    // caller's own checks run too.
    EXPECT_EQ(ParseDeviceCurrentSetting(document, record), 0) << elements;
    return record;
}

class DeviceSettings : public SettingsTest
{
};

} // namespace

TEST(SettingsDocument, HasOnlyWhatTheDeviceSupports)
{
    // Only support="1" counts: "10", "0" and a missing attribute all leave the setting
    // unsupported, and then the value stays 0 even though the text says On. The text is compared
    // with its case, so "on" gives 0 for a supported setting.
    const struct
    {
        const char *element;
        QvBoolean support, value;
    } cases[] = {
        {R"(<HDVideo support="1">On</HDVideo>)", 1, 1},  {R"(<HDVideo support="1">on</HDVideo>)", 1, 0},
        {R"(<HDVideo support="0">On</HDVideo>)", 0, 0},  {R"(<HDVideo>On</HDVideo>)", 0, 0},
        {R"(<HDVideo support="10">On</HDVideo>)", 0, 0}, {"", 0, 0},
    };
    for (const auto &c : cases) {
        const DEVICE_CURRENT_SETTING_NEEDED record = recordOf(c.element);
        EXPECT_EQ(record.HDVideo.Support, c.support) << c.element;
        EXPECT_EQ(record.HDVideo.Value, c.value) << c.element;
        // No case mentions this light, so reading one setting must not mark another as supported.
        EXPECT_EQ(record.StatusLight.Support, 0);
    }
}

TEST(SettingsDocument, KeepsWhatIsNoNumber)
{
    // Values that can't be read fall back to a default without failing the document. 3000000000 is
    // above 2147483647, the largest 32-bit signed number, and gives 0 just as "upside down" does.
    const DEVICE_CURRENT_SETTING_NEEDED record = recordOf(
        R"(<cameraImageRotate support="1">upside down</cameraImageRotate>)"
        R"(<soundSensitivity support="1">3000000000</soundSensitivity>)"
        R"(<motionSensitivity support="1">40</motionSensitivity>)"
        R"(<nightVision support="1">Dim</nightVision>)"
        R"(<scheduleTurnOff support="1"><schedules><note/><value end="7" repeat="-1" type="" status="On"/></schedules></scheduleTurnOff>)"
        R"(<sdCard support="1"><status>3</status></sdCard>)");
    EXPECT_EQ(record.CameraImageRotate.Value, 0);
    EXPECT_EQ(record.SoundSensitivity.Value, 0);
    EXPECT_EQ(record.MotionSensitivity.Value, 40);
    // "Dim" is no known mode and counts as automatic.
    EXPECT_EQ(record.NightVision.Value, NIGHT_VISION_AUTO);
    // The note element beside the span is passed over, so one item remains.
    ASSERT_EQ(record.TurnOffSchedule.Value.Items.size(), 1u);
    // The span has no start attribute, which reads as 0.
    EXPECT_EQ(record.TurnOffSchedule.Value.Items[0].Start, 0);
    EXPECT_EQ(record.TurnOffSchedule.Value.Items[0].End, 7);
    // Repeat is unsigned; "-1" must become 0 and not wrap round to a huge number.
    EXPECT_EQ(record.TurnOffSchedule.Value.Items[0].Repeat, 0u);
    EXPECT_EQ(record.SdCardSetting.Status, 3);
    // The card element has a status but no record model, so 2 is the default here.
    EXPECT_EQ(record.SdCardSetting.RecordModel, 2);
}

TEST(SettingsDocument, ReportsHowPeopleAreCounted)
{
    // Follows the status element in each case. It carries no support attributes, so whether
    // regions and schedules count depends on personStatus alone. An empty region still counts,
    // which makes two.
    const std::string rest =
        "<personRegion><regions><region><x>1</x><height>3</height></region><region/></regions>"
        R"(</personRegion><personSchedules><schedules><value start="8"/></schedules></personSchedules>)";
    // On is 0, Off is 1 and OffBySchedule is 2. Without support the status is 1 whatever the text
    // says, and the regions and spans in the document are dropped.
    const struct
    {
        const char *element;
        int status;
        std::size_t regions, spans;
    } cases[] = {
        {R"(<personStatus support="1">On</personStatus>)", 0, 2, 1},
        {R"(<personStatus support="1">OffBySchedule</personStatus>)", 2, 2, 1},
        {R"(<personStatus support="1">Off</personStatus>)", 1, 2, 1},
        {R"(<personStatus support="0">On</personStatus>)", 1, 0, 0},
        {"", 1, 0, 0},
    };
    for (const auto &c : cases) {
        const DEVICE_CURRENT_SETTING_NEEDED record = recordOf(c.element + rest);
        EXPECT_EQ(record.PersonStatus.Value, c.status) << c.element;
        EXPECT_EQ(record.PersonRegion.Value.size(), c.regions) << c.element;
        EXPECT_EQ(record.PersonSchedules.Value.size(), c.spans) << c.element;
        EXPECT_EQ(record.PersonSchedules.Support, c.spans != 0) << c.element;
    }
    EXPECT_EQ(recordOf(cases[0].element + rest).PersonRegion.Value[0].height, 3u);
}

TEST(SettingsDocument, IsRefusedWhenItIsNone)
{
    // The unclosed elements are nested 100000 deep: the parser has to return an error for them and
    // not run out of stack.
    std::string nested;
    for (int i = 0; i < 100000; ++i)
        nested += "<a>";
    // Holds an entity, a comment and a CDATA section, so that the cuts below fall inside each of
    // these too.
    const std::string whole = start + R"(<title support="1">A &amp; B</title><!-- --><![CDATA[ ]]>)" + end;
    std::vector<std::string> texts = {"", "no XML", "<profile/>", "<general/>", start + nested, nested};
    // Stops one short of the full length, because the whole document is valid and would be
    // accepted.
    for (std::size_t length = 1; length < whole.size(); ++length)
        texts.push_back(whole.substr(0, length));
    for (std::string &text : texts) {
        DEVICE_CURRENT_SETTING_NEEDED record;
        EXPECT_EQ(ParseDeviceCurrentSetting(text, record), iot::UnreadableReply) << text.substr(0, 100);
        // Many of the cut documents contain the complete title element. It must not be taken over,
        // so a refused document leaves no support behind.
        EXPECT_EQ(record.Title.Support, 0);
    }
}

TEST(SettingsAttributes, AreReadAsFarAsTheyAreThere)
{
    const iot::api::DeviceSettingReq request;
    DEVICE_CURRENT_SETTING_NEEDED record;
    // A reply without attributes is an error for both parsers when they are called directly.
    EXPECT_EQ(ParseDeviceCurrentCapability(attributeReply({}), record), -1);
    EXPECT_EQ(ParseDeviceCurrentAttribute(request, attributeReply({}), record), -1);

    // Without a capability set the values are read, but none is marked as supported.
    auto reply = attributeReply({{2025, R"({"value":0})"}, {2011, R"({"value":40})"}, {2013, "no JSON"}, {7, ""}});
    // The value that is no JSON and the empty one don't keep the others from being read.
    EXPECT_EQ(ParseDeviceCurrentJsonSetting(reply, request, record), 0);
    EXPECT_EQ(record.MotionSensitivity.Value, 40);
    EXPECT_EQ(record.MotionSensitivity.Support, 0);
    EXPECT_EQ(record.SdCardSetting.RecordModel, 0);

    // Each camera has a card of its own.
    ParseDeviceCurrentAttribute(request, attributeReply({{2024, R"({"value":3})"}}), record);
    EXPECT_EQ(record.SdCardSetting.Status, 3);
    DEVICE_CURRENT_SETTING_NEEDED next;
    ParseDeviceCurrentAttribute(request, reply, next);
    // This reply has no attribute 2024, so the status is the default 1 and not the 3 read into the
    // other record just before.
    EXPECT_EQ(next.SdCardSetting.Status, 1);

    // Codes 0 and 200 both mean success. With 500 nothing is read, yet the parser still returns 0,
    // so its result alone doesn't show that values were found.
    for (const auto &[code, isRead] : {std::pair{0, 1}, std::pair{200, 1}, std::pair{500, 0}}) {
        // The capability set is a list of words, given as numbers or strings. "8192" is at index
        // 10 and has only bit 13 set, which marks HDVideo as supported. The list ends there, so a
        // setting whose bit is in word 11 counts as unsupported.
        reply = attributeReply({{501, R"({"desc":[0,0,0,0,0,0,0,0,0,0,"8192"]})"}, {2016, R"({"status":1})"}});
        reply.set_code(code);
        DEVICE_CURRENT_SETTING_NEEDED answered;
        EXPECT_EQ(ParseDeviceCurrentJsonSetting(reply, request, answered), 0);
        EXPECT_EQ(answered.HDVideo.Support, isRead) << code;
        EXPECT_EQ(answered.HDVideo.Value, isRead) << code;
        EXPECT_EQ(answered.Status.Support, 0) << "word 11 is missing";
    }
}

TEST_F(DeviceSettings, AreNotReadWhenAServiceFails)
{
    // An error code from the service is passed on as ServiceCode plus that code, here 500. An
    // empty reply counts as not sent, and one that isn't JSON as unreadable.
    const struct
    {
        std::string device, path;
        Fault fault;
        int status;
    } cases[] = {
        {withAttributes, "kolva/device/entity/get", {Fault::Code, 500}, iot::ServiceCode + 500},
        {withAttributes, "kolva/device/entity/get", {Fault::Empty}, iot::NotSent},
        {withDocument, "pavro/service/profile/app/getCurrentSetting", {Fault::Code, 500}, iot::ServiceCode + 500},
        {withDocument, "pavro/service/profile/app/getCurrentSetting", {Fault::NotJson}, iot::UnreadableReply},
    };
    for (const auto &c : cases) {
        if (c.device == withAttributes)
            service.addFault(c.path, {Fault::Slow, 0}); // the request that asks how the device keeps its settings
        // Must be added after the harmless fault above, so that for a device with attributes it
        // meets the second request to this path, the one for the values.
        service.addFault(c.path, c.fault);
        DEVICE_CURRENT_SETTING_NEEDED record;
        EXPECT_EQ(ServiceProfileAppGetCurrentSettingStruct(requestFor(c.device), record), c.status) << c.path;
        EXPECT_EQ(record.HDVideo.Support, 0);
    }
}
