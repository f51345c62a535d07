#include "cloudapi/services/GatewayApi.h"

#include "ClientTest.h"
#include "cloudapi/text/Encoding.h"
#include "cloudapi/transport/MessageJson.h"

using namespace iot;
using namespace testing;

namespace {

const char camera[] = "WW24011101";

class Gateway : public ClientTest
{
protected:
    int change(int attribute, const std::string &value)
    {
        bms::SaveJsonSettingReq request;
        request.mutable_data()->set_deviceid(camera);
        bms::AttributeListItem &item = *request.mutable_data()->add_attributelist();
        item.set_id(attribute);
        item.set_value(value);
        bms::CommonResp reply;
        return gateway.SaveJsonSettings(token, request, reply);
    }

    const GatewayApi gateway{key, secret, host};
    const std::string token = signIn();
};

std::vector<int> idsOf(const bms::JsonSettingRsp &settings)
{
    std::vector<int> ids;
    for (const bms::AttributeListItem &item : settings.data().attributelist())
        ids.push_back(item.id());
    return ids;
}

} // namespace

TEST_F(Gateway, ReadsAndChangesSettings)
{
    EXPECT_EQ(change(2002, R"({"status":0,"note":"夜"})"), 0);
    bms::JsonSettingRsp settings;
    EXPECT_EQ(gateway.GetDeviceJsonSetting(token, camera, settings), 0);
    // In the order of their names, not of their numbers.
    EXPECT_THAT(idsOf(settings),
                ElementsAre(2000, 2001, 2002, 2011, 2013, 2016, 2020, 2023, 2024, 2025, 2029, 2045, 2046, 2066, 501));
    EXPECT_EQ(settings.data().attributelist(2).value(), R"({"note":"夜","status":0})");

    std::string text = "70020001"; // the facade passes one string for both
    EXPECT_EQ(gateway.GetDeviceXml2JsonSetting(text, token, camera, text), 0);
    EXPECT_THAT(text, HasSubstr("\"timeZone\""));
    const testbed::Request request = service.requests("xml/transform/json").at(0);
    EXPECT_THAT(request.body, HasSubstr(R"("did":"70020001")"));
    EXPECT_EQ(request.headers.count("userToken"), 0u);
}

TEST_F(Gateway, ReportsWhichFormSettingsHave)
{
    const struct
    {
        const char *support, *capabilities;
        int byValue, byBits;
    } cases[] = {
        {R"({"value":1})", R"({"desc":[0,0,0,8192]})", 1, 1},
        {R"({"value":0})", R"({"desc":["0","0","0","8191"]})", 0, 0},
        {R"({"value":"yes"})", R"({"desc":[8192,8192,8192]})", 0, 0},
        {"[1]", "[8192]", 0, 0},
    };
    for (const auto &c : cases) {
        change(1086, c.support);
        change(501, c.capabilities);
        EXPECT_EQ(gateway.SupportXml2Json(token, camera), c.byValue) << c.support;
        EXPECT_EQ(gateway.SupportXml2JsonNew(token, camera), c.byBits) << c.capabilities;
    }
    EXPECT_EQ(gateway.SupportXml2Json(token, "no camera"), 0);
    EXPECT_EQ(gateway.SupportXml2JsonNew("", camera), 0);
}

TEST(GatewayReply, BecomesAListOfAttributes)
{
    const struct
    {
        const char *reply;
        int status;
        std::vector<int> ids;
    } cases[] = {
        {R"({"code":200,"data":{"attributeList":{"501":{"id":501,"value":"a"},"2000":{"id":2000,"value":"b"}}}})",
         0,
         {2000, 501}},
        {R"({"code":200,"msg":"ok","data":{"attributeList":{}}})", 0, {}},
        {R"({"code":200,"data":{"attributeList":{"501":{"id":501}}}})", 1, {}},
        {R"({"code":200,"data":{"attributeList":{"501":7}}})", 1, {}},
        {R"({"code":200,"data":{"attributeList":[{"id":501,"value":"a"}]}})", -1, {}},
        {R"({"data":{"attributeList":{}}})", -1, {}},
        {R"({"code":200,"data":{}})", -1, {}},
        {R"({"code":200,"data":"x"})", -1, {}},
        {R"({"code":200})", -1, {}},
        {"[1]", -1, {}},
        {"<html>", -1, {}},
        {"", -1, {}},
    };
    for (const auto &c : cases) {
        bms::JsonSettingRsp settings;
        EXPECT_EQ(GatewayApi::ConvertSettingJson2Proto(c.reply, settings), c.status) << c.reply;
        EXPECT_EQ(c.status == 0 ? idsOf(settings) : std::vector<int>(), c.ids) << c.reply;
    }
}

TEST_F(Gateway, SendsTheTextOnThePictureCompressed)
{
    bms::UpdateCustomOsdReq request;
    request.mutable_data()->set_deviceid(camera);
    bms::CustomOsdItem &item = *request.mutable_data()->mutable_data()->add_osd();
    item.set_name("Wren & Willow 柳雀生活");
    item.set_fontsize(24);
    const std::string plain = ProtoToJson(request.data().data(), false);
    bms::CommResp reply;
    EXPECT_EQ(gateway.UpdateCustomOsd(token, request, reply), 0);

    EXPECT_FALSE(request.data().has_data());
    bms::CustonOsdEncodeData sent;
    EXPECT_EQ(JsonToProto(request.data().osdwatermark(), sent), 0);
    EXPECT_EQ(sent.encode(), 1);
    EXPECT_EQ(qv::Base64DecodeZlib(sent.value(), sent.size()), plain);
}

TEST_F(Gateway, KnowsAboutADevice)
{
    bms::GetUserPackageInfoReq device;
    device.mutable_data()->set_deviceid(camera);
    bms::GetUserPackageInfoResp package;
    EXPECT_EQ(gateway.GetUserPackageInfo(token, device, package), 0);
    EXPECT_EQ(package.pkgdetailinfo().dvrday(), 7);

    bms::RegionListV2Req wanted;
    wanted.mutable_data()->set_deviceid(camera);
    bms::RegionListV2Rsp regions;
    EXPECT_EQ(gateway.RegionList(token, wanted, regions), 0);
    ASSERT_EQ(regions.data_size(), 2);
    EXPECT_THAT(regions.data(0).serveraddresses().vrs_server(), StartsWith("https://east."));
    bms::RegionListVrsResp former;
    EXPECT_EQ(gateway.RegionListVrs(token, camera, former), 0);
    EXPECT_EQ(former.data().deviceregion(1).endtime(), regions.data(0).starttime());
    service.addFault("device/region/list", {testbed::Fault::Code, -1});
    EXPECT_EQ(gateway.RegionListVrs(token, camera, former), ServiceCode - 1);

    bms::GwShareId2TokenReq share;
    share.mutable_data()->set_shareid("share-11101");
    bms::GwShareId2TokenRsp user;
    EXPECT_EQ(gateway.ShareId2Token(token, share, user), 0);
    EXPECT_EQ(gateway.RegionList(user.data().token(), wanted, regions), 0);

    bms::DeviceNotifyReq notice;
    notice.mutable_data()->set_notifytype(1);
    notice.mutable_data()->set_code("moved");
    notice.mutable_data()->set_templateparam("{}");
    notice.mutable_data()->set_deviceid(camera);
    notice.mutable_data()->set_timestamp(1700000000000);
    bms::CommonResp reply;
    EXPECT_EQ(gateway.SendNotify(token, notice, reply), 0);
}
