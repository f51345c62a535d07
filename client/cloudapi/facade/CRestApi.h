/*
 * Gives the program one object through which it reaches the cloud services. Intialize() creates
 * the clients in Clients; from then on a forwarding operation checks m_isStarted, passes its
 * arguments to the matching client and returns that client's status. The signed-in user is kept in
 * m_login, which the getters read through login(), a handle that holds m_loginMutex until the end
 * of the statement. Forwarded requests therefore run without a lock of the facade, while the login
 * is read by one thread at a time.
 */
#pragma once

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/DevRegion.h"
#include "cloudapi/schema/CasApi.pb.h"
#include "cloudapi/schema/Conf.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/services/BmsBranchApi.h"
#include "cloudapi/services/BmsOrgApi.h"
#include "cloudapi/services/BmsStarApi.h"
#include "cloudapi/services/BmsUserApi.h"
#include "cloudapi/services/CdsApi.h"
#include "cloudapi/services/EsdApi.h"
#include "cloudapi/services/GBApi.h"
#include "cloudapi/services/GatewayApi.h"
#include "cloudapi/services/LookupApi.h"
#include "cloudapi/services/SmbApi.h"
#include "cloudapi/services/UpdateApi.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

// The implementation of CRestApiInterface. Most operations only forward to the client of their service and are defined
// here.
class CRestApi : public CRestApiInterface
{
public:
    virtual ~CRestApi() = default;

    // CRestApi.cpp
    bool HasStartFailed() const override { return m_hasStartFailed; }
    // Returns 0 at once when the facade has already started, whatever the arguments. Without a
    // discovery address, or when discovery fails, it returns NotSent, and a later call tries again
    // from the beginning.
    int Intialize(const std::string &productKey, const std::string &secret, const std::string &hostConfigFile,
                  const std::string &discoveryUrl) override;
    int HttpGet(const std::string &url, std::string &reply) override;

    // CRestApi_login.cpp
    int LoginSmb(iot::api::LoginSmbReq &request, iot::api::LoginSmbResp &response) override;
    void UpdateSmbLoginInfo(const iot::api::LoginSmbResp &response, const std::string &key) override;
    void UpdateloginInfoBaseOnBms(const std::string &token, const std::string &uid) override;
    void UpdateToken(const std::string &token) override;
    void UpdateBmsLoginInfo(const iot::bms::LoginBmsResp &response) override;
    int LoginBms(iot::bms::LoginBmsReq &request, iot::bms::LoginBmsResp &response) override;
    void SetSystemVersion(const std::string &version) override;
    std::string GetProductKey() override;
    // The getters return copies, made while the login is still locked, so a caller never holds a
    // reference into m_login. Two calls take the lock twice: a sign-in between them can change the
    // user, so the results of GetUserId() and GetUserToken() need not belong together.
    std::string GetUserQrcode() override { return login()->store.qrcode(); }
    std::string GetUserId() override { return std::to_string(login()->user.id()); }
    std::string GetSessionId() override { return login()->store.sessionid(); }
    std::string GetUserToken() override { return login()->user.token(); }
    std::string GetUserName() override { return login()->user.username(); }
    std::string GetVirtualUserId() override;
    // Without a virtual user this reads from an empty one, so the result is the field's default
    // rather than an error.
    std::string GetVirtualUserName() override { return login()->virtualUser().username(); }
    std::string GetStoreVirtualPassword() override;
    std::string GetVirtualProductKey() override { return login()->virtualUser().productkey(); }
    std::string GetRootBranchId() override { return login()->rootBranchId; }
    std::string GetVirtualToken() override { return login()->virtualUser().token(); }
    std::int64_t GetVirtualUid() override { return login()->virtualUser().uid(); }
    std::int64_t GetVirtualDid() override { return login()->virtualUser().did(); }
    std::string GetClientName() override { return login()->user.clientname(); }

    // CRestApi_recordings.cpp
    int RegionList(iot::api::RegionListReq &request, iot::api::RegionListResp &response) override;
    int SectionList(const iot::api::SectionEventListReq &request, iot::api::SectionListData &response) override;
    int EventList(const iot::api::SectionEventListReq &request, iot::api::EventListData &response) override;
    int EventThumbnailV2(const std::string &host, const iot::api::EventThumbnailV2Req &request,
                         iot::api::EventThumbnailV2Resp &response) override;

