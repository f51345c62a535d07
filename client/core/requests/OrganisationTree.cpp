/*
 * Loads the organisation tree from the service, and hands the results to the user interface as
 * signals of the data core. The functions block while they wait, and run requests side by side
 * where they can. A RequestGuard made at the start goes with each result, so that one no longer
 * wanted is not delivered. Cameras come in pages, and their online states are asked for through
 * the command queue. Online counts that get no response go to a shared list, which one background
 * task works off.
 */
#include "core/requests/OrganisationTree.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvDataCore.h"
#include "core/managers/MgrNetStore.h"
#include "core/queue/Commands.h"
#include "core/upcalls/VideoWall.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"

#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

#include <QtConcurrentRun>

#include <mutex>
#include <optional>
#include <vector>

namespace organisationtree {

namespace {

constexpr int statesPerRequest = 50;

// Tells the tree that a branch is being loaded, as long as it lives. The root has no id yet.
class LoadingNotice
{
public:
    // The members are set before the body runs, so announce() can use them here. The destructor
    // ends the notice on every way out of the function that holds it.
    LoadingNotice(const QString &branchId, void *model) : m_branchId(branchId), m_model(model) { announce(true); }
    ~LoadingNotice() { announce(false); }
    Q_DISABLE_COPY(LoadingNotice)

private:
    void announce(bool isLoading) const
    {
        QvDataCore *const core = QvDataCore::Instance();
        // The members are copied into the lambda, as it may run after the notice is gone.
        core->Deliver(m_guard, [=, branchId = m_branchId, model = m_model] {
            emit core->signalBranchLoading(branchId, isLoading, model);
        });
    }

    const RequestGuard m_guard;
    const QString m_branchId;
    void *const m_model;
};

struct BranchContents
{
    QVector<QString> childIds, deviceIds;
    bool more = false;
};

// The branch itself, whose record may stay as it is, and its child branches.
bool loadListing(const QString &branchId, QVector<QString> &childIds, const RequestGuard &guard)
{
    MgrNetStore *const store = QvDataCore::Instance()->GetMgrNetStore();
    // The `, true` ignores a failure to refresh the branch's own record; the result rests on the
    // child branches.
    return requestSideBySide(guard, {[&] { return store->RequestBmsBranchChildren(branchId, childIds) == 0; },
                                     [&] { return store->RequestBmsBranchInfo(branchId), true; }});
}

// With the listing, which comes beside the first cameras, each page but the last is announced at once.
bool loadContents(const QString &branchId, void *model, bool withListing, BranchContents &contents)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    MgrNetStore *const store = core->GetMgrNetStore();
    // The task writes to `contents` and uses `guard` by reference, so this function must not
    // return before the task has ended. The calls of branch.result() below wait for that.
    const QFuture<bool> branch = QtConcurrent::run([&] {
        return withListing ? loadListing(branchId, contents.childIds, guard)
                           : (store->RequestBmsBranchInfo(branchId), guard.isWanted());
    });

