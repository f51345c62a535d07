#include "records/ModelDeviceInfo.h"

#include "records/JsonValues.h"

void ModelDeviceInfo::fromJson(const QJsonObject &camera)
{
    starId = GetJsonInt(camera, "starId");
    cameraId = GetJsonInt(camera, "cameraId");
    cameraName = GetJsonString(camera, "cameraName");
    mac = GetJsonString(camera, "mac");
    serialNo = GetJsonString(camera, "serialNo");
    shareId = GetJsonString(camera, "shareId");
    shareStatus = GetJsonInt(camera, "shareStatus");
    type = GetJsonInt(camera, "type");
    orgId = GetJsonInt(camera, "orgId");
    branchId = GetJsonString(camera, "branchId");
    virtualUserId = GetJsonInt(camera, "virtualUserId");
    latitude = GetJsonDouble(camera, "latitude");
    longitude = GetJsonDouble(camera, "longitude");
    isFromUpgrade = GetJsonInt(camera, "isFromUpgrade");
    upgradeTime = GetJsonString(camera, "upgradeTime");
    latitudeEnc = GetJsonString(camera, "latitude_enc");
    longitudeEnc = GetJsonString(camera, "longitude_enc");
    attachment = GetJsonString(camera, "attachment");
    cloudId = GetJsonString(camera, "cloudId");
    esdId = GetJsonString(camera, "esdId");
    channel = GetJsonInt(camera, "channel");
    onlineStatus = GetJsonInt(camera, "onlineStatus");
    phone = GetJsonString(camera, "phone");
    labelList = GetJsonArray(camera, "labelList");
    isSouth = camera.value("isSouth").toInt() > 0;
}
