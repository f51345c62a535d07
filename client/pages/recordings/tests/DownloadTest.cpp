/*
 * Takes recording downloads from the request to the finished file, against a test service that can
 * be made slow, silent or faulty. request() emits the signal on which the page lists its tasks,
 * cut into pieces of at most half an hour; a task then moves from open() to completed(), and
 * FFmpeg decodes the result. Tasks are also stored through Pennock, so replaceSession() followed
 * by restore() shows what outlasts a sign-out. Many tests run with a camera of each of two
 * families, whose files come from the service in different ways.
 */
#include "cloudapi/facade/TokenStore.h"
#include "core/devices/DeviceStatusHelper.h"
#include "core/tests/SessionTest.h"
#include "globals/GlobalObj.h"
#include "pages/recordings/WgtRecordDown.h"
#include "pages/recordings/downloads/DownloadForm.h"
#include "pages/recordings/downloads/QtTableDelegate.h"
#include "pages/recordings/downloads/QtTableModel.h"
#include "records/JxPermissionsManager.h"
#include "records/ModelDeviceInfo.h"
#include "video/adapters/DeviceFacts.h"
#include "video/controllers/PlayEnvironment.h"
#include "widgets/tests/MessageBoxes.h"
#include "widgets/tests/Toasts.h"

#include <Fennick/WgtLoading.h>
#include <Pennock/Pennock.h>

#include <QDir>
#include <QLineEdit>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

using Info = RecordDownInfo;

constexpr qint64 minute = 60 * 1000;
const char ownCamera[] = "WW24011101", sameNameCamera[] = "WW24011201", jxCamera[] = "WW24011107";
const char rawFiles[] = "timeline/file/download";
// A task has up to this many raw files under way, so an interruption may cost that many second
// requests. The limits on requestCount() below are built on it.
constexpr int rawFilesAtOnce = 6;

qint64 yesterday()
{
    // Local time, so the value moves when TZ changes. It lies far enough back for the cloud to
    // have the whole period.
    return QDateTime(QDate::currentDate().addDays(-1), QTime(8, 0)).toMSecsSinceEpoch();
}

// Fills the camera's record as the device panel does, and asks for its recording.
void request(const QString &deviceId, qint64 length, const QString &name = "Gate:/%2?", qint64 start = yesterday(),
             const QString &folder = {})
{
    std::shared_ptr<ModelDeviceInfo> camera;
    // A failed ASSERT_TRUE leaves just this helper: no signal is sent, and the calling test goes
    // on.
    ASSERT_TRUE(BmsNetClient::fetchCloudIdByMacId(deviceId, camera));
    const auto device = DeviceMgr::Instance()->GetDevice(deviceId);
    device->setType(camera->type);
    device->setBranchId(camera->branchId);
    device->setShareId(camera->shareId.toUtf8());
    // The default name has characters that do not belong in file names. They are dropped, which
    // leaves Gate%2, and the %2 must come through unchanged instead of being taken for a
    // placeholder.
    device->setDeviceName(name.toUtf8());
    // The tests read open() right after this, so the pieces have to be listed by the time the emit
    // returns.
    emit QvCore::Instance()->signalCreateDownloadTask(deviceId, start, start + length, folder);
}

QByteArray run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    // Error messages go into the returned output too, where expectPlayable() compares them with an
    // empty text.
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished(-1)); // FFmpeg decodes half an hour of video
    const QByteArray output = process.readAll();
    EXPECT_EQ(process.exitCode(), 0) << output.toStdString();
    return output;
}

void expectPlayable(const Info &task)
{
    const QString file = task.dirPath + '/' + task.taskName + ".mp4";
    // For a task of one minute the expected value is 60 + 15 = 75, so 57 to 93 seconds pass:
    // hardly anything may be missing, while up to a raw file more at either end is accepted.
    const double seconds =
        run("ffprobe", {"-v", "error", "-show_entries", "format=duration", "-of", "csv=p=0", file}).toDouble();
    // Raw files are 16 seconds long and are not cut.
    EXPECT_NEAR(seconds, (task.endTime - task.startTime) / 1000 + 15, 18);
    // Decodes the whole file without writing anything, and a single line of output counts as
    // damage.
    EXPECT_EQ(run("ffmpeg", {"-xerror", "-v", "error", "-i", file, "-f", "null", "-"}).toStdString(), "");
}

// Of a recording of the second family's camera.
std::string segmentAt(int second)
{
    // The second family's segments are named after the second at which they begin, here counted
    // from yesterday().
    return "pieces/WW24011107/" + std::to_string(yesterday() / 1000 + second) + ".ts";
}

int frameCountOf(const Info &task)
{
    return run("ffprobe", {"-v", "error", "-select_streams", "v", "-show_entries", "stream=nb_frames", "-of", "csv=p=0",
                           task.dirPath + '/' + task.taskName + ".mp4"})
        .toInt();
}

// The page lives through the sign-outs of a test while the sessions change around it. signIn is
// made public because KilledClient calls it without being a test of this fixture.
class Download : public SessionTest
{
public:
    using SessionTest::signIn;

protected:
    static void SetUpTestSuite()
    {
        // POSIX zones count westwards, so -8 means eight hours ahead of UTC. As this is also the
        // zone of the cameras' time line, task names carry no zone until a test changes TZ.
        qputenv("TZ", "Cameras-8");
        tzset();
    }

