#pragma once

#include "video/adapters/VideoPlayerListener.h"

#include <memory>

class ListenerList;

// Has the listeners of a video window, and passes on to them what pages report about it. The players' own reports come
// from the window's sessions. Any thread may use it.
class VideoPlayerStatusObserver
{
public:
    VideoPlayerStatusObserver();
    virtual ~VideoPlayerStatusObserver();

    // Ignores a listener that it already has.
    void addListener(VideoPlayerListener *listener);

    // Returns only when no other thread is calling the listener any more.
    void removeListener(VideoPlayerListener *listener);

    virtual void updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window);
    void updateDownloadVideoStatus(bool completed, QvStatus status, int window);
    void updateDownloadProgress(int percent, int window);
    void openDownloadFile(QString file, int window);

protected:
    const std::shared_ptr<ListenerList> m_listeners; // shared with workers, which may outlive the observer
};
