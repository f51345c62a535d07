/*
 * Carries out the entries of a polling task's context menu. setModelIndex comes first and stores
 * the model and a copy of the task, on which the slots then work. Each action may stop at a
 * question during which the list is refreshed or the menu goes away, so the slots take what they
 * need into locals beforehand, then check their guard and look the task up again by id. Questions
 * about a running plan, and the change to a new one, are left to the functions of RunningPlan.h.
 */
#include "PopupPollingFeature.h"

#include "core/QvDataCore.h"
#include "core/models/ModelPollingTask.h"
#include "devicetree/polling/RunningPlan.h"
#include "devicetree/upcalls/MainWindow.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

namespace {

QString icon(const char *file)
{
    return QStringLiteral(":/VideoPolling/Assets/Image/VideoPolling/") + file;
}

// Keeps the order of the task. For cameras A, B and C with B offline, `onlineOnly` gives A and C;
// the result may be empty.
QVector<QString> camerasOf(const polling_node &task, bool onlineOnly)
{
    QVector<QString> deviceIds;
    for (const auto &camera : task.children) {
        if (!onlineOnly || DeviceMgr::Instance()->GetDevice(camera->info.deviceId)->isOnline())
            deviceIds.append(camera->info.deviceId);
    }
    return deviceIds;
}

} // namespace

PopupPollingFeature::PopupPollingFeature(QWidget *parent) : PanelMenu(parent)
{
    addEntry(PollAll, "pBtn_PollAll", tr("Polling in group"), icon("icon_yjlx 2.svg"),
             [this] { slotPollingInGroup(); });
    addEntry(Modify, "pBtn_ModifyPoll", tr("Modify polling"), icon("icon_bjed 2.svg"), [this] { slotModifyPoll(); });
    addEntry(Delete, "pBtn_DeletePoll", tr("Delete polling"), icon("icon_delete 2.svg"),
             [this] { slotDeletePolling(); });
    addEntry(PollOnline, "pBtn_PollOnline", tr("On line polling"), icon("icon_zaixlx 2.svg"),
             [this] { slotOnlinePolling(); });

    connect(this, &PopupPollingFeature::closeParentWidget, this, [this] { closeFrame(); });
    // Keeps m_isWallSettled up to date, which slotPolling checks before it starts a plan.
    connect(VideoPollManager::Instance(), &VideoPollManager::signalUpdatePollState, this,
            &PopupPollingFeature::slotUpdatePollState);
}

void PopupPollingFeature::setModelIndex(const QModelIndex &index)
{
    // Null for an index of another kind of model, and later when the model is destroyed; findTask
    // then finds nothing.
    m_model = qobject_cast<const ModelPollingTask *>(index.model());
    m_task = *polling_node::of(index);
    for (const int id : {PollAll, PollOnline})
        entry(id)->setEnabled(!m_task.children.empty()); // the cameras may still be on their way
}

// The node belongs to the model and may be gone after the next refresh, so look it up again after
// a question instead of keeping the pointer.
const polling_node *PopupPollingFeature::findTask(const QString &taskId) const
{
    polling_node *task = nullptr;
    if (m_model)
        m_model->GetModeIndexById(task, taskId);
    return task;
}

void PopupPollingFeature::slotPolling(PollingFeatureMenuType type)
{
    if (type != PollAll && type != PollOnline)
        return;
    // Taken before the first call that may wait, together with the copies below, as m_task can be
    // replaced by setModelIndex in the meantime.
    const RequestGuard guard(this);
    const QString taskId = m_task.info.id;
    const int interval = m_task.info.interval;
    const QVector<QString> deviceIds = camerasOf(m_task, type == PollOnline);
    if (!VideoManager::Instance()->checkViewPermission()) {
        emit closeParentWidget();
        return;
    }
    // The menu stays open in this case, so the operator can choose the entry again once the
    // cameras have been switched.
    if (!m_isWallSettled)
        return ShowToast(ToastWarning, tr("Task not end,Please try again later"), nullptr);
    VideoManager::Instance()->checkTryToView();
    if (deviceIds.isEmpty() || !findTask(taskId)) { // a running plan must not be stopped for nothing
        emit closeParentWidget();
        return ShowToast(ToastWarning, tr("None of the cameras can be polled now"), mainwindow::widget());
    }
    // Consent alone ends nothing; the old plan runs on until startPlan replaces it. The guard is
    // tested after the answer and before members are used again.
    if (!mayStartPlan(tr("Warn"), tr("Whether to stop the current Loop plan and start a new Loop plan?")) ||
        !guard.isWanted())
        return;
    emit closeParentWidget();
    returnToLiveView();
    startPlan(deviceIds, interval, taskId);
}

void PopupPollingFeature::slotDeletePolling()
{
    const RequestGuard guard(this);
    const QString taskId = m_task.info.id;
    emit closeParentWidget();

    // Asks one question in either case. A running plan is stopped first, whichever task it belongs
    // to, and stopRunningPlan does the asking; otherwise a plain confirmation is enough.
    const bool isConfirmed =
        VideoPollManager::Instance()->isPolling()
            ? stopRunningPlan(tr("Warn"), tr("Whether to stop the current Loop plan task and delete the Loop plan?"))
            : ShowMessageBox(MessageWarning, tr("Delete poll"), tr("Whether to delete the Loop plan?"),
                             mainwindow::widget()) == MessageConfirmed;
    // The task may have vanished from the list while the question was open; then there is nothing
    // left to delete.
    if (!isConfirmed || !guard.isWanted() || !findTask(taskId))
        return;
    QvStatus status = 0;
    // The lambda writes to the local `status` by reference, so this relies on RunTaskInside
    // returning only after the lambda has ended.
    RunTaskInside(tr("Deleting…"), panel(),
                  [&] { status = QvDataCore::Instance()->RequestPollDelPollSetting(taskId); });
    if (status != 0 && guard.isWanted())
        ShowToast(ToastError, tr("The polling task could not be deleted, please try again"), mainwindow::widget());
}

void PopupPollingFeature::slotModifyPoll()
{
    const RequestGuard guard(this);
    const QString taskId = m_task.info.id;
    // Without a running plan this returns true at once and no question appears.
    if (!stopRunningPlan(tr("Warn"), tr("Whether to stop the current Loop plan task and modify the Loop plan?")) ||
        !guard.isWanted())
        return;

    emit closeParentWidget();
    // The task is looked up only now, so the editor gets its current name. The name is copied
    // because a refresh may drop the node while the editor is in use.
    if (const polling_node *task = findTask(taskId))
        mainwindow::editPollingTask(taskId, QString(task->info.name));
}
