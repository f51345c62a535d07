/*
 * Drives the organisation panel with simulated clicks, drags and searches against a test service,
 * then checks rows, counts, menus, toasts and the log of requests. PanelTest gives each test a
 * signed-in panel whose root branch is loaded; a deeper row exists only after its parents are
 * opened. The usual course is to queue faults, act, call settle() so that the responses reach the
 * model, and look rows up again by id. Toasts, usage events and request counts pile up within a
 * test, so they are taken or compared with an earlier number.
 */
#include "PanelTest.h"

#include <core/models/JxModelStore.h>
#include <devicetree/branches/JxSelectOrganization.h>
#include <devicetree/menus/PanelMenu.h>
#include <devicetree/organisation/StoreNodes.h>
#include <devicetree/polling/WgtPollingTask.h>
#include <records/StoreMgr.h>

#include <Quenby/Quenby.h>

#include <QDrag>
#include <QHelpEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QScrollBar>
#include <QToolTip>

namespace {

class Organisation : public PanelTest
{
protected:
    // Returns after the response has been handled, so callers can read the result view at once.
    void search(const QString &text)
    {
        find<QLineEdit>("lineEdit_search")->setText(text);
        find("pushButton")->click();
        settle();
    }

    // The login signal is emitted by hand, as in the constructor of PanelTest, to make the panel
    // load its root branch anew. Tests that generate branches call this afterwards so that the new
    // root includes them. Rows have to be looked up again after it.
    void signInAgain()
    {
        core->RequestLogout(false);
        signIn(firstUser);
        emit data->signalLoginFinish();
        settle();
    }

    // "online/total" of each branch.
    QString counts(const QStringList &branchIds) const
    {
        QStringList texts;
        for (const QString &id : branchIds) {
            // Each id needs a row in the tree, because its node is used without a check.
            const STORE_ITEM_INFO &info = store_node::of(branchRow(tree, id))->info;
            texts << QString("%1/%2").arg(info.onlineCount).arg(info.deviceCount);
        }
        return texts.join(' ');
    }

    // Presses the left button on one row and moves the mouse to the other. Returns the id of the device that is
    // dragged.
    static QString drag(QAbstractItemView *view, const QModelIndex &from, const QModelIndex &to)
    {
        // Starting a drag runs an event loop of its own inside the mouse move below. The timer has
        // to be set beforehand: it fires in that loop and ends the drag, which would otherwise
        // wait for a button release.
        QTimer::singleShot(0, &QDrag::cancel);
        // The first pair fixes the element type, which the bare braces of the second rely on.
        for (const auto &[type, row] : {std::pair(QEvent::MouseButtonPress, from), {QEvent::MouseMove, to}}) {
            // A move has no button that caused it; the left one is only reported as held down, in
            // the next argument.
            const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
            QMouseEvent event(type, view->visualRect(row).center(), button, Qt::LeftButton, {});
            QApplication::sendEvent(view->viewport(), &event);
        }
        QString deviceId;
        // The drag object is a child of the view that started it. Deleting it here keeps the next
        // call from finding it again. Without a drag the loop does not run and the id stays empty.
        for (QDrag *drag : view->findChildren<QDrag *>()) {
            deviceId = drag->mimeData()->property("_device_id_").toString();
            delete drag;
        }
        return deviceId;
    }

    // Tests that use these rows in the tree open 110 and 111 first, or put the camera into another
    // branch themselves.
    const QString till = "WW24011103", stockroom = "WW24011106";
};

} // namespace

TEST_F(Organisation, ReportsVisitsAndTheTimeOnEachTab)
{
    // Drops what building the panel and signing in have queued.
    takeEvents();
    for (const char *tab : {"m_pBtnFollow", "m_pBtnFollow", "m_pBtnHistory", "m_pBtnPolling", "m_pBtnOriganization"})
        find(tab)->click();
    // A second click on the open tab ends its visit and begins another: duration, then visit. A
    // change of tab reports the new visit before the old duration, as with pc_record_visit and
    // pc_follow_duration. The organisation tab adds no events, so the last click yields just
    // pc_inspect_duration.
    EXPECT_EQ(takeEvents(),
              (QStringList{"pc_follow_visit", "pc_follow_duration", "pc_follow_visit", "pc_record_visit",
                           "pc_follow_duration", "pc_inspect_visit", "pc_record_duration", "pc_inspect_duration"}));
}

