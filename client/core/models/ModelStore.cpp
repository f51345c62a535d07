/*
 * Fills a tree of branches, camera groups and cameras piece by piece as lists, counts and names
 * arrive. Lists of a branch go through placeItems, which chooses between cameras directly below
 * the branch and a group followed by child branches; arrangeCameras then counts, sorts and updates
 * check boxes. Updates work on all rows with an id, found by rowsOf, since search results may
 * repeat one. The flags isPartial and directCameras steer the counting, so they must be set before
 * cameras are arranged.
 */
#include "core/models/ModelStore.h"

#include "core/QvDataCore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "records/StoreMgr.h"

#include <Tervain/Logger.h>

#include <QCoreApplication>

#include <functional>

namespace {

bool hasContent(const QString &storeId)
{
    const QSharedPointer<StoreInfo> store = StoreMgr::Instance()->GetStore(storeId);
    return store->childCount != 0 || store->deviceCount != 0;
}

// A branch's own rows are more recent than the service's count, but some of them or their states may still be on their
// way. That count covers the child branches, too, so it does not fit a group.
int countOnline(const store_node &node)
{
    const STORE_ITEM_INFO &info = node.info;
    // Groups have no count to fall back on; -1 stands for unknown.
    const int known = info.type == NODE_BRANCH ? int(StoreMgr::Instance()->GetStore(info.storeId)->onlineCount) : -1;
    if (info.isPartial || (info.type == NODE_BRANCH && !info.directCameras))
        return known;
    int count = 0;
    for (const auto &camera : node.children) {
        const auto device = DeviceMgr::Instance()->GetDevice(camera->info.device.deviceId);
        // One awaited state makes the whole count unreliable. With two cameras online and a third
        // awaited, a branch shows the service's count and a group -1; once the third is known to
        // be offline, both show 2.
        if (device->isStateAwaited)
            return known;
        count += device->isOnline() != 0;
    }
    return count;
}

// How many rows its own cameras will have once all are loaded.
int expectedCameras(const QString &storeId)
{
    // With 90 cameras registered at this level and a limit of 64, 64 rows are expected.
    return std::min<int>(StoreMgr::Instance()->GetStore(storeId)->levelDeviceCount,
                         QvDataCore::Instance()->GetPollDeviceLimit());
}

// The row below which the branch's own cameras are; null when it has none.
store_node *cameraParent(store_node &branch)
{
    // Also keeps front() below from being called on a branch without rows.
    if (branch.info.directCameras || branch.children.empty())
        return branch.info.directCameras ? &branch : nullptr;
    store_node *const first = branch.children.front().get();
    // Looking at the first row is enough, because placeItems puts the group nowhere else.
    return first->info.type == NODE_GROUP ? first : nullptr;
}

STORE_ITEM_INFO foundBranch(const QJsonObject &item)
{
    STORE_ITEM_INFO info;
    info.storeId = GetJsonString(item, "id");
    info.name = GetJsonString(item, "name");
    info.deviceCount = GetJsonInt(item, "deviceCount");
    // Lets the row be opened although nothing is loaded below it yet.
    info.hasChildren = info.deviceCount != 0 || GetJsonInt(item, "childCount") != 0;
    return info;
}

STORE_ITEM_INFO foundCamera(const QJsonObject &item)
{
    STORE_ITEM_INFO info;
    info.type = NODE_CAMERA;
    // The camera sits below the search heading, so this id is its only tie to its branch.
    info.storeId = GetJsonString(item, "branchId");
    info.device.name = GetJsonString(item, "cameraName");
    info.device.deviceId = GetJsonString(item, "mac");
    return info;
}

} // namespace

void ModelStore::setModelType(int type)
{
    m_modelType = type;
}

void ModelStore::AppendBmsRootItems(const QString &storeId)
{
    STORE_ITEM_INFO root = rootInfo(storeId);
    root.checkState = initialCheckState();
    resetTree({root});
    // The permissions manager is one object for all models, so it holds the root that was set
    // last.
    JxPermissionsManager::Instance()->rootBranchId = root.storeId;
    Log::info("ModelStore::AppendBmsRootItems", "{}", root.storeId.toStdString());
}

