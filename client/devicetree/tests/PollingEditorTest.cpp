/*
 * Drives the editor of a polling task through its widgets and slots against a test service, then
 * checks the list, toasts, shared ticks and requests that result. The fixture owns one WgtPollTask
 * and watches its list model and close signal. A test prepares tasks, limits and service faults,
 * opens a task with initTask where it needs one, changes it and saves with the add_2 button.
 * Camera choices pass from the ticks held in data, through m_pBtnAdd, into the editor's list and
 * from there into the save requests. Ticks and list are separate states, and several tests rest on
 * that difference.
 */
#include "pages/preferences/tests/PageTest.h"

#include "core/managers/PollTaskCameras.h"
#include "core/models/ModelStore.h"
#include "core/tests/WhileWaiting.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "devicetree/polling/WgtPollTask.h"

#include <QHelpEvent>
#include <QListView>
#include <QToolTip>

#include <numeric>

namespace {

constexpr char pagePath[] = "api/v1/pollinges/camerasPage";
constexpr char addPath[] = "api/v1/pollinges/add";
constexpr char updatePath[] = "api/v1/pollinges/update";

class PollingEditor : public PageTest
{
protected:
    // Makes the task "3", and returns its camera ids.
    QVector<int> addLargeTask()
    {
        service.generate(1, 60);
        QVector<int> ids(60);
        // The ids run from 1000042 to 1000101, so a camera's id minus 1000042 is its original
        // position in the task.
        std::iota(ids.begin(), ids.end(), 1000042);
        QJsonArray cameras;
        for (const int id : qAsConst(ids))
            cameras.append(QJsonObject{{"cameraId", id}});
        EXPECT_EQ(BmsNetClient::savePollingTask("Outlet", "", cameras), 0);
        return ids;
    }

    // Joins the cameras of all update requests so far, in the order they were sent. The "order"
    // values must count on from 1 across request boundaries, so this suits a test that has saved
    // once: a second save would start again at 1 and fail the check.
    QVector<int> savedIds() const
    {
        QVector<int> ids;
        for (const testbed::Request &request : service.requests(updatePath)) {
            for (const QJsonValue &camera : GetJsonArray(JsonObjectFromString(request.body.c_str()), "cameras")) {
                ids << camera["cameraId"].toInt();
                EXPECT_EQ(camera["order"].toInt(), ids.size());
            }
        }
        return ids;
    }

    QModelIndex row(int number) const { return list->index(number, 0); }

    QStringList listed() const
    {
        QStringList ids;
        for (int number = 0; number < list->rowCount(); ++number)
            ids << store_node::of(row(number))->info.device.deviceId;
        return ids;
    }

    // The editor's tree becomes one branch with a group of these cameras. Returns the group.
    QModelIndex fillTree(const QVector<QString> &cameras)
    {
        // Works on the model of the editor's own tree, so the group that is returned can be passed
        // to the editor's slots.
        ModelStore *tree = editor.findChild<StoreDelegateBase *>()->GetModel();
        tree->AppendBmsRootItems("100");
        tree->AppendBmsItems("100", {"110"}, cameras, false);
        tree->AppendBmsBranchCameraList("100", cameras, false);
        store_node *group = nullptr;
        return tree->GetModeIndexByStoreId(group, "100", NODE_GROUP);
    }

    QString saveAs(const QString &name)
    {
        // setText replaces the whole name at once and emits textChanged, but not textEdited as
        // typing would.
        field(editor, "lineEdit_2")->setText(name);
        click(editor, "add_2");
        return takeToast();
    }

