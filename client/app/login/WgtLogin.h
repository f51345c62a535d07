#pragma once

#include "app/login/LoginForm.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/RequestGuard.h"

#include <Fennick/WindowDrag.h>

#include <QDialog>
#include <QTimer>

#include <memory>

class Orvane;
class WgtLoadingProgress;

// The sign-in window: a phone number and, as the local settings say, a verification code or a password. It lives as
// long as the program. The first sign-in creates the main window; closing this window ends the process.
class WgtLogin : public QDialog
{
    Q_OBJECT

public:
    explicit WgtLogin(QWidget *parent = nullptr);
    ~WgtLogin() override;

    void showErrorMessage(const QString &text);

public slots:
    void on_pBtn_Policy_clicked();
    void on_pBtn_Inform_clicked();
    void on_pBtnClose_clicked();
    void on_m_pBtnLogin_clicked();
    void on_pBtn_VerCode_clicked();

    // Comes back for another sign-in. Of the reasons that arrive until then, only the first is shown.
    void slotShowLoginWidget(QString strMsg);

signals:
    // `aParam` is the result of BmsNetClient::loginBms as JSON; empty for a user of the cloud broadcast alone.
    void signalBmsLoginSuccess(QString aParam, LOGIN_MODE_TYPE enLoginType);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    static constexpr int countdownSeconds = 60;

    // Takes the number from its field; shows what is wrong with it, if anything.
    bool readPhoneNumber();
    void setSigningIn(bool signingIn);

    // These two return the text for the error line, empty when a code was sent.
    QString requestCode();
    QString requestBroadcastCode();
    void countDown();
    void resetCountdown();

    void onLoginBms(const QString &phone);
    void onLoginHalvesk(const QString &phone);
    void enterMainWindow();
    Orvane *createMainWindow();
    static void loginPartnerPlatform(int retries);

    const bool m_withPassword;
    LoginForm ui;
    std::unique_ptr<WgtLoadingProgress> m_pLoadingProgress;
    Fennick::WindowDrag m_drag;
    bool m_bReLoginTipShown = false;
    bool m_bBroadcastUser = false; // the number is known to the cloud broadcast only
    bool m_signingIn = false;
    RequestSeries m_codeRequests; // their results no longer matter once a sign-in has begun
    QTimer m_countdownTimer;
    int m_nCountdown = countdownSeconds;
    QString m_strPhone;
    QString m_strCredential; // the code, or the MD5 of the password
};
