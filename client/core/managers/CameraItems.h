#pragma once

#include <QString>

class DeviceInfo;
class ModelDeviceInfo;

// Copying the organisation service's camera items into device records. `cameraKey` is the key that was sent with the
// request, if any: the service encrypts coordinates with it.

// Copies what lists and look-ups have in common: everything except the branch. The online state is copied for sensors
// only, since this service does not know that of cameras.
void copyCameraItem(const ModelDeviceInfo &camera, const QString &cameraKey, DeviceInfo &device);

// The device keeps its coordinates when the item has only ones that cannot be decrypted.
void copyCoordinates(const ModelDeviceInfo &camera, const QString &cameraKey, DeviceInfo &device);