void ModelStore::AppendBmsItems(const QString &strStroeId, const QVector<QString> &vtStoreIds,
                                const QVector<QString> &vtDeviceIds, bool bMore)
{
    const std::vector<store_node *> branches = rowsOf(NODE_BRANCH, strStroeId);
    if (branches.empty())
        return;
    // Several rows may show the branch and all are filled, but only the first is expanded.
    store_node *const shown = findNode({NODE_BRANCH, strStroeId});
    // Has to be read before placeItems, which sets isPartial to false.
    const bool wasPartial = shown->info.isPartial; // it was opened then, and the operator may have closed it since
    for (store_node *branch : branches)
        placeItems(branch, vtStoreIds, vtDeviceIds, bMore, false);
    Log::info("ModelStore::AppendBmsItems", "{}", strStroeId.toStdString());
    if (!shown->children.empty() && !wasPartial)
        emit signalExpandStoreNode(indexOf(shown));
}

// A branch without rows is laid out in full and marked partial. One that has rows only gets the
// cameras it lacks; its child branches are left alone.
void ModelStore::appendPage(const QString &storeId, const QVector<QString> &storeIds, const QVector<QString> &deviceIds)
{
    bool isNew = false;
    for (store_node *branch : rowsOf(NODE_BRANCH, storeId)) {
        if (branch->children.empty()) {
            placeItems(branch, storeIds, deviceIds, false, true);
            isNew = true;
        } else if (store_node *const parent = cameraParent(*branch)) {
            addCameras(parent, deviceIds);
        }
        // Shows the total to come while cameras are still loading: 20 rows with 64 expected show
        // 64. If the registry lags behind with 15, the 20 rows count. The parent is looked up
        // again because placeItems may just have created it.
        if (store_node *const parent = cameraParent(*branch); parent && branch->info.isPartial)
            parent->info.deviceCount = std::max(int(parent->children.size()), expectedCameras(storeId));
    }
    if (isNew)
        emit signalExpandStoreNode(indexOf(findNode({NODE_BRANCH, storeId})));
}

// Skips cameras that have a row already, so overlapping pages do no harm. Only existing rows are
// compared, so `deviceIds` itself must be free of repeats.
void ModelStore::addCameras(store_node *parent, const QVector<QString> &deviceIds)
{
    QSet<QString> known;
    for (const auto &camera : parent->children)
        known.insert(camera->info.device.deviceId);
    QVector<QString> added;
    std::copy_if(deviceIds.begin(), deviceIds.end(), std::back_inserter(added),
                 [&](const QString &deviceId) { return !known.contains(deviceId); });
    if (added.isEmpty())
        return;
    appendChildren(parent, cameraInfos(*parent, added));
    arrangeCameras(parent);
}

// Also before the online states have come, so that few rows jump then.
void ModelStore::arrangeCameras(store_node *parent)
{
    parent->info.onlineCount = countOnline(*parent);
    // With the default role the cameras stay in the order in which they were listed.
    if (QvDataCore::Instance()->GetDevSortRole() != DEV_SORT_DEFAULT)
        sortDeviceRows(parent);
    // Trees without check boxes have nothing to update.
    if (initialCheckState() != CHECK_NONE)
        updateCheckStates(parent);
}

