/*
 * Drives the panel and single delegates with mouse events and checks what they show, play and
 * request. The tests of followed cameras and of the history go through the panel, wait for its
 * answers where needed, and then read the model, the delegate's signals or the count of requests.
 * Faults added to the service make chosen requests fail or lag. The alarm, local device and
 * message box tests build a view or frame of their own. Clicks are given in pixels, so they depend
 * on the sizes of the cards.
 */
#include "PanelTest.h"

#include <core/models/ModelHistory.h>
#include <core/models/ModelListView.h>
#include <devicetree/cards/DelegateLanPlay.h>
#include <devicetree/cards/DelegateListView.h>
#include <devicetree/follow/DelegateFollow.h>
#include <devicetree/history/DelegateHistory.h>
#include <devicetree/menus/PopupMessageBox.h>
#include <devicetree/rows/WaitingRows.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <widgets/frames/WgtPopup.h>

#include <QListView>
#include <QStandardItemModel>
#include <QToolTip>

using Cards = PanelTest;

TEST_F(Cards, AFollowedCameraAppearsAndLeavesAgain)
{
    open(tree, {"140"});
    click(tree, cameraRow(tree, "WW24014003"), Qt::RightButton);
    choose("deviceMenu", "pBtn_Follow");
    settle();

    find("m_pBtnFollow")->click();
    auto *view = find<QTreeView>("treeView_Follow");
    const QModelIndex group = view->model()->index(0, 0);
    ASSERT_EQ(view->model()->rowCount(group), 1);
    const QModelIndex camera = view->model()->index(0, 0, group);
    // The group starts out with cards, 143 high; its compact rows are 30 high.
    EXPECT_EQ(view->visualRect(camera).height(), 143);
    EXPECT_EQ(toolTipOf(view, camera), "<nobr>" + store("140")->name + "</nobr>");
    emit data->signalUpdateDeviceName("WW24014003", "Renamed");
    EXPECT_EQ(follow_node::of(camera)->info.name, "Renamed");

    const QSignalSpy played(static_cast<DelegateFollow *>(view->itemDelegate()), &DelegateFollow::signalPlayDevice);
    click(view, camera, Qt::LeftButton, 5); // beside the card
    EXPECT_EQ(played.size(), 0);
    // A click 36 from the right edge of the group's row switches from cards to compact rows. There
    // the click at 5, which missed the card, does play.
    click(view, group, Qt::LeftButton, view->viewport()->width() - 36);
    ASSERT_EVENTUALLY(view->visualRect(camera).height() == 30);
    click(view, camera, Qt::LeftButton, 5);
    EXPECT_EQ(played.size(), 1);

    click(view, camera, Qt::RightButton);
    find("pBtn_FollowDevice")->click();
    settle();
    EXPECT_EQ(view->model()->rowCount(group), 0);

    // The sign-out takes away the group too, not just its cameras.
    core->RequestLogout(false);
    EXPECT_EQ(view->model()->rowCount(), 0);
}

TEST_F(Cards, AFollowedCameraIsMarkedWhileItPlaysInEitherView)
{
    data->RequestSgFollowDevice({}, "WW24014003");
    find("m_pBtnFollow")->click();
    auto *view = find<QTreeView>("treeView_Follow");
    // Looked up anew each time, as a plain QModelIndex must not be kept across changes of the
    // model.
    const auto group = [=] { return view->model()->index(0, 0); };
    ASSERT_EVENTUALLY(view->model()->rowCount(group()) == 1);
    ASSERT_EVENTUALLY(!device("WW24014003")->getThumbnail().isNull()); // it would change the pictures below
    const auto picture = [=] {
        const QModelIndex camera = view->model()->index(0, 0, group());
        return view->viewport()->grab(view->visualRect(camera)).toImage();
    };
    const auto window = VideoManager::Instance()->getVideoCtrlAdapter(0);
    // The click at the end of a pass switches the layout, so the second pass finds a row 30 high.
    for (const int rowHeight : {143, 30}) {
        ASSERT_EVENTUALLY(picture().height() == rowHeight);
        const QImage idle = picture();
        window->attachDevice("WW24014003");
        window->startPreview("WW24014003");
        EXPECT_NE(picture(), idle) << rowHeight;
        window->stopPreview();
        EXPECT_EQ(picture(), idle) << rowHeight;
        click(view, group(), Qt::LeftButton, view->viewport()->width() - 36);
    }
}

