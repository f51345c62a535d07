#pragma once

#include "records/DeviceInfo.h"
#include "records/Registry.h"

#include <Tervain/Singleton.h>

#include <QObject>

// The record of every device that the signed-in user has come across, by device id (the "mac" of the organisation
// service). Any thread may call.
class DeviceMgr : public QObject, public Base::CSingleton<DeviceMgr>
{
    Q_OBJECT

public:
    // Never null: an unknown device gets an empty record.
    QSharedPointer<DeviceInfo> GetDevice(const QString &deviceId);

    // Of several devices the lowest id; empty when there is none. A device that has no such number yet (0, or an empty
    // string) is never found by it.
    QString GetDeviceIdByCameraId(int cameraId) const;
    QString GetDeviceIdBySerialNo(const QString &serialNo) const;

    // For an alarm, which may name its camera by either number. Empty when the camera is not known.
    QString findAlarmDevice(const QString &serialNoOrId);

    QList<QSharedPointer<DeviceInfo>> GetDevices() const;
    int GetCount() const;

    // At sign-out, and at exit while thumbnails can still be destroyed.
    void Clear();

private:
    Registry<DeviceInfo> m_devices;
};
