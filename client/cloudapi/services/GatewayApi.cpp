#include "cloudapi/services/GatewayApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/text/Encoding.h"
#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "cloudapi/transport/RequestBody.h"
#include "cloudapi/transport/SignedRequests.h"

using qv::HttpClient;

namespace iot {

namespace {

int post(const GatewayApi &client, const std::string &path, Headers headers, const Message &request, Message &response,
         RequestEffect effect = MayChange)
{
    const Credentials own = client.credentials();
    return ProtoBufPostHMACSHA256NewHeaders(HttpClient::MethodPost, own.host, path, request, response, own.accessKey,
                                            headers, own.secret, effect);
}

// For a request that only reads, and a response message without a code field, where a refusal would look like an empty
// result.
int postReadingCode(const GatewayApi &client, const std::string &path, Headers headers, const Message &request,
                    bms::RegionListVrsResp &response)
{
    const Credentials own = client.credentials();
    const std::string url = BaseUrl(own.host), body = RequestJsonBody(request);
    SignRequest(own.accessKey, own.secret, path, body, headers);
    std::string reply;
    if (url.empty() || HttpClient::HttpOperate(HttpClient::MethodPost, url, path, body, reply, headers, OnlyReads) != 0)
        return NotSent;
    const int status = ParseResponse(reply, response, false);
    const int code = status == 0 ? ParseResponseStatus(reply) : status;
    return code == WithoutStatus && response.has_data() ? 0 : code; // the code -1 looks the same
}

Headers headersFor(const std::string &deviceToken)
{
    return {"userToken:" + deviceToken};
}

const char noToken[] = "error, devToken   is null\n";

int refuse(const char *function, const char *reason)
{
    NetworkLog::error(function, reason);
    return NotSent;
}

} // namespace

int GatewayApi::GetUserPackageInfo(const std::string &deviceToken, const bms::GetUserPackageInfoReq &request,
                                   bms::GetUserPackageInfoResp &response) const
{
    const char *const function = "iot::GatewayApi::GetUserPackageInfo";
    if (deviceToken.empty())
        return refuse(function, "error, devUserToken is empty\n");
    const int status = post(*this, "current/pkg/get", headersFor(deviceToken), request, response, OnlyReads);
    if (status == 0 && !response.data().extramsg().empty())
        JsonToProto(response.data().extramsg(), *response.mutable_pkgdetailinfo());
    return reportFailure(status, function, "GetUserPackageInfo fail,ret:{}");
}

int GatewayApi::RegionListVrs(const std::string &deviceToken, const std::string &deviceId,
                              bms::RegionListVrsResp &response) const
{
    const char *const function = "iot::GatewayApi::RegionListVrs";
    if (deviceToken.empty() || deviceId.empty())
        return refuse(function, "error, devToken  or deviceId is null\n");
    bms::RegionListVrsReq request;
    request.mutable_data()->set_deviceid(deviceId);
    return reportFailure(postReadingCode(*this, "device/region/list", headersFor(deviceToken), request, response),
                         function);
}

int GatewayApi::RegionList(const std::string &deviceToken, const bms::RegionListV2Req &request,
                           bms::RegionListV2Rsp &response) const
{
    const char *const function = "iot::GatewayApi::RegionList";
    if (deviceToken.empty())
        return refuse(function, noToken);
    return reportFailure(post(*this, "device/region/v2/list", headersFor(deviceToken), request, response, OnlyReads),
                         function, "RegionList fail,ret:{}");
}

int GatewayApi::UpdateCustomOsd(const std::string &deviceToken, bms::UpdateCustomOsdReq &request,
                                bms::CommResp &response) const
{
    const char *const function = "iot::GatewayApi::UpdateCustomOsd";
    if (deviceToken.empty())
        return refuse(function, noToken);
    const std::string json = ProtoToJson(request.data().data(), false);
    const std::string compressed = qv::Base64EncodeZlib(json);
    if (compressed.empty())
        return refuse(function, "Base64EncodeZlib error");
    bms::CustonOsdEncodeData watermark;
    watermark.set_value(compressed);
    watermark.set_encode(1);
    watermark.set_size(static_cast<int>(json.size()));
    request.mutable_data()->clear_data();
    request.mutable_data()->set_osdwatermark(ProtoToJson(watermark, false));
    return reportFailure(post(*this, "osd/watermark/edit", headersFor(deviceToken), request, response), function,
                         "UpdateCustomOsd fail,ret:{}");
}

int GatewayApi::SendNotify(const std::string &deviceToken, const bms::DeviceNotifyReq &request,
                           bms::CommonResp &response) const
{
    const char *const function = "iot::GatewayApi::SendNotify";
    if (deviceToken.empty())
        return refuse(function, noToken);
    return reportFailure(post(*this, "notify/send", headersFor(deviceToken), request, response), function,
                         "SendNotify fail,ret:{}");
}

int GatewayApi::ShareId2Token(const std::string &deviceToken, const bms::GwShareId2TokenReq &request,
                              bms::GwShareId2TokenRsp &response) const
{
    const char *const function = "iot::GatewayApi::ShareId2Token";
    if (deviceToken.empty())
        return refuse(function, noToken);
    return reportFailure(post(*this, "user/share/token", headersFor(deviceToken), request, response, OnlyReads),
                         function, "ShareId2Token fail,ret:{}");
}

int GatewayApi::SaveJsonSettings(const std::string &deviceToken, const bms::SaveJsonSettingReq &request,
                                 bms::CommonResp &response) const
{
    return reportFailure(post(*this, "kolva/device/entity/save", headersFor(deviceToken), request, response),
                         "iot::GatewayApi::SaveJsonSettings");
}

int GatewayApi::GetDeviceXml2JsonSetting(std::string &settings, const std::string &deviceToken,
                                         const std::string &deviceId, const std::string &did) const
{
    bms::Xml2JsonSettingsReq request;
    request.mutable_data()->set_devicetoken(deviceToken);
    request.mutable_data()->set_deviceid(deviceId);
    request.mutable_data()->set_did(did);
    bms::Xml2JsonSettingsRsp response;
    const int status = post(*this, "xml/transform/json", {}, request, response, OnlyReads);
    settings = response.data();
    return reportFailure(status, "iot::GatewayApi::GetDeviceXml2JsonSetting");
}

} // namespace iot
