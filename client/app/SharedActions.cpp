#include "app/SharedActions.h"

#include "app/RelayProgram.h"
#include "app/mainwindow/Orvane.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "devicetree/polling/RunningPlan.h"
#include "globals/LogExcerpt.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/ThirdNetClient.h"
#include "video/VideoManager.h"
#include "video/adapters/CommandQueue.h"
#include "video/downloads/AbstractRecordDownController.h"

#include <Tervain/Logger.h>
#include <Wexholm/IPC.h>

#include <cstdlib>

bool confirmStopPolling(QWidget *window)
{
    return stopRunningPlan(Orvane::tr("Warn"),
                           Orvane::tr("The poll task is in process,are you sure to stop current task to switch menu"),
                           window);
}

std::optional<QJsonObject> fetchRegionPage()
{
    const auto organisation = StoreMgr::Instance()->GetStore(QvDataCore::Instance()->GetManagerOrgId());
    if (organisation->name.isEmpty())
        return {};
    const QString areaId = organisation->GetAreaId();
    if (areaId.isEmpty())
        return QJsonObject();
    QJsonObject reply;
    ThirdNetClient::fetchAreaWebUrl(areaId, reply);
    Log::info("fetchRegionPage", "fetchTovrinUrl result info: code {}, {}", GetJsonInt(reply, "code"),
              withoutQuery(GetJsonString(reply, "data")));
    return reply.isEmpty() ? std::nullopt : std::optional(reply);
}

std::optional<QJsonObject> fetchAvailableUpdate()
{
    const QJsonObject reply = BmsNetClient::checkVersionUpdate();
    if (reply.isEmpty() || GetJsonInt(reply, "code") != 0)
        return {};
    const QJsonObject update = GetJsonObject(reply, "data");
    return GetJsonInt(update, "canUpdate") == 1 && InstallerDownload::canInstall() ? update : QJsonObject();
}

void endProcess()
{
    IPC::IPC_StopProcess(g_relayProgram, g_relayIndex);
    emit QvCore::Instance()->signalAppClose();
    InstallerDownload::Instance()->stop();
    QvCore::Instance()->UnIntialize();
    // The next step waits until the running download has stopped and removed its unfinished video, which would pass for
    // the recording.
    AbstractRecordDownController::sharedQueue()->close();
    // Before the registries are empty: it completes running recordings and stops cameras that move.
    VideoManager::Instance()->shutDown();
    QvDataCore::Instance()->UnInitialize();
    if (const auto &logger = *GetLogInstance())
        logger->flush();
    std::quick_exit(EXIT_SUCCESS);
}
