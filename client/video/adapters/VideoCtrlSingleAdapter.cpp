#include "VideoCtrlSingleAdapter.h"

#include "video/adapters/PlaybackSession.h"
#include "video/controllers/PlayEnvironment.h"

#include <QTimer>

VideoCtrlSingleAdapter::VideoCtrlSingleAdapter(int windowIndex, QObject *parent)
    : VideoCtrlAdapter(windowIndex, false, parent)
{
    // The wall's heartbeat does not reach this window.
    auto *const heartbeat = new QTimer(this);
    connect(heartbeat, &QTimer::timeout, this, &VideoCtrlSingleAdapter::keepAlive);
    heartbeat->start(playEnvironment().heartbeatInterval);
}

void VideoCtrlSingleAdapter::startPlayback(const QString &deviceId, const QDateTime &start, const QDateTime &end,
                                           int which)
{
    std::optional<PlayerFamily> family;
    if (which == int(PlayerFamily::Own) || which == int(PlayerFamily::Second))
        family = PlayerFamily(which);
    playback().startClip(deviceId, start.toMSecsSinceEpoch(), end.toMSecsSinceEpoch(), family);
}