TEST_F(Organisation, OpensBranchesWithTheirCountsAndPassesOnADoubleClick)
{
    open(tree, {"110", "111"});
    const store_node *branch = store_node::of(branchRow(tree, "111"));
    EXPECT_EQ(branch->children.size(), 7u);
    EXPECT_EQ(branch->info.onlineCount, 6);

    // The single click and the double click that follow must together emit this once.
    const QSignalSpy played(panel.get(), &HomeTabWidget::signalDeviceNodeDoubleCllick);
    const QModelIndex till = cameraRow(tree, "WW24011103");
    click(tree, till);
    QTest::mouseDClick(tree->viewport(), Qt::LeftButton, {}, tree->visualRect(till).center());
    ASSERT_EQ(played.size(), 1);
    EXPECT_EQ(played[0], (QVariantList{"WW24011103", "收银台"}));
    EXPECT_EQ(data->GetCurrentDeviceId(), "WW24011103");
}

TEST_F(Organisation, AFailedRequestLeavesTheBranchClosedUntilTheNextClick)
{
    // The fault is used up by one request, so the second click below gets a proper response.
    service.addFault("api/v1/branches/110/children", {Fault::CutOff});
    open(tree, {"110"});
    EXPECT_FALSE(tree->isExpanded(branchRow(tree, "110")));
    open(tree, {"110"});
    EXPECT_TRUE(tree->isExpanded(branchRow(tree, "110")));
}

TEST_F(Organisation, ALargeBranchThatIsClosedWhileItLoadsStaysClosed)
{
    service.generate(1, 45);
    signInAgain();
    const QString branch = "1000012"; // the generated one
    const auto rows = [&] { return tree->model()->rowCount(branchRow(tree, branch)); };
    // Faults for one path are used up in order: the first page still arrives, while the second is
    // held until release().
    service.addFault("api/v1/branches/camerasPage", {Fault::Slow, 1});
    service.addFault("api/v1/branches/camerasPage", {Fault::Held});
    click(tree, branchRow(tree, branch));
    // settle() would not do here, since it waits until no request is running and the held one
    // still is. A page has 20 cameras, so 20 rows mean that the second is outstanding.
    ASSERT_EVENTUALLY(rows() == 20);
    EXPECT_TRUE(tree->isExpanded(branchRow(tree, branch)));
    // This click closes the branch; the pages that arrive afterwards must add their rows without
    // expanding it.
    click(tree, branchRow(tree, branch));
    service.release();
    settle();
    EXPECT_EQ(rows(), 45);
    EXPECT_FALSE(tree->isExpanded(branchRow(tree, branch)));
    EXPECT_EQ(counts({branch}), "45/45");
    // The log covers the path for all branches, so the id in the body picks out this one. 45
    // cameras in pages of 20 make 20 + 20 + 5, hence three requests.
    const auto requests = service.requests("api/v1/branches/camerasPage");
    const auto isForBranch = [&](const auto &request) {
        return request.body.find(branch.toStdString()) != std::string::npos;
    };
    EXPECT_EQ(std::count_if(requests.begin(), requests.end(), isForBranch), 3) << "each page once";
}

TEST_F(Organisation, TellsThatABranchIsTooLargeOnlyWhereItIsSeen)
{
    // Branch 140 has more than three cameras, so each load below exceeds the limit.
    data->SetPollDeviceLimit(3);
    for (const bool isSeen : {false, true}) {
        panel->setVisible(isSeen);
        loadBranch("140", tree->GetModel());
        settle();
        // The flag doubles as the expected number of toasts: 0 while the panel is hidden, 1 while
        // it is shown.
        EXPECT_EQ(toasts.take().filter("only 3").size(), isSeen);
    }

    // The panel is still visible but no longer the active window, which must silence the toast as
    // well. The load has to wait until the dialog is active, or it would test the former state.
    QDialog dialog(panel.get());
    dialog.show();
    ASSERT_EVENTUALLY(dialog.isActiveWindow());
    loadBranch("140", tree->GetModel());
    settle();
    EXPECT_TRUE(toasts.take().isEmpty());
}

