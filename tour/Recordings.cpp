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

using tour::Person;

const char camera[] = "WW24011101";

template <class Widget>
Widget *widget(Person &person, const char *name)
{
    return person.ask<Widget>(name, [](Widget &found) { return &found; });
}

void expectPlaying(Person &person, VIDEO_MODE mode)
{
    person.waitUntil("the camera plays", [=] {
        return VideoManager::GetInstance()->getVideoCtrlAdapter(0)->playState(mode).controls.playStatus ==
               PLAY_STATUS_PLAYING;
    });
    person.settle();
}

void watchCamera(Person &person)
{
    tour::signIn(person);
    person.click("m_pBtnMonitor");
    person.click("lineEdit_search");
    tour::inGui([] { QApplication::focusWidget()->setProperty("text", "正门"); });
    person.press(Qt::Key_Return);
    person.waitUntil("the camera is found", [] { return DeviceMgr::Instance()->GetDevice(camera)->isOnline(); });
    tour::inGui([] { emit QvCore::Instance()->signalStartPreview(camera, {}); });
    expectPlaying(person, VIDEO_MODE_LIVE);
}

void expectText(Person &person, const char *name, const QString &text)
{
    const QLabel *label = widget<QLabel>(person, name);
    person.waitUntil(QString("%1 reads %2").arg(name, text),
                     [=] { return label->text() == text && !QApplication::activeModalWidget(); });
}

void expectPage(Person &person, const QString &number)
{
    expectText(person, "pageNum", number);
    const auto *cards = static_cast<ModelListView *>(widget<QListView>(person, "m_pWgtEventList/listView")->model());
    person.waitUntil("the cards have images", [=] {
        const auto *first = cards->cellData(cards->index(1, 0), 0, 1).value<const LISTVIEW_ITEM_INFO *>();
        return first && !first->thumbnail.isNull();
    });
}

void waitForAlarms(Person &person)
{
    const auto *types = widget<QWidget>(person, "m_pWgtEventList/comboBox");
    person.waitUntil("the list has loaded",
                     [=] { return types->property("count").toInt() > 0 && !QApplication::activeModalWidget(); });
}

void browseAlarms(Person &person)
{
    watchCamera(person);
    tour::inGui([] { localConfigInstance()->SetShowAlarmListDownload(true); });
    person.step("a date is picked");
    useToolbar(person, "pBtn_Message");
    waitForAlarms(person);
    person.click("beginDateLineEdit");
    person.waitUntil("the calendar is open", [] { return QApplication::activePopupWidget() != nullptr; });

    person.step("the first 200 alarms are counted");
    person.press(Qt::Key_Escape);
    const QDateTime end = QDateTime::currentDateTime().addSecs(-600);
    person.ask<DateTimeField>("wgtEndDate", [=](auto &field) { return field.setDateTime(end), true; });
    person.ask<DateTimeField>("wgtBeginDate",
                              [=](auto &field) { return field.setDateTime(end.addSecs(-250 * 420)), true; });
    person.click("m_pWgtEventList/search");
    expectPage(person, "1/10");
    person.click("nextPage");
    expectPage(person, "2/10");

    person.step("the last of 250 alarms");
    person.click("pBtn_more");
    expectPage(person, "2/13");
    person.click("inputPageNum");
    person.type("13");
    person.click("pBtn_goto");
    expectPage(person, "13/13");

    person.step("a clip plays");
    person.click({"m_pWgtEventList/listView", QPoint(100, 90)});
    const QLabel *position = widget<QLabel>(person, "labelTimeProgress");
    person.waitUntil("the clip has begun", [=] { return position->text() > "00:00:02"; });

    person.step("the clip has ended");
    person.click(
        {"timeBar", QPoint(person.ask<QWidget>("timeBar", [](QWidget &bar) { return bar.width() * 9 / 10; }), 3)});
    expectText(person, "labelTimeProgress", "00:00:20 / 00:00:20");
    EXPECT_EQ(person.ask<QWidget>("pBtnVideoStatus", [](QWidget &b) { return b.property("status").toString(); }),
              "replay");

    person.step("the clip is replayed");
    person.click("pBtnVideoStatus");
    person.waitUntil("it plays from the start",
                     [=] { return position->text() > "00:00:02" && position->text() < "00:00:15"; });

    person.step("a folder is chosen for a clip");
    person.click("wgtTitle/pBtnClose");
    person.click("pBtnBatchDownload");
    const int firstCheckBox = person.ask<QListView>("m_pWgtEventList/listView", [](auto &list) {
        const int width = list.viewport()->width(), card = std::min(340, width / 4);
        return width % card / 2 + card - 38;
    });
    person.click({"m_pWgtEventList/listView", QPoint(firstCheckBox, 30)});
    person.click("pBtnConfirm");
    person.see("pBtn_add_Confirm");

    person.step("the clip is handed to the download page");
    person.click("pBtn_add_Confirm");
    person.moveTo("pBtn_GoTo"); // which keeps it open

    person.step("the clip is downloaded");
    person.click("pBtn_GoTo");
    const auto *tasks = static_cast<QtTableModel *>(widget<QTableView>(person, "tableView")->model());
    person.waitUntil("it is complete", [=] { return tasks->CompleteDataVector().size() == 1; });
    person.click("pushButton_complete");
}

