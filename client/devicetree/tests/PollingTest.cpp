/*
 * Plays the operator of the polling page and the branch tree, and checks which plan runs, what the
 * video wall holds, which tasks are listed and which requests were sent. A plan starts from a
 * task's menu or from a branch's menu. A branch's cameras are loaded first, and the branch then
 * becomes a task of the service that is added, updated or left alone. The fixture combines clicks
 * with settle, which lets pending work finish; the start helpers leave it out so that a test can
 * step in halfway. Faults must be added before the request they are meant for.
 */
#include "PanelTest.h"

#include <core/managers/PollTaskCameras.h>
#include <core/models/ModelPollingTask.h>
#include <devicetree/rows/WaitingRows.h>

#include <QLineEdit>

namespace {

class Polling : public PanelTest
{
protected:
    // Looks the row up afresh on each call, since reloading the list replaces its rows. The index
    // is invalid if the task is not listed, which many tests check.
    QModelIndex taskRow(const QString &id) const
    {
        polling_node *task = nullptr;
        return static_cast<ModelPollingTask *>(tasks->model())->GetModeIndexById(task, id);
    }

    // The right click also loads the task's cameras. After settle they are in the model, so
    // callers can read the task's children.
    void openMenuOf(const QString &taskId)
    {
        find("m_pBtnPolling")->click();
        click(tasks, taskRow(taskId), Qt::RightButton);
        settle();
    }

    // Returns as soon as the wall has been asked to play what is known.
    void startBranch(const QString &id)
    {
        click(tree, branchRow(tree, id), Qt::RightButton);
        choose("storeMenu", "pBtn_OneKeyPoll");
    }

    // The same for a click while something else is under way.
    void startAnotherBranch(const QString &id)
    {
        click(tree, branchRow(tree, id), Qt::RightButton);
        find("pBtn_OneKeyPoll", find<QWidget>("storeMenu"))->click();
    }

    // Use this where the outcome counts. Where something has to happen between the click and the
    // answers, use startBranch and call settle later.
    void pollBranch(const QString &id)
    {
        startBranch(id);
        settle();
    }

    // With 45 cameras, which come in three pages.
    QString addLargeBranch()
    {
        service.generate(1, 45);
        // Signing in again makes the panel read its branches once more, now with the generated
        // one.
        emit data->signalLoginFinish();
        settle();
        return "1000012";
    }

    StoreDelegateBase *search(const QString &text)
    {
        find<QLineEdit>("lineEdit_search")->setText(text);
        find("pushButton")->click();
        settle();
        return find<StoreDelegateBase>("treeView_searchOrg");
    }

    QTreeView *const tasks = find<QTreeView>("treeView_PollingTask");
    VideoPollManager *const plan = VideoPollManager::Instance();
};

} // namespace

TEST_F(Polling, StartsExactlyTheOnlineCamerasOfATaskThatWasNeverOpened)
{
    openMenuOf("1");
    ASSERT_EQ(tasks->model()->rowCount(taskRow("1")), 6);
    // The states change after the menu was opened, so the choice must go by the status at the
    // moment of the click. Of six cameras four go offline and two remain.
    for (const char *id : {"WW24011101", "WW24011301", "WW24012201", "WW24013101"})
        device(id)->onlineStatus = 0;
    choose("pollingMenu", "pBtn_PollOnline");

    EXPECT_EQ(plan->getPollingId(), "1");
    QStringList onWall;
    for (const auto &camera : polling_node::of(taskRow("1"))->children) {
        if (VideoManager::Instance()->isDevicePlaying(camera->info.deviceId))
            onWall << camera->info.deviceId;
    }
    EXPECT_EQ(onWall, (QStringList{"WW24011201", "WW24012101"}));
}

