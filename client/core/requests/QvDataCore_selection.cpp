#include "core/QvDataCore.h"

#include "cloudapi/text/Coordinates.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"

#include <Tervain/Logger.h>

// The branch or camera that is selected in the organisation tree, and its coordinates.

namespace {

bool areCoordinates(const QString &latitude, const QString &longitude)
{
    return !qv::IsInvalidNumberPair(latitude.toUtf8(), longitude.toUtf8());
}

} // namespace

void QvDataCore::slotStoreIdChange(store_node node)
{
    Log::info("QvDataCore", "slotStoreIdChange");
    if (node.info.type == NODE_BRANCH) {
        selectStore(node.info.storeId);
        m_currentStoreName = StoreMgr::GetInstance()->GetStore(node.info.storeId)->name.get();
    } else if (node.info.type == NODE_CAMERA) {
        selectStore(node.info.storeId);
        selectCamera(node.info.device.deviceId);
    }
}

void QvDataCore::selectStore(const QString &storeId)
{
    const QSharedPointer<StoreInfo> store = StoreMgr::GetInstance()->GetStore(storeId);
    m_currentStoreId = storeId;
    m_storeLongitude = store->getLongitude();
    m_storeLatitude = store->getLatitude();
    clearSelectedCamera();
}

void QvDataCore::selectCamera(const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::GetInstance()->GetDevice(deviceId);
    const QString latitude = QString::number(device->latitude, 'f', 6);
    const QString longitude = QString::number(device->longitude, 'f', 6);
    if (!areCoordinates(latitude, longitude))
        return;
    m_currentLongitude = longitude;
    m_currentLatitude = latitude;
    m_currentDeviceId = deviceId;
    m_currentCameraId = QString::number(device->cameraId);
}

void QvDataCore::clearSelectedCamera()
{
    for (SharedText *text : {&m_currentLongitude, &m_currentLatitude, &m_currentDeviceId, &m_currentCameraId})
        *text = QString();
}

bool QvDataCore::hasCurrentCoordinates() const
{
    return areCoordinates(m_currentLatitude, m_currentLongitude);
}

QString QvDataCore::GetCurrentLongitude(bool deviceOnly) const
{
    return deviceOnly || hasCurrentCoordinates() ? m_currentLongitude : m_storeLongitude;
}

QString QvDataCore::GetCurrentLatitude(bool deviceOnly) const
{
    return deviceOnly || hasCurrentCoordinates() ? m_currentLatitude : m_storeLatitude;
}

void QvDataCore::UpdateCoordinate(QString json)
{
    enum Target { Store, Camera };

    Log::info("QvDataCore", "UpdateCoordinate");
    const QJsonObject update = JsonObjectFromString(json);
    for (const char *key : {"id", "lat", "lon", "type"}) {
        if (!update.value(key).isString())
            return;
    }
    const QString id = GetJsonString(update, "id");
    const QString latitude = GetJsonString(update, "lat");
    const QString longitude = GetJsonString(update, "lon");
    const int target = GetJsonInt(update, "type");

    if (target == Camera) {
        DeviceMgr &devices = *DeviceMgr::GetInstance();
        if (const QString deviceId = devices.GetDeviceIdByCameraId(id.toInt()); !deviceId.isEmpty()) {
            const QSharedPointer<DeviceInfo> device = devices.GetDevice(deviceId);
            device->longitude = longitude.toDouble();
            device->latitude = latitude.toDouble();
        }
        m_currentLongitude = longitude;
        m_currentLatitude = latitude;
    } else if (target == Store) {
        const QSharedPointer<StoreInfo> store = StoreMgr::GetInstance()->GetStore(id);
        store->longitude = longitude;
        store->latitude = latitude;
        m_storeLongitude = longitude;
        m_storeLatitude = latitude;
    }
    emit signalUpdateCoordinat(json);
}