    // Both lists are the model's own and change whenever events are handled. A test that needs an
    // entry later has to copy it first.
    const QVector<Info> &open() const { return model->DowningDataVector(); }
    const QVector<Info> &completed() const { return model->CompleteDataVector(); }
    // Also empty when the folder does not exist.
    static QStringList filesOf(const Info &task) { return QDir(task.dirPath).entryList(QDir::Files); }

    QString emptyText() const
    {
        return static_cast<DownloadTable *>(page.findChild<QTableView *>("tableView"))->emptyText();
    }

    // Pauses a task that waits or runs, and starts one that is paused or has failed, since a
    // failed task counts as stopped too.
    void toggle(int row) { model->setData(model->index(row, 2), !open()[row].stopped, QtTableModel::StoppedRole); }

    void restore()
    {
        // The spy has to exist before TaskInit() is called, or the signal could be missed.
        const QSignalSpy finished(&page, &WgtRecordDown::signalFinishInit);
        page.TaskInit();
        ASSERT_TRUE(waitFor([&] { return !finished.isEmpty(); }));
    }

    void replaceSession(const QString &phone)
    {
        // Leaves the list of the new session unloaded. Some tests send a request or add a fault in
        // this state, before they call restore().
        core->RequestLogout(true);
        page.resetTasks();
        signIn(phone);
    }

    void signInAgain(const QString &phone)
    {
        replaceSession(phone);
        restore();
    }

    // Declared before the page, so it is there from the page's construction to its destruction.
    MessageBoxes boxes;
    WgtRecordDown page;
    QtTableModel *const model = page.findChild<QtTableModel *>();
};

TEST_F(Download, NamesTheZoneOfItsTimesWhereTheTimeLineShowsAnother)
{
    // Three and a half hours behind UTC, which the task name has to tell as UTC-3_30, with an
    // underscore for the colon.
    qputenv("TZ", "Here+3:30");
    tzset();
    request(ownCamera, minute);
    const QString day = QDateTime::fromMSecsSinceEpoch(yesterday()).toString("yyyyMMdd");
    ASSERT_EQ(open().size(), 1);
    EXPECT_EQ(open()[0].taskName, "Gate%2-UTC-3_30-" + day + "080000-" + day + "080100");
    EXPECT_TRUE(open()[0].dirPath.endsWith('/' + open()[0].taskName));
}

TEST_F(Download, RunsThePiecesInTurnAndDeletesThemSingly)
{
    request(ownCamera, 31 * minute);
    // 31 minutes make a piece of 30 and a piece of one. Each is named after its own period, while
    // the folder they share bears the whole one, up to 08:31.
    ASSERT_EQ(open().size(), 2);
    const QString day = QDateTime::fromMSecsSinceEpoch(yesterday()).toString("yyyyMMdd");
    const Info first = open()[0], second = open()[1];
    EXPECT_EQ(first.taskName, "Gate%2-" + day + "080000-" + day + "083000");
    EXPECT_TRUE(second.dirPath.endsWith("/13800000001/Gate%2-" + day + "080000-" + day + "083100"));
    request(ownCamera, 31 * minute);
    // The first half hour alone is the same piece as the one listed, so it adds nothing either.
    request(ownCamera, 30 * minute);
    EXPECT_EQ(open().size(), 2) << "they are listed already";

    const QSignalSpy completions(core, &QvCore::signalCompleted);
    ASSERT_TRUE(QTest::qWaitFor([&] { return open().isEmpty(); }, 120000));
    ASSERT_EQ(completions.size(), 2);
    EXPECT_EQ(completions[0][0], first.taskName) << "although it is the longer one";

    // The page has to be chosen first, because the deletion applies to the completed downloads.
    model->setDataType(QtTableModel::CompletedPage);
    model->slotItemDel(first.taskName, first.deviceId);
    // Both pieces lie in one folder, so deleting the first must leave exactly the file of the
    // second.
    EXPECT_TRUE(waitFor([&] { return filesOf(second) == QStringList{second.taskName + ".mp4"}; }));
    expectPlayable(second);
    request(ownCamera, 31 * minute);
    ASSERT_EQ(open().size(), 1) << "only the deleted piece is fetched again";
    ASSERT_TRUE(QTest::qWaitFor([&] { return completed().size() == 2; }, 120000));
    expectPlayable(first);
    model->slotItemDel(first.taskName, first.deviceId);

    signInAgain(firstUser);
    ASSERT_EQ(completed().size(), 1);
    EXPECT_EQ(completed()[0].taskName, second.taskName);
    EXPECT_TRUE(QDateTime::fromString(completed()[0].completeTime, "yyyy-MM-dd hh:mm:ss").isValid());

    page.findChild<QLineEdit *>("lineEdit_search")->setText("Gate%2 "); // as a pasted name may end
    page.findChild<QAbstractButton *>("pushButton_search")->click();
    EXPECT_EQ(completed().size(), 1);

    model->setDataType(QtTableModel::CompletedPage);
    page.findChild<QLineEdit *>("lineEdit_search")->setText("Till");
    page.findChild<QAbstractButton *>("pushButton_search")->click();
    EXPECT_EQ(emptyText(), "no results found...");
}

