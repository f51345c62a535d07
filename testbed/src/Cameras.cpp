#include "Cameras.h"

#include "Checks.h"

namespace testbed {

Json &cameraWith(State &state, const std::string &serialNumber)
{
    Json *camera = state.organisation.find("cameras", "serial", serialNumber);
    if (!camera)
        camera = state.organisation.find("cameras", "mac", serialNumber);
    if (!camera)
        throw Refusal{InvalidParameter, "no camera has the serial number " + serialNumber};
    return *camera;
}

Json &cameraNamedIn(Call &call, const std::string &member)
{
    checkUserToken(call, text(call.fields, "token"));
    return cameraWith(call.state, text(call.fields, member));
}

void removeCamera(State &state, const std::string &serialNumber)
{
    const Json id = cameraWith(state, serialNumber).at("id");
    removeFrom(state.organisation["cameras"], [&](const Json &camera) { return camera.at("id") == id; });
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
        labels.push_back(
            {{"id", id}, {"type", label.value("isCustom", false) ? 2 : 1}, {"labelName", label.at("name")}});
    }
    return {{"cameraId", camera.at("id")},
            {"cameraName", camera.at("name")},
            {"mac", camera.value("mac", camera.at("serial"))},
            {"serialNo", camera.at("serial")},
            {"cloudId", camera.at("id").dump()},
            {"type", camera.at("family")},
            {"shareId", camera.at("family") == 0 ? camera.at("serial") : Json("")},
            {"attachment", camera.at("family") >= 2 ? "{}" : ""},
            {"orgId", state.organisation["organisation"].at("id")},
            {"branchId", branch.at("id")},
            {"virtualUserId", state.organisation["virtualUsers"].at(0).at("id")},
            {"latitude", branch.at("latitude")},
            {"longitude", branch.at("longitude")},
            {"onlineStatus", camera.value("isOffline", false) ? 0 : 1},
            {"isSouth", camera.value("isRestricted", false) ? 1 : 0},
            {"labelList", labels}};
}

Json deviceRecord(const Json &camera, const std::string &token)
{
    return {{"did", std::to_string(camera.at("id").get<int>())},
            {"devicename", camera.at("name")},
            {"serialNumber", camera.at("serial")},
            {"deviceStatus", "On"},
            {"onlineStatus", onlineStatus(camera)},
            {"deviceType", "4"},
            {"region", "east"},
            {"nowRegion", camera.value("region", "east")},
            {"iDVRDays", std::to_string(camera.value("cloudDays", 7))},
            {"hasService", "1"},
            {"serviceStatus", "1"},
            {"token", token},
            {"productkey", productKey("accounts").key}};
}

std::string onlineStatus(const Json &camera)
{
    return camera.value("isOffline", false) ? "unavailable" : "available";
}

Json settingsOf(State &state, const Json &camera)
{
    Json settings = state.organisation["cameraSettings"];
    settings["title"] = camera.at("name");
    settings.update(camera.value("settings", Json::object()));
    return settings;
}

Json attributesOf(State &state, const Json &camera)
{
    Json attributes = state.organisation["cameraAttributes"];
    attributes["2066"] = {{"title", camera.at("name")}};
    attributes.update(camera.value("attributes", Json::object()));
    return attributes;
}

} // namespace testbed
