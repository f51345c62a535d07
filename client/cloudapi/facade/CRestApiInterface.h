#pragma once

#include "cloudapi/schema/Messages.h"

#include <cstdint>
#include <string>
#include <vector>

// The only entry to the cloud services. Thread-safe; an operation that sends a request blocks until the response
// arrives.
//
//     #include "cloudapi/schema/BmsBranchApi.pb.h" // the messages that this caller uses
//
//     iot::bms::GetBranchChildrenListResp response;
//     const int status = CRestApiInterface::Instance()->GetRootBranchList(response);
//
// Operations return a status (ReplyStatus.h): 0 for success, iot::NotStarted until Intialize() has succeeded. They fill
// in missing fields of requests passed by non-const reference. Device tokens belong to the device's user, not to the
// signed-in user.
class CRestApiInterface
{
public:
    static CRestApiInterface *Instance();

    // Runs service discovery. Returns -1 on failure, and may then be called again. "data.csv" and "orglist.json" beside
    // `hostConfigFile` may supply camera counts of branches and extra cameras.
    virtual int Intialize(const std::string &productKey, const std::string &secret, const std::string &hostConfigFile,
                          const std::string &discoveryUrl) = 0;
    // False also while the first service discovery runs, and before it.
    virtual bool HasStartFailed() const = 0;

    // The store service.
    virtual int DelPollSetting(iot::api::DelPollSettingReq &request, iot::api::DelPollSettingResp &response) = 0;
    virtual int GetPollSetting(iot::api::GetPollSettingReq &request, iot::api::GetPollSettingResp &response) = 0;
    virtual int GetPollSettingInfo(iot::api::GetPollSettingInfoReq &request,
                                   iot::api::GetPollSettingInfoResp &response) = 0;
    virtual std::string GetProductKey() = 0; // of the signed-in account, else of Intialize()
    virtual int GetPk(iot::api::GetPkReq &request, iot::api::GetPkResp &response) = 0;
    virtual int GetGroupDeviceList(iot::api::GetGroupDeviceListReq &request,
                                   iot::api::GetGroupDeviceListResp &response) = 0;
    virtual int GetDeviceInfo(iot::api::GetDeviceInfoReq &request, iot::api::GetDeviceInfoResp &response) = 0;
    virtual int AddDeviceToGroup(iot::api::GroupDeviceOprReq &request, iot::api::GroupDeviceOprResp &response) = 0;
    virtual int DelDeviceFromGroup(iot::api::GroupDeviceOprReq &request, iot::api::GroupDeviceOprResp &response) = 0;
    virtual int GetCameraStar(iot::api::GetDeviceStarReq &request, iot::api::GetDeviceStarResp &response) = 0;
    virtual int RemoveDevice(iot::api::RemoveDeviceReq &request, iot::api::RemoveDeviceResp &response) = 0;
    virtual int CancelShare(iot::api::CancelSharReq &request, iot::api::CancelSharResp &response) = 0;
    virtual int GetDeviceListByStore(iot::api::DeviceListByStoreReq &request,
                                     iot::api::DeviceListByStoreResp &response) = 0;
    virtual int GetStorePlayLimit(iot::api::GetStoreLimitReq &request, iot::api::GetStoreLimitResp &response) = 0;
    virtual int UpdateDeviceName(iot::api::UpdateDeviceNameReq &request, iot::api::UpdateDeviceNameResp &response) = 0;
    virtual int GetStoreList(iot::api::GetStoreListReq &request, iot::api::GetStoreListResp &response) = 0;

    // The signed-in user. It stays after a sign-out, until the next sign-in.
    virtual int LoginSmb(iot::api::LoginSmbReq &request, iot::api::LoginSmbResp &response) = 0;
    // Adopts a store-service sign-in that was made without this facade. `key` is the request's time and user name.
    virtual void UpdateSmbLoginInfo(const iot::api::LoginSmbResp &response, const std::string &key) = 0;
    virtual void UpdateloginInfoBaseOnBms(const std::string &token, const std::string &uid) = 0;
    virtual void UpdateToken(const std::string &token) = 0;
    virtual void UpdateBmsLoginInfo(const iot::bms::LoginBmsResp &response) = 0; // of a sign-in at the organisation
    virtual int LogoutSmb(iot::api::LogoutSmbReq &request, iot::api::LogoutSmbResp &response) = 0;
    virtual int GetClientConfig(iot::api::GetClientConfigResp &response) = 0;

    // The regions in which the recordings of a device are kept, latest first.
    virtual int RegionList(iot::api::RegionListReq &request, iot::api::RegionListResp &response) = 0;
    virtual int RegionListVrs(const std::string &deviceToken, const std::string &deviceId,
                              iot::bms::RegionListVrsResp &response) = 0;
    virtual int RegionListV2(const std::string &deviceToken, const iot::bms::RegionListV2Req &request,
                             iot::bms::RegionListV2Rsp &response) = 0;

