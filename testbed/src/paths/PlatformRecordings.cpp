/*
 * Answers questions about recordings on a camera's card and in the cloud, without storing any.
 * Hours, days and events are computed from the requested times on fixed grids, so that repeated
 * and overlapping requests agree with each other. The camera's clock limits recordings to the
 * past. Units differ between the services: `timeOf` and the calendar's request are in
 * milliseconds, the other calculations in seconds.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../MediaStream.h"
#include "../Paths.h"

#include <algorithm>

namespace testbed {

namespace {

// In seconds.
constexpr std::int64_t hour = 60 * 60, day = 24 * hour;
constexpr int pieceSeconds = 10;

// Cameras record continuously, in one-hour files. These are the intervals between events; a day's voice events fill
// exactly one page of the client.
constexpr std::int64_t betweenAlarms = hour / 4, betweenVoices = 2500;

// The signed-in user, as identified by the organisation service.
void checkUser(Call &call)
{
    // A numeric account id, whereas `calendar` gets a phone number in "user_id".
    const std::int64_t user = wholeNumber(call.fields, "userId");
    if (!call.state.organisation.find("accounts", "id", user))
        throw Refusal{InvalidParameter, "\"userId\" names nobody"};
}

// Times are in seconds.
Json hoursBetween(const Json &camera, std::int64_t start, std::int64_t end)
{
    Json found = Json::array();
    // The start is rounded down to the full hour, so the file that contains it is listed. From
    // 7300 to 14500 the files start at 7200, 10800 and 14400. The last may end after the requested
    // end, or after the camera's present time, as it is listed with its full hour.
    for (std::int64_t time = start / hour * hour; time < std::min(end, timeOf(camera) / 1000); time += hour)
        found.push_back({{"start_time", time}, {"end_time", time + hour}});
    return found;
}

Reply onCard(Call &call)
{
    const Json &camera = cameraWith(call.state, text(call.fields, "macId"));
    return answer(0, {{"record_list", hoursBetween(camera, wholeNumber(call.fields, "startTime"),
                                                   wholeNumber(call.fields, "endTime"))}});
}

Reply streamOfCard(Call &call)
{
    checkUser(call);
    const std::string stream = "card/" + text(call.fields, "macId") + ".flv";
    call.state.keepStream(stream);
    // Built from the host that the client asked, so the stream is fetched from that same host. The
    // token is good for the path without the query.
    return answer(0, {{"flv_url", "https://" + call.request.header("Host") + "/" + stream +
                                      "?token=" + call.state.sessions.open(stream).token}});
}

Reply closeCard(Call &call)
{
    // Nothing is ended here: the stream that `streamOfCard` kept is left as it is.
    checkUser(call);
    return answer(0);
}

// The newest first.
Reply channel(Call &call)
{
    const Json &camera = cameraWith(call.state, text(call.fields, "mac_id"));
    Json found = hoursBetween(camera, wholeNumber(call.fields, "start_time"), wholeNumber(call.fields, "end_time"));
    // `hoursBetween` yields the oldest first.
    std::reverse(found.begin(), found.end());
    return answer(0, found);
}

Reply calendar(Call &call)
{
    if (!call.state.organisation.find("accounts", "phone", text(call.fields, "user_id")))
        throw Refusal{InvalidParameter, "\"user_id\" is not the phone number of an account"};
    cameraWith(call.state, text(call.fields, "mac_id"));
    // From milliseconds to seconds, then down to midnight UTC: 90000000 becomes 90000 and then
    // 86400. The days returned are in seconds, and the camera has no influence on them.
    const std::int64_t first = wholeNumber(call.fields, "start_time") / 1000 / day * day;
    Json days = Json::array();
    for (std::int64_t time = first; time < wholeNumber(call.fields, "end_time") / 1000; time += day)
        days.push_back(time);
    return answer(0, days);
}

Reply playback(Call &call)
{
    cameraWith(call.state, text(call.fields, "macId"));
    // The requested times are returned unchanged; no session is created.
    return answer(
        0, {{"startTime", wholeNumber(call.fields, "startTime")}, {"endTime", wholeNumber(call.fields, "endTime")}});
}

Reply snapshot(Call &call)
{
    cameraWith(call.state, text(call.fields, "macid"));
    wholeNumber(call.fields, "snaptime");
    return answer(0);
}

// Requested by a player, which sends no headers: all credentials are in the URL.
Reply playList(Call &call)
{
    const Json &camera = cameraWith(call.state, text(call.fields, "mac_id"));
    // Cut at the camera's present time, so that the list does not promise pieces that are not yet
    // recorded.
    const std::int64_t end = std::min(wholeNumber(call.fields, "end_time"), timeOf(camera) / 1000);
    return playlist(call, text(call.fields, "mac_id"), wholeNumber(call.fields, "start_time"), end, pieceSeconds,
                    false);
}

Reply events(Call &call)
{
    cameraWith(call.state, text(call.fields, "mac_id"));
    const std::string type = text(call.fields, "type");
    if (type != "ALARM" && type != "VOICE")
        throw Refusal{InvalidParameter, "\"type\" is neither \"ALARM\" nor \"VOICE\""};
    const std::int64_t size = wholeNumber(call.fields, "number"),
                       skipped = (wholeNumber(call.fields, "page") - 1) * size;
    // With a size of at least 1, a negative `skipped` means a page below 1: page 0 with 35 per
    // page gives -35, page 1 gives 0.
    if (size < 1 || skipped < 0)
        throw Refusal{InvalidParameter, "\"page\" or \"number\" is less than 1"};
    const std::int64_t distance = type == "ALARM" ? betweenAlarms : betweenVoices;
    // Rounded up to a multiple of the distance, so an event has the same time whatever range is
    // asked for. For voices, a start of 5000 stays and 5001 becomes 7500. Adjoining ranges neither
    // repeat nor lose an event.
    const std::int64_t start = (wholeNumber(call.fields, "start_time") + distance - 1) / distance * distance;
    Json found = Json::array();
    for (std::int64_t i = skipped; i < skipped + size; ++i) {
        const std::int64_t time = start + i * distance;
        // The end is exclusive. A page that reaches it comes back shorter, and a page beyond it
        // empty.
        if (time < wholeNumber(call.fields, "end_time"))
            found.push_back({{"data", {{"event_start", time}, {"event_end", time + 20}}}});
    }
    return answer(0, found);
}

} // namespace

void addPlatformRecordings(Paths &paths)
{
    paths.add("POST", "dcs/device/getDeviceTFInfo", signedForDevice, onCard);
    paths.add("GET", "dcs/device/getTFLiveAddress", signedForDevice, streamOfCard);
    paths.add("POST", "dcs/device/closeTFLiveTransfer", signedForDevice, closeCard);
    paths.add("GET", "camera/playback/getLiveChannel", signedInAtPlatform, channel);
    paths.add("GET", "camera/playback/calendar", signedForDevice, calendar);
    paths.add("POST", "camera/playback/createPlayback", signedInAtPlatform, playback);
    paths.add("GET", "camera/playback/v2/snapshot", signedForDevice, snapshot);
    paths.add("GET", "camera/playback/postPlayListS", signedAddress, playList);
    paths.add("GET", "camera/felmarsh/v3/bi/get_event_list", signedForDevice, events);
}

} // namespace testbed
