#pragma once

#include <cstdint>
#include <string>

enum QvPtzKind : std::int32_t {
    QV_PTZ_NONE = -1, // only in the stop that follows a step of a national-standard device
    QV_PTZ_STEP = 0,
    QV_PTZ_MOVE = 1,
    QV_PTZ_MOVE_STOP = 2,
    QV_PTZ_STEP_STOP = 3,
    QV_PTZ_COMMAND_81 = 4,
};

// The codes in the JSON messages that the client exchanges with cameras of the own families.
namespace appmessage {

enum Request : std::int32_t { Query = 1792, Command = 1793, Notification = 4099 };

enum SubRequest : std::int32_t {
    PtzStep = 5,
    WifiList = 16,
    ConnectWifi = 17,
    HdVideo = 30,
    Ptz81 = 81,
    PtzMove = 82,
    FormatCard = 87,
    Setting96 = 96,
    FocusStep = 229,
    Focus = 230,
    ZoomStep = 231,
    Zoom = 232,
    ResetFocusZoom = 233,
    NotifyReason = 234,
    CancelEbikeAlarm = 531,
};

inline constexpr int controlTimeoutMs = 30000; // pan, tilt and quality

} // namespace appmessage

// Each returns the text of a message with a new message number. Any thread may call them.
namespace qv {

std::string BuildAppMessage(int request, int subRequest);
std::string BuildAppMessageWifi(const std::string &bssid, const std::string &encryption, const std::string &ssid,
                                const std::string &key);
std::string BuildAppMessageValueAction(int subRequest, int action, int value);
std::string BuildAppMessageAction(int subRequest, int action);
std::string BuildAppMessageValue96(int value);

// These two number their messages separately from the others. Their strings are not written.
std::string BuildAppMessageEx(int request, int subRequest, int value, const std::string & = {});
// Empty for an unknown kind.
std::string BuildPtzAppMessage(int kind, int value, const std::string & = {}, const std::string & = {});

} // namespace qv
