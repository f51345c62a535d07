/*
 * Ticks and unticks cameras while keeping the rows' check states, their group's state and the data
 * core's list of checked devices in step. toggleInTree and removeTickedRows work on a copy of that
 * list and store it back once it is complete. The functions for the list beside the tree change
 * only the ticks of its own rows, and the choice stays as it is until removeTickedRows applies
 * them.
 */
#include "CameraTicks.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "records/DeviceMgr.h"

namespace cameraticks {

namespace {

struct Rules
{
    int limit;
    bool excludesSensors;
};

// False when the list is full.
bool tick(DEVICE_ITEM_INFO &camera, QStringList &chosen, const Rules &rules)
{
    // A row that is ticked, disabled or without a box counts as a success, so that a group goes on
    // to its next camera.
    if (camera.checkState != CHECK_UNTICKED)
        return true;
    if (rules.excludesSensors && isSensor(DeviceMgr::Instance()->GetDevice(camera.deviceId)->type)) {
        camera.checkState = CHECK_DISABLED;
        return true;
    }
    // A device that is already chosen takes no further room. With a limit of 2 and A and B chosen,
    // an unticked row of A still gets its tick, while one of C is refused.
    if (!chosen.contains(camera.deviceId)) {
        if (chosen.size() >= rules.limit)
            return false;
        chosen.append(camera.deviceId);
    }
    camera.checkState = CHECK_TICKED;
    return true;
}

void untick(DEVICE_ITEM_INFO &camera, QStringList &chosen)
{
    if (camera.checkState != CHECK_TICKED)
        return;
    camera.checkState = CHECK_UNTICKED;
    chosen.removeOne(camera.deviceId);
}

void refreshBranchCheckState(store_node *group)
{
    if (!group || group->info.type != NODE_GROUP || group->info.checkState == CHECK_DISABLED)
        return;
    // Only an unticked camera makes the group incomplete. One ticked camera beside a disabled
    // sensor gives a ticked group, since the sensor can never be ticked.
    const bool isIncomplete = std::any_of(group->children.begin(), group->children.end(), [](const auto &camera) {
        return camera->info.device.checkState == CHECK_UNTICKED;
    });
    group->info.checkState = isIncomplete ? CHECK_UNTICKED : CHECK_TICKED;
}

// False when the list has become full before all cameras were ticked.
bool toggle(store_node &node, QStringList &chosen, const Rules &rules)
{
    bool hasRoom = true;
    if (node.info.type == NODE_CAMERA) {
        if (node.info.device.checkState == CHECK_TICKED)
            untick(node.info.device, chosen);
        else if (!tick(node.info.device, chosen, rules))
            return false;
        refreshBranchCheckState(node.parent);
    } else if (node.info.type == NODE_GROUP && node.info.checkState == CHECK_UNTICKED) {
        node.info.checkState = CHECK_TICKED;
        // After the first refusal the && skips the remaining cameras, which stay unticked.
        for (const auto &camera : node.children)
            hasRoom = hasRoom && tick(camera->info.device, chosen, rules);
    } else if (node.info.type == NODE_GROUP && node.info.checkState == CHECK_TICKED) {
        node.info.checkState = CHECK_UNTICKED;
        for (const auto &camera : node.children)
            untick(camera->info.device, chosen);
    }
    return hasRoom;
}

void repaintRows(ModelStore &model)
{
    // The rows stay where they are. The pair of signals makes the views draw them again without a
    // model reset, which would lose the expanded branches and the selection.
    emit model.layoutAboutToBeChanged();
    emit model.layoutChanged();
}

DEVICE_ITEM_INFO &cameraAt(const ModelStore &list, int row)
{
    return store_node::of(list.index(row, 0))->info.device;
}

} // namespace

bool toggleInTree(ModelStore &tree, const QModelIndex &index, int limit)
{
    if (!index.isValid())
        return true;
    QStringList chosen = QvDataCore::Instance()->GetCheckedDeviceIds();
    const bool hasRoom = toggle(*store_node::of(index), chosen, {limit, tree.modelType() == ModelStore::PollingSource});
    QvDataCore::Instance()->SetCheckedDeviceIds(chosen);
    repaintRows(tree);
    return hasRoom;
}

void listChosen(ModelStore &list)
{
    list.resetDeviceList({}, ModelStore::CheckedDevices);
}

void toggleRow(ModelStore &list, const QModelIndex &index)
{
    if (!index.isValid())
        return;
    int &state = store_node::of(index)->info.device.checkState;
    state = state == CHECK_TICKED ? CHECK_UNTICKED : CHECK_TICKED;
    repaintRows(list);
}

void setAllRows(ModelStore &list, bool isTicked)
{
    for (int row = 0; row < list.rowCount(); ++row)
        cameraAt(list, row).checkState = isTicked ? CHECK_TICKED : CHECK_UNTICKED;
    repaintRows(list);
}

int tickedRowCount(const ModelStore &list)
{
    QStringList ticked, unticked;
    list.getCheckedDeviceIds(ticked, unticked, ModelStore::SelectedList);
    return ticked.size();
}

void removeTickedRows(ModelStore &list, ModelStore &tree)
{
    QStringList removed, kept;
    list.getCheckedDeviceIds(removed, kept, ModelStore::SelectedList);
    if (removed.isEmpty())
        return;

    QStringList chosen = QvDataCore::Instance()->GetCheckedDeviceIds();
    for (const QString &deviceId : qAsConst(removed))
        chosen.removeOne(deviceId);
    // The ticks come off while the data core still has the former list, and go on again from the
    // new one. The copy in chosen was taken before, so it does not depend on what these calls do
    // to the core's list.
    tree.untickSelectedDevices();
    QvDataCore::Instance()->SetCheckedDeviceIds(chosen);
    tree.tickSelectedDevices();
    list.resetDeviceList(kept, ModelStore::GivenDevices);
}

} // namespace cameraticks
