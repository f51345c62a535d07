/*
 * Drives the whole client through its main window in four separate test cases: a visit to the
 * modules, a small screen, a trial without the right to watch, and a sign-out forced by the
 * server. The scripts act through the user object and read the client's state with inGui or inside
 * wait conditions. Within a script the order matters, because dialogs and sessions left by one
 * step are what the next step starts from.
 */
#include "support/Push.h"
#include "support/WebPage.h"
#include "support/WholeClient.h"

#include <app/mainwindow/ClientWidget.h>
#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <video/VideoManager.h>

#include <PlatformOs/Folders.h>

#include <QLabel>
#include <QProcess>
#include <QPushButton>
#include <QStackedWidget>
#include <QTimer>
#include <QWindow>

#include <csignal>
#include <thread>

using tour::say;

namespace {

// The enumerator doubles as the index in the stacked widget, so the two are compared directly.
void expectPage(tour::User &user, ClientWidget::Page page)
{
    user.waitUntil(QString("page %1 is shown").arg(page), [=] {
        return g_pMainWindow->findChild<ClientWidget *>()->GetStackedWidget()->currentIndex() == page;
    });
}

bool isChecked(tour::User &user, const char *button)
{
    return user.withWidget<QPushButton>(button, [](auto &found) { return found.isChecked(); });
}

// A window that is not minimised may still be hidden, hence the second test. The window must have
// been shown before, or windowHandle() is null.
bool isOnScreen(const QWidget *window)
{
    return !window->isMinimized() && window->windowHandle()->isExposed();
}

// The menu opens when the mouse lies on the button, so the button itself is not clicked.
void chooseFromMenu(tour::User &user, const char *button, const char *entry)
{
    user.moveTo(button);
    user.click(entry);
}

void visitModules(tour::User &user)
{
    user.step("signed in");
    tour::signIn(user);
    EXPECT_EQ(user.textOf("lab_Account"), "138****0001");
    // The label is looked up once and its pointer kept, so the wait below reads the current text
    // at every check.
    const auto *title = user.withWidget<QLabel>("CTitleWidget/lab_Title", [](auto &label) { return &label; });
    user.waitUntil("the organisation's name is shown", [=] { return title->text() == "Willow View"; });

    user.step("each module has its page");
    const std::pair<const char *, ClientWidget::Page> modules[] = {
        {"m_pBtnQuorvale", ClientWidget::VillagePage},    {"m_pBtnBigScreen", ClientWidget::BigScreenPage},
        {"m_pBtnPersonMgr", ClientWidget::BridgeWebPage}, {"m_pBtnAlarmCenter", ClientWidget::CommonWebPage},
        {"m_pBtnMonitor", ClientWidget::VideoPage},       {"m_pBtnAppStore", ClientWidget::AppStorePage},
        {"m_pBtnFaceLib", ClientWidget::FacePage}};
    // Neighbouring entries lead to different pages, so a click without effect cannot pass for a
    // change of page.
    for (const auto &[button, page] : modules) {
        user.click(button);
        expectPage(user, page);
        EXPECT_TRUE(isChecked(user, button)) << button;
    }

    user.step("the menu of the big screens");
    user.moveTo("m_pBtnBigScreen");
    user.waitFor("FireCtrScreen");

    user.step("the settings menu");
    user.click("FireCtrScreen");
    expectPage(user, ClientWidget::BigScreenPage);
    user.moveTo("pBtn_LogOut");
    user.waitFor("RecordDown");

    user.step("a dialog covers the window");
    user.click("Setting");
    user.waitFor("WgtModalBase/pBtnClose");

    user.step("a narrow window scrolls its modules");
    user.click("WgtModalBase/pBtnClose");
    user.click("m_pBtnMonitor");
    user.click("pBtn_Max");
    // Waiting for the width makes sure that the click on pBtn_Max has taken effect before the
    // scroll button is looked for.
    user.waitUntil("the window has its smallest width", [] { return g_pMainWindow->width() == 1120; });
    user.click("m_pBtnRight");
    user.waitFor("m_pBtnLeft");

    user.step("it is dragged by its title");
    // The position is read before the drag. The mouse goes from (195, 60) to (255, 95), so the
    // window must end up 60 to the right and 35 down.
    const QPoint before = tour::inGui([] { return g_pMainWindow->pos(); });
    user.drag("CTitleWidget", {{195, 60}, {255, 95}});
    user.waitUntil("it follows the mouse", [=] { return g_pMainWindow->pos() == before + QPoint(60, 35); });

    user.step("signing out asks first");
    chooseFromMenu(user, "lab_Avatar", "AccountLogout");
    EXPECT_EQ(user.textOf("lab_Desc"), say("Do you want to sign out?", "确定要退出登录吗？"));

    user.step("another user");
    user.click("pBtn_Confirm");
    // The next sign-in must not begin while the old session still exists.
    user.waitUntil("the session has ended", [] { return !QvDataCore::Instance()->IsUserLogin(); });
    tour::signIn(user, "13800000002");
    EXPECT_EQ(user.textOf("lab_Account"), "138****0002");

    user.step("after it was minimised it comes back from the task bar, and for the next user");
    user.click("pBtn_Min");
    user.waitUntil("it is minimised", [] { return g_pMainWindow->isMinimized(); });
    // The window id is fetched in the GUI thread, then the window is restored from outside the
    // client, as a task bar does it.
    tour::Desktop().restore(tour::inGui([] { return g_pMainWindow->winId(); }));
    user.waitUntil("it is back", [] { return isOnScreen(g_pMainWindow); });
    chooseFromMenu(user, "lab_Avatar", "AccountLogout");
    user.click("pBtn_Confirm");
    user.waitUntil("the session has ended", [] { return !QvDataCore::Instance()->IsUserLogin(); });
    tour::signIn(user);
    // The window was minimised during the last session, and this state must not carry over to the
    // new one.
    user.waitUntil("the window is on the screen", [] { return isOnScreen(g_pMainWindow); });

    user.step("closing asks first");
    user.click("Orvane/pBtnClose");
    EXPECT_EQ(user.textOf("lab_Desc"), say("Do you want to quit?", "确定要退出程序吗？"));

    user.step("the program ends");
    // Announced before the click, so that the end of the process counts as the expected result.
    tour::expectExit();
    user.click("pBtn_Confirm");
    // The condition is never true: the wait is cut short by the end of the process, and a client
    // that goes on running fails here.
    user.waitUntil("the process has ended", [] { return false; });
}

// The 1920x1080 pixels of the screen become 1129x635.
void shrinkScreen()
{
    // Qt reads this variable when the application object is created, so it has to be set before
    // that.
    qputenv("QT_SCALE_FACTOR", "1.7");
}

void workOnSmallScreen(tour::User &user)
{
    user.step("the toolbar lies above the lower edge");
    tour::signIn(user);
    // Reaching the button with the mouse is the check itself: it must lie within the screen.
    user.moveTo("wgt_VideoFunction/pBtn_Zoom");

    user.step("so does the end of the longest dialog");
    chooseFromMenu(user, "pBtn_LogOut", "Setting");
    user.moveTo("checkBoxOnOverloadProtect");
}

void tryWithoutRight(tour::User &user)
{
    user.step("the trial begins");
    tour::signIn(user, "13800000006");
    // The signal is emitted and the timer looked up in one call in the GUI thread, and the pointer
    // serves the steps below.
    QTimer *trial = tour::inGui([] {
        emit QvCore::Instance()->signalStartPreview("WW24011101", {});
        return g_pMainWindow->findChild<QTimer *>("m_pTryViewTimer");
    });
    // A stopped timer yields 0, so one comparison checks both that the trial runs and that it
    // lasts 60000 ms, a minute.
    EXPECT_EQ(tour::inGui([=] { return trial->isActive() ? trial->interval() : 0; }), 60000);

    user.step("the trial has ended");
    // Restarting with 0 lets the timer fire at the next turn of the event loop instead of after a
    // minute. A QTimer may be started only in its own thread, hence inGui.
    tour::inGui([=] { trial->start(0); });
    user.waitFor("pushButton_3");
    EXPECT_EQ(VideoManager::Instance()->playingWindowCount(), 0);

    user.step("the organisation must be certified first");
    user.click("pushButton_3");
    user.waitFor("AuthMessageBox");

    user.step("the certification page leads back");
    user.click("pBtn_Confirm");
    tour::WebPage(user, "certification").click("close");
    user.waitFor("pushButton_3");
}

void getKickedOut(tour::User &user)
{
    user.step("a relay program that ends is started again");
    tour::signIn(user);
    int first = 0;
    // The process id is stored within the condition, and 0 keeps the wait going, so first is a
    // real process afterwards.
    user.waitUntil("the relay program has logged in",
                   [&] { return tour::pushService().loginCount() > 0 && (first = tour::relayProcess()); });
    // Blocks until the second instance has ended, and expects exit code 0 from it.
    EXPECT_EQ(QProcess::execute(QString::fromStdString(os::programFolder() + "/Dorvik"), {}), 0);
    EXPECT_EQ(tour::relayProcess(), first) << "a second start must leave it alone";
    // SIGKILL cannot be caught, so the program gets no chance to say goodbye.
    kill(first, SIGKILL);
    // Between the end of the old process and the start of the new one the id is 0, which must not
    // count as another process.
    user.waitUntil("another one runs", [&] { return tour::relayProcess() != 0 && tour::relayProcess() != first; });

    user.step("the account signs in elsewhere");
    user.moveTo("m_pBtnFaceLib"); // where key presses are taken
    // The message is pushed again at every check, so one that comes before the new relay program
    // has logged in does no harm.
    user.waitUntil("the window hides", [] {
        tour::pushService().push("13800000001", R"({"code": "K1"})");
        return g_pMainWindow->isHidden();
    });
    EXPECT_EQ(user.textOf("lab_Desc"), say("Your account has signed in on another device.", "账号已在其他设备登录"));

    user.step("the relay program ends and the keyboard works");
    user.click("pBtn_Confirm");
    user.waitUntil("the relay program has ended", [] { return tour::relayProcess() == 0; });
    std::this_thread::sleep_for(std::chrono::seconds(2)); // longer than the delay of a restart
    EXPECT_EQ(tour::relayProcess(), 0);
    tour::signIn(user);
}

} // namespace

static const tour::TestCase modules("MainWindow", visitModules);
// The fourth argument prepares the environment; the empty third one leaves the other preparation
// out.
static const tour::TestCase smallScreen("SmallScreen", workOnSmallScreen, {}, shrinkScreen);
static const tour::TestCase trial("VideoTrial", tryWithoutRight);
static const tour::TestCase kickOut("KickOut", getKickedOut);
