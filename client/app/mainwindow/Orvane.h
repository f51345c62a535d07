#pragma once

#include "restmgr/JxHttpData.h"

#include <QWidget>

class QLabel;

// PLACEHOLDER: the main window. This one only completes a sign-in, and signs out on request or when kicked out.
class Orvane : public QWidget
{
    Q_OBJECT

public:
    // Reports its progress through QvDataCore::signalLoginProgress, up to 100.
    explicit Orvane(QWidget *parent = nullptr);

    void completeSetup();

public slots:
    void slotBmsLoginSuccess(QString aParam, LOGIN_MODE_TYPE enLoginType);

private:
    void signOut(const QString &reason);

    QLabel *const m_account;
};

// Null until the first sign-in; later sign-ins use the same window.
extern Orvane *g_pMainWindow;

// How far the main window's construction has got, in per cent.
extern int g_loginProgress;
