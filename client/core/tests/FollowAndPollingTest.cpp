/*
 * Checks how the organisation tree, the polling tasks and the followed cameras get from the test
 * service into their models. The data core requests a list, stores camera records and emits
 * signals, from which the models build the rows that the tests read. Requests run on a worker or
 * directly on the test's thread, and a sign-out or a newer request may overtake them. Much of the
 * checking is therefore about what has to remain after a failure and what has to vanish after a
 * sign-out.
 */
#include "ModelTest.h"
#include "SessionTest.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetPoll.h"
#include "core/managers/MgrNetSg.h"
#include "core/models/ModelFollow.h"
#include "core/models/ModelPollingTask.h"
#include "core/models/ModelStore.h"

namespace {

constexpr char cameraPages[] = "api/v1/pollinges/camerasPage";
constexpr char taskList[] = "api/v1/pollinges";

// The models, wired to the data core as their views do it.
class Lists : public SessionTest
{
protected:
    Lists()
    {
        // These are automatic connections: a signal emitted on a worker is queued for the model's
        // thread, while one emitted on that thread arrives before the call returns.
        QObject::connect(data, &QvDataCore::signalResetPollModel, &polling, &ModelPollingTask::resetModel);
        QObject::connect(data, &QvDataCore::signalGetPollSetting, &polling, &ModelPollingTask::setPollSettings);
        QObject::connect(data, &QvDataCore::signalGetPollSettingInfo, &polling, &ModelPollingTask::setPollSettingInfo);
        QObject::connect(data, &QvDataCore::signalGetGroupDeviceList, &follow, &ModelFollow::GetGroupDeviceList);
        QObject::connect(data, &QvDataCore::signalResetModel, &tree, &ModelStore::clearModel);
        QObject::connect(data, &QvDataCore::signalGetBmsStoreRootItems, &tree, &ModelStore::AppendBmsRootItems);
        QObject::connect(data, &QvDataCore::signalGetBmsStoreItems, &tree, &ModelStore::AppendBmsItems);
        QObject::connect(data, &QvDataCore::signalGetDeviceOnlineCount, &tree, &ModelStore::UpdateDeviceOnlineCount);
        QObject::connect(data, &QvDataCore::signalUpdateStoreStatus, &tree, &ModelStore::UpdateStoreStatus);
    }

    // Adds the task "3" with 45 cameras and loads the list of tasks.
    void addLargeTask()
    {
        service.generate(1, 45);
        QJsonArray cameras;
        // The 45 consecutive ids run from 1000042 to 1000086.
        for (int id = 1000042; id < 1000042 + 45; ++id)
            cameras.append(QJsonObject{{"cameraId", id}});
        // An empty id creates a task, while an existing id such as "3" changes that task. A failed
        // ASSERT leaves this helper but not the test that called it.
        ASSERT_EQ(BmsNetClient::savePollingTask("Outlet", "", cameras), 0);
        onWorker([&] { data->RequestPollGetPollSetting(&polling); });
    }

    QStringList loadLargeTask()
    {
        onWorker([&] { data->RequestPollGetPollSettingInfo("3"); });
        polling_node *task = nullptr;
        QStringList ids;
        // The lookup also fills in the node, which is read only if the index is valid. Without the
        // task the result is an empty list.
        if (polling.GetModeIndexById(task, "3").isValid()) {
            for (const auto &camera : task->children)
                ids << camera->info.deviceId;
        }
        return ids;
    }

    // The first top-level row is the organisation, and the tasks are its children.
    int taskCount() const { return polling.rowCount(polling.index(0, 0)); }

    Watched<ModelPollingTask> polling;
    Watched<ModelFollow> follow;
    Watched<ModelStore> tree;
};

} // namespace

TEST_F(Lists, TheTreeShowsTheOrganisationWithItsOnlineCountsUntilTheSignOut)
{
    data->Initialize();
    // The requests go from the root downwards, so that the shop 111 and its parent are both in the
    // tree when they are looked up.
    onWorker([&] {
        data->RequestStoreListRoot(&tree);
        for (const char *branch : {"100", "110", "111"})
            data->RequestBmsStoreList(branch, &tree, true);
    });
    store_node *shop = nullptr, *camera = nullptr;
    ASSERT_TRUE(tree.GetModeIndexByStoreId(shop, "111", NODE_BRANCH).isValid());
    ASSERT_TRUE(tree.GetModeIndexByDeviceId(camera, "WW24011107").isValid());
    EXPECT_EQ(camera->info.device.name, "店长办公室");
    EXPECT_EQ(shop->parent->info.onlineCount, 15);
    EXPECT_TRUE(waitFor([&] { return shop->info.onlineCount == 6; }));

    // The clearing signal is handled within this call, so no waiting is needed. The node pointers
    // above refer to the emptied tree from here on and must not be used again.
    core->RequestLogout(false);
    EXPECT_EQ(tree.rowCount(), 0);
}