    // CRestApi_devices.cpp
    int RegionListVrs(const std::string &deviceToken, const std::string &deviceId,
                      iot::bms::RegionListVrsResp &response) override;
    int ShareId2Token(const iot::api::ShareId2TokenReq &request, iot::api::ShareId2TokenResp &response) override;
    int DeviceListByUserId(iot::api::DeviceListByUserIdReq &request,
                           iot::api::DeviceListByUserIdResp &response) override;
    int SetAppInfo(const iot::api::SetAppInfoReq &request, iot::api::SetAppInfoResp &response) override;
    int GetRelayIplist(const iot::api::RelayIplistReq &request, std::string &reply) override;
    int GetRelayIplist(const iot::api::RelayIplistReq &request, iot::api::RelayIplistResp &response) override;
    int GetUserPackageInfo(const std::string &deviceToken, const iot::bms::GetUserPackageInfoReq &request,
                           iot::bms::GetUserPackageInfoResp &response) override;
    int UpdateCustomOsd(const std::string &deviceToken, iot::bms::UpdateCustomOsdReq &request,
                        iot::bms::CommResp &response) override;
    int SendNotify(const std::string &deviceToken, const iot::bms::DeviceNotifyReq &request,
                   iot::bms::CommonResp &response) override;

    // CRestApi_branches.cpp
    int GetRootBranchList(iot::bms::GetBranchChildrenListResp &response) override;
    int GetBranchChildrenList(const iot::bms::GetBranchInfoReq &request,
                              iot::bms::GetBranchChildrenListResp &response) override;
    int GetBranchCamerasList(const iot::bms::GetBranchInfoReq &request,
                             iot::bms::GetBranchCamerasListResp &response) override;