    // Always 0 once started: a share that has no token in the response could not be exchanged.
    virtual int ShareId2Token(const iot::api::ShareId2TokenReq &request, iot::api::ShareId2TokenResp &response) = 0;

    // What a device has recorded, from all its regions, latest first. The Cds operations ask one region only, whose
    // record service is `host`, and so does EventThumbnailV2: for at most 50 events.
    virtual int SectionList(const iot::api::SectionEventListReq &request, iot::api::SectionListData &response) = 0;
    virtual int CdsEventList(const std::string &host, const iot::api::SectionEventListReq &request,
                             iot::api::EventListResp &response) = 0;
    virtual int EventList(const iot::api::SectionEventListReq &request, iot::api::EventListData &response) = 0;
    virtual int CdsEventThumbnail(const std::string &host, iot::api::EventThumbnailReq &request,
                                  iot::api::EventThumbnailResp &response) = 0;
    virtual int EventThumbnailV2(const std::string &host, const iot::api::EventThumbnailV2Req &request,
                                 iot::api::EventThumbnailV2Resp &response) = 0;

    // Devices and their settings.
    virtual int GetUtcTime(iot::api::GetUtcTimeResp &response) = 0;
    virtual int DeviceListById(iot::api::DeviceListByIdReq &request, iot::api::DeviceListResp &response) = 0;
    virtual int DeviceListByShareId(iot::api::DeviceListByShareIdReq &request, iot::api::DeviceListResp &response) = 0;
    // Asks also whether the first device is online.
    virtual int DeviceListByUserId(iot::api::DeviceListByUserIdReq &request,
                                   iot::api::DeviceListByUserIdResp &response) = 0;
    virtual int BindWiredCamera(iot::api::BindWiredCameraReq &request, iot::api::BindWiredCameraResp &response) = 0;
    virtual int SetAppInfo(const iot::api::SetAppInfoReq &request, iot::api::SetAppInfoResp &response) = 0; // always -1
    virtual int GetDeviceSetting(const iot::api::DeviceSettingReq &request, iot::api::DeviceSettingResp &response) = 0;
    virtual int SaveDeviceSetting(const iot::api::SaveDeviceSettingReq &request,
                                  iot::api::SaveDeviceSettingResp &response) = 0;
    virtual int GetDeviceJsonSetting(const std::string &deviceToken, const std::string &deviceId,
                                     iot::bms::JsonSettingRsp &response) = 0;
    virtual int GetJsonSettings(const std::string &deviceToken, const iot::bms::JsonSettingReq &request,
                                iot::bms::JsonSettingRsp &response) = 0;
    virtual int SaveJsonSettings(const std::string &deviceToken, const iot::bms::SaveJsonSettingReq &request,
                                 iot::bms::CommonResp &response) = 0;
    // 1 when the device has its settings as JSON. Any other number means no, or that it could not be asked.
    virtual int SupportXml2Json(const std::string &deviceToken, const std::string &deviceId) = 0;
    virtual int SupportXml2JsonNew(const std::string &deviceToken, const std::string &deviceId) = 0;
    // `settings` holds the device's "did" on input and its settings on output. The last string is not used.
    virtual int GetDeviceXml2JsonSetting(std::string &settings, const std::string &deviceToken,
                                         const std::string &deviceId, const std::string &) = 0;
    virtual int RebootDevice(const iot::api::RebootDeviceReq &request, iot::api::RebootDeviceResp &response) = 0;
    virtual int DeviceUnregist(iot::api::DeviceUnregistReq &request, iot::api::DeviceUnregistResp &response) = 0;
    virtual int CheckUpdate(iot::api::CheckUpdateReq &request, iot::api::CheckUpdateResp &response) = 0;
    virtual int GetCameraVersion(const iot::api::CameraInfoV2Req &request, iot::api::CameraInfoV2Resp &response) = 0;

    // The relay servers of a device. The overloads with a string return the raw response.
    virtual int GetRelayIplist(const iot::api::RelayIplistReq &request, std::string &reply) = 0;
    virtual int GetRelayIplist(const iot::api::RelayIplistReq &request, iot::api::RelayIplistResp &response) = 0;
    virtual int AssignRelayIp(iot::api::AssignRelayIpReq &request, std::string &reply) = 0;
    virtual int AssignRelayIp(iot::api::AssignRelayIpReq &request, iot::api::AssignRelayIpResp &response) = 0;
    virtual int DeviceWakeUp(const std::string &deviceId, const std::string &wakeUp) = 0;

