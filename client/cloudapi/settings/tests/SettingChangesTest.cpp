/*
 * Changes settings through the ModifyCurrentSetting functions and checks what the service then
 * holds, for a device that keeps attributes and for one that keeps a document. The fixture reads
 * settings back as a record or as the raw document, and counts the save requests that arrived for
 * each kind. The tests cover equal results from both kinds, the exact XML written, errors passed
 * on from the service, and changes that must never be sent.
 */
#include "cloudapi/settings/SettingChanges.h"

#include "SettingsTest.h"
#include "cloudapi/transport/tests/WrittenLog.h"

using namespace qv;
using namespace testing;
using testbed::Fault;

namespace {

class SettingChanges : public SettingsTest
{
protected:
    DEVICE_CURRENT_SETTING_NEEDED read(const std::string &device)
    {
        DEVICE_CURRENT_SETTING_NEEDED record;
        EXPECT_EQ(ServiceProfileAppGetCurrentSettingStruct(requestFor(device), record), 0);
        return record;
    }

    // Gives the raw XML, for checks of what the record doesn't show, such as escaping and the
    // order of elements.
    std::string documentOf(const std::string &device)
    {
        iot::api::DeviceSettingResp response;
        EXPECT_EQ(cloud->GetDeviceSetting(requestFor(device), response), 0);
        return response.content();
    }

    // Counts requests that reached the service, so a change that was refused beforehand doesn't
    // appear here.
    std::size_t changesOfAttributes() const { return service.requests("kolva/device/entity/save").size(); }
    std::size_t changesOfDocuments() const
    {
        return service.requests("pavro/service/profile/saveSettingByPaths").size();
    }

    // Initialised after the base class constructor has run, and that is where the sign-in happens,
    // so there is a user to take the token from.
    const std::string token = cloud->GetUserToken();
    const std::string no = "1";
};

// One span with all its fields set and one with little more than defaults, so that a mix-up of the
// two or a lost default shows. The first ends at 9000000000, which doesn't fit 32 bits, and
// repeats with 127, the lowest seven bits.
TURNOFF_SCHEDULE_SETTING plan()
{
    TURN_OFF_SCHEDULE_ITEM night, noon;
    night.Status = 1;
    night.RepeatType = 1;
    night.Repeat = 127;
    night.Start = 1700000000;
    night.End = 9000000000;
    noon.Repeat = 62;
    return {1, {night, noon}};
}

} // namespace

