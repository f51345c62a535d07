#include "core/managers/MgrNetStore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/QvDataCore.h"
#include "core/managers/CameraItems.h"
#include "core/managers/OnlineStateQuery.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "records/StoreMgr.h"
#include "records/TextCipher.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/RsaEncryption.h"

#include <Tervain/Logger.h>

namespace {

constexpr int failed = -1;
constexpr int camerasPerPage = 20;

// A fresh key for the coordinates of one request, and the form in which it travels. Without the organisation's data
// key that form is empty, and the service sends plain coordinates.
struct CameraKey
{
    const QString plain = generateRandomKey16();
    const QString encrypted = QString::fromStdString(
        RsaEncryptByPublicKey(plain.toStdString(), JxHttpData::Instance()->m_dataKey.get().toStdString()));
};

void copyBranchItem(const QJsonObject &item, const QString &branchId)
{
    const QSharedPointer<StoreInfo> store = StoreMgr::Instance()->GetStore(branchId);
    store->location = GetJsonString(item, "location");
    store->name = GetJsonString(item, "name");
    store->deviceCount = item.value("deviceCount").toInt();
    store->childCount = item.value("childCount").toInt();
    store->longitude = GetJsonString(item, "longitude");
    store->latitude = GetJsonString(item, "latitude");
    store->areaCode = GetJsonString(item, "areaCode");
}

void storeCamera(const ModelDeviceInfo &camera, const QString &branchId, const CameraKey &key)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(camera.mac);
    if (device->type == DEVICE_FACTORY_UNSET)
        device->isStateAwaited = !isSensor(camera.type);
    device->branchId = branchId;
    copyCameraItem(camera, key.plain, *device);
    if (camera.isSouth) // only a look-up takes it back
        device->isSouth = true;
}

OnlineStateQuery queryFor(const QVector<QString> &deviceIds)
{
    OnlineStateQuery query("MgrNetStore::StartOnlineStateQuery");
    query.prepare([&] {
        for (const QString &deviceId : deviceIds) {
            const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
            const int type = device->type;
            query.add(type, deviceId, device->shareId, device->serialNo);
            if (type == DEVICE_FACTORY_CRESK || type == DEVICE_FACTORY_JX || type == DEVICE_FACTORY_SMOKE_DETECTOR)
                device->deviceStatus = 1;
        }
    });
    return query;
}

} // namespace

int MgrNetStore::RequestBmsRootBranch(QString &rootId)
{
    const RequestGuard guard;
    QJsonObject reply;
    BmsNetClient::fetchRootBranches(reply);
    const QJsonObject root = GetJsonArray(GetJsonObject(reply, "data"), "resultList").at(0).toObject();
    const QString id = GetJsonString(root, "id");
    if (reply.value("code") != 0 || id.isEmpty())
        return failed;
    const bool isStored = guard.ifWanted([&] {
        SignedInUser &user = QvDataCore::Instance()->user;
        user.rootBranchTag = GetJsonString(root, "tag");
        user.rootBranchLocation = GetJsonString(root, "location");
        copyBranchItem(root, id);
        rootId = id;
    });
    return isStored ? 0 : failed;
}

int MgrNetStore::RequestBmsBranchInfo(const QString &branchId)
{
    const RequestGuard guard;
    QString json;
    if (!BmsNetClient::fetchBranchInfo(branchId, json))
        return failed;
    const QJsonObject item = JsonObjectFromString(json);
    return item.isEmpty() || guard.ifWanted([&] { copyBranchItem(item, branchId); }) ? 0 : failed;
}

int MgrNetStore::RequestBmsBranchChildren(const QString &branchId, QVector<QString> &childIds)
{
    const RequestGuard guard;
    QJsonObject data;
    BmsNetClient::fetchBranchChildNode(branchId, CameraKey().encrypted, data);
    if (data.isEmpty()) // only after a failure; the list of children may be missing or null when there are none
        return failed;
    const bool isStored = guard.ifWanted([&] {
        StoreMgr::Instance()->GetStore(branchId)->levelDeviceCount = data.value("levelDeviceNum").toInt();
        for (const QJsonValue &entry : GetJsonArray(data, "resultList")) {
            const QJsonObject child = entry.toObject();
            childIds.append(GetJsonString(child, "id"));
            copyBranchItem(child, childIds.last());
        }
    });
    return isStored ? 0 : failed;
}

void MgrNetStore::requestDataKey()
{
    SharedText &dataKey = JxHttpData::Instance()->m_dataKey;
    if (!dataKey.isEmpty())
        return;
    const RequestGuard guard;
    const QString fetched = BmsNetClient::fetchOrgConfig();
    guard.ifWanted([&] { dataKey = fetched; });
}

