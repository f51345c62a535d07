/*
 * Builds the sign-in window, handles its links, keys, dragging and closing, and brings it back
 * when another sign-in is needed. The constructor fills in the last user and wires the signals;
 * the slots for the code request and the sign-in click are defined elsewhere in the class. Both
 * start with readPhoneNumber, which fills m_strPhone. setSigningIn holds the state that decides
 * whether the sign-in button can be used. slotShowLoginWidget puts fields, button and countdown
 * back to their starting state before the window is shown again.
 */
#include "app/login/WgtLogin.h"

#include "app/RelayProgram.h"
#include "app/SharedActions.h"
#include "app/login/WgtLoadingProgress.h"
#include "app/mainwindow/Orvane.h"
#include "core/QvCore.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "pages/preferences/update/WgtUpdateManager.h"
#include "widgets/frames/Translucency.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>
#include <Pennock/Pennock.h>
#include <QPointer>
#include <Quenby/Quenby.h>
#include <Wexholm/IPC.h>

#include <QApplication>
#include <QDesktopServices>
#include <QFile>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QUrl>

namespace {

void openWebPage(const char *path)
{
    QDesktopServices::openUrl(QUrl(QString(qv::GetHostUrl(qv::HOST_WEB_PAGES)) + path));
}

// A question that the former user left open would block the sign-in window, and could be confirmed without a session.
void dismissDialogsExceptOf(const QWidget *window)
{
    // Closing one window can delete others in the list. The guarded pointers then turn null and
    // are skipped instead of being followed.
    const QWidgetList all = QApplication::topLevelWidgets();
    for (const QPointer<QWidget> &other : QVector<QPointer<QWidget>>(all.begin(), all.end())) {
        const bool blocksInput = other && other->isVisible() && (other->isModal() || other->windowType() == Qt::Popup);
        if (blocksInput && other != window && other->parentWidget() != window)
            other->close();
    }
}

} // namespace

// m_withPassword must be declared before ui in the class, because the form is built from its
// value.
WgtLogin::WgtLogin(QWidget *parent)
    : QDialog(parent, Qt::Window | Qt::FramelessWindowHint | Qt::WindowSystemMenuHint | Qt::WindowMinMaxButtonsHint)
    , m_withPassword(localConfigInstance()->GetLoginType() != 0)
    , ui(this, m_withPassword)
{
    setObjectName("WgtLogin");
    makeTranslucent(this, 8);
    setWindowTitle(tr("DORVIK"));
    MoveToDesktopCenter(this);

    StruUserInfo lastUser;
    Pennock::Instance()->QueryUserInfo(lastUser);
    ui.lineEdit_Tel->setText(lastUser.user_name);
    (ui.lineEdit_Tel->text().isEmpty() ? ui.lineEdit_Tel : ui.lineEdit_VerCode)->setFocus();
    // Removal at start-up means that an installer is still there while it runs and is cleared away
    // at the next start.
    QFile::remove(InstallerDownload::installerPath()); // left by the last update

    m_countdownTimer.setInterval(1000);
    // The button stays disabled until the agreement is checked, even though no sign-in is running.
    setSigningIn(false);

    // Connects the on_<object>_<signal> slots by the object names of the child widgets. Renaming a
    // widget or a slot breaks the link without a compile error.
    QMetaObject::connectSlotsByName(this);
    connect(QvCore::Instance(), &QvCore::signalForceUpdate, this, &QWidget::hide);
    connect(InstallerDownload::Instance(), &InstallerDownload::quitRequested, this, &WgtLogin::on_pBtnClose_clicked);
    connect(QvCore::Instance(), &QvCore::signalShowLoginWiget, this, &WgtLogin::slotShowLoginWidget);
    connect(&m_countdownTimer, &QTimer::timeout, this, &WgtLogin::countDown);
    // The flag belongs to the number that was checked, so any edit of the field withdraws it.
    connect(ui.lineEdit_Tel, &QLineEdit::textChanged, this, [this] { m_bBroadcastUser = false; });
    connect(ui.lineEdit_VerCode, &QLineEdit::returnPressed, ui.m_pBtnLogin, &QPushButton::click);
    // Passes the current state again, only to work out anew whether the button is enabled.
    connect(ui.pBtn_Agree, &QRadioButton::toggled, this, [this] { setSigningIn(m_signingIn); });
}

WgtLogin::~WgtLogin()
{
    // It must not outlive the application object.
    delete std::exchange(g_pMainWindow, nullptr);
}

void WgtLogin::showErrorMessage(const QString &text)
{
    ui.showError(text);
}

// The button needs two conditions, no running sign-in and a checked agreement. Change m_signingIn
// only here, or the button and the update manager fall out of step with it.
void WgtLogin::setSigningIn(bool signingIn)
{
    m_signingIn = signingIn;
    WgtUpdateManager::setSigningIn(signingIn);
    ui.m_pBtnLogin->setEnabled(!signingIn && ui.pBtn_Agree->isChecked());
}

// Checks the length only: 11 characters pass, whatever they are. m_strPhone is overwritten even
// when the result is false.
bool WgtLogin::readPhoneNumber()
{
    m_strPhone = ui.lineEdit_Tel->text();
    if (m_strPhone.size() == 11)
        return true;
    showErrorMessage(m_strPhone.isEmpty() ? tr("Please enter your cell phone number")
                                          : tr("Please input the correct mobile phone number"));
    return false;
}

void WgtLogin::slotShowLoginWidget(QString strMsg)
{
    dismissDialogsExceptOf(this);
    m_bBroadcastUser = false;
    showErrorMessage({});
    ui.lineEdit_VerCode->clear();
    ui.pBtn_Agree->setChecked(false);
    setSigningIn(false);
    resetCountdown();
    MoveToDesktopCenter(this);
    show();
    activateWindow();
    emit JsBridgeInst()->signalReLogin();

    // The flag is set before the box opens, so that a further call finds it set. enterMainWindow
    // clears it after a successful sign-in.
    if (!strMsg.isEmpty() && !m_bReLoginTipShown) {
        m_bReLoginTipShown = true;
        ShowMessageBox(MessageWarning, tr("Warn"), strMsg, this, false);
    }
    IPC::IPC_StopProcess(g_relayProgram, g_relayIndex);
}

void WgtLogin::on_pBtn_Policy_clicked()
{
    openWebPage("home/privacyMorrant.html");
}

void WgtLogin::on_pBtn_Inform_clicked()
{
    openWebPage("home/privacyVeyl.html");
}

void WgtLogin::on_pBtnClose_clicked()
{
    hide();
    endProcess();
}

void WgtLogin::closeEvent(QCloseEvent *)
{
    // Closing by the window system takes the same way as the close button, so the process ends
    // too.
    on_pBtnClose_clicked();
}

void WgtLogin::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        m_drag.start(this, *event);
}

void WgtLogin::mouseMoveEvent(QMouseEvent *event)
{
    m_drag.follow(this, *event);
}

// Escape would make QDialog hide the window while the process goes on. Return would press the
// dialog's default button, although the credential field already starts the sign-in through
// returnPressed.
void WgtLogin::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape && event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        QDialog::keyPressEvent(event);
}
