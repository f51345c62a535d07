#include "core/managers/CameraItems.h"

#include "core/QvDataCore.h"
#include "records/DeviceInfo.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "records/TextCipher.h"

#include <optional>

namespace {

std::optional<double> decryptCoordinate(const QString &cipherText, const QString &key)
{
    if (cipherText.isEmpty())
        return 0;
    bool isNumber = false;
    const double value = aesCbcDecryptText(cipherText.toStdString(), key.toStdString()).toDouble(&isNumber);
    return isNumber ? std::optional(value) : std::nullopt;
}

void copyLabels(const QJsonArray &items, DeviceInfo &device)
{
    const QString orgId = QvDataCore::Instance()->GetManagerOrgId();
    QVariantList ids;
    QJsonArray labels;
    for (const QJsonValue &item : items) {
        QJsonObject label = item.toObject();
        ids.append(GetJsonInt(label, "id"));
        label["branchId"] = orgId;
        labels.append(label);
    }
    device.labelList = ids;
    device.labels = labels;
    device.labelName = GetJsonString(items.at(0).toObject(), "labelName");
}

} // namespace

void copyCameraItem(const ModelDeviceInfo &camera, const QString &cameraKey, DeviceInfo &device)
{
    copyCoordinates(camera, cameraKey, device);
    device.name = camera.cameraName;
    device.setCloudId(camera.cloudId.toUtf8());
    device.starId = camera.starId;
    device.cameraId = camera.cameraId;
    device.type = camera.type;
    device.serialNo = camera.serialNo;
    device.setShareId(camera.shareId.toUtf8());
    device.shareStatus = camera.shareStatus;
    device.orgId = camera.orgId;
    device.virtualUserId = camera.virtualUserId;
    device.attachment = camera.attachment;
    device.esdId = camera.esdId;
    if (isSensor(camera.type)) // others keep their state until their service has told the new one
        device.onlineStatus = camera.onlineStatus == 1;
    copyLabels(camera.labelList, device);
}

void copyCoordinates(const ModelDeviceInfo &camera, const QString &cameraKey, DeviceInfo &device)
{
    const bool isEncrypted = !camera.longitudeEnc.isEmpty() || !camera.latitudeEnc.isEmpty();
    const std::optional<double> longitude = decryptCoordinate(camera.longitudeEnc, cameraKey);
    const std::optional<double> latitude = decryptCoordinate(camera.latitudeEnc, cameraKey);
    if (isEncrypted && longitude && latitude) {
        device.longitude = *longitude;
        device.latitude = *latitude;
    } else if (!isEncrypted || camera.longitude != 0 || camera.latitude != 0) {
        device.longitude = camera.longitude;
        device.latitude = camera.latitude;
    }
}
