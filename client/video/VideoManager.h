#pragma once

#include "globals/VideoTypes.h"

#include <Tervain/Singleton.h>

#include <QObject>

// The video wall: puts cameras into its windows and drives live view and playback.
class VideoManager : public QObject, public Base::CSingleton<VideoManager>
{
    Q_OBJECT

public:
    // PLACEHOLDER: only what the core calls, on a wall without windows.
    VIDEO_MODE videoMode() const { return VIDEO_MODE_LIVE; }
    int splitScreenMode() const { return 2; }
    int playingWindowCount() const { return 0; }
    void stopAllPreview() {}
    void stopPreviewOfDevice(const QString &, int &) {}
    void stopPlayback(int) {}

signals:
    void signalVideoInfoChange();
    void signalAddHistoryRecord(const QString &deviceId);
};
