#include "pages/devicesettings/CameraDetail.h"

#include "records/JsonValues.h"

CAMERA_DETAIL cameraDetailFromFullInfo(const QJsonObject &deviceFullInfo)
{
    CAMERA_DETAIL detail;
    detail.cameraType = GetJsonString(deviceFullInfo, "mac_type");
    detail.macAddress = GetJsonString(deviceFullInfo, "mac_addr");
    detail.deviceId = GetJsonString(deviceFullInfo, "mac_id");
    detail.firmwareVersion = GetJsonString(deviceFullInfo, "firmware_model");
    return detail;
}
