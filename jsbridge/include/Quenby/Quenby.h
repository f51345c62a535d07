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

    // Requests for the clip of an event. `deviceId` is the device's serial number.
    void signalEventListPlay(QString startTime, QString endTime, QString deviceId, QString strOrgId, QString deviceName,
                             int alarmType);
    void signalEventListPlayAi(QString startTime, QString endTime, QString deviceId, QString strOrgId, int alarmType);
    void signalAiAlertPlay(QString startTime, QString endTime, int alarmType, int error);

    void signalDownLoadFile(QString url, QString fileName);
    void signalOpenURL(QString url);
    void signalCloseWidget();                                  // a certification page is done
    void signalPopupMsg(QString deviceId, QString deviceName); // asks for the device's offline-alarm settings

    // A page asks for a new sign-in, or the sign-in window has come back.
    void signalReLogin();
};

// The process-wide instance.
QUENBY_API Quenby *JsBridgeInst();
