/*
 * Passes ticks in the camera tree and in the list of chosen cameras on to the cameraticks
 * functions, and keeps the box that selects all rows in line with the list.
 */
#include "WgtDeviceLabel.h"

#include "core/models/ModelStore.h"
#include "devicetree/organisation/CameraTicks.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "widgets/notices/CommonUi.h"

#include <QCheckBox>
#include <QPushButton>

// Choosing the cameras to label.

namespace {

constexpr int maxCamerasEver = 100;

} // namespace

void WgtDeviceLabel::onChangeStoreTreeCheckBox(QModelIndex aIndex)
{
    // The lower limit wins: 50 from the service stays 50, while 500 becomes 100.
    const int limit = std::min(m_limits.camerasPerUpdate, maxCamerasEver);
    if (!cameraticks::toggleInTree(*m_tree->GetModel(), aIndex, limit))
        ShowToast(ToastWarning, tr("Select up to %1 devices").arg(limit), nullptr);
    listChosenCameras();
}

// Always shows which cameras a confirmation would label.
void WgtDeviceLabel::listChosenCameras()
{
    cameraticks::listChosen(*m_pListModel);
    m_selectAll->setChecked(false);
}

void WgtDeviceLabel::onAddOrDelBtns()
{
    // Both buttons end up here; any sender but the add button means removal.
    if (sender() == m_pBtnAddDev)
        return listChosenCameras();
    if (cameraticks::tickedRowCount(*m_pListModel) == 0)
        return;
    cameraticks::removeTickedRows(*m_pListModel, *m_tree->GetModel());
    m_selectAll->setChecked(false);
}

void WgtDeviceLabel::onChangeListViewCheckBox(QModelIndex aIndex)
{
    cameraticks::toggleRow(*m_pListModel, aIndex);
    // Ticking the last unticked row also ticks the box for all, and unticking one row clears it.
    m_selectAll->setChecked(cameraticks::tickedRowCount(*m_pListModel) == m_pListModel->rowCount());
}

void WgtDeviceLabel::onSelectListViewAllDevice()
{
    cameraticks::setAllRows(*m_pListModel, m_selectAll->isChecked());
}
