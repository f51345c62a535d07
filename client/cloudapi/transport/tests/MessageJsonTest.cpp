#include "cloudapi/transport/MessageJson.h"

#include "WrittenLog.h"
#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/LookupApi.pb.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(MessageJson, HasWhatServicesExpect)
{
    iot::api::ServiceAddrReq request;
    request.set_timestamp(1700000000000);
    request.set_sign("");
    request.mutable_request_address()->set_product_key("a\"b");
    EXPECT_EQ(ProtoToJson(request, true),
              R"({"timestamp":"1700000000000","request_address":{"product_key":"a\"b"},"sign":""})");
    EXPECT_EQ(ProtoToJson(request, false),
              R"({"request_id":"","timestamp":"1700000000000","request_address":{"product_key":"a\"b",)"
              R"("device_unique":"","services":[],"version":""},"sign":""})");
    EXPECT_EQ(ProtoToJson(iot::api::RelayIplistReq(), true), "{}") << "a missing required field is for the service";
    EXPECT_THAT(ProtoToJson(iot::api::SettingValues(), false), HasSubstr(R"("kitchenThreeWhitePrecision":-1)"));
    EXPECT_EQ(ProtoToJsonIndented(iot::api::OnlineStatusReqData()), "{\n \"deviceId\": \"\",\n \"type\": 0\n}\n");
    EXPECT_EQ(MessageFieldNamesJson(iot::api::OnlineStatusReqData()), R"(["deviceId","type"])");
}

TEST(MessageJson, ReplacesAMessageOrSaysWhyNot)
{
    const struct
    {
        std::string json;
        int result;
        std::string token;
    } cases[] = {
        {"{\n\t\"code\": 200, \"new\": [{}],\n\"data\": {\"token\": \"a\tb\", \"expireTime\": \"17\"}}", 0, "ab"},
        {R"({"data": {"token": "ü", "expireTime": 17}})" + std::string("\0}", 2), 0, "ü"},
        {"{}", 0, ""},
        {R"({"data": {"token": "hidden"}})", 260, ""}, // without its time
        {R"({"data": {"token": 7110, "expireTime": 17}})", 260, ""},
        {R"({"data": {"token": "hidden" "expireTime": 17}})", 260, ""},
        {R"({"data": "hidden"})", 260, ""},
        {R"({"data": {"token": "", "expireTime": "hidden\nhidden"}})", 260, ""},
        {"", 260, ""},
        {"<html>", 260, ""},
    };
    const WrittenLog log;
    for (const auto &c : cases) {
        iot::bms::UpdateBmsTokenResp reply;
        reply.mutable_data()->set_token("old");
        EXPECT_EQ(JsonToProto(c.json, reply), c.result) << c.json;
        EXPECT_EQ(reply.data().token(), c.token) << c.json;
    }
    EXPECT_THAT(log.text(), HasSubstr(" QvNetworkNew JsonToProto JsonToProto INVALID_ARGUMENT:Unexpected end"));
    EXPECT_THAT(log.text(), HasSubstr("(data.token): invalid value for type TYPE_STRING"));
    EXPECT_THAT(log.text(), Not(ContainsRegex("hidden|7110")));
}
