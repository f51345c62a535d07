#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/DESCipher.h"
#include "restmgr/DeviceCompletion.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/JxResponse.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Credentials.h"

#include <Gorrin/TimeText.h>

#include <QDateTime>

// Usage reports for the statistics service.

namespace {

QVariantMap report(const QString &eventId, qint64 duration, const QJsonObject &extra)
{
    QString userId;
    DESCipher::encrypt(JxHttpData::Instance()->m_phone, GetReportDesKey(), userId);
    QVariantMap params = {{"eventId", eventId}, {"eventDuration", duration}, {"userId", userId}};
    if (!extra.isEmpty())
        params["extra"] = JsonObjectToString(extra, QJsonDocument::Compact);
    return params;
}

// Two events list the serial numbers of all devices that the user has played.
QStringList playedDevices(const QString &eventId)
{
    QStringList serialNumbers;
    if (eventId == "pc_live_pcs")
        QvCore::Instance()->GetLiveDeviceList(serialNumbers);
    else if (eventId == "pc_replay_pcs")
        QvCore::Instance()->GetReplayDeviceList(serialNumbers);
    return serialNumbers;
}

} // namespace

void JxNetManager::reportPlayEvent(const QString &eventId, qint64 duration, const QString &deviceId,
                                   const QString &orgId)
{
    const RequestGuard guard;
    QJsonObject extra;
    if (!deviceId.isEmpty()) {
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
        CompleteDeviceSerialAndModel(deviceId);
        extra["macId"] = device->getSerialNo();
        extra["deviceTypeId"] = device->macType.get();
    }
    if (!orgId.isEmpty())
        extra["id"] = orgId;
    if (const QStringList devices = playedDevices(eventId); !devices.isEmpty())
        extra["macIdList"] = QJsonArray::fromStringList(devices);
    if (guard.isWanted())
        reportGeneralEvent(report(eventId, duration, extra));
}

void JxNetManager::reportPlayRecordEvent(const QString &eventId, const QString &startTime, const QString &endTime,
                                         const QString &deviceId)
{
    if (startTime.isEmpty())
        return;
    const qint64 duration = QDateTime::fromString(startTime, Gorrin::timeFormat)
                                .msecsTo(QDateTime::fromString(endTime, Gorrin::timeFormat));
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    reportGeneralEvent(report(eventId, duration,
                              {{"managerOrgId", QvDataCore::Instance()->GetManagerOrgId()},
                               {"mac", device->getSerialNo()},
                               {"branchId", device->getBranchId()},
                               {"playStartTime", startTime},
                               {"playEndTime", endTime}}));
}

void JxNetManager::reportGeneralEvent(const QVariantMap &record)
{
    JxResponse(PostJson, "event/statistic/addEventWithToken", record);
}
