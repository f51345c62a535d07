/*
 * Walks through the client's embedded web pages the way an operator does, in four tours that each
 * sign in first. A native button is clicked, then a WebPage for the page it should open serves to
 * read the page's text and to click inside it. Native widgets are driven through the user object,
 * and the results are checked on the screen, in the widgets or in the requests that the test
 * service has received. Steps build on each other: each starts from the page, pop-up or
 * full-screen state that the one before has left, so they cannot be reordered freely.
 */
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

// The click has to come first, because it is what brings up the page that the returned object
// refers to. Several steps drop the result, since for them opening the page is the whole check.
WebPage openModule(tour::User &user, const char *button, const char *page)
{
    user.click(button);
    return {user, page};
}

// The panel is dark while it loads, but for a small spinner.
bool isVideoInTheMiddle(const QImage &screen)
{
    // The cut is 300 by 200 pixels around the centre: on a screen of 1200 by 800 it starts at
    // (450, 300).
    const QImage middle = screen.copy(screen.width() / 2 - 150, screen.height() / 2 - 100, 300, 200);
    // Scaling smoothly to a single pixel averages the whole cut. A white spinner of 20 by 20
    // pixels would cover 400 of its 60000 pixels and add less than 2 to the grey value, far below
    // 80, while a picture that fills the area gets above it.
    return qGray(middle.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixel(0, 0)) > 80;
}

void visitModules(tour::User &user)
{
    user.step("staff");
    tour::signIn(user);
    const QString staff = openModule(user, "m_pBtnPersonMgr", "staff").text();
    EXPECT_TRUE(staff.contains("Emma Hart") && staff.contains(say("Administrator", "管理员")));

    user.step("the offline alarms show that one has been switched on");
    WebPage offlineAlarms = openModule(user, "m_pBtnOfflineAlarm", "offlineAlarms");
    offlineAlarms.click("WW24011101");
    EXPECT_EQ(user.withWidget<QLabel>("label_title", [](auto &title) { return title.text(); }),
              say("Alarm settings", "告警设置"));
    // The time field is clicked before the key is pressed so that the key goes to it. The settings
    // take effect with the last click, on the Enter button.
    user.click("checkBox_switchStatus");
    user.click({"timeEdit_e1", QPoint(45, 12)});
    user.press(Qt::Key_Up);
    user.click("pBtn_Enter");
    // The page learns of the new setting on its own time, so its text is read again on every pass.
    // ASSERT_FALSE leaves the whole tour when time runs out, as the later steps would have no
    // meaning then, whereas a failed EXPECT lets it go on.
    const QDeadlineTimer refresh(tour::timeout);
    while (!offlineAlarms.text().contains(say("Alarm on", "已开启告警")))
        ASSERT_FALSE(refresh.hasExpired()) << "the page has not been refreshed";

    user.step("the alarm centre");
    openModule(user, "m_pBtnAlarmCenter", "alarmCentre");

    user.step("speakers");
    openModule(user, "m_pBtnHalvesk", "speaker");

    user.step("emergency publicity");
    openModule(user, "m_pBtnEMergencyPropagation", "publicity");

    user.step("the fire screen");
    // The pointer only rests on this button here, before the fire screen's own entry is clicked.
    // The data screen below is opened by a real click on the same button.
    user.moveTo("m_pBtnBigScreen");
    openModule(user, "FireCtrScreen", "fireScreen");

    user.step("the data screen");
    user.click("m_pBtnMonitor");
    WebPage screen = openModule(user, "m_pBtnBigScreen", "dataScreen");

    user.step("a click on a camera plays it");
    screen.click("WW24011101");
    // A viewer at the relay proves that the client has asked for the stream, not that a picture is
    // drawn. The screenshots below check that separately, and get three times the usual limit for
    // it.
    user.waitUntil("the camera streams", [] { return tour::service().relay().viewerCount("WW24011101") > 0; });
    const QDeadlineTimer deadline(3 * tour::timeout);
    while (!isVideoInTheMiddle(user.screenshot()))
        ASSERT_FALSE(deadline.hasExpired()) << "no video is drawn";
}

void useApplications(tour::User &user)
{
    user.step("the catalogue");
    tour::signIn(user);
    user.click("m_pBtnAppStore");
    // The service's record of requests tells that the page has got as far as fetching its icons.
    user.waitUntil("the icons are loaded", [] { return !tour::service().requests("pages/partner.png").empty(); });

    user.step("an application");
    openModule(user, "m_Item1_2", "map");

    user.step("another one in full screen");
    user.click("m_btnGoBack");
    openModule(user, "m_Item2_2", "aiEvents");
    // Full screen shows the same page, so the same page name is expected a second time.
    openModule(user, "m_btnFullScreen", "aiEvents");

    user.step("the village home page");
    user.click("m_pBtnExitFullScreen");
    // The button to go back belongs to the normal view, so its presence shows that full screen has
    // been left before the next module is clicked.
    user.waitFor("m_btnGoBack");
    WebPage home = openModule(user, "m_pBtnQuorvale", "villageHome");

    user.step("an app with a pop-up");
    home.click("scenery");
    WebPage(user, "scenery").click("WW24011103");
    WebPage popup(user, "still");

    user.step("the app in full screen");
    popup.click("close");
    // The frame is looked up by name and must still exist after closing: it is hidden, not
    // destroyed.
    user.waitUntil("the pop-up is closed",
                   [] { return g_pMainWindow->findChild<QWidget *>("m_pPopupFrame")->isHidden(); });
    openModule(user, "m_pBtnFullScreen", "scenery");

    user.step("a big screen opens its editor in a tab");
    user.click("m_pBtnExit");
    openModule(user, "m_pBtnBigScreen", "dataScreen").click("edit");
    WebPage(user, "overview");
    // The tabs are counted only after the editor's page has been reached, so that its tab is among
    // the three.
    EXPECT_EQ(user.withWidget<QTabBar>("m_pQuorvale/m_pTabBar", [](auto &tabs) { return tabs.count(); }), 3);
}

