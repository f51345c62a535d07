#include "core/QvDataCore.h"
#include "core/managers/MgrNetStore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/RequestGuard.h"

#include <QDebug>

// Single cameras: finding them, and what the service knows of them.

namespace {

QString textOf(const QStringList &list)
{
    return QString::fromUtf8(QJsonDocument(QJsonArray::fromStringList(list)).toJson(QJsonDocument::Compact));
}

void keep(const QJsonObject &camera, DeviceInfo &device)
{
    const int type = camera.value("type").toInt();
    device.attachment = camera.value("attachment").toString();
    device.cameraId = camera.value("cameraId").toInt();
    device.branchId = camera.value("branchId").toString();
    device.orgId = camera.value("orgId").toInt();
    device.name = camera.value("cameraName").toString();
    device.longitude = camera.value("longitude").toDouble();
    device.latitude = camera.value("latitude").toDouble();
    device.setShareId(camera.value("shareId").toString().toUtf8());
    device.serialNo = camera.value("serialNo").toString();
    device.branchLocation = camera.value("branchLocation").toString();
    device.type = type;
    if (camera.value("isSouth").toInt() > 0) // only a look-up takes it back
        device.isSouth = true;
    if (isSensor(type)) // others keep their state until their service has told the new one
        device.onlineStatus = camera.value("onlineStatus").toInt();
}

} // namespace

int BmsNetClient::searchBranchCameras(const QString &searchKey, bool notify)
{
    const RequestGuard guard;
    const BmsResponse response(QueryJson, "api/v1/branches/search", {{"searchKey", searchKey}});
    // Without a hit there may be no data.
    if (const int code = response.json().value("code") == 0 ? 0 : response.codeOfData(); code != 0)
        return code;

    QVector<QString> deviceIds;
    guard.ifWanted([&] {
        for (const QJsonValue &item : GetJsonArray(response.data(), "cameraList")) {
            const QJsonObject camera = item.toObject();
            deviceIds.append(camera.value("mac").toString());
            keep(camera, *DeviceMgr::Instance()->GetDevice(deviceIds.last()));
        }
    });
    QvDataCore *const data = QvDataCore::Instance();
    if (notify) {
        data->Deliver(guard, [data, result = JsonObjectToString(response.json(), QJsonDocument::Compact)] {
            emit data->signalSearchResultInfo(result);
        });
    }
    data->GetMgrNetStore()->StartOnlineStateQuery(
        deviceIds, [=] { data->Deliver(guard, [data] { emit data->signalUpdateDeviceStatus(QString()); }); });
    return 0;
}

bool BmsNetClient::fetchCamerasBySerials(const QStringList &serialNos, const QStringList &macs, QJsonObject &data)
{
    QVariantMap params;
    if (!serialNos.isEmpty())
        params["serialNos"] = textOf(serialNos);
    else if (!macs.isEmpty())
        params["macs"] = textOf(macs);
    const BmsResponse response(Get, "api/v1/cameras", params);
    if (response.json().value("code") != 0 || !response.hasData())
        return false;
    data = response.data();
    return true;
}

bool BmsNetClient::fetchCloudIdByMacId(const QString &macId, std::shared_ptr<ModelDeviceInfo> &record)
{
    const BmsResponse response(Get, "api/v1/cameras/getCloudIdAndBranchIdByMacId", {{"macId", macId}});
    if (response.codeOfData() != 0) {
        qDebug() << "Fetch device list error: " << response.message().c_str();
        return false;
    }
    record = std::make_shared<ModelDeviceInfo>();
    record->fromJson(response.data());
    return true;
}

void BmsNetClient::fetchSensorDetailInfos(const QString &mac, QJsonObject &data)
{
    const BmsResponse response(QueryJson, "api/v1/sensor/detailInfos", {{"mac", mac}});
    if (response.code() == 0 && response.json().contains("code"))
        response.copyDataTo(data);
}

void BmsNetClient::fetchProductIdInfo(const QString &serialNo, QJsonObject &reply)
{
    BmsResponse(QueryJson, "api/v1/cameras/getProductIdInfo", {{"serialNo", serialNo}}).copyTo(reply);
}

void BmsNetClient::fetchJxCameraCloudStorage(const QStringList &serialNos, QJsonObject &reply)
{
    BmsResponse(QueryJson, "api/v1/cameras/getJxDeviceCameraCloudStorage", {{"serialNos", serialNos.join(',')}})
        .copyTo(reply);
}

void BmsNetClient::refreshJxDeviceJwToken(const QVariantMap &params, QJsonObject &reply)
{
    BmsResponse(QueryJson, "api/v1/cameras/refreshJxDeviceJwToken", params).copyTo(reply);
}

void BmsNetClient::notifyOsdSet(const QString &deviceId)
{
    const QString data = JsonObjectToString({{"deviceId", deviceId}}, QJsonDocument::Compact);
    BmsResponse(PostJson, "api/v1/notify/osdSet", {{"data", data}});
}
