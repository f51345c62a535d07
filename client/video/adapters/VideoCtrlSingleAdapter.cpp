#include "VideoCtrlSingleAdapter.h"

#include "video/adapters/PlaybackSession.h"

VideoCtrlSingleAdapter::VideoCtrlSingleAdapter(int windowIndex, QObject *parent)
    : VideoCtrlAdapter(windowIndex, false, parent)
{
}

void VideoCtrlSingleAdapter::startPlayback(const QString &deviceId, const QDateTime &start, const QDateTime &end,
                                           int which)
{
    std::optional<PlayerFamily> family;
    if (which == int(PlayerFamily::Own) || which == int(PlayerFamily::Second))
        family = PlayerFamily(which);
    playback().startClip(deviceId, start.toMSecsSinceEpoch(), end.toMSecsSinceEpoch(), family);
}
