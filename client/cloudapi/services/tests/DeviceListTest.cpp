#include "cloudapi/services/EsdApi.h"
#include "cloudapi/text/Encoding.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/tests/WrittenLog.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

using namespace testing;
using Json = nlohmann::json;

namespace {

const char capabilities[] = R"({"desc":[1,262144,536870912,8320]})";

// A device with this record and these attributes, as the client shows it.
iot::api::DeviceListItem merged(const Json &record, const std::map<int, std::string> &attributes)
{
    Json list = Json::object();
    for (const auto &[id, value] : attributes)
        list[std::to_string(id)] = {{"id", id}, {"value", value}};
    const Json reply = {{"devicelist", {record}}, {"settingExtends", Json{{{"attributeList", list}}}.dump()}};
    iot::api::DeviceListByUserIdResp response;
    EXPECT_EQ(JsonToProto(reply.dump(), response), 0);
    iot::EsdApi::MergeAttributes(response);
    return response.devicelist(0);
}

Json settings(const std::map<int, std::string> &attributes)
{
    return Json::parse(ProtoToJson(merged({{"devicename", "Old"}}, attributes).settingvalues(), true));
}

} // namespace

TEST(DeviceList, ReportsWhatADeviceCanDo)
{
    const iot::api::SupportValues support = merged({{"devicename", "Old"}}, {{501, capabilities}}).supportvalues();
    EXPECT_TRUE(support.supportdefensealarm());
    EXPECT_TRUE(support.support4k());
    EXPECT_TRUE(support.supportdetectconfidence());
    EXPECT_TRUE(support.supportptz());
    EXPECT_TRUE(support.supportxml2json());
    EXPECT_FALSE(support.supportdetectprecision());
    EXPECT_TRUE(support.has_supportdetectprecision());

    for (const char *word : {R"("18446744073709551615")", "18446744073709551615", R"("all")"}) { // not a 64-bit word
        const std::string broken = "{\"desc\":[1,1,1," + std::string(word) + "]}";
        const iot::api::DeviceListItem device =
            merged({{"devicename", "Old"}}, {{501, broken}, {2066, R"({"title":"Gate"})"}});
        EXPECT_EQ(device.devicename(), "Old") << word;
        EXPECT_FALSE(device.supportvalues().supportptz() || device.supportvalues().supportdefensealarm()) << word;
    }
}

TEST(DeviceList, TakesNameAndStateFromTheAttributesOfDevicesThatKeepThemThere)
{
    const Json record = {
        {"devicename", "Old"}, {"deviceStatus", "On"}, {"timeZone", "UTC"}, {"settingValues", {{"HDVideo", "Off"}}}};
    std::map<int, std::string> attributes = {{501, capabilities},
                                             {2000, R"({"timezone":"Asia/Shanghai"})"},
                                             {2016, R"({"status":1})"},
                                             {2045, R"({"value":3})"},
                                             {2066, R"({"title":"Gate"})"}};
    iot::api::DeviceListItem device = merged(record, attributes);
    EXPECT_EQ(device.devicename(), "Gate");
    EXPECT_EQ(device.devicestatus(), "OffBySchedule");
    EXPECT_EQ(device.timezone(), "Asia/Shanghai");
    EXPECT_EQ(device.settingvalues().hdvideo(), "On");
    EXPECT_EQ(device.settingvalues().videoquality(), 0) << "is that of the record";

    attributes[2045] = R"({"value":0})";
    EXPECT_EQ(merged(record, attributes).devicestatus(), "Off");
    attributes[2045] = R"({"value":9})";
    EXPECT_EQ(merged(record, attributes).devicestatus(), "On");

    for (const char *unreadable : {"abc", "{}", "[]"}) {
        device = merged(
            record,
            {{501, capabilities}, {2000, unreadable}, {2016, unreadable}, {2045, unreadable}, {2066, unreadable}});
        EXPECT_EQ(device.devicename() + device.devicestatus() + device.timezone() + device.settingvalues().hdvideo(),
                  "OldOnUTCOff")
            << unreadable;
    }

    for (const char *other : {R"({"desc":[1,262144,536870912,0]})", R"({"desc":[1]})", R"({"desc":7})", "{}"}) {
        attributes[501] = other;
        EXPECT_EQ(merged(record, attributes).devicename(), "Old") << other;
    }
}

