#pragma once

#include <QString>

class DeviceInfo;

// Fetches the token, abilities, service package and state of a camera of our own cloud service into its record.
// Blocks the calling thread and returns a DeviceStatusHelper::Result.
int refreshOwnDevice(const QString &deviceId, DeviceInfo &device);
