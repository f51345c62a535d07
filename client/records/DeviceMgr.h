#pragma once

#include "records/DeviceInfo.h"

#include <Tervain/Singleton.h>

#include <QMap>
#include <QObject>
#include <QSharedPointer>

#include <mutex>

// The record of every camera that the client has heard of, by device id. Any thread may ask.
class DeviceMgr : public QObject, public Base::CSingleton<DeviceMgr>
{
    Q_OBJECT

public:
    // Never null: an unknown camera gets an empty record.
    QSharedPointer<DeviceInfo> GetDevice(const QString &deviceId);

private:
    std::mutex m_devicesLock; // guards m_devices
    QMap<QString, QSharedPointer<DeviceInfo>> m_devices;
};
