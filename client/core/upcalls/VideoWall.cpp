/*
 * Passes the core's questions and commands on to the VideoManager and VideoPollManager singletons.
 * It keeps no state, so each answer holds only for the moment of the call.
 */
#include "core/upcalls/VideoWall.h"

#include "video/VideoManager.h"
#include "video/VideoPollManager.h"

namespace videowall {

void create()
{
    VideoManager::Instance();
}

int splitMode()
{
    return VideoManager::Instance()->splitScreenMode();
}

bool isInPlaybackMode()
{
    return VideoManager::Instance()->videoMode() == VIDEO_MODE_PLAYBACK;
}

int playingWindowCount()
{
    return VideoManager::Instance()->playingWindowCount();
}

bool isInWindow(const QString &deviceId, int windowIndex)
{
    return VideoManager::Instance()->heldDevice(windowIndex) == deviceId;
}

bool isPolling()
{
    return VideoPollManager::Instance()->isPolling();
}

void stopEverything()
{
    if (VideoPollManager::Instance()->isPolling())
        VideoPollManager::Instance()->stopPoll();
    VideoManager *const wall = VideoManager::Instance();
    wall->stopAllPreview();
    wall->stopPlayback(0);
    // Emitted after the three stops, so that a directly connected slot does not run between them.
    emit wall->signalVideoInfoChange();
}

int stopPreviewOfDevice(const QString &deviceId)
{
    // Stays -1 unless the call below writes the index of a window into it.
    int windowIndex = -1;
    VideoManager::Instance()->stopPreviewOfDevice(deviceId, windowIndex);
    return windowIndex;
}

void addHistoryRecord(const QString &deviceId)
{
    emit VideoManager::Instance()->signalAddHistoryRecord(deviceId);
}

} // namespace videowall
