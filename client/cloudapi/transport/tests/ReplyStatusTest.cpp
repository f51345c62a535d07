#include "cloudapi/transport/ReplyStatus.h"

#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/LookupApi.pb.h"
#include "cloudapi/schema/UpdateApi.pb.h"

#include <gtest/gtest.h>

using namespace iot;

TEST(ReplyStatus, IsReadFromTheMessage)
{
    bms::LoginBmsResp withCode;
    api::RelayIplistResp withFailflag; // a text
    api::SectionListData withNeither;
    api::RebootDeviceResp restart; // these three have both
    api::DeviceUnregistResp removal;
    api::SaveDeviceSettingResp documentSave;
    api::SaveJsonSettingsResp attributeSave; // "failflag" is a number
    const struct
    {
        google::protobuf::Message &response;
        std::string reply;
        int status;
    } cases[] = {
        {withCode, R"({"code":200})", 0},
        {withCode, R"({"code":0,"failflag":"3"})", 0},
        {withCode, "{}", 0},
        {withCode, R"({"code":34102})", 0x7F000000 + 34102},
        {withCode, R"({"code":-1})", 0x7EFFFFFF},
        {withCode, R"({"code":"no number"})", UnreadableReply},
        {withCode, "", UnreadableReply},
        {withFailflag, R"({"failflag":"0"})", 0},
        {withFailflag, R"({"failflag":" 12x"})", 0x7F000000 + 12},
        {withFailflag, R"({"failflag":12})", UnreadableReply},
        {restart, R"({"code":200,"failflag":"3"})", 0},
        {restart, R"({"failflag":"3"})", 0x7F000000 + 3},
        {restart, R"({"failflag":"0"})", 0},
        {removal, R"({"failflag":"34001","failmsg":"no such device"})", 0x7F000000 + 34001},
        {documentSave, R"({"failflag":"3"})", 0x7F000000 + 3},
        {attributeSave, R"({"failflag":3006})", 0x7F000000 + 3006},
        {withNeither, R"({"code":500})", 0},
    };
    for (const auto &c : cases)
        EXPECT_EQ(ParseResponse(c.reply, c.response, false), c.status) << c.reply;

    api::CameraInfoV2Resp list;
    EXPECT_EQ(ParseResponse(R"([{"cameraid":"1"},{}])", list, true), 0);
    EXPECT_EQ(list.datalist_size(), 2);
    EXPECT_EQ(ParseResponse(R"({"code":500})", list, true), UnreadableReply);
}

TEST(ReplyStatus, IsReadFromAnyDocument)
{
    const std::string nested(5000, '[');
    const struct
    {
        std::string reply;
        int status;
    } cases[] = {
        {R"({"failflag":"0","code":7})", 0},
        {R"({"failflag":7,"code":200.0})", 0},
        {R"(/* a comment */ {"code":1009})", 0x7F000000 + 1009},
        {R"({"failflag":"13"})", 0x7F000000 + 13},
        {R"({"failflag":7})", WithoutStatus},
        {R"({"code":"200"})", WithoutStatus},
        {R"({"code":4294967296})", WithoutStatus},
        {"[1]", WithoutStatus},
        {"null", WithoutStatus},
        {nested + std::string(5000, ']'), NotSent},
        {"<html>", NotSent},
        {R"({"code":0)", NotSent},
        {"", NotSent},
    };
    for (const auto &c : cases)
        EXPECT_EQ(ParseResponseStatus(c.reply), c.status) << c.reply.substr(0, 50);
}
