// The windows for device alarms: the pop-up that announces one, the fire-control dialog and its collapsed bar.

#include "app/titlebar/CTitleWidget.h"

#include "app/SharedActions.h"
#include "app/mainwindow/Orvane.h"
#include "app/titlebar/CButtonGroup.h"
#include "core/QvCore.h"
#include "pages/alarms/pushed/CFireCtrMsglDlg.h"
#include "pages/alarms/pushed/CHideFireCtrMsglDlg.h"
#include "pages/alarms/pushed/CPopMsgTipsDlg.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"

#include <PlatformPush/QvGrpc.h>

namespace {

// Added to the window's top-left corner in Move(), so a window at (200, 50) puts the bar at (550,
// 150).
constexpr QPoint collapsedBarOffset(350, 100);

} // namespace

void CTitleWidget::createAlarmTips()
{
    auto *tips = new CPopMsgTipsDlg(this);
    tips->setViewCheck([this] { return confirmStopPolling(window()); });
    connect(tips, &CPopMsgTipsDlg::signalExpand, this, [this] {
        // An open modal dialog would block input to the fire-control dialog, so it has to go
        // first.
        g_pMainWindow->closeModalDialogs();
        OnShowFireControlWgt();
    });
    connect(Base::CSingleton<QvGrpc>::Instance(), &QvGrpc::signalDeviceAlarm, tips, &CPopMsgTipsDlg::slotSetAlarmInfos);
}

// Runs once, when OnShowFireControlWgt() first finds no dialog. The offset must be set before
// Move(), which reads it to place the bar.
void CTitleWidget::createFireControlWindows()
{
    m_pFireCtrlDlg = new CFireCtrMsglDlg(window());
    m_pFireCtrlDlg->setManual();
    m_pHideFireCtrlDlg = new CHideFireCtrMsglDlg(window());
    m_pHideFireCtrlDlg->m_ptOffset = collapsedBarOffset;
    Move();

    connect(FireAlarmInfos::Instance(), &FireAlarmInfos::signalChangeDeviceName, m_pHideFireCtrlDlg,
            &CHideFireCtrMsglDlg::slotChangeDeviceName);
    connect(m_pFireCtrlDlg, &CFireCtrMsglDlg::signalPickup, m_pHideFireCtrlDlg, &CHideFireCtrMsglDlg::slotPickup);
    connect(m_pHideFireCtrlDlg, &CHideFireCtrMsglDlg::signalExpand, m_pFireCtrlDlg, &CFireCtrMsglDlg::slotExpand);
}

void CTitleWidget::showFireAlarm(const QString &deviceId, const QString &deviceName, bool isDataBigScreen)
{
    if (m_pButtonGroup->checkedId() != MonitorModule && !isDataBigScreen)
        switchToMonitor();
    // Whatever was open for an earlier alarm is closed before the new device is attached; in the
    // other order the new attachment could be closed along with it.
    FireAlarmInfos::Instance()->closeOpened();
    emit QvCore::Instance()->signalAlarmWgtClose();
    FireAlarmInfos::Instance()->attachmentDevice(deviceId, deviceName);
    OnShowFireControlWgt();
}

void CTitleWidget::OnShowFireControlWgt()
{
    if (!m_bLoggedIn)
        return;
    if (!m_pFireCtrlDlg)
        createFireControlWindows();
    // A minimised window keeps its maximised flag, so this brings it back in the state it had
    // before.
    window()->isMaximized() ? window()->showMaximized() : window()->showNormal();
    m_pHideFireCtrlDlg->hide();
    m_pFireCtrlDlg->show();
    m_pFireCtrlDlg->raise(); // it may have been open behind another dialog
    FireAlarmInfos::Instance()->setCurrentIndex(-1);
}

void CTitleWidget::Move()
{
    // The bar does not exist until the first alarm dialog is shown, and until then there is
    // nothing to move.
    if (m_pHideFireCtrlDlg)
        m_pHideFireCtrlDlg->move(window()->pos() + m_pHideFireCtrlDlg->m_ptOffset);
}
