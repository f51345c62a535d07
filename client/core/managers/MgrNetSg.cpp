#include "core/managers/MgrNetSg.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/QvDataCore.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/queue/Commands.h"
#include "core/upcalls/PlayerModule.h"
#include "records/DeviceMgr.h"

#include <Tervain/Logger.h>

namespace {

iot::api::GroupDeviceOprReq groupRequest(const QString &deviceId, const QString &groupId)
{
    iot::api::GroupDeviceOprReq request;
    request.set_deviceid(deviceId.toStdString());
    request.set_groupid(groupId.toStdString());
    return request;
}

void storeCamera(const iot::bms::DeviceInfo &camera, bool queuesRefresh)
{
    const QString deviceId = QString::fromStdString(camera.mac());
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    device->branchId = QString::fromStdString(camera.branchid());
    device->setShareId(camera.shareid().c_str());
    device->name = QString::fromStdString(camera.cameraname());
    device->type = camera.type();
    if (queuesRefresh && !deviceId.isEmpty())
        QvDataCore::Instance()->PushContext(commands::deviceStatus(deviceId, true), false);
}

bool mayChange(const char *request)
{
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest(request))
        return false;
    const bool isConnected = playermodule::isConnectedToInternet();
    if (!isConnected)
        emit core->signalShowNetworkNotConnect();
    return isConnected;
}

} // namespace

bool MgrNetSg::announceCameras(bool notify, const QString &groupId, void *model)
{
    const RequestGuard guard(this, m_lists);
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("MgrNetSg::announceCameras"))
        return true;
    iot::bms::GetStarCameraListResp response;
    if (const int status = GetSgDeviceList(response, groupId, notify); status != 0) {
        Log::error("MgrNetSg::announceCameras", "{} sgDeviceList error, {}", __LINE__, status);
        return false;
    }
    core->Deliver(guard, [=] { emit core->signalGetGroupDeviceList(groupId, response, model); });
    return true;
}

bool MgrNetSg::follow(const QString &groupId, const QString &deviceId)
{
    const RequestGuard guard;
    if (!mayChange("MgrNetSg::follow"))
        return true;
    iot::api::GetDeviceStarReq request;
    iot::api::GetDeviceStarResp star;
    request.set_cameraid(deviceId.toStdString());
    const int found = CRestApiInterface::Instance()->GetCameraStar(request, star);
    if (!guard.isWanted())
        return true;
    if (found != 0 || (star.data() != "0" && star.data() != "1"))
        return false;
    QvDataCore *const core = QvDataCore::Instance();
    const int status = star.data() == "0" ? slotSgAddDevice(deviceId, groupId, core->selection.branchId)
                                          : slotSgDelDevice(deviceId, groupId);
    if (status != 0)
        return false;
    core->Deliver(guard, [=] {
        emit core->signalResetSgDevList();
        core->GetMgrDevThumbnail()->RequestThumbnail(deviceId);
    });
    return true;
}

bool MgrNetSg::unfollow(const QString &groupId, const QString &deviceId)
{
    const RequestGuard guard;
    if (!mayChange("MgrNetSg::unfollow"))
        return true;
    if (slotSgDelDevice(deviceId, groupId) != 0)
        return false;
    QvDataCore *const core = QvDataCore::Instance();
    core->Deliver(guard, [core] { emit core->signalResetSgDevList(); });
    return true;
}

int MgrNetSg::GetSgDeviceList(iot::bms::GetStarCameraListResp &resp, const QString &, bool notify)
{
    const RequestGuard guard;
    if (const int status = CRestApiInterface::Instance()->GetStarCameraList(resp); status != 0)
        return status;
    const bool isStored = guard.ifWanted([&] {
        for (const iot::bms::DeviceInfo &camera : resp.mutable_data()->resultlist())
            storeCamera(camera, notify);
    });
    return isStored ? 0 : -1;
}

QvStatus MgrNetSg::slotSgAddDevice(QString aDeviceId, QString aGroupId, QString aStoreId)
{
    iot::api::GroupDeviceOprReq request = groupRequest(aDeviceId, aGroupId);
    request.set_storeid(aStoreId.toStdString());
    iot::api::GroupDeviceOprResp reply;
    return CRestApiInterface::Instance()->AddDeviceToGroup(request, reply);
}

QvStatus MgrNetSg::slotSgDelDevice(QString aDeviceId, QString aGroupId)
{
    iot::api::GroupDeviceOprReq request = groupRequest(aDeviceId, aGroupId);
    iot::api::GroupDeviceOprResp reply;
    return CRestApiInterface::Instance()->DelDeviceFromGroup(request, reply);
}
