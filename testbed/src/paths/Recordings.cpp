/*
 * Answers the timeline requests for recorded sections, detected events and their pictures. Nothing
 * is stored: starts follow from a fixed distance in time, so the same request range gives the same
 * recordings, and an id can be turned back into its start. The two lists share page(), which walks
 * back from the newest start and lets a callback complete or reject each item. The signed paths go
 * through wantedCamera(), which checks the user's token against the camera, while the picture
 * files are open to all and need just the camera's id.
 */
#include "../CameraMedia.h"
#include "../Cameras.h"
#include "../Checks.h"
#include "../Crypto.h"
#include "../Hosts.h"
#include "../Paths.h"

#include <algorithm>
#include <cstdlib>

namespace testbed {

namespace {

constexpr std::int64_t minute = 60 * 1000, day = 24 * 60 * minute;

// Every camera records continuously and detects an event every few minutes.
struct Kind
{
    std::int64_t distance; // from the start of one to that of the next
    std::int64_t length;
    std::int64_t first = 0; // the earliest start

    // Strictly before "time", hence the - 1. For sections, 1,500,000 gives (1,499,999 - 300,000) /
    // 600,000 = 1 and so 900,000, while 1,500,001 gives 1,500,000. The time must be later than
    // "first", as the division rounds towards zero.
    std::int64_t lastStartBefore(std::int64_t time) const { return (time - 1 - first) / distance * distance + first; }
};
// One section runs across midnight, in every time zone of whole hours.
constexpr Kind sections = {10 * minute, 10 * minute, 5 * minute}, events = {7 * minute, minute / 3};

// The id of a section or event is its start with a 5 before it.
constexpr std::int64_t idOfStart = 50000000000000;

constexpr std::int64_t daysKept = 7;
// 20 seconds: recordings newer than this are not listed yet.
constexpr std::int64_t uploadDelay = minute / 3;

const struct
{
    int type;
    const char *name;
} eventTypes[] = {{1, "MotionDetection"}, {2, "SoundDetection"}, {3, "FaceAlarm"}, {67, "VehicleDetection"}};

// JSON has 64-bit numbers as strings.
std::int64_t number(const Json &fields, const std::string &name)
{
    // strtoll() makes 0 of a text that is no number.
    return std::strtoll(text(fields, name).c_str(), nullptr, 10);
}

const Json &wantedCamera(const Call &call)
{
    const Json &camera = cameraWithCloudId(call.state, number(wrappedFields(call), "cloudDid"));
    checkToken(call, call.request.header("userToken"), camera);
    return camera;
}

const Json &wanted(const Call &call)
{
    // Called for its checks; the camera itself is not needed here.
    wantedCamera(call);
    return wrappedFields(call);
}

// The newest recordings in the requested range; the client asks again for older ones. `add` gets the start of each and
// returns whether it was included.
template <typename Add>
Reply page(const Call &call, const char *name, const Kind &kind, Add add)
{
    const Json &data = wanted(call);
    // A missing size counts as 0 and a negative one wraps to a huge value, so both are refused.
    const std::size_t size = data.value("pageSize", 0);
    if (size < 1 || size > 100)
        throw Refusal{InvalidParameter, "\"pageSize\" is not between 1 and 100"};
    const Region region = regionOf(call.request);
    const std::int64_t present = timeOf(wantedCamera(call));
    // The latest of the three limits wins: the request, the days kept and the start of the region.
    const std::int64_t from = std::max({number(data, "startTime"), present - daysKept * day, region.start});
    const std::int64_t latest = present - uploadDelay; // the section that is being recorded ends here so far
    // The start lies before "latest", so an end cut to "latest" below still comes after it.
    std::int64_t start = kind.lastStartBefore(std::min({number(data, "endTime"), latest, region.end}));
    Json items = Json::array();
    // Compares the end, not the start, with "from", so a recording that is already running at
    // "from" is included.
    for (; start + kind.length > from && items.size() < size; start -= kind.distance) {
        Json item = {{"startTime", std::to_string(start)},
                     {"endTime", std::to_string(std::min(start + kind.length, latest))}};
        // Rejected items do not count towards the size; the walk goes on to older ones until the
        // page is full or the range ends.
        if (add(start, item))
            items.push_back(item);
    }
    return answer(200, {{"next", items.size() == size}, {name, items}});
}

Reply sectionPage(Call &call)
{
    const Json &camera = wantedCamera(call);
    // A camera with cloudDays of 0 has no sections. Other values do not shorten the list, which
    // goes by daysKept.
    if (camera.value("cloudDays", daysKept) == 0)
        return answer(200, {{"next", false}, {"sections", Json::array()}});
    return page(call, "sections", sections, [](std::int64_t start, Json &section) {
        section["sectionId"] = std::to_string(idOfStart + start);
        return true;
    });
}

Reply eventPage(Call &call)
{
    const Json types = wanted(call).value("eventTypes", Json::array());
    const Json &camera = wantedCamera(call);
    // A camera can have its own distance between events. isEvent() still goes by events.distance,
    // so pictures belong to starts that are multiples of seven minutes.
    const Kind kind = {camera.value("alarmDistance", events.distance), events.length};
    return page(call, "eventList", kind, [&](std::int64_t start, Json &event) {
        // The type follows from the start and stays the same in each answer. The start 2,100,000
        // is event 5, and 5 % 4 = 1 picks SoundDetection.
        const auto &[type, name] = eventTypes[start / events.distance % std::size(eventTypes)];
        event.update(
            {{"eventId", std::to_string(idOfStart + start)}, {"eventType", type}, {"name", name}, {"status", 1}});
        event = withGaps(event, start / events.distance, {"name", "status"});
        // An empty list of types asks for all of them.
        return types.empty() || std::find(types.begin(), types.end(), type) != types.end();
    });
}

// What the camera sees, or an entrance if there is no such camera.
const std::string &stillOf(const Call &call, std::int64_t cameraId)
{
    const Json *camera = call.state.organisation.find("cameras", "id", cameraId);
    return footage::still(camera ? CameraMedia(call.state, *camera).scene : footage::Scene::Entrance);
}

bool isEvent(const Json &camera, std::int64_t id)
{
    // For the id 51699999980000 the start is 1699999980000, exactly 4,047,619 times seven minutes,
    // so it is an event while it is recent enough.
    const std::int64_t start = id - idOfStart;
    return start % events.distance == 0 && start > timeOf(camera) - daysKept * day && start < timeOf(camera);
}

Reply thumbnail(Call &call)
{
    text(wanted(call), "size");
    if (!isEvent(wantedCamera(call), number(wanted(call), "eventId")))
        throw Refusal{InvalidParameter, "\"eventId\" names no event"};
    const std::string &bytes = stillOf(call, wantedCamera(call).at("id"));
    // The length is that of the picture before Base64 makes it longer.
    return answer(200, {{"length", bytes.size()}, {"data", toBase64(bytes)}});
}

Reply thumbnails(Call &call)
{
    // The address carries the camera, since thumbnailFile() chooses the picture by it and does not
    // read the event.
    const std::string query = "?camera=" + wantedCamera(call).at("id").dump();
    Json found = Json::array(), missing = Json::array();
    for (const Json &event : wanted(call).value("events", Json::array())) {
        const std::string id = text(event, "eventId");
        // An unknown event goes into a list of its own and does not fail the whole batch, unlike
        // in thumbnail().
        if (isEvent(wantedCamera(call), number(event, "eventId")))
            found.push_back({{"eventId", id}, {"fileUrl", addressOf(call, "thumbnails/" + id + query)}});
        else
            missing.push_back({{"eventId", id}, {"code", "404"}, {"msg", "there is no such event"}});
    }
    return answer(200, {{"successEvents", found}, {"errorEvents", missing}});
}

Reply thumbnailFile(Call &call)
{
    Reply reply;
    reply.type = "image/jpeg";
    // atoll() makes 0 of a missing camera.
    reply.body = stillOf(call, std::atoll(optionalText(call.fields, "camera").c_str()));
    return reply;
}

} // namespace

void addRecordings(Paths &paths)
{
    paths.add("POST", "timeline/section/list", signedForUser, sectionPage);
    paths.add("POST", "timeline/event/list", signedForUser, eventPage);
    paths.add("POST", "timeline/event/thumbnail", signedForUser, thumbnail);
    paths.add("POST", "timeline/batch/event/thumbnail", signedForUser, thumbnails);
    paths.add("GET", "thumbnails/{event}", openToAll, thumbnailFile);
}

} // namespace testbed
