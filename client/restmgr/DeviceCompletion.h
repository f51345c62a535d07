#pragma once

#include <QString>

// Asks the cloud for the serial number and model type of a device whose registry record has no serial number.
// Blocks the calling thread; a failure leaves the record as it is.
void CompleteDeviceSerialAndModel(const QString &deviceId);
