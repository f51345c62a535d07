/*
 * Runs the data core's branch and camera requests against a test service and checks the signals,
 * the device and store managers and the number of requests made. Faults queued for a path are used
 * up in the order they were added, so a test queues them after the loads that should succeed and
 * before the one that should suffer. A load runs on a worker and its results are read from the
 * fixture's signal spies. Camera pages hold 20 items, which the page counts rest on. Online states
 * come from separate queries that finish later, so tests of them wait for answers.
 */
#include "SessionTest.h"
#include "cloudapi/facade/TokenStore.h"
#include "core/managers/MgrNetStore.h"
#include "records/ModelDeviceInfo.h"

#include <Pennock/Pennock.h>

#include <sched.h>

#include <thread>

namespace {

constexpr char cameraPages[] = "api/v1/branches/camerasPage";

class TreeRequests : public SessionTest
{
protected:
    // Loads the root, whose branches come in any order.
    QString newestBranch()
    {
        // This runs on the test's own thread, so the signal has been recorded when the call
        // returns. Taking it out of the spy keeps later checks of the count at one per load.
        data->RequestBmsStoreList("100", model, false);
        const auto ids = items.takeLast()[1].value<QVector<QString>>();
        // Ids are compared as numbers because as text "99" would sort after "100". The list must
        // not be empty, as the result of the search is dereferenced.
        return *std::max_element(ids.begin(), ids.end(), [](auto &a, auto &b) { return a.toInt() < b.toInt(); });
    }

    // Adds a branch with 45 cameras, loads the root and returns the branch's id.
    QString addLargeBranch()
    {
        service.generate(1, 45);
        return newestBranch();
    }

    // Tests read the spies right after this, so it must not return before the load has finished
    // and its signal has been delivered.
    void load(const QString &branchId)
    {
        onWorker([&] { data->RequestBmsStoreList(branchId, model, true); });
    }

    // Reads the latest load, so at least one must have been recorded. Check the count of `items`
    // first where a load may fail.
    QVector<QString> loadedCameras() const { return items.last()[2].value<QVector<QString>>(); }

    // Only an identity that the requests hand back with their results: no test uses it as a model,
    // so the address of the fixture will do.
    void *const model = this;
    QSignalSpy roots{data, &QvDataCore::signalGetBmsStoreRootItems};
    QSignalSpy pages{data, &QvDataCore::signalGetBranchPage};
    // Argument 1 holds the ids of the child branches, 2 those of the cameras, and 3 tells whether
    // cameras were left out.
    QSignalSpy items{data, &QvDataCore::signalGetBmsStoreItems};
    QSignalSpy reloads{data, &QvDataCore::signalGetBranchCameraList};
    QSignalSpy counts{data, &QvDataCore::signalGetDeviceOnlineCount};
    QSignalSpy refreshes{data, &QvDataCore::signalUpdateStoreStatus};
};

} // namespace

TEST_F(TreeRequests, LoadTheRootThenCamerasInPagesThenTheirOnlineStates)
{
    onWorker([&] { data->RequestStoreListRoot(model); });
    ASSERT_EQ(roots.count(), 1);
    EXPECT_EQ(roots[0][0], "100");
    EXPECT_EQ(data->GetOrgLocation(), "上海市静安区南京西路 1266 号");

    const QString branchId = addLargeBranch();
    EXPECT_EQ(store(branchId)->name.get(), "Outlet 1");
    load(branchId);
    ASSERT_EQ(items.count(), 1);
    EXPECT_EQ(loadedCameras().size(), 45);
    EXPECT_EQ(DeviceMgr::Instance()->GetCount(), 45);
    EXPECT_EQ(items[0][3], false);
    // 45 cameras come as 20, 20 and 5, and the short third page ends the loading without a fourth
    // request.
    EXPECT_EQ(requestCount(cameraPages), 3);
    // The online count is not part of the load's result and may come after it, hence the wait.
    ASSERT_TRUE(waitFor([&] { return counts.count() == 1; }));
    EXPECT_EQ(QJsonDocument::fromJson(counts[0][1].toByteArray())["data"]["orgData"]["value"], 45);

    const QSharedPointer<DeviceInfo> last = device(loadedCameras().last());
    EXPECT_FALSE(service.requests(cameraPages)[0].header("Security-Key").empty());
    EXPECT_DOUBLE_EQ(last->longitude, 121.4547);
    EXPECT_EQ(last->getBranchId(), branchId);
    EXPECT_EQ(last->branchLocation.get(), data->GetOrgLocation());
    EXPECT_FALSE(last->isOnline());

    // Loading alone has left the cameras offline, as the check above shows. Their states are
    // awaited only from here on, and both the refresh signal and the states of all 45 cameras must
    // come.
    data->Initialize();
    const QVector<QString> cameras = loadedCameras();
    ASSERT_TRUE(waitFor([&] {
        return refreshes.count() > 0 &&
               std::all_of(cameras.begin(), cameras.end(), [](const QString &id) { return device(id)->isOnline(); });
    }));
    EXPECT_EQ(refreshes[0][1].value<void *>(), model);
}

