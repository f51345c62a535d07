#include "cloudapi/transport/PlainJson.h"

#include "cloudapi/schema/BmsBranchApi.pb.h"
#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"

#include <google/protobuf/util/json_util.h>
#include <gtest/gtest.h>

// The fast path must give the same message as protobuf, or decline.
TEST(PlainJson, BecomesTheMessageThatProtobufMakes)
{
    const iot::bms::LoginBmsResp login;
    const iot::bms::GetBranchChildrenListResp branches;
    const iot::bms::UpdateBmsTokenResp token;
    const iot::api::EventListResp events;
    const iot::api::CapabilitySetSupported words;
    const struct
    {
        const google::protobuf::Message &type;
        std::string json;
        bool isPlain;
    } cases[] = {
        {login, R"({"code": 200, "new": [{"code": 7}, [1]], "data": {"user": {"id": -5, "token": "ü\ud83d\ude00"}}})",
         true},
        {login, R"({"data": {"org": {"virtualUserVOList": [{"uid": 1}, {}, {"uid": 2}]}}, "msg": null})", true},
        {branches, R"({"data": {"resultList": [{"order": "9223372036854775807", "latitude": 31, "longitude": 0.1}]}})",
         true},
        {branches, R"({"data": {"resultList": [{"order": -7}]}, "code": 2147483647})", true},
        {events, R"({"data": {"has_more": true}})", true},
        {words, R"({"desc": [1, 2]})", true},
        {login, "{}", true},
        {branches, R"({"data": {"resultList": [{"latitude": 0e99, "longitude": 4.9e-324}]}})", true},
        {branches, R"({"data": {"resultList": [{"latitude": 1.00000000000000000000000001e-330}]}})", false},
        {branches, R"({"data": {"resultList": [{"latitude": 1e-324}]}})", false},
        {branches, R"({"data": {"resultList": [{"latitude": 1.0e309}]}})", false},
        {login, R"({"new": 0.)" + std::string(400, '0') + "1}", false},
        {login, R"({"new": 0.000000000000000000001e-2147483639})", false},
        {login, "{\"msg\":\"0123456789abcdef0123456\xf2", false},
        {login, R"({"msg": "\udc00"})", false},
        {events, R"({"data": {"hasMore": true}})", false},
        {events, R"({"data": {"has_more": "true"}})", false},
        {words, R"({"desc": [1, null]})", false},
        {words, R"({"desc": ["1", 2.0]})", false},
        {login, R"({"code": 2147483648})", false},
        {login, R"({"code": "200"})", false},
        {login, R"({"msg": 200})", false},
        {login, R"({"data": []})", false},
        {login, "{\"msg\": \"\xff\"}", false},
        {login, R"({"code": 200,})", false},
        {login, "{}" + std::string(1, '\0') + "x", false},
        {token, R"({"data": {"token": "without a time"}})", false},
        {token, R"({"data": {"token": "", "expireTime": 1}, "data": {}})", false},
        {login, "[1]", false},
        {login, "null", false},
        {login, "", false},
    };
    for (const auto &c : cases) {
        const std::unique_ptr<google::protobuf::Message> plain(c.type.New()), expected(c.type.New());
        EXPECT_EQ(iot::readPlainJson(c.json, *plain), c.isPlain) << c.json;
        if (!c.isPlain)
            continue;
        google::protobuf::util::JsonParseOptions options;
        options.ignore_unknown_fields = true;
        EXPECT_TRUE(google::protobuf::util::JsonStringToMessage(c.json, expected.get(), options).ok()) << c.json;
        EXPECT_EQ(plain->DebugString(), expected->DebugString());
    }
}
