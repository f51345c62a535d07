#include "PopupStoreFeature.h"

#include "core/QvDataCore.h"
#include "core/managers/PollTaskCameras.h"
#include "core/models/ModelStore.h"
#include "devicetree/polling/RunningPlan.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/GlobalObj.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/notices/CommonUi.h"

#include <QtConcurrentRun>

// "One Key Poll": a branch's own cameras become a polling task with the branch's name, which starts at once.

namespace {

constexpr int noticeSeconds = 5;

void notify(ToastType type, const QString &text)
{
    ShowToast(type, text, mainwindow::widget(), noticeSeconds);
}

void notifyFromWorker(const RequestGuard &guard, ToastType type, const QString &text)
{
    QvDataCore::Instance()->Deliver(guard, [=] { notify(type, text); });
}

// The row below which the branch's own devices are, up to the user's limit.
const store_node &parentOfDevices(const store_node &branch)
{
    const bool hasGroup = !branch.children.empty() && branch.children.front()->info.type == NODE_GROUP;
    return hasGroup ? *branch.children.front() : branch;
}

const store_node *findBranch(const ModelStore &model, const QString &branchId)
{
    store_node *node = nullptr;
    model.GetModeIndexByStoreId(node, branchId, NODE_BRANCH);
    return node;
}

// The first of these devices, up to the limit of a plan, without the sensors among them.
QStringList firstCameras(const QVector<QString> &deviceIds)
{
    QStringList cameras;
    for (const QString &deviceId : deviceIds.mid(0, QvDataCore::Instance()->GetPollDeviceLimit())) {
        const int type = DeviceMgr::Instance()->GetDevice(deviceId)->getType();
        if (type >= DEVICE_FACTORY_OWN && type <= DEVICE_FACTORY_JX)
            cameras.append(deviceId);
    }
    return cameras;
}

QStringList camerasOf(const store_node &branch)
{
    QVector<QString> deviceIds;
    for (const auto &row : parentOfDevices(branch).children) {
        if (row->info.type == NODE_CAMERA)
            deviceIds.append(row->info.device.deviceId);
    }
    return firstCameras(deviceIds);
}

// Until a branch has been opened, only one without child branches surely has cameras of its own.
bool hasCamerasForSure(const store_node *branch)
{
    if (!branch || !branch->children.empty())
        return branch && !camerasOf(*branch).isEmpty();
    const QSharedPointer<StoreInfo> record = StoreMgr::Instance()->GetStore(branch->info.storeId);
    return record->childCount == 0 && record->deviceCount != 0;
}

bool mayStartBranchPlan(const RequestGuard &guard)
{
    return mayStartPlan(PopupStoreFeature::tr("Warn"),
                        PopupStoreFeature::tr("Whether to stop the current Loop plan and start a new Loop plan?")) &&
           guard.isWanted();
}

// What runs when a branch is chosen. Its plan may replace that, but nothing that the operator has opened since, and
// does not start once the former one has been stopped.
class FormerVideo
{
public:
    FormerVideo()
    {
        if (const VideoPollManager *const polling = VideoPollManager::Instance(); polling->isPolling())
            m_plan = polling->planGuard();
    }

    bool isAsBefore() const
    {
        const bool hasOpenedPlayback = m_wasLive && VideoManager::Instance()->videoMode() != VIDEO_MODE_LIVE;
        return !hasOpenedPlayback && (m_plan ? m_plan->isWanted() : !VideoPollManager::Instance()->isPolling());
    }

private:
    const bool m_wasLive = VideoManager::Instance()->videoMode() == VIDEO_MODE_LIVE;
    std::optional<RequestGuard> m_plan;
};

bool haveSameCameras(const QStringList &cameras, const QVector<QString> &others)
{
    return others.size() == cameras.size() &&
           std::all_of(others.begin(), others.end(), [&](const QString &id) { return cameras.contains(id); });
}

// The own cameras of a branch: those that the tree shows, and then what is loaded for it. They outlast the tree's rows,
// which go when another search replaces the results. GUI thread only.
class BranchCameras : public QObject
{
public:
    BranchCameras(const QString &branchId, const ModelStore *model) : m_branchId(branchId), m_model(model)
    {
        takeRows();
        // The tree has taken what these signals report before.
        const QvDataCore *const core = QvDataCore::Instance();
        connect(core, &QvDataCore::signalGetBranchPage, this,
                [this](const QString &id, const QVector<QString> &, const QVector<QString> &deviceIds, void *tree) {
                    take(id, deviceIds, true, false, tree);
                });
        connect(core, &QvDataCore::signalGetBmsStoreItems, this,
                [this](const QString &id, const QVector<QString> &, const QVector<QString> &deviceIds, bool hasMore,
                       void *tree) { take(id, deviceIds, false, hasMore, tree); });
    }