TEST_F(TreeRequests, AnnounceEachPageOfALargeBranchBeforeTheNextOneComes)
{
    const QString branchId = addLargeBranch();
    service.addFault(cameraPages, {Fault::Slow, 1});
    // The delay on the second and third pages gives the test time to see each announcement while
    // the next page is still under way.
    service.addFault(cameraPages, {Fault::Slow, 300, 2});
    // Started without waiting, unlike load(), so that this thread can watch the pages come in.
    const QFuture<void> loading = QtConcurrent::run([&] { data->RequestBmsStoreList(branchId, model, true); });
    for (const int page : {1, 2}) {
        ASSERT_TRUE(waitFor([&] { return pages.count() == page; }));
        // When page 1 is announced, the request for page 2 may already have gone out but not the
        // one for page 3, so two requests are the most allowed.
        EXPECT_LE(requestCount(cameraPages), page + 1);
        EXPECT_EQ(items.count(), 0);
    }
    finish(loading);
    ASSERT_EQ(items.count(), 1);
    // Each announcement carries all cameras so far, not just the new ones: 20 after the first page
    // and 40 after the second.
    for (int page = 0; page < 2; ++page)
        EXPECT_EQ(pages[page][2].value<QVector<QString>>(), loadedCameras().mid(0, 20 * (page + 1)));
}

TEST_F(TreeRequests, StopAtTheDisplayLimit)
{
    const QString branchId = addLargeBranch();
    load(branchId); // tells how many cameras there are
    // A limit of 0 needs no request at all. 30 takes two pages, of whose 40 cameras 30 are kept,
    // and reports that more exist. 45 is met exactly, so nothing is left over, and 46 gives the
    // same result because the branch has no more to give.
    for (const auto &[limit, pages, more] : {std::tuple(0, 0, true), {30, 2, true}, {45, 3, false}, {46, 3, false}}) {
        // Earlier loads have asked for pages too, so only the difference belongs to this round.
        const int before = requestCount(cameraPages);
        data->SetPollDeviceLimit(limit);
        onWorker([&] { data->loadStorageDeviceList(branchId, model); });
        const QVariantList result = reloads.takeLast();
        EXPECT_EQ(result[1].value<QVector<QString>>().size(), std::min(limit, 45));
        EXPECT_EQ(result[3], more) << limit;
        EXPECT_EQ(requestCount(cameraPages) - before, pages) << limit;
    }
}

TEST_F(TreeRequests, EmptyNothingWhenAResponseFails)
{
    const QString branchId = addLargeBranch();
    load(branchId);
    const QSharedPointer<DeviceInfo> first = device(loadedCameras().first());
    // Set by hand so that a failed request that reset the camera's state would show up below.
    first->onlineStatus = 1;
    items.clear();
    data->ClearContext();

    const Fault faults[] = {{Fault::CutOff}, {Fault::Empty}, {Fault::NotJson}, {Fault::Code, 34001}, {Fault::Code, 0}};
    for (const Fault &fault : faults) {
        service.addFault("api/v1/branches/root", fault);
        data->RequestStoreListRoot(model);
        // The load that follows uses up this fault. The faults for the camera pages are queued
        // only after it, so the second load gets past the children and fails in the middle of the
        // cameras.
        service.addFault("api/v1/branches/" + branchId.toStdString() + "/children", fault);
        load(branchId);
        // Two rounds because two calls follow, load() and loadStorageDeviceList(), and each uses
        // up one good page and one bad one.
        for (int round = 0; round < 2; ++round) { // the first page arrives, the second does not
            service.addFault(cameraPages, {Fault::Slow, 1});
            service.addFault(cameraPages, fault);
        }
        load(branchId);
        data->loadStorageDeviceList(branchId, model);

        // Names the failing fault by its index in the array, since the loop has no counter.
        SCOPED_TRACE(&fault - faults);
        // Counts cannot be negative, so a sum of 0 means that none of the three signals came. Half
        // a camera list must not be announced as if it were whole.
        EXPECT_EQ(roots.count() + items.count() + reloads.count(), 0);
        EXPECT_EQ(store(branchId)->levelDeviceCount, 45);
        EXPECT_TRUE(first->isOnline());
    }

    // The tree does not depend on these.
    service.addFault("api/v1/branches/" + branchId.toStdString(), {Fault::CutOff, 0, 2});
    // With the branch's own request and the online count both cut off, the load still delivers 45
    // cameras and the name learned earlier stays.
    service.addFault("flow/pc/onlineDevice", {Fault::CutOff});
    load(branchId);
    EXPECT_EQ(loadedCameras().size(), 45);
    EXPECT_EQ(store(branchId)->name.get(), "Outlet 1");
}