    // How many devices at the start of the list have had their states asked for.
    int askedStates = 0;
    const auto askForStates = [&] {
        // Takes the devices added since the last call and moves the mark to the end. With 20 asked
        // for and 80 loaded, it takes the last 60.
        const QStringList deviceIds =
            contents.deviceIds.mid(std::exchange(askedStates, contents.deviceIds.size())).toList();
        guard.ifWanted([&] { core->PushContext(commands::devicesStatus(deviceIds, branchId, model), false); });
    };
    const auto showPage = [&] {
        // Waits for the listing, since the other thread may still be writing the child ids that
        // are copied below.
        if (!branch.result())
            return false;
        if (withListing) {
            core->Deliver(guard, [=, childIds = contents.childIds, deviceIds = contents.deviceIds] {
                emit core->signalGetBranchPage(branchId, childIds, deviceIds, model);
            });
        }
        // The first page asks at once, so that states show early; later pages are gathered. With
        // pages of 20, the first asks for 20 and the fourth for the next 60, as 20 and 40 are
        // below the 50 needed.
        if (askedStates == 0 || contents.deviceIds.size() - askedStates >= statesPerRequest)
            askForStates();
        return true;
    };
    const int status = store->RequestBmsBranchCameraListAsync(branchId, &contents.deviceIds, &contents.more, showPage);
    // The result is read first, which also ends the task when no page was shown. If a later page
    // failed, the cameras loaded so far are still completed below.
    if (!branch.result() || (status != 0 && askedStates == 0))
        return false;
    // The listing may have come last.
    guard.ifWanted([&] { contents.more = store->mayHaveMoreCameras(branchId, contents.deviceIds.size()); });
    // After a full load the command goes out even if no device is left to ask for; after a failed
    // page, only if some are.
    if (status == 0 || contents.deviceIds.size() > askedStates)
        askForStates();
    // The location comes from the branch's record, which the task above has refreshed by now if it
    // could.
    guard.ifWanted([&] {
        const QString location = StoreMgr::Instance()->GetStore(branchId)->location;
        for (const QString &deviceId : qAsConst(contents.deviceIds))
            DeviceMgr::Instance()->GetDevice(deviceId)->branchLocation = location;
    });
    // False also when only a later page failed, although earlier pages may already have been
    // announced.
    return status == 0 && guard.isWanted();
}

struct WantedCount
{
    QString branchId;
    void *model;
    RequestGuard guard;
};

// The counts that could not be loaded. One task asks for all of them, since a silent service would block one each.
std::mutex missingCountsMutex;
// Guarded by missingCountsMutex. An entry stays in the list while it is being asked for.
std::vector<WantedCount> missingCounts;

bool requestOnlineCount(const WantedCount &wanted)
{
    QJsonObject counts;
    const int status = JxNetManager::Instance()->onlineDevice(JxHttpData::Instance()->m_phone, wanted.branchId, counts);
    QvDataCore *const core = QvDataCore::Instance();
    if (status == 0) {
        core->Deliver(wanted.guard, [=] {
            emit core->signalGetDeviceOnlineCount(wanted.branchId, JsonObjectToString(counts, QJsonDocument::Compact),
                                                  wanted.model);
        });
    } else {
        Log::error("organisationtree::requestOnlineCount", "{} onlineDevice is error , strStroeId is {}", __LINE__,
                   wanted.branchId.toStdString());
    }
    // Tells whether there was a response, not whether the count was loaded: an error that the
    // service itself reports is logged and not tried again.
    return isResponse(status);
}

// Returns false when one is still missing.
bool requestMissingCounts()
{
    for (;;) {
        std::optional<WantedCount> next;
        {
            const std::lock_guard lock(missingCountsMutex);
            if (missingCounts.empty())
                return true;
            // Copied, so that the request runs without the lock and other threads can add entries
            // meanwhile.
            next = missingCounts.back();
        }
        // An entry that is no longer wanted skips the request and is removed below. Without a
        // response the entry stays for the next try.
        if (next->guard.isWanted() && !requestOnlineCount(*next))
            return false;
        const std::lock_guard lock(missingCountsMutex);
        // One request settles all entries for the same branch and model, even those added while it
        // ran.
        const auto isDone = [&](const WantedCount &count) {
            return count.branchId == next->branchId && count.model == next->model;
        };
        missingCounts.erase(std::remove_if(missingCounts.begin(), missingCounts.end(), isDone), missingCounts.end());
    }
}

} // namespace

bool loadRoot(void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("organisationtree::loadRoot"))
        return false;
    const LoadingNotice notice({}, model);
    MgrNetStore *const store = core->GetMgrNetStore();
    QString rootId;
    // The data key is requested alongside to save time, but its failure does not stop the root
    // from loading.
    if (!requestSideBySide(guard, {[&] { return store->RequestBmsRootBranch(rootId) == 0; },
                                   [&] { return store->requestDataKey(), true; }})) {
        Log::error("organisationtree::loadRoot", "the root branch could not be loaded");
        return false;
    }
    Log::info("organisationtree::loadRoot", "the root branch is {}", rootId.toStdString());
    // Both signals go in one delivery, so the root items come before the history items.
    core->Deliver(guard, [=] {
        emit core->signalGetBmsStoreRootItems(rootId, model);
        emit core->signalGetBmsHistoryItems(model);
    });
    return true;
}

