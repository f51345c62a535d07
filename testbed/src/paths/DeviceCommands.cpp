/*
 * Handles commands to cameras, working on the camera objects in the shared state. Device commands
 * look the camera up by its "macId" through one helper, which refuses offline cameras, and then
 * keep a stream, change the stored camera or just answer 0. The kitchen settings take another way
 * and find their camera by serial number. The function at the end ties each handler to its path
 * and to the check on the caller.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

// Commands to cameras of the second device family. Only changes of their settings have a lasting effect here.
namespace testbed {

namespace {

// Returns a reference into the state, so what callers write through it stays with the camera. A
// camera without "isOffline" counts as online.
Json &reachedCamera(Call &call)
{
    Json &camera = cameraWith(call.state, text(call.fields, "macId"));
    if (camera.value("isOffline", false))
        throw Refusal{DeviceIsOffline, "the camera is offline"};
    return camera;
}

Reply acknowledge(Call &call)
{
    reachedCamera(call);
    return answer(0);
}

Reply keepLive(Call &call)
{
    reachedCamera(call);
    // The prefix keeps the live stream and the card stream of one camera apart: "live/A1.flv"
    // here, "card/A1.flv" in keptCardStream.
    call.state.keepStream("live/" + text(call.fields, "macId") + ".flv");
    return answer(0);
}

// The camera is looked up first, so an offline one gets no lease. Callers set `isPaused` on the
// returned lease itself.
StreamLease &keptCardStream(Call &call)
{
    wholeNumber(call.fields, "userId");
    reachedCamera(call);
    return call.state.keepStream("card/" + text(call.fields, "macId") + ".flv");
}

Reply keepCard(Call &call)
{
    keptCardStream(call);
    return answer(0);
}

Reply pauseCard(Call &call)
{
    keptCardStream(call).isPaused = true;
    return answer(0);
}

Reply playCard(Call &call)
{
    Json &camera = reachedCamera(call);
    // The camera's time is in milliseconds, the field in seconds. At a camera time of 90500 the
    // limit is 90: a "startTime" of 90 passes and 91 is refused.
    if (wholeNumber(call.fields, "startTime") > timeOf(camera) / 1000)
        throw Refusal{InvalidParameter, "\"startTime\" is no past time in seconds"};
    camera["cardPosition"] = wholeNumber(call.fields, "startTime") * 1000;
    keptCardStream(call).isPaused = false;
    return answer(0);
}

// Nothing turns: the fields are read, the camera is looked up, and no state changes.
Reply turn(Call &call)
{
    const std::string action = text(call.fields, "action");
    if (action != "start" && action != "stop")
        throw Refusal{InvalidParameter, "\"action\" is neither \"start\" nor \"stop\""};
    text(call.fields, "direction");
    wholeNumber(call.fields, "ctrlType");
    return acknowledge(call);
}

Reply stopAlarm(Call &call)
{
    wholeNumber(call.fields, "alarmType");
    return acknowledge(call);
}

Reply configure(Call &call)
{
    // Parsing without exceptions turns bad text into a discarded value, which is no object either,
    // so one test covers both cases.
    const Json change = Json::parse(text(call.fields, "body"), nullptr, false);
    if (!change.is_object())
        throw Refusal{InvalidParameter, "\"body\" holds no JSON object"};
    // A merge patch keeps members it does not name and removes those it sets to null:
    // {"a":1,"b":2} patched with {"b":null,"c":3} becomes {"a":1,"c":3}.
    reachedCamera(call)["configuration"].merge_patch(change);
    return answer(0);
}

Reply noteAiSwitch(Call &call)
{
    if (!call.state.organisation.find("accounts", "phone", text(call.fields, "phone")))
        throw Refusal{InvalidParameter, "\"phone\" is not that of an account"};
    wholeNumber(call.fields, "status");
    wholeNumber(call.fields, "type");
    return answer(0);
}

Reply configureKitchen(Call &call)
{
    Json &camera = cameraWithSerialNumber(call.state, text(call.fields, "deviceId"));
    // Indexing an absent "config" yields null, which fails the test for an object.
    if (text(call.fields, "type") != "kitchen" || !call.fields["config"].is_object())
        throw Refusal{InvalidParameter, "\"type\" is not \"kitchen\", or \"config\" is no object"};
    camera["kitchen"].merge_patch(call.fields["config"]);
    return answer(0);
}

} // namespace

void addDeviceCommands(Paths &paths)
{
    paths.add("POST", "dcs/device/keepLiveAddress", signedForDevice, keepLive);
    paths.add("POST", "dcs/device/keepTFLiveAddress", signedForDevice, keepCard);
    paths.add("POST", "dcs/device/pauseTFLive", signedForDevice, pauseCard);
    paths.add("POST", "dcs/device/playTFLive", signedForDevice, playCard);
    paths.add("GET", "dcs/device/ptzControl", signedForDevice, turn);
    paths.add("POST", "dcs/device/stopAlarm", signedForDevice, stopAlarm);
    paths.add("POST", "dcs/device/setConfig", signedForDevice, configure);
    paths.add("POST", "ai/app/notifyAISwitch", signedForDevice, noteAiSwitch);
    paths.add("POST", "ai/third/cloud/updateConfig", signedInAtPlatform, configureKitchen);
}

} // namespace testbed
