#pragma once

#include "video/adapters/VideoPlayerListener.h"

#include <memory>

class ListenerList;

// Passes each report on to all its listeners. Any thread may use it.
class VideoPlayerStatusObserver : public VideoPlayerListener
{
public:
    VideoPlayerStatusObserver();
    ~VideoPlayerStatusObserver() override;

    // Ignores a listener that it already has.
    void addListener(VideoPlayerListener *listener);

    // Returns only when no other thread is calling the listener any more.
    void removeListener(VideoPlayerListener *listener);

    void requestPlayWindows(int mode, int window) override;
    void updateTalkState(bool start, QvStatus status, int window) override;
    void updateRecordStatus(QvBoolean start, QvStatus status, int window) override;
    void updatePlayStatus(PLAY_STATUS_E status, QVariant value, int window) override;
    void updateDownloadVideoStatus(bool completed, QvStatus status, int window) override;
    void updatePlaybackRecordStatus(QvBoolean start, QvStatus status, int window) override;
    void updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window) override;
    void updateDownloadProgress(int percent, int window) override;
    void updateRecordTimeSec(int seconds, int window) override;
    void updatePlaybackRecordTimeSec(int seconds, int window) override;
    void updateScreenShot(QString file, QvStatus status, int window) override;
    void openRecordFile(QString video, QString thumbnail, int window) override;
    void openDownloadFile(QString file, int window) override;
    void updateMuteStatus(bool mute, int mode, int window) override;
    void updateVideoQuality(VIDEO_QUALITY quality, bool success, int window) override;
    void updateTimeline(qlonglong time, int window) override;
    void updateTimelineDate(qlonglong time, int window) override;
    void getTimeSectionStart(int window) override;
    void getTimeSectionFinish(std::vector<SPECIFIC_REGION> sections, std::vector<SPECIFIC_REGION> events,
                              int window) override;
    void searchJxEventAllFinish(std::vector<SPECIFIC_REGION> events, int window) override;
    void updatePlaybackSpeed(VIDEO_SPEED speed, int window) override;

protected:
    const std::shared_ptr<ListenerList> m_listeners; // shared with workers, which may outlive the observer
};
