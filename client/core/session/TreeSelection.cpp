#include "core/session/TreeSelection.h"

#include "cloudapi/text/Coordinates.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"

namespace {

bool areCoordinates(const QString &latitude, const QString &longitude)
{
    return !qv::IsInvalidNumberPair(latitude.toUtf8(), longitude.toUtf8());
}

} // namespace

void TreeSelection::selectRoot(const QString &id, const QString &name, const QString &longitude,
                               const QString &latitude)
{
    branchId = id;
    branchName = name;
    m_longitude = longitude;
    m_latitude = latitude;
}

void TreeSelection::select(const store_node &node)
{
    if (node.info.type == NODE_BRANCH) {
        selectBranch(node.info.storeId);
        branchName = StoreMgr::Instance()->GetStore(node.info.storeId)->name.get();
    } else if (node.info.type == NODE_CAMERA) {
        selectBranch(node.info.storeId);
        selectCamera(node.info.device.deviceId);
    }
}

void TreeSelection::selectBranch(const QString &id)
{
    const QSharedPointer<StoreInfo> branch = StoreMgr::Instance()->GetStore(id);
    branchId = id;
    m_branchLongitude = branch->getLongitude();
    m_branchLatitude = branch->getLatitude();
    clearCamera();
}

void TreeSelection::selectCamera(const QString &id)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(id);
    const QString latitude = QString::number(device->latitude, 'f', 6);
    const QString longitude = QString::number(device->longitude, 'f', 6);
    if (!areCoordinates(latitude, longitude))
        return;
    m_longitude = longitude;
    m_latitude = latitude;
    deviceId = id;
}

void TreeSelection::clearCamera()
{
    for (SharedText *text : {&m_longitude, &m_latitude, &deviceId})
        *text = QString();
}

void TreeSelection::clear()
{
    clearCamera();
    for (SharedText *text : {&branchId, &branchName, &m_branchLongitude, &m_branchLatitude})
        *text = QString();
    checkedDeviceIds = QStringList();
}

bool TreeSelection::updateCoordinates(const QString &json)
{
    enum Target { Branch, Camera };

    const QJsonObject update = JsonObjectFromString(json);
    for (const char *key : {"id", "lat", "lon", "type"}) {
        if (!update.value(key).isString())
            return false;
    }
    const QString id = GetJsonString(update, "id");
    const QString latitude = GetJsonString(update, "lat");
    const QString longitude = GetJsonString(update, "lon");
    const int target = GetJsonInt(update, "type");

    if (target == Camera) {
        DeviceMgr &devices = *DeviceMgr::Instance();
        if (const QString camera = devices.GetDeviceIdByCameraId(id.toInt()); !camera.isEmpty()) {
            const QSharedPointer<DeviceInfo> device = devices.GetDevice(camera);
            device->longitude = longitude.toDouble();
            device->latitude = latitude.toDouble();
        }
        m_longitude = longitude;
        m_latitude = latitude;
    } else if (target == Branch) {
        const QSharedPointer<StoreInfo> branch = StoreMgr::Instance()->GetStore(id);
        branch->longitude = longitude;
        branch->latitude = latitude;
        m_branchLongitude = longitude;
        m_branchLatitude = latitude;
    }
    return true;
}

bool TreeSelection::hasCoordinates() const
{
    return areCoordinates(m_latitude, m_longitude);
}

QString TreeSelection::longitude(bool deviceOnly) const
{
    return deviceOnly || hasCoordinates() ? m_longitude : m_branchLongitude;
}

QString TreeSelection::latitude(bool deviceOnly) const
{
    return deviceOnly || hasCoordinates() ? m_latitude : m_branchLatitude;
}
