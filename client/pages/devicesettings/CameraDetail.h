#pragma once

#include <QJsonObject>
#include <QMetaType>
#include <QString>

#include <memory>

// What identifies a camera. A field is empty when its request failed.
struct CAMERA_DETAIL
{
    QString cameraType;
    QString macAddress;
    QString deviceId; // the serial number
    QString firmwareVersion;
    QString appVersion;
};
Q_DECLARE_METATYPE(std::shared_ptr<CAMERA_DETAIL>)

// Reads the full information of a second-family device, which has no application version.
CAMERA_DETAIL cameraDetailFromFullInfo(const QJsonObject &deviceFullInfo);