    const QStringList &cameras() const { return m_cameras; }
    bool isPartial() const { return m_isPartial; } // others are on their way
    bool isCutOff() const { return m_isCutOff; }   // the branch may have more devices than the user may load

protected:
    virtual void onLoaded() {}

private:
    bool takeRows()
    {
        const store_node *const node = findBranch(*m_model, m_branchId);
        if (!node)
            return false;
        m_cameras = camerasOf(*node);
        m_isPartial = node->info.isPartial;
        m_isCutOff = parentOfDevices(*node).info.moreCameras;
        return true;
    }

    void take(const QString &branchId, const QVector<QString> &deviceIds, bool isPartial, bool isCutOff,
              const void *tree)
    {
        if (branchId != m_branchId || tree != m_model)
            return;
        if (!takeRows()) {
            m_cameras = firstCameras(deviceIds);
            m_isPartial = isPartial;
            m_isCutOff = isCutOff;
        }
        onLoaded();
    }

    const QString m_branchId;
    const ModelStore *const m_model;
    QStringList m_cameras;
    bool m_isPartial = false;
    bool m_isCutOff = false;
};

} // namespace

// The cameras of a branch on the wall, from the first ones that are known on. GUI thread only.
class PopupStoreFeature::BranchPlan : public BranchCameras
{
public:
    BranchPlan(const STORE_ITEM_INFO &branch, const ModelStore *model, const RequestGuard &guard)
        : BranchCameras(branch.storeId, model), branch(branch), guard(guard)
    {
    }

    // Starts as soon as the known cameras fill the wall, or are all that the branch has.
    void showFirst()
    {
        const int mostWindows = GlobalObj::standardLayouts().back().windowCount();
        if (!m_plan && !cameras().isEmpty() && (!isPartial() || cameras().size() >= mostWindows))
            show(cameras().toVector());
    }

    // Starts the plan, or changes it. The operator may have stopped it meanwhile, or opened a playback, perhaps of an
    // alarm.
    void show(const QVector<QString> &deviceIds, const std::optional<PollingTask> &task = {})
    {
        VideoPollManager *const polling = VideoPollManager::Instance();
        if (!isWanted())
            return;
        if (!m_plan) {
            startStorePolling(deviceIds);
            m_plan = polling->planGuard();
        }
        polling->changePlan(deviceIds, task ? task->id : QString());
        if (task && task->interval != m_interval)
            polling->setInterval(m_interval = task->interval);
    }

    void stop()
    {
        if (m_plan && isWanted())
            VideoPollManager::Instance()->stopPoll();
    }

    bool isWanted() const { return m_plan ? m_plan->isWanted() : m_former.isAsBefore(); }

    const STORE_ITEM_INFO branch;
    const RequestGuard guard;

private:
    void onLoaded() override
    {
        if (guard.isWanted())
            showFirst();
    }

    const FormerVideo m_former;
    std::optional<RequestGuard> m_plan; // once it has started
    int m_interval = defaultPollSeconds;
};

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
        if (doesPlanNeedConsent() && !hasCamerasForSure(findBranch(*model, branch.storeId))) {
            closeFrame();
            checkBranch(branch, model);
        } else if (mayStartBranchPlan(guard)) {
            closeFrame();
            pollBranch(branch, model);
        }
    }
    if (self)
        m_isStartingPoll = false;
}

