#pragma once

#include "CVCamera.h"
#include "helpers/Log.h"

#include <exception>
#include <memory>
#include <mutex>
#include <vector>

namespace netsdk {

// The open devices of the process. A handle is the address of its device.
class DeviceTable
{
public:
    static DeviceTable &instance();

    // The device of an open handle, or null. It lives as long as somebody holds it, even when it is closed meanwhile.
    std::shared_ptr<CVCamera> find(const void *handle) const;

    void *add(std::shared_ptr<CVCamera> device);

    // Returns null for a handle that is not open.
    std::shared_ptr<CVCamera> remove(const void *handle);

    void closeAll();

private:
    DeviceTable() = default;

    mutable std::mutex m_lock; // guards m_devices, never held while a device is called
    std::vector<std::shared_ptr<CVCamera>> m_devices;
};

// Calls `function`, and returns 0 or null when it throws: no exception leaves the library.
template <typename Function>
auto withoutExceptions(Function function) -> decltype(function())
{
    try {
        return function();
    } catch (const std::exception &error) {
        NETSDK_LOG("%s", error.what());
        return {};
    }
}

// Every exported function that works on a device goes through here: calls `operation` for an open handle, and returns
// 0 or null for any other.
template <typename Operation>
auto withDevice(const void *handle, Operation operation) -> decltype(operation(std::declval<CVCamera &>()))
{
    using Result = decltype(operation(std::declval<CVCamera &>()));
    return withoutExceptions([&] {
        const std::shared_ptr<CVCamera> device = DeviceTable::instance().find(handle);
        return device ? operation(*device) : Result{};
    });
}

// The two ways in which results of devices become those of exported functions.
constexpr int unlessFailed(int result)
{
    return result != -1;
}

constexpr int ifZero(int result)
{
    return result == 0;
}

} // namespace netsdk
