#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The device alarms that the pop-ups show, newest first.
class FireAlarmInfos : public QObject, public Base::CSingleton<FireAlarmInfos>
{
    Q_OBJECT

public slots:
    // PLACEHOLDER: it holds no alarms yet.
    void Clear() {}
    void attachmentDevice(QString /*deviceId*/, QString /*deviceName*/) {}
    void setCurrentIndex(int) {}

signals:
    void signalChangeDeviceName(QString deviceName);
};