void PopupStoreFeature::checkBranch(const STORE_ITEM_INFO &branch, ModelStore *model)
{
    const std::shared_ptr<BranchCameras> found(new BranchCameras(branch.storeId, model),
                                               std::mem_fn(&QObject::deleteLater));
    runInBackground([=, core = QvDataCore::Instance(), guard = RequestGuard(this, m_checks), former = FormerVideo()] {
        const bool isLoaded = core->RequestBmsStoreList(branch.storeId, model, true);
        core->Deliver(guard, [=] {
            if (!isLoaded)
                notify(ToastError, tr("Add poll failed, please try again."));
            else if (found->cameras().isEmpty())
                notify(ToastWarning, tr("No device in current store, cannot poll."));
            else if (former.isAsBefore() && mayStartBranchPlan(guard))
                pollBranch(branch, model);
        });
    });
}

void PopupStoreFeature::pollBranch(const STORE_ITEM_INFO &branch, ModelStore *model)
{
    m_checks.cancel();
    const RequestGuard guard(this, m_polls);
    const std::shared_ptr<BranchPlan> plan(new BranchPlan(branch, model, guard), std::mem_fn(&QObject::deleteLater));
    plan->showFirst();
    runInBackground([=, core = QvDataCore::Instance(), saving = m_saving]() mutable {
        std::optional<PollingTask> task;
        bool isLoaded = false, isLookedUp = false;
        // The cameras may have changed since the tree was loaded.
        const auto load = [&] { isLoaded = core->RequestBmsStoreList(branch.storeId, model, true); };
        const auto lookUp = [&] {
            saving.waitForFinished(); // the plan before this one may have been for the same branch
            isLookedUp = getPollingTaskByName(branch.name, task);
        };
        runSideBySide(guard, {load, lookUp});
        core->Deliver(guard, [=] {
            if (!isLoaded || !isLookedUp) // the branch may have a task, and must not get a second one
                notify(ToastError, tr("Add poll failed, please try again."));
            else
                finishPlan(plan, task);
        });
    });
}

void PopupStoreFeature::finishPlan(const std::shared_ptr<BranchPlan> &plan, const std::optional<PollingTask> &found)
{
    const QStringList cameras = plan->cameras();
    if (cameras.isEmpty()) {
        plan->stop();
        return notify(ToastWarning, tr("No device in current store, cannot poll."));
    }
    plan->show(cameras.toVector());
    if (!plan->isWanted())
        return;

    m_saving = QtConcurrent::run([=, guard = plan->guard, isCutOff = plan->isCutOff()] {
        const auto takeTask = [=](const PollingTask &task, const QVector<QString> &polled) {
            QvDataCore::Instance()->Deliver(guard, [=] { plan->show(polled, task); });
        };
        // If the task has other cameras, the branch has changed since, or another branch with this name owns it.
        const bool hasSameCount = found && found->cameraCount == cameras.size();
        const QVector<QString> former = hasSameCount ? getPollingTaskMacs(found->id) : QVector<QString>();
        if (haveSameCameras(cameras, former))
            return takeTask(*found, former);
        const bool isUnknown = hasSameCount && former.isEmpty();
        if (isUnknown || (found && isCutOff)) // all users share the task: one user's limit must not shorten it
            return takeTask(*found, cameras.toVector());

        if (!guard.isWanted() || !addPollingTask(cameras, plan->branch.name, found ? found->id : QString(), guard))
            return;
        loadUntilDone(guard, [=] {
            std::optional<PollingTask> task;
            const bool isLookedUp = getPollingTaskByName(plan->branch.name, task);
            if (task)
                takeTask(*task, cameras.toVector());
            return isLookedUp;
        });
    });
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
    if (BmsNetClient::savePollingTask(name, replacedTaskId, PollTaskCameras::toJson(deviceIds)) != 0) {
        notifyFromWorker(guard, ToastError, tr("Add poll failed, please try again."));
        return false;
    }
    reloadPollTasks();
    notifyFromWorker(guard, ToastDone,
                     tr("The device in current store were added to poll success, please check in poll page."));
    return true;
}

void PopupStoreFeature::startStorePolling(const QVector<QString> &deviceIds)
{
    returnToLiveView();
    notify(ToastDone, tr("Start polling the devices in current store."));
    startPlan(deviceIds, defaultPollSeconds, {});
}
