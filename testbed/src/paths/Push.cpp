/*
 * Lets a test push a message to one user or to everybody through POST testbed/push. push() builds
 * an envelope around the code, has alarmDetails() fill in what that code needs from the camera's
 * record, and hands the result to the state for delivery. An alarm from a camera of family 4 is
 * also added to that camera's pastAlarms, so a push can change the shared organisation.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <ctime>

namespace testbed {

namespace {

// The details of an alarm of this camera. All values are strings, and each code uses some of them.
Json alarmDetails(Call &call, const std::string &code, Json &camera)
{
    const std::string deviceId = camera.at("deviceId");
    Json details = {{"eventTime", std::to_string(timeOf(camera))},
                    {"macId", serialNumberOf(camera)},
                    {"macName", camera.at("name")},
                    {"orgName", call.state.organisation.at("branches", "id", camera.at("branch")).at("name")}};
    if (code == "NOTIFY_OSD_SET")
        return {{"deviceId", deviceId}};
    // Cameras of family 4 use other keys than the rest and keep a history, newest first. This test
    // has to stay ahead of the general NOTIFY_DEVICE_ALARM below, which would otherwise report
    // them as motion.
    if (code == "NOTIFY_DEVICE_ALARM" && camera.at("family") == 4) {
        const std::time_t seconds = timeOf(camera) / 1000;
        std::tm local{};
        char time[32];
        std::strftime(time, sizeof time, "%Y-%m-%d %H:%M:%S", localtime_r(&seconds, &local));
        // A copy, so it has to be stored back into the camera below. A camera without a history
        // starts with an empty list.
        Json history = camera.value("pastAlarms", Json::array());
        history.insert(history.begin(), Json{{"alarmTime", time}, {"alarmContent", "Smoke"}});
        camera["pastAlarms"] = history;
        return {{"mac", deviceId}, {"deviceName", camera.at("name")}, {"alarmTime", time}, {"alarmContent", "Smoke"}};
    }
    if (code == "NOTIFY_DEVICE_ALARM")
        details.update({{"type", "MOVE_DETECTION"}, {"alarmName", "Motion"}});
    else if (code == "ONE_CLICK_ALARM")
        details.update({{"type", "button"}, {"alarmName", ""}});
    else if (code == "FAMILY_CARE_ALARM")
        details["period"] = "08:00-20:00";
    else if (code == "FACE_DETECT_ALARM" || code == "HEALTH_CODE_ALARM")
        details.update({{"libType", "1"},
                        {"picUrl", addressOf(call, "faces/snapshots/9/1")},
                        {"suspectPicUrl", addressOf(call, "faces/photos/9")},
                        {"typeName", "Watch list 关注"},
                        {"typeId", "3"},
                        {"suspectName", "Marcus Vane"},
                        {"similarity", "0.875"}});
    else if (code == "ELEVATOR_ELECRIC_CAR_ALARM" || code == "HIGH_THROW_ALARM")
        details["imageUrl"] = addressOf(call, "thumbnails/latest?camera=" + camera.at("id").dump());
    else
        throw Refusal{InvalidParameter, "clients know no message " + code};
    // The face details above serve this code too; update() replaces the suspect's picture and adds
    // healthCode.
    if (code == "HEALTH_CODE_ALARM")
        details.update({{"healthCode", "1"}, {"suspectPicUrl", addressOf(call, "faces/health-code")}});
    // For the library "white", libType turns from 1 into 0 and another snapshot replaces the
    // first.
    if (code == "FACE_DETECT_ALARM" && optionalText(call.fields, "library") == "white")
        details.update({{"libType", "0"}, {"picUrl", addressOf(call, "faces/snapshots/103/2")}});
    return details;
}

// Pushes a message with this "code" to the "user", or to everybody. Alarms come from the "camera", or from the first.
Reply push(Call &call)
{
    const std::string code = text(call.fields, "code"), deviceId = optionalText(call.fields, "camera");
    Json envelope = {{"code", code}};
    // rfind() with position 0 looks at the first character alone.
    if (code.rfind('K', 0) != 0) { // K1 to K4 concern the account and have no details
        // Not const, since alarmDetails() may write to pastAlarms.
        Json &camera = deviceId.empty() ? call.state.organisation["cameras"].at(0) : cameraWith(call.state, deviceId);
        // dump() makes extendInfo a string that holds JSON, not a nested object.
        envelope["extendInfo"] = withGaps(alarmDetails(call, code, camera), camera.at("id"),
                                          {"orgName", "alarmName", "typeName", "suspectName", "similarity", "period"})
                                     .dump();
    }
    // Comes last, so that a code refused by alarmDetails() pushes nothing.
    call.state.push(optionalText(call.fields, "user"), envelope);
    return answer(0);
}

} // namespace

void addPush(Paths &paths)
{
    paths.add("POST", "testbed/push", openToAll, push);
}

} // namespace testbed
