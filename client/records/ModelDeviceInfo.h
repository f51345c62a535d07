#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QString>

// A camera as the organisation service describes it.
class ModelDeviceInfo
{
public:
    void fromJson(const QJsonObject &camera);

    int starId = 0;
    int cameraId = 0;
    QString cameraName;
    QString mac; // the device id
    QString serialNo;
    QString shareId;
    int shareStatus = 0;
    int type = 0; // the family of devices that it belongs to
    int orgId = 0;
    QString branchId;
    int virtualUserId = 0;
    double latitude = 0;
    double longitude = 0;
    int isFromUpgrade = 0;
    QString upgradeTime;
    QString latitudeEnc; // enciphered with the key that came with the request
    QString longitudeEnc;
    QString attachment;
    QString cloudId;
    QString esdId;
    int channel = 0;
    int onlineStatus = 0;
    QString phone;
    QJsonArray labelList;
    bool isSouth = false;
};
