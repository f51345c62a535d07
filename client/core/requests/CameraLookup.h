#pragma once

#include <QString>

#include <memory>

class ModelDeviceInfo;

// These look a camera up at the organisation service and fill its registry record; its online state may follow later.
// Any thread may call; a call blocks until the service has responded.

// Takes the device id. Returns whether the service responded.
bool lookUpCamera(const QString &deviceId, const QString &branchId, int family);

// Returns the device id; empty when there is no such camera.
QString lookUpCameraBySerialNo(const QString &serialNo);

// Leaves the registry as it is. Null when there is no such camera, or no response. An alarm may give the device id.
// `isUnknown` receives whether the service says that there is none.
std::shared_ptr<ModelDeviceInfo> fetchCameraBySerialNo(const QString &serialNo, bool *isUnknown = nullptr);
