#include "core/DeviceMgr.h"

QSharedPointer<DeviceInfo> DeviceMgr::GetDevice(const QString &deviceId)
{
    const QMutexLocker lock(&m_devicesLock);
    QSharedPointer<DeviceInfo> &device = m_devices[deviceId];
    if (!device)
        device.reset(new DeviceInfo, &QObject::deleteLater);
    return device;
}
