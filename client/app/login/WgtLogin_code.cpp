/*
 * Requests a verification code for the entered number and runs the countdown until the next
 * request is allowed. The click handler calls requestCode, which asks the organisation service
 * first and turns to requestBroadcastCode when the number is unknown there. Both hand back an
 * error text, and an empty one starts the timer. That second path also sets m_bBroadcastUser,
 * which later decides how the sign-in is done.
 */
#include "app/login/WgtLogin.h"

#include "core/QvCore.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxNetManager.h"

#include <QLineEdit>
#include <QPushButton>

void WgtLogin::on_pBtn_VerCode_clicked()
{
    if (m_signingIn || !readPhoneNumber())
        return;
    if (!QvCore::Instance()->CheckNetworkConnected())
        return showErrorMessage(
            tr("Network connection failed, please check the network connection status of the computer"));

    // Taken before the request, so that a sign-in that cancels m_codeRequests in the meantime
    // makes this result unwanted. Showing it would overwrite the sign-in's own message.
    const RequestGuard guard(this, m_codeRequests);
    ui.showWaiting();
    ui.lineEdit_VerCode->setFocus();
    // Blocks a second request while this one runs. It is enabled again below even when the result
    // is dropped, as no countdown would do it then.
    ui.pBtn_VerCode->setEnabled(false);
    const QString error = requestCode();
    ui.pBtn_VerCode->setEnabled(true);
    if (!guard.isWanted()) // the operator has signed in with an earlier code, or tried to
        return;
    showErrorMessage(error);
    if (error.isEmpty()) {
        // From here on only resetCountdown enables the button again.
        ui.pBtn_VerCode->setEnabled(false);
        m_countdownTimer.start();
        ui.showCodeSentNote();
    }
}

QString WgtLogin::requestCode()
{
    QString message;
    switch (const int code = BmsNetClient::getVerifycodes(QString(m_strPhone), message)) {
    case 0:
        return {};
    case 400:
    case 500:
        return tr("Network exception. Please try again later");
    case 34001:
        return tr("param invalid");
    case 34018:
        return tr("send verifyCode error");
    case 34019:
        return tr("verifyCode check error");
    case 34020:
        return tr("verifyCode expired");
    case 34022:
        return tr("send verifyCode failed! Permanent VerifyCode existed");
    case 34029:
        return tr("verifyCode send frequently");
    case 34030:
        return tr("verifyCode error over limit");
    case 34031:
        return tr("verifyCode in valid period");
    case 34032:
        return tr("verification code input error exceeds five times, please try again in ten minutes");
    case 34101:
        return tr("do not support client type");
    case 34105:
        return tr("do not support client version");
    case 34111: // the organisation service does not know the number
        return requestBroadcastCode();
    case 34113:
        return tr("user forbidden");
    case 34120:
        return tr("user error, not partner user");
    case 34401:
        return tr("organization do not exist");
    // Shows the service's own text with the code: message "busy" and code 34999 give
    // "busy(34999)".
    default:
        return QString("%1(%2)").arg(message, QString::number(code));
    }
}

QString WgtLogin::requestBroadcastCode()
{
    // A copy, so that the check, the comparison with the field and the sending of the code all use
    // the same number.
    const QString phone = m_strPhone;
    bool isBroadcastUser = false;
    JxNetManager::Instance()->checkBroadcast(phone, isBroadcastUser);
    // The number can be edited while the request runs.
    m_bBroadcastUser = isBroadcastUser && phone == ui.lineEdit_Tel->text();
    if (!isBroadcastUser)
        return tr("user do not exist");

    QString message;
    const int code = JxNetManager::Instance()->getBroadcastSmsCode(phone, &message);
    if (code == 0)
        return {};
    if (code == 8005)
        return tr("You can only get a CAPTCHA once per minute. Please try again later");
    // The service's text is preferred; an empty one must not be returned, because the caller would
    // take it for success.
    return message.isEmpty() ? tr("Network exception. Please try again later") : message;
}

// Runs once a second. The first tick shows 59, and the sixtieth reaches 0 and frees the button.
void WgtLogin::countDown()
{
    if (--m_nCountdown <= 0)
        return resetCountdown();
    ui.pBtn_VerCode->setText(QString::number(m_nCountdown) + tr("How many seconds after") + tr("To obtain"));
}

// Also called when the window comes back, possibly in mid-count. Restoring the counter lets the
// next countdown begin at 60 again.
void WgtLogin::resetCountdown()
{
    m_countdownTimer.stop();
    m_nCountdown = countdownSeconds;
    ui.pBtn_VerCode->setEnabled(true);
    ui.pBtn_VerCode->setText(tr("Get the verification code"));
}