TEST_F(Download, TheListLocksNothingWhileItLoads)
{
    // A failed task stays stored, which gives the list a row to load while no download runs beside
    // it.
    service.addFault("timeline/raw/list", {Fault::Code, 38004});
    request(ownCamera, 4 * minute);
    ASSERT_TRUE(waitFor([&] { return open()[0].status == Info::Failed; }));
    replaceSession(firstUser);
    service.silence({""});
    page.show();
    page.TaskInit();
    EXPECT_TRUE(waitFor([&] {
        const auto *notice = page.findChild<Fennick::WgtLoading *>();
        return notice && notice->isVisible();
    }));
    // The notice is shown, yet it must not block the rest of the client.
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    service.silence({});
    EXPECT_TRUE(waitFor([&] { return !page.findChild<Fennick::WgtLoading *>(); }));
}

TEST_F(Download, GoesOnAfterAFailureAPauseAndASignOut)
{
    // Refuses the first attempt, so the test begins with a failed task that the first toggle
    // starts again.
    service.addFault("timeline/raw/list", {Fault::Code, 38004});
    service.addFault(rawFiles, {Fault::Slow, 300, 1000});
    request(ownCamera, 4 * minute);
    ASSERT_TRUE(waitFor([&] { return open()[0].status == Info::Failed; }));

    toggle(0);
    ASSERT_TRUE(waitFor([&] { return open()[0].percent >= 15; }));
    toggle(0);
    EXPECT_EQ(open()[0].status, Info::Paused);
    toggle(0);
    ASSERT_TRUE(waitFor([&] { return open()[0].percent >= 40; }));

    signInAgain(secondUser);
    EXPECT_TRUE(open().isEmpty());
    signInAgain(firstUser);
    ASSERT_EQ(open().size(), 1);
    // The sign-out stopped it in the middle of a download. It comes back paused with its progress
    // and waits for the operator.
    EXPECT_EQ(open()[0].status, Info::Paused);
    EXPECT_GE(open()[0].percent, 40);

    toggle(0);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    expectPlayable(completed()[0]);
    // The raw files are gone once they have been joined.
    EXPECT_EQ(filesOf(completed()[0]).size(), 1);
    // Four minutes touch up to 16 raw files of 16 seconds. The pause and the sign-out may each
    // interrupt six, which allows 16 + 12 = 28 requests.
    EXPECT_LE(requestCount(rawFiles), 16 + 2 * rawFilesAtOnce) << "only the interrupted raw files are fetched twice";
}

TEST_F(Download, IsCalledFailedAfterASignOutOnlyIfItHasFailed)
{
    service.addFault("timeline/raw/list", {Fault::Code, 38004});
    request(ownCamera, minute);
    ASSERT_TRUE(waitFor([&] { return open()[0].status == Info::Failed; }));
    service.addFault(rawFiles, {Fault::Slow, 300, 1000});
    // 61 minutes make three pieces, so that four tasks are listed together with the failed one.
    request(ownCamera, 61 * minute, "Gate", yesterday() + minute);
    ASSERT_TRUE(waitFor([&] { return open()[0].percent > 0; }));
    toggle(1);
    const auto states = [this] {
        QStringList found;
        for (const Info &task : open())
            found << task.taskName + ' ' + QString::number(task.status);
        // Sorted, so that the comparison does not depend on the order of the rows.
        found.sort();
        return found;
    };
    const QStringList before = states();
    ASSERT_EQ(before.size(), 4);
    signInAgain(firstUser);
    // Tasks that waited or ran are expected to come back paused, while paused and failed ones keep
    // their state. The brackets match one character, so this works as long as both states are
    // single digits.
    QStringList after = before;
    after.replaceInStrings(QRegularExpression(QString(" [%1%2]$").arg(Info::Waiting).arg(Info::Downloading)),
                           QString(" %1").arg(Info::Paused));
    EXPECT_EQ(states(), after);
    EXPECT_EQ(open()[0].startTime, yesterday() + minute) << "in the order in which they were requested";

    // A failed task that has been started again no longer counts as failed, so after the next
    // sign-out it is paused like the others.
    toggle(3);
    toggle(0);
    signInAgain(firstUser);
    for (const Info &task : open())
        EXPECT_EQ(task.status, Info::Paused);
}

TEST_F(Download, TellsThatNothingArrivesWhileItsServiceIsSilent)
{
    GlobalObj::Instance()->InitTables();
    // value(0) gives an empty Info when the list is empty, so the text can be polled at any time.
    const auto state = [this] { return QtTableDelegate::stateText(open().value(0), QDateTime::currentDateTime()); };
    service.addFault(rawFiles, {Fault::Slow, 1000, 1000});
    request(ownCamera, 29 * minute);
    ASSERT_TRUE(waitFor([&] { return state().contains("/s"); }));
    service.pause();
    EXPECT_TRUE(waitFor([&] { return state() == "No video data received"; })) << state().toStdString();
    service.resume();
    EXPECT_TRUE(waitFor([&] { return state().contains("/s"); })) << state().toStdString();
    // Clears the list, so that row 0 is the second family's task from here on.
    page.resetTasks();

    // Here the service answers as usual and a single segment is late. The text must appear all the
    // same, and the download must still complete.
    service.addFault(segmentAt(120), {Fault::Slow, 9000});
    request(jxCamera, 4 * minute);
    EXPECT_TRUE(waitFor([&] { return state() == "No video data received"; })) << state().toStdString();
    EXPECT_TRUE(waitFor([&] { return completed().size() == 1; }));
}

