/*
 * Signs the user in and opens the main window. The click handler checks the input, prepares the
 * credential and chooses between the organisation service and the cloud broadcast by
 * m_bBroadcastUser. On success both ways store the session in JxHttpData, call enterMainWindow and
 * then emit signalBmsLoginSuccess; on failure they release the button and show an error. The
 * organisation way also starts a partner sign-in in the background, which repeats itself on
 * failure.
 */
#include "app/login/WgtLogin.h"

#include "app/login/WgtLoadingProgress.h"
#include "app/mainwindow/Orvane.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "records/TextCipher.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/RsaEncryption.h"
#include "widgets/frames/LatePainting.h"
#include "widgets/notices/CommonUi.h"

#include <Deployment/Deployment.h>
#include <Gorrin/libGorrin.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QCryptographicHash>
#include <QDateTime>
#include <QJsonDocument>
#include <QLineEdit>

namespace {

// Retries after the first attempt, so there are up to 11 attempts with a second's wait between
// them.
constexpr int partnerRetries = 10;

// Codes without a text of their own show the service's message: "busy" with 34999 becomes "busy
// (34999)".
QString signInError(int code, const QString &message)
{
    switch (code) {
    case 500:
        return WgtLogin::tr("network exception. Please try again later");
    case 34019:
        return WgtLogin::tr("verifyCode check error");
    case 34020:
        return WgtLogin::tr("verifyCode expired2");
    case 34030:
        return WgtLogin::tr("verifyCode error over limit2");
    case 34032:
        return WgtLogin::tr("verification code input error exceeds five times, please try again in ten minutes");
    case 34111:
    case 45105:
        return WgtLogin::tr("user  not exist or wrong password");
    default:
        return QString("%1 (%2)").arg(message, QString::number(code));
    }
}

} // namespace

void WgtLogin::on_m_pBtnLogin_clicked()
{
    Log::info("WgtLogin::on_m_pBtnLogin_clicked", "login start: {}",
              QDateTime::currentDateTime().toString().toStdString());
    if (!readPhoneNumber())
        return;
    const QString entered = ui.lineEdit_VerCode->text();
    if (entered.isEmpty())
        return showErrorMessage(m_withPassword ? tr("Please enter your password")
                                               : tr("Please enter the verification code"));
    if (!QvCore::Instance()->CheckNetworkConnected())
        return showErrorMessage(
            tr("network connection failed, please check the network connection status of the computer"));

    // Holds the plain verification code, or in password mode the MD5 as 32 hexadecimal digits.
    m_strCredential = entered;
    if (m_withPassword)
        m_strCredential = QCryptographicHash::hash(entered.toLatin1(), QCryptographicHash::Md5).toHex();
    // A code request may still be running. Its result must not replace the waiting sign or start a
    // countdown now.
    m_codeRequests.cancel();
    ui.showWaiting(tr("Logining..."));
    // Disables the button before the request starts. Return in the credential field only clicks
    // that button, so it has no effect either. After a success the state stays set until
    // slotShowLoginWidget clears it.
    setSigningIn(true);
    const QString phone = m_strPhone;
    m_bBroadcastUser ? onLoginHalvesk(phone) : onLoginBms(phone);
}

void WgtLogin::onLoginBms(const QString &phone)
{
    // A new key for each sign-in: AES encrypts the phone number with it, and RSA encrypts the key
    // itself for the service.
    const std::string key = generateRandomKey16().toStdString();
    const std::string encryptedKey = RsaEncryptByPublicKey(key, deployment::text("organisation.loginPublicKey"));
    QJsonObject result;
    QString message;
    const int code =
        BmsNetClient::loginBms(QString::fromStdString(encryptedKey), phone, aesCbcEncryptText(phone.toStdString(), key),
                               m_strCredential, "", result, message);
    if (code != 0) {
        setSigningIn(false);
        return showErrorMessage(signInError(code, message));
    }

    QvDataCore::Instance()->awaitServices();

    // The session must be filled before loginPartnerPlatform, whose background task reads the
    // phone number from it.
    JxHttpData::Instance()->m_loginMode = LOGIN_MODE_BMS;
    JxHttpData::Instance()->m_phone = phone;
    QvDataCore *data = QvDataCore::Instance();
    data->setUserId(phone);
    // A failed query or a limit of 0 leaves the present limit unchanged.
    if (int deviceLimit = 0; data->QueryShowDevTotal(deviceLimit) && deviceLimit != 0)
        data->SetPollDeviceLimit(deviceLimit);
    JsBridgeInst()->loginResp = result["loginResp"].toString();

    loginPartnerPlatform(partnerRetries);
    enterMainWindow();
    // Must follow enterMainWindow: at the first sign-in the main window is created and connected
    // there, and an earlier signal would not reach it.
    emit signalBmsLoginSuccess(QJsonDocument(result).toJson(QJsonDocument::Compact), LOGIN_MODE_BMS);
}

