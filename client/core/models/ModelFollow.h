#pragma once

#include "core/models/ModelTree.h"

namespace iot::bms {
class GetStarCameraListResp;
}

// The cameras that the user follows: one group node with a row for each camera.
class ModelFollow : public ModelTree<follow_node>
{
    Q_OBJECT

public:
    using ModelTree::ModelTree;

    // Replaces the group's cameras. An empty id means the default group; another id than before replaces the group.
    void GetGroupDeviceList(const QString &groupId, const iot::bms::GetStarCameraListResp &resp);

    void ResetModel();

    // Both make the views lay out and paint their rows again; the second only when the device is in the group.
    void RefreshNode(const QModelIndex &index);
    void UpdateThumbnail(const QString &deviceId);
    void updateDeviceName(const QString &deviceId, const QString &name);

    QModelIndex GetModeIndexByGropuId(follow_node *&node, const QString &groupId) const;

signals:
    void signalExpandFollowNode(QModelIndex aIndex);

private:
    Key keyOf(const follow_node &node) const override;
};
