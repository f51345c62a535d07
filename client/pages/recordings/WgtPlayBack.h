#pragma once

#include "video/adapters/VideoPlayerListener.h"

#include <Fennick/WinAeroShadowWindow.h>

#include <QDateTime>

#include <memory>

class VideoCtrlSingleAdapter;
class WgtSelectVideoSpeed;
struct ClipForm;
template <class T>
class WgtPopup;

// The window that plays the clip of one alarm or event, on an adapter of its own. Closing stops the clip and only
// hides the window.
class WgtPlayBack : public Fennick::WinAeroShadowWindow, public VideoPlayerListener
{
    Q_OBJECT

public:
    explicit WgtPlayBack(QWidget *parent = nullptr);
    ~WgtPlayBack() override;

    void setTitle(const QString &deviceName);
    void setAlarmType(int alarmType); // 1 motion, 2 sound; others keep the icon

    // Times are "yyyy-MM-dd HH:mm:ss". `family` is 1 for the own device family, 2 for the second, and otherwise taken
    // from the device. The clip that is open already goes on.
    void startPlay(const QString &deviceId, const QString &startTime, const QString &endTime, int family = 0);

    void exitFullScreen();

    void updateTimeline(qlonglong time, int) override { emit signalUpdateTimeline(time); }
    void updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int window) override;

public slots:
    void updateMaxBtnStyle(bool bIsMaximized);
    void on_pBtnClose_clicked() { close(); }
    void on_pBtnVideoStatus_clicked();
    void on_pBtnChgSpeed_clicked();
    void on_pBtnVolume_clicked();
    void on_pBtnDownload_clicked();
    void on_pBtnFull_clicked();
    void onVideoSeek(QDateTime time);
    void onVolumeChanged();

signals:
    void signalUpdateTimeline(qlonglong nTime);

    // There is no clip, since the device has no cloud recording. The window has closed.
    void signalNoCloudService(QString deviceName, int alarmType);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void setUpTitleBar();
    void onPosition(qlonglong time);
    void showPlayState();
    void onMissingRecording();
    void updateProgress(int seconds, int totalSeconds);
    void onPlayFinished();
    void showSpeed(VIDEO_SPEED speed);
    void applySound();
    void muteForTalk(bool isStarting, QvStatus status);

    const std::unique_ptr<ClipForm> ui;
    const std::shared_ptr<VideoCtrlSingleAdapter> m_adapter;
    WgtPopup<WgtSelectVideoSpeed> *const m_speedPopup;
    int m_alarmType = 0;
    QString m_deviceId; // empty while no clip is open
    QDateTime m_start;
    QDateTime m_end;
    int m_seconds = 0;
    int m_totalSeconds = 0;
};
