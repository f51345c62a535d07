#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <widgets/notices/CommonUi.h>

#include <PlatformOs/Folders.h>

#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QProcess>
#include <QPushButton>
#include <QTimer>
#include <QWindow>

using tour::say;

namespace {

void expectText(tour::Person &person, const char *label, const QString &part)
{
    person.waitUntil(QString("%1 says \"%2\"").arg(label, part), [=] {
        const QWidgetList widgets = QApplication::allWidgets();
        return std::any_of(widgets.begin(), widgets.end(), [&](const QWidget *widget) {
            return widget->objectName() == label && widget->isVisible() &&
                   widget->window()->windowHandle()->isExposed() && widget->property("text").toString().contains(part);
        });
    });
}

void expectSignedIn(tour::Person &person, const QString &name)
{
    person.waitUntil(name + " is signed in", [=] {
        return QvDataCore::Instance()->IsUserLogin() && QvDataCore::Instance()->GetAccountName() == name;
    });
}

void signInWithCode(tour::Person &person)
{
    person.step("the window opens and a second start ends quietly");
    person.see("WgtLogin");
    EXPECT_EQ(QProcess::execute(QString::fromStdString(os::programFolder() + "/Dorvik"), {}), 0);

    person.step("a code is sent");
    person.click("lineEdit_Tel");
    person.type("13800000001");
    person.click("pBtn_VerCode");
    expectText(person, "pBtn_VerCode", say(" s ", "秒后重新获取"));

    person.step("a wrong code");
    tour::submitSignIn(person, "13800000001", "111111");
    expectText(person, "m_ErrorMess", say("code is wrong", "验证码不存在或无效"));

    person.step("a disabled account");
    tour::submitSignIn(person, "13800000004", "246810");
    expectText(person, "m_ErrorMess", "(34113)");

    person.step("the main window");
    tour::signIn(person);
    expectSignedIn(person, "林悦");
    const Orvane *first = tour::inGui([] { return g_pMainWindow; });

    person.step("the session ends while a question is open");
    tour::inGui(
        [] { QTimer::singleShot(0, [] { ShowMessageBox(MessageWarning, "Question", "Still open", g_pMainWindow); }); });
    expectText(person, "lab_Desc", "Still open");
    emit QvCore::Instance()->signalKickout();
    emit QvCore::Instance()->signalKickout();
    expectText(person, "lab_Title", say("Warning", "警告"));
    expectText(person, "lab_Desc", say("another device", "其他设备"));
    person.settle();

    person.step("another user gets the same main window");
    person.click("pBtn_Confirm");
    tour::signIn(person, "13800000002");
    expectSignedIn(person, "Emma Hart");
    EXPECT_EQ(tour::inGui([] { return g_pMainWindow; }), first);
}

void signInWithPassword(tour::Person &person)
{
    person.step("a wrong password");
    tour::submitSignIn(person, "13800000001", "willo");
    expectText(person, "m_ErrorMess", say("password or code is wrong", "验证码错误"));

    person.step("the password is revealed and corrected");
    person.click("pBtn_PassWord");
    person.type("w");
    EXPECT_EQ(person.ask<QLineEdit>("lineEdit_VerCode", [](auto &field) { return field.displayText(); }), "willow");

    person.step("Return signs in");
    person.press(Qt::Key_Return);
    expectSignedIn(person, "林悦");
    person.see("Orvane");
    for (const testbed::Request &request : tour::service().requests("app/v1/user/login"))
        EXPECT_EQ(request.body.find("willo"), std::string::npos);
}

void breakStartUp()
{
    tour::service().setClockOffset(3600);
    tour::service().addFault("service/platform/global/address", {testbed::Fault::CutOff, 0, 4});
    tour::service().addFault("app/v1/user/login", {testbed::Fault::CutOff});
}

void startWithFaults(tour::Person &person)
{
    person.step("the clock is wrong");
    expectText(person, "lab_Desc", say("clock", "系统时间"));
    person.settle();

    person.step("the service is down");
    person.click("pBtn_Confirm");
    expectText(person, "lab_Desc", say("Initialization failed", "初始化失败"));
    person.settle();

    person.step("signing in fails");
    person.click("pBtn_Confirm");
    tour::submitSignIn(person, "13800000001", "246810");
    expectText(person, "m_ErrorMess", say("try again later", "网络请求异常"));

    person.step("the service is back");
    tour::signIn(person);
    expectSignedIn(person, "林悦");
}

} // namespace

static const tour::TestCase withCode("SignIn", signInWithCode);
static const tour::TestCase withPassword("SignInWithPassword", signInWithPassword, [] {
    tour::writeClientConfig("app_loaclconfig.json", R"({"loginType": 1})");
});
static const tour::TestCase withFaults("StartWithFaults", startWithFaults, breakStartUp);