TEST_F(Lists, APollingTaskLoadsInPagesWithStatesAndThumbnails)
{
    addLargeTask();
    ASSERT_EQ(taskCount(), 3);
    // A delay of 0 uses up the first request without harm, so that the next fault meets the second
    // page.
    service.addFault(cameraPages, {Fault::Slow, 0});
    service.addFault(cameraPages, {Fault::CutOff}); // the second page is asked for again
    const QStringList ids = loadLargeTask();
    // A set is compared because a page loaded twice would keep the number of rows right while
    // cameras were missing. Three good replies and the one cut off make 4 requests.
    ASSERT_EQ(QSet<QString>(ids.begin(), ids.end()).size(), 45);
    EXPECT_EQ(requestCount(cameraPages), 4);
    EXPECT_EQ(data->GetCount(), 1);

    // The spies exist before the work begins, so they miss no signal. All 45 states have to arrive
    // with a single update, whereas each image has its own.
    QSignalSpy refreshes(data, &QvDataCore::signalUpdateDeviceStatus), images(data, &QvDataCore::signalUpdateThumbnail);
    data->Initialize();
    for (const QString &id : ids)
        data->GetMgrDevThumbnail()->RequestThumbnail(id);
    ASSERT_TRUE(waitFor([&] { return refreshes.count() == 1 && images.count() == 45; }));
    for (const QString &id : ids)
        EXPECT_TRUE(device(id)->isOnline() && !device(id)->getThumbnail().isNull()) << id.toStdString();
}

TEST_F(Lists, APollingTaskKeepsTheStateThatACamerasOwnServiceHasTold)
{
    // Sets up a record, stores a polling entry with its own online flag over it, and tells which
    // state has won. The own family is used twice with the same record, so everything is set anew
    // each time.
    const auto stateAfter = [&](int family, bool wasOnline, bool flag, const QString &shareId = "share") {
        const QString id = QString("camera%1").arg(family);
        device(id)->type = family;
        device(id)->onlineStatus = wasOnline;
        MgrNetPoll::storeCamera({{"mac", id}, {"type", family}, {"shareId", shareId}, {"onlineStatus", flag}});
        return device(id)->isOnline() != 0;
    };
    // A shared own camera and a Jx camera keep the state in their record. An own camera without a
    // share and a smoke detector take the flag from the polling entry.
    EXPECT_TRUE(stateAfter(DEVICE_FACTORY_OWN, true, false));
    EXPECT_TRUE(stateAfter(DEVICE_FACTORY_OWN, false, true, "")) << "its own service doesn't list it";
    EXPECT_FALSE(stateAfter(DEVICE_FACTORY_JX, false, true));
    EXPECT_FALSE(stateAfter(DEVICE_FACTORY_SMOKE_DETECTOR, true, false));

    // A camera without an earlier record has no state to keep, so the flag counts.
    MgrNetPoll::storeCamera({{"mac", "new"}, {"type", DEVICE_FACTORY_OWN}, {"onlineStatus", true}});
    EXPECT_TRUE(device("new")->isOnline());
}

TEST_F(Lists, APollingTaskEndsAtTheDisplayLimitAndStaysWhenAPageFails)
{
    addLargeTask();
    const QStringList all = loadLargeTask();
    data->SetPollDeviceLimit(30);
    EXPECT_EQ(loadLargeTask(), all.mid(0, 30));

    service.addFault(cameraPages, {Fault::Slow, 0});
    // The first page gets through and each later attempt is cut off. Few of the 1000 faults are
    // used up, so the second load fails from its first page on. Both times the 30 cameras loaded
    // earlier have to stay.
    service.addFault(cameraPages, {Fault::CutOff, 0, 1000});
    EXPECT_EQ(loadLargeTask(), all.mid(0, 30)) << "with the first page only";
    EXPECT_EQ(loadLargeTask(), all.mid(0, 30)) << "without a single page";

    const int requests = requestCount(cameraPages);
    // With no camera to show, not even the first page may be requested.
    data->SetPollDeviceLimit(0);
    loadLargeTask();
    EXPECT_EQ(requestCount(cameraPages), requests);
}

