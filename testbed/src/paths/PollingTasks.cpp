/*
 * Keeps the polling tasks, named lists of cameras with an interval, in the shared organisation,
 * where they can be added, changed, listed and removed. A task holds only the ids of its cameras;
 * their records are looked up when a list is requested. Long lists arrive in parts: `add` and
 * `change` both hand over to `keepCameras`, which collects the parts of one batch in the task.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <algorithm>

namespace testbed {

namespace {

constexpr std::size_t camerasPerRequest = 50;

// The reference points into the array of tasks and is valid only until a task is added or removed.
Json &taskWith(State &state, const std::string &id)
{
    Json *task = state.organisation.find("pollingTasks", "id", id);
    if (!task)
        throw Refusal{InvalidParameter, "there is no polling task " + id};
    return *task;
}

// Ids are stored as text but given to clients as numbers. `std::stoi` throws if the text does not
// start with a number.
int numberOf(const Json &task)
{
    return std::stoi(task["id"].get<std::string>());
}

// A long list of cameras comes in several requests, which name the same batch.
Reply keepCameras(Call &call, Json &task)
{
    const Json cameras = call.fields.value("cameras", Json::array());
    if (cameras.size() > camerasPerRequest)
        throw Refusal{InvalidParameter, "more than 50 cameras in one request"};
    // A new batch replaces the old list, while a known one is continued. 70 cameras come as 50 and
    // 20 under one batch: the first request empties the list, the second appends.
    if (task.value("batch", "") != text(call.fields, "batch"))
        task["cameras"] = Json::array();
    for (const Json &camera : cameras) {
        if (!call.state.organisation.find("cameras", "id", integer(camera, "cameraId")))
            throw Refusal{InvalidParameter, "\"cameraId\" names no camera"};
        task["cameras"].push_back(camera["cameraId"]);
    }
    // "cameraCount" is the size of the whole list, not of this request, so the collected cameras
    // are compared with it.
    if (task["cameras"].size() > static_cast<std::size_t>(integer(call.fields, "cameraCount")))
        throw Refusal{InvalidParameter, "more cameras than \"cameraCount\""};
    task["name"] = text(call.fields, "name");
    task["interval"] = integer(call.fields, "intervalTime");
    // Must come after the comparison above, which needs the batch of the previous request.
    task["batch"] = call.fields["batch"];
    return answer(200, {{"pollId", numberOf(task)}});
}

Reply add(Call &call)
{
    Json &tasks = call.state.organisation["pollingTasks"];
    const std::string batch = text(call.fields, "batch");
    // The first part of a batch creates the task and later parts find it here, so a list in
    // several requests does not become several tasks.
    auto task =
        std::find_if(tasks.begin(), tasks.end(), [&](const Json &known) { return known.value("batch", "") == batch; });
    if (task == tasks.end()) {
        // One above the last task's id: after "7" comes "8". Ids stay unique only as long as the
        // array is in ascending order, which appending preserves.
        const int id = tasks.empty() ? 1 : numberOf(tasks.back()) + 1;
        tasks.push_back({{"id", std::to_string(id)}});
        // Taken anew, as `push_back` may move the array and invalidate the iterator.
        task = std::prev(tasks.end());
    }
    return keepCameras(call, *task);
}

Reply change(Call &call)
{
    return keepCameras(call, taskWith(call.state, text(call.fields, "pollId")));
}

Json describe(const Json &task)
{
    constexpr int usualInterval = 30;
    const Json record = {{"id", numberOf(task)},
                         {"name", task["name"]},
                         {"interval", task.value("interval", usualInterval)},
                         {"cameraCount", task["cameras"].size()}};
    // Only the usual interval may pass through `withGaps`; any other is always stated. A task
    // without an interval counts as having the usual 30.
    return record["interval"] == usualInterval ? withGaps(record, numberOf(task), {"interval"}) : record;
}

Reply tasks(Call &call)
{
    Json list = Json::array();
    for (const Json &task : call.state.organisation["pollingTasks"])
        list.push_back(describe(task));
    return answer(0, {{"resultList", unordered(list)}});
}

Reply task(Call &call)
{
    return answer(0, describe(taskWith(call.state, text(call.fields, "id"))));
}

Reply remove(Call &call)
{
    const Json id = taskWith(call.state, text(call.fields, "id"))["id"];
    Json &tasks = call.state.organisation["pollingTasks"];
    // `taskWith` has already refused an unknown id, so the search finds a task and `erase` never
    // gets the end iterator.
    tasks.erase(std::find_if(tasks.begin(), tasks.end(), [&](const Json &task) { return task["id"] == id; }));
    return answer(0);
}

Json listed(Call &call, const Json &cameraId)
{
    Json camera = listedCamera(call.state, call.state.organisation.at("cameras", "id", cameraId));
    camera["onlineStatus"] = camera["onlineStatus"] == 1; // here it is a flag
    return camera;
}

// Pages count from 1.
Reply cameraPage(Call &call)
{
    const Json &cameras = taskWith(call.state, text(call.fields, "pollId"))["cameras"];
    const int size = integer(call.fields, "pageSize"), page = integer(call.fields, "currentPage");
    // Tested before the conversion to an unsigned type below, where page 0 would wrap to a huge
    // index.
    if (size < 1 || page < 1)
        throw Refusal{InvalidParameter, "\"currentPage\" and \"pageSize\" count from 1"};
    Json found = Json::array();
    // Page 2 with 20 per page covers the indices 20 to 39. A page past the end gives an empty
    // list, not a refusal.
    for (std::size_t i = std::size_t(page - 1) * size; i < cameras.size() && found.size() < std::size_t(size); ++i)
        found.push_back(listed(call, cameras[i]));
    return answer(200, {{"resultList", found}, {"totalNum", cameras.size() + isGoing(page, size, cameras.size())}});
}

// The paths of older clients, without paging.
Reply allCameras(Call &call)
{
    Json found = Json::array();
    for (const Json &id : taskWith(call.state, text(call.fields, "id"))["cameras"])
        found.push_back(listed(call, id));
    return answer(0, {{"resultList", found}});
}

Reply replace(Call &call)
{
    Json &task = taskWith(call.state, text(call.fields, "id"));
    task["name"] = text(call.fields, "name");
    task["interval"] = integer(call.fields, "intervalTime");
    // Plain ids in a single request, unlike the objects with "cameraId" that `keepCameras` reads.
    // Without the field the task ends up with no cameras.
    task["cameras"] = call.fields.value("cameraIds", Json::array());
    return answer(0);
}

} // namespace

void addPollingTasks(Paths &paths)
{
    // The part in braces reaches the handlers as the field "id", while the POST paths below name
    // their task in "pollId".
    paths.add("GET", "api/v1/pollinges", signedIn, tasks);
    paths.add("GET", "api/v1/pollinges/{id}", signedIn, task);
    paths.add("DELETE", "api/v1/pollinges/{id}", signedIn, remove);
    paths.add("PUT", "api/v1/pollinges/{id}", signedIn, replace);
    paths.add("GET", "api/v1/pollinges/{id}/cameras", signedIn, allCameras);
    paths.add("POST", "api/v1/pollinges/add", signedIn, add);
    paths.add("POST", "api/v1/pollinges/update", signedIn, change);
    paths.add("POST", "api/v1/pollinges/camerasPage", signedIn, cameraPage);
}

} // namespace testbed