    // This and the forwarders below test m_isStarted before they touch m_clients, which is null
    // until Intialize() has created it. Before the start they return notStarted and leave the
    // response as the caller passed it, so the status has to be checked before the response is
    // read. The flag is tested once at the beginning; the call to the client then runs without a
    // lock.
    int DelPollSetting(iot::api::DelPollSettingReq &request, iot::api::DelPollSettingResp &response) override
    {
        return m_isStarted ? m_clients->store.DelPollSetting(request, response) : notStarted;
    }
    int GetPollSetting(iot::api::GetPollSettingReq &request, iot::api::GetPollSettingResp &response) override
    {
        return m_isStarted ? m_clients->store.GetPollSetting(request, response) : notStarted;
    }
    int GetPollSettingInfo(iot::api::GetPollSettingInfoReq &request,
                           iot::api::GetPollSettingInfoResp &response) override
    {
        return m_isStarted ? m_clients->store.GetPollSettingInfo(request, response) : notStarted;
    }
    int GetPk(iot::api::GetPkReq &request, iot::api::GetPkResp &response) override
    {
        return m_isStarted ? m_clients->store.GetPk(request, response) : notStarted;
    }
    int GetGroupDeviceList(iot::api::GetGroupDeviceListReq &request,
                           iot::api::GetGroupDeviceListResp &response) override
    {
        return m_isStarted ? m_clients->store.GetGroupDeviceList(request, response) : notStarted;
    }
    int GetDeviceInfo(iot::api::GetDeviceInfoReq &request, iot::api::GetDeviceInfoResp &response) override
    {
        return m_isStarted ? m_clients->store.GetDeviceInfo(request, response) : notStarted;
    }
    int AddDeviceToGroup(iot::api::GroupDeviceOprReq &request, iot::api::GroupDeviceOprResp &response) override
    {
        return m_isStarted ? m_clients->store.AddDeviceToGroup(request, response) : notStarted;
    }
    int DelDeviceFromGroup(iot::api::GroupDeviceOprReq &request, iot::api::GroupDeviceOprResp &response) override
    {
        return m_isStarted ? m_clients->store.DelDeviceFromGroup(request, response) : notStarted;
    }
    // Asks the store service, whereas the other star operations go to the client for favourites.
    int GetCameraStar(iot::api::GetDeviceStarReq &request, iot::api::GetDeviceStarResp &response) override
    {
        return m_isStarted ? m_clients->store.GetCameraStar(request, response) : notStarted;
    }
    int RemoveDevice(iot::api::RemoveDeviceReq &request, iot::api::RemoveDeviceResp &response) override
    {
        return m_isStarted ? m_clients->store.RemoveDevice(request, response) : notStarted;
    }
    int CancelShare(iot::api::CancelSharReq &request, iot::api::CancelSharResp &response) override
    {
        return m_isStarted ? m_clients->store.CancelShare(request, response) : notStarted;
    }
    int GetDeviceListByStore(iot::api::DeviceListByStoreReq &request,
                             iot::api::DeviceListByStoreResp &response) override
    {
        return m_isStarted ? m_clients->store.GetDeviceListByStore(request, response) : notStarted;
    }
    int GetStorePlayLimit(iot::api::GetStoreLimitReq &request, iot::api::GetStoreLimitResp &response) override
    {
        return m_isStarted ? m_clients->store.GetStorePlayLimit(request, response) : notStarted;
    }
    int UpdateDeviceName(iot::api::UpdateDeviceNameReq &request, iot::api::UpdateDeviceNameResp &response) override
    {
        return m_isStarted ? m_clients->store.UpdateDeviceName(request, response) : notStarted;
    }
    int GetStoreList(iot::api::GetStoreListReq &request, iot::api::GetStoreListResp &response) override
    {
        return m_isStarted ? m_clients->store.GetStoreList(request, response) : notStarted;
    }
    // Forwards only: m_login is not changed here, so this call alone does not empty the getters.
    // The same holds for LogoutBms().
    int LogoutSmb(iot::api::LogoutSmbReq &request, iot::api::LogoutSmbResp &response) override
    {
        return m_isStarted ? m_clients->store.LogoutSmb(request, response) : notStarted;
    }
    int GetClientConfig(iot::api::GetClientConfigResp &response) override
    {
        return m_isStarted ? m_clients->store.GetClientConfig(response) : notStarted;
    }
    // Goes to the gateway, which is given the token of the device in addition to the request.
    int RegionListV2(const std::string &deviceToken, const iot::bms::RegionListV2Req &request,
                     iot::bms::RegionListV2Rsp &response) override
    {
        return m_isStarted ? m_clients->gateway.RegionList(deviceToken, request, response) : notStarted;
    }
    // The caller names the host for each call. It is the first argument here but the last one of
    // the client's method, as in CdsEventThumbnail().
    int CdsEventList(const std::string &host, const iot::api::SectionEventListReq &request,
                     iot::api::EventListResp &response) override
    {
        return m_isStarted ? m_clients->recordings.EventList(request, response, host) : notStarted;
    }
    int CdsEventThumbnail(const std::string &host, iot::api::EventThumbnailReq &request,
                          iot::api::EventThumbnailResp &response) override
    {
        return m_isStarted ? m_clients->recordings.EventThumbnail(request, response, host) : notStarted;
    }
    int GetUtcTime(iot::api::GetUtcTimeResp &response) override
    {
        return m_isStarted ? m_clients->devices.GetUtcTime(response) : notStarted;
    }
    int DeviceListById(iot::api::DeviceListByIdReq &request, iot::api::DeviceListResp &response) override
    {
        return m_isStarted ? m_clients->devices.DeviceListById(request, response) : notStarted;
    }
    int DeviceListByShareId(iot::api::DeviceListByShareIdReq &request, iot::api::DeviceListResp &response) override
    {
        return m_isStarted ? m_clients->devices.DeviceListByShareId(request, response) : notStarted;
    }
    int BindWiredCamera(iot::api::BindWiredCameraReq &request, iot::api::BindWiredCameraResp &response) override
    {
        return m_isStarted ? m_clients->devices.BindWiredCamera(request, response) : notStarted;
    }
    // Reading and saving these settings goes to the devices client without a device token; the
    // JSON settings below go to the gateway and need one.
    int GetDeviceSetting(const iot::api::DeviceSettingReq &request, iot::api::DeviceSettingResp &response) override
    {
        return m_isStarted ? m_clients->devices.GetDeviceSetting(request, response) : notStarted;
    }
    int SaveDeviceSetting(const iot::api::SaveDeviceSettingReq &request,
                          iot::api::SaveDeviceSettingResp &response) override
    {
        return m_isStarted ? m_clients->devices.SaveDeviceSetting(request, response) : notStarted;
    }
    int GetDeviceJsonSetting(const std::string &deviceToken, const std::string &deviceId,
                             iot::bms::JsonSettingRsp &response) override
    {
        return m_isStarted ? m_clients->gateway.GetDeviceJsonSetting(deviceToken, deviceId, response) : notStarted;
    }
    int GetJsonSettings(const std::string &deviceToken, const iot::bms::JsonSettingReq &request,
                        iot::bms::JsonSettingRsp &response) override
    {
        return m_isStarted ? m_clients->gateway.GetJsonSettings(deviceToken, request, response) : notStarted;
    }
    int SaveJsonSettings(const std::string &deviceToken, const iot::bms::SaveJsonSettingReq &request,
                         iot::bms::CommonResp &response) override
    {
        return m_isStarted ? m_clients->gateway.SaveJsonSettings(deviceToken, request, response) : notStarted;
    }
    int SupportXml2Json(const std::string &deviceToken, const std::string &deviceId) override
    {
        return m_isStarted ? m_clients->gateway.SupportXml2Json(deviceToken, deviceId) : notStarted;
    }
    int SupportXml2JsonNew(const std::string &deviceToken, const std::string &deviceId) override
    {
        return m_isStarted ? m_clients->gateway.SupportXml2JsonNew(deviceToken, deviceId) : notStarted;
    }
    int RebootDevice(const iot::api::RebootDeviceReq &request, iot::api::RebootDeviceResp &response) override
    {
        return m_isStarted ? m_clients->devices.RebootDevice(request, response) : notStarted;
    }
    int DeviceUnregist(iot::api::DeviceUnregistReq &request, iot::api::DeviceUnregistResp &response) override
    {
        return m_isStarted ? m_clients->devices.DeviceUnregist(request, response) : notStarted;
    }
    int CheckUpdate(iot::api::CheckUpdateReq &request, iot::api::CheckUpdateResp &response) override
    {
        return m_isStarted ? m_clients->update.CheckUpdate(request, response) : notStarted;
    }
    // Although it concerns a camera, this goes to the update client and not to the devices client.
    int GetCameraVersion(const iot::api::CameraInfoV2Req &request, iot::api::CameraInfoV2Resp &response) override
    {
        return m_isStarted ? m_clients->update.GetCameraVersion(request, response) : notStarted;
    }
    // The same request has two forms: this one gives the reply as text, the next one as a message.
    int AssignRelayIp(iot::api::AssignRelayIpReq &request, std::string &reply) override
    {
        return m_isStarted ? m_clients->lookup.AssignRelayIp(request, reply) : notStarted;
    }
    int AssignRelayIp(iot::api::AssignRelayIpReq &request, iot::api::AssignRelayIpResp &response) override
    {
        return m_isStarted ? m_clients->lookup.AssignRelayIp(request, response) : notStarted;
    }
    std::vector<std::string> PlayServices() override;
    int DeviceWakeUp(const std::string &deviceId, const std::string &wakeUp) override
    {
        return m_isStarted ? m_clients->lookup.deviceWakeUp(deviceId, wakeUp) : notStarted;
    }
    // Checks only that the facade has started, not that somebody is signed in, since this can be
    // sent before a sign-in.
    int PreLoginBms(iot::bms::PreLoginBmsReq &request, iot::bms::PreLoginBmsResp &response) override
    {
        return m_isStarted ? m_clients->user.PreLoginBms(request, response) : notStarted;
    }
    int LogoutBms(iot::bms::CommonResp &response) override
    {
        return m_isStarted ? m_clients->user.LogoutBms(response) : notStarted;
    }
    int GetBranchInfo(const iot::bms::GetBranchInfoReq &request, iot::bms::GetBranchInfoResp &response) override
    {
        return m_isStarted ? m_clients->branches.GetBranchInfo(request, response) : notStarted;
    }
    int StarCamera(const iot::bms::StarCameraReq &request, iot::bms::CommonResp &response) override
    {
        return m_isStarted ? m_clients->favourites.StarCamera(request, response) : notStarted;
    }
    int UnStarCamera(const iot::bms::StarCameraReq &request, iot::bms::CommonResp &response) override
    {
        return m_isStarted ? m_clients->favourites.UnStarCamera(request, response) : notStarted;
    }
    int GetStarCameraList(iot::bms::GetStarCameraListResp &response) override
    {
        return m_isStarted ? m_clients->favourites.GetStarCameraList(response) : notStarted;
    }
    int GetStarCameraInfo(const iot::bms::GetStarCameraInfoReq &request,
                          iot::bms::GetStarCameraInfoResp &response) override
    {
        return m_isStarted ? m_clients->favourites.GetStarCameraInfo(request, response) : notStarted;
    }
    int UpdateClientName(const iot::bms::UpdateClientNameReq &request,
                         iot::bms::UpdateClientNameResp &response) override
    {
        return m_isStarted ? m_clients->user.UpdateClientName(request, response) : notStarted;
    }
    // Despite the similar name this goes to the devices client with messages of its own, while
    // SaveJsonSettings() goes to the gateway.
    int UpdateJsonSettings(iot::api::SaveJsonSettingsReq &request, iot::api::SaveJsonSettingsResp &response) override
    {
        return m_isStarted ? m_clients->devices.UpdateJsonSettings(request, response) : notStarted;
    }
    int UpdateDetectInfo(const iot::api::UpdateDetectReq &request) override
    {
        return m_isStarted ? m_clients->devices.UpdateDetectInfo(request) : notStarted;
    }
    // The operations with GB in front of their name go to nationalStandard, whose methods have the
    // same names without the prefix: GBPtzControl() calls PtzControl(), and GBDeviceStatus() calls
    // DeviceStatus().
    int GBPtzControl(const iot::gb::GBPtzReq &request, iot::gb::GBPtzResp &response) override
    {
        return m_isStarted ? m_clients->nationalStandard.PtzControl(request, response) : notStarted;
    }
    int GBPlaybackControl(const iot::gb::GBPlaybackCtrlReq &request, iot::gb::GBPlaybackCtrlResp &response) override
    {
        return m_isStarted ? m_clients->nationalStandard.PlaybackControl(request, response) : notStarted;
    }
    int GBPlay(const iot::gb::GBWakeupReq &request, iot::gb::GBWakeupResp &response) override
    {
        return m_isStarted ? m_clients->nationalStandard.Play(request, response) : notStarted;
    }
    int GBRecordQuery(const iot::gb::GBTimelineReq &request, iot::gb::GBTimelineResp &response) override
    {
        return m_isStarted ? m_clients->nationalStandard.RecordQuery(request, response) : notStarted;
    }
    int GBStop(const iot::gb::GBStopReq &request, iot::gb::GBStopResp &response) override
    {
        return m_isStarted ? m_clients->nationalStandard.Stop(request, response) : notStarted;
    }
    int GBDeviceStatus(const iot::gb::GBDeviceStatusReq &request, iot::gb::GBDeviceStatusResp &response) override
    {
        return m_isStarted ? m_clients->nationalStandard.DeviceStatus(request, response) : notStarted;
    }
    int GetDeviceXml2JsonSetting(std::string &settings, const std::string &deviceToken, const std::string &deviceId,
                                 const std::string &) override
    {
        return m_isStarted ? m_clients->gateway.GetDeviceXml2JsonSetting(settings, deviceToken, deviceId, settings)
                           : notStarted;
    }

private:
    // The status of an operation that was called too early; no request has been sent then.
    static constexpr int notStarted = iot::NotStarted;