TEST_F(Download, NeedsTheRightToIt)
{
    const char refusal[] = "Download failed, user does not have this permission";
    Toasts toasts;
    const auto setRight = [](bool mayDownload) { JxPermissionsManager::Instance()->mayDownload = mayDownload; };
    setRight(false);
    request(ownCamera, minute);
    EXPECT_TRUE(open().isEmpty());
    EXPECT_EQ(toasts.take(), QStringList{refusal});

    setRight(true);
    // Slows two full rounds of raw files, so that the download is still running when the right is
    // taken away.
    service.addFault(rawFiles, {Fault::Slow, 4000, 2 * rawFilesAtOnce});
    request(ownCamera, 4 * minute);
    request(jxCamera, minute);
    const auto isPaused = [&](int row) { return open().value(row).status == Info::Paused; };
    ASSERT_TRUE(waitFor([&] { return open()[0].percent >= 15; }));
    setRight(false);
    for (const char *occasion : {"it is taken away", "the operator starts a task of an earlier time"}) {
        ASSERT_TRUE(waitFor([&] { return isPaused(0) && isPaused(1); })) << occasion;
        // Two tasks are stopped, but the operator is told once.
        EXPECT_EQ(toasts.take(), QStringList{refusal}) << occasion;
        // In the first round this start has to be refused. After the second one the right returns
        // before further events are handled, and the task has to complete.
        toggle(0);
    }
    setRight(true);
    EXPECT_TRUE(waitFor([&] { return completed().size() == 1; }));
}

TEST_F(Download, WaitsUntilTheCloudHasTheWholePeriod)
{
    // Shortens the wait between two attempts, as this test needs several of them.
    playEnvironment().retryDelay = std::chrono::seconds(1);
    device(ownCamera)->setType(DEVICE_FACTORY_OWN);
    ASSERT_EQ(DeviceStatusHelper().getDeviceDetailInfo(ownCamera), 0);
    // Set after the details have been fetched, so that the fetch cannot replace the outdated
    // value.
    device(ownCamera)->onlineStatus = 0;                                        // as it was hours ago
    const qint64 cameraTime = QDateTime::currentMSecsSinceEpoch() - 4 * minute; // its clock is slow
    // One second that ended four minutes ago, which is about as far as the cloud lags behind. The
    // task has to try again until the recording is there, instead of failing.
    request(ownCamera, 1000, "Gate", cameraTime - 1000);
    request(jxCamera, minute);
    ASSERT_TRUE(waitFor([&] { return completed().size() == 1; }));
    EXPECT_EQ(completed()[0].deviceId, jxCamera) << "others need not wait";
    ASSERT_TRUE(waitFor([&] { return completed().size() == 2 || open()[0].status == Info::Failed; }));
    EXPECT_EQ(completed().size(), 2);
}

TEST_F(Download, DoesNotWaitForWhatACameraThatIsOfflineWillNotRecord)
{
    service.changeCamera(ownCamera, R"({"isOffline": true})");
    const qint64 end = QDateTime::currentMSecsSinceEpoch() - 3 * minute; // the cloud has nothing of the last four
    // The period runs from six to three minutes ago and the cloud lacks the last four, so two
    // minutes exist and the third will not come. The task must complete with what there is.
    request(ownCamera, 3 * minute, "Gate", end - 3 * minute);
    EXPECT_TRUE(waitFor([&] { return completed().size() == 1; }));
}

TEST_F(Download, IsListedAgainAfterAFailedLookUp)
{
    service.addFault(rawFiles, {Fault::Slow, 300, 1000});
    request(ownCamera, 4 * minute);
    ASSERT_TRUE(waitFor([&] { return open()[0].percent >= 15; }));
    StruRecordDown otherPiece;
    otherPiece.userId = qv::GetCurUserId();
    otherPiece.taskName = "other piece";
    otherPiece.dirPath = open()[0].dirPath;
    // Put straight into the store as a completed piece in the same folder, so that there is
    // something to delete while the list loads.
    ASSERT_TRUE(Pennock::Instance()->InsertTaskRecordDown(otherPiece));
    otherPiece.status = Info::Completed;
    ASSERT_TRUE(Pennock::Instance()->UpdateTaskRecordDown(otherPiece));

    const char lookUp[] = "api/v1/cameras/getCloudIdAndBranchIdByMacId";
    // With both look-ups cut off the camera stays unknown, so its task cannot be listed. It must
    // not be lost either, which the message in the empty table tells.
    service.addFault(lookUp, {Fault::CutOff});
    service.addFault("api/v1/cameras", {Fault::CutOff});
    signInAgain(firstUser);
    EXPECT_TRUE(open().isEmpty());
    EXPECT_EQ(emptyText(), "Some downloads could not be loaded. Please open this page again later");
    const QSignalSpy finished(&page, &WgtRecordDown::signalFinishInit);
    // Slow enough for the deletion below to fall into the second loading.
    service.addFault(lookUp, {Fault::Slow, 300});
    const int lookUps = requestCount(lookUp);
    page.showDowningPage();
    // The count shows that the look-up is under way, so the list is being loaded at this moment.
    ASSERT_TRUE(waitFor([&] { return requestCount(lookUp) > lookUps; }));
    model->setDataType(QtTableModel::CompletedPage);
    model->slotItemDel(otherPiece.taskName, {});
    ASSERT_TRUE(waitFor([&] { return open().size() == 1; }));
    EXPECT_TRUE(completed().isEmpty()) << "it has been deleted";
    EXPECT_EQ(emptyText(), "No downloads");
    // Neither the failed loading nor the deletion of the other piece in its folder may cost it its
    // progress.
    EXPECT_GE(open()[0].percent, 15);
    EXPECT_TRUE(finished.isEmpty()) << "it would take away the mark of a download that has ended meanwhile";
}

