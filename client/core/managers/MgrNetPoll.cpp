#include "core/managers/MgrNetPoll.h"

#include "core/QvDataCore.h"
#include "core/managers/PollTaskCameras.h"
#include "core/queue/Commands.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"

#include <Tervain/Logger.h>

QString MgrNetPoll::storeCamera(const QJsonObject &camera)
{
    const QString deviceId = GetJsonString(camera, "mac");
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    const auto take = [&](const QString &key, auto &member, auto read) {
        if (camera.contains(key))
            member = read(camera, key);
    };
    const bool isKnown = device->type != DEVICE_FACTORY_UNSET;
    take("type", device->type, GetJsonInt);
    take("branchId", device->branchId, GetJsonString);
    take("serialNo", device->serialNo, GetJsonString);
    take("orgId", device->orgId, GetJsonInt);
    take("cameraId", device->cameraId, GetJsonInt);
    take("cameraName", device->name, GetJsonString);
    take("longitude", device->longitude, GetJsonDouble);
    take("latitude", device->latitude, GetJsonDouble);
    take("attachment", device->attachment, GetJsonString);
    if (camera.contains("shareId"))
        device->setShareId(GetJsonString(camera, "shareId").toUtf8());
    // A camera's own service knows its online state better. The state in this list only counts for sensors, for cameras
    // that are not known yet, and for own cameras without the share id by which their service is asked.
    const bool isUnlisted = device->type == DEVICE_FACTORY_OWN && device->getShareId().isEmpty();
    if (!isKnown || isUnlisted || isSensor(device->type))
        take("onlineStatus", device->onlineStatus, GetJsonBool); // a flag here, not a number as in other lists
    return deviceId;
}

int MgrNetPoll::GetPollTaskList(void *pObj)
{
    const RequestGuard guard;
    const QJsonObject data = BmsNetClient::fetchPollingList();
    if (data.isEmpty())
        return -1;
    QvDataCore *const dataCore = QvDataCore::Instance();
    dataCore->Deliver(guard, [dataCore, pObj, tasks = GetJsonArray(data, "resultList")] {
        emit dataCore->signalResetPollModel();
        emit dataCore->signalGetPollTask(tasks.isEmpty(), pObj);
        if (!tasks.isEmpty())
            emit dataCore->signalGetPollSetting(tasks, pObj);
    });
    return 0;
}

int MgrNetPoll::DelPollTask(const QString &taskId)
{
    const RequestGuard guard;
    const int status = BmsNetClient::deletePollingTask(taskId);
    if (!guard.isWanted())
        return -1;
    QvDataCore *const dataCore = QvDataCore::Instance();
    if (status == 0) // the list that follows may fail
        dataCore->Deliver(guard, [dataCore, taskId] { emit dataCore->signalDelPollSetting(taskId, nullptr); });
    GetPollTaskList(nullptr);
    return status;
}

int MgrNetPoll::GetPollSettingInfoAsync(QString taskId)
{
    const RequestGuard guard;
    QvDataCore *const dataCore = QvDataCore::Instance();
    const auto task = PollTaskCameras::fetch(taskId, dataCore->GetPollDeviceLimit());
    if (!task) {
        Log::error("MgrNetPoll::GetPollSettingInfoAsync", "{} get polling task device info failed {}", __LINE__, -1);
        return -1;
    }
    QStringList deviceIds;
    const bool isStored = guard.ifWanted([&] {
        for (const QJsonObject &camera : task->cameras)
            deviceIds.append(storeCamera(camera));
        if (!deviceIds.isEmpty())
            dataCore->PushContext(commands::devicesStatus(deviceIds), true);
    });
    if (isStored && !taskId.isEmpty()) {
        dataCore->Deliver(guard, [dataCore, taskId, deviceIds] {
            emit dataCore->signalGetPollSettingInfo(taskId, deviceIds, nullptr);
        });
    }
    return isStored ? 0 : -1;
}
