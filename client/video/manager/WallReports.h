#pragma once

#include "video/adapters/VideoPlayerListener.h"

#include <QObject>

#include <functional>

class AutomaticQuality;
class VideoManager;

// Listens to all adapters of the wall and emits their reports as signals of the video manager, on the GUI thread.
class WallReports : public QObject, public VideoPlayerListener
{
public:
    WallReports(VideoManager *manager, AutomaticQuality *automaticQuality);

    void updateTalkState(bool start, QvStatus status, int window) override;
    void updateRecordStatus(QvBoolean start, QvStatus status, int window) override;
    void updatePlayStatus(PLAY_STATUS_E status, QVariant value, int window) override;
    void updatePlaybackRecordStatus(QvBoolean start, QvStatus status, int window) override;
    void updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window) override;
    void updateScreenShot(QString file, QvStatus status, int window) override;
    void openRecordFile(QString video, QString thumbnail, int window) override;
    void openDownloadFile(QString file, int window) override;
    void updateDownloadVideoStatus(bool completed, QvStatus status, int window) override;
    void updateVideoQuality(VIDEO_QUALITY quality, bool success, int window) override;
    void updateTimeline(qlonglong time, int window) override;
    void updateTimelineDate(qlonglong time, int window) override;
    void getTimeSectionStart(int window) override;
    void getTimeSectionFinish(std::vector<SPECIFIC_REGION> sections, std::vector<SPECIFIC_REGION> events,
                              int window) override;
    void searchJxEventAllFinish(std::vector<SPECIFIC_REGION> events, int window) override;
    void reportMissingEvents(int window) override;
    void updatePlaybackSpeed(VIDEO_SPEED speed, int window) override;
    void reportSlowLine(int window) override;

private:
    // Always queued, also on the GUI thread: the reports stay in order, and no slot runs under an adapter's lock.
    template <typename Function>
    void post(Function function)
    {
        QMetaObject::invokeMethod(this, std::move(function), Qt::QueuedConnection);
    }

    template <typename Signal, typename... Args>
    void forward(Signal signal, Args... args)
    {
        // Not the ->* operator, which GCC 12 miscompiles here with -fsanitize=undefined.
        post([=] { std::invoke(signal, m_manager, args...); });
    }

    bool isCurrent(int window) const;

    VideoManager *m_manager;
    AutomaticQuality *m_automaticQuality;
};