TEST_F(Polling, AToolTipTellsCamerasOfTheSameNameApart)
{
    openMenuOf("1");
    find<QWidget>("pollingMenu")->close();
    const auto &cameras = polling_node::of(taskRow("1"))->children;
    ASSERT_EQ(cameras.size(), 6u);
    for (const auto &camera : cameras) {
        // The expected tip is the branch's name, which is what differs between cameras that are
        // called the same.
        const QString tip = toolTipOf(tasks, tasks->model()->index(camera->position, 0, taskRow("1")));
        EXPECT_EQ(tip, "<nobr>" + store(device(camera->info.deviceId)->getBranchId())->name + "</nobr>");
        // Guards the check above, which would also hold if neither the tip nor the branch had a
        // name.
        EXPECT_NE(tip, "<nobr></nobr>");
    }
}

TEST_F(Polling, ATaskThatWasOpenedBeforeStartsWithItsPresentCameras)
{
    openMenuOf("1");
    find<QWidget>("pollingMenu")->close();
    QJsonArray cameras;
    for (const int cameraId : {11101, 11102})
        cameras.append(QJsonObject{{"order", cameras.size() + 1}, {"cameraId", cameraId}});
    // Goes straight to the service, so the panel still has the six former cameras and has to read
    // the task again when its menu is opened.
    ASSERT_EQ(BmsNetClient::savePollingTask("Changed by somebody else", "1", cameras), 0);

    openMenuOf("1");
    choose("pollingMenu", "pBtn_PollOnline");
    for (const char *id : {"WW24011101", "WW24011102"})
        EXPECT_TRUE(VideoManager::Instance()->isDevicePlaying(id)) << id;
    // Positions on the wall count from 0, so with two cameras position 2 must be free.
    EXPECT_EQ(VideoManager::Instance()->heldDevice(2), "");
}

TEST_F(Polling, TheMenuOpensBeforeTheCamerasAreKnown)
{
    find("m_pBtnPolling")->click();
    settle();
    // The page with the cameras is delayed, so the menu must show at once with its entry disabled.
    // The entry can be chosen when the cameras have arrived.
    service.addFault("api/v1/pollinges/camerasPage", {Fault::Slow, 2000});
    click(tasks, taskRow("1"), Qt::RightButton);
    EXPECT_TRUE(find<QWidget>("pollingMenu")->isVisible());
    EXPECT_FALSE(find("pBtn_PollAll")->isEnabled());
    choose("pollingMenu", "pBtn_PollAll");
    EXPECT_EQ(plan->getPollingId(), "1");
}

TEST_F(Polling, TheMenuLeavesACollapsedTaskCollapsed)
{
    openMenuOf("1");
    find<QWidget>("pollingMenu")->close();
    // The first opening expands the task. This makes sure that the collapse below changes
    // something.
    ASSERT_TRUE(tasks->isExpanded(taskRow("1")));
    tasks->collapse(taskRow("1"));

    openMenuOf("1");
    EXPECT_TRUE(find<QWidget>("pollingMenu")->isVisible());
    EXPECT_FALSE(tasks->isExpanded(taskRow("1")));
}

TEST_F(Polling, ATaskIsOfferedWithAllItsCamerasOrNotAtAll)
{
    service.generate(1, 25);
    QJsonArray cameras;
    for (int id = 1000042; id < 1000042 + 25; ++id)
        cameras.append(QJsonObject{{"order", cameras.size() + 1}, {"cameraId", id}});
    ASSERT_EQ(BmsNetClient::savePollingTask("Outlet", {}, cameras), 0);
    data->UpdatePoolDeviceTree();
    settle();
    openMenuOf("3");
    ASSERT_EQ(tasks->model()->rowCount(taskRow("3")), 25);
    find<QWidget>("pollingMenu")->close();
    toasts.take();

    // The first page passes and the rest fail, so a reading breaks off halfway. The 25 cameras
    // known from before must stay, and not be replaced by the part that was read.
    service.addFault("api/v1/pollinges/camerasPage", {Fault::Slow, 0});
    service.addFault("api/v1/pollinges/camerasPage", {Fault::CutOff, 0, 1000});
    openMenuOf("3");
    EXPECT_TRUE(find<QWidget>("pollingMenu")->isVisible());
    EXPECT_EQ(tasks->model()->rowCount(taskRow("3")), 25);
    find<QWidget>("pollingMenu")->close();

    // Reloading the list drops the cameras that were known. With the fault still active nothing
    // complete can be offered, so the entry stays disabled.
    data->UpdatePoolDeviceTree();
    settle();
    openMenuOf("3");
    EXPECT_FALSE(find("pBtn_PollAll")->isEnabled());
    // Toasts were last taken before the first failure, so the one message stands for both failed
    // readings.
    EXPECT_EQ(toasts.take(), QStringList{"The service does not respond. Please try again later."});
}

