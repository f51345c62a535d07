#include "records/DeviceMgr.h"

QSharedPointer<DeviceInfo> DeviceMgr::GetDevice(const QString &deviceId)
{
    const std::lock_guard<std::mutex> lock(m_devicesLock);
    QSharedPointer<DeviceInfo> &device = m_devices[deviceId];
    if (!device)
        device.reset(new DeviceInfo); // may outlive the thread it was made on, so nothing may wait for its events
    return device;
}