TEST_F(Cards, ACameraStaysFollowedWhenItsMenuCouldNotAskWhetherItIs)
{
    open(tree, {"140"});
    data->RequestSgFollowDevice({}, "WW24014003");
    // Only the question behind the menu fails; the camera is already followed. Choosing the button
    // must then not send a removal.
    service.addFault("v1/star/getCameraStar", {Fault::Code, 500});
    click(tree, cameraRow(tree, "WW24014003"), Qt::RightButton);
    choose("deviceMenu", "pBtn_Follow"); // would say "Follow device"
    settle();
    EXPECT_EQ(requestCount("v1/sg/del/device"), 0);

    // This time the question is answered, so the same button unfollows the camera and a removal
    // goes out.
    click(tree, cameraRow(tree, "WW24014003"), Qt::RightButton);
    choose("deviceMenu", "pBtn_Follow");
    settle();
    EXPECT_EQ(requestCount("v1/sg/del/device"), 1);
}

TEST_F(Cards, ACameraStaysFollowedWhenItCouldNotBeRemoved)
{
    open(tree, {"140"});
    data->RequestSgFollowDevice({}, "WW24014003");
    click(tree, cameraRow(tree, "WW24014003"), Qt::RightButton);
    // Both paths fail, so the result does not depend on which of them the removal uses.
    for (const char *path : {"v1/device/delete", "v1/device/share/cancel"})
        service.addFault(path, {Fault::Code, 34001});
    answering("pBtn_Confirm", [&] { choose("deviceMenu", "pBtn_Remove"); });
    settle();
    EXPECT_TRUE(toasts.take().contains("The device could not be removed, please try again"));
    const QAbstractItemModel *const cameras = find<QTreeView>("treeView_Follow")->model();
    ASSERT_EVENTUALLY(cameras->rowCount(cameras->index(0, 0)) == 1);
}

TEST_F(Cards, TheFollowedCamerasShowThatTheyLoadUntilTheSignOut)
{
    const auto *view = find<QTreeView>("treeView_Follow");
    for (const bool isSignedOut : {false, true}) {
        // The answer has to take longer than the 200 ms after which WaitingRows shows a wheel. The
        // first pass ends the wait with the answer, the second with the sign-out.
        service.addFault("api/v1/star/cameras", {Fault::Slow, 1000});
        emit data->signalResetSgDevList();
        EXPECT_TRUE(waitFor([&] { return WaitingRows::hasWheel(view, {}); }));
        if (isSignedOut)
            core->RequestLogout(false);
        else
            settle();
        EXPECT_FALSE(WaitingRows::hasWheel(view, {}));
    }
}

TEST_F(Cards, AFollowedCameraAppearsOnceTheServiceIsBack)
{
    service.addFault("api/v1/star/cameras", {Fault::CutOff});
    data->RequestSgFollowDevice({}, "WW24014003");
    settle();
    const QAbstractItemModel *const cameras = find<QTreeView>("treeView_Follow")->model();
    ASSERT_EQ(cameras->rowCount(cameras->index(0, 0)), 0);
    // Nothing here asks again, so this passes only if the client loads the list anew by itself.
    ASSERT_EVENTUALLY(cameras->rowCount(cameras->index(0, 0)) == 1);
}