void WgtLogin::onLoginHalvesk(const QString &phone)
{
    // Code 8005 means a wrong code here, while requestBroadcastCode reads the same number as
    // asking too often.
    if (const int code = JxNetManager::Instance()->checkBroadcastSmsCode(phone, m_strCredential); code != 0) {
        setSigningIn(false);
        return showErrorMessage(code == 8005 ? tr("verifyCode check error")
                                             : tr("network exception. Please try again later"));
    }

    JxHttpData::Instance()->m_loginMode = LOGIN_MODE_HALVESK;
    JxHttpData::Instance()->m_phone = phone;
    enterMainWindow();
    emit signalBmsLoginSuccess({}, LOGIN_MODE_HALVESK);
    Log::info("WgtLogin::onLoginHalvesk", "This user is only a cloud broadcast user");
}

void WgtLogin::enterMainWindow()
{
    // The next forced return to this window may show its reason again.
    m_bReLoginTipShown = false;
    showErrorMessage({}); // ends the sign that it waits, which would go on in the hidden window
    hide();
    Orvane *const window = createMainWindow();
    paintInNextStep(window);
    // After it was minimised by its own button and brought back by the task bar, Qt would show it minimised again.
    window->setWindowState(Qt::WindowNoState);
    window->showMaximized();
}

// Creates the window at the first sign-in only. Later ones get the same window, so the success
// signal is connected once and its slot runs once for each sign-in.
Orvane *WgtLogin::createMainWindow()
{
    if (g_pMainWindow)
        return g_pMainWindow;

    m_pLoadingProgress = std::make_unique<WgtLoadingProgress>();
    MoveToDesktopCenter(m_pLoadingProgress.get());
    m_pLoadingProgress->show();
    // Reset before the signal, so that the stored progress already agrees with the 0 that is
    // reported.
    g_loginProgress = 0;
    emit QvDataCore::Instance()->signalLoginProgress(0);
    Gorrin::libGorrin::qWait(100, 1); // lets the progress window paint

    // The global is set before completeSetup, so code that runs during the setup can already reach
    // the window through it.
    g_pMainWindow = new Orvane;
    connect(this, &WgtLogin::signalBmsLoginSuccess, g_pMainWindow, &Orvane::slotBmsLoginSuccess);
    g_pMainWindow->completeSetup();
    return g_pMainWindow;
}

// Beside the start of the main window, whose first requests need the token. A failure is not reported: the sign-in at
// the organisation service stays valid.
void WgtLogin::loginPartnerPlatform(int retries)
{
    runInBackground([retries, guard = RequestGuard()] {
        const JxHttpData *session = JxHttpData::Instance();
        if (JxNetManager::Instance()->loginByThird(session->m_phone, session->m_orgToken) == 0) {
            // The sign-in may finish before the main window exists, hence the null test in the
            // delivered step. In that case there are no pages to renew yet.
            QvDataCore::Instance()->Deliver(guard, [] {
                if (g_pMainWindow) // it may have prepared the data screen without this token
                    g_pMainWindow->renewPageTokens();
            });
        } else if (retries > 0) {
            // Each retry passes on one less: started with 10, the chain ends when the attempt with
            // 0 fails.
            runAfter(std::chrono::seconds(1), guard, [retries] { loginPartnerPlatform(retries - 1); });
        }
    });
}
