#include "core/models/ModelDevList.h"

#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "records/DeviceMgr.h"

namespace {

DEVICE_ITEM_INFO rowInfo(const QString &name, const QString &deviceId = {})
{
    DEVICE_ITEM_INFO info;
    info.name = name;
    info.deviceId = deviceId;
    return info;
}

} // namespace

ModelDevList::ModelDevList(QObject *parent) : ModelTree(parent)
{
    ResetSections();
}

QVariant ModelDevList::data(const QModelIndex &index, int role) const
{
    return index.isValid() && role == Qt::ToolTipRole ? device_node::of(index)->info.name : QVariant();
}

void ModelDevList::ResetSections()
{
    resetTree({rowInfo(tr("Organization")), rowInfo(tr("CurrentLevelDevice"))});
}

void ModelDevList::SetOrganizationCount(const QString &count)
{
    device_node *const currentLevel = childrenOf(nullptr).back().get();
    beginResetModel();
    nameOrganizationSection(count);
    detach(currentLevel, 0, int(currentLevel->children.size()));
    endResetModel();
}

void ModelDevList::UpdateOrganizationCount(const QString &count)
{
    nameOrganizationSection(count);
    emit dataChanged(index(0, 0), index(0, 0));
}

void ModelDevList::AppendDevices(const QModelIndex &parent, const iot::api::GetGroupDeviceListResp &reply)
{
    if (!parent.isValid())
        return;
    std::vector<DEVICE_ITEM_INFO> devices;
    for (const iot::api::GroupDeviceItem &item : reply.data()) {
        devices.push_back(rowInfo(QString::fromStdString(item.devicename()), QString::fromStdString(item.deviceid())));
        DeviceMgr::Instance()->GetDevice(devices.back().deviceId)->setDeviceToken(item.token().c_str());
    }
    placeDevices(parent, std::move(devices));
}

void ModelDevList::AppendStarCameras(const QModelIndex &parent, const iot::bms::GetStarCameraListResp &reply)
{
    if (!parent.isValid())
        return;
    std::vector<DEVICE_ITEM_INFO> devices;
    for (const iot::bms::DeviceInfo &camera : reply.data().resultlist())
        devices.push_back(rowInfo(QString::fromStdString(camera.cameraname())));
    placeDevices(parent, std::move(devices));
}

ModelDevList::Key ModelDevList::keyOf(const device_node &node) const
{
    return {node.info.kind, node.info.deviceId};
}

void ModelDevList::nameOrganizationSection(const QString &count)
{
    childrenOf(nullptr).front()->info.name = QStringLiteral("%1(%2)").arg(tr("Organization"), count);
}

void ModelDevList::placeDevices(const QModelIndex &parent, std::vector<DEVICE_ITEM_INFO> devices)
{
    replaceChildren(device_node::of(parent), std::move(devices));
    if (rowCount(parent) > 0)
        emit signalExpandStoreDevNode(parent);
}