    // One for each service.
    struct Clients
    {
        // The hosts may be empty at this point, as they are replaced once discovery has found the
        // services. Only the devices client gets the discovery address, because it carries out
        // that search.
        Clients(const std::string &productKey, const std::string &secret, const iot::api::HostConfig &hosts,
                const std::string &discoveryUrl);

        void updateToken(const std::string &token); // same user, new token

        iot::EsdApi devices;
        iot::CdsApi recordings;
        iot::SmbApi store;
        iot::LookupApi lookup;
        iot::UpdateApi update;
        iot::GatewayApi gateway;
        iot::GBApi nationalStandard;
        // This client and the three after it share the host of the store client, but they are
        // separate objects. Whatever concerns all of them, such as SetKeys() or SetHost(), has to
        // be called on each.
        iot::BmsUserApi user;
        iot::BmsOrgApi organisation;
        iot::BmsBranchApi branches;
        iot::BmsStarApi favourites;
    };

    // The signed-in user.
    struct Login
    {
        iot::api::UserData store; // as the store service described the user last
        iot::bms::BmsUserInfo user;
        iot::bms::BmsOrgInfo organisation;
        std::string rootBranchId;

        // What the clients send besides the user's token. The keys are those of the account, and empty until a sign-in
        // at the store service.
        std::string userId;
        std::string accountKey;
        std::string accountSecret;