TEST_F(Organisation, TheSortIconsStayInPlaceWhenTheScrollBarAppears)
{
    // Measures from the edge of the tree and not of its viewport, which shrinks when the scroll
    // bar appears. The strip begins 90 pixels from the right edge and is 75 wide, which leaves the
    // last 15 for the scroll bar.
    const auto rightEnd = [&] {
        QRect row = tree->visualRect(branchRow(tree, "100"));
        row.setLeft(tree->width() - 90);
        row.setWidth(75);
        return tree->viewport()->grab(row).toImage();
    };
    panel->resize(298, 800);
    settle();
    ASSERT_FALSE(tree->verticalScrollBar()->isVisible());
    const QImage before = rightEnd();
    // Only the height changes, so a difference between the images can come only from the scroll
    // bar.
    panel->resize(298, 200);
    settle();
    ASSERT_TRUE(tree->verticalScrollBar()->isVisible());
    EXPECT_EQ(rightEnd(), before);
}

TEST_F(Organisation, ABranchThatIsClickedStaysInPlaceWhileOneAboveItLoads)
{
    panel->resize(panel->width(), 1000);
    service.generate(2, 90);
    signInAgain();
    QString upper = "1000012", lower = "1000013"; // the generated ones, which have no fixed order
    // The lookup by row decides which branch is above; the test means nothing if the rows are
    // inserted below the clicked one.
    if (branchRow(tree, upper).row() > branchRow(tree, lower).row())
        std::swap(upper, lower);
    const auto rowsOf = [this](const QString &branch) { return tree->model()->rowCount(branchRow(tree, branch)); };
    // Both faults are meant for the upper branch, so it has to be clicked first. The requests of
    // the lower one then find none left.
    service.addFault("api/v1/branches/camerasPage", {Fault::Slow, 1});
    service.addFault("api/v1/branches/camerasPage", {Fault::Held});
    click(tree, branchRow(tree, upper));
    ASSERT_EVENTUALLY(rowsOf(upper) == 20);
    click(tree, branchRow(tree, lower));
    // Taken while the upper branch has 20 rows. The release adds 25 more above this row, and the
    // view has to scroll by as much to keep it in place.
    const int place = tree->visualRect(branchRow(tree, lower)).top();
    ASSERT_EVENTUALLY(rowsOf(lower) == 45); // without rows below it, the view could not scroll far enough
    service.release();
    settle();
    EXPECT_EQ(rowsOf(upper), 45);
    EXPECT_EQ(tree->visualRect(branchRow(tree, lower)).top(), place);
}

TEST_F(Organisation, ABranchOfWhichAPageIsMissingLoadsTheRestWhenItIsOpenedAgain)
{
    service.generate(1, 45);
    signInAgain();
    const QString branch = "1000012";
    const auto rows = [&] { return tree->model()->rowCount(branchRow(tree, branch)); };
    // The first page arrives and the second is lost, which leaves 20 of 45 rows and one message.
    service.addFault("api/v1/branches/camerasPage", {Fault::Slow, 1});
    service.addFault("api/v1/branches/camerasPage", {Fault::CutOff});
    open(tree, {branch});
    EXPECT_EQ(rows(), 20);
    EXPECT_TRUE(toasts.take().contains("The service does not respond. Please try again later."));
    open(tree, {branch, branch}); // closes it and opens it
    // Exactly 45 also shows that the 20 rows from before are not added a second time.
    EXPECT_EQ(rows(), 45);
    EXPECT_TRUE(tree->isExpanded(branchRow(tree, branch)));
}

