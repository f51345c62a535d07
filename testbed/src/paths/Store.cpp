/*
 * Answers the organisation's services for stores, their cameras and the polling tasks, along with
 * the client's configuration. Handlers read and change the shared organisation directly, so a
 * rename or removal shows in the lists that are requested later. The cameras named in a request
 * are found through cameraNamedIn(), the tasks through pollingTaskIn(), and both give access to
 * the stored record. Configuration and product keys need a signed form alone, the rest also a
 * user.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <algorithm>

namespace testbed {

namespace {

// A product key pair for clients of the former generation.
Reply formerKeys(Call &call)
{
    text(call.fields, "timestamp");
    return answer(0, {{"old_productKey", productKey("accounts").key}});
}

// How long a player may stay idle or keep playing, in minutes, and the URL of the user guide.
Reply clientConfiguration(Call &call)
{
    const Json settings = {{"playerIdleTime", 30},
                           {"operationGuideUrl", "https://" + call.request.header("Host") + "/guide"},
                           {"exceededPlayTimeLimt", 120}};
    // With false as its last argument, parse() gives a discarded value for unreadable text and
    // does not throw. No setting matches that, so "wanted" stays empty.
    const Json keys = Json::parse(text(call.fields, "keys"), nullptr, false);
    // An explicit object, so that no match gives {} and not null.
    Json wanted = Json::object();
    for (const auto &[key, value] : settings.items()) {
        if (std::find(keys.begin(), keys.end(), key) != keys.end())
            wanted[key] = value;
    }
    return answer(0, wanted);
}

// A store is what the organisation's services call a branch.
Json describe(const Json &branch)
{
    return {{"storeId", branch.at("id")}, {"storeName", branch.at("name")}, {"storeStatus", 1}};
}

Reply stores(Call &call)
{
    const std::string wanted = optionalText(call.fields, "storeId");
    Json found = Json::array();
    for (const Json &branch : call.state.organisation["branches"]) {
        // Without a storeId the roots are wanted, so branches with a parent are skipped. With one,
        // everything but that branch is skipped, and it may be at any level.
        if (wanted.empty() ? branch.contains("parent") : branch.at("id") != wanted)
            continue;
        Json store = describe(branch), children = Json::array();
        // One level deep: for the children of a child, the client has to ask again with the
        // child's id.
        for (const Json &child : call.state.organisation["branches"]) {
            if (child.value("parent", "") == branch.at("id"))
                children.push_back(describe(child));
        }
        store.update({{"hasChild", !children.empty()}, {"childcount", children.size()}, {"child", children}});
        found.push_back(store);
    }
    return answer(0, found);
}

Reply camerasOfStore(Call &call)
{
    const std::string store = text(call.fields, "storeId");
    Json found = Json::array();
    for (const Json &camera : call.state.organisation["cameras"]) {
        // An unknown store matches no camera and gives an empty list, not a refusal.
        if (camera.at("branch") == store)
            found.push_back({{"deviceId", camera.at("deviceId")},
                             {"deviceName", camera.at("name")},
                             {"deviceType", camera.at("family")},
                             {"onlineStatus", onlineStatus(camera)},
                             {"token", openCamera(call.state, camera)}});
    }
    return answer(0, found);
}

Reply camera(Call &call)
{
    const Json &camera = cameraNamedIn(call, "deviceId");
    Json device = deviceRecord(call.state, camera);
    device["settingValues"] = {{"description", camera.at("name")}, {"HDVideo", "On"}};
    device["supportValues"] = {{"fullDuplexTalk", "1"}, {"newp2p", "1"}, {"timeOSD", "1"}, {"sdCard", "1"}};
    // The client gets a list even though it asks for one camera.
    return answer(0, Json::array({device}));
}

Reply playLimit(Call &call)
{
    // Called to check the camera, which does not influence the answer. The field is "device_id" on
    // this path, not "deviceId".
    cameraNamedIn(call, "device_id");
    return answer(0, {{"flag", false}});
}

Reply rename(Call &call)
{
    // Assigns through the reference into the organisation, so the new name lasts.
    cameraNamedIn(call, "deviceId")["name"] = text(call.fields, "deviceName");
    return answer(0);
}

Reply remove(Call &call)
{
    const Json &camera = cameraNamedIn(call, "deviceId");
    // The store has to match before anything is removed.
    if (camera.at("branch") != text(call.fields, "storeId"))
        throw Refusal{InvalidParameter, "the camera belongs to another store"};
    removeCamera(call.state, camera.at("deviceId"));
    return answer(0);
}

Reply cancelShare(Call &call)
{
    if (text(call.fields, "shareId") != shareIdOf(cameraNamedIn(call, "deviceId")))
        throw Refusal{InvalidParameter, "\"shareId\" is not that of the camera"};
    // Cancelling a share removes the camera, so the request must also have the storeId that
    // remove() checks.
    return remove(call);
}

Json describeTask(const Json &task)
{
    return {{"id", task.at("id")}, {"name", task.at("name")}, {"intervalTime", 30}};
}

Json &pollingTaskIn(Call &call)
{
    // Points into the stored list, so changes to the result would reach the organisation.
    Json *task = call.state.organisation.find("pollingTasks", "id", text(call.fields, "id"));
    if (!task)
        throw Refusal{InvalidParameter, "there is no such polling task"};
    return *task;
}

Reply pollingTasks(Call &call)
{
    Json tasks = Json::array();
    for (const Json &task : call.state.organisation["pollingTasks"]) {
        tasks.push_back(describeTask(task));
        // Counts the ids in the task, including those that no longer belong to a camera.
        tasks.back()["count"] = task.at("cameras").size();
    }
    return answer(0, {{"total", tasks.size()}, {"result", tasks}});
}

Reply pollingTask(Call &call)
{
    const Json &task = pollingTaskIn(call);
    Json described = describeTask(task), cameras = Json::array();
    for (const Json &id : task.at("cameras")) {
        // A task keeps ids, and a camera may have been removed since. Such ids are skipped, so
        // deviceList can be shorter than the count in pollingTasks().
        if (const Json *camera = call.state.organisation.find("cameras", "id", id))
            cameras.push_back({{"storeId", camera->at("branch")},
                               {"deviceId", camera->at("deviceId")},
                               {"deviceName", camera->at("name")}});
    }
    described["deviceList"] = cameras;
    return answer(0, described);
}

Reply removePollingTask(Call &call)
{
    // A copy, which stays intact while the list changes.
    const Json task = pollingTaskIn(call);
    Json &tasks = call.state.organisation["pollingTasks"];
    // Finds the task by comparing whole records. It cannot miss, as pollingTaskIn() has just taken
    // the task from this same list, so erase() never gets end().
    tasks.erase(std::find(tasks.begin(), tasks.end(), task));
    return answer(0);
}

} // namespace

void addStore(Paths &paths)
{
    paths.add("POST", "ms/v1/client/config", signedForm, clientConfiguration);
    paths.add("POST", "v1/pk/app/getPk", signedForm, formerKeys);

    paths.add("POST", "app/v1/store/list", signedFormOfUser, stores);
    paths.add("POST", "v1/store/getDeviceList", signedFormOfUser, camerasOfStore);
    paths.add("POST", "v1/store/getLimit", signedFormOfUser, playLimit);
    paths.add("POST", "v1/store/updateDeviceName", signedFormOfUser, rename);
    paths.add("POST", "v1/sg/get/deviceInfo", signedFormOfUser, camera);
    paths.add("POST", "v1/device/delete", signedFormOfUser, remove);
    paths.add("POST", "v1/device/share/cancel", signedFormOfUser, cancelShare);

    paths.add("POST", "v1/poll/getPollSetting", signedFormOfUser, pollingTasks);
    paths.add("POST", "v1/poll/getPollSettingInfo", signedFormOfUser, pollingTask);
    paths.add("POST", "v1/poll/delPollSetting", signedFormOfUser, removePollingTask);
}

} // namespace testbed
