#pragma once

#include "video/adapters/PlayState.h"

#include <QDateTime>
#include <QElapsedTimer>

// Turns the status changes of a window's live view or playback into usage records: loading time, stalls, watch time
// and the play record.
class PlayUsage
{
public:
    PlayUsage(VIDEO_MODE mode, bool isOnWall) : m_mode(mode), m_isOnWall(isOnWall) {}

    // Called with the new state at every change of the status.
    void record(const PlayState &state);

private:
    struct EventNames;
    EventNames eventNames() const;

    void pictureShown();
    void playEnded();
    void recordDuration(const QString &eventId, const QElapsedTimer &timer) const;

    const VIDEO_MODE m_mode;
    const bool m_isOnWall;

    QString m_deviceId;
    VIEW_TIMELINE_TYPE_E m_source = VIEW_TIMELINE_CLOUD;
    QElapsedTimer m_loading;
    QElapsedTimer m_stalled;
    QElapsedTimer m_watching;
    QDateTime m_watchingSince;
};
