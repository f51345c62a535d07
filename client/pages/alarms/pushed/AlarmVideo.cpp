#include "pages/alarms/pushed/AlarmVideo.h"

#include "core/QvCore.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"

bool showRecording(const QString &macId, qint64 time)
{
    emit QvCore::Instance()->signalNeedShowPlayback(macId, time);
    const VideoManager *const wall = VideoManager::Instance();
    const auto playback = wall->getVideoCtrlAdapter(0);
    const QString deviceId = DeviceMgr::Instance()->findAlarmDevice(macId);
    return playback && wall->videoMode() == VIDEO_MODE_PLAYBACK && !deviceId.isEmpty() &&
           playback->getDeviceId(VIDEO_MODE_PLAYBACK) == deviceId;
}

// The main window has put the camera into a window then, which starts a little later.
bool showLiveView(const QString &deviceId, const QString &name)
{
    emit QvCore::Instance()->signalStartPreview(deviceId, name);
    const VideoManager *const wall = VideoManager::Instance();
    int window = 0;
    while (wall->getVideoCtrlAdapter(window) && wall->heldDevice(window) != deviceId)
        ++window;
    return wall->videoMode() == VIDEO_MODE_LIVE && wall->getVideoCtrlAdapter(window);
}
