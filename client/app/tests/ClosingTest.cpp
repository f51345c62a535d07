/*
 * Checks that the client ends with status 0 when it is closed in the middle of something. Each
 * scenario is a function that never returns, and EXPECT_EXIT runs it in a child process, so the
 * test program survives the end of the client. A scenario starts a client, signs in, brings about
 * the awkward moment and closes. The _Exit() at its end is reached only if closing has not ended
 * the process, and makes the test fail.
 */
#include "ApplicationTest.h"
#include "pages/preferences/update/WgtUpdateDetail.h"
#include "records/DeviceFactoryType.h"

#include <Brannock/QvLocalConfig.h>
#include <PlatformPush/QvGrpc.h>

#include <QDirIterator>
#include <QTimer>
#include <QtConcurrentRun>
#include <private/qguiapplication_p.h>

#include <unistd.h>

namespace {

[[noreturn]] void closeWhileNoServiceResponds()
{
    ClientRun run;
    QvDataCore::Instance()->Initialize();
    run.signIn();
    // Set after the sign-in, which needs the service itself.
    run.service.addFault("*", {testbed::Fault::Slow, 60000, 1000000});
    for (const char *branch : {"110", "120", "130", "140"})
        QtConcurrent::run([=] { QvDataCore::Instance()->RequestBmsStoreList(branch, nullptr, true); });
    for (const auto &[window, camera] : {std::pair{0, "WW24011101"}, {1, "WW24011304"}, {2, "WW24011107"}})
        VideoManager::Instance()->requestPreview(camera, window);
    // Gives the requests above time to get under way, so that closing meets them unanswered.
    QTest::qWait(1000);
    alarm(5); // seconds, after which the system ends the process with another status
    g_pMainWindow->close();
    std::_Exit(EXIT_FAILURE);
}

// While the main window waits for the user's rights, in a nested event loop.
[[noreturn]] void leaveAnUpdateDuringASignIn()
{
    ClientRun run;
    const std::string rights = "api/v1/users/getAllAvailablePrivs";
    run.service.addFault(rights, {testbed::Fault::Slow, 60000});
    QTimer check;
    // signIn() below does not return while the rights are awaited, so a timer has to act from
    // within the nested loop.
    QObject::connect(&check, &QTimer::timeout, [&] {
        if (run.service.requests(rights).empty())
            return;
        // The limit starts when the request has arrived, so the time that the client takes to
        // start does not count.
        alarm(5);
        WgtUpdateDetail::quitClient();
    });
    check.start(100);
    run.signIn();
    std::_Exit(EXIT_FAILURE);
}

QStringList recordedFiles()
{
    QStringList files;
    const QString folder = QString::fromStdString(localConfigInstance()->GetRecordPath());
    for (QDirIterator entry(folder, QDir::Files, QDirIterator::Subdirectories); entry.hasNext();)
        files << entry.next();
    return files;
}

[[noreturn]] void closeDuringADownload()
{
    const QString camera = "WW24011107";
    // Yesterday, so that the three minutes asked for are over at any time of day.
    const qint64 start = QDateTime(QDate::currentDate().addDays(-1), QTime(8, 0)).toMSecsSinceEpoch();
    ClientRun run;
    QvDataCore::Instance()->Initialize();
    run.signIn();
    QvDataCore::Instance()->RequestCameraInfoBySerialNos(camera, "111", DEVICE_FACTORY_JX);
    // The name counts in seconds. This piece begins two minutes into the three, so earlier ones
    // can arrive and be written before the download stalls.
    run.service.addFault("pieces/WW24011107/" + std::to_string(start / 1000 + 120) + ".ts",
                         {testbed::Fault::Slow, 60000});
    emit QvCore::Instance()->signalCreateDownloadTask(camera, start, start + 180'000, {});
    // Closing before a file exists would prove nothing; if none appears in 20 seconds, the
    // scenario fails.
    if (QTest::qWaitFor([] { return !recordedFiles().isEmpty(); }, 20000))
        g_pMainWindow->close();
    std::_Exit(EXIT_FAILURE);
}

// Qt closes the windows then, and if one stays open, the desktop goes on.
[[noreturn]] void endTheDesktopsSessionWhileAnAlarmWaits()
{
    ClientRun run;
    run.signIn();
    emit Base::CSingleton<QvGrpc>::Instance()->signalDeviceAlarm(
        {{"type", "button"}, {"macId", "WW24011101"}, {"eventTime", "1700000000000"}});
    auto *const application = static_cast<QGuiApplicationPrivate *>(QObjectPrivate::get(qApp));
    // Puts Qt by hand into the state that it has while the desktop saves its session.
    application->is_saving_session = true;
    application->tryCloseAllWindows();
    std::_Exit(EXIT_FAILURE);
}

} // namespace

TEST(Closing, LeavesNoPartOfADownloadThatWouldPassForTheRecording)
{
    EXPECT_EXIT(closeDuringADownload(), testing::ExitedWithCode(0), "");
    // Files outlast the child process, so this one can look for them. Joined, they appear by name
    // when the test fails.
    EXPECT_EQ(recordedFiles().join('\n').toStdString(), "");
}

TEST(Closing, DoesNotWaitForRequests)
{
    EXPECT_EXIT(closeWhileNoServiceResponds(), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(leaveAnUpdateDuringASignIn(), testing::ExitedWithCode(0), "");
}

TEST(Closing, DoesNotHoldUpTheEndOfTheDesktopsSession)
{
    EXPECT_EXIT(endTheDesktopsSessionWhileAnAlarmWaits(), testing::ExitedWithCode(0), "");
}
