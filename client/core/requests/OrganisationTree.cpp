#include "core/requests/OrganisationTree.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvDataCore.h"
#include "core/managers/MgrNetStore.h"
#include "core/queue/Commands.h"
#include "core/upcalls/VideoWall.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"

#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

#include <mutex>
#include <optional>
#include <vector>

namespace organisationtree {

namespace {

struct WantedCount
{
    QString branchId;
    void *model;
    RequestGuard guard;
};

// The counts that could not be loaded. One task asks for all of them, since a silent service would block one each.
std::mutex missingCountsMutex;
std::vector<WantedCount> missingCounts;

bool requestOnlineCount(const WantedCount &wanted)
{
    QJsonObject counts;
    const int status = JxNetManager::Instance()->onlineDevice(JxHttpData::Instance()->m_phone, wanted.branchId, counts);
    QvDataCore *const core = QvDataCore::Instance();
    if (status == 0) {
        core->Deliver(wanted.guard, [=] {
            emit core->signalGetDeviceOnlineCount(wanted.branchId, JsonObjectToString(counts, QJsonDocument::Compact),
                                                  wanted.model);
        });
    } else {
        Log::error("organisationtree::requestOnlineCount", "{} onlineDevice is error , strStroeId is {}", __LINE__,
                   wanted.branchId.toStdString());
    }
    return isResponse(status);
}

// Returns false when one is still missing.
bool requestMissingCounts()
{
    for (;;) {
        std::optional<WantedCount> next;
        {
            const std::lock_guard lock(missingCountsMutex);
            if (missingCounts.empty())
                return true;
            next = missingCounts.back();
        }
        if (next->guard.isWanted() && !requestOnlineCount(*next))
            return false;
        const std::lock_guard lock(missingCountsMutex);
        const auto isDone = [&](const WantedCount &count) {
            return count.branchId == next->branchId && count.model == next->model;
        };
        missingCounts.erase(std::remove_if(missingCounts.begin(), missingCounts.end(), isDone), missingCounts.end());
    }
}

} // namespace

bool loadRoot(void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("organisationtree::loadRoot"))
        return false;
    QString rootId;
    if (const int status = core->GetMgrNetStore()->RequestBmsRootBranch(rootId); status != 0) {
        Log::error("organisationtree::loadRoot", "aStatus is eroor, {}", status);
        return false;
    }
    Log::info("organisationtree::loadRoot", "the root branch is {}", rootId.toStdString());
    core->Deliver(guard, [=] {
        emit core->signalGetBmsStoreRootItems(rootId, model);
        emit core->signalGetBmsHistoryItems(model);
    });
    return true;
}

bool loadBranch(const QString &branchId, void *model, bool withCameras)
{
    const RequestGuard guard;
    const QString id = branchId; // the caller's may be part of a tree node that goes away while a request waits
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("organisationtree::loadBranch"))
        return false;
    core->GetMgrNetStore()->RequestBmsBranchInfo(id);

    QVector<QString> childIds, deviceIds;
    bool more = false;
    if (!guard.isWanted() || core->GetMgrNetStore()->RequestBmsBranchChildren(id, childIds) != 0)
        return false;
    if (withCameras && (!guard.isWanted() || !loadCameras(id, model, deviceIds, more)))
        return false;
    core->Deliver(guard, [=] { emit core->signalGetBmsStoreItems(id, childIds, deviceIds, more, model); });
    if (withCameras && guard.isWanted())
        loadOnlineCount(id, model, guard);
    return true;
}

bool loadCameras(const QString &branchId, void *model, QVector<QString> &deviceIds, bool &more)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("organisationtree::loadCameras") ||
        core->GetMgrNetStore()->RequestBmsBranchCameraListAsync(branchId, &deviceIds, &more) != 0)
        return false;

    QString branchInfo;
    const bool hasLocation = BmsNetClient::fetchBranchInfo(branchId, branchInfo) && !branchId.isEmpty();
    return guard.ifWanted([&] {
        if (hasLocation) {
            const QString location = GetJsonString(JsonObjectFromString(branchInfo), "location");
            for (const QString &deviceId : qAsConst(deviceIds))
                DeviceMgr::Instance()->GetDevice(deviceId)->branchLocation = location;
        }
        core->PushContext(commands::devicesStatus(deviceIds.toList(), branchId, model), false);
    });
}

bool reloadCameras(const QString &branchId, void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    QVector<QString> deviceIds;
    bool more = false;
    if (!loadCameras(branchId, model, deviceIds, more))
        return false;
    core->Deliver(guard, [=] { emit core->signalGetBranchCameraList(branchId, deviceIds, model, more); });
    return true;
}

void loadOnlineCount(const QString &branchId, void *model, const RequestGuard &guard)
{
    const WantedCount wanted{branchId, model, guard};
    if (requestOnlineCount(wanted) || !guard.isWanted())
        return;
    const std::lock_guard lock(missingCountsMutex);
    const auto isForgotten = [](const WantedCount &count) { return !count.guard.isWanted(); };
    missingCounts.erase(std::remove_if(missingCounts.begin(), missingCounts.end(), isForgotten), missingCounts.end());
    missingCounts.push_back(wanted);
    if (missingCounts.size() == 1)
        retryInBackground(RequestGuard(), requestMissingCounts);
}

void loadTotals(const QStringList &branchIds, void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    for (const QString &id : branchIds) {
        if (!guard.isWanted())
            return;
        QVector<QString> childIds;
        core->GetMgrNetStore()->RequestBmsBranchInfo(id);
        core->GetMgrNetStore()->RequestBmsBranchChildren(id, childIds);
        core->Deliver(guard, [=] { emit core->signalUpdateStoreTotals(id, model); });
        loadOnlineCount(id, model, guard);
    }
}

bool removeCamera(const QString &deviceId, void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("organisationtree::removeCamera"))
        return true;
    const QString branchId = DeviceMgr::Instance()->GetDevice(deviceId)->branchId;
    if (core->GetMgrNetStore()->RemoveStoreDevice(branchId, deviceId) != 0)
        return false;
    core->Deliver(guard, [=] {
        const int windowIndex = videowall::stopPreviewOfDevice(deviceId);
        Pennock::Instance()->DeletePlayDeviceInfo(windowIndex, qv::GetCurUserId());
        emit core->signalSgRemoveDevice(deviceId, model);
    });
    return true;
}

} // namespace organisationtree
