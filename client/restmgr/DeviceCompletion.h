#pragma once

#include <QString>

// Asks the cloud for the serial number and model type of a device whose registry record has no serial number.
// Blocks the calling thread; a failure leaves the record as it is.
void CompleteDeviceSerialAndModel(const QString &deviceId);

// The device's serial number, which some lists of cameras lack. On the GUI thread it handles events while it asks for
// it, so check a RequestGuard afterwards.
QString completeSerialNo(const QString &deviceId);