TEST_F(Polling, TheListArrivesOnceTheServiceIsBack)
{
    // Empties the list, and the sign-in that follows cannot fill it. Opening the page therefore
    // has to ask again, with a wheel to show it.
    emit data->signalResetPollModel();
    service.addFault("api/v1/pollinges", {Fault::CutOff});
    emit data->signalLoginFinish();
    settle();
    service.addFault("api/v1/pollinges", {Fault::Slow, 1000});
    find("m_pBtnPolling")->click();
    EXPECT_TRUE(waitFor([&] { return WaitingRows::hasWheel(tasks, {}); }));
    EXPECT_FALSE(find<QWidget>("FmNoItems")->isVisible()) << "it would say that there are no tasks";
    ASSERT_EVENTUALLY(taskRow("1").isValid());
    EXPECT_FALSE(WaitingRows::hasWheel(tasks, {}));
    EXPECT_FALSE(find<QWidget>("FmNoItems")->isVisible());
}

TEST_F(Polling, ANewTaskIsListedOnceTheServiceIsBack)
{
    service.addFault("api/v1/pollinges", {Fault::Slow, 0}); // the search for an earlier task of the branch
    // Hits the reading of the list that follows the adding. The plan runs all the same, and the
    // task must turn up in the list later without another click.
    service.addFault("api/v1/pollinges", {Fault::CutOff});
    pollBranch("140");
    ASSERT_TRUE(plan->isPolling());
    ASSERT_EVENTUALLY(taskRow(plan->getPollingId()).isValid());
}

TEST_F(Polling, OpeningThePageShowsWhatOthersHaveChangedAndElseKeepsOpenTasksOpen)
{
    openMenuOf("2");
    find<QWidget>("pollingMenu")->close();
    // Leaving the page and coming back reads the list again. A task that has not changed must keep
    // its expanded state.
    find("m_pBtnOriganization")->click();
    find("m_pBtnPolling")->click();
    settle();
    EXPECT_TRUE(tasks->isExpanded(taskRow("2")));

    ASSERT_EQ(BmsNetClient::deletePollingTask("1"), 0);
    ASSERT_EQ(BmsNetClient::savePollingTask("Weekend", {}, {QJsonObject{{"order", 1}, {"cameraId", 11101}}}), 0);
    // The page is open already. The click on its button still has to fetch the list, in which task
    // 1 is gone and the new task has become 3.
    find("m_pBtnPolling")->click();
    settle();
    EXPECT_FALSE(taskRow("1").isValid());
    EXPECT_TRUE(taskRow("3").isValid());
}

TEST_F(Polling, ATaskThatSomebodyElseHasDeletedLeavesTheListWhenItIsChosen)
{
    find("m_pBtnPolling")->click();
    settle();
    ASSERT_EQ(BmsNetClient::deletePollingTask("1"), 0);
    // The row is still shown, since the panel knows nothing of the deletion. Reading the task's
    // cameras is what reveals it.
    click(tasks, taskRow("1"), Qt::RightButton);
    settle();
    EXPECT_FALSE(taskRow("1").isValid());
}