TEST_F(Cards, EveryCardOfTheHistoryCanBeReachedAtAnyWidth)
{
    find("m_pBtnHistory")->click();
    // The second "b" moves its card to the front instead of adding one, which leaves b, e, d, c,
    // a.
    for (const char *id : {"a", "b", "c", "d", "e", "b"})
        emit VideoManager::Instance()->signalAddHistoryRecord(id);
    auto *view = find<QListView>("lstView_History");
    const QSignalSpy played(static_cast<DelegateHistory *>(view->itemDelegate()), &DelegateHistory::signalPlayDevice);

    for (const auto &[width, columns] : {std::pair(510, 5), {281, 2}, {199, 1}}) {
        panel->setFixedWidth(width);
        // Five cards, rounded up to whole rows: two columns give (5 + 1) / 2 = 3. The model has
        // one more row in front, so the cards start at row 1.
        const int rows = (5 + columns - 1) / columns;
        ASSERT_EVENTUALLY(view->model()->rowCount() == rows + 1);
        // The columns are 100 wide and centred, and the click goes 10 further in: at width 281
        // that is 81 / 2 + 10 = 50. The last card, "a", has index 4 and so lies in column 4 %
        // columns; at width 510 it is clicked at 15 + 400 = 415.
        const int left = (width - 100 * columns) / 2 + 10;
        click(view, view->model()->index(1, 0), Qt::LeftButton, left);
        EXPECT_EQ(played.last()[0], "b");
        click(view, view->model()->index(rows, 0), Qt::LeftButton, left + 100 * (4 % columns));
        EXPECT_EQ(played.last()[0], "a");
    }
}

TEST_F(Cards, ADoubleClickInTheHistoryPlaysOneCamera)
{
    find("m_pBtnHistory")->click();
    for (const char *id : {"c", "b", "a"})
        emit VideoManager::Instance()->signalAddHistoryRecord(id);
    auto *view = find<QListView>("lstView_History");
    QStringList played;
    QObject::connect(static_cast<DelegateHistory *>(view->itemDelegate()), &DelegateHistory::signalPlayDevice,
                     [&](const QString &id) { played << id; });
    const QPoint secondCard(180, view->visualRect(view->model()->index(1, 0)).center().y());

    QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, secondCard);
    // This moves "b" to the front, so "a" now lies under the pointer, and the rest of the double
    // click must not play it.
    emit VideoManager::Instance()->signalAddHistoryRecord("b"); // as soon as it plays
    QTest::mouseDClick(view->viewport(), Qt::LeftButton, {}, secondCard);
    QTest::mouseRelease(view->viewport(), Qt::LeftButton, {}, secondCard);
    EXPECT_EQ(played, QStringList{"b"});

    // A click of its own does play "a", which proves that the cards had changed places.
    QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, secondCard);
    EXPECT_EQ(played, (QStringList{"b", "a"}));
}

TEST_F(Cards, TheToolTipOfAHistoryCardShowsTheCamerasPresentName)
{
    find("m_pBtnHistory")->click();
    emit VideoManager::Instance()->signalAddHistoryRecord("a"); // its branch has not been loaded yet
    // Set after the record was added, so the tip has to use the name the camera has when the mouse
    // moves.
    device("a")->name = QString("Warehouse, north gate");
    auto *view = find<QListView>("lstView_History");
    const QRect row = view->visualRect(view->model()->index(1, 0));
    const QPoint point(row.left() + 60, row.bottom() - 10);
    QMouseEvent move(QEvent::MouseMove, point, view->viewport()->mapToGlobal(point), Qt::NoButton, {}, {});
    QApplication::sendEvent(view->viewport(), &move);
    EXPECT_EQ(QToolTip::text(), "<nobr>Warehouse, north gate</nobr>");
}

TEST_F(Cards, TheToolTipOfAHistoryCardTellsCamerasOfTheSameNameApart)
{
    open(tree, {"140"});
    find("m_pBtnHistory")->click();
    emit VideoManager::Instance()->signalAddHistoryRecord("WW24014003");
    auto *view = find<QListView>("lstView_History");
    const QRect row = view->visualRect(view->model()->index(1, 0));
    // The branch is open here, so the store is known, and its name is what sets cameras of the
    // same name apart.
    EXPECT_EQ(toolTipAt(view, row.topLeft() + QPoint(60, 30)), "<nobr>" + store("140")->name + "</nobr>");
}

