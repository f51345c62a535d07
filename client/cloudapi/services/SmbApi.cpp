#include "cloudapi/services/SmbApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/SignedRequests.h"

namespace iot {

namespace {

void setField(Message &request, const char *name, const std::string &value)
{
    if (const google::protobuf::FieldDescriptor *field = request.GetDescriptor()->FindFieldByName(name))
        request.GetReflection()->SetString(&request, field, value);
}

} // namespace

int SmbApi::send(const std::string &operation, const std::string &path, Message &request, Message &response,
                 RequestEffect effect) const
{
    const Credentials own = credentials();
    setField(request, "client_id", own.accessKey);
    setField(request, "token", own.token);
    setField(request, "uid", own.userId);
    return reportFailure(ProtoBufPostSignedFormV2(own.host, path, request, response, own.secret, "sig", effect),
                         ("iot::SmbApi::" + operation).c_str(), operation + " fail,ret:{}");
}

int SmbApi::DelPollSetting(api::DelPollSettingReq &request, api::DelPollSettingResp &response) const
{
    return send("DelPollSetting", "v1/poll/delPollSetting", request, response);
}

int SmbApi::GetPollSetting(api::GetPollSettingReq &request, api::GetPollSettingResp &response) const
{
    return send("GetPollSetting", "v1/poll/getPollSetting", request, response, OnlyReads);
}

int SmbApi::GetPollSettingInfo(api::GetPollSettingInfoReq &request, api::GetPollSettingInfoResp &response) const
{
    return send("GetPollSettingInfo", "v1/poll/getPollSettingInfo", request, response, OnlyReads);
}

int SmbApi::GetPk(api::GetPkReq &request, api::GetPkResp &response) const
{
    return send("GetPk", "v1/pk/app/getPk", request, response, OnlyReads);
}

int SmbApi::GetGroupDeviceList(api::GetGroupDeviceListReq &request, api::GetGroupDeviceListResp &response) const
{
    return send("GetGroupDeviceList", "v1/sg/device/list", request, response, OnlyReads);
}

int SmbApi::GetDeviceInfo(api::GetDeviceInfoReq &request, api::GetDeviceInfoResp &response) const
{
    return send("GetDeviceInfo", "v1/sg/get/deviceInfo", request, response, OnlyReads);
}

int SmbApi::AddDeviceToGroup(api::GroupDeviceOprReq &request, api::GroupDeviceOprResp &response) const
{
    return send("AddDeviceToGroup", "v1/sg/add/device", request, response);
}

int SmbApi::DelDeviceFromGroup(api::GroupDeviceOprReq &request, api::GroupDeviceOprResp &response) const
{
    return send("DelDeviceFromGroup", "v1/sg/del/device", request, response);
}

int SmbApi::GetCameraStar(api::GetDeviceStarReq &request, api::GetDeviceStarResp &response) const
{
    return send("GetCameraStar", "v1/star/getCameraStar", request, response, OnlyReads);
}

int SmbApi::RemoveDevice(api::RemoveDeviceReq &request, api::RemoveDeviceResp &response) const
{
    return send("RemoveDevice", "v1/device/delete", request, response);
}

int SmbApi::CancelShare(api::CancelSharReq &request, api::CancelSharResp &response) const
{
    return send("CancelShare", "v1/device/share/cancel", request, response);
}

int SmbApi::GetDeviceListByStore(api::DeviceListByStoreReq &request, api::DeviceListByStoreResp &response) const
{
    return send("GetDeviceListByStore", "v1/store/getDeviceList", request, response, OnlyReads);
}

int SmbApi::GetStorePlayLimit(api::GetStoreLimitReq &request, api::GetStoreLimitResp &response) const
{
    return send("GetStorePlayLimit", "v1/store/getLimit", request, response, OnlyReads);
}

int SmbApi::UpdateDeviceName(api::UpdateDeviceNameReq &request, api::UpdateDeviceNameResp &response) const
{
    return send("UpdateDeviceName", "v1/store/updateDeviceName", request, response);
}

int SmbApi::GetStoreList(api::GetStoreListReq &request, api::GetStoreListResp &response) const
{
    return send("GetStoreList", "app/v1/store/list", request, response, OnlyReads);
}

int SmbApi::LoginSmb(api::LoginSmbReq &request, api::LoginSmbResp &response) const
{
    return send("LoginSmb", "app/v1/user/login", request, response);
}

int SmbApi::LogoutSmb(api::LogoutSmbReq &request, api::LogoutSmbResp &response) const
{
    return send("LogoutSmb", "app/v1/user/logout", request, response);
}

int SmbApi::GetClientConfig(api::GetClientConfigResp &response) const
{
    api::GetClientConfigReq request;
    request.set_keys(MessageFieldNamesJson(api::ClientConfigData()));
    return send("GetClientConfig", "ms/v1/client/config", request, response, OnlyReads);
}

} // namespace iot
