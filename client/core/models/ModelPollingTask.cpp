/*
 * Keeps a tree of three levels: the organisation, its polling tasks and their cameras.
 * setPollSettings rebuilds the tasks, after which setPollSettingInfo fills in the cameras of one
 * task at a time. The organisation's camera count is the sum over its tasks, so each method that
 * changes a task's count changes the sum as well. Nodes are looked up by level and id together.
 */
#include "core/models/ModelPollingTask.h"

#include "core/QvDataCore.h"
#include "globals/VideoControls.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"

#include <Tervain/Logger.h>

namespace {

// Compared with a node's level in keyOf, so the values must follow the depth in the tree.
enum Level { StoreLevel, TaskLevel };

POLLING_ITEM_INFO taskInfo(const QJsonObject &task, int cameraLimit)
{
    POLLING_ITEM_INFO info;
    info.name = GetJsonString(task, "name");
    // The service sends a number, but ids are looked up as text.
    info.id = QString::number(GetJsonInt(task, "id"));
    info.interval = pollIntervalOrDefault(GetJsonInt(task, "interval"));
    // Keeps the count between 0 and the limit: with a limit of 16, 40 becomes 16 and -1 becomes 0.
    info.cameraCount = qMax(0, qMin(GetJsonInt(task, "cameraCount"), cameraLimit));
    return info;
}

} // namespace

void ModelPollingTask::resetModel()
{
    resetTree();
}

void ModelPollingTask::setPollSettings(const QJsonArray &tasks)
{
    const QvDataCore *const dataCore = QvDataCore::Instance();
    POLLING_ITEM_INFO storeInfo;
    storeInfo.id = dataCore->GetManagerOrgId();
    storeInfo.name = dataCore->GetManagerOrgName();
    polling_node *store = nullptr;
    // Looked up before the reset begins; `store` stays null when the organisation is not in the
    // tree yet.
    const bool isKnown = GetModeIndexByStoreId(store, storeInfo.id).isValid();

    beginResetModel();
    if (!isKnown) {
        attach(nullptr, {storeInfo});
        // The new node was appended at the top level, so it is the last one there.
        store = childrenOf(nullptr).back().get();
    }
    // Summed afresh from the clamped counts of the new tasks, so nothing of the old tasks remains
    // in it.
    store->info.cameraCount = 0;
    std::vector<POLLING_ITEM_INFO> rows;
    for (const QJsonValue &task : tasks) {
        rows.push_back(taskInfo(task.toObject(), dataCore->GetPollDeviceLimit()));
        store->info.cameraCount += rows.back().cameraCount;
    }
    // The cameras loaded below the old tasks go with them and have to be set again through
    // setPollSettingInfo.
    detach(store, 0, int(store->children.size()));
    attach(store, std::move(rows));
    endResetModel();
    // Only after the reset, because a view forgets its expanded rows during it and earlier indexes
    // become invalid.
    emit signalExpandPollingNode(indexOf(store));
}

void ModelPollingTask::setPollSettingInfo(const QString &taskId, const QStringList &deviceIds)
{
    polling_node *task = nullptr;
    if (!GetModeIndexById(task, taskId).isValid())
        return;
    const int count = qMin(deviceIds.size(), QvDataCore::Instance()->GetPollDeviceLimit());
    std::vector<POLLING_ITEM_INFO> cameras;
    for (int i = 0; i < count; ++i) {
        POLLING_ITEM_INFO &camera = cameras.emplace_back();
        camera.kind = ROW_DEVICE;
        camera.deviceId = deviceIds[i];
        camera.name = DeviceMgr::Instance()->GetDevice(deviceIds[i])->getDeviceName();
    }
    // Has to be read before the children are replaced.
    const bool isFirstTime = task->children.empty();
    replaceChildren(task, std::move(cameras));
    // The difference goes to the organisation before the task's old count is overwritten: from 4
    // to 6 cameras, a sum of 12 becomes 14.
    task->parent->info.cameraCount += count - task->info.cameraCount;
    task->info.cameraCount = count;
    if (count > 0 && isFirstTime) // afterwards the operator may have collapsed it
        emit signalExpandPollingNode(indexOf(task));
}

void ModelPollingTask::delPollSetting(const QString &taskId)
{
    polling_node *task = nullptr;
    if (!GetModeIndexById(task, taskId).isValid())
        return;
    polling_node *const store = task->parent;
    // Taken off while the task node still exists; removing it ends its life.
    store->info.cameraCount -= task->info.cameraCount;
    removeChildren(store, task->position, 1);
    const LayoutChange change(this);
    // The tasks after the removed one have moved up, so their row numbers are brought into line
    // with their positions.
    for (const auto &remaining : store->children)
        remaining->row = remaining->position;
}

void ModelPollingTask::updateDeviceName(const QString &deviceId, const QString &name)
{
    const LayoutChange change(this);
    // The same camera may belong to several tasks, so the search does not stop at the first match.
    for (const auto &store : childrenOf(nullptr)) {
        for (const auto &task : store->children) {
            for (const auto &camera : task->children) {
                if (camera->info.deviceId == deviceId)
                    camera->info.name = name;
            }
        }
    }
}

bool ModelPollingTask::isEmpty() const
{
    const Nodes &stores = childrenOf(nullptr);
    // std::all_of is true for an empty range, so a tree without an organisation counts as empty
    // too.
    return std::all_of(stores.begin(), stores.end(), [](const auto &store) { return store->children.empty(); });
}

QModelIndex ModelPollingTask::GetModeIndexByStoreId(polling_node *&node, const QString &storeId) const
{
    // Only logged; the search still runs and finds nothing. The first setPollSettings on an empty
    // tree passes here as well, so the entry need not mean a failure.
    if (rowCount() == 0)
        Log::error("ModelPollingTask::GetModeIndexByStoreId", "{} item is empty, StoreId is {}", __LINE__,
                   storeId.toStdString());
    return findIndex(node, {StoreLevel, storeId});
}

QModelIndex ModelPollingTask::GetModeIndexById(polling_node *&node, const QString &taskId) const
{
    if (rowCount() == 0)
        Log::error("ModelPollingTask::GetModeIndexById", "{} item is empty, Id is {}", __LINE__, taskId.toStdString());
    return findIndex(node, {TaskLevel, taskId});
}

ModelPollingTask::Key ModelPollingTask::keyOf(const polling_node &node) const
{
    // With the level in the key, an organisation and a task that share an id are not confused.
    return {node.level, node.info.kind == ROW_DEVICE ? node.info.deviceId : node.info.id};
}