    WgtPollTask editor;
    // This and the spy are initialised from the editor, so they must be declared after it. The
    // model is fetched once, which rests on the view keeping the same one in every initTask.
    const QAbstractItemModel *const list = editor.findChild<QListView *>("listView_2")->model();
    QSignalSpy closings{&editor, &WgtPollTask::signalClose};
};

TEST_F(PollingEditor, LoadsReordersAndSavesSixtyCameras)
{
    QVector<int> ids = addLargeTask();
    service.addFault(pagePath, {Fault::CutOff, 0, 2});
    editor.initTask(WgtPollTask::EditTask, "3", "Outlet");
    ASSERT_EQ(list->rowCount(), 60);

    // The first move puts 1000097 on top and shifts the rows before it down by one, so rows 49 and
    // 50 then hold 1000090 and 1000091. The second move swaps these two. A request takes 50
    // cameras, so the swap crosses the boundary between the two update requests.
    editor.slotPollDevSort(row(55), DEV_SORT_TOP);
    ids.move(55, 0);
    editor.slotPollDevSort(row(49), DEV_SORT_DOWN);
    ids.move(49, 50);
    QTimer::singleShot(0, &editor, &WgtPollTask::slotConfirmBtn); // a second click during the name check
    click(editor, "add_2");
    EXPECT_EQ(takeToast(), "Change poll success");
    // Sixty cameras need two requests. The second confirmation must add neither requests nor
    // another close signal.
    EXPECT_EQ(requestCount(updatePath), 2);
    EXPECT_EQ(savedIds(), ids);
    EXPECT_EQ(closings.size(), 1);
}

TEST_F(PollingEditor, AToolTipTellsChosenCamerasOfTheSameNameApart)
{
    editor.initTask(WgtPollTask::EditTask, "1", "Doors");
    auto *view = editor.findChild<QListView *>("listView_2");
    const QPoint point = view->visualRect(row(0)).center();
    QCursor::setPos(view->viewport()->mapToGlobal(point));
    QHelpEvent event(QEvent::ToolTip, point, QCursor::pos());
    // The event is sent again in each round, because the branch's name may arrive after the first
    // tip was asked for.
    EXPECT_TRUE(waitFor([&] {
        QApplication::sendEvent(view->viewport(), &event);
        const QString branch = store(device(listed()[0])->getBranchId())->name;
        // Every string contains the empty one, so without the first condition the wait would end
        // before the name is known.
        return !branch.isEmpty() && QToolTip::text().contains(branch);
    }));
}

TEST_F(PollingEditor, CanBeLeftWhileItSaves)
{
    editor.initTask(WgtPollTask::EditTask, "1", "Doors");
    // Runs while the update request is pending: the operator closes the editor and starts a new
    // task in it. The running save still has to report its success, but must not close the editor
    // a second time.
    const auto leave = [&] {
        click(editor, "closeWidget_2");
        EXPECT_EQ(closings.size(), 1);
        editor.initTask(WgtPollTask::NewTask, {}, {});
    };
    whileWaitingFor(service, updatePath, leave, [&] { EXPECT_EQ(saveAs("Gates"), "Change poll success"); });
    EXPECT_EQ(closings.size(), 1) << "the new task is still being edited";
}

TEST_F(PollingEditor, OpensATaskWithWhatIsStillBeingSaved)
{
    const auto open = [this] { editor.initTask(WgtPollTask::EditTask, "1", "Doors"); };
    open();
    // The same is tried at two moments of a save: while the task list is requested, and while the
    // cameras are being sent. In both cases the service does not yet have the new order, so the
    // reopened editor has to show it from the save under way.
    for (const char *path : {"api/v1/pollinges", updatePath}) {
        SCOPED_TRACE(path);
        editor.slotPollDevSort(row(5), DEV_SORT_TOP);
        const QStringList cameras = listed();
        const auto openAgain = [&] {
            click(editor, "closeWidget_2");
            open();
        };
        // The spy keeps its signals from round to round. Once cleared, the one signal expected
        // below is that of the close button, and the finished save must add none.
        closings.clear();
        whileWaitingFor(service, path, openAgain, [&] { click(editor, "add_2"); });
        EXPECT_EQ(takeToast(), "Change poll success");
        // The button is enabled again once the editor is done, and the list is compared after
        // that.
        EXPECT_TRUE(waitFor([this] { return editor.findChild<QWidget *>("add_2")->isEnabled(); }));
        EXPECT_EQ(listed(), cameras);
        EXPECT_EQ(closings.size(), 1) << "it was opened again";
    }
}

TEST_F(PollingEditor, GoesOnWithWhatWasEnteredBeforeItMadeWayForAnAlarm)
{
    QLineEdit *const name = field(editor, "lineEdit_2");
    const auto open = [&](WgtPollTask::Mode mode) {
        editor.initTask(mode, mode == WgtPollTask::NewTask ? "" : "1", "Doors");
        editor.show();
    };
    for (const auto mode : {WgtPollTask::NewTask, WgtPollTask::EditTask}) {
        open(mode);
        const QString formerName = name->text();
        const QStringList formerCameras = listed();
        QTest::keyClicks(name, "Night");
        // The ticks belong to data, which other widgets change as well. "a" and "b" are ticked and
        // added, "c" is ticked without being added, so list and ticks differ and must both come
        // back as they were.
        data->SetCheckedDeviceIds({"a", "b"});
        click(editor, "m_pBtnAdd");
        data->SetCheckedDeviceIds({"a", "b", "c"});
        editor.hide();
        data->SetCheckedDeviceIds({}); // the label editor has it, too

        open(mode);
        EXPECT_EQ(name->text(), formerName + "Night");
        EXPECT_EQ(listed(), (QStringList{"a", "b"}));
        EXPECT_EQ(data->GetCheckedDeviceIds(), (QStringList{"a", "b", "c"}));

        // Cancelling ends the draft, while hiding keeps it. The next opening therefore starts from
        // the task's former name and cameras.
        click(editor, "cancel_2");
        editor.hide();
        open(mode);
        EXPECT_EQ(name->text(), formerName) << "the operator has left it";
        EXPECT_EQ(listed(), formerCameras);
        click(editor, "cancel_2");
        editor.hide();
    }

    open(WgtPollTask::NewTask);
    QTest::keyClicks(name, "Night");
    editor.hide();
    // A draft belongs to its session: after logout and a new sign-in the entered name must be
    // gone.
    core->RequestLogout(true);
    signIn(firstUser);
    open(WgtPollTask::NewTask);
    EXPECT_EQ(name->text(), "") << "of another session";
}

TEST_F(PollingEditor, KeepsTheCamerasBeyondTheUsersLimit)
{
    QVector<int> ids = addLargeTask();
    // The limit has to be set before the task is opened, since it decides how many rows are
    // listed.
    data->SetPollDeviceLimit(50);
    editor.initTask(WgtPollTask::EditTask, "3", "Outlet");
    ASSERT_EQ(list->rowCount(), 50);
    editor.slotPollDevSort(row(49), DEV_SORT_TOP);
    // Only the 50 listed rows can be moved, but all 60 cameras must be saved: 1000091 first, then
    // 1000042 to 1000090, then the ten unlisted ones from 1000092 in their old order.
    ids.move(49, 0);
    click(editor, "add_2");
    EXPECT_EQ(savedIds(), ids);
}

TEST_F(PollingEditor, ShowsNoTicksOfTheFormerTaskUntilItsTreeIsLoaded)
{
    // Ticks of a tree that is no longer loaded would pass to the next task, so initTask has to
    // clear the ticks and the tree together.
    editor.slotChangePollCheckBox(fillTree({"a"}));
    EXPECT_EQ(data->GetCheckedDeviceIds(), QStringList{"a"});
    editor.initTask(WgtPollTask::NewTask, {}, {});
    EXPECT_EQ(data->GetCheckedDeviceIds(), QStringList());
    EXPECT_EQ(editor.findChild<StoreDelegateBase *>()->GetModel()->rowCount(), 0);
}

TEST_F(PollingEditor, ClosesWhenAPageKeepsFailing)
{
    addLargeTask();
    data->SetCheckedDeviceIds({"earlier"});
    // Lets a first page through before the errors begin, so the editor fails in the middle of
    // loading. It then has to close and give back the ticks that were set before it opened.
    service.addFault(pagePath, {Fault::Slow, 1});
    service.addFault(pagePath, {Fault::Code, 500, 1000});
    editor.initTask(WgtPollTask::EditTask, "3", "Outlet");
    EXPECT_TRUE(takeToast().contains("could not be loaded"));
    EXPECT_EQ(closings.size(), 1);
    EXPECT_EQ(data->GetCheckedDeviceIds(), QStringList{"earlier"});
}

TEST_F(PollingEditor, RefusesWhatCannotBeSaved)
{
    // A camera can be saved if it has a cameraId. Setting it to 0 further down makes the save fail
    // before any request is sent, so the five attempts leave a single add request.
    device("a")->cameraId = 11101;
    data->SetCheckedDeviceIds({"a"});
    EXPECT_TRUE(saveAs("").startsWith("name is null"));
    EXPECT_TRUE(saveAs("Doors").startsWith("No device add")) << "ticked, but not added";
    click(editor, "m_pBtnAdd");
    EXPECT_EQ(saveAs("Doors"), "Add poll success");
    EXPECT_TRUE(saveAs("Doors").endsWith("directly modify the poll"));
    device("a")->cameraId = 0;
    EXPECT_TRUE(saveAs("Gates").startsWith("Add poll failed"));
    EXPECT_EQ(requestCount(addPath), 1);

    editor.initTask(WgtPollTask::EditTask, "1", "入口 Entrances");
    EXPECT_TRUE(saveAs("Doors").endsWith("reenter a name."));
    service.addFault(updatePath, {Fault::Code, 500});
    EXPECT_TRUE(saveAs("Gates").startsWith("Change poll failed"));
    // A failed save must leave the six cameras in the editor, so that the operator can try again.
    EXPECT_EQ(list->rowCount(), 6);

    editor.initTask(WgtPollTask::EditTask, "3", "Doors");
    // The name "Doors" is in the list as that of task 3 itself, and must not count as taken even
    // when the service's answer about the task is empty.
    service.addFault("api/v1/pollinges/3", {Fault::Empty});
    EXPECT_EQ(saveAs("Doors"), "Change poll success") << "a task may keep its own name";
}

TEST_F(PollingEditor, KeepsANameThatTheFieldCannotShowUntilItIsEdited)
{
    const QJsonArray cameras{QJsonObject{{"order", 1}, {"cameraId", 11101}}};
    const auto savedName = [] { return BmsNetClient::fetchPollingTask("1")["name"].toString(); };
    // The field drops characters such as the space and hyphen of the first name. A save without an
    // edit must therefore send the task's own name and not the text of the field.
    for (const QString name : {"Filiale Berlin-Mitte", "Warehouse_and_distribution_centre"}) {
        ASSERT_EQ(BmsNetClient::savePollingTask(name, "1", cameras), 0);
        editor.initTask(WgtPollTask::EditTask, "1", name);
        click(editor, "add_2");
        EXPECT_EQ(takeToast(), "Change poll success");
        EXPECT_EQ(savedName(), name);
    }

    editor.initTask(WgtPollTask::EditTask, "1", savedName());
    // Clearing the field counts as an edit: the save is refused and does not fall back to the
    // former name.
    EXPECT_TRUE(saveAs("").startsWith("name is null"));
    EXPECT_EQ(saveAs("Gates"), "Change poll success");
    EXPECT_EQ(savedName(), "Gates");
}

TEST_F(PollingEditor, KeepsTheNameThatSomebodyElseHasGivenTheTask)
{
    const QJsonArray cameras{QJsonObject{{"order", 1}, {"cameraId", 11101}}};
    ASSERT_EQ(BmsNetClient::savePollingTask("Night", "1", cameras), 0);
    // The name passed in is out of date by now. The one that the service returns has to win, or
    // saving would undo the other user's change.
    editor.initTask(WgtPollTask::EditTask, "1", "入口 Entrances");
    EXPECT_EQ(field(editor, "lineEdit_2")->text(), "Night");
    click(editor, "add_2");
    EXPECT_EQ(takeToast(), "Change poll success");
    EXPECT_EQ(BmsNetClient::fetchPollingTask("1")["name"], "Night");
}

TEST_F(PollingEditor, ShowsThePartThatAFailedSaveHasLeft)
{
    addLargeTask();
    editor.initTask(WgtPollTask::EditTask, "3", "Outlet");
    QJsonArray tasks;
    QObject::connect(data, &QvDataCore::signalGetPollSetting, &editor, [&](QJsonArray list) { tasks = list; });
    // Faults are used up in the order they were added. This one lets the first request pass with
    // 50 cameras, and the next one fails the request with the other ten.
    service.addFault(updatePath, {Fault::Slow, 0});
    service.addFault(updatePath, {Fault::Code, 500});
    EXPECT_TRUE(saveAs("Outlet").startsWith("Change poll failed"));
    ASSERT_TRUE(waitFor([&] { return !tasks.isEmpty(); }));
    const auto cameraCount = [&] {
        return GetJsonInt(pollTaskOfName({{"resultList", tasks}}, "Outlet"), "cameraCount");
    };
    EXPECT_EQ(cameraCount(), 50);
    EXPECT_EQ(saveAs("Outlet"), "Change poll success");
    // The reloaded list arrives some time after the toast, so the count is awaited.
    ASSERT_TRUE(waitFor([&] { return cameraCount() == 60; }));
}

TEST_F(PollingEditor, GoesOnWithANewTaskThatWasSavedInPart)
{
    addLargeTask();
    editor.initTask(WgtPollTask::EditTask, "3", "Outlet");
    // Opening the large task has ticked its 60 cameras. Their ids are kept, because starting a new
    // task clears the ticks.
    const QStringList cameras = data->GetCheckedDeviceIds();
    editor.initTask(WgtPollTask::NewTask, {}, {});
    data->SetCheckedDeviceIds(cameras);
    click(editor, "m_pBtnAdd");
    service.addFault(addPath, {Fault::Slow, 0});
    service.addFault(addPath, {Fault::CutOff});
    EXPECT_TRUE(saveAs("Gates").startsWith("Add poll failed"));
    // The name is in the service's list already, from the part that was saved. The second attempt
    // must complete that task: a fourth entry next to tasks 1, 2 and 3 is right, a fifth would be
    // a duplicate.
    EXPECT_EQ(saveAs("Gates"), "Add poll success");
    const QJsonObject tasks = BmsNetClient::fetchPollingList();
    EXPECT_EQ(GetJsonArray(tasks, "resultList").size(), 4);
    EXPECT_EQ(GetJsonInt(pollTaskOfName(tasks, "Gates"), "cameraCount"), 60);

    EXPECT_TRUE(saveAs("Gates").endsWith("directly modify the poll")) << "it is complete now";
}

TEST_F(PollingEditor, FiltersTheNameWithoutMovingTheCursor)
{
    QLineEdit *name = field(editor, "lineEdit_2");
    name->setText("ad");
    name->setCursorPosition(1);
    // The cursor stands between "a" and "d". "b" gives "abd", the next three characters are
    // dropped, and "c" follows "b". A cursor that jumped to the end on filtering would give
    // "abdc".
    QTest::keyClicks(name, "b- #c");
    EXPECT_EQ(name->text(), "abcd");
}

TEST_F(PollingEditor, PicksUpToTheLimitAndRemovesTickedRows)
{
    data->SetPollDeviceLimit(3);
    device("b")->type = 4;
    const QModelIndex group = fillTree({"a", "b", "c", "d", "e"});
    editor.slotChangePollCheckBox(group);
    EXPECT_EQ(takeToast(), "Select up to 3 devices");
    click(editor, "m_pBtnAddDev");
    ASSERT_EQ(listed(), (QStringList{"a", "c", "d"})) << "without the sensor";
    EXPECT_FALSE(button(editor, "m_pBtnDelDev")->isEnabled());

    // The list becomes c, d, a. The box ticks all three rows and the two slots untick d and a, so
    // the deletion takes c alone.
    editor.slotPollDevSort(row(0), DEV_SORT_BOTTOM);
    click(editor, "checkBox_2");
    editor.slotChangeDevListCheckBox(row(1));
    editor.slotChangeDevListCheckBox(row(2));
    EXPECT_FALSE(button(editor, "checkBox_2")->isChecked());
    click(editor, "m_pBtnDelDev");
    EXPECT_EQ(listed(), (QStringList{"d", "a"}));
    EXPECT_EQ(data->GetCheckedDeviceIds(), (QStringList{"a", "d"}));
    EXPECT_EQ(store_node::of(group)->children[2]->info.device.checkState, CHECK_UNTICKED);

    // Deleting goes by the ticks of the list's rows and not by those of the tree, so "d" has to go
    // as well.
    data->SetCheckedDeviceIds({"a"}); // "d" was unticked in the tree, and is still listed
    click(editor, "checkBox_2");
    click(editor, "m_pBtnDelDev");
    EXPECT_EQ(listed(), QStringList());
}

} // namespace
