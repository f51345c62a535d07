#pragma once

#include "records/DeviceInfo.h"

// Stores the state by which the video platform lists a device. Returns whether it is asleep, which counts as online.
inline bool storeJxState(const QString &state, DeviceInfo &device)
{
    const bool isAsleep = state == "5";
    device.sleepStatus = isAsleep;
    device.onlineStatus = isAsleep || state == "1";
    return isAsleep;
}
