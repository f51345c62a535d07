/*
 * Asks the organisation service for a camera by serial number or MAC address, and picks the
 * matching item from the response. The look-ups that fill the registry then copy the item into the
 * device's record and ask for the online state separately. A guard made before the first request
 * keeps a result that is no longer wanted out of the registry.
 */
#include "core/requests/CameraLookup.h"

#include "core/QvDataCore.h"
#include "core/managers/CameraItems.h"
#include "core/managers/MgrNetStore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"

namespace {

// The first item of the response that has `value` under one of the keys; empty when there is none.
QJsonObject findItem(const QJsonObject &data, std::initializer_list<const char *> keys, const QString &value)
{
    if (value.isEmpty()) // would match any camera that lacks the key
        return {};
    for (const QJsonValue &entry : GetJsonArray(data, "resultList")) {
        const QJsonObject item = entry.toObject();
        for (const char *key : keys) {
            if (GetJsonString(item, key) == value)
                return item;
        }
    }
    return {};
}

std::shared_ptr<ModelDeviceInfo> parse(const QJsonObject &item)
{
    auto camera = std::make_shared<ModelDeviceInfo>();
    camera->fromJson(item);
    return camera;
}

// Shared by both look-ups that store a camera, so that they fill these fields alike.
void copyLookedUpCamera(const ModelDeviceInfo &camera, DeviceInfo &device)
{
    copyCameraItem(camera, {}, device);
    device.branchId = camera.branchId;
    device.isSouth = camera.isSouth;
}

} // namespace

bool lookUpCamera(const QString &deviceId, const QString &branchId, int family)
{
    const RequestGuard guard;
    QJsonObject item;
    // Replaces `item` at each call, and returns whether there was a response, which says nothing
    // about a match.
    const auto lookUp = [&](const QStringList &serialNos, const QStringList &macs) {
        QJsonObject data;
        const bool hasResponse = BmsNetClient::fetchCamerasBySerials(serialNos, macs, data);
        item = findItem(data, {"serialNo", "mac"}, deviceId);
        return hasResponse;
    };

    // A device that is not in the registry yet, such as one of the play history, may be of either kind.
    const bool isUnknown = family == DEVICE_FACTORY_UNSET;
    // Own cameras are asked for by MAC address, others by serial number. An unknown device is
    // tried as a MAC address first and, if that finds nothing, as a serial number; the result is
    // then that of the second request.
    bool hasResponse = isOwnFamily(family) || isUnknown ? lookUp({}, {deviceId}) : lookUp({deviceId}, {});
    if (isUnknown && item.isEmpty() && guard.isWanted())
        hasResponse = lookUp({deviceId}, {});
    // A response without the camera still returns true.
    if (item.isEmpty())
        return hasResponse;

    const std::shared_ptr<ModelDeviceInfo> camera = parse(item);
    // An alarm may name an own camera by its serial number, which is not its device id.
    const QString id = isOwnFamily(camera->type) && !camera->mac.isEmpty() ? camera->mac : deviceId;
    // The registry is changed only while the result is wanted. Otherwise the function returns
    // false, even though the service responded.
    const bool isStored = guard.ifWanted([&] {
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(id);
        const QString location = GetJsonString(item, "branchLocation");
        device->branchLocation = location;
        StoreMgr::Instance()->GetStore(branchId)->location = location;
        copyLookedUpCamera(*camera, *device);
        device->isFromUpgrade = camera->isFromUpgrade;
        device->upgradeTime = camera->upgradeTime;
    });
    if (!isStored)
        return false;
    QvDataCore *const core = QvDataCore::Instance();
    // Captures copies, as it may be called after this function has returned.
    const auto showDevice = [=] { core->Deliver(guard, [=] { emit core->signalUpdateDeviceStatus(id); }); };
    showDevice(); // the service that knows the online state may take long
    core->GetMgrNetStore()->UpdateCameraStatusInfo(camera, showDevice);
    return true;
}

QString lookUpCameraBySerialNo(const QString &serialNo)
{
    const RequestGuard guard;
    const std::shared_ptr<ModelDeviceInfo> camera = fetchCameraBySerialNo(serialNo);
    if (!camera ||
        !guard.ifWanted([&] { copyLookedUpCamera(*camera, *DeviceMgr::Instance()->GetDevice(camera->mac)); }))
        return {};
    // The caller gets the id without a signal, so there is nothing to do once the state is known.
    QvDataCore::Instance()->GetMgrNetStore()->UpdateCameraStatusInfo(camera, [] {});
    return camera->mac;
}

std::shared_ptr<ModelDeviceInfo> fetchCameraBySerialNo(const QString &serialNo, bool *isUnknown)
{
    // Returns before `isUnknown` is written, so the caller's value stays.
    if (serialNo.isEmpty())
        return nullptr;
    const RequestGuard guard;
    QJsonObject data;
    bool hasResponse = BmsNetClient::fetchCamerasBySerials({serialNo}, {}, data);
    QJsonObject item = findItem(data, {"serialNo", "mac"}, serialNo);
    // The second try, with the number as a MAC address, is made only after a response; without one
    // it would probably just block again.
    if (item.isEmpty() && hasResponse && guard.isWanted()) {
        hasResponse = BmsNetClient::fetchCamerasBySerials({}, {serialNo}, data);
        item = findItem(data, {"mac"}, serialNo);
    }
    // If the first request finds nothing and the second gets no response, this is false: the
    // camera may still exist.
    if (isUnknown)
        *isUnknown = item.isEmpty() && hasResponse;
    return item.isEmpty() ? nullptr : parse(item);
}
