#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// Every client is up to date.
Reply newestClient(Call &call)
{
    for (const char *member : {"productKey", "os", "bundleId"})
        text(call.fields, member);
    if (call.request.header("flowInfo").empty())
        throw Refusal{InvalidParameter, "the header \"flowInfo\" is missing"};
    return answerOfDevices({{"version", text(call.fields, "clientAppVersion")}, {"updatetype", 0}});
}

Reply cameraVersions(Call &call)
{
    Json versions = Json::array();
    for (const Json &wanted : call.fields.value("cameras", Json::array())) {
        const Json &camera = cameraWith(call.state, text(wanted, "cameraId"));
        versions.push_back(
            {{"failflag", 0},
             {"cameraid", camera.at("serial")},
             {"updateinfo", {{"currentfirmwareversion", "5.2.1"}, {"currentcameraappversion", "3.0.7"}}}});
    }
    Reply reply;
    reply.body = versions.dump();
    return reply;
}

} // namespace

void addUpdates(Paths &paths)
{
    paths.add("POST", "auto-update/checkCompatibility", openToAll, newestClient);
    paths.add("POST", "auto-update/checkMultiCameraV2", openToAll, cameraVersions);
}

} // namespace testbed