bool loadBranch(const QString &branchId, void *model, bool withCameras)
{
    const RequestGuard guard;
    const QString id = branchId; // the caller's may be part of a tree node that goes away while a request waits
    QvDataCore *const core = QvDataCore::Instance();
    if (!core->user.mayRequest("organisationtree::loadBranch"))
        return false;
    const LoadingNotice notice(id, model);
    // The count has a task of its own, so that a slow response to it does not hold up the branch.
    if (withCameras)
        runInBackground([=] { loadOnlineCount(id, model, guard); });

    BranchContents found;
    // Without cameras only the listing is loaded, so the signal below carries no devices and
    // `more` is false.
    if (withCameras ? !loadContents(id, model, true, found) : !loadListing(id, found.childIds, guard))
        return false;
    core->Deliver(guard,
                  [=] { emit core->signalGetBmsStoreItems(id, found.childIds, found.deviceIds, found.more, model); });
    return true;
}

bool loadCameras(const QString &branchId, void *model, QVector<QString> &deviceIds, bool &more)
{
    BranchContents found;
    // Passing false means that no pages are announced: the caller gets the whole list, though the
    // states are still asked for. On failure the caller's variables stay as they were.
    if (!QvDataCore::Instance()->user.mayRequest("organisationtree::loadCameras") ||
        !loadContents(branchId, model, false, found))
        return false;
    deviceIds = found.deviceIds;
    more = found.more;
    return true;
}

bool reloadCameras(const QString &branchId, void *model)
{
    // Made before the load, so that the delivery below covers the whole time of the request.
    const RequestGuard guard;
    const LoadingNotice notice(branchId, model);
    QvDataCore *const core = QvDataCore::Instance();
    QVector<QString> deviceIds;
    bool more = false;
    if (!loadCameras(branchId, model, deviceIds, more))
        return false;
    core->Deliver(guard, [=] { emit core->signalGetBranchCameraList(branchId, deviceIds, model, more); });
    return true;
}

void loadOnlineCount(const QString &branchId, void *model, const RequestGuard &guard)
{
    const WantedCount wanted{branchId, model, guard};
    // Kept for another try only if there was no response and the count is still wanted.
    if (requestOnlineCount(wanted) || !guard.isWanted())
        return;
    const std::lock_guard lock(missingCountsMutex);
    const auto isForgotten = [](const WantedCount &count) { return !count.guard.isWanted(); };
    // Drops entries that nobody wants any more, so that they do not pile up while the service is
    // silent.
    missingCounts.erase(std::remove_if(missingCounts.begin(), missingCounts.end(), isForgotten), missingCounts.end());
    missingCounts.push_back(wanted);
    // The first entry starts the task; later ones are picked up by the task that is already at
    // work. It has its own guard, as it serves several callers.
    if (missingCounts.size() == 1)
        retryInBackground(RequestGuard(), requestMissingCounts);
}

void loadTotals(const QStringList &branchIds, void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    requestSideBySide(guard, branchIds.size(), [&](int index) {
        const QString &id = branchIds[index];
        QVector<QString> childIds;
        // Called for the branch record that it refreshes; the child ids are not used. The signal
        // follows even if this fails.
        loadListing(id, childIds, guard);
        core->Deliver(guard, [=] { emit core->signalUpdateStoreTotals(id, model); });
        loadOnlineCount(id, model, guard);
        // Always true, so that one branch that fails does not count against the others.
        return true;
    });
}

bool removeCamera(const QString &deviceId, void *model)
{
    const RequestGuard guard;
    QvDataCore *const core = QvDataCore::Instance();
    // Returns true here as well, so false means only that the removal itself failed.
    if (!core->user.mayRequest("organisationtree::removeCamera"))
        return true;
    // The branch is taken from the registry, so the device's record must already hold it.
    const QString branchId = DeviceMgr::Instance()->GetDevice(deviceId)->branchId;
    if (core->GetMgrNetStore()->RemoveStoreDevice(branchId, deviceId) != 0)
        return false;
    // Runs only after the service has removed the camera. The preview is stopped first, as that
    // gives the window whose play record is to be deleted; the tree is told last.
    core->Deliver(guard, [=] {
        const int windowIndex = videowall::stopPreviewOfDevice(deviceId);
        Pennock::Instance()->DeletePlayDeviceInfo(windowIndex, qv::GetCurUserId());
        emit core->signalSgRemoveDevice(deviceId, model);
    });
    return true;
}

} // namespace organisationtree
