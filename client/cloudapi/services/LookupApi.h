#pragma once

#include "cloudapi/schema/LookupApi.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <string>

namespace iot {

// Asks the lookup service which relay server carries a device's streams and whether the device is online, and wakes
// sleeping devices. All operations return a status (ReplyStatus.h); those that return the raw response report only
// whether it arrived. `host` overrides the client's host for that call.
class LookupApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    int GetRelayIplist(const api::RelayIplistReq &request, api::RelayIplistResp &response) const;
    int GetRelayIplist(const api::RelayIplistReq &request, std::string &reply) const;
    int GetRelayIplist(const std::string &host, const api::RelayIplistReq &request,
                       api::RelayIplistResp &response) const;
    int GetRelayIplist(const std::string &host, const api::RelayIplistReq &request, std::string &reply) const;

    // The request gets the client's access key unless it has one.
    int AssignRelayIp(api::AssignRelayIpReq &request, api::AssignRelayIpResp &response) const;
    int AssignRelayIp(api::AssignRelayIpReq &request, std::string &reply) const;

    // Returns 0 for any response, whatever its content.
    int deviceWakeUp(const std::string &deviceId, const std::string &wakeUp) const;

    int OnlineStatus(const std::string &userToken, const api::OnlineStatusReq &request,
                     api::OnlineStatusRsp &response) const;
    int OnlineStatus(const std::string &host, const std::string &userToken, const api::OnlineStatusReq &request,
                     api::OnlineStatusRsp &response) const;
};

} // namespace iot
