/*
 * Prepares the polling-task editor for an opening, stores what was entered, and keeps a draft when
 * the editor is hidden halfway. An opening goes on with the draft, empties the form, or fetches
 * the task and fills the data core's ticks, from which the list is copied. Confirming reads the
 * form once, compares the name with the service's list of tasks and then sends the cameras. Other
 * things can happen while a request runs, so guards are asked afterwards whether its result still
 * has a place to go.
 */
#include "devicetree/polling/WgtPollTask.h"

#include "core/QvDataCore.h"
#include "core/devices/SettingsSaves.h"
#include "core/managers/MgrNetPoll.h"
#include "core/managers/PollTaskCameras.h"
#include "core/models/ModelStore.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/upcalls/MainWindow.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/tools/SideBySide.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <QHideEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr int maxCameras = 10000; // in a task, far above any user's device limit

void refuse(const QString &reason)
{
    ShowToast(ToastWarning, reason, nullptr);
}

// Shown over the main window, because the editor may close right after the report.
void report(ToastType type, const QString &result)
{
    ShowToast(type, result, mainwindow::widget(), 5);
}

// Empty when there is no task of that name.
QString idOfTask(const QJsonObject &list, const QString &name)
{
    const QJsonObject task = pollTaskOfName(list, name);
    return task.isEmpty() ? QString() : QString::number(GetJsonInt(task, "id"));
}

// For settingsSaves.
QString saveKey(const QString &pollId)
{
    // A new task has no id yet, so the saves of new tasks share one key.
    return "polling task " + pollId;
}

// A missing or non-numeric id reads as 0 and so counts as lacking too.
bool lacksCameraId(const QJsonValue &camera)
{
    return camera["cameraId"].toInt() <= 0;
}

} // namespace

WgtPollTask::WgtPollTask(QWidget *parent) : QWidget(parent)
{
    makeForm();
    connect(this, &WgtPollTask::signalModifyPoll, m_name, &QLineEdit::setText);
    // Connected here, ahead of the slots that the owner connects later, so the flag is set before
    // such a slot hides the editor and hideEvent looks at it.
    connect(this, &WgtPollTask::signalClose, this, [this] { m_isClosing = true; });
}

WgtPollTask::Entries WgtPollTask::entries() const
{
    return {m_name->text(), QvDataCore::Instance()->GetCheckedDeviceIds(), listedCameras()};
}

void WgtPollTask::hideEvent(QHideEvent *event)
{
    // A spontaneous hide comes from the window system, as when the window is minimised. A disabled
    // confirm button means that a load or save is running, when the form is no basis for a draft.
    const bool isInterrupted = !event->spontaneous() && !m_isClosing && m_confirm->isEnabled();
    if (isInterrupted && entries() != m_loadedEntries)
        m_draft = Draft{RequestGuard(), QvDataCore::Instance()->GetCheckedDeviceIds()};
}

void WgtPollTask::setTitle(const QString &text)
{
    m_title->setText(text);
}

void WgtPollTask::initTask(int mode, QString pollId, QString pollName)
{
    m_tree->GetModel()->clearModel(); // its ticks belong to the former task
    m_isClosing = false;
    // Taking the draft out makes it serve one opening at most, whether it fits that opening or
    // not.
    const std::optional<Draft> draft = std::exchange(m_draft, std::nullopt);
    // Two empty ids match, so the draft of a new task can be continued as well.
    if (draft && draft->session.isWanted() && m_pollId == pollId) {
        QvDataCore::Instance()->SetCheckedDeviceIds(draft->tickedCameras);
    } else if (mode == NewTask) {
        QvDataCore::Instance()->SetCheckedDeviceIds({});
        showTask({}, {});
    } else if (mode == EditTask) {
        // The form stays disabled until showTask has filled it. The load uses the key under which
        // save() registers, which ties it to a save of the same task that is still running.
        const RequestGuard guard(this, m_requests);
        setBusy(true);
        // The tree is filled after the task here, not by the last line of this method, because the
        // ticks come from the task.
        return settingsSaves::loadAfter(saveKey(pollId), guard, [=] {
            if (!m_isClosing && loadTask(guard, pollId, pollName))
                loadRootBranch(m_tree->GetModel());
        });
    }
    loadRootBranch(m_tree->GetModel());
}

