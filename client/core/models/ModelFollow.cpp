#include "core/models/ModelFollow.h"

#include "cloudapi/schema/BmsStarApi.pb.h"

#include <Tervain/Logger.h>

void ModelFollow::GetGroupDeviceList(const QString &groupId, const iot::bms::GetStarCameraListResp &resp)
{
    const QString id = groupId.isEmpty() ? tr("Default group") : groupId;
    follow_node *group = nullptr;
    if (!GetModeIndexByGropuId(group, id).isValid()) {
        FOLLOW_ITEM_INFO info;
        info.name = tr("Default group");
        info.groupId = id;
        info.expanded = 1;
        resetTree({info});
        group = childrenOf(nullptr).front().get();
    }

    std::vector<FOLLOW_ITEM_INFO> devices;
    for (const iot::bms::DeviceInfo &camera : resp.data().resultlist()) {
        FOLLOW_ITEM_INFO &device = devices.emplace_back();
        device.kind = ROW_DEVICE;
        device.name = QString::fromStdString(camera.cameraname());
        device.deviceId = QString::fromStdString(camera.mac());
    }
    replaceChildren(group, std::move(devices));
    if (!group->children.empty())
        emit signalExpandFollowNode(indexOf(group));
}

void ModelFollow::ResetModel()
{
    resetTree();
}

void ModelFollow::RefreshNode(const QModelIndex &)
{
    announceLayoutChange();
}

void ModelFollow::UpdateThumbnail(const QString &deviceId)
{
    if (findNode({ROW_DEVICE, deviceId}))
        announceLayoutChange();
}

void ModelFollow::updateDeviceName(const QString &deviceId, const QString &name)
{
    if (follow_node *camera = findNode({ROW_DEVICE, deviceId})) {
        camera->info.name = name;
        announceLayoutChange();
    }
}

QModelIndex ModelFollow::GetModeIndexByGropuId(follow_node *&node, const QString &groupId) const
{
    if (rowCount() == 0)
        Log::error("ModelFollow::GetModeIndexByGropuId", "{} item is empty, GropuId is {}", __LINE__,
                   groupId.toStdString());
    return findIndex(node, {ROW_GROUP, groupId});
}

ModelFollow::Key ModelFollow::keyOf(const follow_node &node) const
{
    return node.info.kind == ROW_GROUP ? Key(ROW_GROUP, node.info.groupId) : Key(ROW_DEVICE, node.info.deviceId);
}
