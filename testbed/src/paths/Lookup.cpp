/*
 * Tells clients how to reach a camera: which relay to use, whether it is online, and whether a
 * request to wake it is in order. The relay is always the one in the shared state, at this
 * computer's own address. Some handlers read their parameters from the form itself, others from
 * JSON text in its field "jsonObject".
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// The port is sent as text. Callers add the members that their own reply needs.
Json relay(const Call &call)
{
    return {{"relayhost", "127.0.0.1"}, {"relayport", std::to_string(call.state.relay->port())}};
}

// The token must be a user's in any case. It is compared with the camera only if the device is
// known; an unknown device is not refused here.
void checkDevice(const Call &call, const Json &fields)
{
    const std::string token = text(fields, "token");
    checkUserToken(call, token);
    if (const Json *camera = call.state.organisation.find("cameras", "deviceId", text(fields, "deviceid")))
        checkToken(call, token, *camera);
}

Reply relays(Call &call)
{
    checkDevice(call, call.fields);
    const Json *camera = call.state.organisation.find("cameras", "deviceId", call.fields["deviceid"]);
    Json server = relay(call);
    server.update(
        {{"deviceid", call.fields["deviceid"]}, {"channelNo", "1"}, {"channelname", "720p"}, {"privateip", ""}});
    // An offline camera gets an empty list rather than an error. An unknown one counts as online
    // and gets the relay.
    const bool isOffline = camera && camera->value("isOffline", false);
    return answerOfDevices(
        {{"failmsg", ""}, {"username", ""}, {"iplist", isOffline ? Json::array() : Json::array({server})}});
}

Reply assignedRelay(Call &call)
{
    text(call.fields, "accessKey");
    const Json device = Json::parse(text(call.fields, "jsonObject"), nullptr, false);
    checkDevice(call, device);
    Json server = relay(call);
    server.update({{"failmsg", ""}, {"relayDomainName", "localhost"}});
    return answerOfDevices(server);
}

Reply wakeUp(Call &call)
{
    const Json device = Json::parse(text(call.fields, "jsonObject"), nullptr, false);
    if (text(device, "productkey") != text(call.fields, "accessKey"))
        throw Refusal{InvalidParameter, "\"productkey\" is not the access key"};
    text(device, "wakeup");
    // Nothing is woken; the lookup is there to refuse unknown devices.
    cameraWith(call.state, text(device, "deviceid"));
    return answerOfDevices({});
}

Reply onlineStatusOf(Call &call)
{
    const Json &camera = cameraWith(call.state, text(wrappedFields(call), "deviceId"));
    checkToken(call, call.request.header("userToken"), camera);
    // Every status other than "available" is reported as 0.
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
