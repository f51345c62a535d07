/*
 * Checks the sign-in window: what it says about wrong input and refused requests, how it behaves
 * while a request runs, and how it reaches the organisation service, the cloud broadcast and the
 * partner platform. The tests type into its fields and click its buttons, then read the message
 * label and the requests that the service has recorded. Faults must be queued before the click
 * whose request they are to spoil. whileWaitingFor runs its first action while the named request
 * is unanswered, and its second one sends that request.
 */
#include "app/tests/ApplicationTest.h"

#include "app/login/WgtLoadingProgress.h"
#include "app/mainwindow/ClientWidget.h"
#include "core/tests/WhileWaiting.h"
#include "pages/recordings/WgtPlayBackNoService.h"
#include "pages/web/WgtMiniBlinkPlus.h"

#include <QLabel>
#include <QMovie>
#include <QPushButton>

namespace {

constexpr auto codePath = "ms/v1/verifycodes";

class Login : public ApplicationTest
{
protected:
    // Reads the one label that shows errors and also progress, such as "Logining...".
    std::string error() const { return window->findChild<QLabel *>("m_ErrorMess")->text().toStdString(); }

    // The organisation service does not know the user, but the cloud broadcast does.
    void requestCodeAsBroadcastUser()
    {
        // The fault spoils one request, so a later request for a code gets the normal answer
        // again.
        service.addFault(codePath, {testbed::Fault::Code, 34111});
        enter("lineEdit_Tel", "13800000001");
        click("pBtn_VerCode");
        click("pBtn_Agree");
    }
};

} // namespace

TEST_F(Login, SendsNothingWhileTheInputIsIncomplete)
{
    click("pBtn_VerCode");
    EXPECT_EQ(error(), "Please enter your cell phone number");
    // Ten digits, one fewer than the numbers that are accepted, such as 13800000001.
    enter("lineEdit_Tel", "1380000000");
    click("pBtn_VerCode");
    EXPECT_EQ(error(), "Please input the correct mobile phone number");

    enter("lineEdit_Tel", "13800000001");
    enter("lineEdit_VerCode", "246810");
    QTest::keyClick(window->findChild<QLineEdit *>("lineEdit_VerCode"), Qt::Key_Return); // the terms are not accepted
    // Return must not sign in without the accepted terms, and Escape must not close the window as
    // it would close an ordinary dialog.
    QTest::keyClick(window.get(), Qt::Key_Escape);
    enter("lineEdit_VerCode", "");
    click("pBtn_Agree");
    QTest::keyClick(window->findChild<QPushButton *>("m_pBtnLogin"), Qt::Key_Return);
    EXPECT_EQ(error(), "Please enter the verification code");
    EXPECT_TRUE(window->isVisible());
    EXPECT_TRUE(service.requests(codePath).empty() && service.requests("app/v1/user/login").empty());
}

TEST_F(Login, AnErrorGoesWhenTheInputChanges)
{
    click("pBtn_VerCode");
    EXPECT_NE(error(), "");
    enter("lineEdit_Tel", "13800000001");
    EXPECT_EQ(error(), "");
}

TEST_F(Login, ShowsThatItWaitsForTheService)
{
    // Typing clears an error, as the test above shows, but it must not clear the notice that the
    // sign-in is running. No modal window may lie above the form either.
    const auto typeOn = [this] {
        enter("lineEdit_VerCode", "1");
        EXPECT_EQ(error(), "Logining...");
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    };
    whileWaitingFor(service, "app/v1/user/login", typeOn, [this] { signIn("13899999999"); });
    EXPECT_EQ(error(), "user  not exist or wrong password");
}

TEST_F(Login, TellsNothingOfACodeOnceASignInHasBegun)
{
    // The code is requested first and the sign-in starts before its answer, so the late answer
    // must neither replace the error of the sign-in nor leave a note once the main window is open.
    const auto requestCode = [this] { click("pBtn_VerCode"); };
    enter("lineEdit_Tel", "13899999999");
    whileWaitingFor(
        service, codePath, [this] { signIn("13899999999"); }, requestCode);
    EXPECT_EQ(error(), "user  not exist or wrong password");

    enter("lineEdit_Tel", "13800000001");
    whileWaitingFor(
        service, codePath, [this] { click("m_pBtnLogin"); }, requestCode);
    EXPECT_TRUE(g_pMainWindow && g_pMainWindow->isVisible());
    EXPECT_EQ(window->findChild<QWidget *>("codeSentNote"), nullptr);
}

