/*
 * Runs the client against a local service and signs a person in. runWithClient() keeps the client
 * on the calling thread and the visit on a second one. It ends the process instead of returning,
 * so the service on its stack stays valid for both.
 */
#include "guide/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <app/startup/Client.h>

#include <Brannock/QvInIConfig.h>
#include <Pennock/Pennock.h>
#include <PlatformOs/Folders.h>
#include <Tervain/SystemInfo.h>

#include <QAbstractButton>

#include <cstdlib>
#include <iostream>
#include <thread>

namespace tour {

namespace {

testbed::Service *runningService = nullptr;

void replaceText(Person &person, const char *field, const QString &text)
{
    // Ctrl+A selects what the field holds, so the typed text replaces it.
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
    // A click toggles the box, so it is made only when the box is not ticked yet.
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
    // Counted before the sign-in is sent: an earlier sign-in may have left requests too, and only
    // a higher number shows that this one is complete.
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

void writeClientConfig(const char *fileName, const std::string &content)
{
    const std::string folder = os::writableFolder() + "/config/";
    os::makeFolder(folder);
    os::replaceFile(folder + fileName, content);
}

void runWithClient(const Stop &stop, Language language, int &argc, char **argv, const std::function<int()> &visit)
{
    testbed::Service localService;
    // Set before prepare() runs, so that it can use service().
    runningService = &localService;
    expectLanguage(language);
    qv::SetLanguage(language == Language::Chinese ? "chinese" : "english");
    if (stop.prepare)
        stop.prepare();

    Client client(argc, argv);
    becomeGuiThread();
    const std::thread person([&] {
        const int result = visit();
        std::cout.flush();
        // Ends the process while the client still runs, without destructors or flushing, hence the
        // flush above.
        std::_Exit(result);
    });
    client.run();
    std::cerr << "The client has ended in the middle of the visit.\n";
    std::_Exit(EXIT_FAILURE);
}

} // namespace tour
