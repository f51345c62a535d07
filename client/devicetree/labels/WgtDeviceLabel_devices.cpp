#include "WgtDeviceLabel.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "widgets/notices/CommonUi.h"

#include <QCheckBox>
#include <QPushButton>

// Choosing the cameras to label. The choice is the data core's checked-device list; the tree shows it as ticks. The
// list beside the tree is for reviewing it, and its own ticks mark the rows to be removed.

namespace {

constexpr int mostCamerasEver = 100;

// False when the list is full.
bool tick(DEVICE_ITEM_INFO &camera, QStringList &chosen, int limit)
{
    if (camera.checkState != CHECK_UNTICKED)
        return true;
    if (!chosen.contains(camera.deviceId)) {
        if (chosen.size() >= limit)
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

void updateGroupCheckState(store_node *group)
{
    if (!group || group->info.type != NODE_GROUP || group->info.checkState == CHECK_DISABLED)
        return;
    const bool isIncomplete = std::any_of(group->children.begin(), group->children.end(), [](const auto &camera) {
        return camera->info.device.checkState == CHECK_UNTICKED;
    });
    group->info.checkState = isIncomplete ? CHECK_UNTICKED : CHECK_TICKED;
}

// False when the list has become full before all cameras were ticked.
bool toggle(store_node &node, QStringList &chosen, int limit)
{
    bool hasRoom = true;
    if (node.info.type == NODE_CAMERA) {
        if (node.info.device.checkState == CHECK_TICKED)
            untick(node.info.device, chosen);
        else if (!tick(node.info.device, chosen, limit))
            return false;
        updateGroupCheckState(node.parent);
    } else if (node.info.type == NODE_GROUP && node.info.checkState == CHECK_UNTICKED) {
        node.info.checkState = CHECK_TICKED;
        for (const auto &camera : node.children)
            hasRoom = hasRoom && tick(camera->info.device, chosen, limit);
    } else if (node.info.type == NODE_GROUP && node.info.checkState == CHECK_TICKED) {
        node.info.checkState = CHECK_UNTICKED;
        for (const auto &camera : node.children)
            untick(camera->info.device, chosen);
    }
    return hasRoom;
}

void repaintRows(ModelStore &model)
{
    emit model.layoutAboutToBeChanged();
    emit model.layoutChanged();
}

DEVICE_ITEM_INFO &cameraAt(const ModelStore &list, int row)
{
    return store_node::of(list.index(row, 0))->info.device;
}

} // namespace

void WgtDeviceLabel::onChangeStoreTreeCheckBox(QModelIndex aIndex)
{
    if (!aIndex.isValid())
        return;
    const int limit = std::min(m_limits.camerasPerUpdate, mostCamerasEver);
    QStringList chosen = QvDataCore::GetInstance()->GetCheckedDeviceIds();
    const bool hasRoom = toggle(*store_node::of(aIndex), chosen, limit);
    QvDataCore::GetInstance()->SetCheckedDeviceIds(chosen);
    repaintRows(*m_tree->GetModel());
    if (!hasRoom)
        ShowToast(ToastWarning, tr("Select up to %1 devices").arg(limit), nullptr);
}

void WgtDeviceLabel::onAddOrDelBtns()
{
    constexpr int fromCheckedDevices = 1;
    if (sender() != m_pBtnAddDev)
        return removeTickedRows();
    m_pListModel->resetDeviceList({}, fromCheckedDevices);
    m_selectAll->setChecked(false);
}

void WgtDeviceLabel::removeTickedRows()
{
    QStringList removed, kept;
    m_pListModel->getCheckedDeviceIds(removed, kept, ModelStore::SelectedList);
    if (removed.isEmpty())
        return;

    QStringList chosen = QvDataCore::GetInstance()->GetCheckedDeviceIds();
    for (const QString &deviceId : qAsConst(removed))
        chosen.removeOne(deviceId);
    m_tree->GetModel()->untickSelectedDevices();
    QvDataCore::GetInstance()->SetCheckedDeviceIds(chosen);
    m_tree->GetModel()->tickSelectedDevices();
    m_pListModel->resetDeviceList(kept, 0);
    m_selectAll->setChecked(false);
}

void WgtDeviceLabel::onChangeListViewCheckBox(QModelIndex aIndex)
{
    if (!aIndex.isValid())
        return;
    int &state = store_node::of(aIndex)->info.device.checkState;
    state = state == CHECK_TICKED ? CHECK_UNTICKED : CHECK_TICKED;
    repaintRows(*m_pListModel);

    QStringList ticked, unticked;
    m_pListModel->getCheckedDeviceIds(ticked, unticked, ModelStore::SelectedList);
    m_selectAll->setChecked(unticked.isEmpty());
}

void WgtDeviceLabel::onSelectListViewAllDevice()
{
    for (int row = 0; row < m_pListModel->rowCount(); ++row)
        cameraAt(*m_pListModel, row).checkState = m_selectAll->isChecked() ? CHECK_TICKED : CHECK_UNTICKED;
    repaintRows(*m_pListModel);
}