TEST_F(TreeRequests, AskAgainForOnlineCountsThatFailed)
{
    // One fault for each of the three loads below, so that every first attempt to get a count
    // fails.
    service.addFault("flow/pc/onlineDevice", {Fault::CutOff, 0, 3});
    for (const char *branch : {"110", "120", "120"})
        load(branch);
    EXPECT_EQ(counts.count(), 0) << "the tree keeps what it knows";
    EXPECT_TRUE(waitFor([&] { return counts.count() >= 2; }));
    // A set, because 120 was loaded twice and may be answered more than once, and the order of the
    // repeated requests is not fixed.
    QSet<QString> branches;
    for (const QVariantList &count : counts)
        branches << count[0].toString();
    EXPECT_EQ(branches, (QSet<QString>{"110", "120"}));
}

TEST_F(TreeRequests, TakeNullForAnEmptyList)
{
    service.generate(1, 20); // a full page of cameras, then an empty one
    const QString branchId = newestBranch();
    service.addFault("api/v1/branches/" + branchId.toStdString() + "/children", {Fault::Empty, 1});
    // The 20 cameras fill the first page, so a second request has to find the end. Null there ends
    // the list and the load succeeds, whereas the plain Empty fault in
    // EmptyNothingWhenAResponseFails makes it fail without a signal.
    service.addFault(cameraPages, {Fault::Empty, 1, 2});
    load(branchId);
    ASSERT_EQ(items.count(), 1);
    EXPECT_EQ(loadedCameras().size(), 20);
    EXPECT_EQ(requestCount(cameraPages), 2);
}

TEST_F(TreeRequests, LeaveNothingBehindWhenTheUserChangesMeanwhile)
{
    // Each round holds up one of these requests and signs out while it is under way, so that every
    // stage of a load is interrupted once.
    const char *const steps[] = {"api/v1/branches/root",
                                 "api/v1/branches/140",
                                 "api/v1/branches/140/children",
                                 "api/v1/orgs/config",
                                 cameraPages,
                                 "flow/pc/onlineDevice",
                                 "gb/device/status",
                                 "dcs/device/getDeviceStatusMulti",
                                 "pavro/sigV2/device/smb/deviceListGB"};
    data->Initialize();
    for (const char *step : steps) {
        SCOPED_TRACE(step);
        const int before = requestCount(step);
        service.addFault(step, {Fault::Slow, 300});
        const QFuture<void> work = QtConcurrent::run([&] {
            // Compares pointers, not text, which works because the loop copies them from this same
            // array.
            if (step == steps[0])
                data->RequestStoreListRoot(model);
            else
                data->RequestBmsStoreList("140", model, true);
        });
        // Without this wait the sign-out could come before the request, and the round would test
        // nothing.
        ASSERT_TRUE(waitFor([&] { return requestCount(step) > before; }));
        core->RequestLogout(false);
        // What was announced before the sign-out was rightful, so it is dropped here and only late
        // results count. From the second round on the same user signs out and in again, so
        // comparing user names would not be enough to recognise a late result.
        for (QSignalSpy *spy : {&roots, &items, &counts, &refreshes})
            spy->clear();
        signIn(secondUser);
        finish(work);
        // All work of the old session must have ended and its queued signals must have been
        // delivered before the checks, or a late result would go unnoticed.
        data->commandThreads.waitForDone();
        QCoreApplication::processEvents();

        EXPECT_EQ(roots.count() + items.count() + counts.count() + refreshes.count(), 0);
        EXPECT_EQ(DeviceMgr::Instance()->GetCount(), 0);
        EXPECT_EQ(StoreMgr::Instance()->GetCount(), 0);
        EXPECT_EQ(data->GetOrgLocation(), "");
    }
}

