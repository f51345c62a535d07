/*
 * Finds cameras by the different ids that clients use for them, checks who may use them, and
 * builds the records in which they are listed. Most of these ids aren't stored but derived from
 * the camera's "id", by a prefix or an offset, and the cameraWith functions undo that. The records
 * combine the camera with its branch, its labels and the organisation's defaults. The functions
 * that look up a camera return a reference into the organisation, so changes to it reach the
 * state.
 */
#include "Cameras.h"

#include "Checks.h"

#include <cstdlib>

namespace testbed {

namespace {

constexpr char serialNumberStart[] = "SN", shareIdStart[] = "share-";
// The camera with the id 12 has the serial number "SN12", the share id "share-12", the cloud id
// 81000000012 and the star id 500000012. Cloud ids don't fit into 32 bits.
constexpr std::int64_t firstCloudId = 81000000000, firstStarId = 500000000;

bool isOfOwnMake(const Json &camera)
{
    return camera.at("family") < 2;
}

// `id` is what the client sent and serves only the message; the search goes by `number`.
Json &cameraNumbered(State &state, std::int64_t number, const std::string &id)
{
    if (Json *camera = state.organisation.find("cameras", "id", number))
        return *camera;
    throw Refusal{InvalidParameter, "no camera has the id " + id};
}

Json &cameraNumbered(State &state, const std::string &start, const std::string &id)
{
    // "SN12" gives 12. Without the prefix the number is 0, which is refused as long as no camera
    // has that id.
    return cameraNumbered(state, id.rfind(start, 0) == 0 ? std::atoll(id.c_str() + start.size()) : 0, id);
}

} // namespace

std::string serialNumberOf(const Json &camera)
{
    // Families 0 and 1 derive the serial number from the id; the others use their device id.
    // cameraWithSerialNumber must follow the same rule.
    return isOfOwnMake(camera) ? serialNumberStart + camera.at("id").dump() : camera.at("deviceId").get<std::string>();
}

std::string shareIdOf(const Json &camera)
{
    return shareIdStart + camera.at("id").dump();
}

std::int64_t cloudIdOf(const Json &camera)
{
    return firstCloudId + camera.at("id").get<int>();
}

std::int64_t starIdOf(const Json &camera)
{
    return firstStarId + camera.at("id").get<int>();
}

Json &cameraWith(State &state, const std::string &deviceId)
{
    if (Json *camera = state.organisation.find("cameras", "deviceId", deviceId))
        return *camera;
    throw Refusal{InvalidParameter, "no camera has the device id " + deviceId};
}

Json &cameraWithSerialNumber(State &state, const std::string &serialNumber)
{
    Json *camera = state.organisation.find("cameras", "deviceId", serialNumber);
    // A device id counts as a serial number only from family 2 on. One of family 0 or 1 is read as
    // "SN" and a number instead, and so is a text that is no device id.
    return camera && !isOfOwnMake(*camera) ? *camera : cameraNumbered(state, serialNumberStart, serialNumber);
}

Json &cameraWithShareId(State &state, const std::string &shareId)
{
    return cameraNumbered(state, shareIdStart, shareId);
}

Json &cameraWithCloudId(State &state, std::int64_t cloudId)
{
    // An id below the offset gives a negative number. The message still names the id as the client
    // sent it.
    return cameraNumbered(state, cloudId - firstCloudId, std::to_string(cloudId));
}

Json &cameraWithStarId(State &state, std::int64_t starId)
{
    return cameraNumbered(state, starId - firstStarId, std::to_string(starId));
}

std::string openCamera(State &state, const Json &camera)
{
    // The session's user is the camera's device id, by which checkToken recognises a camera's
    // token.
    return state.sessions.open(camera.at("deviceId")).token;
}

void checkToken(const Call &call, const std::string &token, const Json &camera)
{
    // Must come first: the next line uses the session without asking whether there is one.
    checkUserToken(call, token);
    const std::string holder = call.state.sessions.find(token)->user;
    // A holder that is no camera may use the token for each of them, but a camera's token works
    // only for itself. That of camera A is refused for camera B.
    if (holder != camera.at("deviceId") && call.state.organisation.find("cameras", "deviceId", holder))
        throw Refusal{SessionEnded, "the token is that of the camera " + holder};
}

Json &cameraNamedIn(Call &call, const std::string &member)
{
    // The camera is looked up before the token is checked, so an unknown device id is reported
    // even if the token is wrong, too.
    Json &camera = cameraWith(call.state, text(call.fields, member));
    checkToken(call, text(call.fields, "token"), camera);
    return camera;
}

void removeCamera(State &state, const std::string &deviceId)
{
    // A copy, as the record that holds the id is removed next and the id is still needed to clean
    // up behind it. An unknown device id throws here, before anything has changed.
    const Json id = cameraWith(state, deviceId).at("id");
    removeFrom(state.organisation["cameras"], [&](const Json &camera) { return camera.at("id") == id; });
    // Polling tasks list bare camera ids, while face records keep theirs in the member "camera".
    for (Json &task : state.organisation["pollingTasks"])
        removeFrom(task.at("cameras"), [&](const Json &entry) { return entry == id; });
    removeFrom(state.organisation["faceRecords"], [&](const Json &record) { return record.at("camera") == id; });
}

Json cameraRecord(State &state, const Json &camera)
{
    const Json &branch = state.organisation.at("branches", "id", camera.at("branch"));
    Json labels = Json::array();
    for (const Json &id : camera.at("labels")) {
        const Json &label = state.organisation.at("labels", "id", id);
        // Labels refer to the organisation's list by id. Type 2 marks a custom label, 1 one
        // without that flag.
        labels.push_back(
            {{"id", id}, {"type", label.value("isCustom", false) ? 2 : 1}, {"labelName", label.at("name")}});
    }
    // Only family 0 has a share id, and only families from 2 on an attachment; the others get an
    // empty text, so the members are there for each camera. The branch stores its coordinates as
    // text, and they go out as numbers.
    return {{"cameraId", camera.at("id")},
            {"cameraName", camera.at("name")},
            {"mac", camera.at("deviceId")},
            {"serialNo", serialNumberOf(camera)},
            {"cloudId", std::to_string(cloudIdOf(camera))},
            {"type", camera.at("family")},
            {"shareId", camera.at("family") == 0 ? shareIdOf(camera) : ""},
            {"attachment", camera.at("family") >= 2 ? "{}" : ""},
            {"orgId", state.organisation["organisation"].at("id")},
            {"branchId", branch.at("id")},
            {"virtualUserId", state.organisation["virtualUsers"].at(0).at("id")},
            {"latitude", std::stod(branch.at("latitude").get<std::string>())},
            {"longitude", std::stod(branch.at("longitude").get<std::string>())},
            {"onlineStatus", camera.value("isOffline", false) ? 0 : 1},
            {"isSouth", camera.value("isRestricted", false) ? 1 : 0},
            {"labelList", labels}};
}

Json listedCamera(State &state, const Json &camera)
{
    // The id picks the kind of gap, so a camera looks the same in each list: 1 is complete, 2
    // lacks these members, 3 has them null and 4 has them empty or 0.
    return withGaps(cameraRecord(state, camera), camera.at("id"),
                    {"serialNo", "cloudId", "latitude", "longitude", "isSouth", "virtualUserId"});
}

Json deviceRecord(State &state, const Json &camera)
{
    // Building the record opens a session for the camera, whose token the client gets with it.
    const Json record = {{"did", std::to_string(cloudIdOf(camera))},
                         {"devicename", camera.at("name")},
                         {"serialNumber", serialNumberOf(camera)},
                         {"deviceStatus", "On"},
                         {"onlineStatus", onlineStatus(camera)},
                         {"deviceType", "4"},
                         {"region", "east"},
                         {"nowRegion", camera.value("region", "east")},
                         {"iDVRDays", std::to_string(camera.value("cloudDays", 7))},
                         {"hasService", "1"},
                         {"serviceStatus", "1"},
                         {"token", openCamera(state, camera)},
                         {"productkey", productKey("accounts").key}};
    // The ids, the token and the product key aren't among the gaps, so each record has them.
    return withGaps(record, camera.at("id"), {"devicename", "region", "hasService", "serviceStatus"});
}

std::string onlineStatus(const Json &camera)
{
    return camera.value("isOffline", false) ? "unavailable" : "available";
}

Json settingsOf(State &state, const Json &camera)
{
    // A copy, so the defaults stay as they are. Later layers win: first the organisation's
    // defaults, then the camera's name as title, then the camera's own settings.
    Json settings = state.organisation["cameraSettings"];
    settings["title"] = camera.at("name");
    settings.update(camera.value("settings", Json::object()));
    return settings;
}

Json attributesOf(State &state, const Json &camera)
{
    Json attributes = state.organisation["cameraAttributes"];
    attributes["2066"] = {{"title", camera.at("name")}};
    // Replaces whole attributes and doesn't merge their members: if the camera has its own "1042",
    // nothing of the default "1042" remains. Its own "2066" would replace the title, too.
    attributes.update(camera.value("attributes", Json::object()));
    return attributes;
}

} // namespace testbed
