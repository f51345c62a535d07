#pragma once

#include <Quenby/Export.h>

#include <QJsonObject>
#include <QObject>

// The data that the client passes to embedded pages.
class QUENBY_API Quenby : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    QJsonObject loginData; // the organisation service's answer to the last sign-in
    QString loginResp;     // the same as JSON text

signals:
    void signalAlarmDetailInfo(QString deviceId);
    void signalShowNetworkNotConnectTip();

    // A page asks for a new sign-in, or the sign-in window has come back.
    void signalReLogin();
};

// The process-wide instance.
QUENBY_API Quenby *JsBridgeInst();