TEST_F(Polling, ARunningPlanIsStoppedOnlyWithConsent)
{
    plan->startDevicePoll({"WW24011101"}, 30, "1");
    // Refusing must leave the plan alone and also keep the branch from being saved as a task.
    answering("pBtn_Cancel", [&] { pollBranch("140"); });
    EXPECT_EQ(plan->getPollingId(), "1");
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 0);
    find<QWidget>("storeMenu")->close();

    openMenuOf("2");
    answering("pBtn_Confirm", [&] { choose("pollingMenu", "pBtn_DeletePoll"); });
    settle();
    EXPECT_FALSE(plan->isPolling());
    EXPECT_FALSE(taskRow("2").isValid());
    EXPECT_FALSE(find<QWidget>("FmNoItems")->isVisible());

    openMenuOf("1");
    answering("pBtn_Confirm", [&] { choose("pollingMenu", "pBtn_DeletePoll"); });
    settle();
    // Task 1 was the last one, so the notice that there are no tasks is now right. After the
    // deletion of task 2 it was not.
    EXPECT_TRUE(find<QWidget>("FmNoItems")->isVisible());
}

TEST_F(Polling, ARunningPlanGoesOnWhenTheNextBranchHasNoCamerasOfItsOwn)
{
    MessageBoxes questions;
    plan->startDevicePoll({"WW24011101"}, 30, "1");
    // The first visit has to load the branch, the second finds it loaded. Neither may ask for
    // consent, as there is nothing that could replace the running plan.
    for (int visit = 0; visit < 2; ++visit) { // its child branches are known from the first one on
        pollBranch("110");
        EXPECT_TRUE(toasts.take().contains("No device in current store, cannot poll."));
        EXPECT_EQ(plan->getPollingId(), "1");
        EXPECT_TRUE(VideoManager::Instance()->isDevicePlaying("WW24011101"));
    }
    EXPECT_EQ(questions.texts, QStringList());
}

TEST_F(Polling, ARunningPlanGoesOnUntilTheNextBranchsCamerasAreKnown)
{
    plan->startDevicePoll({"WW24011101"}, 30, "1");
    // Holds the answer back until release. Consent is given before that, yet the wall must not go
    // blank while the cameras are unknown.
    service.addFault("api/v1/branches/camerasPage", {Fault::Held});
    answering("pBtn_Confirm", [&] { startBranch("140"); });
    EXPECT_EQ(plan->getPollingId(), "1");
    service.release();
    settle();
    EXPECT_TRUE(VideoManager::Instance()->isDevicePlaying("WW24014001"));
}

TEST_F(Polling, ABranchOfWhichNothingIsKnownReplacesAPlanOnlyWithConsent)
{
    StoreDelegateBase *const results = search("London");
    plan->startDevicePoll({"WW24011101"}, 30, "1");
    // The branch was found by a search and not opened, so its cameras must be loaded before the
    // question makes sense. The checks at the start of the second round confirm that the refusal
    // in the first changed nothing.
    for (const char *answer : {"pBtn_Cancel", "pBtn_Confirm"}) {
        EXPECT_EQ(plan->getPollingId(), "1");
        EXPECT_EQ(requestCount("api/v1/pollinges/add"), 0);
        click(results, branchRow(results, "132"), Qt::RightButton);
        answering(answer, [&] {
            choose("storeMenu", "pBtn_OneKeyPoll");
            // Belongs inside the answered block, because the question may come up only while the
            // branch loads.
            settle();
        });
    }
    EXPECT_TRUE(taskRow(plan->getPollingId()).isValid());
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 1);
}

