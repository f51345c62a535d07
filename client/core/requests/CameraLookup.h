#pragma once

#include <QString>

// These look a camera up at the organisation service and fill its registry record; its online state may follow later.
// Any thread may call; a call blocks until the service has responded.

// Takes the device id. Returns whether the service responded.
bool lookUpCamera(const QString &deviceId, const QString &branchId, int family);

// Returns the device id; empty when there is no such camera.
QString lookUpCameraBySerialNo(const QString &serialNo);
