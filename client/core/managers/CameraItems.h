#pragma once

#include <QString>

class DeviceInfo;
class ModelDeviceInfo;

// Copying the organisation service's camera items into device records. `cameraKey` is the key that was sent with the
// request, if any: the service encrypts coordinates with it.

// Everything that lists and look-ups agree on, which leaves out the branch. Of the online states they know only those
// of sensors.
void copyCameraItem(const ModelDeviceInfo &camera, const QString &cameraKey, DeviceInfo &device);

// The device keeps its coordinates when the item has only ones that cannot be decrypted.
void copyCoordinates(const ModelDeviceInfo &camera, const QString &cameraKey, DeviceInfo &device);