TEST_F(Polling, ADeletedTaskLeavesTheListAndARefusedDeletionIsReported)
{
    openMenuOf("1");
    service.addFault("api/v1/pollinges/1", {Fault::Code, 34001});
    answering("pBtn_Confirm", [&] { choose("pollingMenu", "pBtn_DeletePoll"); });
    EXPECT_TRUE(taskRow("1").isValid());
    EXPECT_TRUE(toasts.take().contains("The polling task could not be deleted, please try again"));

    openMenuOf("1");
    // The service deletes the task, but the list cannot be read afterwards. The row has to be
    // removed without it, and the other task must stay.
    service.addFault("api/v1/pollinges", {Fault::CutOff});
    answering("pBtn_Confirm", [&] { choose("pollingMenu", "pBtn_DeletePoll"); });
    settle();
    EXPECT_FALSE(taskRow("1").isValid()) << "although the list could not be read again";
    EXPECT_TRUE(taskRow("2").isValid());
}

TEST_F(Polling, ABranchThatWasNeverOpenedBecomesATaskWithoutItsSensor)
{
    pollBranch("110"); // it has no cameras of its own
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 0);

    pollBranch("140");
    ASSERT_EQ(requestCount("api/v1/pollinges/add"), 1);
    ASSERT_TRUE(plan->isPolling());
    const polling_node *task = polling_node::of(taskRow(plan->getPollingId()));
    ASSERT_TRUE(task);
    EXPECT_EQ(task->info.name, "昆山中心仓 Kunshan Warehouse");
    // The sensor is left out of this count: five cameras become the task.
    EXPECT_EQ(task->info.cameraCount, 5);
}

TEST_F(Polling, ABranchStartsWithItsFirstCamerasAndGoesOnWithAll)
{
    const QString branch = addLargeBranch();
    // Lets the first page arrive and leaves the second one held. The plan starts with what is
    // there, but the task must not be added before all 45 cameras are known.
    service.addFault("api/v1/branches/camerasPage", {Fault::Slow, 1});
    service.addFault("api/v1/branches/camerasPage", {Fault::Held});
    startBranch(branch);
    ASSERT_EVENTUALLY(plan->isPolling());
    EXPECT_EQ(VideoManager::Instance()->splitScreenMode(), SPLIT_SCREEN_16);
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 0);
    const QString first = VideoManager::Instance()->heldDevice(0);

    service.release();
    settle();
    const polling_node *task = polling_node::of(taskRow(plan->getPollingId()));
    ASSERT_TRUE(task);
    EXPECT_EQ(task->info.cameraCount, 45);
    EXPECT_EQ(VideoManager::Instance()->heldDevice(0), first) << "what plays goes on";
    // Going back from the first page leads to the last. With 16 cameras a page, 45 fill two pages
    // and 13 places of the third, so place 12 is taken and place 13 is free.
    plan->showPreviousPage(); // the last one
    EXPECT_NE(VideoManager::Instance()->heldDevice(12), "");
    EXPECT_EQ(VideoManager::Instance()->heldDevice(13), "");
}

TEST_F(Polling, ABranchsPlanThatIsStoppedWhileItLoadsStaysStopped)
{
    const QString branch = addLargeBranch();
    // Opening the branch first makes cameras known, so the plan runs right after the click,
    // without waiting. The rest of the branch is then held, and its late arrival must neither
    // restart the plan nor save a task.
    open(tree, {branch});
    service.addFault("api/v1/branches/camerasPage", {Fault::Held});
    startBranch(branch);
    EXPECT_TRUE(plan->isPolling());
    plan->stopPoll();
    service.release();
    settle();
    EXPECT_FALSE(plan->isPolling());
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 0);
}

TEST_F(Polling, ABranchThatIsPolledAgainWhileItsTaskIsAddedGetsNoSecondOne)
{
    // Keeps the adding under way while the same branch is chosen again. The second start has to
    // use the task being added, so one add request is all that may be sent.
    service.addFault("api/v1/pollinges/add", {Fault::Slow, 1500});
    startBranch("140");
    ASSERT_EVENTUALLY(requestCount("api/v1/pollinges/add") == 1);
    answering("pBtn_Confirm", [&] { startAnotherBranch("140"); });
    settle();
    EXPECT_TRUE(plan->isPolling());
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 1);
    EXPECT_TRUE(taskRow(plan->getPollingId()).isValid());
}

