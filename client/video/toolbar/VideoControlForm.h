#pragma once

#include <Fennick/WgtAdaptiveTool.h>

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

// The widgets of WgtVideoControl, which owns them. Each member has the name of its object.
struct VideoControlForm
{
    explicit VideoControlForm(QWidget *toolbar);

    QWidget *widgetControl;
    Fennick::WgtAdaptiveTool *wgt_Left;
    QHBoxLayout *controlLayout, *rightLayout;

    QLabel *deviceName;
    QFrame *frame;
    QPushButton *pBtn_Live, *pBtn_Playback;

    QFrame *internalFrame;
    QPushButton *pBtn_PollingInternal, *pBtn_SwitchPolling, *m_pBtnPollPreviousPage, *m_pBtnPollNextPage;
    QPushButton *pBtn_Quality;

    // Each of these buttons lies in a frame of its own, which is what gets shown and hidden.
    QFrame *stopSingleFrame, *playbackFrame, *screenShotFrame, *recordFrame, *volumeFrame, *talkFrame, *downloadFrame,
        *messageFrame, *intellectFrame, *focusZoonFrame, *cancelAlarmFrame, *ptzFrame, *moreFrame;
    QPushButton *m_btnStopSingle, *m_btnPlayBack, *pBtn_ScreenShot, *pBtn_Record, *pBtn_Volume, *pBtn_Talk,
        *pBtn_Download, *pBtn_Message, *pBtn_Intellect, *m_btnFocusZoom, *pBtn_CancelAlarm, *pBtn_Ptz, *moreBtn;

    QPushButton *pBtn_Speed, *pBtn_SwitchTimeLine, *pBtn_StopPolling, *m_btnStopPlay, *pBtn_Zoom, *pBtn_Split;

private:
    void addModeSwitch();
    void addPollingControls();
    void addActionButtons();
    void addRightButtons(QHBoxLayout *row);
};