TEST_F(SettingChanges, ReadTheSameFromAttributesAndFromADocument)
{
    // Lives through both rounds, since the checks at the end look at the log of all changes.
    const WrittenLog log;
    for (const std::string &id : {withAttributes, withDocument}) {
        SCOPED_TRACE(id);
        // The name cached here is what both kinds of device are expected to report as their title.
        CacheDeviceName(id.c_str(), "正门");
        const DEVICE_CURRENT_SETTING_NEEDED before = read(id);
        EXPECT_EQ(before.Title.Value, "正门");
        EXPECT_EQ(before.WifiNetWork.Value, "Wren & Willow");
        EXPECT_EQ(before.Status.Value, 1);
        EXPECT_EQ(before.NightVision.Value, NIGHT_VISION_AUTO);
        EXPECT_EQ(before.TurnOffSchedule.Value.Items.size(), 0u);
        EXPECT_EQ(before.SdCardSetting.RecordModel, 2);

        // Contains angle brackets, an ampersand, quotation marks and letters outside ASCII. It
        // would break the XML or the JSON if it were put in without escaping.
        const std::string timeZone = R"(<Zürich> & "Genève")";
        // Twelve changes, each of which must lead to exactly one save request; the totals after
        // the loop rely on this number.
        EXPECT_EQ(ModifyCurrentSettingCameraStatus(id, no, token, false), 0);
        EXPECT_EQ(ModifyCurrentSettingHDVideo(id, no, token, true), 0);
        EXPECT_EQ(ModifyCurrentSettingCameraSound(id, no, token, false), 0);
        EXPECT_EQ(ModifyCurrentSettingStatusLight(id, no, token, false), 0);
        EXPECT_EQ(ModifyCurrentSettingNightVision(id, no, token, NIGHT_VISION_OFF), 0);
        EXPECT_EQ(ModifyCurrentSettingImageRotate(id, no, token, 180), 0);
        EXPECT_EQ(ModifyCurrentSettingSoundSensitivity(id, no, token, 20), 0);
        EXPECT_EQ(ModifyCurrentSettingMotionSensitivity(id, no, token, 30), 0);
        EXPECT_EQ(ModifyCurrentSettingSDRecordMode(id, no, token, 1), 0);
        EXPECT_EQ(ModifyCurrentSettingTimeZone(id, no, token, timeZone), 0);
        EXPECT_EQ(ModifyCurrentSettingTitle(id, no, token, "Gate"), 0);
        EXPECT_EQ(ModifyCurrentSettingClosePlan(id, no, token, plan()), 0);

        const DEVICE_CURRENT_SETTING_NEEDED after = read(id);
        // A change must not cost any setting its support, including those that weren't changed,
        // such as the network.
        for (const QvBoolean support :
             {after.timeZone.Support, after.Title.Support, after.WifiNetWork.Support, after.Status.Support,
              after.HDVideo.Support, after.CameraSound.Support, after.StatusLight.Support,
              after.CameraImageRotate.Support, after.NightVision.Support, after.SoundSensitivity.Support,
              after.MotionSensitivity.Support, after.TurnOffSchedule.Support, after.SdCardSetting.Support})
            EXPECT_EQ(support, 1);
        EXPECT_EQ(after.Status.Value, 0);
        EXPECT_EQ(after.HDVideo.Value, 1);
        EXPECT_EQ(after.CameraSound.Value, 0);
        EXPECT_EQ(after.StatusLight.Value, 0);
        EXPECT_EQ(after.NightVision.Value, NIGHT_VISION_OFF);
        EXPECT_EQ(after.CameraImageRotate.Value, 180);
        EXPECT_EQ(after.SoundSensitivity.Value, 20);
        EXPECT_EQ(after.MotionSensitivity.Value, 30);
        EXPECT_EQ(after.SdCardSetting.RecordModel, 1);
        EXPECT_EQ(after.timeZone.Value, timeZone);

        EXPECT_EQ(after.TurnOffSchedule.Value.Status, 1);
        const std::vector<TURN_OFF_SCHEDULE_ITEM> &spans = after.TurnOffSchedule.Value.Items;
        ASSERT_EQ(spans.size(), 2u);
        EXPECT_EQ(spans[0].Status, 1);
        // Attributes give back the repeat type that was set, while the document gives 2 for the
        // same plan.
        EXPECT_EQ(spans[0].RepeatType, id == withAttributes ? 1 : 2);
        EXPECT_EQ(spans[0].Repeat, 127u);
        EXPECT_EQ(spans[0].Start, 1700000000);
        // Shows that the time stays 64 bits wide on the whole way there and back.
        EXPECT_EQ(spans[0].End, 9000000000);
        EXPECT_EQ(spans[1].Status, 0);
    }
    // One round per kind of device: a change sent to the wrong store would shift both counts.
    EXPECT_EQ(changesOfAttributes(), 12u);
    EXPECT_EQ(changesOfDocuments(), 12u);
    EXPECT_THAT(log.text(), HasSubstr(" QvNetwork qv::ModifyCurrentSettingHDVideo Leave ModifyCurrentSettingHDVideo"));
    // The token is passed to each change and grants access to the account, so it must not end up
    // in the log.
    EXPECT_THAT(log.text(), Not(HasSubstr(token)));
}