TEST_F(Organisation, RepeatsOnlyTheLatestRequestForEachListUntilTheServiceIsBack)
{
    // Collapsing first lets the slot meet a closed row in each of the three rounds.
    const auto openPollingTasks = [&] {
        auto *const view = find<QTreeView>("treeView_PollingTask");
        view->collapseAll();
        panel->findChild<WgtPollingTask *>()->slotGetPoll(view->model()->index(0, 0));
    };
    const std::pair<const char *, std::function<void()>> lists[] = {
        {"api/v1/branches/root", [&] { loadRootBranch(tree->GetModel()); }},
        {"api/v1/star/cameras", [&] { emit data->signalResetSgDevList(); }},
        {"api/v1/pollinges", openPollingTasks},
    };
    std::map<std::string, int> before;
    for (const auto &[path, request] : lists) {
        before[path] = requestCount(path);
        // One fault for each of the three requests, so none of them succeeds and any further
        // request is a repetition.
        service.addFault(path, {Fault::CutOff, 0, 3});
        for (int click = 0; click < 3; ++click) {
            request();
            settle();
        }
        EXPECT_EQ(requestCount(path), before[path] + 3);
    }
    // Nothing asks for the lists any more; a count above the three failures comes from the panel
    // repeating on its own.
    ASSERT_EVENTUALLY(std::all_of(before.begin(), before.end(),
                                  [&](auto &list) { return requestCount(list.first) > list.second + 3; }));
    // Gives surplus repetitions time to show. Three failed requests and one repetition make 4; a
    // higher count would mean that earlier requests were repeated too.
    settle();
    for (const auto &[path, count] : before)
        EXPECT_EQ(requestCount(path), count + 4) << path;
}

TEST_F(Organisation, FollowsTheStaffPageWhenItRenamesOrDeletesABranch)
{
    open(tree, {"110"});
    // Lists a child that the service does not have, as if it had been deleted there after the tree
    // loaded it.
    emit data->signalGetBmsStoreItems("110", {"111", "112", "113", "gone"}, {}, false, tree->GetModel());
    ASSERT_TRUE(branchRow(tree, "gone").isValid());
    emit JsBridgeInst()->signalDeleteOrg("gone");
    settle();
    EXPECT_FALSE(branchRow(tree, "gone").isValid());

    // One branch below another, and the root, which has no parent row.
    for (const char *id : {"111", "100"}) {
        const QString name = branchRow(tree, id).data(Qt::ToolTipRole).toString();
        // Puts an outdated name into the shared store and lets the signal carry it into the row.
        // The renaming below then has something to correct.
        StoreMgr::Instance()->GetStore(id)->name = "former name";
        emit data->signalGetBmsStoreItems(id, {}, {}, false, tree->GetModel());
        ASSERT_EQ(branchRow(tree, id).data(Qt::ToolTipRole).toString(), "former name");
        // The name in the signal must not be used: the row and the store both have to end up with
        // the one that the service gives.
        emit JsBridgeInst()->signalChangeOrgName(id, "ignored");
        settle();
        EXPECT_EQ(branchRow(tree, id).data(Qt::ToolTipRole).toString(), name);
        EXPECT_EQ(StoreMgr::Instance()->GetStore(id)->name, name);
    }
}

TEST_F(Organisation, TheMenuActsOnTheRowThatIsSelected)
{
    open(tree, {"110", "111"});
    // Samples a pixel near the corner of the row, where white means that the row has no highlight.
    const auto isHighlighted = [&](const QString &id) {
        const QRect row = tree->visualRect(cameraRow(tree, id));
        return tree->viewport()->grab(row).toImage().pixelColor(2, 2) != Qt::white;
    };
    click(tree, cameraRow(tree, stockroom));
    // Leaves the hover on the stockroom while the right click goes to the till, so a highlight
    // that follows the hover or the former selection would be caught.
    QHoverEvent hover(QEvent::HoverMove, tree->visualRect(cameraRow(tree, stockroom)).center(), {});
    QApplication::sendEvent(tree->viewport(), &hover);
    click(tree, cameraRow(tree, till), Qt::RightButton);
    EXPECT_TRUE(isHighlighted(till));
    EXPECT_FALSE(isHighlighted(stockroom));
    EXPECT_EQ(tree->selectionModel()->selectedIndexes(), QModelIndexList{cameraRow(tree, till)});
    EXPECT_EQ(data->GetCurrentDeviceId(), till);
}

