#pragma once

#include "video/adapters/VideoPlayerListener.h"

#include <QVector>

#include <mutex>

// The listeners of one adapter. Its lock is deliberately held while they are called: that keeps the reports of all
// threads in order, and makes remove() wait for a running call. A listener may call back into the adapter.
class ListenerList
{
public:
    // Held around a change of state and its report, so that no other report comes between the two.
    [[nodiscard]] std::unique_lock<std::recursive_mutex> lockReports() { return std::unique_lock(m_mutex); }

    void add(VideoPlayerListener *listener)
    {
        const auto lock = lockReports();
        if (listener && !m_listeners.contains(listener))
            m_listeners.append(listener);
    }

    void remove(VideoPlayerListener *listener)
    {
        const auto lock = lockReports();
        m_listeners.removeAll(listener);
    }

    void clear()
    {
        const auto lock = lockReports();
        m_listeners.clear();
    }

    template <typename Report, typename... Args>
    void notify(Report report, const Args &...args)
    {
        const auto lock = lockReports();
        const QVector<VideoPlayerListener *> listeners = m_listeners;
        for (VideoPlayerListener *listener : listeners) {
            if (m_listeners.contains(listener))
                (listener->*report)(args...);
        }
    }

private:
    std::recursive_mutex m_mutex;
    QVector<VideoPlayerListener *> m_listeners;
};
