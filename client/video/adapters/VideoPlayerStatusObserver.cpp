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

void VideoPlayerStatusObserver::updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window)
{
    m_listeners->notify(&VideoPlayerListener::updatePlaybackStatus, status, value, window);
}

void VideoPlayerStatusObserver::updateDownloadVideoStatus(bool completed, QvStatus status, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateDownloadVideoStatus, completed, status, window);
}

void VideoPlayerStatusObserver::updateDownloadProgress(int percent, int window)
{
    m_listeners->notify(&VideoPlayerListener::updateDownloadProgress, percent, window);
}

void VideoPlayerStatusObserver::openDownloadFile(QString file, int window)
{
    m_listeners->notify(&VideoPlayerListener::openDownloadFile, file, window);
}
