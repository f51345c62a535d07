#include "ApplicationTest.h"
#include "pages/preferences/update/WgtUpdateDetail.h"

#include <QTimer>
#include <QtConcurrentRun>

#include <unistd.h>

namespace {

[[noreturn]] void closeWhileNoServiceResponds()
{
    ClientRun run;
    QvDataCore::Instance()->Initialize();
    run.signIn();
    run.service.addFault("*", {testbed::Fault::Slow, 60000, 1000000});
    for (const char *branch : {"110", "120", "130", "140"})
        QtConcurrent::run([=] { QvDataCore::Instance()->RequestBmsStoreList(branch, nullptr, true); });
    for (const auto &[window, camera] : {std::pair{0, "WW24011101"}, {1, "WW24011304"}, {2, "WW24011107"}})
        VideoManager::Instance()->requestPreview(camera, window);
    QTest::qWait(1000);
    alarm(5); // seconds, after which the system ends the process with another status
    g_pMainWindow->close();
    std::_Exit(EXIT_FAILURE);
}

// The sign-in at the video platform is repeated in nested event loops.
[[noreturn]] void leaveAnUpdateDuringASignIn()
{
    ClientRun run;
    run.service.addFault("user/login/loginByThird", {testbed::Fault::Code, 1, 1000000});
    QTimer check;
    QObject::connect(&check, &QTimer::timeout, [&] {
        if (!g_pMainWindow || run.service.requests("user/login/loginByThird").size() < 6)
            return;
        alarm(5);
        WgtUpdateDetail::quitClient();
    });
    check.start(100);
    run.signIn();
    std::_Exit(EXIT_FAILURE);
}

} // namespace

TEST(Closing, DoesNotWaitForRequests)
{
    EXPECT_EXIT(closeWhileNoServiceResponds(), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(leaveAnUpdateDuringASignIn(), testing::ExitedWithCode(0), "");
}
