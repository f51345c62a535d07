/*
 * Lists cameras, describes them and reads or changes their settings, with the camera objects in
 * the shared state as the common source. Listings come in a brief form for given ids and a full
 * form for a user. Settings go by names behind a common path prefix, which is cut off both when
 * they are read and when they are written; attributes go by numeric codes. Handlers find the
 * camera first and then answer from it or write to it.
 */
#include "../CameraMedia.h"
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <algorithm>

namespace testbed {

namespace {

// These 16 characters precede the name of a setting: valuesAt cuts them off, and changeSettings
// refuses paths without them.
const std::string settingsPath = "profile/general/";

Json briefly(const Json &camera)
{
    // "deviceStatus" is the same for each camera; whether it can be reached shows in
    // "onlineStatus" alone.
    return {{"deviceId", camera.at("deviceId")},        {"deviceName", camera.at("name")},
            {"serialNumber", serialNumberOf(camera)},   {"deviceStatus", "On"},
            {"productKey", productKey("accounts").key}, {"onlineStatus", onlineStatus(camera)}};
}

// A form holds a list as a JSON string. The response leaves out unknown cameras, and has an order of its own.
Reply camerasNamedIn(Call &call, const char *member, Json &(*cameraWithId)(State &, const std::string &))
{
    checkUserToken(call, text(call.fields, "token"));
    Json cameras = Json::array();
    for (const Json &id : Json::parse(optionalText(call.fields, member), nullptr, false)) {
        try {
            // Each camera goes to the front, so the ids A, B, C come back as C, B, A. A Refusal
            // skips just its own id.
            cameras.insert(cameras.begin(), briefly(cameraWithId(call.state, id)));
        } catch (const Refusal &) {
        }
    }
    return answer(200, cameras);
}

Reply camerasById(Call &call)
{
    text(call.fields, "productKey");
    return camerasNamedIn(call, "deviceIds", cameraWith);
}

Reply camerasByShare(Call &call)
{
    text(call.fields, "accessKey");
    // The ids are counted before any lookup, so unknown and repeated ones count too: 50 pass, 51
    // do not.
    if (Json::parse(optionalText(call.fields, "shareIds"), nullptr, false).size() > 50)
        throw Refusal{InvalidParameter, "more than 50 share ids"};
    return camerasNamedIn(call, "shareIds", cameraWithShareId);
}

// Of `values` those that the paths name.
Json valuesAt(const Json &paths, const Json &values)
{
    Json found = Json::object();
    for (const std::string path : paths) {
        // "profile/general/HDVideo" gives "HDVideo". The minimum keeps substr from throwing on a
        // path shorter than the prefix, which gives an empty name instead.
        const std::string name = path.substr(std::min(settingsPath.size(), path.size()));
        if (values.contains(name))
            found[name] = values[name];
    }
    return found;
}

Json fullyDescribed(Call &call, const Json &camera)
{
    const Json settings = settingsOf(call.state, camera);
    // A copy of the settings in which each value becomes a mark: "0" for an empty one, "1" for any
    // other. So {"HDVideo":"On","X":""} turns into {"HDVideo":"1","X":"0"}.
    Json supported = settings;
    for (Json &value : supported)
        value = value == "" ? "0" : "1";
    Json device = deviceRecord(call.state, camera);
    device.update({{"timeZone", settings.value("timeZone", "")},
                   {"thumbnailUrlList",
                    Json::array({{{"url", addressOf(call, "thumbnails/latest?camera=" + camera.at("id").dump())}}})},
                   {"comment", R"(["FEATURE":1,"HWDID":"W1"])"},
                   {"settingValues", valuesAt(call.fields.value("settingPaths", Json::array()), settings)},
                   {"supportValues", valuesAt(call.fields.value("supportPaths", Json::array()), supported)}});
    // This comes last so that it can also take out members added just above. Erasing a name that
    // is not there does nothing.
    for (const std::string unwanted : call.fields.value("withoutReturnParams", Json::array()))
        device.erase(unwanted);
    return device;
}

Json wantedAttributes(Call &call, const Json &camera)
{
    const Json attributes = attributesOf(call.state, camera);
    Json wanted = Json::object();
    for (const int code : call.fields.value("settingCodes", Json::array())) {
        // The codes come as numbers, but object keys are text: 12 is looked up as "12". Codes the
        // camera does not have are left out.
        const std::string name = std::to_string(code);
        if (attributes.contains(name))
            wanted[name] = {{"id", code}, {"value", attributes[name].dump()}};
    }
    return {{"attributeList", wanted}};
}

// All cameras of the own family, or the one that "deviceid" names.
Reply camerasOfUser(Call &call)
{
    checkUserToken(call, text(call.fields, "token"));
    const std::string wanted = text(call.fields, "deviceid");
    Json devices = Json::array(), attributes = Json::array();
    for (const Json &camera : call.state.organisation["cameras"]) {
        // An empty "deviceid" picks the cameras of family 0; any other picks by id, whatever the
        // family.
        if (wanted.empty() ? camera.at("family") != 0 : camera.at("deviceId") != wanted)
            continue;
        checkToken(call, text(call.fields, "token"), camera);
        devices.push_back(fullyDescribed(call, camera));
        // A camera without attributes still adds a null, so that entry i here belongs to entry i
        // of `devices`.
        attributes.push_back(camera.value("lacksAttributes", false) ? Json() : wantedAttributes(call, camera));
    }
    return answerOfDevices({{"devicelist", devices}, {"settingExtends", attributes.dump()}});
}

Reply settingsDocument(Call &call)
{
    text(call.fields, "channelNo");
    const Json settings = settingsOf(call.state, cameraNamedIn(call, "deviceid"));
    std::string document;
    // Each setting becomes an element such as <HDVideo support="1">On</HDVideo>, so the values
    // must be strings.
    for (const auto &[name, value] : settings.items())
        document += "<" + name + " support=\"1\">" + value.get<std::string>() + "</" + name + ">";
    return answerOfDevices({{"content", "<profile><general>" + document + "</general></profile>"}});
}

// What stands in "<name>...</name>".
std::string elementContent(const std::string &element, const std::string &name)
{
    const std::string end = "</" + name + ">";
    // For "<HDVideo>On</HDVideo>" `start` is 9 and `length` is 21 - 10 = 11, which leaves the two
    // characters "On". The minimum keeps `length` from wrapping around when the element is shorter
    // than its end tag.
    const std::size_t start = element.find('>') + 1, length = element.size() - std::min(end.size(), element.size());
    // The start tag is compared without its ">", so it may carry attributes. `length` below
    // `start` must be refused, or the subtraction below would wrap around.
    if (element.rfind("<" + name, 0) != 0 || length < start || element.substr(length) != end)
        throw Refusal{InvalidParameter, "\"element\" is no element of the name in \"path\""};
    return element.substr(start, length - start);
}

Reply changeSettings(Call &call)
{
    for (const char *member : {"savetype", "timestamp"})
        text(call.fields, member);
    Json &camera = cameraNamedIn(call, "deviceid");
    // Without "paths" the list is empty and the answer is still a success.
    for (const Json &change : call.fields.value("paths", Json::array())) {
        const std::string path = text(change, "path");
        if (path.rfind(settingsPath, 0) != 0)
            throw Refusal{InvalidParameter, "\"path\" does not begin with " + settingsPath};
        const std::string name = path.substr(settingsPath.size());
        camera["settings"][name] = elementContent(text(change, "element"), name);
        // This setting also decides the picture quality, so both must change together. "On"
        // selects true, any other text false.
        if (name == "HDVideo")
            setQuality(camera, camera["settings"][name] == "On");
    }
    return answerOfDevices({});
}

Reply changeAttributes(Call &call)
{
    for (const char *member : {"client_id", "timestamp"})
        text(call.fields, member);
    Json &camera = cameraNamedIn(call, "device_id");
    const std::string changes = optionalText(call.fields, "attribute_list");
    // Empty text is no JSON, so it is replaced by an empty list, which changes nothing. Each
    // "value" is itself JSON text within the entry: "5" sets the number 5.
    for (const Json &change : Json::parse(changes.empty() ? "[]" : changes))
        setAttribute(camera, change.at("id"), Json::parse(text(change, "value")));
    return answerOfDevices({});
}

// The camera is only looked up; nothing about it changes.
Reply restart(Call &call)
{
    cameraNamedIn(call, "deviceid");
    return answerOfDevices({});
}

Reply remove(Call &call)
{
    for (const char *member : {"productKey", "useremail", "unsubscribe"})
        text(call.fields, member);
    removeCamera(call.state, cameraNamedIn(call, "deviceid").at("deviceId"));
    return answerOfDevices({});
}

Reply addWired(Call &call)
{
    text(call.fields, "username");
    cameraNamedIn(call, "deviceid");
    return answerOfDevices({});
}

Reply time(Call &)
{
    return answerOfDevices({{"utc", std::to_string(now())}});
}

} // namespace

void addDevices(Paths &paths)
{
    paths.add("POST", "pavro/service/support/getUtcTime", openToAll, time);

    paths.add("POST", "pavro/service/device/deviceListGB", signedForm, camerasById);
    paths.add("POST", "pavro/sigV2/device/smb/deviceListGB", signedForm, camerasByShare);
    // Open at this level because camerasOfUser checks the token itself, once for the user and
    // again for each camera it lists.
    paths.add("POST", "pavro/service/device/deviceListApp", openToAll, camerasOfUser);

    paths.add("POST", "pavro/service/profile/app/getCurrentSetting", openToAll, settingsDocument);
    paths.add("POST", "pavro/service/profile/saveSettingByPaths", openToAll, changeSettings);
    paths.add("POST", "pavro/sig/profile/saveJsonSettings", signedForm, changeAttributes);

    paths.add("POST", "pavro/oem/Fesk/bindWiredCameraInfo", openToAll, addWired);
    paths.add("POST", "pavro/service/profile/rebootDevice", openToAll, restart);
    paths.add("POST", "pavro/service/device/deviceUnregist", openToAll, remove);
}

} // namespace testbed