TEST_F(Polling, TheBranchThatWasChosenLastIsPolled)
{
    open(tree, {"110"});
    // Makes this device a camera that could be polled, so the answers for branch 113 below would
    // start a plan if they were still heeded.
    device("WW24011101")->type = DEVICE_FACTORY_OWN;
    service.addFault("*", {Fault::Slow, 500, 1000});
    startAnotherBranch("113");
    startAnotherBranch("140");
    // Sends late answers for the branch that was chosen first. They must be ignored, since 140 was
    // chosen after it.
    emit data->signalGetBmsStoreItems("113", {}, {"WW24011101"}, false, tree->GetModel());
    emit data->signalGetBranchPage("113", {}, {"WW24011101"}, tree->GetModel());
    EXPECT_FALSE(plan->isPolling());
    settle();
    ASSERT_TRUE(plan->isPolling());
    EXPECT_EQ(polling_node::of(taskRow(plan->getPollingId()))->info.name, "昆山中心仓 Kunshan Warehouse");
}

TEST_F(Polling, AFoundBranchIsPolledThoughTheNextSearchReplacesIt)
{
    StoreDelegateBase *const results = search("London");
    // Opening the branch loads its cameras, so the plan starts before the search results are
    // cleared.
    open(results, {"132"});
    click(results, branchRow(results, "132"), Qt::RightButton);
    choose("storeMenu", "pBtn_OneKeyPoll");
    ASSERT_TRUE(plan->isPolling());
    results->GetModel()->clearModel();
    settle();
    EXPECT_TRUE(plan->isPolling());
    EXPECT_FALSE(toasts.take().contains("No device in current store, cannot poll."));
}

TEST_F(Polling, AFoundBranchIsPolledThoughTheNextSearchReplacesItWhileItLoads)
{
    StoreDelegateBase *const results = search("London");
    plan->startDevicePoll({"WW24011101"}, 30, "1");
    click(results, branchRow(results, "132"), Qt::RightButton);
    answering("pBtn_Confirm", [&] {
        choose("storeMenu", "pBtn_OneKeyPoll");
        // Clears the results between consent and the arrival of the cameras. The start must not
        // depend on the row that was clicked, and the task takes its name from the stored branch.
        results->GetModel()->clearModel();
        settle();
    });
    const polling_node *task = polling_node::of(taskRow(plan->getPollingId()));
    ASSERT_TRUE(task);
    EXPECT_EQ(task->info.name, store("132")->name);
}

TEST_F(Polling, ATaskThatIsOpenedShowsThatItLoads)
{
    find("m_pBtnPolling")->click();
    settle();
    service.addFault("api/v1/pollinges/camerasPage", {Fault::Slow, 1000});
    // The second click comes while the first is still loading. It must not send a second request,
    // nor collapse the task when the cameras arrive.
    for (int i = 0; i < 2; ++i)
        click(tasks, taskRow("1"));
    EXPECT_FALSE(WaitingRows::hasWheel(tasks, "1")) << "not at once";
    EXPECT_TRUE(waitFor([&] { return WaitingRows::hasWheel(tasks, "1"); }));
    settle();
    EXPECT_FALSE(WaitingRows::hasWheel(tasks, "1"));
    EXPECT_TRUE(tasks->isExpanded(taskRow("1")));
    EXPECT_EQ(requestCount("api/v1/pollinges/camerasPage"), 1);
}

