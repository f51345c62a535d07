#include "cloudapi/settings/CapabilitySupport.h"

#include "SettingsTest.h"

using namespace qv;
using namespace testing;
using testbed::Fault;

namespace {

// The names of what the record supports.
std::string supported(const DEVICE_CAPABILITY_SUPPORT &record)
{
    const std::pair<const char *, QvBoolean> flags[] = {
        {"motion ", record.MotionDetection.Support},
        {"sound ", record.SoundDetection.Support},
        {"people ", record.PeopleDetection.Support},
        {"face ", record.FaceDetection.Support},
        {"pir ", record.PirDetection.Support},
        {"ring ", record.RingEvent.Support},
        {"live ", record.DoorbellLive.Support},
        {"active ", record.DoorbellActive.Support},
        {"demolition ", record.DemolitionsEvent.Support},
        {"region ", record.RegionalInvasion.Support},
        {"parabolic ", record.Parabolic.Support},
        {"e-bike ", record.EBikeDetection.Support},
        {"car ", record.CarDetection.Support},
        {"mask ", record.MaskDetection.Support},
        {"cap ", record.CapDetection.Support},
        {"clothes ", record.ClothesDetection.Support},
    };
    std::string names;
    for (const auto &[name, support] : flags)
        names += support ? name : "";
    return names;
}

class CapabilitySupport : public SettingsTest
{
protected:
    DEVICE_CAPABILITY_SUPPORT ask(const std::string &device)
    {
        DEVICE_CAPABILITY_SUPPORT record;
        EXPECT_EQ(GetDeviceCurrentCapabilitySupport(requestFor(device), record), 0);
        return record;
    }

    void change(const std::string &name, const std::string &element)
    {
        iot::api::SaveDeviceSettingReq request;
        request.set_deviceid(withDocument);
        request.set_savetype("0");
        request.set_timestamp(1);
        request.set_token(cloud->GetUserToken());
        request.add_paths()->set_path("profile/general/" + name);
        request.mutable_paths(0)->set_element(element);
        iot::api::SaveDeviceSettingResp response;
        EXPECT_EQ(cloud->SaveDeviceSetting(request, response), 0);
    }
};

} // namespace

TEST(CapabilitySet, ReportsInBitsWhatADeviceDetects)
{
    const struct
    {
        const char *words, *names;
    } cases[] = {
        {"[262240]", "motion sound ring live active "},
        {"[229504]", "people face pir demolition "},
        {R"([0,0,"1207960608",16384])", "region parabolic e-bike car mask "},
        {"[0,0,0,98304]", "cap clothes "},
        {"[0,0,0,0,0,0,0,0,0,0,262144]", "ring live active "},
        {"[0,0,0,0,0,0,0,0,0,262144]", ""},
        {"[", ""},
        {R"(["18446744073709551615"])", ""}, // more than a word holds
        {R"([262240,"all"])", ""},
    };
    for (const auto &c : cases) {
        DEVICE_CAPABILITY_SUPPORT record;
        const auto reply = attributeReply({{2000, "{}"}, {501, "{\"desc\":" + std::string(c.words) + "}"}});
        EXPECT_EQ(ParseDeviceCurrentCapabilityNew(reply, record), 0);
        EXPECT_EQ(supported(record), c.names) << c.words;
    }
    DEVICE_CAPABILITY_SUPPORT record;
    EXPECT_EQ(ParseDeviceCurrentCapabilityNew(attributeReply({{2000, "{}"}}), record), -1);
    EXPECT_EQ(ParseDeviceCurrentCapabilityNew(attributeReply({}), record), -1);
}

TEST_F(CapabilitySupport, IsAlsoReadFromTheDocumentWhereThereIsOne)
{
    const std::string all = "motion sound people face region parabolic e-bike car mask cap clothes ";
    const DEVICE_CAPABILITY_SUPPORT first = ask(withAttributes);
    EXPECT_EQ(supported(first), all);
    EXPECT_EQ(first.SoundDetection.Value, 0);

    change("soundDetection", "<soundDetection>Off</soundDetection>");
    change("model", "<model>Doorbells</model>");
    const DEVICE_CAPABILITY_SUPPORT second = ask(withDocument);
    EXPECT_EQ(supported(second), all);
    EXPECT_EQ(second.SoundDetection.Value, 0);
    EXPECT_EQ(second.MotionDetection.Value, 1);

    change("model", "<model>Doorbell</model>");
    EXPECT_THAT(supported(ask(withDocument)), HasSubstr("ring live active "));
}

TEST_F(CapabilitySupport, ReportsWhenItCouldNotBeAsked)
{
    const std::string attributes = "kolva/device/entity/get", document = "pavro/service/profile/app/getCurrentSetting";
    DEVICE_CAPABILITY_SUPPORT record;
    service.addFault(attributes, {Fault::CutOff});
    EXPECT_EQ(GetDeviceCurrentCapabilitySupport(requestFor(withAttributes), record), iot::NotSent);
    service.addFault(attributes, {Fault::Slow, 0});
    service.addFault(attributes, {Fault::Code, 500});
    EXPECT_EQ(GetDeviceCurrentCapabilitySupport(requestFor(withDocument), record), iot::ServiceCode + 500);
    EXPECT_EQ(supported(record), "");
    service.addFault(document, {Fault::Code, 500});
    EXPECT_EQ(GetDeviceCurrentCapabilitySupport(requestFor(withDocument), record), iot::ServiceCode + 500);
    EXPECT_THAT(supported(record), HasSubstr("motion"));
}