TEST_F(Organisation, RemovingACameraCorrectsTheTotalsAbove)
{
    // The right click makes the camera current and opens its menu; the question has to be answered
    // while the removal is being chosen, because it appears within that call.
    const auto remove = [&](StoreDelegateBase *view, const QString &deviceId) {
        click(view, cameraRow(view, deviceId), Qt::RightButton);
        const QString question = answering("pBtn_Confirm", [&] { choose("deviceMenu", "pBtn_Remove"); });
        settle();
        return question;
    };
    data->Initialize(); // for the online states
    open(tree, {"110", "111"});
    ASSERT_EVENTUALLY(counts({"100", "110", "111"}) == "39/42 15/17 6/7");
    EXPECT_EQ(remove(tree, till), "Are You Sure To Remove Device?\n收银台 – 上海静安店");
    // The till was online, so both numbers drop by one in its branch and in each branch above it.
    ASSERT_EVENTUALLY(counts({"100", "110", "111"}) == "38/41 14/16 5/6");

    // Found by a search, in a branch that the tree has not loaded.
    auto *results = find<StoreDelegateBase>("treeView_searchOrg");
    search("WW24013202");
    EXPECT_EQ(remove(results, "WW24013202"), "Are You Sure To Remove Device?\nTill – London Marylebone");
    // Only 100 and 130 are checked, since their rows exist in the tree without opening anything
    // further. 100 goes from 38/41 to 37/40.
    ASSERT_EVENTUALLY(counts({"100", "130"}) == "37/40 7/8");
    EXPECT_FALSE(cameraRow(results, "WW24013202").isValid());
}

TEST_F(Organisation, ACameraThatSomebodyHasMovedLeavesItsFormerBranch)
{
    open(tree, {"140"});
    // Makes the client believe that the camera is in 140 while the service keeps it elsewhere. The
    // removal therefore fails, and the row has to go because the branch no longer matches the
    // service.
    device(till)->setBranchId("140");
    emit data->signalGetBmsStoreItems("140", {}, {"WW24014001", till}, false, tree->GetModel());
    click(tree, cameraRow(tree, till), Qt::RightButton);
    answering("pBtn_Confirm", [&] { choose("deviceMenu", "pBtn_Remove"); });
    settle();
    EXPECT_EQ(toasts.take(), QStringList{"The device could not be removed, please try again"});
    EXPECT_FALSE(cameraRow(tree, till).isValid());
}

TEST_F(Organisation, ADragBelongsToTheRowWhereTheButtonWentDown)
{
    open(tree, {"110", "111"});
    const QModelIndex branch = branchRow(tree, "112");
    // The press decides: from a branch no camera is dragged, even if the mouse ends on one. From
    // the till it is the till, whether the mouse ends on a camera or on a branch.
    EXPECT_EQ(drag(tree, branch, cameraRow(tree, till)), "");
    EXPECT_EQ(drag(tree, cameraRow(tree, till), cameraRow(tree, stockroom)), till);
    EXPECT_EQ(drag(tree, cameraRow(tree, till), branch), till);
}

TEST_F(Organisation, AFailedSearchDoesNotShowTheFormerResults)
{
    auto *results = find<StoreDelegateBase>("treeView_searchOrg");
    // Fills the view first, so that the zero rows below prove that it was cleared.
    search("WW24013202");
    ASSERT_TRUE(cameraRow(results, "WW24013202").isValid());
    service.addFault("api/v1/branches/search", {Fault::CutOff});
    search("WW24011101");
    EXPECT_EQ(results->model()->rowCount(), 0);
    EXPECT_EQ(toasts.take(), QStringList{"The service does not respond. Please try again later."});
}

