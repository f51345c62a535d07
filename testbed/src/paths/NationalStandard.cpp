/*
 * Offers status, recordings and playing for the cameras of one family. Playing opens a session,
 * whose user and token go to the client as "subscribeId" and "subscribeToken"; control and stop
 * demand both, and stop ends the session. Recordings are worked out from the clock at each request
 * instead of being stored. Requests and replies count in seconds, the shared state in
 * milliseconds, so times are converted on the way in and out.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <cstdlib>

namespace testbed {

namespace {

constexpr std::int64_t hour = 60 * 60; // these services count in seconds

Json &wantedCamera(Call &call)
{
    Json &camera = cameraWith(call.state, text(wrappedFields(call), "accessId"));
    // These services refuse cameras of other families, even if the id is known.
    if (camera.at("family") != 1)
        throw Refusal{InvalidParameter, "\"accessId\" names a camera of another family"};
    return camera;
}

// Playing creates a subscription, whose token authorises later commands.
void checkSubscription(Call &call)
{
    const Json &data = wrappedFields(call);
    // The token has to be that of an open session and the id has to be its user, so the token of
    // one subscription does not work with the id of another.
    const Sessions::Session *subscription = call.state.sessions.find(text(data, "subscribeToken"));
    if (!subscription || subscription->user != text(data, "subscribeId"))
        throw Refusal{InvalidParameter, "\"subscribeToken\" is not that of \"subscribeId\""};
}

Reply play(Call &call)
{
    constexpr int recording = 2;
    const Json &fields = wrappedFields(call);
    // "startTime" is required for a recording and ignored otherwise, when the start is 0. The
    // session takes milliseconds, so 1000 is passed on as 1,000,000.
    const std::int64_t start = fields.value("type", 0) == recording ? std::atoll(text(fields, "startTime").c_str()) : 0;
    const Sessions::Session subscription = call.state.sessions.open(text(wantedCamera(call), "deviceId"), start * 1000);
    const int port = call.state.relay->port();
    return answer(200, {{"subscribeId", subscription.user},
                        {"subscribeToken", subscription.token},
                        {"wanRelayIp", "127.0.0.1"},
                        {"relayPort", port},
                        {"sslRelayPort", port}});
}

Reply stop(Call &call)
{
    checkSubscription(call);
    call.state.sessions.close(text(wrappedFields(call), "subscribeToken"));
    return answer(200);
}

// Serves both playback and movement commands. Just the subscription is checked; the command itself
// has no effect.
Reply control(Call &call)
{
    checkSubscription(call);
    return answer(200);
}

// A camera records all the time, an hour a file, and raises an alarm at the start of each.
Reply recordings(Call &call)
{
    const std::int64_t present = timeOf(wantedCamera(call)) / 1000;
    const Json &data = wrappedFields(call);
    const std::int64_t length = text(data, "type") == "alarm" ? 20 : hour;
    const std::int64_t from = std::atoll(text(data, "startTime").c_str());
    // Nothing is recorded ahead of the camera's present time, so a later end is cut to it.
    const std::int64_t to = std::min<std::int64_t>(std::atoll(text(data, "endTime").c_str()), present);
    Json list = Json::array();
    // Looks back at most 30 days from the end and starts on a full hour, to catch the file that is
    // already running at "from". From 5000 to 9000, the starts are 3600 and 7200. Both hours are
    // listed, but just the alarm at 7200, as the one at 3600 is over at 3620. The last file may
    // end after "to".
    for (std::int64_t start = std::max(from, to - 30 * 24 * hour) / hour * hour; start < to; start += hour) {
        if (start + length > from)
            list.push_back({{"name", std::to_string(start) + ".mp4"},
                            {"startTime", std::to_string(start)},
                            {"endTime", std::to_string(start + length)}});
    }
    return answer(200, {{"sumNum", list.size()}, {"recordList", list}});
}

Reply status(Call &call)
{
    const bool isOffline = wantedCamera(call).value("isOffline", false);
    return answer(200, {{"status", "OK"}, {"online", isOffline ? "OFFLINE" : "ONLINE"}});
}

} // namespace

void addNationalStandard(Paths &paths)
{
    paths.add("POST", "gb/device/status", signedForUser, status);
    paths.add("POST", "gb/device/media/record/query", signedForUser, recordings);
    paths.add("POST", "gb/device/media/play", signedForUser, play);
    paths.add("POST", "gb/device/media/playback/control", signedForUser, control);
    paths.add("POST", "gb/device/media/stop", signedForUser, stop);
    paths.add("POST", "gb/device/ptz/control", signedForUser, control);
}

} // namespace testbed