TEST_F(Login, ExplainsARefusedCodeRequestAndAllowsAnother)
{
    using testbed::Fault;
    // Known codes have a text of their own, an answer that is not JSON counts as a network
    // failure, and an unknown code is shown as a number, so that it can be reported.
    const std::pair<Fault, const char *> cases[] = {
        {{Fault::Code, 34029}, "verifyCode send frequently"},
        {{Fault::Code, 34113}, "user forbidden"},
        {{Fault::NotJson}, "Network exception. Please try again later"},
        {{Fault::Code, 39999}, "(39999)"},
    };
    enter("lineEdit_Tel", "13800000001");
    for (const auto &[fault, text] : cases) {
        service.addFault(codePath, fault);
        click("pBtn_VerCode");
        EXPECT_NE(error().find(text), std::string::npos) << error();
    }
    // The first of these clicks gets a good answer and the second must send nothing more: 4
    // refused requests and 1 good one make 5.
    click("pBtn_VerCode");
    click("pBtn_VerCode");
    EXPECT_EQ(error(), "");
    EXPECT_EQ(service.requests(codePath).size(), 5u);
}

TEST_F(Login, FallsBackToTheCloudBroadcast)
{
    // Neither service knows this number, so the fallback must end in an error too.
    enter("lineEdit_Tel", "13999999999");
    click("pBtn_VerCode");
    EXPECT_EQ(error(), "user do not exist");

    requestCodeAsBroadcastUser();
    enter("lineEdit_VerCode", "111111");
    click("m_pBtnLogin");
    EXPECT_EQ(error(), "verifyCode check error");

    enter("lineEdit_VerCode", "246810");
    click("m_pBtnLogin");
    EXPECT_TRUE(g_pMainWindow && g_pMainWindow->isVisible());
    // The waiting animation must stop even though this sign-in ends by another way than the usual
    // one.
    EXPECT_EQ(window->findChild<QMovie *>()->state(), QMovie::NotRunning);
    EXPECT_EQ(JxHttpData::Instance()->m_loginMode, LOGIN_MODE_HALVESK);
    EXPECT_TRUE(service.requests("app/v1/user/login").empty());
}

TEST_F(Login, LeadsBackFromTheUserManualToTheCloudBroadcast)
{
    requestCodeAsBroadcastUser();
    enter("lineEdit_VerCode", "246810");
    click("m_pBtnLogin");

    const auto button = [](const char *name) { return g_pMainWindow->findChild<QAbstractButton *>(name); };
    const QWidget *broadcast = g_pMainWindow->findChild<ClientWidget *>()->GetMiniBlinkWeb();
    EXPECT_TRUE(broadcast->isVisible());
    button("pBtn_UserManual")->click();
    EXPECT_FALSE(broadcast->isVisible());
    EXPECT_TRUE(button("m_pBtnMonitor")->isHidden());
    ASSERT_TRUE(button("m_pBtnHalvesk")->isVisible());
    button("m_pBtnHalvesk")->click();
    EXPECT_TRUE(broadcast->isVisible());
}

TEST_F(Login, RetriesThePartnerPlatform)
{
    // The main window's first requests to that platform cause up to four attempts of their own.
    service.addFault("user/login/loginByThird", {testbed::Fault::Code, 1, 5});
    // Five refusals are more than the four attempts of the main window can use up, so the token
    // can come only from a further retry, which is at least the sixth request.
    signIn();
    EXPECT_TRUE(QTest::qWaitFor([] { return !JxHttpData::Instance()->m_authorizationToken.isEmpty(); }, 30000));
    EXPECT_GE(service.requests("user/login/loginByThird").size(), 6u);
}

TEST_F(Login, ParentlessWindowsHaveNoBlackCornersWithoutACompositor)
{
    WgtLoadingProgress progress;
    WgtPlayBackNoService notice;
    // The corner pixel has to be opaque, alpha 255, because a transparent one is painted black
    // where nothing blends the windows.
    for (QWidget *shown : std::initializer_list<QWidget *>{window.get(), &progress, &notice}) {
        shown->show();
        EXPECT_EQ(shown->grab().toImage().pixelColor(0, 0).alpha(), 255) << shown->metaObject()->className();
    }
}

TEST(LoginDeathTest, TheCloseButtonEndsTheProgram)
{
    // In this style the child process runs the test from its start instead of going on from a
    // fork, which matters because the program has several threads.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    EXPECT_EXIT(WgtLogin().findChild<QPushButton *>("pBtnClose")->click(), testing::ExitedWithCode(0), "");
}