        // Returns a reference, which for the first user points into the login. Read it within the
        // statement that holds the lock, as the getters do; a reference kept longer could change
        // under its reader during the next sign-in.
        const iot::bms::BmsVirUserInfo &virtualUser() const; // the first one, or an empty one
    };

    // The login, which stays locked until the statement ends.
    class LockedLogin
    {
    public:
        // Locks before the caller can reach the login. The constructor must stay non-explicit,
        // because login() returns a braced list, and the result has to be built in place: with a
        // lock_guard as a member the class can be neither copied nor moved.
        LockedLogin(std::mutex &mutex, Login &login) : m_lock(mutex), m_login(login) {}
        // The pointer must not be kept. The login it points to lives on after the statement, but
        // the mutex is free again by then.
        Login *operator->() { return &m_login; }

    private:
        const std::lock_guard<std::mutex> m_lock;
        Login &m_login;
    };
    // The temporary result lives until the end of the full expression, and so does the lock: in
    // "return login()->user.token()" the string is copied first and the mutex released afterwards.
    // Never use login() twice in one statement or while m_loginMutex is held, because one thread
    // cannot lock a std::mutex twice.
    LockedLogin login() { return {m_loginMutex, m_login}; }

    // Called with the start lock held and before m_isStarted is set, which is why it can write the
    // two imported members without a lock of their own. A file that cannot be read leaves its
    // member empty and does not stop the start.
    void importBranches(const std::string &folder);
    // Requires m_clients, because the devices client sends the request. Returns 0 only after the
    // hosts have been replaced; after a failed request or an empty address list they are left as
    // they were.
    int discoverServices(const std::string &productKey, const std::string &secret);

