#pragma once

#include "globals/VideoTypes.h"

#include <QList>
#include <QSize>
#include <qwindowdefs.h>

// The native windows into which the two players draw.
struct PlayWindows
{
    WId ownFamily = 0;
    WId secondFamily = 0;

    bool operator==(const PlayWindows &other) const
    {
        return ownFamily == other.ownFamily && secondFamily == other.secondFamily;
    }
};

// A snapshot of the live view or the playback of a window.
//
// To show something new in the window, add it here, let the session set it with publishState() and report the change
// as updateFrameSize() does. WgtVideoItem reads the whole state at each report.
struct PlayState
{
    QString deviceId; // of the device that is held, started or not
    int deviceFamily = -1;
    PlayControlState controls;
    int errorCode = 0; // of a failed play
    int recordSeconds = 0;
    QList<VIDEO_QUALITY> qualities; // live view
    qint64 position = -1;           // playback, in milliseconds since the epoch
    bool isAwaitingUpload = false;  // playback: loading goes on until the cloud has got the recording
    QSize frameSize;                // of a player that stretches its frames over the window
    PlayWindows windows;

    // Also true for a play that has failed or finished.
    bool isStarted() const { return controls.playStatus != PLAY_STATUS_STOPPED; }
    bool isRunning() const { return isRunningStatus(controls.playStatus); }

    // Whether the playback is from the camera's memory card, not from the cloud.
    bool usesCard() const { return controls.timelineType == VIEW_TIMELINE_SD_CARD; }
};
