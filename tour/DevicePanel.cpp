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

#include <QApplication>
#include <QLabel>
#include <QListView>
#include <QToolTip>
#include <QTreeView>

namespace {

using tour::findRow;
using tour::Person;
using tour::Spot;

const char tree[] = "treeView_SelectOrg";
const char results[] = "treeView_searchOrg";
const char tasks[] = "treeView_PollingTask";
const char editorTree[] = "treeView_Org";

void expectPlaying(Person &person, int window, const QString &deviceId)
{
    person.waitUntil(deviceId + " plays", [=] {
        const auto adapter = VideoManager::GetInstance()->getVideoCtrlAdapter(window);
        return adapter->getDeviceId(VIDEO_MODE_LIVE) == deviceId &&
               adapter->playState(VIDEO_MODE_LIVE).controls.playStatus == PLAY_STATUS_PLAYING;
    });
}

// The middle of the window, as seen from the other widget.
QPoint middleOf(Person &person, const char *window, const QString &widget)
{
    return person.ask<QWidget>(window, [&](QWidget &target) {
        return g_pMainWindow->findChild<QWidget *>(widget)->mapFromGlobal(target.mapToGlobal(target.rect().center()));
    });
}

void dragToWindow(Person &person, const Spot &from, const char *window)
{
    const QPoint to = middleOf(person, window, from.widget);
    person.drag(from.widget, {*from.point, *from.point + QPoint(12, 0), to - QPoint(20, 0), to});
}

void expectNoWaitingBox(Person &person)
{
    person.waitUntil("the waiting box is gone", [] { return !QApplication::activeModalWidget(); });
}

void browse(Person &person)
{
    tour::signIn(person);
    person.step("branches are opened");
    openBranches(person, tree, {"140", "110", "111"});
    row(person, tree, "WW24011101");

    person.step("a double click and a drag play cameras");
    person.doubleClick(row(person, tree, "WW24011101"));
    expectPlaying(person, 0, "WW24011101");
    dragToWindow(person, row(person, tree, "WW24011103"), "wgt_Video1");
    expectPlaying(person, 1, "WW24011103");

    person.step("a drag from a branch across a camera plays nothing");
    const QPoint camera = *row(person, tree, "WW24011104").point;
    person.drag(tree, {*row(person, tree, "112").point, camera, middleOf(person, "wgt_Video2", tree)});
    EXPECT_EQ(
        tour::inGui([] { return VideoManager::GetInstance()->getVideoCtrlAdapter(2)->getDeviceId(VIDEO_MODE_LIVE); }),
        "");

    person.step("the menu of a video window");
    person.click("wgt_Video1", Qt::RightButton);
    person.see("videoMenu");

    person.step("it leads from full screen to the settings of its camera");
    person.click("pBtn_MenuFullScreen");
    person.see("pBtn_ExitFullScreen");
    person.click("wgt_Video1", Qt::RightButton);
    person.click("pBtn_MenuSetting");
    person.waitUntil("the settings have loaded", [] {
        const auto *name = g_pMainWindow->findChild<QLabel *>("lab_CameraName");
        return name && name->text() == "收银台" && !QApplication::activeModalWidget();
    });

    person.step("the menu of a camera");
    person.click("pBtn_Close");
    person.click("wgt_Video1", Qt::RightButton);
    person.click("pBtn_MenuStop");
    person.click(row(person, tree, "WW24011104"), Qt::RightButton);
    person.see("deviceMenu");

    person.step("removing it asks first");
    person.click("pBtn_Remove");
    person.see("pBtn_Confirm");

    person.step("the followed cameras");
    person.click("pBtn_Cancel");
    person.click(row(person, tree, "WW24011104"), Qt::RightButton);
    person.click("pBtn_Follow");
    expectNoWaitingBox(person);
    person.click("m_pBtnFollow");
    person.waitUntil("its thumbnail has arrived",
                     [] { return !DeviceMgr::GetInstance()->GetDevice("WW24011104")->getThumbnail().isNull(); });
    person.click({"treeView_Follow", QPoint(140, 90)});
    expectPlaying(person, 1, "WW24011104");
    person.click("m_btnStopPlay");
    dragToWindow(person, {"treeView_Follow", QPoint(140, 90)}, "wgt_Video2");
    expectPlaying(person, 2, "WW24011104");

    person.step("the menu of a followed camera");
    person.click({"treeView_Follow", QPoint(140, 90)}, Qt::RightButton);
    person.see("pBtn_FollowDevice");

    person.step("the menu of their group");
    person.press(Qt::Key_Escape);
    person.click({"treeView_Follow", QPoint(110, 15)}, Qt::RightButton);
    person.see("pBtn_PlayGroup");

    person.step("it plays them all");
    person.click("pBtn_PlayGroup");
    expectPlaying(person, 0, "WW24011104");

    person.step("the history");
    tour::inGui([] {
        VideoPollManager::GetInstance()->stopPoll();
        VideoManager::GetInstance()->setSplitScreenMode(GlobalObj::GetInstance()->GetSplitModeForDevices(4));
    });
    person.click({"treeView_Follow", QPoint(140, 90)}, Qt::RightButton);
    person.click("pBtn_FollowDevice");
    person.waitUntil("it is unfollowed", [] { return tour::service().requests("v1/sg/del/device").size() == 1; });
    expectNoWaitingBox(person);
    person.click("m_pBtnHistory");
    EXPECT_EQ(person.ask<QListView>("lstView_History", [](QListView &list) { return list.model()->rowCount(); }), 3);
    person.click("m_btnStopPlay");
    dragToWindow(person, {"lstView_History", QPoint(180, 60)}, "wgt_Video3");
    person.waitUntil("a camera plays there",
                     [] { return VideoManager::GetInstance()->getVideoCtrlAdapter(3)->isPlaying(VIDEO_MODE_LIVE); });

    person.step("the menus of the root branch");
    person.click("m_pBtnOriganization");
    person.click(row(person, tree, "100"), Qt::RightButton);
    person.click("pBtn_Sort");
    person.see("sortMenu");

    person.step("online cameras come first");
    person.click("pBtn_OnlineDeviceSort");
    EXPECT_GT(row(person, tree, "WW24011106").point->y(), row(person, tree, "WW24011107").point->y());

    person.step("a search");
    person.click("lineEdit_search");
    person.type("London");
    person.press(Qt::Key_Return);
    row(person, results, "132");
    expectNoWaitingBox(person);
    openBranches(person, results, {"132"});
    row(person, results, "WW24013201");

    person.step("a tool tip tells found cameras of the same name apart");
    person.click("lineEdit_search");
    person.press(QKeySequence::SelectAll);
    person.type("till");
    person.press(Qt::Key_Return);
    row(person, results, "WW24013102");
    expectNoWaitingBox(person);
    person.moveTo(row(person, results, "WW24013202"));
    person.waitUntil("the tool tip names the branch", [] { return QToolTip::text().contains("London Marylebone"); });

    person.step("the same branches are open after the next sign-in");
    emit QvCore::GetInstance()->signalKickout();
    person.click("pBtn_Confirm");
    tour::signIn(person);
    row(person, tree, "WW24011101");
    row(person, tree, "WW24014001");

    person.step("the menu of a branch's own cameras");
    openBranches(person, tree, {"130"});
    row(person, tree, "131");
    const QPoint group = person.ask<QTreeView>(tree, [](QTreeView &view) {
        return view.visualRect(view.model()->index(0, 0, findRow(view.model(), "130"))).center();
    });
    person.click({tree, group}, Qt::RightButton);
    person.see("deviceListMenu");

    person.step("they are reloaded");
    tour::service().changeCamera("WW24013105", R"({"name":"Office"})");
    person.click("pBtn_ReloadDevices");
    const QTreeView *view = person.ask<QTreeView>(tree, [](QTreeView &found) { return &found; });
    person.waitUntil("the row has the new name", [=] {
        const store_node *camera = store_node::of(findRow(view->model(), "WW24013105"));
        return camera && camera->info.device.name == "Office";
    });
}

// Only a branch with both cameras and sub-branches has a row for its own cameras.
void giveRegionACamera()
{
    tour::service().changeCamera("WW24013105", R"({"branch":"130"})");
}

void poll(Person &person)
{
    tour::signIn(person);
    person.step("a camera of a task is dragged to the wall");
    person.click("m_pBtnPolling");
    person.click(row(person, tasks, "1"));
    const QTreeView *view = person.ask<QTreeView>(tasks, [](QTreeView &found) { return &found; });
    const auto firstCamera = [=] { return view->visualRect(view->model()->index(0, 0, findRow(view->model(), "1"))); };
    person.waitUntil("its cameras are listed", [=] { return firstCamera().isValid(); });
    dragToWindow(person, {tasks, tour::inGui(firstCamera).center()}, "wgt_Video1");
    expectPlaying(person, 1, "WW24011101");

    person.step("the menu of a task");
    person.click(row(person, tasks, "1"), Qt::RightButton);
    person.see("pollingMenu");

    person.step("the plan runs");
    person.click("pBtn_PollAll");
    expectPlaying(person, 0, "WW24011101");
    expectPlaying(person, 3, "WW24012101");

    person.step("deleting a task asks first");
    person.click(row(person, tasks, "2"), Qt::RightButton);
    person.click("pBtn_DeletePoll");
    person.see("pBtn_Confirm");

    person.step("no task is left");
    person.click("pBtn_Confirm");
    person.waitUntil("the task is deleted", [] {
        return !VideoPollManager::GetInstance()->isPolling() && !tour::service().requests("api/v1/pollinges/2").empty();
    });
    person.waitUntil("its row is gone", [=] { return !findRow(view->model(), "2").isValid(); });
    person.click(row(person, tasks, "1"), Qt::RightButton);
    person.click("pBtn_DeletePoll");
    person.click("pBtn_Confirm");
    person.see("FmNoItems");

    person.step("a new one is offered");
    person.click("FmNoItems/pBtn_Add");
    expectNoWaitingBox(person);
    person.see("lineEdit_2");
}

void editPolling(Person &person)
{
    tour::signIn(person);
    person.step("a task is opened");
    person.click("m_pBtnPolling");
    person.click(row(person, tasks, "1"), Qt::RightButton);
    person.click("pBtn_ModifyPoll");
    const QListView *list = person.ask<QListView>("listView_2", [](QListView &found) { return &found; });
    person.waitUntil("its cameras are listed", [=] { return list->model()->rowCount() == 6; });
    expectNoWaitingBox(person);

    person.step("a camera is added and moved to the top, another is ticked");
    openBranches(person, editorTree, {"130", "131"});
    person.click(row(person, editorTree, "WW24013103", 55));
    person.click("m_pBtnAddDev");
    const auto listRow = [&](int number, int x) {
        const QRect rect = tour::inGui([=] { return list->visualRect(list->model()->index(number, 0)); });
        return Spot("listView_2", QPoint(x < 0 ? rect.width() + x : x, rect.center().y()));
    };
    person.click(listRow(6, -52));
    person.click(listRow(1, 43));

    person.step("the task is saved");
    person.click("m_pBtnDelDev");
    person.click("add_2");
    person.waitUntil("the editor has closed", [=] { return !list->isVisible(); });
    const auto saved = tour::service().requests("api/v1/pollinges/update");
    ASSERT_EQ(saved.size(), 1u);
    EXPECT_NE(saved[0].body.find(R"([{"cameraId":13103,"order":1},{"cameraId":11201,"order":2})"), std::string::npos)
        << saved[0].body;
}

void label(Person &person)
{
    tour::signIn(person);
    person.step("the labels of one camera");
    openBranches(person, tree, {"130", "131"});
    person.click(row(person, tree, "WW24013102"), Qt::RightButton);
    person.click("pBtn_DeviceLabel");
    person.click({"label_7", QPoint(12, 15)});

    person.step("the labels of another camera cannot be read");
    person.click("m_pBtnOriganization"); // closes both menus
    person.waitUntil("the choice is saved",
                     [] { return tour::service().requests("api/v1/cameras/updateCameraLabel").size() == 1; });
    tour::inGui([] { DeviceMgr::GetInstance()->GetDevice("WW24013103")->setLabels({}); });
    tour::service().addFault("api/v1/cameras/getCameraLabel/WW24013103", {testbed::Fault::Code, 500});
    person.click(row(person, tree, "WW24013103"), Qt::RightButton);
    person.click("pBtn_DeviceLabel");
    person.see("label_failure");

    person.step("a new label is typed");
    person.click("m_pBtnOriganization"); // closes both menus
    person.click(row(person, tree, "100"), Qt::RightButton);
    person.click("pBtn_LabelEditor");
    person.click("pBtnCustom");
    person.type("Door");

    person.step("it is ticked, with two cameras");
    person.click("pBtnTextDetermine");
    person.click("chip_Door/checkBox_Label");
    openBranches(person, editorTree, {"130", "131"});
    for (const char *camera : {"WW24013101", "WW24013103"})
        person.click(row(person, editorTree, camera, 55));
    person.click("m_pBtnAddDev");

    person.step("deleting a label asks first");
    person.click("chip_Door/pBtn");
    person.see("pBtnKeep");

    person.step("the tree shows the label");
    person.click("pBtnKeep");
    person.click("pBtnDetermine");
    person.waitUntil("both cameras have it", [] {
        return tour::service().requests("api/v1/cameras/updateCameraLabel").size() == 2 &&
               DeviceMgr::GetInstance()->GetDevice("WW24013103")->GetLabelName() == "Door";
    });
}

} // namespace

static const tour::TestCase browsing("DevicePanel", browse, giveRegionACamera);
static const tour::TestCase polling("PollingTasks", poll);
static const tour::TestCase pollingEditor("PollingEditor", editPolling);
static const tour::TestCase labels("Labels", label);
