#pragma once

#include "globals/VideoTypes.h"
#include "records/DeviceInfo.h"
#include "video/adapters/VideoCtrlAdapter.h"

#include <QSharedPointer>

// A snapshot of the window that the toolbar acts on: the current one in live view, window 0 in playback.
struct CurrentWindow
{
    CurrentWindow();
    explicit CurrentWindow(VIDEO_MODE mode);

    bool isLive() const { return mode == VIDEO_MODE_LIVE; }

    VIDEO_MODE mode;
    int index;
    std::shared_ptr<VideoCtrlAdapter> adapter; // null before the adapters exist
    QString deviceId;                          // empty when nothing has been started
    int family = -1;
    PlayControlState state;
    QSharedPointer<DeviceInfo> device; // never null
};