int MgrNetStore::RequestBmsBranchCameraListAsync(const QString &branchId, QVector<QString> *deviceIds, bool *more,
                                                 const std::function<bool()> &onPage)
{
    const RequestGuard guard;
    requestDataKey();
    const CameraKey key;
    const int limit = QvDataCore::Instance()->GetPollDeviceLimit();
    int lastCameraId = 0;
    for (bool isLast = limit <= 0; !isLast;) {
        const int pageSize = std::min(limit - deviceIds->size(), camerasPerPage);
        QJsonObject data;
        if (!guard.isWanted() ||
            !BmsNetClient::fetchBranchCamerasPage(branchId, lastCameraId, pageSize, key.encrypted, data))
            return failed;
        const QJsonArray items = GetJsonArray(data, "resultList");
        const bool isStored = guard.ifWanted([&] {
            for (const QJsonValue &item : items) {
                ModelDeviceInfo camera;
                camera.fromJson(item.toObject());
                storeCamera(camera, branchId, key);
                deviceIds->append(camera.mac);
                lastCameraId = camera.cameraId;
            }
        });
        if (!isStored)
            return failed;
        isLast = items.size() != pageSize || deviceIds->size() >= limit;
        if (!isLast && onPage && !onPage())
            return failed;
    }
    if (!guard.ifWanted([&] { *more = mayHaveMoreCameras(branchId, deviceIds->size()); }))
        return failed;
    Log::info("MgrNetStore::RequestBmsBranchCameraListAsync", "slotStoreGetDevListFinish, deviceList: {}",
              deviceIds->size());
    return 0;
}

bool MgrNetStore::mayHaveMoreCameras(const QString &branchId, int loadedCount)
{
    const int limit = QvDataCore::Instance()->GetPollDeviceLimit();
    const int total = StoreMgr::Instance()->GetStore(branchId)->levelDeviceCount; // 0 when it is not known
    return total > limit || (loadedCount >= limit && loadedCount != total);
}

int MgrNetStore::RemoveStoreDevice(const QString &storeId, const QString &deviceId)
{
    const QString shareId = DeviceMgr::Instance()->GetDevice(deviceId)->shareId;
    if (shareId.isEmpty()) {
        iot::api::RemoveDeviceReq request;
        iot::api::RemoveDeviceResp response;
        request.set_storeid(storeId.toStdString());
        request.set_deviceid(deviceId.toStdString());
        return CRestApiInterface::Instance()->RemoveDevice(request, response);
    }
    iot::api::CancelSharReq request;
    iot::api::CancelSharResp response;
    request.set_storeid(storeId.toStdString());
    request.set_deviceid(deviceId.toStdString());
    request.set_shareid(shareId.toStdString());
    return CRestApiInterface::Instance()->CancelShare(request, response);
}

void MgrNetStore::StartOnlineStateQuery(const QVector<QString> &deviceIds, const std::function<void()> &onStates)
{
    queryFor(deviceIds).start(m_serviceThreads, onStates);
}

void MgrNetStore::waitForOnlineStates()
{
    for (QThreadPool &threads : m_serviceThreads) {
        threads.clear();
        threads.waitForDone();
    }
}

void MgrNetStore::UpdateCameraStatusInfo(QVector<std::shared_ptr<ModelDeviceInfo>> cameras, const QString &branchId,
                                         const QString &cameraKey)
{
    OnlineStateQuery query("MgrNetStore::UpdateCameraStatusInfo");
    query.prepare([&] {
        for (const std::shared_ptr<ModelDeviceInfo> &camera : qAsConst(cameras)) {
            const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(camera->mac);
            copyCoordinates(*camera, cameraKey, *device);
            device->isSouth = camera->isSouth;
            device->name = camera->cameraName;
            device->setCloudId(camera->cloudId.toUtf8());
            device->branchId = branchId;
            device->type = camera->type;

            // Devices outside our own families come with an attachment.
            if (!camera->attachment.isEmpty()) {
                device->deviceStatus = 1;
                if (isSensor(camera->type))
                    device->onlineStatus = camera->onlineStatus == 1;
                else if (!isOwnFamily(camera->type))
                    query.add(camera->type, camera->mac, {}, camera->mac);
            } else if (camera->type == DEVICE_FACTORY_OWN && !camera->shareId.isEmpty()) {
                device->setShareId(camera->shareId.toUtf8());
                query.add(camera->type, camera->mac, camera->shareId, {});
            } else if (camera->type == DEVICE_FACTORY_GB) {
                query.add(camera->type, camera->mac, {}, {});
            }
        }
    });
    query.run();
}

void MgrNetStore::UpdateCameraStatusInfo(std::shared_ptr<ModelDeviceInfo> camera, const std::function<void()> &onState)
{
    OnlineStateQuery query("MgrNetStore::UpdateCameraStatusInfo");
    query.prepare([&] {
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(camera->mac);
        const QString serialNo = device->serialNo.isEmpty() ? camera->serialNo : device->getSerialNo();
        query.add(camera->type, camera->mac, camera->shareId, serialNo);
        if (camera->type == DEVICE_FACTORY_GB)
            device->deviceStatus = 1;
    });
    query.start(m_serviceThreads, onState);
}