TEST_F(TreeRequests, DropAResultThatWaitsInTheEventQueueAtSignOut)
{
    // Joining the thread does not run this thread's event loop, so the result is still queued when
    // the user signs out. The device count below proves that the load itself had succeeded.
    std::thread([&] { data->RequestBmsStoreList("111", model, true); }).join();
    ASSERT_GT(DeviceMgr::Instance()->GetCount(), 0);
    core->RequestLogout(false);
    QCoreApplication::processEvents();
    EXPECT_EQ(items.count(), 0);
}

TEST_F(TreeRequests, AskEachFamilyForItsOnlineStates)
{
    QVector<QString> all;
    for (const char *branchId : {"111", "113", "140"}) {
        load(branchId);
        all += loadedCameras();
    }
    const auto offline = [&] {
        QStringList ids;
        for (const QString &id : all) {
            if (!device(id)->isOnline())
                ids << id;
        }
        return ids;
    };
    const auto refreshStates = [&] {
        // The callbacks refer to this local, so the lambda also waits for the queries to end
        // before it returns.
        std::atomic<int> answers{0};
        data->GetMgrNetStore()->StartOnlineStateQuery(all, [&] { ++answers; });
        ASSERT_TRUE(waitFor([&] { return answers == 5; })); // two from the cameras of the national standard
        data->GetMgrNetStore()->waitForOnlineStates();
    };
    refreshStates();
    EXPECT_EQ(offline(), (QStringList{"WW24011106", "WW24011305"}));
    // The cameras of this family share one request, however many branches they come from.
    EXPECT_EQ(requestCount("pavro/sigV2/device/smb/deviceListGB"), 1);
    EXPECT_STRNE(qv::GetPkByDeviceId("WW24011101"), "");
    EXPECT_EQ(device("WW24014001")->GetLabelList(), (QVariantList{1, 6}));
    EXPECT_EQ(device("WW24014001")->GetLabelName(), "入口 Entrance");
    EXPECT_EQ(device("WW24014001")->labels.get().at(1)["branchId"], "100");

    // A failed request changes nothing: an offline camera would not be tried again.
    for (const char *path : {"pavro/sigV2/device/smb/deviceListGB", "gb/device/status", "api/assign/ddns/getStatus",
                             "dcs/device/getDeviceStatusMulti"})
        service.addFault(path, {Fault::CutOff, 0, 5});
    for (const char *branchId : {"111", "113", "140"})
        load(branchId);
    BmsNetClient::searchBranchCameras("WW2401", false);
    // The callback must run for failed requests too, or the wait for five answers would time out.
    refreshStates();
    EXPECT_EQ(offline(), (QStringList{"WW24011106", "WW24011305"}));
}

TEST_F(TreeRequests, AskAgainForOnlineStatesThatTheyDidNotGet)
{
    // One camera of each family, with the failure that its first request meets.
    const struct
    {
        const char *path, *id;
        Fault::Kind fault;
    } cameras[] = {{"pavro/sigV2/device/smb/deviceListGB", "WW24011101", Fault::CutOff},
                   {"dcs/device/getDeviceStatusMulti", "WW24011107", Fault::CutOff},
                   {"api/assign/ddns/getStatus", "WW24011304", Fault::CutOff},
                   {"gb/device/status", "WW24014002", Fault::NotJson}};
    for (const char *branchId : {"111", "113", "140"})
        load(branchId);
    QVector<QString> ids;
    for (const auto &[path, id, fault] : cameras) {
        service.addFault(path, {fault});
        ids << id;
    }
    const auto isAwaited = [](const QString &id) { return device(id)->isStateAwaited.load(); };
    EXPECT_TRUE(std::all_of(ids.begin(), ids.end(), isAwaited));
    data->GetMgrNetStore()->StartOnlineStateQuery(ids, [] {});
    // The first query clears the mark even though it fails. The camera must still be remembered
    // for another attempt, which the checks below wait for.
    EXPECT_TRUE(waitFor([&] { return std::none_of(ids.begin(), ids.end(), isAwaited); }));
    EXPECT_FALSE(device(ids.first())->isOnline()) << "it is asked again only after a while";
    for (const auto &[path, id, fault] : cameras) {
        // The copy `id = id` is needed because a lambda cannot portably capture a structured
        // binding before C++20.
        EXPECT_TRUE(waitFor([&, id = id] { return device(id)->isOnline(); })) << id;
        // Two requests each: the one that failed and a single repetition.
        EXPECT_EQ(requestCount(path), 2) << path;
    }
}