TEST_F(Cards, AnAlarmCardPlaysOrIsTicked)
{
    QListView view;
    view.setFixedSize(950, 400);
    DelegateListView delegate(&view);
    delegate.setItemWidth(250);
    delegate.setItemHeight(158);
    ModelListView alarms;
    alarms.setColumnCount(delegate.columnCount());
    alarms.AddItem("first", {}, "url", "2026-01-02 03:04:05", "end", "Door", "1", "1", "Motion");
    alarms.AddItem("second", {}, "url", "2026-01-02 03:04:06", "end", "Till", "2", "FACE", "Face", true, 2);
    view.setModel(&alarms);
    view.setItemDelegate(&delegate);
    view.show();

    const QSignalSpy played(&delegate, &DelegateListView::signalPlay);
    const QSignalSpy playedFromPage(&delegate, &DelegateListView::signalPlayForUpdateDevice);
    // Three columns of 250, centred in 950, begin at 100, 350 and 600. The clicks below fall
    // beside the first card, on it, near its lower end, on the second card and on the empty third
    // place; just two of the five may play.
    const auto clickAt = [&](int x, int y) { QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, {x, 51 + y}); };
    for (const QPoint point : {QPoint(95, 50), {105, 50}, {105, 150}, {355, 50}, {605, 50}})
        clickAt(point.x(), point.y());
    ASSERT_EQ(played.size(), 1);
    EXPECT_EQ(played[0], (QVariantList{"2026-01-02 03:04:05", "end", "first", "Door", "1", "url"}));
    // The alarm added with true and 2 is reported by the other signal, with that 2 as its last
    // argument.
    ASSERT_EQ(playedFromPage.size(), 1);
    EXPECT_EQ(playedFromPage[0].last(), 2);

    delegate.setSelectMode(true);
    // In select mode this click neither plays nor leaves a tick. The next one, 210 into the second
    // card, ticks that card.
    clickAt(105, 50);
    clickAt(560, 25);
    std::vector<LISTVIEW_ITEM_INFO> ticked;
    alarms.collectChecked(ticked);
    ASSERT_EQ(ticked.size(), 1u);
    EXPECT_EQ(ticked[0].deviceId, "second");
    EXPECT_EQ(played.size(), 1);
}

TEST_F(Cards, OnlyAnExistingCardOfALocalDevicePlays)
{
    LAN_PLAY_ITEM camera{0, "Door", "a", "unknown model"};
    QStandardItemModel model(1, 1);
    const QModelIndex row = model.index(0, 0);
    model.setData(row, true, DelegateLanPlay::CardModeRole);
    // Only the left card is set, so the click at 220, in the right half of a view 300 wide, must
    // play nothing.
    model.setData(row, QVariant::fromValue<const LAN_PLAY_ITEM *>(&camera), DelegateLanPlay::LeftCardRole);
    QListView view;
    DelegateLanPlay delegate;
    view.setModel(&model);
    view.setItemDelegate(&delegate);
    view.setFixedSize(300, 200);
    view.show();

    QList<LAN_PLAY_ITEM *> played;
    QObject::connect(&delegate, &DelegateLanPlay::signalPlayDevice, [&](LAN_PLAY_ITEM *item) { played << item; });
    click(&view, row, Qt::LeftButton, 80);
    click(&view, row, Qt::LeftButton, 220);
    EXPECT_EQ(played, QList<LAN_PLAY_ITEM *>{&camera});
}

TEST(PopupMessageBox, StaysOpenOnlyWhenTheCallbackRefuses)
{
    WgtPopup<PopupMessageBox> frame;
    // Refuses each time it is asked, so OK leaves the frame open; Cancel closes it nonetheless.
    frame.content()->okCallback = [] { return false; };
    frame.show();
    frame.findChild<QAbstractButton *>("pBtn_OK")->click();
    EXPECT_TRUE(frame.isVisible());
    frame.findChild<QAbstractButton *>("pBtn_Cancel")->click();
    EXPECT_FALSE(frame.isVisible());
}
