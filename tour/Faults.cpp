/*
 * Breaks things under a signed-in client that plays sixteen cameras: the relay program and the
 * service go away, the disk fills up, the client is killed, or responses come late. Each case
 * works the interface through User and then checks what survived, by toasts, camera windows, the
 * download list and the packet counts of the recorded files. The kill case needs two processes of
 * the same program: startAfterAKill runs the case in a child, where getKilled ends it with
 * SIGKILL, and the parent's client then starts on what the child left on disk. An environment
 * variable tells the two runs apart.
 */
#include "support/DeviceTree.h"
#include "support/FullDisk.h"
#include "support/Push.h"
#include "support/StallWatch.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <cloudapi/facade/TokenStore.h>
#include <core/QvCore.h>
#include <pages/recordings/downloads/QtTableModel.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Brannock/QvLocalConfig.h>
#include <Footage/Footage.h>
#include <Pennock/Pennock.h>
#include <PlatformOs/Folders.h>

#include <QApplication>
#include <QDir>
#include <QProcess>
#include <QTableView>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <thread>

// What an operator with sixteen playing cameras sees when something breaks.
namespace {

using testbed::Fault;
using tour::say;
using tour::User;
using namespace std::chrono_literals;

const char tree[] = "treeView_SelectOrg";

// The index counts from 0 and must belong to an existing window, since the adapter's pointer is
// dereferenced directly.
VideoCtrlAdapter &window(int index)
{
    return *VideoManager::Instance()->getVideoCtrlAdapter(index);
}

// Starts recordings and waits until each is so many seconds long.
void record(User &user, std::initializer_list<int> windows, int seconds)
{
    // All recordings are started before the first wait, so they overlap and the waits together
    // take about as long as the slowest window needs.
    for (const int index : windows)
        window(index).startRecord(VIDEO_MODE_LIVE);
    for (const int index : windows)
        tour::waitLong(user, QString("window %1 is recorded").arg(index),
                       [=] { return window(index).recordSeconds(VIDEO_MODE_LIVE) >= seconds; });
}

// The lengths of the recorded videos that can be played, in seconds.
QList<int> recordedSeconds()
{
    QList<int> lengths;
    const QDir folder(QString::fromStdString(localConfigInstance()->GetRecordPath()));
    // Oldest first: QDir::Time alone would put the newest at the front. Only files directly in the
    // record folder count.
    for (const QFileInfo &file : folder.entryInfoList({"*.mp4"}, QDir::Files, QDir::Time | QDir::Reversed)) {
        QProcess probe;
        // Counting packets makes ffprobe read the whole stream instead of trusting a duration in
        // the header, and "p=0" leaves the bare number. At 10 frames per second, 59 packets would
        // give 5, as the division drops the rest. A file that can't be read gives no output, which
        // becomes 0 and fails the callers' minimum lengths.
        probe.start("ffprobe", {"-v", "quiet", "-count_packets", "-select_streams", "v", "-show_entries",
                                "stream=nb_read_packets", "-of", "csv=p=0", file.filePath()});
        probe.waitForFinished();
        lengths << probe.readAll().trimmed().toInt() / footage::framesPerSecond;
    }
    return lengths;
}

// `delay` is that of each of its many requests.
void startDownload(int delay)
{
    // The fault is set before the task is created, so that the first request is already slow.
    tour::service().addFault("timeline/file/download", {Fault::Slow, delay, 1000});
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    tour::inGui([=] {
        // The two times lie 60 and 50 minutes back, a span of ten minutes.
        emit QvCore::Instance()->signalCreateDownloadTask(tour::sixteenCameras()[1], now - 3600'000, now - 3000'000,
                                                          {});
    });
}

const QtTableModel *downloads()
{
    // The search goes through inGui because the main window's children belong to the GUI thread.
    return tour::inGui([] { return g_pMainWindow->findChild<QtTableModel *>(); });
}

void waitForInterruptedDownload(User &user)
{
    // The row count is tested first, so task(0) isn't asked for while the list is empty. A second
    // task would keep this waiting, too.
    user.waitUntil("the download is interrupted",
                   [] { return downloads()->rowCount() == 1 && downloads()->task(0).stopped; });
}

// Opens the list of downloads.
void seeInterruptedDownload(User &user)
{
    tour::inGui([] { g_pMainWindow->slotRecordDown(); });
    user.waitFor("tableView");
    waitForInterruptedDownload(user);
}

void finishDownload(User &user)
{
    const QTableView *table = user.withWidget<QTableView>("tableView", [](auto &found) { return &found; });
    // The action is found by its place in the third column of the first row. visualRect counts
    // from the viewport but the click from the table, so the viewport's offset is added: with the
    // viewport at (0, 40) and the cell at (600, 0), the click goes to (620, 64).
    const QRect actions = tour::inGui([=] { return table->visualRect(table->model()->index(0, 2)); });
    user.click(
        {"tableView", tour::inGui([=] { return table->viewport()->pos(); }) + actions.topLeft() + QPoint(20, 24)});
    // Exactly one complete download is expected, so none may have been completed before.
    tour::waitLong(user, "the download is complete", [] { return downloads()->CompleteDataVector().size() == 1; });
}

// DORVIK_OUTAGE_SECONDS makes it longer.
std::chrono::seconds outageLength()
{
    // Text that isn't a number becomes 0, and the outage then lasts only as long as the steps
    // within it.
    return std::chrono::seconds(qEnvironmentVariable("DORVIK_OUTAGE_SECONDS", "10").toInt());
}

void loseTheService(User &user)
{
    user.step("the relay program is killed");
    tour::signInWithRelay(user);
    tour::watchSixteenCameras(user);
    // SIGKILL can't be handled, so the relay program ends without a farewell. Nothing is restarted
    // here: the toast has to come from the client's side alone.
    kill(tour::relayProcess(), SIGKILL);
    const QString isRestored = say("Alarms are received again", "已恢复接收告警");
    tour::waitForToast(user, isRestored);

    user.step("the service is gone");
    // The recordings begin before the service pauses, so that they have to run through the whole
    // outage.
    record(user, {0, 11}, 6);
    // The end is fixed before the toasts are awaited, so their time is part of the outage. If they
    // take 7 of 10 seconds, the later sleep lasts 3; if they take longer than 10, it returns at
    // once.
    const auto end = std::chrono::steady_clock::now() + outageLength();
    tour::service().pause();
    user.click(tour::row(user, tree, "140"));
    tour::waitForToast(user, say("The service does not respond", "服务无响应"));
    tour::waitForToast(user, say("No alarms can be received", "暂时无法接收告警"));

    user.step("the outage lasts");
    std::this_thread::sleep_until(end);

    user.step("video and alarms are back");
    tour::service().resume();
    tour::waitForToast(user, isRestored);
    tour::waitForCameras(user, tour::sixteenCameras());
    // The alarm is pushed only after the toast has reported that alarms are received again.
    tour::push("ONE_CLICK_ALARM", "WW24011101");
    user.waitFor("alarmContent");
    // The row that was clicked during the outage is clicked again, and this time a camera's row
    // has to turn up in the tree.
    user.click(tour::row(user, tree, "140"));
    tour::row(user, tree, "WW24014005");

    user.step("the recordings go on and are kept");
    // The current length is the starting point, so that only new footage ends the wait: a window
    // at 20 seconds has to reach 23.
    for (const int index : {0, 11}) {
        const int recorded = window(index).recordSeconds(VIDEO_MODE_LIVE);
        record(user, {index}, recorded + 3);
        window(index).stopRecord(VIDEO_MODE_LIVE);
    }
    user.waitUntil("nothing is recorded any more",
                   [] { return !window(0).isRecording(VIDEO_MODE_LIVE) && !window(11).isRecording(VIDEO_MODE_LIVE); });
    const QList<int> lengths = recordedSeconds();
    // More than two files are accepted here, but each must be playable for at least 2 seconds.
    EXPECT_GE(lengths.size(), 2);
    for (const int seconds : lengths)
        EXPECT_GE(seconds, 2);
}

void fillTheDisk(User &user)
{
    user.step("two cameras are recorded and a recording is downloaded");
    tour::signInWithRelay(user);
    tour::watchSixteenCameras(user);
    // The download starts before the recordings and is slowed down, so that it is still under way
    // when the disk fills.
    startDownload(2000); // for each of the raw files, of which six are on their way at once
    record(user, {0, 11}, 6);

    user.step("the disk is full");
    // Held by a pointer so that reset() can make room again in the middle of the case.
    auto fullDisk = std::make_unique<tour::FullDisk>();
    tour::waitForToast(user, say("The recording has ended", "录像已停止"));
    user.waitUntil("both recordings have ended",
                   [] { return !window(0).isRecording(VIDEO_MODE_LIVE) && !window(11).isRecording(VIDEO_MODE_LIVE); });
    waitForInterruptedDownload(user);

    user.step("a snapshot");
    useToolbar(user, "pBtn_ScreenShot");
    tour::waitForToast(user, say("The snapshot could not be saved", "截图保存失败"));

    user.step("there is room again");
    fullDisk.reset();
    seeInterruptedDownload(user);
    finishDownload(user);
    const QList<int> lengths = recordedSeconds();
    // The finished download mustn't add an mp4 file to this folder. Each recording ran for at
    // least 6 seconds, of which the last ones may be lost.
    EXPECT_EQ(lengths.size(), 2);
    for (const int seconds : lengths)
        EXPECT_GE(seconds, 3) << "what was recorded before can be played";
}

// The killed client is another process on the same desktop, which runs before this one's own client.
const char isFirstClient[] = "DORVIK_TOUR_FIRST_CLIENT";

void startAfterAKill()
{
    // The child comes through here as well and must not start a child of its own.
    if (qEnvironmentVariableIsSet(isFirstClient))
        return;
    // It has a service of its own, whose settings lie in the same folder for the while.
    namespace files = std::filesystem;
    // The copy keeps this process's settings while the child writes its own into the folder.
    const files::path settings = os::writableFolder() + "/testbed", kept = os::writableFolder() + "/kept";
    files::copy(settings, kept);
    qputenv(isFirstClient, "1");
    // With exec the program takes the place of the shell, so its death by a signal shows in the
    // status itself; a shell in between could report it as an ordinary exit with 128 + 9 = 137.
    // The filter is passed on so that the child runs the same selection of cases.
    const std::string program = "exec '" + os::programFolder() + "/dorvik-tour' --gtest_filter=";
    const int status = std::system((program + testing::GTEST_FLAG(filter)).c_str());
    qunsetenv(isFirstClient);
    // Even a successful exit is a failure here, because it means that the child didn't get as far
    // as killing itself.
    if (!WIFSIGNALED(status) || WTERMSIG(status) != SIGKILL)
        qFatal("The first client has failed.");
    // The child's settings have to go first, so that the kept ones can take over their path.
    files::remove_all(settings);
    files::rename(kept, settings);
}

// Leaves behind one finished recording, two running ones, an unfinished download and the stored
// camera windows, which startAgain looks for afterwards.
void getKilled(User &user)
{
    tour::signInWithRelay(user);
    tour::watchSixteenCameras(user);
    startDownload(5000);
    record(user, {0}, 6);
    window(0).stopRecord(VIDEO_MODE_LIVE);
    record(user, {1, 11}, 6);
    // What isn't stored by now is lost, as the kill leaves no time for writing.
    user.waitUntil("the windows are stored", [] {
        std::vector<StruPlayDeviceInfo> stored;
        Pennock::Instance()->QueryAllPlayDeviceInfos(qv::GetCurUserId(), stored);
        return int(stored.size()) == tour::sixteenCameras().size();
    });
    // No destructor or exit handler runs after this, and the child doesn't return to startAgain.
    kill(getpid(), SIGKILL);
}

void startAgain(User &user)
{
    if (qEnvironmentVariableIsSet(isFirstClient))
        getKilled(user);

    user.step("the cameras come back in their windows");
    tour::signInWithRelay(user);
    user.moveTo("lineEdit_search");
    tour::waitForCameras(user, tour::sixteenCameras());

    user.step("nothing that was stored is lost");
    seeInterruptedDownload(user); // it could go on from the first service only
    const QList<int> lengths = recordedSeconds();
    // Window 0 was stopped in time, while windows 1 and 11 were cut off by the kill; all three
    // files must be playable.
    EXPECT_EQ(lengths.size(), 3);
    for (const int seconds : lengths)
        EXPECT_GE(seconds, 2);
}

void useSlowService(User &user)
{
    constexpr int delay = 3000;
    user.step("cameras are replaced while every response is late");
    tour::signInWithRelay(user);
    tour::watchSixteenCameras(user);
    // The branch is opened while the service is still fast, so that the cameras' rows are there
    // for the double clicks.
    tour::openBranches(user, tree, {"140"});
    tour::row(user, tree, "WW24014005");
    // Watches from before the fault is set until the last check.
    const tour::StallWatch stalls;
    tour::service().addFault("*", {Fault::Slow, delay, 1000000});
    user.click("wgt_Video0");
    for (const char *camera : {"WW24014005", "WW24014003"}) // the second takes the place of the first
        user.doubleClick(tour::row(user, tree, camera));
    user.click("wgt_Video1");
    user.doubleClick(tour::row(user, tree, "WW24014005"));

    user.step("other pages are opened meanwhile");
    user.click(tour::row(user, tree, "130"));
    user.click("m_pBtnFaceLib");
    user.click("m_pBtnMonitor");

    user.step("each window shows its camera");
    user.moveTo("lineEdit_search");
    // Window 0 must end up with the second camera even though the first was requested just before
    // it, and window 2 must keep the one it had.
    tour::waitForCameras(user, {{0, "WW24014003"}, {1, "WW24014005"}, {2, tour::sixteenCameras()[2]}});

    user.step("a playback and its alarm list");
    user.click("pBtn_Playback");
    useToolbar(user, "pBtn_Message");
    user.waitFor("m_pWgtEventList/listView");
    // A window that waited for even one response would stand still for at least the delay of 3000.
    EXPECT_LT(stalls.longest(), delay) << "the window waits for a response";
}

} // namespace

static const tour::TestCase serviceOutage("ServiceOutage", loseTheService);
static const tour::TestCase fullDisk("FullDisk", fillTheDisk);
static const tour::TestCase killedClient("KilledClient", startAgain, startAfterAKill);
static const tour::TestCase slowService("SlowService", useSlowService);
