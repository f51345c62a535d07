/*
 * Plays the gateway through which clients learn about a camera and change it: its regions, service
 * package, attributes, on-screen text and settings. Parameters come from wrappedFields(), not from
 * the call's own fields. Handlers find their camera with wantedCamera(), except tokenForShare,
 * which starts from a share id. Changes are written to the camera in the shared state, so they
 * outlast the request.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Hosts.h"
#include "../Paths.h"
#include "../relay/CameraReplies.h"

namespace testbed {

namespace {

// In milliseconds, like now(). The 64-bit type matters: 335 days are 28,944,000,000 ms, too many
// for 32 bits.
constexpr std::int64_t day = 24 * 60 * 60 * 1000;

Json &wantedCamera(Call &call)
{
    // The header "userToken" is optional here. If it is there, it must fit this camera; without
    // it, the signature check of the path has to do.
    Json &camera = cameraWith(call.state, text(wrappedFields(call), "deviceId"));
    if (const std::string token = call.request.header("userToken"); !token.empty())
        checkToken(call, token, camera);
    return camera;
}

Reply regionList(Call &call)
{
    // Called for its refusals; the regions are the same for whichever camera is named.
    wantedCamera(call);
    const Json &since = wrappedFields(call).value("startTime", Json());
    Json list = Json::array();
    for (const auto &[name, start, end] : regions()) {
        // An end of 0 means that the region is still in use, so it is always listed. Otherwise
        // regions that ended by "startTime" are left out: with 5000, one that ended at 5000 is
        // skipped and one that ended at 5001 stays. Without "startTime", all are listed.
        if (!since.is_null() && end != 0 && end <= wholeNumber(wrappedFields(call), "startTime"))
            continue;
        list.push_back({{"region", name},
                        {"startTime", std::to_string(start)},
                        {"endTime", std::to_string(end)},
                        {"serverAddresses",
                         {{"vrs_server", "https://" + hostOf(call, name)}, {"lookup_server", hostOf(call, name)}}}});
    }
    return answer(200, list);
}

// Differs from regionList in its form: one address for each region, the list inside
// "deviceRegion", and no regard for "startTime".
Reply formerRegionList(Call &call)
{
    wantedCamera(call);
    Json list = Json::array();
    for (const auto &[name, start, end] : regions())
        list.push_back({{"region", name},
                        {"startTime", std::to_string(start)},
                        {"endTime", std::to_string(end)},
                        {"vrsServer", "https://" + hostOf(call, name)}});
    return answer(200, {{"deviceRegion", list}});
}

Reply servicePackage(Call &call)
{
    wantedCamera(call);
    // Sent as text within "extraMsg", so clients have to parse JSON a second time. The package
    // began 30 days ago and ends in 335, a year in all, counted anew for each request.
    const Json details = {
        {"serviceName", "7 days"}, {"dvrday", 7}, {"currency", "CNY"}, {"cameraConfig", {{"FHD", 1}}}};
    return answer(200, {{"serviceId", "week"},
                        {"extraMsg", details.dump()},
                        {"startTime", std::to_string(now() - 30 * day)},
                        {"endTime", std::to_string(now() + 335 * day)}});
}

Reply tokenForShare(Call &call)
{
    // The request names no device, so wantedCamera() cannot serve. The token is checked in any
    // case here, even if the header is empty.
    const Json &camera = cameraWithShareId(call.state, text(wrappedFields(call), "shareId"));
    checkToken(call, call.request.header("userToken"), camera);
    const Json &user = call.state.organisation["virtualUsers"].at(0);
    return answer(200, {{"uid", std::to_string(user.at("uid").get<int>())}, {"token", openCamera(call.state, camera)}});
}

Reply notify(Call &call)
{
    wantedCamera(call);
    // These three must be present whatever the code is. Codes other than "appmsg" are then
    // accepted without any effect.
    for (const char *member : {"code", "templateParam", "timestamp"})
        text(wrappedFields(call), member);
    if (text(wrappedFields(call), "code") != "appmsg")
        return answer(200);

    // The message goes on to the camera, whose reply comes back as the text of "msg".
    const Json parameters = Json::parse(text(wrappedFields(call), "templateParam"), nullptr, false);
    return replyWith({{"code", 200}, {"msg", replyToDeviceMessage(wantedCamera(call), text(parameters, "message"))}});
}

Reply attributes(Call &call)
{
    const Json all = attributesOf(call.state, wantedCamera(call));
    Json wanted = Json::object();
    // Ids are numbers in the request but text as keys, so 1063 is looked up as "1063". Unknown ids
    // are left out without an error. Each value is sent as JSON text: the number 3 becomes "3",
    // and a text keeps its quotation marks.
    for (const int id : wrappedFields(call).value("attributeIdList", Json::array())) {
        const std::string name = std::to_string(id);
        if (all.contains(name))
            wanted[name] = {{"id", id}, {"value", all[name].dump()}};
    }
    return answer(200, {{"attributeList", wanted}});
}

Reply changeAttributes(Call &call)
{
    Json &camera = wantedCamera(call);
    // The reverse of attributes(): a "value" of "3" is parsed and handed on as the number 3.
    for (const Json &change : wrappedFields(call).value("attributeList", Json::array()))
        setAttribute(camera, change.at("id"), Json::parse(text(change, "value")));
    return answer(200);
}

// The on-screen text is an attribute, too.
Reply changeText(Call &call)
{
    const Json written = Json::parse(text(wrappedFields(call), "osdWatermark"), nullptr, false);
    if (text(written, "value").empty() || written.value("encode", 0) != 1 || written.value("size", 0) <= 0)
        throw Refusal{InvalidParameter, "\"osdWatermark\" holds no compressed text"};
    // Keeps the parsed object, not the text it came in. The camera is looked up after the checks
    // of the text, so unfit text is refused first.
    wantedCamera(call)["attributes"]["1063"] = written;
    return answer(200);
}

Reply settingsAsJson(Call &call)
{
    // The token comes in the body here and is required, unlike the header that wantedCamera()
    // looks at. The settings go out as a text that holds JSON.
    checkToken(call, text(wrappedFields(call), "deviceToken"), wantedCamera(call));
    return answer(200, settingsOf(call.state, wantedCamera(call)).dump());
}

} // namespace

void addGateway(Paths &paths)
{
    paths.add("POST", "device/region/v2/list", signedForUser, regionList);
    paths.add("POST", "device/region/list", signedForUser, formerRegionList);
    paths.add("POST", "current/pkg/get", signedForUser, servicePackage);
    paths.add("POST", "user/share/token", signedForUser, tokenForShare);
    paths.add("POST", "notify/send", signedForUser, notify);

    paths.add("POST", "kolva/device/entity/get", signedForUser, attributes);
    paths.add("POST", "kolva/device/entity/save", signedForUser, changeAttributes);
    paths.add("POST", "osd/watermark/edit", signedForUser, changeText);
    paths.add("POST", "xml/transform/json", signedByClient, settingsAsJson);
}

} // namespace testbed