bool WgtPollTask::loadTask(const RequestGuard &guard, const QString &pollId, const QString &pollName)
{
    const int limit = QvDataCore::Instance()->GetPollDeviceLimit();
    std::optional<PollTaskCameras> task;
    QString currentName; // somebody else may have renamed it since the list was loaded
    // Both requests write to locals of their own, so they can run side by side. The second yields
    // true whatever comes back: without a name, the one passed by the caller is used.
    const std::vector<std::function<bool()>> requests = {
        [&] { return (task = PollTaskCameras::fetch(pollId, maxCameras)).has_value(); },
        [&] { return currentName = GetJsonString(BmsNetClient::fetchPollingTask(pollId), "name"), true; }};
    RunTaskInside(tr("Data loading..."), this, [&] { requestSideBySide(guard, requests); });
    if (!guard.isWanted())
        return false;
    if (!task) {
        // Saving what was read so far would drop the rest of the task.
        report(ToastError, tr("The polling task could not be loaded, please try again"));
        emit signalClose();
        return false;
    }

    QStringList deviceIds;
    QVector<int> unlistedCameras;
    // The first cameras up to the limit become ticks, the rest are kept as bare ids. With a limit
    // of 100 and 103 cameras, 100 are ticked and the last three go to unlistedCameras, from where
    // saving appends them again.
    for (const QJsonObject &camera : qAsConst(task->cameras)) {
        if (deviceIds.size() < limit)
            deviceIds << MgrNetPoll::storeCamera(camera);
        else
            unlistedCameras << GetJsonInt(camera, "cameraId");
    }
    // Must come before showTask, which copies the ticked devices into the list.
    QvDataCore::Instance()->SetCheckedDeviceIds(deviceIds);
    showTask(pollId, currentName.isEmpty() ? pollName : currentName, unlistedCameras);
    return true;
}

// Meanwhile the editor can only be closed.
void WgtPollTask::setBusy(bool isBusy)
{
    m_fields->setDisabled(isBusy);
    m_confirm->setDisabled(isBusy);
}

// Cancelling first makes the guards of earlier requests unwanted, so a late answer cannot
// overwrite this task. The signal fills the name field, and after that the shown name and the
// entries are read back. A name of 25 characters is cut to 20 by the field: m_shownName then holds
// 20 and m_loadedName all 25.
void WgtPollTask::showTask(const QString &pollId, const QString &pollName, const QVector<int> &unlistedCameras)
{
    m_requests.cancel();
    setBusy(false);
    m_pollId = pollId;
    m_savedName = pollName;
    m_unlistedCameras = unlistedCameras;
    listCheckedDevices();
    emit signalModifyPoll(pollName);
    m_loadedName = pollName;
    m_shownName = m_name->text();
    m_loadedEntries = entries();
}

void WgtPollTask::slotConfirmBtn()
{
    // The slot is public and may be called without the button, also during a load or save.
    if (!m_confirm->isEnabled())
        return;
    const RequestGuard guard(this, m_requests);
    setBusy(true);
    save(guard);
    // If another task was opened during the save, the busy state belongs to that opening.
    if (guard.isWanted())
        setBusy(false);
}

