/*
 * Runs one test case inside the real client. runWithClient() sets up the service, the language and
 * the push service before the client, then keeps its thread for the client's windows while the
 * test runs on a second one and ends the process with its result. The functions for signing in are
 * meant for that second thread, and signIn() watches the service's requests to learn how far the
 * client has come. A quick exit of the client fails the test unless expectExit() has been called
 * before.
 */
#include "support/WholeClient.h"

#include "support/Push.h"

#include <app/mainwindow/Orvane.h>
#include <app/startup/Client.h>

#include <Brannock/QvInIConfig.h>
#include <Pennock/Pennock.h>
#include <PlatformOs/Folders.h>
#include <Tervain/SystemInfo.h>

#include <QAbstractButton>

#include <atomic>
#include <cstdlib>
#include <iostream>
#include <thread>

namespace tour {

namespace {

// Points to a local variable of runWithClient(), which never returns, so it stays valid once set.
// Before that, service() must not be called.
testbed::Service *runningService = nullptr;
std::atomic<bool> isExitExpected{false};

[[noreturn]] void failForEarlyExit()
{
    std::cerr << "The client has ended in the middle of the test.\n";
    std::_Exit(EXIT_FAILURE);
}

// The client sets these variables itself, but here the threads of its service are already running by then. One that
// reads the environment crashes when a variable is added meanwhile.
void prepareEnvironment()
{
    qputenv("QT_QPA_PLATFORM", "xcb");
    qputenv("QT_XCB_GL_INTEGRATION", "none");
    qputenv("QT_NO_FAST_MOVE", "1");
}

} // namespace

testbed::Service &service()
{
    return *runningService;
}

bool isClientRunning()
{
    return runningService;
}

void dismissTips(const QString &phone)
{
    inGui([&] {
        Pennock::Instance()->UpdateFeedBackNavigationStatus(true, phone);
        Pennock::Instance()->UpdateScreenshotEntranceStatus(true, phone);
    });
}

void ignoreBusyMachine()
{
    Base::InitPcSysInfo(nullptr, nullptr);
    inGui([] {
        // How many zeros it takes depends on the load measured so far, so the average itself ends
        // the loop.
        while (g_pMainWindow->averageCpuRate() > 0)
            g_pMainWindow->addCpuRate(0);
    });
}

void fillInSignIn(User &user, const QString &phone, const QString &credential)
{
    user.waitFor("WgtLogin");
    user.settle();
    user.replaceText("lineEdit_Tel", phone);
    user.replaceText("lineEdit_VerCode", credential);
    // A click toggles the box, so one that is already checked must be left alone.
    if (!user.withWidget<QAbstractButton>("pBtn_Agree", [](auto &agreement) { return agreement.isChecked(); }))
        user.click("pBtn_Agree");
}

void submitSignIn(User &user, const QString &phone, const QString &credential)
{
    fillInSignIn(user, phone, credential);
    user.click("m_pBtnLogin");
}

void signIn(User &user, const QString &phone, Tips tips)
{
    user.waitFor("WgtLogin");
    if (tips == Tips::Dismissed)
        dismissTips(phone);

    // The main window makes this request at the end of each sign-in.
    const auto lastRequestCount = [] { return service().requests("community-health-user/third/getUrl").size(); };
    // Counted before signing in: if a former sign-in has left one request, only the second ends
    // the wait.
    const size_t before = lastRequestCount();
    submitSignIn(user, phone, "246810");
    user.waitFor("Orvane");
    user.waitUntil("the sign-in is complete", [=] { return lastRequestCount() > before; });

    ignoreBusyMachine();
    user.settle();
}

void expectExit()
{
    isExitExpected = true;
}

void writeClientConfig(const char *fileName, const std::string &content)
{
    const std::string folder = os::writableFolder() + "/config/";
    os::makeFolder(folder);
    os::replaceFile(folder + fileName, content);
}

void runWithClient(const TestCase &testCase, Language language, int &argc, char **argv,
                   const std::function<int()> &runTests)
{
    if (testCase.launch)
        testCase.launch();
    prepareEnvironment();
    testbed::Service localService;
    runningService = &localService;
    expectLanguage(language);
    qv::SetLanguage(language == Language::Chinese ? "chinese" : "english");
    startPushService();
    if (testCase.prepare)
        testCase.prepare();

    // Closing a window of the client ends the process with exit code 0, which would pass the test.
    std::at_quick_exit([] {
        if (!isExitExpected)
            failForEarlyExit();
    });
    Client client(argc, argv);
    becomeGuiThread();
    // Never joined: _Exit() ends the process from one thread or the other before this object is
    // destroyed. It need not flush any stream, hence the flush of std::cout.
    const std::thread testThread([&] {
        const int result = runTests();
        std::cout.flush();
        std::_Exit(result);
    });
    client.run();
    failForEarlyExit();
}

} // namespace tour
