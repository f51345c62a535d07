#pragma once

#include "globals/VideoTypes.h"
#include "widgets/frames/WgtPopup.h"

#include <QPointer>
#include <QVariant>
#include <QWidget>

#include <memory>

class FmSelectPollInterval;
class QAbstractButton;
class QButtonGroup;
class VideoCtrlAdapter;
class WgtPtz;
class WgtSelectTimeLine;
class WgtSelectVideoQuality;
class WgtSelectVideoSpeed;
class WgtSplitCustomScreenMode;
class WgtVideoControlSub;
struct VideoControlForm;

namespace Fennick {
class WgtVolumeCtrl;
}

// The toolbar under the video wall. It acts on the current window and keeps no play state: after each report it asks
// the video manager and the device's record which controls apply. Those that do not fit move behind a "more" button.
class WgtVideoControl : public QWidget
{
    Q_OBJECT

public:
    explicit WgtVideoControl(QWidget *parent = nullptr);
    ~WgtVideoControl() override;

    void setDeviceName(const QString &name, bool bResize);

signals:
    void signalShowFullScreen();
    void signalShowEventList(int kind);             // 0 alarms, 1 intelligent events
    void signalShowDownloadVideo(int64_t position); // milliseconds since the epoch, or -1
    void signalResetCalanderTime();
    void signalResetAreaTime();

public slots:
    // State and mode: WgtVideoControl.cpp
    void onVideoInfoChange(bool bResize = true);
    void onButtonClicked(QAbstractButton *button);
    void onVideoModeChange(VIDEO_MODE mode);
    void onCurVideoIndexChange(int aPreVideoIndex, int aCurVideoIndex);
    void onUpdatePlayStatus(PLAY_STATUS_E status, QVariant value);
    void onUpdatePlaybackStatus(PLAY_STATUS_E status, QVariant value);
    void onUpdatePlaybackSpeed(VIDEO_SPEED speed);
    void onPlaybackContinuedOneMinutes();
    void onUpdateTalkState(bool aStart, QvStatus aStatus);
    void onGetTimeSectionStart();
    void onGetTimeSectionFinish(std::vector<SPECIFIC_REGION> sectionList, std::vector<SPECIFIC_REGION> eventList);

    // WgtVideoControl_actions.cpp
    void onStartRecord();
    void onScreenShot();
    void onDownloadVideo();
    void onShowEventList();
    void onShowIntellectEventList();
    void onTalk(bool aChecked);
    void onCancelAlarm();
    void onStopAllPreview();
    void onStopSingleVideoPreview();
    void onPausePlayback();
    void onShowFullScreen();

    // WgtVideoControl_popups.cpp
    void onShowVolume();
    void slotVolumeChange(int nVol);
    void slotVolumeMute(bool bMute, int nVol);
    void onShowWgtSelectVideoQuality();
    void onShowWgtSelectVideoSpeed();
    void onShowWgtSelectTimeLine();
    void onTimeLineTypeChanged(VIEW_TIMELINE_TYPE_E enumTimeLineType);
    void onShowWgtPtz();
    void onFocusZoom();
    void onShowWgtSplit();

    // WgtVideoControl_polling.cpp
    void onStopPolling();
    void onSwitch();
    void onOptPollTask(bool bStop);
    void onShowSelectPollInterval();
    void onUpdatePollTimeInterval(int interval);

    // WgtVideoControl_overflow.cpp
    void setMoreBtnVisible();
    void onShowWgtSubControl();
    void slotRecoveryControl();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void initWidgets();
    void initConnections();
    void showPlaybackStatus(PLAY_STATUS_E status);
    void showTimelineType(VIEW_TIMELINE_TYPE_E type);
    void switchToLive();
    void switchToPlayback();
    void endPlayback();
    void onLogout();

    void toggleRecording();
    void forgetSavedWindows();
    void showAt(QPoint position, QWidget *popup, QWidget *button);
    void showAbove(QWidget *popup, QWidget *button, int gap);
    void passPressOn(QWidget *popup, QPoint position); // to what lies there
    void showList(QWidget *popup, QWidget *button, int height, int gap = 0);

    void initPolling();
    void showPollingPaused(bool isPaused);

    void initOverflow();
    void setWanted(QWidget *control, bool isWanted);
    void adjustLeftWidth();
    void refit();          // moves nothing while the overflow bar is open
    void showHiddenTalk(); // on the "more" button: the camera's site can hear the room

    using Controls = QList<std::tuple<QWidget *, bool>>;

    const std::unique_ptr<VideoControlForm> ui;
    QButtonGroup *m_pBtnGroupMode = nullptr;
    WgtPopup<WgtSelectTimeLine> *m_pPopupTimeLine = nullptr;
    WgtPopup<WgtSelectVideoQuality> *m_pPopupQuality = nullptr;
    WgtPopup<WgtSelectVideoSpeed> *m_pPopupSpeed = nullptr;
    WgtPopup<Fennick::WgtVolumeCtrl> *m_pPopupVolume = nullptr;
    WgtPopup<FmSelectPollInterval> *m_pPopupPollInterval = nullptr;
    WgtPtz *m_pWgtPtz = nullptr;
    WgtSplitCustomScreenMode *m_pWgtSplitMode = nullptr;
    QPointer<QWidget> m_popup; // the last one; it closes when its button can no longer be used
    QWidget *m_popupButton = nullptr;
    bool m_bTimeSectionReady = true;
    VIEW_TIMELINE_TYPE_E m_timelineType = VIEW_TIMELINE_CLOUD;

    QList<QWidget *> m_listAdaptiveWidget; // all controls that may overflow, from left to right
    QList<QWidget *> m_listShowWidget;     // those that apply now
    Controls m_listHideWidget;             // those that apply but do not fit
    WgtVideoControlSub *m_pWgtControlSub = nullptr;
};