void ModelStore::placeItems(store_node *branch, const QVector<QString> &storeIds, const QVector<QString> &deviceIds,
                            bool hasMore, bool isPartial)
{
    STORE_ITEM_INFO &info = branch->info;
    takePresentName(info);
    info.isPartial = isPartial;
    // True only for cameras without child branches. Cameras a and b alone become two rows of the
    // branch; with a child branch x, the rows are a group holding a and b, then x. With neither,
    // the branch ends up without rows.
    info.directCameras = storeIds.isEmpty() && !deviceIds.isEmpty();
    if (info.directCameras) {
        info.checkState = initialCheckState();
        // Counts the ids at hand; for a partial branch appendPage raises it to the expected total
        // afterwards.
        info.deviceCount = deviceIds.size();
        info.hasChildren = 1;
        info.moreCameras = hasMore;
        mergeChildren(branch, cameraInfos(*branch, deviceIds));
        arrangeCameras(branch);
    } else {
        // Here the total comes from the registry, as the rows at hand do not cover the cameras of
        // the child branches.
        info.deviceCount = branchInfo(info.storeId).deviceCount;
        info.hasChildren = hasContent(info.storeId);
        std::vector<STORE_ITEM_INFO> rows;
        if (!deviceIds.isEmpty()) {
            rows.push_back(groupInfo(info.storeId, hasMore));
            // Set before fillGroup runs, so that countOnline reports an unfinished group as
            // unknown instead of counting part of it.
            rows.back().isPartial = isPartial;
        }
        for (const QString &storeId : storeIds) {
            rows.push_back(branchInfo(storeId));
            rows.back().hasChildren = hasContent(storeId);
        }
        placeRows(branch, std::move(rows));
        // The group was pushed first, so it is the front row once placeRows is done.
        if (!deviceIds.isEmpty())
            fillGroup(branch->children.front().get(), deviceIds, hasMore);
    }
}

// A changed number of rows replaces them all, and what was loaded below them is lost. With the
// same number the rows are merged, so if one of three child branches is swapped for another, the
// other two keep their state.
void ModelStore::placeRows(store_node *branch, std::vector<STORE_ITEM_INFO> rows)
{
    if (rows.size() != branch->children.size()) {
        replaceChildren(branch, std::move(rows));
        return;
    }
    // A child branch that stays keeps its counters, its check box and its sub-tree.
    QHash<QString, const store_node *> formerBranches;
    for (const auto &child : branch->children) {
        if (child->info.type == NODE_BRANCH)
            formerBranches.insert(child->info.storeId, child.get());
    }
    for (STORE_ITEM_INFO &row : rows) {
        // A branch that is new here gives null and keeps its fresh values. The group row is left
        // out too, since fillGroup sets it afterwards.
        const store_node *const former = row.type == NODE_BRANCH ? formerBranches.value(row.storeId) : nullptr;
        if (!former)
            continue;
        // The row takes over the former state, and only name, total and expandability come from
        // the registry's fresh values.
        const STORE_ITEM_INFO fresh = std::exchange(row, former->info);
        row.name = fresh.name;
        row.deviceCount = fresh.deviceCount;
        // A branch whose rows are loaded stays expandable even if the registry reports no content.
        row.hasChildren = fresh.hasChildren || !former->children.empty();
    }
    // Must come last: the pointers in formerBranches lead to nodes that the merge may change.
    mergeChildren(branch, std::move(rows));
}

void ModelStore::AppendBmsBranchCameraList(const QString &strStroeId, const QVector<QString> &vtDeviceIds, bool bMore)
{
    for (store_node *group : rowsOf(NODE_GROUP, strStroeId)) {
        // The list is complete now, and countOnline gives -1 for a partial group, so this precedes
        // fillGroup.
        group->info.isPartial = false;
        fillGroup(group, vtDeviceIds, bMore);
    }
}

void ModelStore::fillGroup(store_node *group, const QVector<QString> &deviceIds, bool hasMore)
{
    group->info.moreCameras = hasMore;
    // Set for an empty list as well, so a group without cameras counts as loaded.
    group->info.camerasLoaded = true;
    group->info.hasChildren = !deviceIds.isEmpty();
    group->info.deviceCount = deviceIds.size();
    mergeChildren(group, cameraInfos(*group, deviceIds));
    arrangeCameras(group);
    Log::info("ModelStore::AppendBmsBranchCameraList", "{}", group->info.storeId.toStdString());
}

void ModelStore::UpdateStoreStatus(const QString &strStroeId)
{
    // A branch's cameras are below its group or directly below the branch. Both are tried, and
    // updateStatus passes over the one that does not hold them.
    for (const int type : {NODE_GROUP, NODE_BRANCH}) {
        for (store_node *node : rowsOf(type, strStroeId))
            updateStatus(node);
    }
}

