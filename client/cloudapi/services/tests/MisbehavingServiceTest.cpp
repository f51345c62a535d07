#include "ClientTest.h"
#include "cloudapi/services/BmsBranchApi.h"
#include "cloudapi/services/BmsOrgApi.h"
#include "cloudapi/services/BmsStarApi.h"
#include "cloudapi/services/GBApi.h"
#include "cloudapi/services/GatewayApi.h"
#include "cloudapi/services/LookupApi.h"
#include "cloudapi/services/SmbApi.h"
#include "cloudapi/services/UpdateApi.h"
#include "cloudapi/transport/tests/WrittenLog.h"

#include <functional>

using namespace iot;
using namespace testing;
using testbed::Fault;

namespace {

const char token[] = "3f2c-of-the-user";

using Send = std::function<int()>;

template <typename Client, typename Request, typename Response>
Send with(const Client &client, int (Client::*operation)(Request &, Response &) const)
{
    return [&client, operation] {
        std::remove_const_t<Request> request;
        Response response;
        return (client.*operation)(request, response);
    };
}

template <typename Client, typename Response>
Send with(const Client &client, int (Client::*operation)(Response &) const)
{
    return [&client, operation] {
        Response response;
        return (client.*operation)(response);
    };
}

template <typename Request, typename Response>
Send with(const GatewayApi &client, int (GatewayApi::*operation)(const std::string &, Request &, Response &) const)
{
    return [&client, operation] {
        std::remove_const_t<Request> request;
        Response response;
        return (client.*operation)(token, request, response);
    };
}

class MisbehavingService : public ClientTest
{
protected:
    MisbehavingService()
    {
        for (BaseApi *client : std::initializer_list<BaseApi *>{&users, &organisations, &branches, &favourites, &store,
                                                                &updates, &lookup, &gateway, &devices})
            client->UpdateToken(token);
    }

    BmsUserApi users{key, secret, host};
    BmsOrgApi organisations{key, secret, host};
    BmsBranchApi branches{key, secret, host};
    BmsStarApi favourites{key, secret, host};
    SmbApi store{key, secret, host};
    UpdateApi updates{key, secret, host};
    LookupApi lookup{key, secret, host};
    GatewayApi gateway{key, secret, host};
    GBApi devices{key, secret, host};
};

} // namespace

TEST_F(MisbehavingService, GivesEachCallItsStatus)
{
    const std::pair<const char *, Send> calls[] = {
        {"ms/v1/users/sessions/pre", with(users, &BmsUserApi::PreLoginBms)},
        {"api/v1/users/sessions", with(users, &BmsUserApi::LoginBms)},
        {"api/v1/users/sessions", with(users, &BmsUserApi::LoginBmsByToken)},
        {"api/v1/users/sessions", with(users, &BmsUserApi::UpdateBmsToken)},
        {"api/v1/users/sessions", with(users, &BmsUserApi::LogoutBms)},
        {"api/v1/users/clients/info", with(users, &BmsUserApi::UpdateClientName)},
        {"api/v1/orgs/0",
         [&] {
             bms::CommonResp response;
             return organisations.GetOrgsInfo({}, response);
         }},
        {"api/v1/branches/root", with(branches, &BmsBranchApi::GetRootBranchList)},
        {"api/v1/branches/", with(branches, &BmsBranchApi::GetBranchInfo)},
        {"api/v1/branches//children", with(branches, &BmsBranchApi::GetBranchChildrenList)},
        {"api/v1/branches//cameras", with(branches, &BmsBranchApi::GetBranchCamerasList)},
        {"api/v1/star/cameras", with(favourites, &BmsStarApi::StarCamera)},
        {"api/v1/star/cameras", with(favourites, &BmsStarApi::GetStarCameraList)},
        {"api/v1/star/cameras/0", with(favourites, &BmsStarApi::UnStarCamera)},
        {"api/v1/star/cameras/0", with(favourites, &BmsStarApi::GetStarCameraInfo)},

        {"app/v1/user/login", with(store, &SmbApi::LoginSmb)},
        {"v1/sg/get/deviceInfo", with(store, &SmbApi::GetDeviceInfo)},
        {"ms/v1/client/config", with(store, &SmbApi::GetClientConfig)},
        {"auto-update/checkCompatibility", with(updates, &UpdateApi::CheckUpdate)},

        {"lookup/getRelayIPList",
         with<LookupApi, const api::RelayIplistReq, api::RelayIplistResp>(lookup, &LookupApi::GetRelayIplist)},
        {"lookup/sigV2/assignRelayIp",
         with<LookupApi, api::AssignRelayIpReq, api::AssignRelayIpResp>(lookup, &LookupApi::AssignRelayIp)},

        {"current/pkg/get", with(gateway, &GatewayApi::GetUserPackageInfo)},
        {"device/region/v2/list", with(gateway, &GatewayApi::RegionList)},
        {"device/region/list",
         [&] {
             bms::RegionListVrsResp response;
             return gateway.RegionListVrs(token, "WW24011101", response);
         }},
        {"osd/watermark/edit", with(gateway, &GatewayApi::UpdateCustomOsd)},
        {"notify/send", with(gateway, &GatewayApi::SendNotify)},
        {"user/share/token", with(gateway, &GatewayApi::ShareId2Token)},
        {"kolva/device/entity/save", with(gateway, &GatewayApi::SaveJsonSettings)},

        {"gb/device/ptz/control", with(devices, &GBApi::PtzControl)},
        {"gb/device/media/playback/control", with(devices, &GBApi::PlaybackControl)},
        {"gb/device/media/play", with(devices, &GBApi::Play)},
        {"gb/device/media/record/query", with(devices, &GBApi::RecordQuery)},
        {"gb/device/media/stop", with(devices, &GBApi::Stop)},
        {"gb/device/status", with(devices, &GBApi::DeviceStatus)},
    };
    const std::pair<Fault, int> faults[] = {{{Fault::Code, 34029}, ServiceCode + 34029},
                                            {{Fault::Empty}, UnreadableReply},
                                            {{Fault::NotJson}, UnreadableReply},
                                            {{Fault::CutOff}, NotSent}};
    const WrittenLog log;
    for (const auto &[path, send] : calls) {
        for (const auto &[fault, status] : faults) {
            service.addFault(path, fault);
            EXPECT_EQ(send(), status) << path << ", fault " << fault.kind;
        }
    }
    EXPECT_THAT(log.text(), HasSubstr("iot::BmsBranchApi::GetBranchInfo GetBranch fail,ret:-1"));
    for (const std::string &unwritten : {std::string(token), secret})
        EXPECT_THAT(log.text(), Not(HasSubstr(unwritten)));
}
