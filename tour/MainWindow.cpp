#include "support/Push.h"
#include "support/WebPage.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <pages/web/ClientWidget.h>
#include <video/VideoManager.h>

#include <PlatformOs/Folders.h>

#include <QLabel>
#include <QProcess>
#include <QPushButton>
#include <QStackedWidget>
#include <QTimer>

#include <csignal>
#include <thread>

using tour::say;

namespace {

void expectPage(tour::Person &person, ClientWidget::Page page)
{
    person.waitUntil(QString("page %1 is shown").arg(page), [=] {
        return g_pMainWindow->findChild<ClientWidget *>()->GetStackedWidget()->currentIndex() == page;
    });
}

bool isChecked(tour::Person &person, const char *button)
{
    return person.ask<QPushButton>(button, [](auto &found) { return found.isChecked(); });
}

QString textOf(tour::Person &person, const char *widget)
{
    return person.ask<QWidget>(widget, [](auto &found) { return found.property("text").toString(); });
}

void chooseFromMenu(tour::Person &person, const char *button, const char *entry)
{
    person.moveTo(button);
    person.click(entry);
}

void visitModules(tour::Person &person)
{
    person.step("signed in");
    tour::signIn(person);
    EXPECT_EQ(textOf(person, "lab_Account"), "138****0001");
    const auto *title = person.ask<QLabel>("CTitleWidget/lab_Title", [](auto &label) { return &label; });
    person.waitUntil("the organisation's name is shown", [=] { return title->text() == "Willow View"; });

    person.step("each module has its page");
    const std::pair<const char *, ClientWidget::Page> modules[] = {
        {"m_pBtnQuorvale", ClientWidget::VillagePage},    {"m_pBtnBigScreen", ClientWidget::BigScreenPage},
        {"m_pBtnPersonMgr", ClientWidget::BridgeWebPage}, {"m_pBtnAlarmCenter", ClientWidget::CommonWebPage},
        {"m_pBtnMonitor", ClientWidget::VideoPage},       {"m_pBtnAppStore", ClientWidget::AppStorePage},
        {"m_pBtnFaceLib", ClientWidget::FacePage}};
    for (const auto &[button, page] : modules) {
        person.click(button);
        expectPage(person, page);
        EXPECT_TRUE(isChecked(person, button)) << button;
    }

    person.step("the menu of the big screens");
    person.moveTo("m_pBtnBigScreen");
    person.see("FireCtrScreen");

    person.step("the settings menu");
    person.click("FireCtrScreen");
    expectPage(person, ClientWidget::BigScreenPage);
    person.moveTo("pBtn_LogOut");
    person.see("RecordDown");

    person.step("a dialog covers the window");
    person.click("Setting");
    person.see("WgtModalBase/pBtnClose");

    person.step("a narrow window scrolls its modules");
    person.click("WgtModalBase/pBtnClose");
    person.click("m_pBtnMonitor");
    person.click("pBtn_Max");
    person.waitUntil("the window has its smallest width", [] { return g_pMainWindow->width() == 1120; });
    person.click("m_pBtnRight");
    person.see("m_pBtnLeft");

    person.step("signing out asks first");
    chooseFromMenu(person, "lab_Avatar", "AccountLogout");
    EXPECT_EQ(textOf(person, "lab_Desc"), say("Do you want to sign out?", "确定要退出登录吗？"));

    person.step("another user");
    person.click("pBtn_Confirm");
    person.waitUntil("the session has ended", [] { return !QvDataCore::Instance()->IsUserLogin(); });
    tour::signIn(person, "13800000002");
    EXPECT_EQ(textOf(person, "lab_Account"), "138****0002");

    person.step("closing asks first");
    person.click("Orvane/pBtnClose");
    EXPECT_EQ(textOf(person, "lab_Desc"), say("Do you want to quit?", "确定要退出程序吗？"));

    person.step("the program ends");
    tour::expectExit();
    person.click("pBtn_Confirm");
    person.waitUntil("the process has ended", [] { return false; });
}

void tryWithoutRight(tour::Person &person)
{
    person.step("the trial begins");
    tour::signIn(person, "13800000006");
    QTimer *trial = tour::inGui([] {
        emit QvCore::Instance()->signalStartPreview("WW24011101", {});
        return g_pMainWindow->findChild<QTimer *>("m_pTryViewTimer");
    });
    EXPECT_EQ(tour::inGui([=] { return trial->isActive() ? trial->interval() : 0; }), 60000);

    person.step("the trial has ended");
    tour::inGui([=] { trial->start(0); });
    person.see("pushButton_3");
    EXPECT_EQ(VideoManager::Instance()->playingWindowCount(), 0);

    person.step("the organisation must be certified first");
    person.click("pushButton_3");
    person.see("AuthMessageBox");

    person.step("the certification page leads back");
    person.click("pBtn_Confirm");
    tour::WebPage(person, "certification").click("close");
    person.see("pushButton_3");
}

void getKickedOut(tour::Person &person)
{
    person.step("a relay program that ends is started again");
    tour::signIn(person);
    int first = 0;
    person.waitUntil("the relay program has logged in",
                     [&] { return tour::pushService().loginCount() > 0 && (first = tour::relayProcess()); });
    EXPECT_EQ(QProcess::execute(QString::fromStdString(os::programFolder() + "/Dorvik"), {}), 0);
    EXPECT_EQ(tour::relayProcess(), first) << "a second start must leave it alone";
    kill(first, SIGKILL);
    person.waitUntil("another one runs", [&] { return tour::relayProcess() != 0 && tour::relayProcess() != first; });

    person.step("the account signs in elsewhere");
    person.moveTo("m_pBtnFaceLib"); // where key presses are taken
    person.waitUntil("the window hides", [] {
        tour::pushService().push("13800000001", R"({"code": "K1"})");
        return g_pMainWindow->isHidden();
    });
    EXPECT_EQ(textOf(person, "lab_Desc"), say("Your account has signed in on another device.", "账号已在其他设备登录"));

    person.step("the relay program ends and the keyboard works");
    person.click("pBtn_Confirm");
    person.waitUntil("the relay program has ended", [] { return tour::relayProcess() == 0; });
    std::this_thread::sleep_for(std::chrono::seconds(2)); // longer than the delay of a restart
    EXPECT_EQ(tour::relayProcess(), 0);
    tour::signIn(person);
}

} // namespace

static const tour::TestCase modules("MainWindow", visitModules);
static const tour::TestCase trial("VideoTrial", tryWithoutRight);
static const tour::TestCase kickOut("KickOut", getKickedOut);