void ModelStore::updateStatus(store_node *node)
{
    // The children of other branches are a group or branches, which must not be counted or sorted
    // as cameras.
    if (node->children.empty() || (node->info.type == NODE_BRANCH && !node->info.directCameras))
        return;

    const LayoutChange change(this);
    arrangeCameras(node);
    Log::info("ModelStore::UpdateStoreStatus", "{}", node->info.storeId.toStdString());
}

void ModelStore::UpdateDeviceOnlineCount(const QString &storeId, const QString &reply)
{
    // Into the registry first: the rows of the child branches may come later.
    const QJsonObject counts = GetJsonObject(JsonObjectFromString(reply), "data");
    QJsonArray all = GetJsonArray(counts, "subOrgList");
    // The service's entry for the branch itself is used only if it names the branch that was asked
    // for.
    if (const QJsonObject own = GetJsonObject(counts, "orgData"); GetJsonString(own, "branchId") == storeId)
        all.append(own);
    for (const QJsonValue &item : qAsConst(all))
        StoreMgr::Instance()->GetStore(item["branchId"].toString())->onlineCount = GetJsonInt(item.toObject(), "value");

    const std::vector<store_node *> branches = rowsOf(NODE_BRANCH, storeId);
    if (branches.empty())
        return;
    const LayoutChange change(this);
    for (store_node *branch : branches) {
        // The service's number is not copied directly: if it says 7 while a fully loaded branch
        // has 5 cameras online, 5 is shown.
        branch->info.onlineCount = countOnline(*branch);
        for (const auto &child : branch->children) {
            if (child->info.type == NODE_BRANCH)
                child->info.onlineCount = countOnline(*child);
        }
    }
    Log::info("ModelStore::UpdateDeviceOnlineCount", "{}", storeId.toStdString());
}

void ModelStore::updateTotals(const QString &storeId)
{
    const std::vector<store_node *> branches = rowsOf(NODE_BRANCH, storeId);
    if (branches.empty())
        return;
    const auto takeTotal = [](store_node &node) {
        // Groups and branches with direct cameras keep the count of their own list.
        if (node.info.type != NODE_BRANCH || node.info.directCameras) // these count their rows
            return;
        node.info.deviceCount = branchInfo(node.info.storeId).deviceCount;
        node.info.hasChildren = hasContent(node.info.storeId) || !node.children.empty();
    };
    const LayoutChange change(this);
    for (store_node *branch : branches) {
        takeTotal(*branch);
        for (const auto &child : branch->children)
            takeTotal(*child);
    }
}

QStringList ModelStore::branchesCounting(const QString &storeId) const
{
    QStringList ids;
    store_node *branch = nullptr;
    // Leaves `branch` null when the id is not found, so the loop below does not run.
    GetModeIndexByStoreId(branch, storeId, NODE_BRANCH);
    // Walks up to the root and prepends: for B below A below root, the result is root, A, B.
    for (; branch; branch = branch->parent)
        ids.prepend(branch->info.storeId);
    if (!ids.isEmpty())
        return ids;

    // Goes down only through branches whose child branches are loaded, each parent before its
    // children. It is a std::function because a lambda cannot call itself by name.
    const std::function<void(const store_node &)> addLoaded = [&](const store_node &node) {
        if (node.info.type != NODE_BRANCH || node.info.directCameras || node.children.empty())
            return;
        ids.append(node.info.storeId);
        for (const auto &child : node.children)
            addLoaded(*child);
    };
    for (const auto &root : childrenOf(nullptr))
        addLoaded(*root);
    return ids;
}

void ModelStore::removeDevice(const QString &deviceId)
{
    store_node *camera = nullptr;
    // Each pass removes the row it found, so the search ends when none is left.
    while (GetModeIndexByDeviceId(camera, deviceId).isValid()) { // search results may show it twice
        store_node *const parent = camera->parent;
        removeChildren(parent, camera->position, 1);
        // Only these parents count their own rows. A search heading holds cameras too but has no
        // such count.
        if (parent && (parent->info.type == NODE_GROUP || parent->info.directCameras)) {
            // The parent was kept before the removal, since the camera node is gone by now. The
            // online count is taken from the remaining rows.
            --parent->info.deviceCount;
            parent->info.onlineCount = countOnline(*parent);
        }
    }
}

