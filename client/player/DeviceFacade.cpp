#include "player/DeviceFacade.h"

#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"

#include <Corvane/Corvane.h>

#include <fmt/format.h>

namespace qv {

// PLACEHOLDER: pan and tilt, clarity and talk. These report a failure.
int setPtzPostion(QvPtzParam)
{
    return -1;
}

int setDeviceVideoClarity(const Qv_DEVICE_INFO *, int)
{
    return 0;
}

int IsAudioTalkInitialized(const Qv_DEVICE_INFO *)
{
    return -1;
}

int InitAudioTalk(const Qv_DEVICE_INFO *, ZdrPlayerController *)
{
    return -1;
}

int StartAudioTalk(const Qv_DEVICE_INFO *, ZdrPlayerUse *)
{
    return -1;
}

int EndAudioTalk(const Qv_DEVICE_INFO *)
{
    return -1;
}

int SendScaleMessageWithDevice(ZdrPlayerController *controller, const Qv_DEVICE_INFO *device, float speed)
{
    int status = 0;
    if (device->nationalStandard) {
        const SessionPtr session = GetSessionManager()->FindSession(ZdrSessionManager::KeyOf(*device));
        const GbIds ids = session ? session->gbIds() : nullptr;
        if (!ids)
            return 0;
        // Not std::to_string, whose decimal separator follows the locale.
        status = gbstream::control(*ids, "speed", fmt::format("{:f}", speed));
    }
    if (controller)
        controller->setPlaybackSpeed(speed);
    return status;
}

int GetSdCardSectionList(const Qv_DEVICE_INFO *device, const std::string &requestId, std::int64_t start,
                         std::int64_t end, KESH::_TCP_OUTTIMELINEPARAM *sections)
{
    return GetSessionManager()->GetSession(device)->getSdCardSectionList(start, end, requestId, sections);
}

int ReleaseSdCardSectionList(KESH::_TCP_OUTTIMELINEPARAM *sections)
{
    return KESH::KQ_player_release_timeline_list(sections);
}

int EnableDisplayOptimize(ZdrPlayerController *controller, int value)
{
    return controller ? controller->EnableDisplayOptimize(value) : 0;
}

int UpdateFishEyeTouchPinch(ZdrPlayerController *controller, float zoomRate, float midX, float midY)
{
    return controller && controller->UpdateFishEyeTouchPinch(zoomRate, midX, midY);
}

int UpdateFishEyeTouchEvent(ZdrPlayerController *controller, unsigned type, float startX, float startY, float endX,
                            float endY)
{
    return controller && controller->UpdateFishEyeTouchEvent(type, startX, startY, endX, endY);
}

} // namespace qv
