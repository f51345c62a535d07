#pragma once

#include "cloudapi/schema/SmbApi.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <Brannock/RequestEffect.h>

#include <string>

namespace iot {

// The client of the store service: sign-in, stores, device groups, favourites and polling settings. The access key,
// token and user id of a request are always those of this client. All operations return a status (ReplyStatus.h).
class SmbApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    int DelPollSetting(api::DelPollSettingReq &request, api::DelPollSettingResp &response) const;
    int GetPollSetting(api::GetPollSettingReq &request, api::GetPollSettingResp &response) const;
    int GetPollSettingInfo(api::GetPollSettingInfoReq &request, api::GetPollSettingInfoResp &response) const;
    int GetPk(api::GetPkReq &request, api::GetPkResp &response) const;

    int GetGroupDeviceList(api::GetGroupDeviceListReq &request, api::GetGroupDeviceListResp &response) const;
    int GetDeviceInfo(api::GetDeviceInfoReq &request, api::GetDeviceInfoResp &response) const;
    int AddDeviceToGroup(api::GroupDeviceOprReq &request, api::GroupDeviceOprResp &response) const;
    int DelDeviceFromGroup(api::GroupDeviceOprReq &request, api::GroupDeviceOprResp &response) const;
    int GetCameraStar(api::GetDeviceStarReq &request, api::GetDeviceStarResp &response) const;
    int RemoveDevice(api::RemoveDeviceReq &request, api::RemoveDeviceResp &response) const;
    int CancelShare(api::CancelSharReq &request, api::CancelSharResp &response) const;

    int GetDeviceListByStore(api::DeviceListByStoreReq &request, api::DeviceListByStoreResp &response) const;
    int GetStorePlayLimit(api::GetStoreLimitReq &request, api::GetStoreLimitResp &response) const;
    int UpdateDeviceName(api::UpdateDeviceNameReq &request, api::UpdateDeviceNameResp &response) const;
    int GetStoreList(api::GetStoreListReq &request, api::GetStoreListResp &response) const;

    int LoginSmb(api::LoginSmbReq &request, api::LoginSmbResp &response) const;
    int LogoutSmb(api::LogoutSmbReq &request, api::LogoutSmbResp &response) const;

    int GetClientConfig(api::GetClientConfigResp &response) const;

private:
    int send(const std::string &operation, const std::string &path, google::protobuf::Message &request,
             google::protobuf::Message &response, RequestEffect effect = MayChange) const;
};

} // namespace iot
