#include "core/QvDataCore.h"

#include "core/managers/MgrNetStore.h"
#include "core/queue/Commands.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"

#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

// Loading the organisation tree, and its remembered expanded branches.

bool QvDataCore::RequestStoreListRoot(void *model)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestStoreListRoot"))
        return false;
    QString rootId;
    if (const int status = m_mgrNetStore->RequestBmsRootBranch(rootId); status != 0) {
        Log::error("QvDataCore::RequestStoreListRoot", "aStatus is eroor, {}", status);
        return false;
    }
    Log::info("QvDataCore::RequestStoreListRoot", "the root branch is {}", rootId.toStdString());
    Deliver(guard, [=] {
        emit signalGetBmsStoreRootItems(rootId, model);
        emit signalGetBmsHistoryItems(model);
    });
    return true;
}

bool QvDataCore::RequestBmsStoreList(const QString &storeId, void *model, bool withCameras)
{
    const RequestGuard guard;
    const QString id = storeId; // the caller's may be part of a tree node that goes away while a request waits
    if (!isLoggedInFor("RequestBmsStoreList"))
        return false;
    m_mgrNetStore->RequestBmsBranchInfo(id);

    QVector<QString> childIds, deviceIds;
    bool more = false;
    if (!guard.isWanted() || m_mgrNetStore->RequestBmsBranchChildren(id, childIds) != 0)
        return false;
    if (withCameras && (!guard.isWanted() || !RequestBmsBranchGetCameraList(id, model, &deviceIds, &more)))
        return false;
    Deliver(guard, [=] { emit signalGetBmsStoreItems(id, childIds, deviceIds, more, model); });
    if (!withCameras || !guard.isWanted())
        return true;

    RequestOnlineCount(id, model, guard);
    return true;
}

void QvDataCore::RequestOnlineCount(const QString &storeId, void *model, const RequestGuard &guard)
{
    QJsonObject counts;
    if (JxNetManager::GetInstance()->onlineDevice(JxHttpData::GetInstance()->m_phone, storeId, counts) != 0) {
        Log::error("QvDataCore::RequestOnlineCount", "{} onlineDevice is error , strStroeId is {}", __LINE__,
                   storeId.toStdString());
    }
    Deliver(guard, [=] {
        emit signalGetDeviceOnlineCount(storeId, JsonObjectToString(counts, QJsonDocument::Compact), model);
    });
}

void QvDataCore::RequestStoreTotals(const QStringList &storeIds, void *model)
{
    const RequestGuard guard;
    for (const QString &id : storeIds) {
        if (!guard.isWanted())
            return;
        QVector<QString> childIds;
        m_mgrNetStore->RequestBmsBranchInfo(id);
        m_mgrNetStore->RequestBmsBranchChildren(id, childIds);
        Deliver(guard, [=] { emit signalUpdateStoreTotals(id, model); });
        RequestOnlineCount(id, model, guard);
    }
}

bool QvDataCore::RequestBmsBranchGetCameraList(QString storeId, void *model, QVector<QString> *deviceIds, bool *more)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestBmsBranchGetCameraList") ||
        m_mgrNetStore->RequestBmsBranchCameraListAsync(storeId, deviceIds, more) != 0)
        return false;

    QString branchInfo;
    const bool hasLocation = BmsNetClient::fetchBranchInfo(storeId, branchInfo) && !storeId.isEmpty();
    return guard.ifWanted([&] {
        if (hasLocation) {
            const QString location = GetJsonString(JsonObjectFromString(branchInfo), "location");
            for (const QString &deviceId : qAsConst(*deviceIds))
                DeviceMgr::GetInstance()->GetDevice(deviceId)->branchLocation = location;
        }
        PushContext(commands::devicesStatus(deviceIds->toList(), storeId, model), false);
    });
}

void QvDataCore::loadStorageDeviceList(QString strStroeId, void *pObj)
{
    const RequestGuard guard;
    Log::info("QvDataCore", "loadStorageDeviceList");
    QVector<QString> deviceIds;
    bool more = false;
    if (RequestBmsBranchGetCameraList(strStroeId, pObj, &deviceIds, &more))
        Deliver(guard, [=] { emit signalGetBranchCameraList(strStroeId, deviceIds, pObj, more); });
}

void QvDataCore::AddStoreExpandPath(const QString &nodeId, QStringList ancestorIds)
{
    if (nodeId.isEmpty() || ancestorIds.isEmpty())
        return;
    if (m_expandedPaths.expand(nodeId, ancestorIds.last()))
        storeExpandedPaths();
}

void QvDataCore::UpdateStoreExpandPath(const QString &nodeId)
{
    if (m_expandedPaths.collapse(nodeId))
        storeExpandedPaths();
}

void QvDataCore::storeExpandedPaths()
{
    Pennock::GetInstance()->UpdateOrganizationHistoryInfo(m_userId, m_expandedPaths.get());
}

void QvDataCore::RestoreStoreExpandPaths()
{
    if (!isLoggedInFor("RestoreStoreExpandPaths"))
        return;
    ExpandedPaths::Paths paths;
    Pennock::GetInstance()->QueryOrganizationHistoryInfo(m_userId, paths);
    m_expandedPaths.set(paths);
}
