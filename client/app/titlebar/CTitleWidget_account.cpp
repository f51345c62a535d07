// Signing in and out, kick-outs, the cloud broadcast's session, and ending the program.

#include "app/titlebar/CTitleWidget.h"

#include "app/RelayProgram.h"
#include "app/SharedActions.h"
#include "app/mainwindow/Orvane.h"
#include "app/titlebar/CButtonGroup.h"
#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "pages/faces/FaceManagerCenter.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/SessionRenewal.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/voice/HalveskWidget.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Deployment/Deployment.h>
#include <Wexholm/IPC.h>

#include <QPushButton>

namespace {

// "138****0001"
QString masked(const QString &phone)
{
    return phone.size() < 3 ? phone : phone.left(3) + "****" + phone.mid(7);
}

} // namespace

void CTitleWidget::OnLoginSuccess(int loginMode)
{
    m_bLoggedIn = true;
    m_bKicked = false;
    m_canOpenModules = loginMode != LOGIN_MODE_BMS;
    m_waitingClick.reset();
    ui.lab_Account->setText(masked(JxHttpData::Instance()->m_phone));
    showAccount();

    m_visibleButtons.clear(); // a resize must not bring back the former user's modules
    if (loginMode == LOGIN_MODE_BMS) {
        _ShowDefaultButtons();
        switchToMonitor();
    } else if (loginMode == LOGIN_MODE_HALVESK) {
        SetCurSelectIndex(SpeakerModule);
        m_pButtonGroup->SetButtonsVisible(false);
        m_pButtonGroup->button(SpeakerModule)->show(); // the way back from the user manual
        m_bHalveskPermission = true;
        emit signalSwitchHomeMenu(SpeakerModule);
    }
}

void CTitleWidget::showAccount()
{
    const bool hasRoom = width() >= narrowWidth;
    ui.pBtn_Login->setVisible(!m_bLoggedIn);
    ui.pBtn_LogOut->setVisible(m_bLoggedIn);
    ui.lab_Account->setVisible(m_bLoggedIn && hasRoom);
    ui.lab_Avatar->setVisible(hasRoom);
}

void CTitleWidget::LoginHalvesk()
{
    if (!m_pHalveskWidget) {
        m_pHalveskWidget = new HalveskWidget(window());
        m_pHalveskWidget->hide();
    }
    RunTaskInside(tr("Logining..."), window(), [broadcast = m_pHalveskWidget] {
        broadcast->login(QString::fromStdString(deployment::text("voice.appKey")),
                         QString::fromStdString(deployment::text("voice.appSecret")), JxHttpData::Instance()->m_phone);
    });
}

void CTitleWidget::slotUploadFile()
{
    if (m_pHalveskWidget)
        m_pHalveskWidget->uploadLogFile();
}

bool CTitleWidget::isCalling() const
{
    return m_pHalveskWidget && m_pHalveskWidget->isCalling();
}

void CTitleWidget::closeBroadcast()
{
    if (!m_pHalveskWidget)
        return;
    m_pHalveskWidget->hide();
    m_pHalveskWidget->logout();
}

// Says how many alarms wait, which nobody would see any more, and whether photos would be missing in a face library.
// Asks a second time when a recording is being saved, which would end, too. The window of a broadcast call would cover
// the questions.
bool CTitleWidget::confirm(QString question)
{
    if (const int alarmCount = g_pMainWindow->waitingAlarmCount())
        question += '\n' + tr("Alarms waiting: %1").arg(alarmCount);
    if (FaceManagerCenter::Instance()->m_photoUploads > 0)
        question += '\n' + tr("Face photos are still being added");
    if (isCalling())
        m_pHalveskWidget->hide();
    const bool isConfirmed = ShowMessageBox(MessageWarning, tr("Tips"), question, window()) == MessageConfirmed &&
                             ProxyCheckDownloadStatus::checkDownloadStatus();
    if (!isConfirmed && isCalling())
        m_pHalveskWidget->show();
    return isConfirmed;
}

void CTitleWidget::slotLogOut()
{
    UsageEventAspect::After(g_usageEvents.pc_logout);
    if (confirm(tr("Are you sure to log out?"))) {
        // Before the session ends: afterwards the event would belong to nobody.
        UsageEventAspect::After(g_usageEvents.pc_logout_confirm);
        emit QvCore::Instance()->signalAppClose();
        closeBroadcast();
        returnToSignIn({});
    } else if (isCalling()) {
        UsageEventAspect::After(g_usageEvents.pc_logout_cancel);
    }
}

void CTitleWidget::returnToSignIn(const QString &reason)
{
    QString notice = reason;
    // A sign-out asks before it ends the saving of a playback. A kick-out can only report it.
    if (!reason.isEmpty() && ProxyCheckDownloadStatus::isSaving())
        notice += '\n' + tr("The recording was not saved completely, please save it again");
    window()->hide();
    emit QvCore::Instance()->signalShowLoginWiget(notice);
}

void CTitleWidget::OnLoginOff()
{
    m_bLoggedIn = false;
    QString message;
    IPC::IPC_GetSendMsg(message, g_relayIndex, "grpc_loginout", "");
    IPC::IPC_SendMsg(message.toUtf8().constData(), g_relayIndex);

    RunTaskWithLoading(tr("Logoutting,please wait"), nullptr, [] { QvCore::Instance()->LogoutBms(); });
    QvCore::Instance()->RequestLogout(false);
    m_bHalveskPermission = false;
    m_bInternetScreen = false;
    SetDuplex(false); // the next user has other downloads
    showAccount();
    OnSetTitleText({});
    closeBroadcast();
}

// Only the first kick-out of a session counts.
bool CTitleWidget::acceptKickOut()
{
    return m_bLoggedIn && !std::exchange(m_bKicked, true);
}

void CTitleWidget::slotKickout()
{
    if (acceptKickOut())
        returnToSignIn(tr("Account is logged in on other devices"));
}

// The service responds in the same way whether another device has taken the session or its time is over.
void CTitleWidget::onSessionRefused()
{
    if (!SessionRenewal::Instance()->isSessionOver())
        slotKickout();
    else if (acceptKickOut())
        returnToSignIn(tr("Your session has ended. Please log in again"));
}

void CTitleWidget::slotKickPassModify()
{
    if (acceptKickOut())
        returnToSignIn(tr("The organization has been modified. Please log in again"));
}

void CTitleWidget::slotKickoutByDeleted()
{
    if (!acceptKickOut())
        return;
    g_pMainWindow->stopAllVideo(); // nobody may be there to close the message
    ShowMessageBox(MessageWarning, tr("Warn"), tr("Account has been deleted."), window(), false);
    returnToSignIn(tr("User deleted"));
}

void CTitleWidget::OnClose()
{
    if (!confirm(tr("Are you sure to exit?")))
        return;
    window()->hide();
    endProcess();
}
