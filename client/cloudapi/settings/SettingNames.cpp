#include "cloudapi/settings/SettingNames.h"

#include <initializer_list>

namespace {

std::vector<std::string> pathsOf(std::initializer_list<const char *> elements)
{
    std::vector<std::string> paths;
    for (const char *element : elements)
        paths.push_back(settingPath(element));
    return paths;
}

} // namespace

std::string settingPath(const std::string &element)
{
    return "profile/general/" + element;
}

// The service has always been sent "lightIntensity" twice.
const std::vector<std::string> SettingPathList =
    pathsOf({"description",    "fisheyeInstallPos", "viewTimeline",   "imageType",           "model",
             "opticalZoom",    "lightFeature",      "light",          "acoustoOpticFeature", "acoustoOptic",
             "autoTracking",   "timeOSD",           "lightIntensity", "deviceType",          "HDVideo",
             "cameraFocus",    "autoCruise",        "deviceAngle",    "resolution",          "motionTrack",
             "lightIntensity", "zoomRatio"});

const std::vector<std::string> SupportPathList =
    pathsOf({"sdCard",        "webSocket",    "wifiNetWork", "fullDuplexTalk", "soundDetection",  "liveCtrl",
             "viewTimeline",  "opticalZoom",  "p2pthumb",    "lightFeature",   "light",           "acoustoOpticFeature",
             "acoustoOptic",  "autoTracking", "newp2p",      "timeOSD",        "lightIntensity",  "ptzPano",
             "sdcardFeature", "brossel",      "cameraFocus", "noPtzPreset",    "motionDetection", "peopleDetection",
             "faceDetection", "resolution",   "deviceAngle", "autoCruise",     "motionTrack"});

const std::vector<std::int32_t> SettingCodeList = {501,  1042, 1048, 992,  1063, 1067, 1068, 1084, 1085, 1088,
                                                   1082, 995,  1060, 1057, 1091, 1102, 1103, 1104, 1105, 1106,
                                                   1107, 1037, 1086, 2001, 2045, 2016, 2000, 2066};

const std::map<std::string, std::int32_t> SettingModeMap{
    {"Off", 0}, {"On", 1}, {"Auto", 2}, {"OffBySchedule", 3}, {"OffByManual", 4}, {"OffUpdate", 5},
};