    // Requires the login lock. Returns false, keeping the previous login, when the response holds no sign-in.
    bool UpdateLoginUserInfo(const iot::api::UserData &data);
    bool UpdateBmsLoginData(const iot::bms::BmsLoginData &data);
    // Requires the login lock. Hands the login to the clients, if there are any yet.
    void signClientsIn();

    // Kind has to be named in the call, as in recordings<Kind>(request, list): List is a type
    // within Kind, and the compiler cannot deduce Kind from it. The same goes for the two
    // templates below.
    template <typename Kind>
    int recordings(const iot::api::SectionEventListReq &request, typename Kind::List &list);
    template <typename Kind>
    int recordingsIn(const std::vector<iot::api::RegionData> &regions, const iot::api::SectionEventListReq &request,
                     typename Kind::List &list);
    template <typename Kind>
    int recordingsOfNationalStandard(const iot::api::SectionEventListReq &request, typename Kind::List &list);

    int describeDevice(iot::api::DeviceListByUserIdReq &request, iot::api::DeviceListByUserIdResp &response);
    std::string lookupServerOf(const std::string &deviceId, const std::string &deviceToken);
    // Reply is deduced from the argument, unlike Kind above, which suits the two GetRelayIplist()
    // overloads, one with a text and one with a message.
    template <typename Reply>
    int relaysOf(const iot::api::RelayIplistReq &request, Reply &reply);

    void replaceDeviceCounts(iot::bms::GetBranchChildrenListResp &response) const;

    // Intialize() takes the login lock several times while it holds this one. Code that holds the
    // login lock must therefore never ask for this lock, or two threads could wait for each other.
    std::mutex m_startMutex; // held while the facade starts
    // Atomic because the operations read it without a lock. Intialize() sets it as its last step,
    // so a thread that sees true also sees the finished clients and the imported data.
    std::atomic<bool> m_isStarted = false;
    // Describes the last attempt that got as far as discovery: true after a failure there, and
    // false again once a repeated attempt succeeds. It is also false while the first attempt is
    // running, so false does not mean that the facade has started.
    std::atomic<bool> m_hasStartFailed = false;

    // Written before the start is complete, and only read from then on.
    std::map<std::string, int> m_deviceCounts; // by the name of a branch
    // The cameras from orglist.json, with "import" as their branch id. Empty if the file is
    // missing or cannot be parsed.
    iot::bms::GetBranchCamerasListResp m_importedCameras;

    std::mutex m_loginMutex; // guards the login, the key, and the clients until the start is complete
    // Null until the first start gets as far as creating the clients, so code that can run earlier
    // has to test the pointer under the login lock. A repeated start after a failure replaces the
    // object, which makes references to the old clients invalid.
    std::unique_ptr<Clients> m_clients;
    // The key passed to Intialize(). It is stored before the first step that can fail, so it is
    // there even after a failed start.
    std::string m_productKey;
    Login m_login;

    zarn::region::DevRegion m_regions;
    JoinedRequests<std::pair<int, iot::api::DeviceListByUserIdResp>> m_deviceLists; // with their status
};
