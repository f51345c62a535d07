#include "restmgr/DeviceCompletion.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"

#include <QCoreApplication>
#include <QThread>

void CompleteDeviceSerialAndModel(const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    if (!device->serialNo.isEmpty())
        return;
    if (isOwnFamily(device->type)) {
        iot::api::GetDeviceInfoReq request;
        request.set_deviceid(deviceId.toStdString());
        iot::api::GetDeviceInfoResp reply;
        if (CRestApiInterface::Instance()->GetDeviceInfo(request, reply) != 0 || reply.data().empty())
            return;
        device->serialNo = QString::fromStdString(reply.data(0).serialnumber());
        device->setMacType(QString::fromStdString(reply.data(0).devicetype()));
    } else if (device->type == DEVICE_FACTORY_JX) {
        QJsonObject info;
        if (JxNetManager::Instance()->getDeviceFullInfo(deviceId, &info) != 0)
            return;
        device->serialNo = GetJsonString(info, "mac_id");
        device->setMacType(GetJsonString(info, "mac_type"));
    }
}

QString completeSerialNo(const QString &deviceId)
{
    const QString id = deviceId; // the caller's may change meanwhile
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(id);
    if (device->serialNo.isEmpty()) {
        if (QThread::currentThread() == qApp->thread())
            waitForBackground([id] { CompleteDeviceSerialAndModel(id); });
        else
            CompleteDeviceSerialAndModel(id);
    }
    const QString serialNo = device->serialNo;
    return serialNo.isEmpty() && !isOwnFamily(device->type) ? id : serialNo; // the other families have one id for both
}