TEST_F(Polling, APlaybackThatIsOpenedBeforeTheBranchsPlanStartsStays)
{
    service.addFault("api/v1/branches/camerasPage", {Fault::Slow, 500});
    startBranch("140");
    // The operator has turned to playback before the cameras arrive. The late start must not take
    // the wall away.
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_PLAYBACK);
    settle();
    EXPECT_EQ(VideoManager::Instance()->videoMode(), VIDEO_MODE_PLAYBACK);
    EXPECT_FALSE(plan->isPolling());
}

TEST_F(Polling, ARunningPlanGoesOnWhenNoCameraOfTheNextOneIsOnline)
{
    plan->startDevicePoll({"WW24011101"}, 30, "1");
    emit plan->signalUpdatePollState(true); // its camera is shown
    openMenuOf("2");
    // With all cameras of task 2 offline there is nothing to start, so the running plan stays and
    // the toast gives the reason.
    for (const auto &camera : polling_node::of(taskRow("2"))->children)
        device(camera->info.deviceId)->onlineStatus = 0;
    choose("pollingMenu", "pBtn_PollOnline");
    EXPECT_EQ(plan->getPollingId(), "1");
    EXPECT_EQ(toasts.take(), QStringList{"None of the cameras can be polled now"});
}

TEST_F(Polling, ATaskStartsAlthoughItsListWasReloadedBelowTheMenu)
{
    openMenuOf("1");
    data->UpdatePoolDeviceTree();
    settle();
    // Confirms that the reload has removed the cameras from the model. The open menu must still be
    // able to start its task, without relying on rows that are gone.
    ASSERT_EQ(tasks->model()->rowCount(taskRow("1")), 0);
    choose("pollingMenu", "pBtn_PollAll");
    EXPECT_EQ(plan->getPollingId(), "1");
}

TEST_F(Polling, ATaskThatCouldNotBeOpenedStaysClosedUntilTheNextClick)
{
    find("m_pBtnPolling")->click();
    settle();
    // The first click uses up these faults and leaves the task collapsed. The second click then
    // finds the service working, so a failure must not be remembered.
    service.addFault("api/v1/pollinges/camerasPage", {Fault::CutOff, 0, 3});
    for (const bool isServiceBack : {false, true}) {
        click(tasks, taskRow("1"));
        settle();
        EXPECT_EQ(tasks->isExpanded(taskRow("1")), isServiceBack);
        EXPECT_EQ(toasts.take().contains("The service does not respond. Please try again later."), !isServiceBack);
    }
}

TEST_F(Polling, ABranchBecomesTheFirstTaskWhenTheServiceSendsNoList)
{
    service.addFault("api/v1/pollinges", {Fault::Code, 0}); // a success without data
    pollBranch("140");
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 1);
    EXPECT_TRUE(plan->isPolling());
}

TEST_F(Polling, ABranchIsPolledWithTheCamerasThatItHasNow)
{
    QJsonArray former; // as many as the branch has, but one has moved to another branch since
    // Five ids, as many as the branch has cameras, but with 11101 in place of 14005. Comparing the
    // counts alone would find no difference.
    for (const int cameraId : {14001, 14002, 14003, 14004, 11101})
        former.append(QJsonObject{{"order", former.size() + 1}, {"cameraId", cameraId}});
    ASSERT_EQ(BmsNetClient::savePollingTask("昆山中心仓 Kunshan Warehouse", {}, former), 0);
    // Puts the same outdated camera into the tree, so the cameras must come from a new reading of
    // the branch.
    emit data->signalGetBmsStoreItems("140", {}, {"WW24014001", "WW24011101"}, false, tree->GetModel());
    for (int visit = 0; visit < 2; ++visit) {
        pollBranch("140");
        EXPECT_TRUE(VideoManager::Instance()->isDevicePlaying("WW24014005"));
        EXPECT_FALSE(VideoManager::Instance()->isDevicePlaying("WW24011101"));
        // The first visit corrects the task. On the second it matches already, so the count stays
        // at 1.
        EXPECT_EQ(requestCount("api/v1/pollinges/update"), 1);
        plan->stopPoll();
    }
}

