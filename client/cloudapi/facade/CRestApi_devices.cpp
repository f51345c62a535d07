#include "cloudapi/facade/CRestApi.h"

#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/SignedRequests.h"

using namespace iot;

namespace {

// Logs when the token is missing.
bool isKnown(const std::string &deviceToken, const char *function)
{
    if (deviceToken.empty())
        NetworkLog::error(function, "error, devUserToken is empty\n");
    return !deviceToken.empty();
}

} // namespace

int CRestApi::RegionListVrs(const std::string &deviceToken, const std::string &deviceId,
                            bms::RegionListVrsResp &response)
{
    if (deviceToken.empty() || deviceId.empty()) {
        NetworkLog::error("CRestApi::RegionListVrs", "error, devToken or deviceId is null\n");
        return NotSent;
    }
    return m_isStarted ? m_clients->gateway.RegionListVrs(deviceToken, deviceId, response) : notStarted;
}

int CRestApi::ShareId2Token(const api::ShareId2TokenReq &request, api::ShareId2TokenResp &response)
{
    const char *const function = "CRestApi::ShareId2Token";

    if (!m_isStarted)
        return NotStarted;
    if (request.shared_user_infos().empty())
        NetworkLog::error(function, "ShareId2Token info empty");
    for (const api::ShareInfo &share : request.shared_user_infos()) {
        bms::GwShareId2TokenReq query;
        query.mutable_data()->set_shareid(share.shareid());
        bms::GwShareId2TokenRsp reply;
        const int status = m_clients->gateway.ShareId2Token(share.accesstoken(), query, reply);
        api::ShareRespItem &item = *response.add_data();
        item.set_shareid(share.shareid());
        if (status != 0 || reply.data().token().empty()) {
            NetworkLog::error(function, "ShareId2Token ERR item {} code {}", share.shareid(), status);
            continue;
        }
        item.set_userid(std::to_string(reply.data().uid()));
        item.set_token(reply.data().token());
    }
    return 0;
}

// A live view and the thumbnail of its camera want it at the same time.
int CRestApi::DeviceListByUserId(api::DeviceListByUserIdReq &request, api::DeviceListByUserIdResp &response)
{
    if (!m_isStarted)
        return NotStarted;
    const auto result = m_deviceLists.get(request.SerializePartialAsString(), [&] {
        api::DeviceListByUserIdResp own;
        const int status = describeDevice(request, own);
        return std::pair(status, own);
    });
    if (!result)
        return NotSent;
    response = result->second;
    return result->first;
}

int CRestApi::describeDevice(api::DeviceListByUserIdReq &request, api::DeviceListByUserIdResp &response)
{
    int status = m_clients->devices.DeviceListByUserId(request, response);
    if (status != 0 || response.devicelist().empty())
        return status;

    api::DeviceListItem &device = *response.mutable_devicelist(0);
    zarn::region::RegionAddr region;
    const bool isKnown = m_regions.GetRegion(request.deviceid(), request.token(), region) == 0;
    if (isKnown && device.has_nowregion() && region.region != device.nowregion()) { // the device has moved
        m_regions.BuildCache(request.deviceid(), request.token(), region.startTime);
        m_regions.GetRegion(request.deviceid(), request.token(), region);
    }

    api::OnlineStatusReq query;
    query.mutable_data()->set_deviceid(request.deviceid());
    api::OnlineStatusRsp online;
    const std::string &server = region.lookup_server;
    const LookupApi &lookup = m_clients->lookup;
    status = server.empty() ? lookup.OnlineStatus(request.token(), query, online)
                            : lookup.OnlineStatus(server, request.token(), query, online);
    if (status == 0)
        device.set_onlinestatus(online.data().onlinestatus() == 1 ? "available" : "unavailable");
    return status;
}

// The lookup service of the device's current region; empty when the shared one has to be used.
std::string CRestApi::lookupServerOf(const std::string &deviceId, const std::string &deviceToken)
{
    zarn::region::RegionAddr region;
    m_regions.GetRegion(deviceId, deviceToken, region);
    return region.lookup_server;
}

int CRestApi::GetRelayIplist(const api::RelayIplistReq &request, std::string &reply)
{
    return relaysOf(request, reply);
}

int CRestApi::GetRelayIplist(const api::RelayIplistReq &request, api::RelayIplistResp &response)
{
    return relaysOf(request, response);
}

template <typename Reply>
int CRestApi::relaysOf(const api::RelayIplistReq &request, Reply &reply)
{
    if (!m_isStarted)
        return NotStarted;
    const std::string server = lookupServerOf(request.deviceid(), request.token());
    const LookupApi &lookup = m_clients->lookup;
    return server.empty() ? lookup.GetRelayIplist(request, reply) : lookup.GetRelayIplist(server, request, reply);
}

std::vector<std::string> CRestApi::PlayServices()
{
    if (!m_isStarted)
        return {};
    std::vector<std::string> services{m_clients->store.credentials().host, m_clients->gateway.credentials().host,
                                      m_clients->devices.credentials().host};
    for (const std::string &server : m_regions.LookupServers())
        services.push_back(BaseUrl(server));
    return services;
}

int CRestApi::SetAppInfo(const api::SetAppInfoReq &, api::SetAppInfoResp &)
{
    return NotSent;
}

int CRestApi::GetUserPackageInfo(const std::string &deviceToken, const bms::GetUserPackageInfoReq &request,
                                 bms::GetUserPackageInfoResp &response)
{
    if (!isKnown(deviceToken, "CRestApi::GetUserPackageInfo"))
        return NotSent;
    return m_isStarted ? m_clients->gateway.GetUserPackageInfo(deviceToken, request, response) : notStarted;
}

int CRestApi::UpdateCustomOsd(const std::string &deviceToken, bms::UpdateCustomOsdReq &request, bms::CommResp &response)
{
    const char *const function = "CRestApi::UpdateCustomOsd";
    constexpr int maxTexts = 50;

    if (!isKnown(deviceToken, function))
        return NotSent;
    if (!m_isStarted)
        return NotStarted;
    const int texts = request.data().data().osd_size();
    if (texts > maxTexts) {
        NetworkLog::error(function, "osd num {} max {}", texts, maxTexts);
        return NotSent;
    }
    return m_clients->gateway.UpdateCustomOsd(deviceToken, request, response);
}

int CRestApi::SendNotify(const std::string &deviceToken, const bms::DeviceNotifyReq &request, bms::CommonResp &response)
{
    if (!isKnown(deviceToken, "CRestApi::SendNotify"))
        return NotSent;
    return m_isStarted ? m_clients->gateway.SendNotify(deviceToken, request, response) : notStarted;
}