void WgtPollTask::save(const RequestGuard &guard)
{
    // The two guards answer different questions: session decides whether the save goes on, guard
    // whether the form still shows the task being saved.
    const RequestGuard session(this);
    // Held until the method returns, by whichever way.
    const auto running = settingsSaves::begin(saveKey(m_pollId));
    const QString notice = tr("Data save...");
    // The name, cameras and ids are copied before the first request, since another opening may
    // replace the members during it. An untouched name is sent as it was loaded, not as the field
    // has cut it.
    const QString name = m_name->text() == m_shownName ? m_loadedName : m_name->text();
    const QJsonArray cameras = camerasToSave();
    const bool isNew = m_pollId.isEmpty();
    const QString savedName = m_savedName;
    QString pollId = m_pollId;
    const QString failure =
        isNew ? tr("Add poll failed, please try again") : tr("Change poll failed, please try again");

    if (name.isEmpty())
        return refuse(tr("name is null, You must enter a name"));
    QJsonObject tasks;
    RunTaskInside(notice, this, [&] { tasks = BmsNetClient::fetchPollingList(); });
    if (!session.isWanted())
        return;
    // An earlier attempt may have failed after the service stored a part. If "Night" was left with
    // id 7, the next attempt finds 7 by the name and changes that task instead of adding a second
    // one. If nothing was left, the id stays empty and the task is added.
    if (isNew && !savedName.isEmpty()) {
        pollId = idOfTask(tasks, savedName);
        if (guard.isWanted())
            m_pollId = pollId;
    }
    bool isTaken = !idOfTask(tasks, name).isEmpty();
    if (isTaken)
        RunTaskInside(notice, this, [&] { isTaken = !isOwnName(name, pollId, savedName); });
    if (!session.isWanted())
        return;
    if (isTaken)
        return refuse(isNew ? tr("poll task name already used, You need to reenter a name, Or directly modify the poll")
                            : tr("poll task name already used, You need to reenter a name."));
    if (cameras.isEmpty())
        return refuse(tr("No device add, You must add at least one device"));
    // One camera without an id stops the whole save before anything is sent.
    if (std::any_of(cameras.begin(), cameras.end(), lacksCameraId))
        return report(ToastError, failure);

    int result = -1;
    RunTaskInside(notice, this, [&] { result = BmsNetClient::savePollingTask(name, pollId, cameras); });
    if (!session.isWanted())
        return;
    // After a failure too: a long list is sent in parts, and the service may have kept the first ones.
    reloadPollTasks();
    const bool isShown = guard.isWanted(); // otherwise another task has been opened meanwhile
    if (result != 0) {
        if (isShown && pollId.isEmpty() && !tasks.isEmpty()) // without the list, the name may be that of another task
            m_savedName = name;
        return report(ToastError, failure);
    }

    report(ToastDone, isNew ? tr("Add poll success") : tr("Change poll success"));
    if (!isShown)
        return;
    m_pollId.clear();
    m_savedName.clear();
    m_unlistedCameras.clear();
    emit signalClose();
}

// A task may keep its name.
bool WgtPollTask::isOwnName(const QString &name, const QString &pollId, const QString &savedName)
{
    if (pollId.isEmpty())
        return false;
    // The current name counts before the remembered one. If "East" was renamed "West" elsewhere,
    // saving it as "East" is refused when another task now has that name.
    const QString currentName = GetJsonString(BmsNetClient::fetchPollingTask(pollId), "name");
    return name == (currentName.isEmpty() ? savedName : currentName);
}

QStringList WgtPollTask::listedCameras() const
{
    QStringList deviceIds;
    for (int row = 0; row < m_listModel->rowCount(); ++row)
        deviceIds << store_node::of(m_listModel->index(row, 0))->info.device.deviceId;
    return deviceIds;
}

QJsonArray WgtPollTask::camerasToSave() const
{
    // The listed cameras come first, in row order, then the ones beyond the limit. With two rows
    // and the unlisted ids 31 and 32, of which 31 is also a row, 32 is appended with order 3.
    QJsonArray cameras = PollTaskCameras::toJson(listedCameras());
    for (const int id : m_unlistedCameras) {
        const auto isListed = [id](const QJsonValue &camera) { return camera["cameraId"] == id; };
        if (std::none_of(cameras.begin(), cameras.end(), isListed)) // it may have been added from the tree
            cameras.append(QJsonObject{{"order", cameras.size() + 1}, {"cameraId", id}});
    }
    return cameras;
}
