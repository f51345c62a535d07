#pragma once

#include <string>
#include <vector>

// The responses with which the client serves a relay lookup: {"sdkCode": 0, "sdkData": "<the service's JSON>"}.
namespace KESH {

struct RelayInfo
{
    std::string channelNo;
    std::string channelName;
    std::string host;
    std::string port;
    std::string deviceId;
    std::string domainName;
    std::string publicIpV6;
};

// Both return 0, the code with which the request or the service failed, or -1 for a malformed response.
int HandleAssignRelayIp(const std::string &response, RelayInfo &relay);
int HandleGetRelayIpInfoList(const std::string &response, std::vector<RelayInfo> &relays);

} // namespace KESH
