#include "core/queue/CGetDeviceInfo.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetStore.h"
#include "core/session/UserRow.h"
#include "core/upcalls/VideoWall.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"

#include <PlatformOs/Threads.h>
#include <Tervain/Logger.h>

namespace {

struct Command
{
    QString text(const char *key) const { return values.value(key).toString(); }

    RequestGuard guard; // older than the values, so that it notices a sign-out right after they were taken
    QVariantMap values;
};

void lookUpDevice(const Command &command)
{
    QvDataCore *const core = QvDataCore::Instance();
    const QString deviceId = command.text("deviceId");
    QSharedPointer<DeviceInfo> device;
    if (!command.guard.ifWanted([&] { device = DeviceMgr::Instance()->GetDevice(deviceId); }))
        return;
    core->RequestCameraInfoBySerialNos(deviceId, command.text("branchId"), device->type);
    if (command.values.value("needThumbnail").toBool() && device->getThumbnail().isNull() && command.guard.isWanted())
        core->GetMgrDevThumbnail()->RequestThumbnail(deviceId);
}

void refreshDevice(const Command &command)
{
    QvDataCore::Instance()->commandThreads.cameraLookUps.start([command] {
        os::prepareThread("camera look-ups");
        lookUpDevice(command);
    });
}

void refreshOnlineStates(const Command &command)
{
    QvDataCore *const core = QvDataCore::Instance();
    void *const model = reinterpret_cast<void *>(quintptr(command.values.value("object").toULongLong()));
    const auto showStates = [core, model, guard = command.guard, branchId = command.text("branchId")] {
        core->Deliver(guard, [=] {
            emit core->signalUpdateStoreStatus(branchId, model);
            emit core->signalUpdateDeviceStatus(QString());
        });
    };
    core->GetMgrNetStore()->StartOnlineStateQuery(command.values.value("deviceIds").toStringList().toVector(),
                                                  showStates);
}

void reportEvent(const Command &command)
{
    JxNetManager::Instance()->reportPlayEvent(command.text("eventId"),
                                              command.values.value("eventDuration").toLongLong(),
                                              command.text("deviceId"), command.text("orgId"));
}

void commitPlay(const Command &command)
{
    BmsNetClient::commitPlayRecord(command.text("deviceId"), command.text("startTime"), command.text("endTime"));
}

void commitDownload(const Command &command)
{
    BmsNetClient::commitDownLoadRecord(command.text("deviceId"), command.text("startTime"), command.text("endTime"));
}

void reportPlay(const Command &command)
{
    JxNetManager::Instance()->reportPlayRecordEvent(command.text("eventId"), command.text("startTime"),
                                                    command.text("endTime"), command.text("deviceId"));
}

void reportGeneralEvent(const Command &command)
{
    QVariantMap event = command.values;
    event.remove("type");
    JxNetManager::Instance()->reportGeneralEvent(event);
}

void storePreviewScene(const Command &command)
{
    const QString deviceId = command.text("deviceId");
    const int windowIndex = command.values.value("windIndex").toInt();
    // The command may run late. If it stored a camera that has been closed meanwhile, the next sign-in would reopen it.
    // Cameras of a polling plan would replace those that the operator had opened before.
    if (videowall::isInWindow(deviceId, windowIndex) && !videowall::isPolling())
        QvCore::Instance()->InsertPlayDeviceInfo(deviceId, windowIndex);
    QvDataCore::Instance()->Deliver(command.guard, [deviceId] { videowall::addHistoryRecord(deviceId); });
}

void storeUserInfo(const Command &command)
{
    storeSplitMode(command.text("userName"), command.values.value("spliteMode").toInt());
}

struct Handler
{
    const char *name;
    void (*carryOut)(const Command &);
    ReportQueue CommandThreads::*reports = nullptr; // for usage reports: the queue that sends them
};

// The first name that a command's "type" contains decides.
constexpr Handler handlers[] = {
    {"DeviceStatus", refreshDevice},
    {"devicesStatus", refreshOnlineStates},
    {"recordEvent", reportEvent, &CommandThreads::platformReports},
    {"commitPlayRecord", commitPlay, &CommandThreads::organisationReports},
    {"commitDownLoadRecord", commitDownload, &CommandThreads::organisationReports},
    {"playRecordCommitNew", reportPlay, &CommandThreads::platformReports},
    {"generalRecordEvent", reportGeneralEvent, &CommandThreads::platformReports},
    {"generalStorePreviewScene", storePreviewScene},
    {"generalStoreUserInfo", storeUserInfo},
};

void carryOut(const Handler &handler, const Command &command)
{
    if (!handler.reports)
        return handler.carryOut(command);
    (QvDataCore::Instance()->commandThreads.*handler.reports).add([carryOut = handler.carryOut, command] {
        if (command.guard.isWanted())
            carryOut(command);
    });
}

} // namespace

void CGetDeviceInfo::run()
{
    Command command;
    if (!QvDataCore::Instance()->PopContext(command.values))
        return;
    os::prepareThread("commands");
    Log::info("CGetDeviceInfo::run", "{}", JsonFromVariantMap(command.values, QJsonDocument::Compact).toStdString());

    // Windows stop in the background, so their last reports can come after the sign-out. The service would refuse
    // them.
    if (!command.text("deviceId").isEmpty() && JxHttpData::Instance()->m_orgToken.isEmpty())
        return;
    if (!command.guard.isWanted())
        return;

    const QString type = command.text("type");
    for (const Handler &handler : handlers) {
        if (type.contains(QLatin1String(handler.name)))
            return carryOut(handler, command);
    }
}