void usePopups(tour::User &user)
{
    user.step("feedback");
    tour::signIn(user);
    tour::inGui([] { g_pMainWindow->slotShowFeedback(); });
    WebPage feedback(user, "feedback");
    feedback.click("text");
    user.type("All is well");

    user.step("the log is uploaded with it");
    feedback.click("submit");
    user.waitUntil("the log has arrived",
                   [] { return !tour::service().requests("ms/v1/feedback/updateLogUrl").empty(); });
    // The first form request is the feedback, as nothing else in this tour has sent a form before
    // it.
    EXPECT_NE(tour::service().requests("pages/forms").at(0).body.find("All is well"), std::string::npos);

    user.step("coordinates");
    feedback.click("close");
    user.waitUntil("the pop-up is closed",
                   [] { return g_pMainWindow->findChild<QWidget *>("m_pWebPopup")->isHidden(); });
    tour::inGui([] { g_pMainWindow->slotShowConfCoordinates("111", "上海静安店", 0, "121.4", "31.2"); });
    WebPage picker(user, "coordinates");
    picker.click("map");

    user.step("the event list");
    picker.click("submit");
    // The picker was opened at longitude 121.4, so a value within one degree of zero shows that
    // the point clicked on its map has replaced the old one.
    user.waitUntil("the branch has moved",
                   [] { return std::abs(StoreMgr::Instance()->GetStore("111")->getLongitude().toDouble()) < 1; });
    tour::postToGui([] { g_pMainWindow->slotShowEventList(1); });
    WebPage(user, "aiEvents");

    user.step("the user guide");
    user.click("m_pWgtEventList/pBtnClose");
    tour::inGui([] { g_pMainWindow->slotUserManual(); });
    WebPage(user, "guide");
}

// The script goes to every web view that is visible at that moment, so the wanted page must be
// open beforehand. The task holds the script by reference and therefore relies on inGui not
// returning before it has run.
void runInVisiblePage(const QString &script)
{
    tour::inGui([&] {
        for (QWidget *widget : QApplication::allWidgets()) {
            if (auto *view = qobject_cast<webview::View *>(widget); view && view->isVisible())
                view->runScript(script);
        }
    });
}

void answerPages(tour::User &user)
{
    user.step("a page asks something");
    tour::signIn(user);
    WebPage staff = openModule(user, "m_pBtnPersonMgr", "staff");
    // prompt() and confirm() hold the script up until they are answered, and the loop ends only
    // when confirm() returns false. The download link is added after that, so its existence
    // depends on all questions being dealt with.
    runInVisiblePage("name = prompt('A name for the new group', 'Night shift'); while (confirm('Try again?'));"
                     "document.body.insertAdjacentHTML('afterbegin', `<a id=save download='${name}.csv'>Save</a>`);"
                     "save.href = URL.createObjectURL(new Blob([name]))");
    user.waitFor("pageQuestion");

    user.step("it asks again and again");
    // Return accepts the suggested answer, so the name becomes "Night shift" and the loop of
    // confirmations begins.
    user.press(Qt::Key_Return);
    user.waitFor("silence");

    user.step("the operator has had enough");
    user.click("silence");
    user.press(Qt::Key_Return);
    user.waitUntil("no question is left", [] { return !QApplication::activeModalWidget(); });

    user.step("a plain download link");
    const QTemporaryDir folder;
    const QString path = folder.filePath("group.csv");
    staff.click("save");
    user.waitFor("fileNameEdit");
    user.click("fileNameEdit");
    // Selecting everything makes the typed path replace the suggested file name instead of being
    // added to it.
    user.press(QKeySequence("Ctrl+A"));
    user.type(path);

    user.step("the file is saved");
    user.press(Qt::Key_Return);
    // The file holds just the name, "Night shift", which is 5 + 1 + 5 = 11 bytes. Waiting for the
    // size rather than for the file avoids stopping at one that is still empty.
    user.waitUntil("the file is complete", [&] { return QFile(path).size() == 11; });
}

} // namespace

static const tour::TestCase modules("WebModules", visitModules);
static const tour::TestCase applications("WebApplications", useApplications);
static const tour::TestCase popups("WebPopups", usePopups);
static const tour::TestCase questions("WebQuestions", answerPages);