TEST_F(Organisation, FoundCamerasHaveTheirLabelsAlsoWhenTheirBranchIsNotLoaded)
{
    // No branch is opened here, so the labels have to come with what the search sets off.
    search("WW24014005");
    EXPECT_EQ(device("WW24014005")->GetLabelList(), (QVariantList{5, 6}));
}

TEST_F(Organisation, AToolTipTellsFoundCamerasOfTheSameNameApart)
{
    // The odd capitals check that the search ignores case.
    search("tiLL");
    auto *results = find<StoreDelegateBase>("treeView_searchOrg");
    for (const auto &[camera, branchId] : {std::pair("WW24013102", "131"), {"WW24013202", "132"}}) {
        const QString tip = toolTipOf(results, cameraRow(results, camera));
        EXPECT_EQ(tip, "<nobr>" + store(branchId)->name + "</nobr>");
        // Guards the comparison above, which would also hold if the branch had no name yet.
        EXPECT_NE(tip, "<nobr></nobr>");
    }
}

TEST_F(Organisation, AClickOpensItsOwnRowOfABranchThatIsFoundTwice)
{
    auto *results = find<StoreDelegateBase>("treeView_searchOrg");
    // Looks only at direct children. branchRow() gives a single row for an id and could not tell
    // the two rows of the shop apart.
    const auto rowBelow = [&](const QModelIndex &parent, const QString &id) {
        for (int row = 0; row < results->model()->rowCount(parent); ++row) {
            const QModelIndex index = results->model()->index(row, 0, parent);
            if (store_node::of(index)->info.storeId == id)
                return index;
        }
        return QModelIndex();
    };
    for (const bool isInner : {true, false}) {
        search("o"); // finds a region and its shop
        const QModelIndex heading = results->model()->index(0, 0);
        // Persistent, because opening the region inserts rows while the index is in use.
        const QPersistentModelIndex region = rowBelow(heading, "130");
        click(results, region);
        settle();
        // The shop is listed below its region and also directly below the heading, as a result of
        // its own.
        const QPersistentModelIndex inner = rowBelow(region, "131"), outer = rowBelow(heading, "131");
        click(results, isInner ? inner : outer);
        settle();
        EXPECT_EQ(results->isExpanded(inner), isInner);
        EXPECT_EQ(results->isExpanded(outer), !isInner);
        // Only the clicked row opens, yet both stand for the same branch, so both get its cameras
        // and counts.
        for (const QModelIndex &shop : {QModelIndex(inner), QModelIndex(outer)}) {
            EXPECT_GT(results->model()->rowCount(shop), 0);
            EXPECT_GT(store_node::of(shop)->info.onlineCount, 0);
        }
    }
}

TEST_F(Organisation, TheNextSignInOpensTheSameBranches)
{
    const auto openBranches = [&] {
        QStringList ids;
        for (const char *id : {"110", "111", "112", "120", "121", "130", "131", "140"}) {
            if (tree->isExpanded(branchRow(tree, id)))
                ids << id;
        }
        return ids.join(' ');
    };
    // Tall enough to keep the rows in view, since a click needs the place of its row on the
    // screen.
    panel->resize(298, 1600);
    open(tree, {"110", "111", "112", "120", "121", "130", "131", "140"});
    // 112 has to be closed before 110, which hides its row. The two clicks on 120 close it and
    // open it again, so it must still be remembered.
    open(tree, {"112", "110", "120", "120"}); // closes two, and another for a moment
    EXPECT_FALSE(tree->isExpanded(branchRow(tree, "110")));

    // The second round shows that restoring the branches does not itself change what is
    // remembered.
    for (int session = 0; session < 2; ++session) {
        signInAgain();
        EXPECT_EQ(openBranches(), "120 121 130 131 140");
    }
    // 111 was still open inside 110 when that was closed, so it comes back with it; 112 was closed
    // on its own and stays so.
    open(tree, {"110"});
    EXPECT_EQ(openBranches(), "110 111 120 121 130 131 140");
}

