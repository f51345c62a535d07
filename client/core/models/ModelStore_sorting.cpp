#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "records/DeviceMgr.h"
#include "records/StoreMgr.h"

// The order of the cameras below a branch.

namespace {

// Cameras with a lower rank come first; ranks are compared element by element.
using Rank = std::vector<int>;

Rank rankByLabels(const DeviceInfo &device, const QVariantList &labelOrder)
{
    const QVariantList labels = device.GetLabelList();
    Rank rank;
    for (const QVariant &label : labelOrder) {
        const auto isSameLabel = [&label](const QVariant &own) { return own.toInt() == label.toInt(); };
        rank.push_back(std::none_of(labels.begin(), labels.end(), isSameLabel));
    }
    return rank;
}

} // namespace

void ModelStore::sortDeviceRows(store_node *node)
{
    const auto isCamera = [](const auto &child) { return child->info.type == NODE_CAMERA; };
    if (!node || node->children.empty() || !std::all_of(node->children.begin(), node->children.end(), isCamera))
        return;
    const QvDataCore *const dataCore = QvDataCore::Instance();
    const int role = dataCore->GetDevSortRole();
    const QVariantList labelOrder = role == DEV_SORT_LABEL
                                        ? StoreMgr::Instance()->GetStore(dataCore->GetManagerOrgId())->GetLabelList()
                                        : QVariantList();

    // Other threads change the records at any time, so the sort compares copies.
    std::vector<Rank> ranks(node->children.size());
    for (const auto &camera : node->children) {
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(camera->info.device.deviceId);
        camera->info.device.name = device->getDeviceName();
        if (role == DEV_SORT_DEFAULT)
            ranks[camera->position] = {camera->row};
        else if (role == DEV_SORT_ONLINE)
            ranks[camera->position] = {!device->isOnline() && !device->isStateAwaited};
        else
            ranks[camera->position] = rankByLabels(*device, labelOrder);
    }
    sortChildren(node,
                 [&ranks](const store_node &a, const store_node &b) { return ranks[a.position] < ranks[b.position]; });
}

void ModelStore::notifySortRoleChange()
{
    if (rowCount() == 0)
        return;
    const LayoutChange change(this);
    sortAllBelow(childrenOf(nullptr).front().get());
}

void ModelStore::sortAllBelow(store_node *node)
{
    if (node->info.type == NODE_GROUP || node->info.directCameras) {
        sortDeviceRows(node);
        return;
    }
    for (const auto &child : node->children)
        sortAllBelow(child.get());
}