void ModelStore::updateDeviceName(const QString &deviceId, const QString &name)
{
    for (store_node *camera : rowsOf(NODE_CAMERA, deviceId)) {
        camera->info.device.name = name;
        emit dataChanged(indexOf(camera), indexOf(camera));
    }
}

void ModelStore::setSearchResultInfo(const QString &reply)
{
    const QJsonObject found = GetJsonObject(JsonObjectFromString(reply), "data");
    std::vector<STORE_ITEM_INFO> branches, cameras;
    for (const QJsonValue &item : GetJsonArray(found, "branchList"))
        branches.push_back(foundBranch(item.toObject()));
    for (const QJsonValue &item : GetJsonArray(found, "cameraList"))
        cameras.push_back(foundCamera(item.toObject()));

    // Has to be complete before resetTree, which builds the root from it.
    STORE_ITEM_INFO heading;
    heading.hasChildren = !branches.empty() || !cameras.empty();
    heading.name = heading.hasChildren ? tr("search results") : tr("no results found...");
    resetTree({heading});
    store_node *const root = childrenOf(nullptr).front().get();
    // Branches come first, then cameras, all directly below the heading rather than nested in each
    // other.
    appendChildren(root, std::move(branches));
    appendChildren(root, std::move(cameras));
    emit signalExpandStoreNode(indexOf(root));
}

void ModelStore::clearModel()
{
    resetTree();
}

QModelIndex ModelStore::GetModeIndexByStoreId(store_node *&node, const QString &storeId, int type) const
{
    return lookUp(node, type, storeId, "ModelStore::GetModeIndexByStoreId");
}

QModelIndex ModelStore::GetModeIndexByDeviceId(store_node *&node, const QString &deviceId) const
{
    return lookUp(node, NODE_CAMERA, deviceId, "ModelStore::GetModeIndexByDeviceId");
}

// All rows of that branch, group or camera.
std::vector<store_node *> ModelStore::rowsOf(int type, const QString &id) const
{
    // An id without a row gives an empty list, so callers can loop over the result without a check
    // of their own.
    store_node *node = nullptr;
    const QModelIndex index =
        type == NODE_CAMERA ? GetModeIndexByDeviceId(node, id) : GetModeIndexByStoreId(node, id, type);
    return index.isValid() ? findNodes({type, id}) : std::vector<store_node *>();
}

int ModelStore::initialCheckState() const
{
    // CHECK_NONE means rows without a check box; only the source trees of the polling and label
    // editors have them.
    return m_modelType == PollingSource || m_modelType == LabelSource ? CHECK_UNTICKED : CHECK_NONE;
}

std::vector<STORE_ITEM_INFO> ModelStore::cameraInfos(const store_node &parent, const QVector<QString> &deviceIds) const
{
    // One template for all rows: the branch id, parent name and check state are shared, and only
    // device id and name change in the loop.
    STORE_ITEM_INFO camera;
    camera.type = NODE_CAMERA;
    camera.storeId = parent.info.storeId;
    camera.name = parent.info.name;
    camera.device.checkState = initialCheckState();
    std::vector<STORE_ITEM_INFO> cameras;
    for (const QString &deviceId : deviceIds) {
        camera.device.deviceId = deviceId;
        camera.device.name = DeviceMgr::Instance()->GetDevice(deviceId)->getDeviceName();
        cameras.push_back(camera);
    }
    return cameras;
}

STORE_ITEM_INFO ModelStore::groupInfo(const QString &storeId, bool hasMore) const
{
    STORE_ITEM_INFO group;
    group.type = NODE_GROUP;
    // Uses the translation context ModelDevList, so the text is looked up there and not under this
    // class.
    group.name = QCoreApplication::translate("ModelDevList", "CurrentLevelDevice");
    // The group shares its id with its branch, so a search by id needs the type as well.
    group.storeId = storeId;
    group.hasChildren = 1;
    group.moreCameras = hasMore;
    group.checkState = initialCheckState();
    return group;
}
