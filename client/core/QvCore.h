#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The signals by which the client's pages reach each other, and the control of the session.
class QvCore : public QObject, public Base::CSingleton<QvCore>
{
    Q_OBJECT

signals:
    // A service has ended the session. Emitted on any thread, once for each answer that says so.
    void signalKickout();

    // Whether the branch has a feature. Emitted on any thread.
    void signalEmergencyPropagation(bool bSupport);
    void signalTovrin(bool bSupport);
    void signalBrennScreen(bool bSupport);
    void signalMerrowDale(bool bSupport);
    void signalInternetScreen(bool bSupport);
};
