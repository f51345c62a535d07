#pragma once

#include "app/titlebar/TitleForm.h"
#include "restmgr/RequestGuard.h"

#include <Fennick/BaseTitleBar.h>

#include <QElapsedTimer>

#include <optional>

class CButtonGroup;
class CFireCtrMsglDlg;
class CHideFireCtrMsglDlg;
class HalveskWidget;
class QAbstractButton;

// The main window's title bar. It switches no pages and opens no menus itself: its signals ask the main window to, with
// points in the window's coordinates. It also signs the user out, ends the program and owns the fire-alarm windows.
class CTitleWidget : public Fennick::BaseTitleBar
{
    Q_OBJECT

public:
    explicit CTitleWidget(QWidget *parent = nullptr);

    // After the owner has told the base class which window it belongs to.
    void Initialize();

    // The buttons that are shown now become the strip, which scrolls when the window is too narrow for it.
    void UpdateVisibleButtons();

    // The mark for a new download task.
    void SetDuplex(bool on);
    bool isDuplex() const { return m_bDuplex; }

    // Until the second call, the window loads what the user may do. A module that is clicked meanwhile opens then.
    void OnLoginSuccess(int loginMode);
    void openModules();
    void LoginHalvesk();

signals:
    void signalSwitchHomeMenu(int index);
    void signalShowSettingWgt(QPoint pt);
    void signalHideSettingWgt(QPoint pt);
    void signalShowBigScreen(QPoint pt);
    void signalShowQuorvale(QPoint pt);
    void signalShowLogin();
    void signalHideBigScreenSetting();
    void signalRecordLeaveQuorvale(qlonglong leaveTime);
    void signalShowFeedbackMenu(QPoint pt);
    void signalHideFeedbackMenu(QPoint pt);

public slots:
    // Modules. Only slotButtonClicked emits signalSwitchHomeMenu.
    void slotButtonClicked(int index);
    void SetCurSelectIndex(int index);
    void setBtnSettingChecked();
    void setBtnBigSceenChecked();
    void setBtnQuorvaleChecked();
    void slotShowAlarm(bool isShow);
    void onLeftBtn();
    void onRightBtn();

    // The account. slotLogOut asks the operator; OnLoginOff ends the session whenever the sign-in window comes back.
    void slotLogOut();
    void OnLoginOff();
    void slotKickout();
    void slotKickPassModify();
    void slotKickoutByDeleted();
    void slotUploadFile();

    // The window.
    void OnClose();
    void OnSetTitleText(QString strText);
    void onMinimized();
    void slotToShowSettings();
    void slotToShowFeedback();
    void slotTitleWgtUserManual();
    void Move(); // keeps the collapsed fire-alarm bar in its place

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void _InitButtons();
    void _InitSlots();
    void showMaximizeState(bool isMaximized);
    void slotHovered(int index, bool bHover);
    QPoint pointBelow(const QWidget *button) const;
    void updateNewMark();

    void _ShowDefaultButtons();
    void showTovrinIfAvailable(bool isSupported);
    void showModule(int module, bool isShown);
    bool prepareModule(int index, const RequestGuard &click);
    bool mayBroadcast(const RequestGuard &click);
    void checkButton(int index);
    void checkForOwner(int index);
    void switchToMonitor();
    void playFromMap(const QString &deviceId);
    void _ReportModuleStay();
    void fitStrip();
    void scrollStrip(int steps);
    void _UpdateScrollButtons();

    void showAccount();
    bool confirm(QString question);
    bool isCalling() const;
    void closeBroadcast();
    bool acceptKickOut();
    void onSessionRefused();
    void returnToSignIn(const QString &reason);

    void createAlarmTips();
    void createFireControlWindows();
    void showFireAlarm(const QString &deviceId, const QString &deviceName, bool isDataBigScreen);
    void OnShowFireControlWgt();

    // Below this width the account is hidden and the strip shows its fewest buttons.
    static constexpr int narrowWidth = 850;

    TitleForm ui;
    CButtonGroup *m_pButtonGroup = nullptr;

    bool m_bLoggedIn = false;
    bool m_canOpenModules = false;
    std::optional<int> m_waitingClick; // the module
    bool m_bKicked = false;
    bool m_bInternetScreen = false;
    bool m_bHalveskPermission = false;
    bool m_bDuplex = false;

    int m_nLastIndex = MonitorModule;   // to which a refused click returns
    int m_nReportIndex = MonitorModule; // whose time m_stay measures
    QElapsedTimer m_stay;

    // Of the strip, the positions between the two bounds are shown.
    QList<QAbstractButton *> m_visibleButtons;
    int m_nLeftHidden = -1;
    int m_nRightBound = -1;

    RequestSeries m_regionRequests;
    RequestSeries m_clicks; // on the module buttons, of which one may wait for a service

    HalveskWidget *m_pHalveskWidget = nullptr;
    CFireCtrMsglDlg *m_pFireCtrlDlg = nullptr;
    CHideFireCtrMsglDlg *m_pHideFireCtrlDlg = nullptr;
};