void download(Person &person)
{
    watchCamera(person);
    tour::service().addFault("timeline/file/download", {testbed::Fault::Slow, 200, 1000});
    person.step("a recording is requested");
    person.click("pBtn_Playback");
    expectPlaying(person, VIDEO_MODE_PLAYBACK);
    useToolbar(person, "pBtn_Download");
    QDateTimeEdit *start = widget<QDateTimeEdit>(person, "edit_Start"),
                  *end = widget<QDateTimeEdit>(person, "edit_End");
    tour::inGui([=] {
        start->setDateTime(start->dateTime().addDays(-1));
        end->setDateTime(start->dateTime().addSecs(61 * 60));
    });
    person.click("pBtn_Confirm");
    person.moveTo("pBtn_GoTo"); // which keeps it open

    person.step("its pieces download in turn");
    person.click("pBtn_GoTo");
    const QTableView *table = widget<QTableView>(person, "tableView");
    const auto *tasks = static_cast<QtTableModel *>(table->model());
    person.waitUntil("the first of three pieces runs",
                     [=] { return tasks->rowCount() == 3 && tasks->task(0).percent > 4; });
    const auto press = [&](int row, int column) {
        const QRect cell = tour::inGui([=] { return table->visualRect(tasks->index(row, column)); });
        person.click(
            {"tableView", tour::inGui([=] { return table->viewport()->pos(); }) + cell.topLeft() + QPoint(20, 24)});
    };

    person.step("the first two are paused");
    press(1, 2);
    press(0, 2);
    person.waitUntil("the last piece is done", [=] { return tasks->CompleteDataVector().size() == 1; });

    person.step("the completed piece is listed");
    person.click("pushButton_complete");
    press(0, 0);

    person.step("it is deleted");
    person.click("pushButton_del");
    person.click("QvMessageBox/pBtn_Confirm");
    person.waitUntil("its row is gone", [=] { return tasks->rowCount() == 0; });
    person.click("pushButton_downing");
}

void playWithoutCloudPlan(Person &person)
{
    watchCamera(person);
    person.step("a notice says why there is no clip");
    useToolbar(person, "pBtn_Message");
    waitForAlarms(person);
    person.click({"m_pWgtEventList/listView", QPoint(100, 90)});
    person.see("WgtPlayBackNoService");

    person.step("it is closed");
    person.click("WgtPlayBackNoService/pBtnClose");
    person.see("m_pWgtEventList/listView");
}

} // namespace

static const tour::TestCase alarmList("AlarmList", browseAlarms);
static const tour::TestCase downloads("Downloads", download);
static const tour::TestCase noPlan("NoCloudPlan", playWithoutCloudPlan,
                                   [] { tour::service().changeCamera(camera, R"({"cloudDays":0})"); });
