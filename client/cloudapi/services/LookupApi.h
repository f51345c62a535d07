#pragma once

#include "cloudapi/schema/LookupApi.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <string>

namespace iot {

// Asks the lookup service which relay server carries a device's streams and whether the device is online, and wakes
// sleeping devices. All operations give back a status (ReplyStatus.h); those with a reply text tell only whether it
// arrived, as the text holds the service's own answer. `host` stands in place of the client's own for that one call.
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

    // 0 as soon as the service has answered, whatever it said.
    int deviceWakeUp(const std::string &deviceId, const std::string &wakeUp) const;

    int OnlineStatus(const std::string &userToken, const api::OnlineStatusReq &request,
                     api::OnlineStatusRsp &response) const;
    int OnlineStatus(const std::string &host, const std::string &userToken, const api::OnlineStatusReq &request,
                     api::OnlineStatusRsp &response) const;
};

} // namespace iot
