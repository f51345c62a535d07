#include "core/upcalls/VideoWall.h"

#include "video/VideoManager.h"
#include "video/VideoPollManager.h"

namespace videowall {

void create()
{
    VideoManager::GetInstance();
}

int splitMode()
{
    return VideoManager::GetInstance()->splitScreenMode();
}

bool isInPlaybackMode()
{
    return VideoManager::GetInstance()->videoMode() == VIDEO_MODE_PLAYBACK;
}

int playingWindowCount()
{
    return VideoManager::GetInstance()->playingWindowCount();
}

bool isInWindow(const QString &deviceId, int windowIndex)
{
    return VideoManager::GetInstance()->heldDevice(windowIndex) == deviceId;
}

void stopEverything()
{
    if (VideoPollManager::GetInstance()->isPolling())
        VideoPollManager::GetInstance()->stopPoll();
    VideoManager *const wall = VideoManager::GetInstance();
    wall->stopAllPreview();
    wall->stopPlayback(0);
    emit wall->signalVideoInfoChange();
}

int stopPreviewOfDevice(const QString &deviceId)
{
    int windowIndex = -1;
    VideoManager::GetInstance()->stopPreviewOfDevice(deviceId, windowIndex);
    return windowIndex;
}

void addHistoryRecord(const QString &deviceId)
{
    emit VideoManager::GetInstance()->signalAddHistoryRecord(deviceId);
}

} // namespace videowall
