#include "VideoPlayerStatusObserver.h"

#include "video/adapters/ListenerList.h"

VideoPlayerStatusObserver::VideoPlayerStatusObserver() : m_listeners(std::make_shared<ListenerList>()) {}

VideoPlayerStatusObserver::~VideoPlayerStatusObserver()
{
    m_listeners->clear();
}

void VideoPlayerStatusObserver::addListener(VideoPlayerListener *listener)
{
    m_listeners->add(listener);
}

void VideoPlayerStatusObserver::removeListener(VideoPlayerListener *listener)
{
    m_listeners->remove(listener);
}

void VideoPlayerStatusObserver::requestPlayWindows(int mode, int window)
{
    m_listeners->notify(&VideoPlayerListener::requestPlayWindows, mode, window);
}

void VideoPlayerStatusObserver::updateTalkState(bool start, QvStatus status, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateTalkState, start, status, window);
}

void VideoPlayerStatusObserver::updateRecordStatus(QvBoolean start, QvStatus status, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateRecordStatus, start, status, window);
}

void VideoPlayerStatusObserver::updatePlayStatus(PLAY_STATUS_E status, QVariant value, int window)
{
    m_listeners->notify(&VideoPlayerListener::updatePlayStatus, status, value, window);
}

void VideoPlayerStatusObserver::updateDownloadVideoStatus(bool completed, QvStatus status, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateDownloadVideoStatus, completed, status, window);
}

void VideoPlayerStatusObserver::updatePlaybackRecordStatus(QvBoolean start, QvStatus status, int window)
{
    m_listeners->notify(&VideoPlayerListener::updatePlaybackRecordStatus, start, status, window);
}

void VideoPlayerStatusObserver::updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window)
{
    m_listeners->notify(&VideoPlayerListener::updatePlaybackStatus, status, value, window);
}

void VideoPlayerStatusObserver::updateDownloadProgress(int percent, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateDownloadProgress, percent, window);
}

void VideoPlayerStatusObserver::updateRecordTimeSec(int seconds, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateRecordTimeSec, seconds, window);
}

void VideoPlayerStatusObserver::updatePlaybackRecordTimeSec(int seconds, int window)
{
    m_listeners->notify(&VideoPlayerListener::updatePlaybackRecordTimeSec, seconds, window);
}

void VideoPlayerStatusObserver::updateScreenShot(QString file, QvStatus status, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateScreenShot, file, status, window);
}

void VideoPlayerStatusObserver::openRecordFile(QString video, QString thumbnail, int window)
{
    m_listeners->notify(&VideoPlayerListener::openRecordFile, video, thumbnail, window);
}

void VideoPlayerStatusObserver::openDownloadFile(QString file, int window)
{
    m_listeners->notify(&VideoPlayerListener::openDownloadFile, file, window);
}

void VideoPlayerStatusObserver::updateMuteStatus(bool mute, int mode, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateMuteStatus, mute, mode, window);
}

void VideoPlayerStatusObserver::updateVideoQuality(VIDEO_QUALITY quality, bool success, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateVideoQuality, quality, success, window);
}

void VideoPlayerStatusObserver::updateTimeline(qlonglong time, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateTimeline, time, window);
}

void VideoPlayerStatusObserver::updateTimelineDate(qlonglong time, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateTimelineDate, time, window);
}

void VideoPlayerStatusObserver::getTimeSectionStart(int window)
{
    m_listeners->notify(&VideoPlayerListener::getTimeSectionStart, window);
}

void VideoPlayerStatusObserver::getTimeSectionFinish(std::vector<SPECIFIC_REGION> sections,
                                                     std::vector<SPECIFIC_REGION> events, int window)
{
    m_listeners->notify(&VideoPlayerListener::getTimeSectionFinish, sections, events, window);
}

void VideoPlayerStatusObserver::searchJxEventAllFinish(std::vector<SPECIFIC_REGION> events, int window)
{
    m_listeners->notify(&VideoPlayerListener::searchJxEventAllFinish, events, window);
}

void VideoPlayerStatusObserver::updatePlaybackSpeed(VIDEO_SPEED speed, int window)
{
    m_listeners->notify(&VideoPlayerListener::updatePlaybackSpeed, speed, window);
}
