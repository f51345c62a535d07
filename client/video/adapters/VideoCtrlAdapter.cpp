#include "VideoCtrlAdapter.h"

#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "player/DeviceCommands.h"
#include "records/DeviceFactoryType.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/LiveSession.h"
#include "video/adapters/PlaybackSession.h"
#include "video/downloads/AbstractRecordDownController.h"
#include "video/downloads/DownloadRequest.h"

#include <QCoreApplication>

namespace {

constexpr int lensStep = 3;

// The watched camera's id. Empty when nothing runs, and for the second family, which has no lens commands.
QByteArray deviceWithLens(const PlayState &live)
{
    return live.isRunning() && isOwnFamily(live.deviceFamily) ? live.deviceId.toUtf8() : QByteArray();
}

} // namespace

VideoCtrlAdapter::VideoCtrlAdapter(int windowIndex, QObject *parent) : VideoCtrlAdapter(windowIndex, true, parent) {}

VideoCtrlAdapter::VideoCtrlAdapter(int windowIndex, bool isOnWall, QObject *parent)
    : QObject(parent)
    , m_windowIndex(windowIndex)
    , m_live(std::make_shared<LiveSession>(windowIndex, isOnWall, m_listeners))
    , m_playback(std::make_shared<PlaybackSession>(windowIndex, isOnWall, m_listeners))
{
}

VideoCtrlAdapter::~VideoCtrlAdapter()
{
    m_listeners->clear();
    shutDown();
}

PlaySession &VideoCtrlAdapter::session(int mode) const
{
    if (mode == VIDEO_MODE_LIVE)
        return *m_live;
    return *m_playback;
}

PlayState VideoCtrlAdapter::playState(int mode) const
{
    return session(mode).state();
}

QString VideoCtrlAdapter::getDeviceId(int mode) const
{
    const PlayState state = playState(mode);
    return state.isStarted() ? state.deviceId : QString();
}

int VideoCtrlAdapter::deviceFactoryType(int mode) const
{
    const PlayState state = playState(mode);
    return state.isStarted() ? state.deviceFamily : -1;
}

bool VideoCtrlAdapter::getPlayControlState(int mode, PlayControlState &state) const
{
    const PlayState current = playState(mode);
    if (!current.isStarted())
        return false;
    state = current.controls;
    return true;
}

bool VideoCtrlAdapter::isPlaying(int mode) const
{
    return playState(mode).isRunning();
}

bool VideoCtrlAdapter::isRecording(int mode) const
{
    return playState(mode).controls.recording;
}

int VideoCtrlAdapter::recordSeconds(int mode) const
{
    return playState(mode).recordSeconds;
}

bool VideoCtrlAdapter::isMute(int mode) const
{
    return playState(mode).controls.mute;
}

int VideoCtrlAdapter::getVolume(int mode) const
{
    const PlayState state = playState(mode);
    return state.isStarted() ? state.controls.volume : 0;
}

void VideoCtrlAdapter::setPlayWindows(int mode, PlayWindows windows)
{
    session(mode).setPlayWindows(windows);
}

void VideoCtrlAdapter::setMute(bool mute, int mode)
{
    session(mode).setMute(mute);
}

void VideoCtrlAdapter::setVolume(int volume, int mode)
{
    session(mode).setVolume(volume);
}

void VideoCtrlAdapter::setShownMode(int mode)
{
    m_live->setInaudible(mode != VIDEO_MODE_LIVE);
    m_playback->setInaudible(mode == VIDEO_MODE_LIVE);
}

void VideoCtrlAdapter::startRecord(int mode)
{
    session(mode).startRecord();
}

void VideoCtrlAdapter::stopRecord(int mode)
{
    session(mode).stopRecord();
}

void VideoCtrlAdapter::screenShot(const QString &file, int mode)
{
    session(mode).screenShot(file);
}

void VideoCtrlAdapter::zoomPicture(float scale, QPoint centre, int mode)
{
    session(mode).zoomPicture(scale, centre);
}

void VideoCtrlAdapter::dragPicture(QPoint from, QPoint to, int mode)
{
    session(mode).dragPicture(from, to);
}

void VideoCtrlAdapter::keepAlive()
{
    m_live->keepAlive();
    m_playback->keepAlive();
}

void VideoCtrlAdapter::shutDown()
{
    m_live->close();
    m_playback->close();
}