TEST_F(Download, AsksForACameraOnceAlsoWhenTheServiceFails)
{
    for (const char *name : {"first", "second"}) {
        StruRecordDown row;
        row.userId = qv::GetCurUserId();
        row.taskName = name;
        // Both rows name the same camera, so one look-up has to serve them, even if it fails.
        row.deviceId = QString(ownCamera) + "^_^^_^1^_^2";
        row.dirPath = QDir::homePath() + "/pieces";
        ASSERT_TRUE(Pennock::Instance()->InsertTaskRecordDown(row));
    }
    const char lookUp[] = "api/v1/cameras/getCloudIdAndBranchIdByMacId";
    service.addFault(lookUp, {Fault::CutOff});
    service.addFault("api/v1/cameras", {Fault::CutOff});
    const int before = requestCount(lookUp);
    restore();
    EXPECT_EQ(requestCount(lookUp) - before, 1) << "each one may wait long while the client is blocked";
}

TEST_F(Download, IsLeftOutWhenItsCameraHasBeenRemoved)
{
    // One row for each family, with a camera that the service does not know. That is an answer and
    // not a failure, so the rows are dropped without a message.
    for (const int family : {DEVICE_FACTORY_OWN, DEVICE_FACTORY_JX}) {
        StruRecordDown row;
        row.userId = qv::GetCurUserId();
        row.taskName = QString::number(family);
        row.deviceId = "WW24990000^_^^_^1^_^2";
        row.dirPath = QDir::homePath() + "/removed";
        row.productType = family;
        ASSERT_TRUE(Pennock::Instance()->InsertTaskRecordDown(row));
    }
    restore();
    EXPECT_TRUE(open().isEmpty());
    EXPECT_EQ(emptyText(), "No downloads") << "not that some could not be loaded";
}

TEST_F(Download, IsListedAgainAlsoWhileTheCamerasCardIsPlayed)
{
    service.addFault(rawFiles, {Fault::Slow, 300, 1000});
    request(ownCamera, 4 * minute);
    replaceSession(firstUser);
    // Set before restore(), so the stored task is looked up while the camera's time line shows its
    // card.
    storeTimelineType(ownCamera, VIEW_TIMELINE_SD_CARD);
    restore();
    EXPECT_EQ(open().size(), 1);
}

TEST_F(Download, SecondFamilyStartsAnewAfterASignOut)
{
    const std::string laterSegment = "pieces/WW24011107/" + std::to_string(yesterday() / 1000 + 120) + ".ts";
    // Holds the download up after two of its three minutes, so that it is interrupted with part of
    // the recording fetched.
    service.addFault(laterSegment, {Fault::Slow, 8000});
    request(jxCamera, 3 * minute);
    ASSERT_TRUE(waitFor([&] { return open().value(0).percent > 0; }));
    const Info task = open()[0];

    std::vector<StruRecordDown> rows;
    ASSERT_TRUE(Pennock::Instance()->QueryTaskRecordDown(qv::GetCurUserId(), rows));
    rows.at(0).brandId = "112"; // the camera has moved to another branch since
    ASSERT_TRUE(Pennock::Instance()->InsertTaskRecordDown(rows[0]));
    // While the download runs there must be no file under the final name, as it would be left
    // behind if the program ended here.
    EXPECT_FALSE(QFile::exists(task.dirPath + '/' + task.taskName + ".mp4")) << "the program may be killed now";
    qputenv("TZ", "Elsewhere-9");
    signInAgain(firstUser);
    EXPECT_EQ(filesOf(task), QStringList()) << "a partial file would pass for the recording";
    ASSERT_EQ(open().size(), 1);
    // The zone has changed by an hour, but the stored period must still mean the same moments.
    EXPECT_EQ(open()[0].startTime, task.startTime);
    EXPECT_EQ(open()[0].endTime, task.endTime);
    toggle(0);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    expectPlayable(completed()[0]);
    signInAgain(firstUser);
    EXPECT_EQ(completed().size(), 1);
    EXPECT_TRUE(open().isEmpty());
}

// The pieces are half an hour long, and so are the changes.
TEST_F(Download, KeepsItsPiecesApartWhenTheTimeZoneChanges)
{
    qputenv("TZ", "Here-8");
    request(jxCamera, 90 * minute);
    std::vector<StruRecordDown> rows;
    ASSERT_TRUE(Pennock::Instance()->QueryTaskRecordDown(qv::GetCurUserId(), rows));
    ASSERT_EQ(rows.size(), 3);
    // Marks the middle piece as completed in the store, without a download.
    rows[1].status = Info::Completed;
    ASSERT_TRUE(Pennock::Instance()->UpdateTaskRecordDown(rows[1]));
    // With the clock half an hour ahead, the first piece, 08:00 to 08:30, would be called 08:30 to
    // 09:00, which is the name of the completed one. Half an hour behind, the same happens to the
    // third.
    for (const char *zone : {"East-8:30", "West-7:30", "Here-8"}) {
        qputenv("TZ", zone);
        signInAgain(firstUser);
        ASSERT_EQ(completed().size(), 1) << zone;
        EXPECT_EQ(completed()[0].taskName, rows[1].taskName);
        ASSERT_EQ(open().size(), 2) << zone;
        // The open pieces must still lie on either side of the completed one: 08:00 and 09:00 add
        // up to twice 08:30.
        EXPECT_EQ(open()[0].startTime + open()[1].startTime, 2 * completed()[0].startTime);
        EXPECT_NE(open()[0].taskName, completed()[0].taskName);
        EXPECT_NE(open()[1].taskName, completed()[0].taskName);
    }
}