    // The base URLs of the services that are asked before a camera is played, as far as they are known.
    virtual std::vector<std::string> PlayServices() = 0;

    // The organisation service.
    virtual int PreLoginBms(iot::bms::PreLoginBmsReq &request, iot::bms::PreLoginBmsResp &response) = 0;
    virtual int LoginBms(iot::bms::LoginBmsReq &request, iot::bms::LoginBmsResp &response) = 0;
    virtual int LogoutBms(iot::bms::CommonResp &response) = 0;
    virtual int GetBranchInfo(const iot::bms::GetBranchInfoReq &request, iot::bms::GetBranchInfoResp &response) = 0;
    virtual int GetRootBranchList(iot::bms::GetBranchChildrenListResp &response) = 0;
    virtual int GetBranchChildrenList(const iot::bms::GetBranchInfoReq &request,
                                      iot::bms::GetBranchChildrenListResp &response) = 0;
    // The root branch includes the extra cameras of "orglist.json".
    virtual int GetBranchCamerasList(const iot::bms::GetBranchInfoReq &request,
                                     iot::bms::GetBranchCamerasListResp &response) = 0;
    virtual int StarCamera(const iot::bms::StarCameraReq &request, iot::bms::CommonResp &response) = 0;
    virtual int UnStarCamera(const iot::bms::StarCameraReq &request, iot::bms::CommonResp &response) = 0;
    virtual int GetStarCameraList(iot::bms::GetStarCameraListResp &response) = 0;
    virtual int GetStarCameraInfo(const iot::bms::GetStarCameraInfoReq &request,
                                  iot::bms::GetStarCameraInfoResp &response) = 0;
    virtual int UpdateClientName(const iot::bms::UpdateClientNameReq &request,
                                 iot::bms::UpdateClientNameResp &response) = 0;

    // More about devices.
    virtual int UpdateJsonSettings(iot::api::SaveJsonSettingsReq &request,
                                   iot::api::SaveJsonSettingsResp &response) = 0;
    virtual int GetUserPackageInfo(const std::string &deviceToken, const iot::bms::GetUserPackageInfoReq &request,
                                   iot::bms::GetUserPackageInfoResp &response) = 0;
    virtual int UpdateCustomOsd(const std::string &deviceToken, iot::bms::UpdateCustomOsdReq &request,
                                iot::bms::CommResp &response) = 0; // at most 50 texts
    virtual int SendNotify(const std::string &deviceToken, const iot::bms::DeviceNotifyReq &request,
                           iot::bms::CommonResp &response) = 0;
    virtual int UpdateDetectInfo(const iot::api::UpdateDetectReq &request) = 0;

    // Cameras behind a video platform of the national standard.
    virtual int GBPtzControl(const iot::gb::GBPtzReq &request, iot::gb::GBPtzResp &response) = 0;
    virtual int GBPlaybackControl(const iot::gb::GBPlaybackCtrlReq &request, iot::gb::GBPlaybackCtrlResp &response) = 0;
    virtual int GBPlay(const iot::gb::GBWakeupReq &request, iot::gb::GBWakeupResp &response) = 0;
    virtual int GBRecordQuery(const iot::gb::GBTimelineReq &request, iot::gb::GBTimelineResp &response) = 0;
    virtual int GBStop(const iot::gb::GBStopReq &request, iot::gb::GBStopResp &response) = 0;
    virtual int GBDeviceStatus(const iot::gb::GBDeviceStatusReq &request, iot::gb::GBDeviceStatusResp &response) = 0;

    // The signed-in user, and the first virtual user: the account under which the device services know the cameras.
    // Unknown values are empty or 0.
    virtual std::string GetUserQrcode() = 0;
    virtual std::string GetUserId() = 0;
    virtual std::string GetSessionId() = 0;
    virtual std::string GetUserToken() = 0;
    virtual std::string GetUserName() = 0;
    virtual std::string GetVirtualUserId() = 0;
    virtual std::string GetVirtualUserName() = 0;
    virtual std::string GetStoreVirtualPassword() = 0;
    virtual std::string GetVirtualProductKey() = 0;
    virtual std::string GetRootBranchId() = 0;
    virtual std::string GetVirtualToken() = 0;
    virtual std::int64_t GetVirtualUid() = 0;
    virtual std::int64_t GetVirtualDid() = 0;
    virtual void SetSystemVersion(const std::string &version) = 0; // the operating system, for the services
    virtual std::string GetClientName() = 0;

    // 0, or 1 when the transfer failed. Works before the start, too.
    virtual int HttpGet(const std::string &url, std::string &reply) = 0;

protected:
    ~CRestApiInterface() = default;
};