bool VideoCtrlAdapter::refreshDeviceDetail(const QString &deviceId, bool skip)
{
    if (deviceId.isEmpty())
        return false;
    m_live->refresh(deviceId, skip);
    return true;
}

void VideoCtrlAdapter::attachDevice(const QString &deviceId)
{
    m_live->attach(deviceId);
}

void VideoCtrlAdapter::startPreview(const QString &deviceId)
{
    m_live->start(deviceId);
}

void VideoCtrlAdapter::startAgainAfterFailures()
{
    m_live->startAgainAfterFailures();
}

void VideoCtrlAdapter::startAgain()
{
    m_live->startAgain();
}

void VideoCtrlAdapter::stopPreview()
{
    m_live->stop();
}

void VideoCtrlAdapter::setVideoQuality(VIDEO_QUALITY quality)
{
    m_live->setVideoQuality(quality);
}

void VideoCtrlAdapter::setTalk(bool start)
{
    m_live->setTalk(start);
}

void VideoCtrlAdapter::changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick)
{
    m_live->changePtz(direction, pressed, isShortClick);
}

void VideoCtrlAdapter::endInteraction()
{
    m_live->endInteraction();
}

void VideoCtrlAdapter::zoomStep(int direction)
{
    if (const QByteArray deviceId = deviceWithLens(m_live->state()); !deviceId.isEmpty())
        qv::Api_ZoomStep(deviceId, direction, lensStep);
}

void VideoCtrlAdapter::focusStep(int direction)
{
    if (const QByteArray deviceId = deviceWithLens(m_live->state()); !deviceId.isEmpty())
        qv::Api_FocusStep(deviceId, direction, lensStep);
}

void VideoCtrlAdapter::resetFocusZoom()
{
    if (const QByteArray deviceId = deviceWithLens(m_live->state()); !deviceId.isEmpty())
        qv::Api_ResetFocusZoom(deviceId);
}

void VideoCtrlAdapter::startPlayback(const QString &deviceId, const QDateTime &time, bool seek)
{
    m_playback->start(deviceId, time, seek);
}

void VideoCtrlAdapter::playbackSeek(const QDateTime &time, bool seek)
{
    m_playback->seek(time, seek);
}

void VideoCtrlAdapter::seekPlayback(const QDateTime &time)
{
    m_playback->seek(time, true);
}

void VideoCtrlAdapter::stopPlayback()
{
    m_playback->stop();
}

void VideoCtrlAdapter::pausePlayback()
{
    m_playback->pause();
}

void VideoCtrlAdapter::resumePlayback()
{
    m_playback->resume();
}

void VideoCtrlAdapter::setPlaybackSpeed(VIDEO_SPEED speed)
{
    m_playback->setSpeed(speed);
}

void VideoCtrlAdapter::switchTimelineType(VIEW_TIMELINE_TYPE_E type)
{
    m_playback->switchSource(type);
}

qint64 VideoCtrlAdapter::currentPlaybackTime() const
{
    return m_playback->state().position;
}

int VideoCtrlAdapter::cloudStorageDays() const
{
    return m_playback->cloudStorageDays();
}

bool VideoCtrlAdapter::hasRecordInRange(qint64 start, qint64 end) const
{
    return m_playback->mayHaveRecording(start, end);
}

void VideoCtrlAdapter::startDownload(qint64 start, qint64 end, const QString &folder, const QString &deviceId)
{
    RecordEventAspect::Before(g_usageEvents.pc_replay_download_local, 0, deviceId);
    const PlayState played = m_playback->state();
    if (played.deviceId == deviceId && played.isRunning() && isOwnFamily(played.deviceFamily) && played.usesCard()) {
        const QString name = AbstractRecordDownController::taskNameOf(QString(deviceId).remove('/'), start, end);
        if (checkDownloadRight())
            m_playback->save(folder + '/' + name + ".mp4", start, end);
        return;
    }
    // The signal's receiver touches widgets.
    QMetaObject::invokeMethod(qApp, [=] {
        emit QvCore::Instance()->signalCreateDownloadTask(deviceId, qulonglong(start), qulonglong(end), folder);
    });
}

void VideoCtrlAdapter::updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window)
{
    if (status != PLAY_STATUS_FINISHED || !m_playback->finish())
        VideoPlayerStatusObserver::updatePlaybackStatus(status, value, window);
}
