#pragma once

#include <QString>

#include <functional>

class DeviceInfo;

struct OwnDeviceRefresh
{
    // Called once the token is in the record, while the rest is still on its way. May be empty.
    std::function<void()> onToken;

    // False when a service was silent or has failed itself, so that the result says nothing about the device.
    bool hasResponse = false;
};

// Fetches the token, abilities, service package and state of a camera of our own cloud service into its record.
// Blocks the calling thread and returns a DeviceStatusHelper::Result.
int refreshOwnDevice(const QString &deviceId, DeviceInfo &device, OwnDeviceRefresh &refresh);