TEST_F(Download, SecondFamilyDecryptsAndFailsWithoutTheRestOfTheRecording)
{
    // The service refuses this token, so the client has to get another one on its own.
    JxHttpData::Instance()->m_authorizationToken = QString("expired");
    request("WW24014004", minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty() || open()[0].status == Info::Failed; }));
    ASSERT_EQ(completed().size(), 1);
    expectPlayable(completed()[0]);

    // Adds a fault for each second of the last two minutes, so it does not matter at which of them
    // a segment begins.
    for (int second = 60; second < 180; ++second)
        service.addFault("pieces/WW24011107/" + std::to_string(yesterday() / 1000 + second) + ".ts",
                         {Fault::Empty, 0, 9});
    request(jxCamera, 3 * minute);
    ASSERT_TRUE(waitFor([&] { return open().isEmpty() || open()[0].status == Info::Failed; }));
    ASSERT_EQ(open().size(), 1);
    // The first minute did arrive, but it must not be left behind as if it were the recording.
    EXPECT_EQ(filesOf(open()[0]), QStringList());
}

TEST_F(Download, SecondFamilyCompletesNoRecordingWithAHole)
{
    const auto hasEnded = [this] { return open().isEmpty() || open()[0].status == Info::Failed; };
    int downloads = 0;
    for (const int second : {170, 60}) { // the last one, and one in the middle
        service.addFault(segmentAt(second), {Fault::CutOff});
        downloads == 0 ? request(jxCamera, 3 * minute) : toggle(0);
        ++downloads;
        // Right after toggle() the task may still show its former failure. The count of requests
        // for segment 60, one in each attempt, tells that the new attempt has come that far.
        ASSERT_TRUE(waitFor([&] { return requestCount(segmentAt(60)) == downloads && hasEnded(); }));
        ASSERT_EQ(open().size(), 1) << second;
    }

    toggle(0);
    ASSERT_TRUE(waitFor([&] { return requestCount(segmentAt(60)) > downloads; }));
    // A short break of the service at no exact point. The task may fail or complete, but a
    // completed one needs its full 3 * 60 * 15 = 2700 frames.
    service.pause();
    QTest::qWait(5);
    service.resume();
    ASSERT_TRUE(waitFor(hasEnded));
    for (const Info &task : completed())
        EXPECT_EQ(frameCountOf(task), 3 * 60 * 15);
}

TEST_F(Download, SecondFamilyWaitsWhileTheStorageIsBusy)
{
    // Tells whether the request ended in a completed download rather than a failed one; start is
    // counted in seconds from yesterday().
    const auto completes = [this](int start) {
        const int before = completed().size();
        request(jxCamera, 3 * minute, "Gate", yesterday() + start * 1000);
        EXPECT_TRUE(waitFor([&] { return open().isEmpty() || open()[0].status == Info::Failed; }));
        return completed().size() > before;
    };
    // Ten refusals are to be waited out, without a gap in the frames.
    service.addFault(segmentAt(60), {Fault::Busy, 0, 10});
    ASSERT_TRUE(completes(0));
    EXPECT_EQ(frameCountOf(completed()[0]), 3 * 60 * 15);

    // Second 260 is the 60th of the period that begins at 200. It stays busy for so long that the
    // task has to give up.
    service.addFault(segmentAt(260), {Fault::Busy, 0, 1000});
    EXPECT_FALSE(completes(200));
}

