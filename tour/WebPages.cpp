#include "support/WebPage.h"
#include "support/WholeClient.h"

#include <PlatformWebView/View.h>

#include <app/mainwindow/Orvane.h>
#include <records/StoreMgr.h>

#include <QApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QLabel>
#include <QTabBar>
#include <QTemporaryDir>

using tour::say;
using tour::WebPage;

namespace {

WebPage openModule(tour::Person &person, const char *button, const char *page)
{
    person.click(button);
    return {person, page};
}

// The panel is dark while it loads, but for a small spinner.
bool isVideoInTheMiddle(const QImage &screen)
{
    const QImage middle = screen.copy(screen.width() / 2 - 150, screen.height() / 2 - 100, 300, 200);
    return qGray(middle.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixel(0, 0)) > 80;
}

void visitModules(tour::Person &person)
{
    person.step("staff");
    tour::signIn(person);
    const QString staff = openModule(person, "m_pBtnPersonMgr", "staff").text();
    EXPECT_TRUE(staff.contains("Emma Hart") && staff.contains(say("Administrator", "管理员")));

    person.step("the offline alarms show that one has been switched on");
    WebPage offlineAlarms = openModule(person, "m_pBtnOfflineAlarm", "offlineAlarms");
    offlineAlarms.click("WW24011101");
    EXPECT_EQ(person.ask<QLabel>("label_title", [](auto &title) { return title.text(); }),
              say("Alarm settings", "告警设置"));
    person.click("checkBox_switchStatus");
    person.click({"timeEdit_e1", QPoint(45, 12)});
    person.press(Qt::Key_Up);
    person.click("pBtn_Enter");
    const QDeadlineTimer refresh(tour::timeout);
    while (!offlineAlarms.text().contains(say("Alarm on", "已开启告警")))
        ASSERT_FALSE(refresh.hasExpired()) << "the page has not been refreshed";

    person.step("the alarm centre");
    openModule(person, "m_pBtnAlarmCenter", "alarmCentre");

    person.step("speakers");
    openModule(person, "m_pBtnHalvesk", "speaker");

    person.step("emergency publicity");
    openModule(person, "m_pBtnEMergencyPropagation", "publicity");

    person.step("the fire screen");
    person.moveTo("m_pBtnBigScreen");
    openModule(person, "FireCtrScreen", "fireScreen");

    person.step("the data screen");
    person.click("m_pBtnMonitor");
    WebPage screen = openModule(person, "m_pBtnBigScreen", "dataScreen");

    person.step("a click on a camera plays it");
    screen.click("WW24011101");
    person.waitUntil("the camera streams", [] { return tour::service().relay().viewerCount("WW24011101") > 0; });
    const QDeadlineTimer deadline(3 * tour::timeout);
    while (!isVideoInTheMiddle(person.screenshot()))
        ASSERT_FALSE(deadline.hasExpired()) << "no video is drawn";
}

void useApplications(tour::Person &person)
{
    person.step("the catalogue");
    tour::signIn(person);
    person.click("m_pBtnAppStore");
    person.waitUntil("the icons are loaded", [] { return !tour::service().requests("pages/partner.svg").empty(); });

    person.step("an application");
    openModule(person, "m_Item1_2", "map");

    person.step("another one in full screen");
    person.click("m_btnGoBack");
    openModule(person, "m_Item2_2", "aiEvents");
    openModule(person, "m_btnFullScreen", "aiEvents");

    person.step("the village home page");
    person.click("m_pBtnExitFullScreen");
    person.see("m_btnGoBack");
    WebPage home = openModule(person, "m_pBtnQuorvale", "villageHome");

    person.step("an app with a pop-up");
    home.click("scenery");
    WebPage(person, "scenery").click("WW24011103");
    WebPage popup(person, "still");

    person.step("the app in full screen");
    popup.click("close");
    person.waitUntil("the pop-up is closed",
                     [] { return g_pMainWindow->findChild<QWidget *>("m_pPopupFrame")->isHidden(); });
    openModule(person, "m_pBtnFullScreen", "scenery");

    person.step("a big screen opens its editor in a tab");
    person.click("m_pBtnExit");
    openModule(person, "m_pBtnBigScreen", "dataScreen").click("edit");
    WebPage(person, "overview");
    EXPECT_EQ(person.ask<QTabBar>("m_pQuorvale/m_pTabBar", [](auto &tabs) { return tabs.count(); }), 3);
}

void usePopups(tour::Person &person)
{
    person.step("feedback");
    tour::signIn(person);
    tour::inGui([] { g_pMainWindow->slotShowFeedback(); });
    WebPage feedback(person, "feedback");
    feedback.click("text");
    person.type("All is well");

    person.step("the log is uploaded with it");
    feedback.click("submit");
    person.waitUntil("the log has arrived",
                     [] { return !tour::service().requests("ms/v1/feedback/updateLogUrl").empty(); });
    EXPECT_NE(tour::service().requests("pages/forms").at(0).body.find("All is well"), std::string::npos);

    person.step("coordinates");
    feedback.click("close");
    person.waitUntil("the pop-up is closed",
                     [] { return g_pMainWindow->findChild<QWidget *>("m_pWebPopup")->isHidden(); });
    tour::inGui([] { g_pMainWindow->slotShowConfCoordinates("111", "上海静安店", 0, "121.4", "31.2"); });
    WebPage picker(person, "coordinates");
    picker.click("map");

    person.step("the event list");
    picker.click("submit");
    person.waitUntil("the branch has moved",
                     [] { return std::abs(StoreMgr::Instance()->GetStore("111")->getLongitude().toDouble()) < 1; });
    tour::postToGui([] { g_pMainWindow->slotShowEventList(1); });
    WebPage(person, "aiEvents");

    person.step("the user guide");
    person.click("m_pWgtEventList/pBtnClose");
    tour::inGui([] { g_pMainWindow->slotUserManual(); });
    WebPage(person, "guide");
}

void runInVisiblePage(const QString &script)
{
    tour::inGui([&] {
        for (QWidget *widget : QApplication::allWidgets()) {
            if (auto *view = qobject_cast<webview::View *>(widget); view && view->isVisible())
                view->runScript(script);
        }
    });
}

void answerPages(tour::Person &person)
{
    person.step("a page asks something");
    tour::signIn(person);
    WebPage staff = openModule(person, "m_pBtnPersonMgr", "staff");
    runInVisiblePage("name = prompt('A name for the new group', 'Night shift'); while (confirm('Try again?'));"
                     "document.body.insertAdjacentHTML('afterbegin', `<a id=save download='${name}.csv'>Save</a>`);"
                     "save.href = URL.createObjectURL(new Blob([name]))");
    person.see("pageQuestion");

    person.step("it asks again and again");
    person.press(Qt::Key_Return);
    person.see("silence");

    person.step("the operator has had enough");
    person.click("silence");
    person.press(Qt::Key_Return);
    person.waitUntil("no question is left", [] { return !QApplication::activeModalWidget(); });

    person.step("a plain download link");
    const QTemporaryDir folder;
    const QString path = folder.filePath("group.csv");
    staff.click("save");
    person.see("fileNameEdit");
    person.click("fileNameEdit");
    person.press(QKeySequence("Ctrl+A"));
    person.type(path);

    person.step("the file is saved");
    person.press(Qt::Key_Return);
    person.waitUntil("the file is complete", [&] { return QFile(path).size() == 11; });
}

} // namespace

static const tour::TestCase modules("WebModules", visitModules);
static const tour::TestCase applications("WebApplications", useApplications);
static const tour::TestCase popups("WebPopups", usePopups);
static const tour::TestCase questions("WebQuestions", answerPages);