TEST_F(TreeRequests, GoOnWithTheNextNationalStandardCameraWhenTheServiceFailsForOne)
{
    const std::string path = "gb/device/status";
    service.addFault(path, {Fault::Code, 500, 8}); // as many as are asked for at once
    QVector<QString> ids;
    for (int i = 0; i < 9; ++i) {
        ids << "camera" + QString::number(i);
        device(ids.last())->type = DEVICE_FACTORY_GB;
    }
    std::atomic<int> answers{0};
    data->GetMgrNetStore()->StartOnlineStateQuery(ids, [&] { ++answers; });
    // Nine cameras give eight answers but nine requests. An answer therefore stands for one of the
    // eight parallel runs, and a run whose camera failed goes on to the ninth instead of giving
    // up.
    EXPECT_TRUE(waitFor([&] { return answers == 8; }));
    EXPECT_EQ(requestCount(path), 9);
    core->RequestLogout(false);
    data->GetMgrNetStore()->waitForOnlineStates();
}

TEST_F(TreeRequests, AskAgainForTheLostPartOfALargeBranch)
{
    const std::string path = "pavro/sigV2/device/smb/deviceListGB";
    service.generate(1, 60);
    load(newestBranch());
    const QVector<QString> all = loadedCameras();
    ASSERT_EQ(all.size(), 60);
    service.addFault(path, {Fault::CutOff});
    data->GetMgrNetStore()->StartOnlineStateQuery(all, [] {});
    EXPECT_TRUE(waitFor(
        [&] { return std::all_of(all.begin(), all.end(), [](const QString &id) { return device(id)->isOnline(); }); }));
    // Two requests cover the 60 cameras and the one that was cut off is repeated. Asking for the
    // whole branch again would make four.
    EXPECT_EQ(requestCount(path), 3);
}

TEST_F(TreeRequests, ASilentServiceHoldsUpOnlyItsOwnCameras)
{
    constexpr int silence = 4000;
    QVector<QString> all;
    for (const char *branchId : {"111", "113", "140"}) {
        load(branchId);
        all += loadedCameras();
    }
    // The count of 99 covers every request to this service during the test, repeated ones
    // included.
    service.addFault("gb/device/status", {Fault::Slow, silence, 99});
    QElapsedTimer elapsed;
    elapsed.start();
    std::atomic<int> answers{0};
    data->GetMgrNetStore()->StartOnlineStateQuery(all, [&] { ++answers; });
    // The three other families have answered, while both cameras of the silent service are still
    // waiting.
    EXPECT_TRUE(waitFor([&] { return answers == 3; }));
    EXPECT_TRUE(waitFor([&] { return requestCount("gb/device/status") == 2; })) << "one camera waits for another";
    // Less time than a single silent request takes, so nothing above can have waited for one to
    // end.
    EXPECT_LT(elapsed.elapsed(), silence);
    for (const char *id : {"WW24011101", "WW24011107", "WW24011304"})
        EXPECT_TRUE(device(id)->isOnline()) << id;
    core->RequestLogout(false);
    data->GetMgrNetStore()->waitForOnlineStates();
}

