#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// The parameters that the client passes to every page, in this order.
const char *const parameters[] = {"version",  "bundleId", "protocolVersion", "macAddress", "org_type",
                                  "webTheme", "bmsToken", "bmsUsername",     "productKey", "webLoginType"};

Reply showPage(Call &call)
{
    const std::string query = "&" + call.request.query;
    std::size_t place = 0;
    for (const std::string name : parameters) {
        place = query.find("&" + name + "=", place);
        if (place == std::string::npos)
            throw Refusal{InvalidParameter, "\"" + name + "\" is missing or not in its place"};
    }
    Reply reply;
    reply.type = "text/html; charset=utf-8";
    reply.body = "<!doctype html><title>Dorvik</title><h1>" + call.request.path + "</h1>";
    return reply;
}

} // namespace

void addWebPages(Paths &paths)
{
    for (const char *path :
         {"bms/pc/login", "pc/heartbeat", "pc/task/run", "promoteEdit/feedback", "smartSecurityWeb/coordinate",
          "pc/homepage/add-device", "pc/homepage/attendance/check", "pc/homepage/device-manage",
          "pc/homepage/device-poll", "pc/homepage/emailauthentication", "pc/homepage/event-list",
          "pc/homepage/map-view", "pc/homepage/organizationCertification", "pc/homepage/orvideopermissions",
          "pc/homepage/store-manage", "pc/homepage/subscribe-manage", "pc/homepage/system-manage",
          "pc/homepage/update-user-password", "pc/homepage/vVideoPermissions"})
        paths.add("GET", path, openToAll, showPage);
}

} // namespace testbed
