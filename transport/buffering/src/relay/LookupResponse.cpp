#include "relay/LookupResponse.h"

#include "common/Json.h"
#include "common/Log.h"
#include "common/Strings.h"

#include <algorithm>

namespace KESH {

namespace {

std::string text(const Json::Value &object, const char *name)
{
    return StringMember(object, name).value_or("");
}

int malformed(const char *message)
{
    CORVANE_LOG("%s\n", message);
    return -1;
}

// Unwraps the service's JSON and checks that it has these strings.
int unwrap(const Json::Value &outer, std::initializer_list<const char *> required, Json::Value &data)
{
    const std::optional<int> code = IntMember(outer, "sdkCode");
    const std::optional<std::string> inner = StringMember(outer, "sdkData");
    if (!code || !inner)
        return malformed("error: lookup_response error!");
    if (*code != 0) {
        CORVANE_LOG("error: request failed, %s, return %d\n", inner->c_str(), *code);
        return *code;
    }
    const std::optional<Json::Value> parsed = ParseJsonObject(*inner);
    if (!parsed)
        return malformed("error: parse sdk_data failed!");
    data = *parsed;
    if (!std::all_of(required.begin(), required.end(), [&](const char *name) { return StringMember(data, name); }))
        return malformed("error: sdk_data error!");
    return 0;
}

int failFlag(const Json::Value &data)
{
    const int flag = ToInt(text(data, "failflag"));
    if (flag != 0)
        CORVANE_LOG("error failflag %d!\n", flag);
    return flag;
}

} // namespace

int HandleAssignRelayIp(const std::string &response, RelayInfo &relay)
{
    const std::optional<Json::Value> outer = ParseJsonObject(response);
    if (!outer)
        return malformed("error: parse lookup_response failed!");
    Json::Value data;
    if (const int code = unwrap(*outer, {"failflag", "failmsg", "relayhost", "relayport", "relayDomainName"}, data))
        return code;
    relay.host = text(data, "relayhost");
    relay.port = text(data, "relayport");
    relay.domainName = text(data, "relayDomainName");
    relay.publicIpV6 = text(data, "publicIpV6");
    return failFlag(data);
}

int HandleGetRelayIpInfoList(const std::string &response, std::vector<RelayInfo> &relays)
{
    Json::Value data;
    const Json::Value outer = ParseJsonObject(response).value_or(Json::Value());
    if (const int code = unwrap(outer, {"failflag", "failmsg", "username"}, data))
        return code;
    const Json::Value &list = Member(data, "iplist");
    if (!list.isArray())
        return malformed("error: sdk_data error!");
    for (const Json::Value &entry : list) {
        RelayInfo &relay = relays.emplace_back();
        relay.channelNo = text(entry, "channelNo");
        relay.channelName = text(entry, "channelname");
        relay.host = text(entry, "relayhost");
        relay.port = text(entry, "relayport");
        relay.deviceId = text(entry, "deviceid");
        relay.publicIpV6 = text(entry, "publicIpV6");
    }
    return failFlag(data);
}

} // namespace KESH
