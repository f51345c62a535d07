#include "records/DeviceMgr.h"

QSharedPointer<DeviceInfo> DeviceMgr::GetDevice(const QString &deviceId)
{
    return m_devices.findOrCreate(deviceId);
}

QString DeviceMgr::GetDeviceIdByCameraId(int cameraId) const
{
    if (cameraId == 0)
        return {};
    return m_devices.firstIdWhere([&](const DeviceInfo &device) { return device.cameraId == cameraId; });
}

QString DeviceMgr::GetDeviceIdBySerialNo(const QString &serialNo) const
{
    if (serialNo.isEmpty())
        return {};
    return m_devices.firstIdWhere([&](const DeviceInfo &device) { return device.getSerialNo() == serialNo; });
}

QString DeviceMgr::findAlarmDevice(const QString &serialNoOrId)
{
    const QString id = GetDeviceIdBySerialNo(serialNoOrId);
    const bool isId = id.isEmpty() && GetDevice(serialNoOrId)->getType() != DEVICE_FACTORY_UNSET;
    return isId ? serialNoOrId : id;
}

QList<QSharedPointer<DeviceInfo>> DeviceMgr::GetDevices() const
{
    return m_devices.all();
}

int DeviceMgr::GetCount() const
{
    return m_devices.count();
}

void DeviceMgr::Clear()
{
    m_devices.clear();
}
