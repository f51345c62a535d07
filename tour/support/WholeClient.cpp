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

testbed::Service *runningService = nullptr;
std::atomic<bool> isExitExpected{false};

[[noreturn]] void failForEarlyExit()
{
    std::cerr << "The client has ended in the middle of the test.\n";
    std::_Exit(EXIT_FAILURE);
}

void replaceText(Person &person, const char *field, const QString &text)
{
    person.click(field);
    person.press(QKeySequence("Ctrl+A"));
    person.type(text);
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

void submitSignIn(Person &person, const QString &phone, const QString &credential)
{
    person.see("WgtLogin");
    person.settle();
    replaceText(person, "lineEdit_Tel", phone);
    replaceText(person, "lineEdit_VerCode", credential);
    if (!person.ask<QAbstractButton>("pBtn_Agree", [](auto &agreement) { return agreement.isChecked(); }))
        person.click("pBtn_Agree");
    person.click("m_pBtnLogin");
}

void signIn(Person &person, const QString &phone, Tips tips)
{
    person.see("WgtLogin");
    if (tips == Tips::Dismissed) {
        inGui([&] {
            Pennock::Instance()->UpdateFeedBackNavigationStatus(true, phone);
            Pennock::Instance()->UpdateScreenshotEntranceStatus(true, phone);
        });
    }

    // The main window makes this request at the end of each sign-in.
    const auto lastRequestCount = [] { return service().requests("community-health-user/third/getUrl").size(); };
    const size_t before = lastRequestCount();
    submitSignIn(person, phone, "246810");
    person.see("Orvane");
    person.waitUntil("the sign-in is complete", [=] { return lastRequestCount() > before; });

    // On a busy machine the main window would ask before each live view.
    Base::InitPcSysInfo(nullptr, nullptr);
    inGui([] {
        while (g_pMainWindow->averageCpuRate() > 0)
            g_pMainWindow->addCpuRate(0);
    });
    person.settle();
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
    const std::thread person([&] {
        const int result = runTests();
        std::cout.flush();
        std::_Exit(result);
    });
    client.run();
    failForEarlyExit();
}

} // namespace tour
