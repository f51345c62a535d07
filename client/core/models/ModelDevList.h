#pragma once

#include "core/models/ModelTree.h"

namespace iot::api {
class GetGroupDeviceListResp;
}
namespace iot::bms {
class GetStarCameraListResp;
}

// A device tree with two fixed sections: the organisation, and the devices of the current level. No page shows it.
class ModelDevList : public ModelTree<device_node>
{
    Q_OBJECT

public:
    explicit ModelDevList(QObject *parent = nullptr);

    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;

    void ResetSections();

    // Both write the count behind the first section's name. The first also empties the second section.
    void SetOrganizationCount(const QString &count);
    void UpdateOrganizationCount(const QString &count);

    // Both replace the children of `parent`. The first also stores the devices' tokens in the registry.
    void AppendDevices(const QModelIndex &parent, const iot::api::GetGroupDeviceListResp &reply);
    void AppendStarCameras(const QModelIndex &parent, const iot::bms::GetStarCameraListResp &reply);

signals:
    void signalExpandStoreDevNode(QModelIndex aIndex);

private:
    Key keyOf(const device_node &node) const override;
    void nameOrganizationSection(const QString &count);
    void placeDevices(const QModelIndex &parent, std::vector<DEVICE_ITEM_INFO> devices);
};
