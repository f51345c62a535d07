#pragma once

#include <QCoreApplication>

class QBoxLayout;
class QLabel;
class QLineEdit;
class QMovie;
class QPushButton;
class QRadioButton;
class QWidget;

// The widgets of the sign-in window and their look. They belong to the window.
class LoginForm
{
    Q_DECLARE_TR_FUNCTIONS(LoginForm)

public:
    LoginForm(QWidget *window, bool withPassword);

    // An empty text clears the error line. It is also cleared when the operator changes what was entered.
    void showError(const QString &text);

    // In place of an error: the service has been asked.
    void showWaiting(const QString &text = {});

    // Fades in a note at the top of the window, which closes itself.
    void showCodeSentNote();

    QLineEdit *lineEdit_Tel;
    QLineEdit *lineEdit_VerCode; // or the password
    QPushButton *pBtn_VerCode;
    QPushButton *m_pBtnLogin;
    QRadioButton *pBtn_Agree;

private:
    QWidget *createImagePanel();
    QWidget *createPhoneBox();
    QWidget *createCredentialBox(bool withPassword);
    QBoxLayout *createErrorLine();
    QWidget *createAgreement();

    QWidget *const m_window;
    QLabel *m_ErrorMessIcon;
    QLabel *m_ErrorMess;
    QMovie *m_spinner;
};