TEST_F(Organisation, ReopensBranchesAfterTheNextSignInButNotThoseOfASearch)
{
    open(tree, {"110", "112"});
    // The blanks around the word must not keep it from being found.
    search(" London ");
    auto *results = find<StoreDelegateBase>("treeView_searchOrg");
    ASSERT_TRUE(results->isVisible());
    ASSERT_TRUE(branchRow(results, "132").isValid());
    EXPECT_EQ(store_node::of(branchRow(results, "132"))->info.onlineCount, 3);
    open(results, {"132"});
    EXPECT_TRUE(cameraRow(results, "WW24013201").isValid());
    // The first row is the heading of the results and not a branch, so it gets no branch menu.
    click(results, results->model()->index(0, 0), Qt::RightButton);
    EXPECT_FALSE(find<QWidget>("storeMenu")->isVisible());

    // Counted after the branch was opened among the results. An unchanged number after the next
    // sign-in shows that this opening was not remembered.
    const int requestsForResult = requestCount("api/v1/branches/132/children");
    signInAgain();
    EXPECT_TRUE(tree->isVisible());
    EXPECT_TRUE(tree->isExpanded(branchRow(tree, "112")));
    EXPECT_EQ(requestCount("api/v1/branches/132/children"), requestsForResult);
}

TEST_F(Organisation, TheDeviceMenuFitsTheKindOfDevice)
{
    open(tree, {"140"});
    const std::pair<const char *, const char *> cases[] = {
        {"WW24014003", "ViewPlayback Follow Remove Coordinates OfflineAlarm DeviceSetting Subscribe DeviceLabel"},
        {"WW24014001", "ViewPlayback Follow Coordinates OfflineAlarm Subscribe DeviceLabel"},
        {"WW24014004", "ViewPlayback Remove Coordinates OfflineAlarm DeviceSetting Subscribe DeviceLabel"},
        {"WW24014006", "Remove Coordinates Subscribe DeviceLabel"}};
    // Has to be set before the menus open, or OfflineAlarm would be missing from them.
    data->user.hasOfflineAlarms = true;
    for (const auto &[id, entries] : cases) {
        click(tree, cameraRow(tree, id), Qt::RightButton);
        EXPECT_EQ(entriesOf("deviceMenu").join(' '), entries) << id;
        // An open menu would be in the way of the next right click.
        find<QWidget>("deviceMenu")->close();
    }
}

TEST_F(Organisation, ASecondClickWhileTheMenuWaitsDoesNotChangeItsCamera)
{
    open(tree, {"110", "111"});
    service.addFault("v1/star/getCameraStar", {Fault::Slow, 500});
    // Set before the right click below, so that these clicks arrive while the menu still waits for
    // the slow response about the first camera.
    QTimer::singleShot(0, [&] {
        for (const Qt::MouseButton button : {Qt::RightButton, Qt::LeftButton})
            click(tree, cameraRow(tree, "WW24011102"), button);
    });
    click(tree, cameraRow(tree, "WW24011101"), Qt::RightButton);
    EXPECT_EQ(tree->currentIndex(), cameraRow(tree, "WW24011101"));

    answering("pBtn_Cancel", [&] { choose("deviceMenu", "pBtn_Remove"); });
    // Cancelling must send neither kind of removal, so the sum of both is checked.
    EXPECT_EQ(requestCount("v1/device/delete") + requestCount("v1/device/share/cancel"), 0);
    answering("pBtn_Confirm", [&] { choose("deviceMenu", "pBtn_Remove"); });
    ASSERT_EVENTUALLY(!cameraRow(tree, "WW24011101").isValid());
    EXPECT_TRUE(cameraRow(tree, "WW24011102").isValid());
}

TEST_F(Organisation, AnotherTreeDoesNotReopenTheRememberedBranches)
{
    // Opens 110 and 111 and closes 111 again, which accounts for the single request expected
    // below. A second one could only come from the other tree.
    open(tree, {"110", "111", "111"});
    JxSelectOrganization branches;
    branches.RefreshRoot();
    settle();
    EXPECT_FALSE(tree->isExpanded(branchRow(tree, "111")));
    EXPECT_EQ(requestCount("api/v1/branches/111/children"), 1);
}