TEST_F(Download, KeepsACompletedPieceThatIsRequestedAgainBeforeTheListIsRestored)
{
    request(jxCamera, minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    replaceSession(firstUser);

    // The model knows nothing of the completed piece yet, so it has to be found in the store, and
    // without a message box.
    request(jxCamera, minute);
    EXPECT_TRUE(open().isEmpty());
    EXPECT_EQ(boxes.texts, QStringList());
    restore();
    EXPECT_EQ(completed().size(), 1);
}

TEST_F(Download, FetchesARecordingAgainWhoseFileIsGone)
{
    request(jxCamera, minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    for (const bool isListed : {true, false}) {
        const Info task = completed()[0];
        ASSERT_TRUE(QFile::remove(task.dirPath + '/' + task.taskName + ".mp4"));
        // In the first round the model still lists the piece; in the second just the store knows
        // it. The missing file must be noticed in both cases.
        if (!isListed)
            replaceSession(firstUser);
        request(jxCamera, minute);
        ASSERT_EQ(open().size(), 1);
        EXPECT_TRUE(completed().isEmpty());
        ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
        expectPlayable(completed()[0]);
    }
    restore();
    // The repeated downloads must have replaced the stored row and not added others.
    EXPECT_EQ(completed().size(), 1);
}

TEST_F(Download, IsSavedAgainWhenTheOperatorHasChosenAnotherFolder)
{
    const QTemporaryDir other;
    request(jxCamera, minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    const Info former = completed()[0];
    for (int i = 0; i < 2; ++i) {
        emit core->signalCreateDownloadTask(jxCamera, former.startTime, former.endTime, other.path());
        // The first request opens a task, although the piece exists in the former folder. The
        // second finds it in the new folder and adds nothing.
        EXPECT_EQ(open().size(), i == 0);
        ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    }
    EXPECT_TRUE(completed()[0].dirPath.startsWith(other.path()));
    expectPlayable(completed()[0]);
    // The file in the former folder has to stay as it was.
    expectPlayable(former);
}

TEST_F(Download, SaysThatTheDiskIsFull)
{
    Toasts toasts;
    for (const char *camera : {ownCamera, jxCamera})
        request(camera, minute, "Gate", yesterday(), "/proc/recordings"); // a file system without free space
    ASSERT_EQ(open().size(), 2);
    toasts.take();
    const auto state = [this](int row) {
        return QtTableDelegate::stateText(open()[row], QDateTime::currentDateTime());
    };
    EXPECT_TRUE(waitFor([&] { return state(0) == "磁盘已满" && state(1) == "磁盘已满"; }));
    const QString notice = "磁盘已满，录像下载失败";
    // One notice for each task that has failed.
    EXPECT_EQ(toasts.take(), (QStringList{notice, notice}));
}

TEST_F(Download, StaysListedWhenItCannotBeSavedInAnotherFolder)
{
    const QTemporaryDir other;
    request(ownCamera, minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    const Info task = completed()[0];
    page.resetTasks(); // with the camera's token
    restore();
    // The token went with the reset, so it has to be fetched again, and that is cut off here.
    service.addFault("v1/sg/get/deviceInfo", {Fault::CutOff});
    emit core->signalCreateDownloadTask(ownCamera, task.startTime, task.endTime, other.path());
    EXPECT_EQ(boxes.texts, QStringList("The download could not be saved"));
    // The piece in the former folder must not be given up for a new one that could not be created.
    EXPECT_EQ(completed().size(), 1);
}

// Its folder is named after the whole period.
TEST_F(Download, FetchesAlsoThePartOfALongerPeriodThatAnotherFolderHas)
{
    request(ownCamera, 30 * minute);
    ASSERT_EQ(open().size(), 1);
    const Info former = open()[0];
    page.resetTasks();
    StruRecordDown row;
    row.userId = qv::GetCurUserId();
    row.taskName = former.taskName;
    row.status = Info::Completed;
    // Makes the half hour look completed: the store says so, and the empty file created below
    // keeps it from counting as gone.
    ASSERT_TRUE(Pennock::Instance()->UpdateTaskRecordDown(row));
    QFile file(former.dirPath + '/' + former.taskName + ".mp4");
    ASSERT_TRUE(QDir().mkpath(former.dirPath) && file.open(QIODevice::WriteOnly));

    request(ownCamera, 31 * minute);
    // The first piece has the same name and period as the completed one. It is fetched again
    // nevertheless, so that the folder of the 31 minutes holds both parts.
    ASSERT_EQ(open().size(), 2);
    EXPECT_EQ(open()[0].dirPath, open()[1].dirPath);
    EXPECT_TRUE(file.exists());
}

TEST_F(Download, GoesThroughTheListOnceTheServiceIsBack)
{
    playEnvironment().retryDelay = std::chrono::milliseconds(100);
    const QSignalSpy failures(core, &QvCore::signalError);
    for (const char *camera : {ownCamera, jxCamera}) {
        request(camera, minute);
        request(camera, minute, "Gate/%2", yesterday() + minute);
        ASSERT_EQ(open().size(), 2);
        // Two faults for whichever requests come next: one is cut off and the other finds the
        // service busy. Both tasks have to get through without reporting an error.
        service.addFault("*", {Fault::CutOff});
        service.addFault("*", {Fault::Busy});
        // Also ends at the first failure, so that a broken retry shows at once and not after the
        // whole wait.
        EXPECT_TRUE(waitFor([&] { return open().isEmpty() || !failures.isEmpty(); }));
        ASSERT_EQ(failures.size(), 0) << camera;
    }
}

TEST_F(Download, DoesNotWaitForOneWhoseServiceNeverResponds)
{
    // Affects the second family's task, which was requested first. The other one has to overtake
    // it.
    service.addFault("camera/playback/getLiveChannel", {Fault::CutOff, 0, 1000});
    request(jxCamera, minute);
    request(ownCamera, minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
    EXPECT_EQ(completed()[0].deviceId, ownCamera);
    EXPECT_EQ(open().size(), 1);
}

TEST_F(Download, StartsAgainWhenAFailedOneIsRequested)
{
    service.addFault("timeline/raw/list", {Fault::Code, 38004});
    request(ownCamera, minute);
    ASSERT_TRUE(waitFor([&] { return open().value(0).status == Info::Failed; }));
    // An open task is usually left alone when it is requested again, but a failed one has to start
    // anew.
    request(ownCamera, minute);
    EXPECT_TRUE(waitFor([&] { return !completed().isEmpty(); }));
}

TEST_F(Download, RefusesWhatCannotBeDownloadedAndTellsCamerasOfOneNameApart)
{
    // The period ends before it begins, and the message says that it has no recording.
    request(ownCamera, -minute);
    EXPECT_EQ(boxes.texts.last(), "所选时间段无录像");
    request("WW24012105", minute);
    EXPECT_EQ(boxes.texts.last(), "The recordings of this device cannot be downloaded");
    EXPECT_TRUE(open().isEmpty());

    request(ownCamera, minute);
    request(sameNameCamera, minute);
    ASSERT_EQ(open().size(), 2);
    // Name and period are the same for both cameras, so the second task gets its camera's serial
    // number, which keeps files and folders apart.
    EXPECT_TRUE(open()[1].taskName.startsWith("Gate%2_WW24011201-"));
    EXPECT_NE(open()[0].dirPath, open()[1].dirPath);
}

TEST_F(Download, CanBeRequestedAgainAfterTheServiceWasAway)
{
    std::shared_ptr<ModelDeviceInfo> camera;
    ASSERT_TRUE(BmsNetClient::fetchCloudIdByMacId(sameNameCamera, camera));
    const std::string cloudIds = "api/v1/branches/" + camera->branchId.toStdString() + "/cameras";
    // The first camera fails for want of its token, the other for want of its cloud id. Neither
    // may leave a task behind.
    for (const auto &[deviceId, path] :
         {std::pair(ownCamera, std::string("v1/sg/get/deviceInfo")), std::pair(sameNameCamera, cloudIds)}) {
        service.addFault(path, {Fault::CutOff});
        request(deviceId, minute);
        EXPECT_EQ(boxes.texts, QStringList("The download could not be saved")) << path;
        EXPECT_TRUE(open().isEmpty()) << "a task without a token or a cloud id can never start";
        boxes.texts.clear();

        request(deviceId, minute);
        ASSERT_TRUE(waitFor([&] { return !completed().isEmpty(); })) << path;
        expectPlayable(completed()[0]);
        // Empties the lists, so that completed() does not show the first camera's download in the
        // second round.
        page.resetTasks();
    }
}

TEST_F(Download, IsRequestedWithoutAFreezeOfTheWindow)
{
    request(ownCamera, minute);
    // Without a token the next request has to fetch one, which the fault below makes slow.
    device(ownCamera)->setDeviceToken("");
    service.addFault("v1/sg/get/deviceInfo", {Fault::Slow, 300});
    bool isHandlingEvents = false;
    // Such a timer fires once events are handled. As the test checks it right after the emit, the
    // page must have handled them while it waited for the token.
    QTimer::singleShot(0, [&] { isHandlingEvents = true; });
    emit core->signalCreateDownloadTask(ownCamera, yesterday() + minute, yesterday() + 2 * minute);
    EXPECT_TRUE(isHandlingEvents);
    EXPECT_EQ(open().size(), 2);
}

TEST_F(Download, GetsANewTokenWhenTheCamerasHasEnded)
{
    // The service does not accept this token. The task has to get a new one instead of failing.
    device(ownCamera)->setDeviceToken("ended");
    request(ownCamera, minute);
    ASSERT_TRUE(waitFor([&] { return !completed().isEmpty() || open()[0].status == Info::Failed; }));
    EXPECT_EQ(completed().size(), 1);
}

TEST_F(Download, FitsALongNameIntoTheNamesOfFilesAndFolders)
{
    // 80 * 3 = 240 bytes would fit the usual limit of 255, but both times and the ending .mp4 add
    // 34, which makes 274. The name has to be shortened, with the cameras still told apart.
    const QString name(80, QChar(0x505C)); // three bytes each
    for (const char *camera : {ownCamera, sameNameCamera, jxCamera})
        request(camera, minute, name);
    ASSERT_TRUE(waitFor([&] { return completed().size() == 3; }));
    for (const Info &task : completed())
        expectPlayable(task);
}

// The other process of the next test, with that test's service and folders.
TEST(KilledClient, DISABLED_Downloads)
{
    // The parent passes its own values under names that begin with PARENT_. They have to be in
    // place before the start-up below.
    for (const QByteArray name : {"DORVIK_DEPLOYMENT", "DORVIK_WRITABLE_FOLDER", "HOME", "XDG_DATA_HOME"})
        qputenv(name, qgetenv("PARENT_" + name));
    InitializeCurl();
    QvDataCore::Instance()->InitializePlayerSDK(0, 0);
    QvCore::Instance()->Initialize();
    Download::signIn("13800000001");
    WgtRecordDown page;
    request(ownCamera, 4 * minute);
    request(jxCamera, minute);
    // Keeps handling events, which the downloads need, until the parent kills the process.
    QTest::qWait(60000);
}

TEST_F(Download, GoesOnAfterTheClientWasKilled)
{
    service.addFault(rawFiles, {Fault::Slow, 300, 1000});
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const QString name : {"DORVIK_DEPLOYMENT", "DORVIK_WRITABLE_FOLDER", "HOME", "XDG_DATA_HOME"})
        environment.insert("PARENT_" + name, environment.value(name));
    // Whatever temporary files the killed client leaves behind then lie in this test's home
    // folder.
    environment.insert("TMPDIR", QDir::homePath());
    QProcess client;
    client.setProcessEnvironment(environment);
    client.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_also_run_disabled_tests", "--gtest_filter=KilledClient.*"});
    // Six requests are one full round of raw files, so the client is killed in the middle of its
    // work.
    ASSERT_TRUE(waitFor([&] { return requestCount(rawFiles) >= 6; })) << client.readAll().toStdString();
    client.kill();
    // The client has to be gone before this process restores the tasks that it stored.
    client.waitForFinished();

    signInAgain(firstUser);
    ASSERT_EQ(open().size(), 2);
    model->slotItemSelect(0);
    model->StartAll();
    ASSERT_TRUE(waitFor([&] { return completed().size() == 2; }));
    for (const Info &task : completed())
        expectPlayable(task);
    // The 16 raw files of four minutes, and again at most the six that were under way at the kill,
    // make 22.
    EXPECT_LE(requestCount(rawFiles), 16 + rawFilesAtOnce);
}

} // namespace
