#include "PopupStoreFeature.h"

#include "core/QvDataCore.h"
#include "core/managers/PollTaskCameras.h"
#include "core/models/ModelStore.h"
#include "devicetree/polling/RunningPlan.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/VideoControls.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/Times.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/notices/CommonUi.h"

// "One Key Poll": a branch's own cameras become a polling task with the branch's name, which starts at once.

namespace {

constexpr int noticeSeconds = 5;

// During any wait the user may have signed out, or started another plan.
bool mayGoOn(const RequestGuard &guard)
{
    return guard.isWanted() && !VideoPollManager::Instance()->isPolling();
}

void notify(ToastType type, const QString &text)
{
    ShowToast(type, text, mainwindow::widget(), noticeSeconds);
}

void waitUntilNoticeIsGone()
{
    WaitProcessingEvents(noticeSeconds * 1000, 1);
}

store_node *findBranch(const ModelStore &model, const QString &storeId)
{
    store_node *branch = nullptr;
    model.GetModeIndexByStoreId(branch, storeId, NODE_BRANCH);
    return branch;
}

// The rows of the branch's own devices, which are loaded up to the user's limit.
const store_node::List &ownDevices(const store_node &branch)
{
    const bool hasGroup = !branch.children.empty() && branch.children.front()->info.type == NODE_GROUP;
    return hasGroup ? branch.children.front()->children : branch.children;
}

// The first of the branch's own devices, up to the limit of a plan, without the sensors among them.
QStringList camerasToPoll(const store_node &branch)
{
    const store_node::List &rows = ownDevices(branch);
    const int count = std::min(int(rows.size()), QvDataCore::Instance()->GetPollDeviceLimit());

    QStringList deviceIds;
    for (int i = 0; i < count && rows[i]->info.type == NODE_CAMERA; ++i) {
        const QString &deviceId = rows[i]->info.device.deviceId;
        const int type = DeviceMgr::Instance()->GetDevice(deviceId)->getType();
        if (type >= DEVICE_FACTORY_OWN && type <= DEVICE_FACTORY_JX)
            deviceIds.append(deviceId);
    }
    return deviceIds;
}

} // namespace

void PopupStoreFeature::onOneKeyPoll()
{
    if (std::exchange(m_isStartingPoll, true))
        return;
    const QPointer<PopupStoreFeature> self(this);
    const RequestGuard guard(this);
    const STORE_ITEM_INFO branch = m_branch;
    auto *const model = static_cast<ModelStore *>(m_model);

    if (!VideoManager::Instance()->checkViewPermission()) {
        closeFrame();
    } else {
        VideoManager::Instance()->checkTryToView();
        const QString question = tr("Whether to stop the current Loop plan and start a new Loop plan?");
        if (makeWayForPlan(tr("Warn"), question) && guard.isWanted()) {
            closeFrame();
            pollBranch(branch, model, guard);
        }
    }
    if (self)
        m_isStartingPoll = false;
}

void PopupStoreFeature::pollBranch(const STORE_ITEM_INFO &branch, ModelStore *model, const RequestGuard &guard)
{
    const bool wasLive = VideoManager::Instance()->videoMode() == VIDEO_MODE_LIVE;
    bool isLoaded = false; // again, as the cameras may have changed since the tree was loaded
    waitForBackground([&] { isLoaded = QvDataCore::Instance()->RequestBmsStoreList(branch.storeId, model, true); });
    if (!mayGoOn(guard))
        return;

    std::optional<PollingTask> task;
    const bool isLookedUp = getPollingTaskByName(branch.name, task);
    const store_node *node = mayGoOn(guard) ? findBranch(*model, branch.storeId) : nullptr;
    if (!node)
        return;
    const QStringList cameras = camerasToPoll(*node);
    const bool mayHaveMore = int(ownDevices(*node).size()) >= QvDataCore::Instance()->GetPollDeviceLimit();
    if (cameras.isEmpty() && isLoaded)
        return notify(ToastWarning, tr("No device in current store, cannot poll."));
    if (!isLoaded || !isLookedUp) // the branch may have a task, and must not get a second one
        return notify(ToastError, tr("Add poll failed, please try again."));

    // If the task has other cameras, the branch has changed since, or another branch with this name owns it.
    const bool hasSameCount = task && task->cameraCount == cameras.size();
    QVector<QString> polled = hasSameCount ? getPollingTaskMacs(task->id) : QVector<QString>();
    const auto isElsewhere = [&](const QString &deviceId) { return !cameras.contains(deviceId); };
    if (!mayGoOn(guard))
        return;
    const bool isOutdated = !hasSameCount || std::any_of(polled.begin(), polled.end(), isElsewhere);
    if (isOutdated && task && mayHaveMore) {
        polled = cameras.toVector(); // all users share the task: one user's limit must not shorten it
    } else if (isOutdated) {
        if (!addPollingTask(cameras, branch.name, task ? task->id : QString(), guard) || !mayGoOn(guard))
            return;
        getPollingTaskByName(branch.name, task);
        polled = task ? getPollingTaskMacs(task->id) : QVector<QString>();
    }
    const bool hasOpenedPlayback = wasLive && VideoManager::Instance()->videoMode() != VIDEO_MODE_LIVE;
    if (task && mayGoOn(guard) && !hasOpenedPlayback)
        startStorePolling(*task, polled, guard);
}

bool PopupStoreFeature::getPollingTaskByName(const QString &name, std::optional<PollingTask> &task)
{
    task.reset();
    const QJsonObject list = BmsNetClient::fetchPollingList();
    if (const QJsonObject found = pollTaskOfName(list, name); !found.isEmpty()) {
        task = {QString::number(GetJsonInt(found, "id")), pollIntervalOrDefault(GetJsonInt(found, "interval")),
                GetJsonInt(found, "cameraCount")};
    }
    return !list.isEmpty();
}

QVector<QString> PopupStoreFeature::getPollingTaskMacs(const QString &taskId)
{
    QVector<QString> deviceIds;
    if (const auto task = PollTaskCameras::fetch(taskId, QvDataCore::Instance()->GetPollDeviceLimit())) {
        for (const QJsonObject &camera : task->cameras)
            deviceIds.append(GetJsonString(camera, "mac"));
    }
    return deviceIds;
}

bool PopupStoreFeature::addPollingTask(const QStringList &deviceIds, const QString &name, const QString &replacedTaskId,
                                       const RequestGuard &guard)
{
    const int status = BmsNetClient::savePollingTask(name, replacedTaskId, PollTaskCameras::toJson(deviceIds));
    if (!guard.isWanted())
        return false;
    if (status != 0) {
        notify(ToastError, tr("Add poll failed, please try again."));
        return false;
    }
    reloadPollTasks();
    notify(ToastDone, tr("The device in current store were added to poll success, please check in poll page."));
    waitUntilNoticeIsGone();
    return true;
}

void PopupStoreFeature::startStorePolling(const PollingTask &task, const QVector<QString> &deviceIds,
                                          const RequestGuard &guard)
{
    if (deviceIds.isEmpty())
        return notify(ToastError, tr("Add poll failed, please try again."));

    returnToLiveView();
    notify(ToastDone, tr("Start polling the devices in current store."));
    waitUntilNoticeIsGone();
    // The operator may have opened a playback meanwhile, perhaps of an alarm.
    if (mayGoOn(guard) && VideoManager::Instance()->videoMode() == VIDEO_MODE_LIVE)
        startPlan(deviceIds, task.interval, task.id);
}
