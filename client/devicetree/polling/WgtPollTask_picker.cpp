// Choosing the cameras of a polling task and putting them in order.

#include "devicetree/polling/WgtPollTask.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/organisation/CameraTicks.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "widgets/notices/CommonUi.h"

#include <QCheckBox>
#include <QPushButton>

void WgtPollTask::slotChangePollCheckBox(QModelIndex index)
{
    const int limit = QvDataCore::Instance()->GetPollDeviceLimit();
    // A false result means that the limit kept the camera from being ticked, and the user is told
    // the limit.
    if (!cameraticks::toggleInTree(*m_tree->GetModel(), index, limit))
        ShowToast(ToastWarning, tr("Select up to %1 devices").arg(limit), nullptr);
}

void WgtPollTask::slotPushOrPullBtns(QAbstractButton *pSender)
{
    // The add button and the arrow both end up here.
    if (pSender != m_pBtnDelDev)
        return listCheckedDevices();
    cameraticks::removeTickedRows(*m_listModel, *m_tree->GetModel());
    // The ticked rows are gone, so a tick for all rows would no longer be true.
    m_selectAll->setChecked(false);
    updateDelButtonState();
}

void WgtPollTask::listCheckedDevices()
{
    cameraticks::listChosen(*m_listModel);
    m_selectAll->setChecked(false);
    updateDelButtonState();
}

void WgtPollTask::slotChangeDevListCheckBox(QModelIndex index)
{
    cameraticks::toggleRow(*m_listModel, index);
    // With three rows, ticking the last one sets the box, and clearing any of them unsets it.
    m_selectAll->setChecked(cameraticks::tickedRowCount(*m_listModel) == m_listModel->rowCount());
    updateDelButtonState();
}

void WgtPollTask::slotSelectAllDevice()
{
    // The box has already changed when clicked arrives, so its state is the one wanted for the
    // rows.
    cameraticks::setAllRows(*m_listModel, m_selectAll->isChecked());
    updateDelButtonState();
}

void WgtPollTask::updateDelButtonState()
{
    m_pBtnDelDev->setEnabled(cameraticks::tickedRowCount(*m_listModel) > 0);
}

void WgtPollTask::slotPollDevSort(QModelIndex index, DEV_SORT_ROLE_E sortType)
{
    m_listModel->pollDevSort(index, sortType);
}