TEST_F(Polling, AUsersDeviceLimitDoesNotShortenTheBranchsTask)
{
    const auto warehouse = [] {
        return pollTaskOfName(BmsNetClient::fetchPollingList(), "昆山中心仓 Kunshan Warehouse");
    };
    pollBranch("140");
    plan->stopPoll();
    ASSERT_EQ(warehouse()["cameraCount"], 5);

    // The limit applies to what is played: places 0 to 2 are used and place 3 is free. The task of
    // the branch is shared through the service and must keep its five cameras.
    data->SetPollDeviceLimit(3);
    pollBranch("140");
    EXPECT_TRUE(plan->isPolling());
    EXPECT_EQ(VideoManager::Instance()->heldDevice(3), "");
    EXPECT_EQ(warehouse()["cameraCount"], 5);
}

TEST_F(Polling, ABranchThatCouldNotBeLoadedIsNotCalledEmpty)
{
    // The toast must report a failure. Saying that the branch has no devices would be wrong, as
    // nothing was learnt about them.
    service.addFault("api/v1/branches/140/children", {Fault::CutOff});
    pollBranch("140");
    EXPECT_EQ(toasts.take(), QStringList{"Add poll failed, please try again."});
}

TEST_F(Polling, AFailedUpdateKeepsTheBranchsOldTask)
{
    ASSERT_EQ(BmsNetClient::savePollingTask("昆山中心仓 Kunshan Warehouse", {},
                                            {QJsonObject{{"order", 1}, {"cameraId", 14003}}}),
              0);
    service.addFault("api/v1/pollinges/update", {Fault::Code, 500});
    pollBranch("140");
    EXPECT_EQ(requestCount("api/v1/pollinges/update"), 1);
    EXPECT_TRUE(toasts.take().contains("Add poll failed, please try again."));
    EXPECT_TRUE(plan->isPolling());
    // Tasks 1 and 2 and the branch's own make three. The refused update must neither remove the
    // old task nor add another, while the cameras play regardless.
    EXPECT_EQ(BmsNetClient::fetchPollingList()["resultList"].toArray().size(), 3);
}

TEST_F(Polling, ABranchGetsNoSecondTaskWhenItsOldOneCouldNotBeLookedUp)
{
    ASSERT_EQ(BmsNetClient::savePollingTask("昆山中心仓 Kunshan Warehouse", {},
                                            {QJsonObject{{"order", 1}, {"cameraId", 14003}}}),
              0);
    // Without the list it is unknown whether the branch has a task already. Adding one on a guess
    // would make a fourth, so the saving is given up and reported, and only the playing goes on.
    service.addFault("api/v1/pollinges", {Fault::CutOff});
    pollBranch("140");
    EXPECT_TRUE(plan->isPolling());
    EXPECT_TRUE(toasts.take().contains("Add poll failed, please try again."));
    EXPECT_EQ(BmsNetClient::fetchPollingList()["resultList"].toArray().size(), 3);
}

TEST_F(Polling, ATaskWhoseCamerasCannotBeReadStaysAsItIs)
{
    const QString branch = addLargeBranch();
    pollBranch(branch);
    plan->stopPoll();
    // The first page can be read and the rest cannot, so the task cannot be compared with the
    // branch. It must not be taken for outdated on the strength of one page.
    service.addFault("api/v1/pollinges/camerasPage", {Fault::Slow, 0});
    service.addFault("api/v1/pollinges/camerasPage", {Fault::CutOff, 0, 1000});
    pollBranch(branch);
    EXPECT_TRUE(taskRow(plan->getPollingId()).isValid());
    // The one request is the adding of the first visit. The second visit may send neither an add
    // nor an update.
    EXPECT_EQ(requestCount("api/v1/pollinges/add") + requestCount("api/v1/pollinges/update"), 1);
}
