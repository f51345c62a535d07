#include "core/managers/MgrNetSg.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"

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
    const QSharedPointer<DeviceInfo> device = DeviceMgr::GetInstance()->GetDevice(deviceId);
    device->branchId = QString::fromStdString(camera.branchid());
    device->setShareId(camera.shareid().c_str());
    device->name = QString::fromStdString(camera.cameraname());
    device->type = camera.type();
    if (queuesRefresh && !deviceId.isEmpty())
        QvDataCore::GetInstance()->PushContext(commands::deviceStatus(deviceId, true), false);
}

} // namespace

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
