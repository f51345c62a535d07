/*
 * Tests the check for updates, the download of an installer and the windows around both, against a
 * test service that offers prepared installers by name. The fixture records the result and
 * progress signals of the one InstallerDownload, and many tests wait for these. Whether an
 * installer really ran is read from the log file next to it. Signing out first matters: the same
 * mandatory offer is optional for a signed-in user but starts to download at once for a signed-out
 * one.
 */
#include "PageTest.h"

#include "app/SharedActions.h"
#include "app/titlebar/menus/WgtSetting.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "pages/preferences/update/WgtUpdateDetail.h"
#include "pages/preferences/update/WgtUpdateManager.h"
#include "pages/preferences/update/WgtUpdateManagerLowerRight.h"
#include "widgets/notices/QvDlgWaiting.h"
#include "widgets/tests/Toasts.h"

#include <QElapsedTimer>
#include <QFile>
#include <QStackedWidget>
#include <QTimer>

namespace {

constexpr char checkPath[] = "ms/v1/checkVersionUpdate";

class Update : public PageTest
{
protected:
    // The download object belongs to the application and outlives the test, so a transfer still
    // running is told to stop.
    ~Update() override { job->stop(); }

    QString url(const QString &kind) const { return QString::fromStdString(service.url()) + "/installers/" + kind; }

    int result()
    {
        // Takes the oldest result first, so repeated calls match successive downloads; -1 stands
        // for none in time.
        EXPECT_TRUE(waitFor([&] { return !results.isEmpty(); }));
        return results.isEmpty() ? -1 : results.takeFirst().first().toInt();
    }

    bool hasRun() const { return QFile::exists(file + ".log"); }

    void waitForHalf()
    {
        ASSERT_TRUE(waitFor([&] { return !progress.isEmpty() && progress.last().first().toDouble() > 45; }));
    }

    static void check(WgtUpdateManager &manager)
    {
        QSignalSpy finished(&manager, &WgtUpdateManager::signalUpdateCheckFinish);
        manager.startCheck();
        EXPECT_TRUE(finished.wait(30000));
    }

    static QString pageOf(const QWidget &window)
    {
        return window.findChild<QStackedWidget *>()->currentWidget()->objectName();
    }

