/*
 * Answers requests about offline alarm rules, alarm subscriptions and past alarms. Rules and
 * subscriptions are changed directly in the organisation's state, where later requests find them.
 * Past alarms are not stored one by one: startsOf works out their times from a short description
 * and the camera's clock, and alarms filters these and turns them into records.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"
#include "../Texts.h"

#include <algorithm>
#include <optional>

namespace testbed {

namespace {

// In milliseconds, like the times below.
constexpr std::int64_t minute = 60 * 1000;

// The offline alarm of a camera: its schedule and who is called.
void takeRule(const Call &call, Json &rule)
{
    rule["switchStatus"] = integer(call.fields, "switchStatus");
    rule["phones"] = optionalText(call.fields, "phones");
    rule["alarmTimes"] = call.fields.value("alarmTimes", Json::array());
    // The times are stored as they came; this loop reads them only for the checks made by text().
    for (const Json &time : rule["alarmTimes"]) {
        text(time, "startTime");
        text(time, "endTime");
    }
}

// Text messages go to the numbers of accounts only. The refusal lists the others.
std::optional<Reply> refuseUnknownPhones(Call &call)
{
    Json unknown = Json::array();
    for (const std::string &phone : split(optionalText(call.fields, "phones"), ',')) {
        // Empty parts are skipped, so an empty list or a comma at the end is no error.
        if (!phone.empty() && !call.state.organisation.find("accounts", "phone", phone))
            unknown.push_back(phone);
    }
    // Returned and not thrown, because this answer carries the list of unknown numbers as data.
    return unknown.empty() ? std::nullopt : std::optional(answer(InvalidParameter, unknown));
}

Reply addRule(Call &call)
{
    // A camera has at most one rule, which is why ruleOf can look it up by "mac".
    if (call.state.organisation.find("offlineAlarms", "mac", text(call.fields, "mac")))
        throw Refusal{InvalidParameter, "the camera has an offline alarm already"};
    if (const auto refusal = refuseUnknownPhones(call))
        return *refusal;
    Json &rules = call.state.organisation["offlineAlarms"];
    // Ids count from 1: with two rules stored, the next gets 3. They stay unique only as long as
    // no rule is removed.
    Json rule = {{"id", rules.size() + 1}, {"mac", cameraWith(call.state, text(call.fields, "mac"))["deviceId"]}};
    takeRule(call, rule);
    rules.push_back(rule);
    return answer(0);
}

Reply changeRule(Call &call)
{
    // Points into the stored state, so takeRule changes the rule itself; its id and camera stay as
    // they are. The phone numbers are checked first, so a refusal for them changes nothing.
    Json *rule = call.state.organisation.find("offlineAlarms", "id", integer(call.fields, "id"));
    if (!rule)
        throw Refusal{InvalidParameter, "\"id\" names no offline alarm"};
    if (const auto refusal = refuseUnknownPhones(call))
        return *refusal;
    takeRule(call, *rule);
    return answer(0);
}

Reply ruleOf(Call &call)
{
    const Json *rule = call.state.organisation.find("offlineAlarms", "mac", text(call.fields, "mac"));
    // A camera without a rule is no error and gives an empty object.
    return answer(0, rule ? *rule : Json::object());
}

Reply areRulesShown(Call &)
{
    return answer(0, 1);
}

// Alarm subscriptions.
Reply types(Call &)
{
    Json list = Json::array();
    for (const char *type : {"MoveDetection", "VOICE", "PEOPLE", "FACE", "LIFT_CAR", "LIFT_BIKE", "STATE",
                             "elevatorElectricCarAlarm", "SENSOR", "WATER_LEAK"}) // no client knows the last
        list.push_back({{"type", type}, {"desc", type}, {"limit", 1}});
    list.push_back({{"type", "watchout"}, {"desc", "always on for the organisation itself"}, {"limit", 2}});
    return answer(0, list);
}

// Returns the stored camera by reference; subscribe and unsubscribe rely on this to change it.
Json &cameraIn(Call &call)
{
    Json *camera = call.state.organisation.find("cameras", "id", integer(call.fields, "cameraId"));
    if (!camera)
        throw Refusal{InvalidParameter, "\"cameraId\" names no camera"};
    return *camera;
}

Reply subscribe(Call &call)
{
    // Replaces the former list: subscribing to FACE after VOICE leaves FACE alone.
    cameraIn(call)["subscriptions"] = split(text(call.fields, "alarmTypes"), ',');
    return answer(0);
}

Reply unsubscribe(Call &call)
{
    // Erasing a missing key does nothing, so cancelling twice is answered in the same way.
    cameraIn(call).erase("subscriptions");
    return answer(0);
}

Reply subscriptions(Call &call)
{
    Json list = Json::array();
    for (const Json &type : cameraIn(call).value("subscriptions", Json::array()))
        list.push_back({{"type", type}});
    return answer(0, list);
}

// When an alarm was raised, latest first.
std::vector<std::int64_t> startsOf(const Json &alarm, const Json &camera, std::int64_t from)
{
    const std::int64_t present = timeOf(camera);
    // An alarm without a period happened once, a fixed number of minutes before the camera's
    // present. `from` is not applied here; the caller filters.
    if (!alarm.contains("everyMinutes"))
        return {present - alarm.at("minutesAgo").get<int>() * minute};
    // At least one minute, so that a period of 0 does not lead to a division by zero.
    const std::int64_t usualDistance = std::max(alarm.at("everyMinutes").get<int>(), 1) * minute;
    // A camera's own "alarmDistance" goes before the alarm's period and is in milliseconds, not
    // minutes.
    const std::int64_t distance = camera.value("alarmDistance", usualDistance);
    // The loop excludes `oldest`, so the 1 taken off keeps an alarm that starts exactly at `from`.
    // Without a later `from`, the list ends seven days back.
    const std::int64_t oldest = std::max(from - 1, present - 7 * 24 * 60 * minute);
    std::vector<std::int64_t> starts;
    // Starts lie on multiples of the distance, so repeated requests give the same ones. With a
    // distance of 600000 and a present of 1500000, they are 1200000 and 600000.
    for (std::int64_t start = present / distance * distance; start > oldest; start -= distance)
        starts.push_back(start);
    return starts;
}

// The newest alarms of a camera first.
Reply alarms(Call &call)
{
    const Json &fields = call.fields;
    const Json &camera = cameraWith(call.state, text(fields, "mac"));
    const std::vector<std::string> wanted = split(text(fields, "alarmType"), ',');
    const std::size_t size = integer(fields, "pageSize");
    const std::string imageQuery = "?camera=" + camera.at("id").dump();
    // Callers may list alarms only under the phone number of their own account.
    if (text(fields, "phone") != call.account->at("phone"))
        throw Refusal{InvalidParameter, "\"phone\" is not the caller's"};
    // Without limits in the request, the range runs from 0 to the camera's present.
    const std::int64_t from = fields.value("startTime", std::int64_t(0)), to = fields.value("endTime", timeOf(camera));
    Json list = Json::array();
    for (const Json &alarm : call.state.organisation["alarms"]) {
        if (alarm.at("camera") != camera.at("id") ||
            std::find(wanted.begin(), wanted.end(), alarm.at("type")) == wanted.end())
            continue;
        for (const std::int64_t start : startsOf(alarm, camera, from)) {
            // Both limits are included, and a full page takes no more. A repeated alarm has no id
            // of its own, so one is made from its start: 1200000 gives "51200000". Each alarm
            // lasts one minute.
            if (start >= from && start <= to && list.size() < size)
                list.push_back(withGaps(
                    {{"alarmId", alarm.contains("everyMinutes") ? "5" + std::to_string(start) : alarm.at("id").dump()},
                     {"alarmType", alarm.at("type")},
                     {"vStartTime", start},
                     {"vEndTime", start + minute},
                     {"imageUrl", addressOf(call, "thumbnails/" + std::to_string(start) + imageQuery)},
                     {"videoUrl", ""}},
                    start / minute, {"videoUrl"}));
        }
    }
    return answer(0, list);
}

} // namespace

// The handler alarms compares the request with call.account, so it needs the signedIn check.
void addAlarms(Paths &paths)
{
    paths.add("POST", "api/v1/offalarm/addAlarm", signedIn, addRule);
    paths.add("POST", "api/v1/offalarm/updateAlarm", signedIn, changeRule);
    paths.add("POST", "api/v1/offalarm/alarmDetail", signedIn, ruleOf);
    paths.add("GET", "api/v1/offalarm/alarmIsShow", signedIn, areRulesShown);
    paths.add("GET", "api/v1/alarm/getAlarmTypeList", signedIn, types);
    paths.add("POST", "api/v1/alarm/subscribe", signedIn, subscribe);
    paths.add("POST", "api/v1/alarm/cancelSubscribe", signedIn, unsubscribe);
    paths.add("POST", "api/v1/alarm/getDeviceSubscribeInfo", signedIn, subscriptions);
    paths.add("POST", "api/v1/alarm/jx/alarmList", signedIn, alarms);
}

} // namespace testbed
