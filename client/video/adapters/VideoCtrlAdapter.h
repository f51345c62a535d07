#pragma once

#include "video/adapters/PlayState.h"
#include "video/adapters/VideoPlayerStatusObserver.h"

#include <QDateTime>
#include <QObject>
#include <QPoint>

class LiveSession;
class PlaybackSession;
class PlaySession;

// Controls the live view and the playback of one video window, which can run at the same time.
//
// Any thread may call it, and nothing blocks: the players work on threads of the adapter, and results reach the
// listeners. `mode` is a VIDEO_MODE; both playback modes mean the same here. Times are in milliseconds since the epoch.
class VideoCtrlAdapter : public QObject, public VideoPlayerStatusObserver
{
    Q_OBJECT

public:
    explicit VideoCtrlAdapter(int windowIndex, QObject *parent = nullptr);
    ~VideoCtrlAdapter() override;

    int getWindowIndex() const { return m_windowIndex; }
    PlayState playState(int mode) const;

    // Of the device that has been started, even if its play has failed or finished. Otherwise empty and -1.
    QString getDeviceId(int mode) const;
    int deviceFactoryType(int mode) const;

    // Leaves `state` as it is and returns false when no device has been started.
    bool getPlayControlState(int mode, PlayControlState &state) const;

    bool isPlaying(int mode) const; // loading, playing, buffering or paused
    bool isRecording(int mode) const;
    int recordSeconds(int mode) const;
    bool isMute(int mode) const;
    int getVolume(int mode) const;

    // The answer to VideoPlayerListener::requestPlayWindows. Called again when the windows change.
    void setPlayWindows(int mode, PlayWindows windows);

    void setMute(bool mute, int mode);
    void setVolume(int volume, int mode); // 0 mutes, more unmutes
    void setShownMode(int mode);          // the other one goes on without sound
    void startRecord(int mode);
    void stopRecord(int mode);
    void screenShot(const QString &file, int mode);
    void zoomPicture(float scale, QPoint centre, int mode);
    void dragPicture(QPoint from, QPoint to, int mode);

    // Tells the services that the streams are still being watched.
    void keepAlive();

    // Stops both plays for good. CommandQueue::joinClosed waits for the players.
    void shutDown();

    // Live view. The refresh is only queued; a start without one refreshes the device itself.
    bool refreshDeviceDetail(const QString &deviceId, bool skip);
    void attachDevice(const QString &deviceId); // ends the live view and holds the device without starting it
    void startPreview(const QString &deviceId);
    void stopPreview();
    void startAgainAfterFailures(); // at once, without waiting for the next try
    void startAgain();              // sound and recording go on with the next picture
    void setVideoQuality(VIDEO_QUALITY quality);
    void setTalk(bool start);
    void changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick);
    void endInteraction(); // talk and a PTZ move
    void zoomStep(int direction);
    void focusStep(int direction);
    void resetFocusZoom();

    // Playback. With `seek` it plays from `time`, otherwise from the first recording of that date.
    void startPlayback(const QString &deviceId, const QDateTime &time, bool seek);
    void playbackSeek(const QDateTime &time, bool seek);
    void seekPlayback(const QDateTime &time);
    void stopPlayback();
    void pausePlayback();
    void resumePlayback();
    void setPlaybackSpeed(VIDEO_SPEED speed);
    void switchTimelineType(VIEW_TIMELINE_TYPE_E type);
    qint64 currentPlaybackTime() const; // -1 when there is none
    int cloudStorageDays() const;       // -1 while it is not known

    // True also for a period whose recordings have not been loaded.
    bool hasRecordInRange(qint64 start, qint64 end) const;

    // Hands the period to the download page; nothing needs to be playing. While the device's memory card is being
    // played, the period is saved from there instead.
    void startDownload(qint64 start, qint64 end, const QString &folder, const QString &deviceId);

    // PLAY_STATUS_FINISHED also ends the play.
    void updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window) override;

protected:
    VideoCtrlAdapter(int windowIndex, bool isOnWall, QObject *parent);

    PlaybackSession &playback() const { return *m_playback; }

private:
    PlaySession &session(int mode) const;

    const int m_windowIndex;
    const std::shared_ptr<LiveSession> m_live;
    const std::shared_ptr<PlaybackSession> m_playback;
};