TEST_F(SettingChanges, TakeTheirPlaceInTheDocument)
{
    const std::string &id = withDocument;
    // The common beginning of a span; the cases add the repeat attributes and close the element.
    const std::string span = R"(<value start="5" end="9" activeStart="0" activeEnd="0" )";
    // The changes are made while this table is being built, in the order of its rows. The loop
    // then looks at the document after all eight, so each row also shows that later changes left
    // its element alone. The card keeps its status of 3 when only its record model is set, and a
    // region is written with its height before its width, so {10, 20, 300, 400} gives height 300.
    const struct
    {
        int status;
        const char *name;
        std::string content;
    } cases[] = {
        {ModifyCurrentSettingCameraStatus(id, no, token, false), "status", "OffByManual"},
        {ModifyCurrentSettingHDVideo(id, no, token, false), "HDVideo", "Off"},
        {ModifyCurrentSettingTitle(id, no, token, "A & <B>"), "title", "A &amp; &lt;B&gt;"},
        {ModifyCurrentSettingSDRecordMode(id, no, token, 3), "sdCard",
         "<status>3</status><recordModel>3</recordModel>"},
        {ModifyCurrentSettingClosePlan(id, no, token, 5, 9, 62), "scheduleTurnOff",
         "<schedules>" + span + R"(repeatType="2" name="" type="0" repeat="62" status="On"/></schedules>)"},
        {ModifyCurrentSettingPersonStatus(id, no, token, 2), "personStatus", "OffBySchedule"},
        {ModifyCurrentSettingPersonRegion(id, no, token, {10, 20, 300, 400}), "personRegion",
         "<regions><region><x>10</x><y>20</y><height>300</height><width>400</width></region></regions>"},
        {ModifyCurrentSettingPersonSchedules(id, no, token, 5, 9), "personSchedules",
         "<schedules>" + span + R"(repeatType="1" name="" type="0" repeat="127" status="On"/></schedules>)"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(c.status, 0) << c.name;
        // Matches from the support attribute to the closing tag, so content beyond the expected
        // text would be noticed.
        EXPECT_THAT(documentOf(id), HasSubstr(" support=\"1\">" + c.content + "</" + c.name + ">"));
    }

    // An empty plan is valid: it clears the spans but still writes a status and a type.
    EXPECT_EQ(ModifyCurrentSettingClosePlan(id, no, token, TURNOFF_SCHEDULE_SETTING()), 0);
    EXPECT_THAT(documentOf(id), HasSubstr("<schedules></schedules><status>On</status><type>0</type>"));

    // People are counted by the document even when the device has attributes.
    EXPECT_EQ(ModifyCurrentSettingPersonStatus(withAttributes, no, token, 0), 0);
    // The change went to the document although this device has attributes.
    EXPECT_EQ(changesOfAttributes(), 0u);
}

TEST_F(SettingChanges, ReportWhatTheServiceAnswers)
{
    // Both stores pass on failures: an error code comes back with ServiceCode added, a connection
    // that is cut off as not sent.
    service.addFault("kolva/device/entity/save", {Fault::Code, 500});
    EXPECT_EQ(ModifyCurrentSettingHDVideo(withAttributes, no, token, true), iot::ServiceCode + 500);
    service.addFault("pavro/service/profile/saveSettingByPaths", {Fault::CutOff});
    EXPECT_EQ(ModifyCurrentSettingHDVideo(withDocument, no, token, true), iot::NotSent);
    EXPECT_EQ(ModifyCurrentSettingNumber("HDVideo", withDocument, no, token, 1), iot::NotSent);
}

TEST_F(SettingChanges, FailWhenItIsUnknownWhereTheDeviceKeepsThem)
{
    // The change and the read each begin by asking where the device keeps its settings, so the
    // fault has to cover two requests.
    service.addFault("kolva/device/entity/get", {Fault::CutOff, 0, 2});
    EXPECT_EQ(ModifyCurrentSettingHDVideo(withAttributes, no, token, true), iot::NotSent);
    DEVICE_CURRENT_SETTING_NEEDED record;
    EXPECT_EQ(ServiceProfileAppGetCurrentSettingStruct(requestFor(withAttributes), record), iot::NotSent);
    // Without that answer nothing may be written to either store on a guess.
    EXPECT_EQ(changesOfAttributes() + changesOfDocuments(), 0u);
}

TEST_F(SettingChanges, LeaveATextWhenTheNewOneCannotBeRead)
{
    for (const std::string &id : {withAttributes, withDocument}) {
        // The byte FC is "ü" in Latin-1 but never occurs in UTF-8, so the text can't be converted
        // and must be refused.
        EXPECT_EQ(ModifyCurrentSettingTitle(id, no, token, "Z\xFCrich"), iot::NotSent);
        EXPECT_EQ(ModifyCurrentSettingTimeZone(id, no, token, "Z\xFCrich"), iot::NotSent);
    }
    // Both stores keep their old texts because no request was made at all, not because the service
    // turned one down.
    EXPECT_EQ(changesOfAttributes() + changesOfDocuments(), 0u);
}