TEST_F(Organisation, AToolTipShowsMarkupInANameAsText)
{
    // Feeds a search response straight into the tree's model, so the service needs no branch with
    // such a name.
    tree->GetModel()->setSearchResultInfo(R"({"data": {"branchList": [{"id": "7", "name": "<b>Depot</b>"}]}})");
    EXPECT_TRUE(branchRow(tree, "7").data(Qt::ToolTipRole).toString().contains("&lt;b&gt;Depot"));
}

TEST_F(Organisation, AGroupListsItsCamerasFirstAndReloadsThem)
{
    open(tree, {"110"});
    // With a branch and a camera side by side, the cameras are gathered in a group, which has to
    // be the first row even though a branch is listed too.
    emit data->signalGetBmsStoreItems("111", {"inner"}, {"WW24011101"}, false, tree->GetModel());
    const QModelIndex group = tree->model()->index(0, 0, branchRow(tree, "111"));
    ASSERT_EQ(store_node::of(group)->info.type, NODE_GROUP);

    // The index of the group is kept across reloads, which relies on their replacing the rows
    // below the group and not the group itself.
    const auto reload = [&] {
        click(tree, group, Qt::RightButton);
        choose("deviceListMenu", "pBtn_ReloadDevices");
        settle();
        return tree->model()->rowCount(group);
    };
    service.addFault("api/v1/branches/camerasPage", {Fault::CutOff});
    // The failed reload must keep the one camera that was there; the next one brings all 7.
    EXPECT_EQ(reload(), 1);
    EXPECT_EQ(toasts.take(), QStringList{"The service does not respond. Please try again later."});
    EXPECT_EQ(reload(), 7);
}

TEST_F(Organisation, TheBranchTreeFollowsTheStaffPage)
{
    JxSelectOrganization branches;
    branches.RefreshRoot();
    settle();
    auto *model = find<QTreeView>("treeView", &branches)->model();
    // The last argument directs the list to this dialog's own model. It replaces the children of
    // the root, leaving two.
    emit data->signalGetBmsStoreItems("100", {"110", "gone"}, {}, false, model);
    ASSERT_EQ(model->rowCount(model->index(0, 0)), 2);
    emit JsBridgeInst()->signalDeleteOrg("gone");
    settle();
    // Taking out one row would leave 1. The 4 show that the children were loaded again from the
    // service.
    EXPECT_EQ(model->rowCount(model->index(0, 0)), 4);
}

TEST_F(Organisation, TheBranchTreeLoadsOnceAndHasNoCameras)
{
    JxSelectOrganization branches;
    branches.resize(300, 400);
    branches.show();
    const int rootRequests = requestCount("api/v1/branches/root"), pages = requestCount("api/v1/branches/camerasPage");
    // The second visit must reuse the root that the first one loaded, hence one request for two
    // calls.
    for (int visit = 0; visit < 2; ++visit) {
        branches.RefreshRoot();
        settle();
    }
    EXPECT_EQ(requestCount("api/v1/branches/root"), rootRequests + 1);
    EXPECT_EQ(requestCount("api/v1/branches/camerasPage"), pages);

    auto *view = find<QTreeView>("treeView", &branches);
    store_node *node = nullptr;
    const QModelIndex east =
        static_cast<JxModelStore *>(view->model())->GetModeIndexByStoreId(node, "110", NODE_BRANCH);
    click(view, east);
    settle();
    // Branches only: a group of cameras would add a row to the three.
    EXPECT_EQ(view->model()->rowCount(east), 3);

    click(view, view->model()->index(0, 0), Qt::RightButton);
    // The search for children also returns hidden buttons, so only the visible ones are counted.
    const auto entries = branches.findChild<PanelMenu *>()->findChildren<QAbstractButton *>();
    EXPECT_EQ(std::count_if(entries.begin(), entries.end(), [](auto *entry) { return entry->isVisible(); }), 2);
}
