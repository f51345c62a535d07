/*
 * Drives the whole client through three tours of recorded video: browsing alarms and their clips,
 * downloading a recording in pieces, and opening a clip when the camera has no cloud plan. Every
 * tour starts with watchCamera, which signs in and leaves one camera playing live. Clicks are
 * mostly followed by waits on models, labels or the player's state, because the client answers
 * them later. The third case differs in its setup, which changes the camera at the service.
 */
#include "support/Toolbar.h"
#include "support/WholeClient.h"

#include <core/QvCore.h>
#include <core/models/ModelListView.h>
#include <pages/alarms/list/DateTimeField.h>
#include <pages/recordings/downloads/QtTableDelegate.h>
#include <pages/recordings/downloads/QtTableModel.h>
#include <records/DeviceMgr.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Brannock/QvLocalConfig.h>

#include <QApplication>
#include <QDateTimeEdit>
#include <QLabel>
#include <QListView>
#include <QTableView>

namespace {

using tour::User;

const char camera[] = "WW24011101";

template <class Widget>
Widget *widget(User &user, const char *name)
{
    // The pointer outlives the lookup and is not owned here, so it may be used as long as the
    // widget exists. Waits read through it again and again without a new search.
    return user.withWidget<Widget>(name, [](Widget &found) { return &found; });
}

void expectPlaying(User &user, VIDEO_MODE mode)
{
    user.waitUntil("the camera plays", [=] {
        return VideoManager::Instance()->getVideoCtrlAdapter(0)->playState(mode).controls.playStatus ==
               PLAY_STATUS_PLAYING;
    });
    user.settle();
}

void watchCamera(User &user)
{
    tour::signIn(user);
    user.click("m_pBtnMonitor");
    user.click("lineEdit_search");
    // The text goes to whatever has the focus, so the click on the search field has to come first.
    // Setting the property sends no key events; the Return after it starts the search.
    tour::inGui([] { QApplication::focusWidget()->setProperty("text", "正门"); });
    user.press(Qt::Key_Return);
    user.waitUntil("the camera is found", [] { return DeviceMgr::Instance()->GetDevice(camera)->isOnline(); });
    tour::inGui([] { emit QvCore::Instance()->signalStartPreview(camera, {}); });
    expectPlaying(user, VIDEO_MODE_LIVE);
}

void expectText(User &user, const char *name, const QString &text)
{
    const QLabel *label = widget<QLabel>(user, name);
    // The text alone is not enough: an open modal window would hold back the next click, so it has
    // to be gone too.
    user.waitUntil(QString("%1 reads %2").arg(name, text),
                   [=] { return label->text() == text && !QApplication::activeModalWidget(); });
}

void waitForAlarms(User &user)
{
    const auto *cards = static_cast<ModelListView *>(widget<QListView>(user, "m_pWgtEventList/listView")->model());
    user.waitUntil("the cards have images", [=] {
        // An entry that has not arrived yet gives a null pointer, so an empty list means waiting
        // on.
        const auto *first = cards->cellData(cards->index(1, 0), 0, 1).value<const LISTVIEW_ITEM_INFO *>();
        return first && !first->thumbnail.isNull();
    });
}

// The list begins with today's alarms, which are none shortly after midnight.
void listAlarmsSinceYesterday(User &user)
{
    useToolbar(user, "pBtn_Message");
    user.withWidget<DateTimeField>(
        "wgtBeginDate", [](auto &field) { return field.setDateTime(QDateTime::currentDateTime().addDays(-1)), true; });
    user.click("m_pWgtEventList/search");
    waitForAlarms(user);
}

void expectPage(User &user, const QString &number)
{
    expectText(user, "pageNum", number);
    waitForAlarms(user);
}

void browseAlarms(User &user)
{
    watchCamera(user);
    tour::inGui([] { localConfigInstance()->SetShowAlarmListDownload(true); });
    user.step("a date is picked");
    listAlarmsSinceYesterday(user);
    user.click("beginDateLineEdit");
    user.waitUntil("the calendar is open", [] { return QApplication::activePopupWidget() != nullptr; });

    user.step("the first 200 alarms are counted");
    user.press(Qt::Key_Escape);
    // With one alarm every 420 s, a range of 250 * 420 = 105000 s, a little over 29 hours, holds
    // 250 alarms. As it ends ten minutes ago, alarms raised during the tour lie outside it.
    const QDateTime end = QDateTime::currentDateTime().addSecs(-600);
    user.withWidget<DateTimeField>("wgtEndDate", [=](auto &field) { return field.setDateTime(end), true; });
    user.withWidget<DateTimeField>("wgtBeginDate",
                                   [=](auto &field) { return field.setDateTime(end.addSecs(-250 * 420)), true; });
    user.click("m_pWgtEventList/search");
    // The first count stops at 200 alarms, which at 20 a page makes 10 pages.
    expectPage(user, "1/10");
    user.click("nextPage");
    expectPage(user, "2/10");

    user.step("the last of 250 alarms");
    user.click("pBtn_more");
    // The page stays and the total grows: 250 alarms fill 12 pages and half of a 13th.
    expectPage(user, "2/13");
    user.click("inputPageNum");
    user.type("13");
    user.click("pBtn_goto");
    expectPage(user, "13/13");

    user.step("a clip plays");
    user.click({"m_pWgtEventList/listView", QPoint(100, 90)});
    const QLabel *position = widget<QLabel>(user, "labelTimeProgress");
    // The label reads like "00:00:02 / 00:00:20". Zero-padded times sort as text, and this longer
    // string is already greater than "00:00:02", so the wait ends once the second second is shown.
    user.waitUntil("the clip has begun", [=] { return position->text() > "00:00:02"; });

    user.step("the clip has ended");
    user.click(
        {"timeBar", QPoint(user.withWidget<QWidget>("timeBar", [](QWidget &bar) { return bar.width() * 9 / 10; }), 3)});
    expectText(user, "labelTimeProgress", "00:00:20 / 00:00:20");
    EXPECT_EQ(user.withWidget<QWidget>("pBtnVideoStatus", [](QWidget &b) { return b.property("status").toString(); }),
              "replay");

    user.step("the clip is replayed");
    user.click("pBtnVideoStatus");
    // The upper bound keeps the ended clip, which still reads "00:00:20", from passing as a
    // replay.
    user.waitUntil("it plays from the start",
                   [=] { return position->text() > "00:00:02" && position->text() < "00:00:15"; });

    user.step("a folder is chosen for a clip");
    user.click("wgtTitle/pBtnClose");
    user.click("pBtnBatchDownload");
    // The cards are centred, so half of the leftover width precedes the first one, and its check
    // box is 38 pixels from its right edge. A viewport of 1500 gives cards of 340 and a leftover
    // of 140: 70 + 340 - 38 = 372.
    const int firstCheckBox = user.withWidget<QListView>("m_pWgtEventList/listView", [](auto &list) {
        const int width = list.viewport()->width(), card = std::min(340, width / 4);
        return width % card / 2 + card - 38;
    });
    user.click({"m_pWgtEventList/listView", QPoint(firstCheckBox, 30)});
    user.click("pBtnConfirm");
    user.waitFor("pBtn_add_Confirm");

    user.step("the clip is handed to the download page");
    user.click("pBtn_add_Confirm");
    user.moveTo("pBtn_GoTo"); // which keeps it open

    user.step("the clip is downloaded");
    user.click("pBtn_GoTo");
    const auto *tasks = static_cast<QtTableModel *>(widget<QTableView>(user, "tableView")->model());
    user.waitUntil("it is complete", [=] { return tasks->CompleteDataVector().size() == 1; });
    user.click("pushButton_complete");
}

void download(User &user)
{
    watchCamera(user);
    // Has to be in place before the download is requested, so that the pieces last long enough to
    // be caught and paused.
    tour::service().addFault("timeline/file/download", {testbed::Fault::Slow, 200, 1000});
    user.step("a recording is requested");
    user.click("pBtn_Playback");
    expectPlaying(user, VIDEO_MODE_PLAYBACK);
    useToolbar(user, "pBtn_Download");
    QDateTimeEdit *start = widget<QDateTimeEdit>(user, "edit_Start"), *end = widget<QDateTimeEdit>(user, "edit_End");
    tour::inGui([=] {
        // The start moves first, because the end is computed from it. The 61 minutes lead to the
        // three pieces awaited below.
        start->setDateTime(start->dateTime().addDays(-1));
        end->setDateTime(start->dateTime().addSecs(61 * 60));
    });
    user.click("pBtn_Confirm");
    user.moveTo("pBtn_GoTo"); // which keeps it open

    user.step("its pieces download in turn");
    user.click("pBtn_GoTo");
    const QTableView *table = widget<QTableView>(user, "tableView");
    const auto *tasks = static_cast<QtTableModel *>(table->model());
    user.waitUntil("the first of three pieces runs",
                   [=] { return tasks->rowCount() == 3 && tasks->task(0).percent > 4; });
    // The cell's rectangle is relative to the viewport, while the click is relative to the table,
    // so the viewport's offset is added. With the viewport at (0, 40) and a cell at (300, 48), the
    // click lands on (320, 112).
    const auto press = [&](int row, int column) {
        const QRect cell = tour::inGui([=] { return table->visualRect(tasks->index(row, column)); });
        user.click(
            {"tableView", tour::inGui([=] { return table->viewport()->pos(); }) + cell.topLeft() + QPoint(20, 24)});
    };

    user.step("the first two are paused");
    // The waiting piece is paused before the running one. The other way round, it would start as
    // soon as the first stopped, and the last piece would not get its turn.
    press(1, 2);
    press(0, 2);
    user.waitUntil("the last piece is done", [=] { return tasks->CompleteDataVector().size() == 1; });

    user.step("the completed piece is listed");
    user.click("pushButton_complete");
    press(0, 0);

    user.step("it is deleted");
    user.click("pushButton_del");
    user.click("QvMessageBox/pBtn_Confirm");
    // The two paused pieces still exist, but the rows are now those of the completed list.
    user.waitUntil("its row is gone", [=] { return tasks->rowCount() == 0; });
    user.click("pushButton_downing");
}

void playWithoutCloudPlan(User &user)
{
    watchCamera(user);
    user.step("a notice says why there is no clip");
    listAlarmsSinceYesterday(user);
    user.click({"m_pWgtEventList/listView", QPoint(100, 90)});
    user.waitFor("WgtPlayBackNoService");

    user.step("it is closed");
    user.click("WgtPlayBackNoService/pBtnClose");
    user.waitFor("m_pWgtEventList/listView");
}

} // namespace

static const tour::TestCase alarmList("AlarmList", browseAlarms);
static const tour::TestCase downloads("Downloads", download);
// With cloudDays at 0, the same click on a card that plays a clip in AlarmList brings up the
// notice instead.
static const tour::TestCase noPlan("NoCloudPlan", playWithoutCloudPlan,
                                   [] { tour::service().changeCamera(camera, R"({"cloudDays":0})"); });
