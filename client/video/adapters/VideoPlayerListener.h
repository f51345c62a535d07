#pragma once

#include "globals/VideoTypes.h"

#include <QSize>
#include <QVariant>

// Receives the reports of a video window's adapter. They come on any thread, one at a time and in order. A listener
// must return at once and never wait for another thread: copy the values and post them to the GUI thread.
// Times are in milliseconds since the epoch.
class VideoPlayerListener
{
public:
    virtual ~VideoPlayerListener() = default;

    virtual void requestPlayWindows(int /*mode*/, int /*window*/) {}
    virtual void updateTalkState(bool /*start*/, QvStatus /*status*/, int /*window*/) {}
    virtual void updateRecordStatus(QvBoolean /*start*/, QvStatus /*status*/, int /*window*/) {}
    virtual void updatePlayStatus(PLAY_STATUS_E /*status*/, QVariant /*value*/, int /*window*/) {}
    virtual void updateDownloadVideoStatus(bool /*completed*/, QvStatus /*status*/, int /*window*/) {}
    virtual void updatePlaybackRecordStatus(QvBoolean /*start*/, QvStatus /*status*/, int /*window*/) {}
    virtual void updatePlaybackStatus(PLAY_STATUS_E /*status*/, QVariant /*value*/, int /*window*/) {}
    virtual void updateDownloadProgress(int /*percent*/, int /*window*/) {}
    virtual void updateRecordTimeSec(int /*seconds*/, int /*window*/) {}
    virtual void updatePlaybackRecordTimeSec(int /*seconds*/, int /*window*/) {}
    virtual void updateScreenShot(QString /*file*/, QvStatus /*status*/, int /*window*/) {}
    virtual void openRecordFile(QString /*video*/, QString /*thumbnail*/, int /*window*/) {}
    virtual void openDownloadFile(QString /*file*/, int /*window*/) {}
    virtual void updateMuteStatus(bool /*mute*/, int /*mode*/, int /*window*/) {}
    virtual void updateVideoQuality(VIDEO_QUALITY /*quality*/, bool /*success*/, int /*window*/) {}
    virtual void updateTimeline(qlonglong /*time*/, int /*window*/) {}
    virtual void updateTimelineDate(qlonglong /*time*/, int /*window*/) {}
    virtual void getTimeSectionStart(int /*window*/) {}
    virtual void getTimeSectionFinish(std::vector<SPECIFIC_REGION> /*sections*/,
                                      std::vector<SPECIFIC_REGION> /*events*/, int /*window*/)
    {
    }
    virtual void searchJxEventAllFinish(std::vector<SPECIFIC_REGION> /*events*/, int /*window*/) {}
    virtual void reportMissingEvents(int /*window*/) {} // those on the timeline may not be all
    virtual void updatePlaybackSpeed(VIDEO_SPEED /*speed*/, int /*window*/) {}
    virtual void updateFrameSize(QSize /*size*/, int /*window*/) {}
    virtual void reportSlowLine(int /*window*/) {} // for the quality of its live view

    // A device is attached and will probably be played: time to create the windows that requestPlayWindows wants.
    virtual void preparePlayWindows(int /*mode*/, int /*window*/) {}
};