TEST_F(Lists, APollingTaskThatSomebodyElseEmptiesLosesItsCameras)
{
    addLargeTask();
    ASSERT_EQ(loadLargeTask().size(), 45);
    // A reference, so that it shows the new count after the reload; the old count is copied for
    // comparison.
    const POLLING_ITEM_INFO &organisation = polling_node::of(polling.index(0, 0))->info;
    const int countBefore = organisation.cameraCount;
    ASSERT_EQ(BmsNetClient::savePollingTask("Outlet", "3", {}), 0);
    EXPECT_EQ(loadLargeTask(), QStringList());
    EXPECT_EQ(organisation.cameraCount, countBefore - 45);
}

TEST_F(Lists, PollingTasksStayWhenTheListFailsAndGoWhenTheyAreDeleted)
{
    QSignalSpy announcements(data, &QvDataCore::signalGetPollTask);
    ASSERT_EQ(data->RequestPollGetPollSetting(&polling), 0);
    // A single cut-off is enough to make this request fail, unlike that for a page of cameras,
    // which is repeated.
    for (const Fault &fault : {Fault{Fault::CutOff}, {Fault::NotJson}, {Fault::Code, 34001}}) {
        service.addFault(taskList, fault);
        EXPECT_NE(data->RequestPollGetPollSetting(&polling), 0);
    }
    EXPECT_EQ(taskCount(), 2);

    data->RequestPollDelPollSetting("1");
    EXPECT_EQ(taskCount(), 1);
    data->RequestPollDelPollSetting("2");
    EXPECT_TRUE(polling.isEmpty());
    // The first load and the two deletions make three announcements; the three failed loads add
    // none.
    ASSERT_EQ(announcements.count(), 3);
    EXPECT_EQ(announcements.last()[0], true);
}

TEST_F(Lists, APollingTaskThatLoadsAtTheSignOutLeavesNothingForTheNextUser)
{
    service.addFault(cameraPages, {Fault::Slow, 300});
    const QFuture<void> work = QtConcurrent::run([&] { data->RequestPollGetPollSettingInfo("1"); });
    // The request has to be on its way before the sign-out, or it would be refused at the start
    // and the late reply would not be tested.
    ASSERT_TRUE(waitFor([&] { return requestCount(cameraPages) == 1; }));
    core->RequestLogout(false);
    QSignalSpy cameras(data, &QvDataCore::signalGetPollSettingInfo);
    signIn(secondUser);
    finish(work);
    // A late reply must leave no signal, no waiting job and no camera record, although another
    // user is signed in by now.
    EXPECT_EQ(cameras.count() + data->GetCount() + DeviceMgr::Instance()->GetCount(), 0);
}

TEST_F(Lists, ARequestThatStartsAfterTheSignOutIsNoKickOut)
{
    QSignalSpy kickouts(core, &QvCore::signalKickout);
    core->RequestLogout(false);
    EXPECT_NE(data->RequestPollGetPollSetting(&polling), 0);
    EXPECT_FALSE(data->RequestCameraInfoBySerialNos("WW24011101", "", DEVICE_FACTORY_OWN));
    EXPECT_EQ(kickouts.count(), 0);
}

TEST_F(Lists, FollowedCamerasArriveWithTheirStates)
{
    const QString id = "WW24011103";
    MgrNetSg().slotSgAddDevice(id, "1", "111"); // unlike the data core, it leaves the registry empty
    data->Initialize();
    onWorker([&] { data->RequestSgDevList(true, "", &follow); });
    // The first camera within the first group.
    const follow_node *const camera = follow_node::of(follow.index(0, 0, follow.index(0, 0)));
    ASSERT_TRUE(camera);
    EXPECT_EQ(camera->info.name, "收银台");
    EXPECT_EQ(device(id)->getBranchId(), "111");
    EXPECT_TRUE(waitFor([&] { return device(id)->isOnline() && !device(id)->getThumbnail().isNull(); }));

    data->RequestSgUnFollowDevice("1", id);
    data->RequestSgDevList(false, "", &follow);
    EXPECT_EQ(follow.rowCount(follow.index(0, 0)), 0);
}

TEST_F(Lists, AnOlderListOfFollowedCamerasDoesNotReplaceANewerOne)
{
    constexpr char followed[] = "api/v1/star/cameras";
    const QSignalSpy lists(data, &QvDataCore::signalGetGroupDeviceList);
    service.addFault(followed, {Fault::Slow, 500});
    const QFuture<void> older = QtConcurrent::run([&] { data->RequestSgDevList(false, "older", &follow); });
    // Waits until the older request has reached the service and taken the delay; otherwise the
    // newer one might be the slow one.
    ASSERT_TRUE(waitFor([&] { return !service.requests(followed).empty(); }));
    data->RequestSgDevList(false, "newer", &follow);
    finish(older);
    // The older reply comes last and is dropped without a signal.
    ASSERT_EQ(lists.count(), 1);
    EXPECT_EQ(lists[0][0], "newer");
}
