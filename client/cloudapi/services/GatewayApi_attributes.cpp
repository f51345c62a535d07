#include "cloudapi/services/GatewayApi.h"

#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/transport/JsonDocument.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ProtobufJson.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "cloudapi/transport/SignedRequests.h"

namespace iot {

namespace {

constexpr int capabilities = 501, attributeSupport = 1086;
constexpr int shownAttributes[] = {capabilities, 2000, 2066, 2001, 2045, 2016, 2002, 2023,
                                   2029,         2020, 2013, 2011, 2046, 2024, 2025};

constexpr std::uint16_t unreadable = 0xFFFF;

// Returns what `read` makes of one attribute, its document and its text; 0 when the device lacks the attribute, NotSent
// when the service could not be asked.
template <typename Read>
int readAttribute(const GatewayApi &gateway, const std::string &deviceToken, const std::string &deviceId, int id,
                  const char *function, Read read)
{
    bms::JsonSettingReq request;
    request.mutable_data()->set_deviceid(deviceId);
    request.mutable_data()->add_attributeidlist(id);
    bms::JsonSettingRsp response;
    const int status = gateway.GetJsonSettings(deviceToken, request, response);
    if (reportFailure(status, function, "GetJsonSettings fail,ret:{}") != 0 || response.data().attributelist().empty())
        return status == NotSent ? NotSent : 0;
    const std::string &text = response.data().attributelist(0).value();
    const std::optional<Json::Value> document = readDocument(text);
    return document ? read(*document, text) : unreadable;
}

} // namespace

int GatewayApi::GetJsonSettings(const std::string &deviceToken, const bms::JsonSettingReq &request,
                                bms::JsonSettingRsp &response) const
{
    const char *const function = "iot::GatewayApi::GetJsonSettings";
    const Credentials own = credentials();
    Headers headers = {"userToken:" + deviceToken};
    std::string reply;
    const int status = ProtoBufPostHMACSHA256NewRetStr(own.host, request, reply, own.accessKey, headers, own.secret);
    if (status != 0)
        return reportFailure(status, function, "ProtoBufPostHMACSHA256NewRetStr fail,ret:{}");
    const int result = ConvertSettingJson2Proto(reply, response);
    return reportFailure(result, function, "ConvertSettingJson2Proto fail,ret:{}") == 0 ? 0 : UnreadableReply;
}

int GatewayApi::GetDeviceJsonSetting(const std::string &deviceToken, const std::string &deviceId,
                                     bms::JsonSettingRsp &response) const
{
    bms::JsonSettingReq request;
    request.mutable_data()->set_deviceid(deviceId);
    for (const int id : shownAttributes)
        request.mutable_data()->add_attributeidlist(id);
    return reportFailure(GetJsonSettings(deviceToken, request, response), "iot::GatewayApi::GetDeviceJsonSetting",
                         "GetJsonSettings fail,ret:{}");
}

int GatewayApi::SupportXml2Json(const std::string &deviceToken, const std::string &deviceId) const
{
    const auto read = [](const Json::Value &document, const std::string &) {
        const Json::Value answer = document.isObject() ? document["value"] : Json::Value();
        return answer.isInt64() ? static_cast<std::uint16_t>(answer.asInt64()) : 0;
    };
    return readAttribute(*this, deviceToken, deviceId, attributeSupport, "iot::GatewayApi::SupportXml2Json", read);
}

int GatewayApi::SupportXml2JsonNew(const std::string &deviceToken, const std::string &deviceId) const
{
    constexpr int word = 3;
    constexpr std::int64_t bit = 0x2000;
    const auto read = [](const Json::Value &, const std::string &text) {
        api::CapabilitySetSupported set;
        return JsonToProto(text, set) == 0 && set.desc_size() > word && (set.desc(word) & bit) != 0;
    };
    return readAttribute(*this, deviceToken, deviceId, capabilities, "iot::GatewayApi::SupportXml2JsonNew", read);
}

int GatewayApi::ConvertSettingJson2Proto(const std::string &reply, bms::JsonSettingRsp &response)
{
    const char *const function = "iot::GatewayApi::ConvertSettingJson2Proto";
    const std::optional<Json::Value> document = readDocument(reply);
    if (!document)
        return reportFailure(-1, function, "error, json reader  fail,ret:{}");
    const Json::Value data = document->isObject() ? (*document)["data"] : Json::Value();
    const Json::Value attributes = data.isObject() ? data["attributeList"] : Json::Value();
    if (!attributes.isObject() || !document->isMember("code")) {
        NetworkLog::error(function, "error json invalid");
        return -1;
    }

    Json::Value converted;
    converted["code"] = (*document)["code"];
    converted["msg"] = (*document)["msg"];
    Json::Value &list = converted["data"]["attributeList"] = Json::arrayValue;
    for (const Json::Value &attribute : attributes)
        list.append(attribute);
    std::string error;
    if (readJson(Json::FastWriter().write(converted), response, error))
        return 0;
    NetworkLog::error(function, "JsonStringToMessage {}", error);
    return 1;
}

} // namespace iot