TEST_F(TreeRequests, AskForManyNationalStandardCamerasAtOnceAndForTheNewestBranchFirst)
{
    const std::string path = "gb/device/status";
    service.addFault(path, {Fault::Slow, 3000});
    // With eight requests under way, the first ends after 3000 and the others after 6000. In
    // between a single thread is free, which makes the order of the next requests predictable.
    service.addFault(path, {Fault::Slow, 6000, 7}); // leaves one thread for the others

    cpu_set_t all, one;
    ASSERT_EQ(sched_getaffinity(0, sizeof all, &all), 0);
    CPU_ZERO(&one);
    CPU_SET(sched_getcpu(), &one);
    // The mask applies to the calling thread only. It is restored right after the manager is
    // built, because threads started later inherit it and would all share one core.
    sched_setaffinity(0, sizeof one, &one);
    MgrNetStore manager; // as on a computer with one core
    sched_setaffinity(0, sizeof all, &all);

    std::atomic<int> answers{0};
    const auto ask = [&](const char *branch, int cameras) {
        QVector<QString> ids;
        for (int i = 0; i < cameras; ++i) {
            ids << branch + QString::number(i);
            device(ids.last())->type = DEVICE_FACTORY_GB;
        }
        manager.StartOnlineStateQuery(ids, [&] { ++answers; });
    };
    ask("first", 8);
    // Eight requests at once show that the number of threads does not follow the number of cores.
    EXPECT_TRUE(waitFor([&] { return requestCount(path) == 8; }));
    // Not 0, because the shorter request may already have ended.
    EXPECT_LE(answers, 1);
    ask("second", 1);
    ask("third", 1);
    EXPECT_TRUE(waitFor([&] { return requestCount(path) == 10; }));
    // Index 8 is the ninth request, the first one after the eight that filled the threads. It must
    // be for "third", although "second" was queued earlier.
    EXPECT_NE(service.requests(path)[8].body.find("third0"), std::string::npos) << service.requests(path)[8].body;
    core->RequestLogout(false);
    manager.waitForOnlineStates();
}

TEST_F(TreeRequests, TakeCameraItemsThatAPageHasFetched)
{
    QVector<std::shared_ptr<ModelDeviceInfo>> cameras;
    bool isTruncated = false;
    BmsNetClient::fetchBranchCameraRecords("140", "", cameras, isTruncated);
    ASSERT_EQ(cameras.size(), 7);
    const std::string key = "AbCdEfGh01234567";
    cameras[0]->latitudeEnc = aesCbcEncryptText("12.5", key);
    cameras[1]->latitudeEnc = "broken";
    // The encrypted latitude cannot be read and the plain values are 0, so this record has no
    // usable position. The 7 set below must then survive the update.
    cameras[1]->latitude = cameras[1]->longitude = 0;
    device(cameras[1]->mac)->latitude = 7;

    data->GetMgrNetStore()->UpdateCameraStatusInfo(cameras, "140", QString::fromStdString(key));
    for (const auto &camera : cameras) {
        EXPECT_TRUE(device(camera->mac)->isOnline()) << camera->mac.toStdString();
        EXPECT_EQ(device(camera->mac)->getDeviceName(), camera->cameraName);
    }
    EXPECT_EQ(device(cameras[0]->mac)->latitude, 12.5);
    EXPECT_EQ(device(cameras[0]->mac)->longitude, 0);
    EXPECT_EQ(device(cameras[1]->mac)->latitude, 7);
}

TEST_F(TreeRequests, RememberTheExpandedBranchesOfEachUser)
{
    data->AddStoreExpandPath("110", {"100"});
    data->AddStoreExpandPath("111", {"100", "110"});
    data->AddStoreExpandPath("130", {"100"});
    data->UpdateStoreExpandPath("110");
    const auto restoredFor = [&](const QString &user) {
        // Signing out must empty the set in memory, so whatever is found after the next sign-in
        // was restored from storage.
        core->RequestLogout(false);
        EXPECT_FALSE(data->expandedPaths.contains("130"));
        signIn(user);
        data->RestoreStoreExpandPaths();
        QStringList ids;
        for (const char *id : {"100", "110", "111", "130"}) {
            if (data->expandedPaths.contains(id))
                ids << id;
        }
        return ids;
    };
    EXPECT_EQ(restoredFor(secondUser), QStringList());
    // 110 was taken out by UpdateStoreExpandPath, yet 111 beneath it is still remembered. 100 was
    // only named as a parent and is not stored itself.
    EXPECT_EQ(restoredFor(firstUser), (QStringList{"111", "130"}));
}

TEST_F(TreeRequests, RestoreExpandedBranchesOfFormerVersions)
{
    // Former versions stored the whole path to each branch.
    Pennock::Instance()->UpdateOrganizationHistoryInfo(firstUser, {{"root", "a", "b"}, {"root", "c"}, {}});
    // Each id after the first in a path becomes an entry of its own, so the first path yields a
    // and b. The empty path must do no harm.
    data->RestoreStoreExpandPaths();
    const ExpandedPaths &expanded = data->expandedPaths;
    EXPECT_TRUE(expanded.contains("a") && expanded.contains("b") && expanded.contains("c"));
    EXPECT_FALSE(expanded.contains("root"));
}