    InstallerDownload *const job = InstallerDownload::Instance();
    const QString file = InstallerDownload::installerPath();
    QSignalSpy results{job, &InstallerDownload::finished};
    QSignalSpy progress{job, &InstallerDownload::progressed};
};

TEST_F(Update, KeepsOnlyACompleteInstallerOfThePublisher)
{
    // 22 and 1 are libcurl's codes for an HTTP error and an unsupported protocol. An unannounced
    // size alone is no ground for refusal, and a file remains only with status 0.
    const std::pair<QString, int> cases[] = {{url("signed"), InstallerDownload::Downloaded},
                                             {url("unsigned"), InstallerDownload::NotVerified},
                                             {url("altered"), InstallerDownload::NotVerified},
                                             {url("foreign"), InstallerDownload::NotVerified},
                                             {url("old"), InstallerDownload::NotVerified},
                                             {url("huge"), InstallerDownload::TooLarge},
                                             {url("unsized"), InstallerDownload::Downloaded},
                                             {url("missing"), 22},
                                             {"file:///bin/true", 1}};
    for (const auto &[address, status] : cases) {
        job->start(address);
        EXPECT_EQ(result(), status) << qPrintable(address);
        EXPECT_EQ(QFile::exists(file), status == 0) << qPrintable(address);
    }

    service.addFault("installers/signed", {Fault::CutOff});
    job->start(url("signed"));
    EXPECT_NE(result(), 0);
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(Update, AFileChangedAfterTheDownloadIsNotStarted)
{
    job->start(url("signed"));
    ASSERT_EQ(result(), 0);
    QFile changed(file);
    changed.open(QIODevice::ReadWrite);
    // ReadWrite does not truncate, so only the first bytes change, into a script that the system
    // could run. startInstaller() must notice through its repeated check and delete the file.
    changed.write("#!/bin/sh\n#");
    changed.close();
    EXPECT_FALSE(job->startInstaller());
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(Update, StopsWhileQueuedOrStalled)
{
    job->start(url("signed"));
    // stop() may come before the pool has begun the transfer; the flag set by it is still
    // honoured. It must follow start(), which clears that flag.
    job->stop();
    EXPECT_EQ(result(), InstallerDownload::Stopped);

    service.addFault("installers/signed", {Fault::Stall, 600000, 2});
    progress.clear();
    job->start(url("signed"));
    waitForHalf();
    // Ignored, as a download is running: the one result belongs to the stalled transfer, and the
    // other address is never requested.
    job->start(url("unsigned"));
    job->stop();
    EXPECT_EQ(result(), InstallerDownload::Stopped);
    EXPECT_FALSE(QFile::exists(file));
    EXPECT_EQ(requestCount("installers/unsigned"), 0);
}

TEST_F(Update, AFailedCheckIsNotTakenForNoUpdate)
{
    WgtUpdateManager current, failed;
    check(current);
    EXPECT_EQ(pageOf(current), "wgtUpdateCheck");
    EXPECT_EQ(text(current, "labelUpdateStatus"), "Did not find update.");
    EXPECT_EQ(text(current, "labelCurrVersion"), "current version: 2.2.4");

    // The status label starts out as "Did not find update.", so a failed check has to replace it
    // or it would read as up to date.
    service.addFault(checkPath, {Fault::NotJson});
    check(failed);
    EXPECT_EQ(text(failed, "labelUpdateStatus"), WgtUpdateDetail::networkErrorText());
    EXPECT_FALSE(g_bUpdateAvailable);
}

TEST_F(Update, AMandatoryUpdateIsOptionalForASignedInUser)
{
    service.offerUpdate("signed", true);
    WgtUpdateManager manager;
    check(manager);
    EXPECT_EQ(pageOf(manager), "wgtUpdateDetail");
    EXPECT_TRUE(g_bUpdateAvailable);
    EXPECT_FALSE(job->isRunning());

    boxes.answer = "pBtn_Confirm";
    click(manager, "pBtnUpdate");
    EXPECT_TRUE(waitFor([&] { return hasRun(); }));
    EXPECT_GT(progress.size(), 2);
}

TEST_F(Update, AMandatoryUpdateDownloadsAtOnceAndQuitsWhenDeclined)
{
    core->RequestLogout(false);
    service.offerUpdate("unsized", true);
    WgtUpdateManager manager;
    QSignalSpy forced(core, &QvCore::signalForceUpdate), quits(job, &InstallerDownload::quitRequested);
    QSignalSpy shown(manager.getUpdateDetail(), &WgtUpdateDetail::signalUpdateProgress);
    boxes.answer = "pBtn_Cancel";
    manager.startCheck();
    ASSERT_TRUE(waitFor([&] { return !quits.isEmpty(); }));
    EXPECT_EQ(forced.size(), 1);
    // Without an announced size no progress is reported, so the one signal is the 0 that
    // downloadInstaller() emits itself.
    EXPECT_EQ(shown.size(), 1) << "the window opens although the size is unknown";
    EXPECT_EQ(boxes.texts.size(), 1);
    EXPECT_FALSE(hasRun());
}

TEST_F(Update, AFailedDownloadIsReportedWhereItCanBeSeen)
{
    service.offerUpdate("signed");
    WgtUpdateManager manager;
    check(manager);
    QObject::connect(manager.getUpdateDetail(), &WgtUpdateDetail::signalUpdateProgress, &manager,
                     &WgtUpdateManager::showProgressPage);
    bool isSeen = false;
    QTimer watch;
    // The notice is shown only for a while, so a 5 ms poll records whether it was ever visible.
    watch.callOnTimeout([&] {
        for (const QvDlgWaiting *notice : manager.findChildren<QvDlgWaiting *>())
            isSeen |= notice->isVisible();
    });
    watch.start(5);
    service.addFault("installers/signed", {Fault::NotJson, 0, 2});
    manager.show();
    click(manager, "pBtnUpdate");
    EXPECT_TRUE(waitFor([&] { return isSeen; }));

    // The visible window showed a notice; once it is hidden, the same failure must come as a
    // toast.
    Toasts toasts;
    click(manager, "pBtnUpdate");
    manager.hide(); // as for the video of an alarm
    EXPECT_TRUE(waitFor([&] { return toasts.take().value(0).contains("not a valid update"); }));
}

TEST_F(Update, OneThatCannotBeInstalledIsNeitherOfferedNorEnforced)
{
    // Without the certificate no installer could be verified. The check still names the new
    // version, but neither marks it available nor forces it once signed out.
    ASSERT_TRUE(QFile::remove(QString::fromStdString(deployment::filePath("publisherCertificateFile"))));
    service.offerUpdate("signed", true);
    WgtUpdateManager signedIn, signedOut;
    check(signedIn);
    EXPECT_EQ(pageOf(signedIn), "wgtUpdateCheck");
    EXPECT_TRUE(text(signedIn, "labelUpdateStatus").startsWith("Version 2.3.0 is available."));
    EXPECT_FALSE(g_bUpdateAvailable);
    EXPECT_EQ(fetchAvailableUpdate(), QJsonObject()) << "the main window would offer it";

    core->RequestLogout(false);
    QSignalSpy forced(core, &QvCore::signalForceUpdate);
    check(signedOut);
    EXPECT_TRUE(forced.isEmpty());
    EXPECT_FALSE(job->isRunning());
}

TEST_F(Update, ACheckThatEndsDuringASignInLeavesItAlone)
{
    core->RequestLogout(false);
    QSignalSpy signOuts(core, &QvCore::signalLogout);
    WgtUpdateManager idle, signingIn;
    check(idle);
    // Signed out, a check that ends without a mandatory update emits signalLogout once; while a
    // sign-in is marked as running it must not add another.
    EXPECT_EQ(signOuts.size(), 1);

    WgtUpdateManager::setSigningIn(true);
    check(signingIn);
    EXPECT_EQ(signOuts.size(), 1);
}

TEST_F(Update, ASecondCheckDoesNotWaitForASilentService)
{
    service.silence({checkPath});
    auto former = std::make_unique<WgtUpdateManager>();
    former->startCheck();
    // The request must be pending before the manager is destroyed, for the point is that the
    // destructor does not wait for an answer.
    ASSERT_TRUE(waitFor([&] { return requestCount(checkPath) == 1; }));
    QElapsedTimer time;
    time.start();
    former.reset();
    EXPECT_LT(time.elapsed(), 3000);
}

TEST_F(Update, TheReminderReportsAFailureAndDownloadsAgain)
{
    service.addFault("installers/signed", {Fault::NotJson});
    WgtUpdateManagerLowerRight reminder("2.2.4", "2.3.0", url("signed"), nullptr);
    reminder.show();
    click(reminder, "btnUpdateNow");
    EXPECT_EQ(result(), InstallerDownload::NotVerified);
    EXPECT_TRUE(text(reminder, "labTip").contains("not a valid update"));

    ASSERT_TRUE(button(reminder, "btnReDownload")->isVisible());
    click(reminder, "btnReDownload");
    // Cancel hides the reminder only: the download goes on and its installer is still run.
    click(reminder, "btnCancel");
    EXPECT_TRUE(reminder.isHidden());
    EXPECT_TRUE(waitFor([&] { return hasRun(); }));
}

TEST_F(Update, TheReminderJoinsARunningDownload)
{
    job->start(url("signed"));
    WgtUpdateManagerLowerRight reminder("2.2.4", "2.3.0", url("signed"), nullptr);
    // start() returns at once for a running download, so there is one request, yet the reminder
    // still receives the end and runs the installer.
    click(reminder, "btnUpdateNow");
    EXPECT_TRUE(waitFor([&] { return hasRun(); }));
    EXPECT_EQ(requestCount("installers/signed"), 1);
}

TEST_F(Update, ASignOutDuringTheDownloadIsHarmless)
{
    service.addFault("installers/signed", {Fault::Stall, 500});
    auto reminder = std::make_unique<WgtUpdateManagerLowerRight>("2.2.4", "2.3.0", url("signed"), nullptr);
    click(*reminder, "btnUpdateNow");
    WgtSetting menu;
    menu.setLoginEntriesVisible(true);
    EXPECT_FALSE(button(menu, "CheckUpdate")->isEnabled());

    // Past half, the transfer outlives both the sign-out and the reminder. It completes with 0,
    // but nobody is left to start the file, which therefore lacks the execute permission.
    waitForHalf();
    emit core->signalAppClose(); // the title bar does this, too
    core->RequestLogout(true);
    reminder.reset();
    EXPECT_EQ(result(), 0);
    EXPECT_TRUE(button(menu, "CheckUpdate")->isEnabled());
    EXPECT_FALSE(QFile::permissions(file) & QFile::ExeOwner) << "it was started";
}

TEST_F(Update, OnlyRemindingLaterPostponesTheReminder)
{
    WgtUpdateManagerLowerRight reminder("2.2.4", "2.3.0", url("signed"), nullptr);
    click(reminder, "btnClose");
    EXPECT_FALSE(WgtUpdateManagerLowerRight::isPostponed());
    click(reminder, "btnNextTimeRemind");
    EXPECT_TRUE(WgtUpdateManagerLowerRight::isPostponed());
}

} // namespace
