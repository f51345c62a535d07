#include "cloudapi/services/LookupApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/SignedRequests.h"

#include <cereal/archives/json.hpp>

#include <sstream>

namespace iot {

namespace {

const char signName[] = "signature";

int relaysFound(int status)
{
    return reportFailure(status, "iot::LookupApi::GetRelayIplist", "LookupGetRelayIpList fail,ret:{}");
}

int relayAssigned(int status)
{
    return reportFailure(status, "iot::LookupApi::AssignRelayIp");
}

std::string wakeUpJson(const std::string &accessKey, const std::string &deviceId, const std::string &wakeUp)
{
    std::ostringstream json;
    {
        cereal::JSONOutputArchive archive(json); // the archive completes the JSON in its destructor
        archive(cereal::make_nvp("productkey", accessKey), cereal::make_nvp("deviceid", deviceId),
                cereal::make_nvp("wakeup", wakeUp));
    }
    return json.str();
}

} // namespace

int LookupApi::GetRelayIplist(const api::RelayIplistReq &request, api::RelayIplistResp &response) const
{
    return GetRelayIplist(credentials().host, request, response);
}

int LookupApi::GetRelayIplist(const api::RelayIplistReq &request, std::string &reply) const
{
    return GetRelayIplist(credentials().host, request, reply);
}

int LookupApi::GetRelayIplist(const std::string &host, const api::RelayIplistReq &request,
                              api::RelayIplistResp &response) const
{
    return relaysFound(ProtoBufPostDes(BaseUrl(host), "lookup/getRelayIPList", request, response, OnlyReads));
}

int LookupApi::GetRelayIplist(const std::string &host, const api::RelayIplistReq &request, std::string &reply) const
{
    return relaysFound(ProtoBufPostDesRetStr(BaseUrl(host), request, reply));
}

int LookupApi::AssignRelayIp(api::AssignRelayIpReq &request, api::AssignRelayIpResp &response) const
{
    const Credentials own = credentials();
    if (!request.has_accesskey())
        request.set_accesskey(own.accessKey);
    return relayAssigned(ProtoBufPostSignedForm(own.host, "lookup/sigV2/assignRelayIp", request, response, own.secret,
                                                signName, OnlyReads));
}

int LookupApi::AssignRelayIp(api::AssignRelayIpReq &request, std::string &reply) const
{
    const Credentials own = credentials();
    if (!request.has_accesskey())
        request.set_accesskey(own.accessKey);
    return relayAssigned(ProtoBufPostSignedFormRetStr(own.host, "lookup/sigV2/assignRelayIp", request, reply,
                                                      own.secret, signName, OnlyReads));
}

int LookupApi::deviceWakeUp(const std::string &deviceId, const std::string &wakeUp) const
{
    const Credentials own = credentials();
    api::DeviceWakeUpReq request;
    request.set_accesskey(own.accessKey);
    request.set_jsonobject(wakeUpJson(own.accessKey, deviceId, wakeUp));
    std::string reply;
    return reportFailure(
        ProtoBufPostSignedFormRetStr(own.host, "lookup/sigV2/bellWakeUp", request, reply, own.secret, signName),
        "iot::LookupApi::deviceWakeUp", "LookupDeviceWakeUp fail,ret:{}");
}

int LookupApi::OnlineStatus(const std::string &userToken, const api::OnlineStatusReq &request,
                            api::OnlineStatusRsp &response) const
{
    return OnlineStatus(credentials().host, userToken, request, response);
}

int LookupApi::OnlineStatus(const std::string &host, const std::string &userToken, const api::OnlineStatusReq &request,
                            api::OnlineStatusRsp &response) const
{
    const Credentials own = credentials();
    Headers headers = {"userToken:" + userToken};
    return reportFailure(ProtoBufPostHMACSHA256NewHeaders(qv::HttpClient::MethodPost, BaseUrl(host),
                                                          "lookup/app/online/status", request, response, own.accessKey,
                                                          headers, own.secret, OnlyReads),
                         "iot::LookupApi::OnlineStatus");
}

} // namespace iot
