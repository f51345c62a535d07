#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "records/DeviceMgr.h"

#include <QSet>

// The check boxes of the editors' source trees, and their flat lists of selected cameras.

namespace {

constexpr int listRowLevel = 2; // indents the rows like the cameras of a tree

int summaryOfChildren(const store_node &node)
{
    const bool hasUnticked = std::any_of(node.children.begin(), node.children.end(), [](const auto &child) {
        return child->info.device.checkState == CHECK_UNTICKED;
    });
    return hasUnticked ? CHECK_UNTICKED : CHECK_TICKED;
}

} // namespace

void ModelStore::updateCheckStates(store_node *node)
{
    const QStringList checkedList = QvDataCore::Instance()->GetCheckedDeviceIds();
    const QSet<QString> checked(checkedList.begin(), checkedList.end());
    int disabledCount = 0;
    for (const auto &child : node->children) {
        DEVICE_ITEM_INFO &device = child->info.device;
        // Sensors have no video to poll.
        if (m_modelType == PollingSource && isSensor(DeviceMgr::Instance()->GetDevice(device.deviceId)->type)) {
            device.checkState = CHECK_DISABLED;
            ++disabledCount;
        } else if (checked.contains(device.deviceId)) {
            device.checkState = CHECK_TICKED;
        } else if (m_modelType == LabelSource) {
            device.checkState = CHECK_UNTICKED;
        }
    }
    const bool hasNothingToTick = node->info.deviceCount == 0 || node->info.deviceCount == disabledCount;
    // The box of a group stands for all its cameras, so it can't be used before they are there.
    node->info.checkState = hasNothingToTick || node->info.isPartial ? CHECK_DISABLED : summaryOfChildren(*node);
}

void ModelStore::untickSelectedDevices()
{
    for (const QString &deviceId : QvDataCore::Instance()->GetCheckedDeviceIds()) {
        store_node *camera = nullptr;
        if (deviceId.isEmpty() || !GetModeIndexByDeviceId(camera, deviceId).isValid())
            continue;
        if (camera->info.device.checkState == CHECK_TICKED)
            camera->info.device.checkState = CHECK_UNTICKED;
        if (camera->parent)
            camera->parent->info.checkState = CHECK_UNTICKED;
    }
}

void ModelStore::tickSelectedDevices()
{
    const LayoutChange change(this);
    QSet<store_node *> parents;
    for (const QString &deviceId : QvDataCore::Instance()->GetCheckedDeviceIds()) {
        store_node *camera = nullptr;
        if (!GetModeIndexByDeviceId(camera, deviceId).isValid())
            continue;
        camera->info.device.checkState = CHECK_TICKED;
        if (camera->parent)
            parents.insert(camera->parent);
    }
    for (store_node *parent : qAsConst(parents))
        parent->info.checkState = summaryOfChildren(*parent);
}

void ModelStore::getCheckedDeviceIds(QStringList &ticked, QStringList &unticked, int type) const
{
    if (type != SelectedList || m_modelType != SelectedList)
        return;
    for (const auto &row : childrenOf(nullptr)) {
        const DEVICE_ITEM_INFO &device = row->info.device;
        if (device.checkState == CHECK_TICKED)
            ticked.append(device.deviceId);
        else if (device.checkState == CHECK_UNTICKED)
            unticked.append(device.deviceId);
    }
}

void ModelStore::resetDeviceList(const QStringList &deviceIds, int mode)
{
    const QStringList ids = mode == CheckedDevices ? QvDataCore::Instance()->GetCheckedDeviceIds() : deviceIds;
    std::vector<STORE_ITEM_INFO> rows = cameraInfos({}, ids.toVector());
    for (STORE_ITEM_INFO &row : rows) {
        row.listRow = true;
        row.device.checkState = CHECK_UNTICKED;
    }
    resetTree(std::move(rows), listRowLevel);
    announceLayoutChange();
}

void ModelStore::pollDevSort(const QModelIndex &index, DEV_SORT_ROLE_E move)
{
    const store_node *const node = store_node::of(index);
    if (!node || node->info.type != NODE_CAMERA || node->parent)
        return;
    const int from = node->position, last = rowCount() - 1;
    const QHash<int, int> targets = {
        {DEV_SORT_UP, from - 1}, {DEV_SORT_DOWN, from + 1}, {DEV_SORT_TOP, 0}, {DEV_SORT_BOTTOM, last}};
    const int to = qBound(0, targets.value(move, from), last);
    if (to != from) {
        beginResetModel();
        moveChild(nullptr, from, to);
        endResetModel();
    }
    announceLayoutChange();
}
