#include "cloudapi/services/EsdApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/CurrentTime.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "cloudapi/transport/RequestBody.h"
#include "cloudapi/transport/SignedRequests.h"

#include <algorithm>
#include <ctime>
#include <utility>

namespace iot {

namespace {

const char signName[] = "signature";

std::string utcDate(std::int64_t milliseconds)
{
    const std::time_t seconds = milliseconds / 1000;
    std::tm date = {};
    gmtime_r(&seconds, &date);
    char text[sizeof "20240131"];
    std::strftime(text, sizeof text, "%Y%m%d", &date);
    return text;
}

// The discovery request precedes all others and has its own signature scheme.
std::string discoverySignature(const api::ServiceAddrReq &request, const std::string &secret)
{
    const api::ServiceReqData &client = request.request_address();
    const std::string content = "id=" + request.request_id() + "&key=" + client.product_key() +
                                "&mac=" + client.device_unique() + "&ver=" + client.version() +
                                "&time=" + std::to_string(request.timestamp());
    const std::string dayKey = qv::HmacSha256(secret, utcDate(request.timestamp()));
    return HexLower(qv::HmacSha256(qv::HmacSha256(dayKey, "dns-server"), qv::Sha256(content)));
}

void addSetting(api::SaveJsonSettingsReq &request, int id, const Message &value)
{
    api::AttributeModel &attribute = *request.add_attribute_list();
    attribute.set_id(id);
    attribute.set_value(ProtoToJson(value, true));
}

} // namespace

EsdApi::EsdApi(std::string accessKey, std::string secret, std::string host, std::string discoveryUrl)
    : BaseApi(std::move(accessKey), std::move(secret), std::move(host)), m_discoveryUrl(std::move(discoveryUrl))
{
}

int EsdApi::GetDnsList(api::ServiceAddrReq &request, api::ServiceAddrResp &response, const std::string &secret) const
{
    request.set_timestamp(qv::GetCurrentTimeMs());
    request.mutable_request_address()->add_services("all");
    request.set_sign(discoverySignature(request, secret));
    return reportFailure(PostGlobalAddress(m_discoveryUrl, RequestQueryText(request), response),
                         "iot::EsdApi::GetDnsList");
}

int EsdApi::GetUtcTime(api::GetUtcTimeResp &response) const
{
    return reportFailure(PostGetUtcTime(credentials().host, response), "iot::EsdApi::GetUtcTime",
                         "GetUtcTime fail,ret:{}");
}

int EsdApi::DeviceListById(api::DeviceListByIdReq &request, api::DeviceListResp &response) const
{
    const Credentials own = credentials();
    if (!request.has_productkey())
        request.set_productkey(own.accessKey);
    return reportFailure(ProtoBufPostSignedForm(own.host, "pavro/service/device/deviceListGB", request, response,
                                                own.secret, signName, OnlyReads),
                         "iot::EsdApi::DeviceListById", "DeviceListById fail,ret:{}");
}

int EsdApi::DeviceListByShareId(api::DeviceListByShareIdReq &request, api::DeviceListResp &response) const
{
    constexpr int largestBatch = 50;

    const Credentials own = credentials();
    if (!request.has_accesskey())
        request.set_accesskey(own.accessKey);
    api::DeviceListByShareIdReq batch = request;
    for (int first = 0; first < request.shareids_size(); first += largestBatch) {
        const auto begin = request.shareids().begin() + first;
        const int count = std::min(largestBatch, request.shareids_size() - first);
        batch.mutable_shareids()->Assign(begin, begin + count);
        api::DeviceListResp reply;
        const int status = ProtoBufPostSignedForm(own.host, "pavro/sigV2/device/smb/deviceListGB", batch, reply,
                                                  own.secret, signName, OnlyReads);
        if (status == 0)
            response.mutable_data()->MergeFrom(reply.data());
        else
            NetworkLog::error("iot::EsdApi::DeviceListByShareId", "DeviceListByShareId fail page:{},ret:{}",
                              first / largestBatch, status);
    }
    return 0;
}

int EsdApi::BindWiredCamera(api::BindWiredCameraReq &request, api::BindWiredCameraResp &response) const
{
    const std::string marker = "xxxxS_";

    if (request.has_deviceid() && request.deviceid().empty()) {
        NetworkLog::error("iot::EsdApi::BindWiredCamera", "error,  device id is null\n");
        return NotSent;
    }
    std::string &id = *request.mutable_deviceid();
    for (std::size_t place; (place = id.find(marker)) != std::string::npos;)
        id.erase(place, marker.size());
    return reportFailure(ProtoBufPostDes(credentials().host, "pavro/oem/Fesk/bindWiredCameraInfo", request, response),
                         "iot::EsdApi::BindWiredCamera", "BindWiredCameraReq fail,ret:{}");
}

int EsdApi::GetDeviceSetting(const api::DeviceSettingReq &request, api::DeviceSettingResp &response) const
{
    return reportFailure(ProtoBufPostDes(credentials().host, "pavro/service/profile/app/getCurrentSetting", request,
                                         response, OnlyReads),
                         "iot::EsdApi::GetDeviceSetting", "GetDeviceSetting fail,ret:{}");
}

int EsdApi::SaveDeviceSetting(const api::SaveDeviceSettingReq &request, api::SaveDeviceSettingResp &response) const
{
    return reportFailure(
        ProtoBufPostDes(credentials().host, "pavro/service/profile/saveSettingByPaths", request, response),
        "iot::EsdApi::SaveDeviceSetting", "SaveDeviceSetting fail,ret:{}");
}

int EsdApi::RebootDevice(const api::RebootDeviceReq &request, api::RebootDeviceResp &response) const
{
    return reportFailure(ProtoBufPostDes(credentials().host, "pavro/service/profile/rebootDevice", request, response),
                         "iot::EsdApi::RebootDevice");
}

int EsdApi::DeviceUnregist(api::DeviceUnregistReq &request, api::DeviceUnregistResp &response) const
{
    if (!request.has_useremail())
        request.set_useremail("email");
    if (!request.has_unsubscribe())
        request.set_unsubscribe("0");
    return reportFailure(ProtoBufPostDes(credentials().host, "pavro/service/device/deviceUnregist", request, response),
                         "iot::EsdApi::DeviceUnregist");
}

int EsdApi::UpdateJsonSettings(api::SaveJsonSettingsReq &request, api::SaveJsonSettingsResp &response) const
{
    const Credentials own = credentials();
    request.set_client_id(own.accessKey);
    request.set_timestamp(std::to_string(qv::GetCurrentTimeMs()));
    return reportFailure(
        ProtoBufPostSignedFormV2(own.host, "pavro/sig/profile/saveJsonSettings", request, response, own.secret, "sig"),
        "iot::EsdApi::UpdateJsonSettings");
}

int EsdApi::UpdateDetectInfo(const api::UpdateDetectReq &request) const
{
    if ((request.has_device_id() && request.device_id().empty()) || (request.has_token() && request.token().empty())) {
        NetworkLog::error("iot::EsdApi::UpdateDetectInfo", "error, device id  token is empty\n");
        return NotSent;
    }
    api::SaveJsonSettingsReq settings;
    settings.set_device_id(request.device_id());
    settings.set_token(request.token());
    if (request.has_status()) {
        api::AttributeVal status;
        status.set_status(request.status());
        addSetting(settings, CANARY_DETECT_STATUS, status);
    }
    if (request.has_data())
        addSetting(settings, CANARY_DETECT_DATA, request.data());
    api::SaveJsonSettingsResp reply;
    return UpdateJsonSettings(settings, reply);
}

} // namespace iot
