#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// A relay server carries the streams of a device. Here it has the URL of the service itself.
Json relay(const Call &call)
{
    const std::string here = call.request.header("Host");
    const size_t colon = here.rfind(':');
    return {{"relayhost", here.substr(0, colon)}, {"relayport", here.substr(colon + 1)}};
}

void checkDevice(const Call &call, const Json &fields)
{
    text(fields, "deviceid");
    if (!call.state.sessions.find(text(fields, "token")))
        throw Refusal{SessionEnded, "\"token\" names no session"};
}

Reply relays(Call &call)
{
    checkDevice(call, call.fields);
    Json server = relay(call);
    server["deviceid"] = call.fields["deviceid"];
    return answerOfDevices({{"iplist", Json::array({server})}});
}

Reply assignedRelay(Call &call)
{
    text(call.fields, "accessKey");
    const Json device = Json::parse(text(call.fields, "jsonObject"), nullptr, false);
    checkDevice(call, device);
    return answerOfDevices(relay(call));
}

Reply wakeUp(Call &call)
{
    const Json device = Json::parse(text(call.fields, "jsonObject"), nullptr, false);
    if (text(device, "productkey") != text(call.fields, "accessKey"))
        throw Refusal{InvalidParameter, "\"productkey\" is not the access key"};
    text(device, "wakeup");
    cameraWith(call.state, text(device, "deviceid"));
    return answerOfDevices({});
}

Reply onlineStatusOf(Call &call)
{
    const Json &camera = cameraWith(call.state, text(wrappedFields(call), "deviceId"));
    return answer(200, {{"onlineStatus", onlineStatus(camera) == "available" ? 1 : 0}});
}

} // namespace

void addLookup(Paths &paths)
{
    paths.add("POST", "lookup/getRelayIPList", openToAll, relays);
    paths.add("POST", "lookup/sigV2/assignRelayIp", signedForm, assignedRelay);
    paths.add("POST", "lookup/sigV2/bellWakeUp", signedForm, wakeUp);
    paths.add("POST", "lookup/app/online/status", signedForUser, onlineStatusOf);
}

} // namespace testbed