TEST(DeviceList, TakesSettingsFromAttributes)
{
    const Json zones = {{"detectList", {{{"region", {{{"p", {1, 2}}}, {{"p", {3, 4}}}}}}}}};
    const Json osd = {{"osd", {{{"name", "R2F0ZQ=="}, {"fontsize", 20}}}}}; // bytes are sent as Base64
    const std::string osdText = osd.dump(), compressed = qv::Base64EncodeZlib(osdText);
    const auto encoded = [&](int size) { return Json{{"value", compressed}, {"encode", 1}, {"size", size}}.dump(); };
    const struct
    {
        int id;
        std::string value;
        std::string member;
        Json result;
    } cases[] = {
        {1042, R"({"value":2})", "videoQuality", 2},
        {1042, R"({"value":"2"})", "videoQuality", 2},
        {1037, R"({"value":4294967297})", "alarmAreaVolume", 1},
        {1037, "loud", "alarmAreaVolume", 0},
        {1037, R"({"value":"99999999999999999999"})", "alarmAreaVolume", 0},
        {1067, R"({"status":1})", "detectStatus", 1},
        {992, "relay first", "livePlayP2PRelayPolicy", "relay first"},
        {1068, zones.dump(), "detectData", zones},
        {1068, R"({"detectList":[{"region":[{"p":["1","2"]},{"p":[3,4]}]}]})", "detectData", zones},
        {1068, R"({"detectList":[{"region":[{"p":["left"]}]}]})", "detectData", Json::object()},
        {1060, R"({"regionList":[{"x":"1"}]})", "regionIntrusionArea", Json::object()}, // lacks the rest of the point
        {1063, Json{{"value", osdText}}.dump(), "customOsd", osd},
        {1063, encoded(static_cast<int>(osdText.size())), "customOsd", osd},
        {1063, encoded(-1), "customOsd", Json::object()},
        {1063, encoded(2000000000), "customOsd", Json::object()},
    };
    for (const auto &c : cases)
        EXPECT_EQ(settings({{c.id, c.value}})[c.member], c.result) << c.id << " " << c.value;
}

TEST(DeviceList, FillsInWhatADeviceCanDoButDoesNotTell)
{
    const Json record = {{"comment", R"(["FEATURE":3,"HWDID":"W1"])"}};
    const std::string all = R"({"desc":[0,0,0,4294967295]})";
    EXPECT_EQ(merged(record, {}).devcomment().feature(), 3);
    EXPECT_EQ(merged(record, {}).devcomment().hwdid(), "W1");
    EXPECT_EQ(merged(record, {{501, all}}).devcomment().feature(), 16);
    EXPECT_EQ(merged({{"comment", "a note"}}, {}).has_devcomment(), false);

    EXPECT_EQ(settings({{501, all}})["kitchenThreeWhitePrecision"], 50);
    EXPECT_EQ(settings({{501, all}})["clothesColor"], 2);
    const Json told = settings({{501, all}, {1105, R"({"value":30})"}, {1106, R"({"value":1})"}});
    EXPECT_EQ(told["kitchenThreeWhitePrecision"], 30);
    EXPECT_EQ(told["clothesColor"], 1);
}

TEST(DeviceList, SurvivesAttributesThatAreNone)
{
    const Json unreadable = {{"attributeList", {{"501", {{"value", "abc"}}}, {"992", {{"id", 992}, {"value", "x"}}}}}};
    const std::string cases[] = {"",
                                 "abc",
                                 "7",
                                 "{}",
                                 "[]",
                                 "[7]",
                                 R"([{"attributeList":[1]}])",
                                 R"([{"501":7,"992":[],"2066":{"id":"2066","value":{}}}])",
                                 Json{unreadable}.dump(),
                                 std::string(1000000, '[')};
    const WrittenLog log;
    for (const std::string &text : cases) {
        iot::api::DeviceListByUserIdResp response;
        response.add_devicelist()->set_devicename("Old");
        response.set_settingextends(text);
        iot::EsdApi::MergeAttributes(response);
        EXPECT_EQ(response.devicelist(0).devicename(), "Old");
        EXPECT_EQ(ProtoToJson(response.devicelist(0).settingvalues(), true), R"({"videoQuality":1})")
            << text.substr(0, 100);
    }
    EXPECT_THAT(log.text(), HasSubstr("iot::EsdApi::ParseCarnary pase desc failed"));
    EXPECT_THAT(log.text(), HasSubstr("DeviceListByUserId parse settingextends abc"));
}
