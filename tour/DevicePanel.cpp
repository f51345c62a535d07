/*
 * These tours work through the device tree, the polling tasks, their editor and the camera labels
 * in the real main window. Rows are looked up by the id of a branch, camera or task and turned
 * into points, which are clicked or dragged onto numbered video windows. Results are read from the
 * video adapters, the item models and the requests that the service has recorded. Each tour is one
 * long chain: what plays, is followed, is open or has been requested carries over into later
 * steps, so a step cannot be moved or dropped without checking those after it.
 */
#include "support/DeviceTree.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <core/models/ModelPollingTask.h>
#include <core/models/ModelStore.h>
#include <globals/GlobalObj.h>
#include <records/DeviceMgr.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QListView>
#include <QToolTip>
#include <QTreeView>

namespace {

using tour::findRow;
using tour::Spot;
using tour::User;

const char tree[] = "treeView_SelectOrg";
const char results[] = "treeView_searchOrg";
const char tasks[] = "treeView_PollingTask";
const char editorTree[] = "treeView_Org";

void expectPlaying(User &user, int window, const QString &deviceId)
{
    user.waitUntil(deviceId + " plays", [=] {
        const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(window);
        // Both conditions are needed: a window can already belong to the camera while its picture
        // is still on the way.
        return adapter->getDeviceId(VIDEO_MODE_LIVE) == deviceId &&
               adapter->playState(VIDEO_MODE_LIVE).controls.playStatus == PLAY_STATUS_PLAYING;
    });
}

// The middle of the window, as seen from the other widget.
QPoint middleOf(User &user, const char *window, const QString &widget)
{
    return user.withWidget<QWidget>(window, [&](QWidget &target) {
        // The centre goes from the window's coordinates to the screen's and from there to the
        // other widget's. The result usually lies outside that widget, which is what a drag
        // leaving it needs.
        return g_pMainWindow->findChild<QWidget *>(widget)->mapFromGlobal(target.mapToGlobal(target.rect().center()));
    });
}

void dragToWindow(User &user, const Spot &from, const char *window)
{
    const QPoint to = middleOf(user, window, from.widget);
    // The first 12 pixels exceed Qt's default drag distance of 10, so the press turns into a drag
    // while still near the row. The stop 20 pixels before the end gives the target a move before
    // the release. The spot must carry a point, as it is used here without a check.
    user.drag(from.widget, {*from.point, *from.point + QPoint(12, 0), to - QPoint(20, 0), to});
}

void expectNoWaitingBox(User &user)
{
    user.waitUntil("the waiting box is gone", [] { return !QApplication::activeModalWidget(); });
}

void browse(User &user)
{
    tour::signIn(user);
    user.step("branches are opened");
    openBranches(user, tree, {"140", "110", "111"});
    row(user, tree, "WW24011101");

    user.step("a double click and a drag play cameras");
    user.doubleClick(row(user, tree, "WW24011101"));
    expectPlaying(user, 0, "WW24011101");
    dragToWindow(user, row(user, tree, "WW24011103"), "wgt_Video1");
    expectPlaying(user, 1, "WW24011103");

    user.step("a drag from a branch across a camera plays nothing");
    const QPoint camera = *row(user, tree, "WW24011104").point;
    // What is dragged is decided where the button goes down. The path starts on branch 112 and
    // merely crosses the row of a camera, so window 2 must stay without a device.
    user.drag(tree, {*row(user, tree, "112").point, camera, middleOf(user, "wgt_Video2", tree)});
    EXPECT_EQ(
        tour::inGui([] { return VideoManager::Instance()->getVideoCtrlAdapter(2)->getDeviceId(VIDEO_MODE_LIVE); }), "");

    user.step("a branch opens at the first click, also beside an open pop-up");
    user.click("pBtn_Split");
    // The split pop-up is still open here; the branch has to open even though the same click also
    // closes the pop-up.
    openBranches(user, tree, {"112"});

    user.step("the menu of a video window");
    user.click("wgt_Video1", Qt::RightButton);
    user.waitFor("videoMenu");

    user.step("it leads from full screen to the settings of its camera");
    user.click("pBtn_MenuFullScreen");
    user.waitFor("pBtn_ExitFullScreen");
    user.click("wgt_Video1", Qt::RightButton);
    user.click("pBtn_MenuSetting");
    user.waitUntil("the settings have loaded", [] {
        // Window 1 shows WW24011103, so its name is the one to wait for. The label may not exist
        // yet when the first polls run, hence the null check.
        const auto *name = g_pMainWindow->findChild<QLabel *>("lab_CameraName");
        return name && name->text() == "收银台" && !QApplication::activeModalWidget();
    });

    user.step("the menu of a camera");
    user.click("pBtn_Close");
    user.click("wgt_Video1", Qt::RightButton);
    // This frees window 1, where the followed camera is expected to play after a click further
    // down.
    user.click("pBtn_MenuStop");
    user.click(row(user, tree, "WW24011104"), Qt::RightButton);
    user.waitFor("deviceMenu");

    user.step("removing it asks first");
    user.click("pBtn_Remove");
    user.waitFor("pBtn_Confirm");

    user.step("the followed cameras");
    // Cancelling keeps the camera, which the next steps follow, play and unfollow.
    user.click("pBtn_Cancel");
    user.click(row(user, tree, "WW24011104"), Qt::RightButton);
    user.click("pBtn_Follow");
    expectNoWaitingBox(user);
    user.click("m_pBtnFollow");
    user.waitUntil("its thumbnail has arrived",
                   [] { return !DeviceMgr::Instance()->GetDevice("WW24011104")->getThumbnail().isNull(); });
    // The followed list is hit at fixed points: (140, 90) lies on the camera and (110, 15) on the
    // group above it. Other row heights would need other points, here and in the steps below.
    user.click({"treeView_Follow", QPoint(140, 90)});
    expectPlaying(user, 1, "WW24011104");
    user.click("m_btnStopPlay");
    dragToWindow(user, {"treeView_Follow", QPoint(140, 90)}, "wgt_Video2");
    expectPlaying(user, 2, "WW24011104");

    user.step("the menu of a followed camera");
    user.click({"treeView_Follow", QPoint(140, 90)}, Qt::RightButton);
    user.waitFor("pBtn_FollowDevice");

    user.step("the menu of their group");
    // The open menu is closed first, so that the right click reaches the group and does not just
    // dismiss the menu.
    user.press(Qt::Key_Escape);
    user.click({"treeView_Follow", QPoint(110, 15)}, Qt::RightButton);
    user.waitFor("pBtn_PlayGroup");

    user.step("it plays them all");
    user.click("pBtn_PlayGroup");
    // One camera is followed at this point, so playing the whole group fills the first window with
    // it.
    expectPlaying(user, 0, "WW24011104");

    user.step("the history");
    tour::inGui([] {
        // Playing the group may have changed the wall and started a poll. Both are undone here,
        // because the history is later dragged onto wgt_Video3, which takes at least four windows
        // when counting from 0.
        VideoPollManager::Instance()->stopPoll();
        VideoManager::Instance()->setSplitScreenMode(GlobalObj::Instance()->GetSplitModeForDevices(4));
    });
    user.click({"treeView_Follow", QPoint(140, 90)}, Qt::RightButton);
    user.click("pBtn_FollowDevice");
    user.waitUntil("it is unfollowed", [] { return tour::service().requests("v1/sg/del/device").size() == 1; });
    expectNoWaitingBox(user);
    user.click("m_pBtnHistory");
    // Three different cameras have played so far: WW24011101, WW24011103 and WW24011104. The last
    // was started several times and still counts once.
    EXPECT_EQ(user.withWidget<QListView>("lstView_History", [](QListView &list) { return list.model()->rowCount(); }),
              3);
    user.click("m_btnStopPlay");
    dragToWindow(user, {"lstView_History", QPoint(180, 60)}, "wgt_Video3");
    // It does not matter which camera lies under the fixed point in the history; it is enough that
    // one plays in window 3.
    user.waitUntil("a camera plays there",
                   [] { return VideoManager::Instance()->getVideoCtrlAdapter(3)->isPlaying(VIDEO_MODE_LIVE); });

    user.step("the menus of the root branch");
    user.click("m_pBtnOriganization");
    user.click(row(user, tree, "100"), Qt::RightButton);
    user.click("pBtn_Sort");
    user.waitFor("sortMenu");

    user.step("online cameras come first");
    user.click("pBtn_OnlineDeviceSort");
    // Heights grow downwards, so the greater y means that WW24011106 now stands below WW24011107.
    EXPECT_GT(row(user, tree, "WW24011106").point->y(), row(user, tree, "WW24011107").point->y());

    user.step("a search");
    user.click("lineEdit_search");
    user.type("London");
    user.press(Qt::Key_Return);
    // The returned point is not used; the call is made for the row to be there before the tour
    // goes on.
    row(user, results, "132");
    expectNoWaitingBox(user);
    openBranches(user, results, {"132"});
    row(user, results, "WW24013201");

    user.step("a tool tip tells found cameras of the same name apart");
    user.click("lineEdit_search");
    // The field still holds "London", which the new search has to replace and not extend.
    user.press(QKeySequence::SelectAll);
    user.type("till");
    user.press(Qt::Key_Return);
    row(user, results, "WW24013102");
    expectNoWaitingBox(user);
    user.moveTo(row(user, results, "WW24013202"));
    user.waitUntil("the tool tip names the branch", [] { return QToolTip::text().contains("London Marylebone"); });

    user.step("the same branches are open after the next sign-in");
    emit QvCore::Instance()->signalKickout();
    user.click("pBtn_Confirm");
    tour::signIn(user);
    // No branch is opened by hand after this sign-in. Finding one camera of branch 111 and one of
    // branch 140 depends on the client having opened them again.
    row(user, tree, "WW24011101");
    row(user, tree, "WW24014001");

    user.step("the menu of a branch's own cameras");
    openBranches(user, tree, {"130"});
    row(user, tree, "131");
    // The row for the branch's own cameras is reached by position, as the first child of 130.
    // Branch 130 has to be expanded for this, since visualRect gives an empty rectangle for a
    // hidden row.
    const QPoint group = user.withWidget<QTreeView>(tree, [](QTreeView &view) {
        return view.visualRect(view.model()->index(0, 0, findRow(view.model(), "130"))).center();
    });
    user.click({tree, group}, Qt::RightButton);
    user.waitFor("deviceListMenu");

    user.step("they are reloaded");
    // The name is changed at the service and not through the client, so the row is expected to
    // show it as a result of the reload.
    tour::service().changeCamera("WW24013105", R"({"name":"Office"})");
    user.click("pBtn_ReloadDevices");
    const QTreeView *view = user.withWidget<QTreeView>(tree, [](QTreeView &found) { return &found; });
    // The row is searched for again at each poll, as reloading may replace it; until it is back
    // there is no camera to read, hence the null check.
    user.waitUntil("the row has the new name", [=] {
        const store_node *camera = store_node::of(findRow(view->model(), "WW24013105"));
        return camera && camera->info.device.name == "Office";
    });
}

// Only a branch with both cameras and sub-branches has a row for its own cameras.
void giveRegionACamera()
{
    tour::service().changeCamera("WW24013105", R"({"branch":"130"})");
}

void poll(User &user)
{
    tour::signIn(user);
    user.step("a camera of a task is dragged to the wall");
    user.click("m_pBtnPolling");
    user.click(row(user, tasks, "1"));
    const QTreeView *view = user.withWidget<QTreeView>(tasks, [](QTreeView &found) { return &found; });
    // The place of the task's first camera is worked out anew at each call. It is an invalid
    // rectangle until the click on the task has loaded its cameras, which is what the next wait
    // relies on.
    const auto firstCamera = [=] { return view->visualRect(view->model()->index(0, 0, findRow(view->model(), "1"))); };
    user.waitUntil("its cameras are listed", [=] { return firstCamera().isValid(); });
    dragToWindow(user, {tasks, tour::inGui(firstCamera).center()}, "wgt_Video1");
    expectPlaying(user, 1, "WW24011101");

    user.step("the menu of a task");
    user.click(row(user, tasks, "1"), Qt::RightButton);
    user.waitFor("pollingMenu");

    user.step("the plan runs");
    user.click("pBtn_PollAll");
    expectPlaying(user, 0, "WW24011101");
    expectPlaying(user, 3, "WW24012101");

    user.step("deleting a task asks first");
    user.click(row(user, tasks, "2"), Qt::RightButton);
    user.click("pBtn_DeletePoll");
    user.waitFor("pBtn_Confirm");

    user.step("no task is left");
    user.click("pBtn_Confirm");
    // The plan is still running when its task is deleted, so the wall has to stop polling as well
    // as send the request.
    user.waitUntil("the task is deleted", [] {
        return !VideoPollManager::Instance()->isPolling() && !tour::service().requests("api/v1/pollinges/2").empty();
    });
    // Task 1 had its cameras listed earlier, so finding it without any shows that the whole list
    // was replaced and not just row 2 taken out. Clicking before that could hit a row about to
    // disappear.
    user.waitUntil("the list is loaded again, without its cameras", [=] {
        const QAbstractItemModel *model = view->model();
        return !findRow(model, "2").isValid() && model->rowCount(findRow(model, "1")) == 0;
    });
    user.click(row(user, tasks, "1"), Qt::RightButton);
    user.click("pBtn_DeletePoll");
    user.click("pBtn_Confirm");
    user.waitFor("FmNoItems");

    user.step("a new one is offered");
    user.click("FmNoItems/pBtn_Add");
    expectNoWaitingBox(user);
    user.waitFor("lineEdit_2");
}

void editPolling(User &user)
{
    tour::signIn(user);
    user.step("a task is opened");
    user.click("m_pBtnPolling");
    user.click(row(user, tasks, "1"), Qt::RightButton);
    user.click("pBtn_ModifyPoll");
    const QListView *list = user.withWidget<QListView>("listView_2", [](QListView &found) { return &found; });
    user.waitUntil("its cameras are listed", [=] { return list->model()->rowCount() == 6; });
    expectNoWaitingBox(user);

    user.step("a camera is added and moved to the top, another is ticked");
    openBranches(user, editorTree, {"130", "131"});
    user.click(row(user, editorTree, "WW24013103", 55));
    user.click("m_pBtnAddDev");
    const auto listRow = [&](int number, int x) {
        const QRect rect = tour::inGui([=] { return list->visualRect(list->model()->index(number, 0)); });
        // A negative x counts from the right edge: with a row 300 wide, -52 becomes 248, while 43
        // stays 43. The height is the middle of the row.
        return Spot("listView_2", QPoint(x < 0 ? rect.width() + x : x, rect.center().y()));
    };
    // The list had six cameras, so the added one is at index 6. Once it has moved to the top, the
    // former first camera is at index 1; that one is ticked by the next click and then removed.
    user.click(listRow(6, -52));
    user.click(listRow(1, 43));

    user.step("the task is saved");
    user.click("m_pBtnDelDev");
    user.click("add_2");
    user.waitUntil("the editor has closed", [=] { return !list->isVisible(); });
    const auto saved = tour::service().requests("api/v1/pollinges/update");
    ASSERT_EQ(saved.size(), 1u);
    // WW24013103 must come first and the former second camera next, with the orders counted from 1
    // again. The comparison is made on the text of the request, so the order of the fields matters
    // too.
    EXPECT_NE(saved[0].body.find(R"([{"cameraId":13103,"order":1},{"cameraId":11201,"order":2})"), std::string::npos)
        << saved[0].body;
}

void label(User &user)
{
    tour::signIn(user);
    user.step("the labels of one camera");
    openBranches(user, tree, {"130", "131"});
    user.click(row(user, tree, "WW24013102"), Qt::RightButton);
    user.click("pBtn_DeviceLabel");
    EXPECT_EQ(user.withWidget<QAbstractButton>("label_8", [](auto &preset) { return preset.text(); }),
              tour::say("Rural user", "农村用户"));
    user.click({"label_4", QPoint(12, 15)});

    user.step("the labels of another camera cannot be read");
    user.click("m_pBtnOriganization"); // closes both menus
    // Closing the menus is what saves the choice. Waiting here also keeps the count of these
    // requests exact, as the end of the tour expects the second one.
    user.waitUntil("the choice is saved",
                   [] { return tour::service().requests("api/v1/cameras/updateCameraLabel").size() == 1; });
    // The labels held by the client are emptied first, so that the failed request cannot be hidden
    // by labels it already knows.
    tour::inGui([] { DeviceMgr::Instance()->GetDevice("WW24013103")->setLabels({}); });
    tour::service().addFault("api/v1/cameras/getCameraLabel/SN13103", {testbed::Fault::Code, 500});
    user.click(row(user, tree, "WW24013103"), Qt::RightButton);
    user.click("pBtn_DeviceLabel");
    user.waitFor("label_failure");

    user.step("a new label is typed");
    user.click("m_pBtnOriganization"); // closes both menus
    user.click(row(user, tree, "100"), Qt::RightButton);
    user.click("pBtn_LabelEditor");
    user.click("pBtnCustom");
    user.type("Door");

    user.step("it is ticked, with two cameras");
    user.click("pBtnTextDetermine");
    // The chip takes its name from the typed text, and its parts are addressed through it.
    user.click("chip_Door/checkBox_Label");
    openBranches(user, editorTree, {"130", "131"});
    for (const char *camera : {"WW24013101", "WW24013103"})
        user.click(row(user, editorTree, camera, 55));
    user.click("m_pBtnAddDev");

    user.step("deleting a label asks first");
    user.click("chip_Door/pBtn");
    user.waitFor("pBtnKeep");

    user.step("the tree shows the label");
    user.click("pBtnKeep");
    user.click("pBtnDetermine");
    // The count includes the request from the first step, so 2 means one request for both cameras
    // together. The client's own record is checked too: WW24013103 had its labels emptied above,
    // so "Door" has to come from this save.
    user.waitUntil("both cameras have it", [] {
        return tour::service().requests("api/v1/cameras/updateCameraLabel").size() == 2 &&
               DeviceMgr::Instance()->GetDevice("WW24013103")->GetLabelName() == "Door";
    });
}

} // namespace

// browse needs the row for a branch's own cameras near its end; the last argument sets up camera
// WW24013105 in branch 130 for that.
static const tour::TestCase browsing("DevicePanel", browse, giveRegionACamera);
static const tour::TestCase polling("PollingTasks", poll);
static const tour::TestCase pollingEditor("PollingEditor", editPolling);
static const tour::TestCase labels("Labels", label);
