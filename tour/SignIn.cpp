/*
 * Plays an operator who signs in with codes and passwords, and checks how the client takes wrong
 * input, start-up faults and a scaled screen. Each test acts through tour::User and waits for a
 * text, a name or a window before it goes on, so a step builds on the state that the one before
 * left. Faults, configuration and environment come from separate functions handed to the test
 * cases.
 */
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <widgets/notices/CommonUi.h>

#include <PlatformOs/Folders.h>

#include <QApplication>
#include <QFontInfo>
#include <QLabel>
#include <QLineEdit>
#include <QProcess>
#include <QPushButton>
#include <QTimer>
#include <QWindow>

using tour::say;

namespace {

// Waits until a visible widget with this object name shows the text. Successive message boxes
// share names such as lab_Desc, so one match among the widgets is enough.
void expectText(tour::User &user, const char *label, const QString &part)
{
    user.waitUntil(QString("%1 says \"%2\"").arg(label, part), [=] {
        const QWidgetList widgets = QApplication::allWidgets();
        return std::any_of(widgets.begin(), widgets.end(), [&](const QWidget *widget) {
            // isVisible() has to come before windowHandle(), which is null for a window that was
            // never shown.
            return widget->objectName() == label && widget->isVisible() &&
                   widget->window()->windowHandle()->isExposed() && widget->property("text").toString().contains(part);
        });
    });
}

void expectSignedIn(tour::User &user, const QString &name)
{
    user.waitUntil(name + " is signed in", [=] {
        return QvDataCore::Instance()->IsUserLogin() && QvDataCore::Instance()->GetAccountName() == name;
    });
}

void signInWithCode(tour::User &user)
{
    user.step("the window opens and a second start ends quietly");
    user.waitFor("WgtLogin");
    // execute() blocks until the second process has ended, so a second client that stayed open
    // would hold up the test here.
    EXPECT_EQ(QProcess::execute(QString::fromStdString(os::programFolder() + "/Dorvik"), {}), 0);

    user.step("a code is sent");
    user.click("lineEdit_Tel");
    user.type("13800000001");
    user.click("pBtn_VerCode");
    expectText(user, "pBtn_VerCode", say(" s ", "秒后重新获取"));

    user.step("a wrong code");
    tour::submitSignIn(user, "13800000001", "111111");
    expectText(user, "m_ErrorMess", say("code is wrong", "验证码不存在或无效"));

    user.step("a disabled account");
    tour::submitSignIn(user, "13800000004", "246810");
    expectText(user, "m_ErrorMess", "(34113)");

    user.step("the main window");
    tour::signIn(user);
    expectSignedIn(user, "林悦");
    const Orvane *first = tour::inGui([] { return g_pMainWindow; });

    user.step("the session ends while a question is open");
    // The zero timer opens the box from the event loop once inGui() has returned, so a box that
    // waits for its answer doesn't hold up the steps.
    tour::inGui(
        [] { QTimer::singleShot(0, [] { ShowMessageBox(MessageWarning, "Question", "Still open", g_pMainWindow); }); });
    expectText(user, "lab_Desc", "Still open");
    // Two notices in a row, yet the next step confirms once and then signs in.
    emit QvCore::Instance()->signalKickout();
    emit QvCore::Instance()->signalKickout();
    expectText(user, "lab_Title", say("Warning", "警告"));
    expectText(user, "lab_Desc", say("another device", "其他设备"));
    user.settle();

    user.step("another user gets the same main window");
    user.click("pBtn_Confirm");
    tour::signIn(user, "13800000002");
    expectSignedIn(user, "Emma Hart");
    EXPECT_EQ(tour::inGui([] { return g_pMainWindow; }), first);
}

void signInWithPassword(tour::User &user)
{
    user.step("a wrong password");
    tour::submitSignIn(user, "13800000001", "willo");
    expectText(user, "m_ErrorMess", say("password or code is wrong", "验证码错误"));

    user.step("the password is revealed and corrected");
    user.click("pBtn_PassWord");
    // The field still holds "willo", so one more letter makes "willow".
    user.type("w");
    // displayText() is what the operator sees. With the password hidden it would return mask
    // characters, while text() would return the password either way.
    EXPECT_EQ(user.withWidget<QLineEdit>("lineEdit_VerCode", [](auto &field) { return field.displayText(); }),
              "willow");

    user.step("Return signs in");
    user.press(Qt::Key_Return);
    expectSignedIn(user, "林悦");
    user.waitFor("Orvane");
    // "willow" begins with "willo", so this one search covers both the wrong and the right
    // password.
    for (const testbed::Request &request : tour::service().requests("app/v1/user/login"))
        EXPECT_EQ(request.body.find("willo"), std::string::npos);
}

// Has to be in force before the client looks for its services, as the first step already waits for
// the clock warning.
void breakStartUp()
{
    tour::service().setClockOffset(3600);
    tour::service().addFault("service/platform/global/address", {testbed::Fault::CutOff, 0, 4});
    tour::service().addFault("app/v1/user/login", {testbed::Fault::CutOff});
}

void startWithFaults(tour::User &user)
{
    user.step("the clock is wrong");
    expectText(user, "lab_Desc", say("clock", "系统时间"));
    user.settle();

    user.step("the service is down");
    user.click("pBtn_Confirm");
    expectText(user, "lab_Desc", say("Initialization failed", "初始化失败"));
    user.settle();

    user.step("signing in fails");
    user.click("pBtn_Confirm");
    tour::submitSignIn(user, "13800000001", "246810");
    expectText(user, "m_ErrorMess", say("try again later", "网络请求异常"));

    user.step("the service is back");
    tour::signIn(user);
    expectSignedIn(user, "林悦");
}

// As KDE does for a screen that is scaled by 1.5, but with the resolution of one that is scaled by 2. Another desktop
// brings its own fonts.
void scaleDesktop()
{
    qputenv("XDG_CURRENT_DESKTOP", "GNOME");
    // 192 is twice the usual 96 DPI, hence the expected ratio of 2 and not the 1.5 set below.
    qputenv("QT_FONT_DPI", "192");
    qputenv("QT_AUTO_SCREEN_SCALE_FACTOR", "0");
    qputenv("QT_SCREEN_SCALE_FACTORS", "screen=1.5;");
}

void startOnScaledDesktop(tour::User &user)
{
    user.step("the window has the size that fits the resolution");
    user.waitFor("WgtLogin");
    EXPECT_EQ(tour::inGui([] { return qApp->devicePixelRatio(); }), 2);

    user.step("it keeps its font, for which it has room");
    for (const char *name : {"label_Tel", "pBtn_Policy", "pBtn_Inform", "m_pBtnLogin"}) {
        // QFontInfo names the font that is really used, while QFont::family() would just repeat
        // the requested one.
        const auto family = [](const QWidget &widget) { return QFontInfo(widget.font()).family(); };
        EXPECT_EQ(user.withWidget<QWidget>(name, family), "Inter") << name;
    }
}

} // namespace

static const tour::TestCase withCode("SignIn", signInWithCode);
static const tour::TestCase onScaledDesktop("ScaledDesktop", startOnScaledDesktop, {}, scaleDesktop);
static const tour::TestCase withPassword("SignInWithPassword", signInWithPassword, [] {
    tour::writeClientConfig("app_loaclconfig.json", R"({"loginType": 1})");
});
static const tour::TestCase withFaults("StartWithFaults", startWithFaults, breakStartUp);
