#include "exports/DeviceTable.h"

#include <algorithm>

namespace netsdk {

// It is never destroyed, since other threads may still call the library while the process exits.
DeviceTable &DeviceTable::instance()
{
    static DeviceTable &table = *new DeviceTable;
    return table;
}

std::shared_ptr<CVCamera> DeviceTable::find(const void *handle) const
{
    std::lock_guard lock(m_lock);
    for (const auto &device : m_devices) {
        if (device.get() == handle)
            return device;
    }
    return nullptr;
}

void *DeviceTable::add(std::shared_ptr<CVCamera> device)
{
    std::lock_guard lock(m_lock);
    m_devices.push_back(std::move(device));
    return m_devices.back().get();
}

std::shared_ptr<CVCamera> DeviceTable::remove(const void *handle)
{
    std::lock_guard lock(m_lock);
    const auto found =
        std::find_if(m_devices.begin(), m_devices.end(), [&](const auto &device) { return device.get() == handle; });
    if (found == m_devices.end())
        return nullptr;
    std::shared_ptr<CVCamera> device = std::move(*found);
    m_devices.erase(found);
    return device;
}

void DeviceTable::closeAll()
{
    std::vector<std::shared_ptr<CVCamera>> devices;
    {
        std::lock_guard lock(m_lock);
        devices.swap(m_devices);
    }
    for (const auto &device : devices)
        device->close_camera();
}

} // namespace netsdk
