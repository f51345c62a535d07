/*
 * Drives VideoCtrlAdapter against the test service of SessionTest and judges it from outside: by
 * its play state, by frame numbers read from the screen, by the requests that reached the service
 * and by files on disk. The fixture listens to the adapter and reduces its reports to counters,
 * which the tests poll because reports come in their own time. A test loads the camera's data,
 * starts a view or a playback, waits for the playing state and then acts. Faults must be in the
 * service before the request that they are to hit.
 */
#include "core/tests/SessionTest.h"

#include <records/JxPermissionsManager.h>
#include <video/adapters/CommandQueue.h>
#include <video/adapters/DeviceFacts.h>
#include <video/adapters/VideoCtrlSingleAdapter.h>
#include <video/controllers/PlayEnvironment.h>

#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>

#include <QDir>
#include <QImage>
#include <QProcess>
#include <QUrlQuery>

namespace {

// A window with the real player, on the testbed's cameras of families 2 and 3.
class SecondFamilyPlay : public SessionTest, public VideoPlayerListener
{
protected:
    SecondFamilyPlay()
    {
        JxPermissionsManager::Instance()->userId = 501;
        // SDL's disk driver writes the samples to a file instead of a sound card, so whether that
        // file exists tells a test whether sound has been opened.
        qputenv("SDL_AUDIODRIVER", "disk");
        qputenv("SDL_DISKAUDIOFILE", soundFile.toUtf8());
        adapter.addListener(this);
        for (const int mode : {VIDEO_MODE_LIVE, VIDEO_MODE_PLAYBACK})
            adapter.setPlayWindows(mode, {0, window});
    }

    // Not in the destructor: reports may still arrive.
    void TearDown() override
    {
        // Shut down while still listening, so that the last reports have a receiver. The wait for
        // the queues comes last, because the members that late work may touch go away with the
        // fixture.
        adapter.shutDown();
        adapter.removeListener(this);
        CommandQueue::joinClosed(std::chrono::seconds(30));
    }

    void updateVideoQuality(VIDEO_QUALITY, bool success, int) override { (success ? changes : refusals)++; }
    void updateRecordStatus(QvBoolean, QvStatus status, int) override { refusals += status != 0; }
    void updatePlaybackRecordStatus(QvBoolean, QvStatus status, int) override { refusals += status != 0; }
    void reportSlowLine(int) override { ++slowLines; }
    // Loading at a start would count too, hence a test that looks for interruptions sets the
    // counter to 0 once the playback runs.
    void updatePlaybackStatus(PLAY_STATUS_E status, QVariant, int) override { stops += status == PLAY_STATUS_LOADING; }
    void openRecordFile(QString video, QString thumbnail, int) override { recording = QStringList{video, thumbnail}; }

    void playLive(const QString &id, int family)
    {
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        adapter.startPreview(id);
        ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING));
    }

    // Polls the state, so a status that comes and goes between two polls can be missed. After a
    // timeout the state is read anew for the message.
    testing::AssertionResult reaches(int mode, PLAY_STATUS_E status)
    {
        if (waitFor([&] { return adapter.playState(mode).controls.playStatus == status; }))
            return testing::AssertionSuccess();
        const PlayState state = adapter.playState(mode);
        return testing::AssertionFailure() << "status " << state.controls.playStatus << ", code " << state.errorCode;
    }

    bool showsMovingPicture()
    {
        // The -1 put in beforehand keeps such a reading from counting as a picture. A size above 5
        // thus takes five different frame numbers.
        QSet<int> frames{-1};
        return waitFor([&] { return (frames << screen.frameNumber(window)).size() > 5; });
    }

    // How long the playback takes for so many milliseconds of the recording.
    qint64 playTimeOf(qint64 length)
    {
        QElapsedTimer timer;
        timer.start();
        // Counted from the present position: 12000 ms of recording at fourfold speed should give
        // about 3000.
        const qint64 end = adapter.currentPlaybackTime() + length;
        EXPECT_TRUE(waitFor([&] { return adapter.currentPlaybackTime() >= end; }));
        return timer.elapsed();
    }

    void playsPausesAndResumes(const QDateTime &time)
    {
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
        EXPECT_TRUE(showsMovingPicture());
        adapter.pausePlayback();
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PAUSED));
        adapter.resumePlayback();
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
        EXPECT_TRUE(showsMovingPicture());
        // A minute either way allows for the time that the checks above took, yet a seek by 3600 s
        // that had no effect would be 3'600'000 ms off and fail.
        EXPECT_LT(std::abs(adapter.currentPlaybackTime() - time.toMSecsSinceEpoch()), 60'000);
    }

    const QString soundFile = QDir::homePath() + "/sound.pcm"; // written from each opening of the sound device on
    SharedValue<QStringList> recording;                        // the last one's video and thumbnail
    std::atomic<int> changes{0}, refusals{0}, slowLines{0}, stops{0};

    // The order matters: the window comes from the screen, and the adapter, declared after both,
    // is destroyed before them.
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);
    VideoCtrlAdapter adapter{0};
    const QDateTime yesterdayNoon{QDate::currentDate().addDays(-1), QTime(12, 20)};
};

} // namespace

TEST_F(SecondFamilyPlay, ShowsOneLiveCameraAfterAnother)
{
    for (const auto &[id, family] : {std::pair{"WW24011107", 3}, {"WW24014004", 3}, {"WW24011304", 2}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        adapter.attachDevice(id);
        adapter.startPreview(id);
        ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING));
        adapter.setVolume(50, VIDEO_MODE_LIVE);
        EXPECT_TRUE(showsMovingPicture());

        const QString file = QString::fromStdString(os::writableFolder() + "/" + id + ".jpg");
        adapter.screenShot(file, VIDEO_MODE_LIVE);
        // The picture may be saved after the call has returned. As long as there is no file,
        // QImage gives a null image of size 0x0 and the poll goes on.
        EXPECT_TRUE(waitFor([&] { return QImage(file).size() == QSize(640, 360); }));
    }
    EXPECT_EQ(requestCount("iot/zeddon/raw"), 1);
}

TEST_F(SecondFamilyPlay, ReportsALineThatIsTooSlow)
{
    service.addFault("live/WW24011107.flv", {Fault::Late, 6000});
    playLive("WW24011107", 3);
    EXPECT_TRUE(waitFor([&] { return slowLines == 1; }));
    EXPECT_TRUE(showsMovingPicture());
}

TEST_F(SecondFamilyPlay, DoesNotReconnectWhenThePictureIsBack)
{
    service.addFault("live/WW24011107.flv", {Fault::Stall, 15000});
    playLive("WW24011107", 3);
    // Counted once the video plays. If the number is the same after the stall, the picture came
    // back without a new address being asked for.
    const int addresses = requestCount("dcs/device/getLiveAddress");
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_FAILED));
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING));
    EXPECT_EQ(requestCount("dcs/device/getLiveAddress"), addresses);
}

TEST_F(SecondFamilyPlay, PlaysCloudRecordings)
{
    for (const auto &[id, family] : {std::pair{"WW24014004", 3}, {"WW24011304", 2}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        adapter.startPlayback(id, yesterdayNoon, true);
        playsPausesAndResumes(yesterdayNoon);
    }
}

TEST_F(SecondFamilyPlay, PlaysARecordingFromBeforeTheProtectionWasTurnedOff)
{
    const auto protect = [this](const char *isOn) {
        service.changeCamera("WW24014004", R"({"configuration":{"channels":{"0":{"video_encoding":{"encrypt":)" +
                                               std::string(isOn) + "}}}}}");
    };
    const char playlist[] = "camera/playback/postPlayListS";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24014004", "branch", 3));
    protect("false");
    // Holds the playlist back for a second. In that gap, after the request has been counted, the
    // setting is switched, so the player begins with an unprotected camera and then receives
    // protected data.
    service.addFault(playlist, {Fault::Slow, 1000});
    adapter.startPlayback("WW24014004", yesterdayNoon, true);
    ASSERT_TRUE(waitFor([&] { return requestCount(playlist) > 0; }));
    protect("true"); // the service protects what it sends by the present setting
    EXPECT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
}

TEST_F(SecondFamilyPlay, GoesOnWithARecordingAfterAShortOutage)
{
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24011107", "branch", 3));
    adapter.startPlayback("WW24011107", yesterdayNoon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    adapter.setPlaybackSpeed(VIDEO_SPEED_FOURFOLD);
    service.pause();
    QTest::qWait(8000); // what is buffered lasts for 7 seconds
    service.resume();
    playTimeOf(20'000);
    // Playing on from the gap stays near the start, whereas a jump far ahead would pass the two
    // minutes.
    EXPECT_LT(adapter.currentPlaybackTime() - yesterdayNoon.toMSecsSinceEpoch(), 120'000);
}

// Family 2 has a file for each minute, family 3 one for each hour.
TEST_F(SecondFamilyPlay, GoesFromFileToFileWithoutAStop)
{
    service.setDistance(std::chrono::milliseconds(100));
    // 12:20 plus 40 minutes is 13:00, the end of an hour file. Family 3 thus plays from 12:59:50
    // to past 13:00:05, and family 2 from 12:20:00 to past 12:20:15.
    const QDateTime hour = yesterdayNoon.addSecs(40 * 60);
    for (const auto &[id, family, fileEnd] :
         {std::tuple("WW24014004", 3, hour), {"WW24013104", 2, yesterdayNoon.addSecs(10)}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        adapter.startPlayback(id, fileEnd.addSecs(-10), true);
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
        adapter.setPlaybackSpeed(VIDEO_SPEED_FOURFOLD);
        adapter.startRecord(VIDEO_MODE_PLAYBACK);
        stops = 0;
        const qint64 end = fileEnd.addSecs(5).toMSecsSinceEpoch();
        // A stop ends the wait too, so that a failure shows at once and not after the whole
        // timeout.
        ASSERT_TRUE(waitFor([&] { return adapter.currentPlaybackTime() > end || stops > 0; }));
        EXPECT_LT(adapter.currentPlaybackTime(), end + 10'000);
        EXPECT_EQ(stops, 0);

        recording = QStringList();
        adapter.stopRecord(VIDEO_MODE_PLAYBACK);
        ASSERT_TRUE(waitFor([&] { return !recording.isEmpty(); }));
        const QFileInfo file(recording.get()[0]);
        // The recording runs across the change of files and must still be a single mp4. It is
        // removed below, so that it is not counted in the next camera's round.
        EXPECT_EQ(file.dir().entryList({"*.mp4"}).size(), 1);
        QFile::remove(file.filePath());
        adapter.stopPlayback();
    }
}

TEST_F(SecondFamilyPlay, LeavesOutWhatTheStorageNeverSends)
{
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24011107", "branch", 3));
    // The pieces are named by their second; this one is due 40 s after the start. Busy for 1000
    // requests outlasts the repeats, so the piece stays away for good.
    const qint64 missing = yesterdayNoon.toSecsSinceEpoch() + 40;
    service.addFault("pieces/WW24011107/" + std::to_string(missing) + ".ts", {Fault::Busy, 0, 1000});
    adapter.startPlayback("WW24011107", yesterdayNoon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    adapter.setPlaybackSpeed(VIDEO_SPEED_FOURFOLD);
    EXPECT_TRUE(waitFor([&] { return adapter.currentPlaybackTime() > (missing + 20) * 1000; }));
}

TEST_F(SecondFamilyPlay, PlaysTheMemoryCard)
{
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24011107", "branch", 3));
    adapter.startPlayback("WW24011107", yesterdayNoon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    adapter.switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_TRUE(waitFor([&] { return requestCount("card/WW24011107.flv") > 0; }));
    adapter.seekPlayback(yesterdayNoon.addSecs(3600));
    // A seek on the card opens the stream anew. Waiting for that second request keeps the checks
    // below from passing on the playing state of before the seek.
    ASSERT_TRUE(waitFor([&] { return requestCount("card/WW24011107.flv") > 1; }));
    playsPausesAndResumes(yesterdayNoon.addSecs(3600));

    adapter.stopPlayback();
    EXPECT_TRUE(waitFor([&] { return requestCount("dcs/device/closeTFLiveTransfer") > 0; }));
}

TEST_F(SecondFamilyPlay, KeepsAStreamAliveAlsoWhenARequestGetsLost)
{
    const char keepLive[] = "dcs/device/keepLiveAddress", keepCard[] = "dcs/device/keepTFLiveAddress";
    // The first request of each kind is cut off. As keepAlive is called once for each, a count of
    // 2 means that the lost one was sent again.
    service.addFault(keepLive, {Fault::CutOff});
    service.addFault(keepCard, {Fault::CutOff});
    playLive("WW24011107", 3);
    adapter.keepAlive();
    EXPECT_TRUE(waitFor([&] { return requestCount(keepLive) == 2; }));

    storeTimelineType("WW24011107", VIEW_TIMELINE_SD_CARD);
    adapter.startPlayback("WW24011107", yesterdayNoon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    adapter.keepAlive();
    EXPECT_TRUE(waitFor([&] { return requestCount(keepCard) == 2; }));
}

TEST_F(SecondFamilyPlay, KeepsAPanelsStreamAlive)
{
    // Unlike above, nobody calls keepAlive: the panel's own heartbeat has to renew the stream,
    // with a short interval here to reach six renewals soon.
    playEnvironment().heartbeatInterval = std::chrono::seconds(1);
    service.setStreamLease(3);
    VideoCtrlSingleAdapter panel(-1);
    panel.setPlayWindows(VIDEO_MODE_LIVE, {0, window});
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24011107", "branch", 3));
    panel.startPreview("WW24011107");
    ASSERT_TRUE(waitFor([&] { return requestCount("dcs/device/keepLiveAddress") == 6; }));
    EXPECT_TRUE(showsMovingPicture());
    // One request for the stream: the picture moves because the first one was kept, not because
    // another was opened.
    EXPECT_EQ(requestCount("live/WW24011107.flv"), 1);
}

TEST_F(SecondFamilyPlay, SteersTheCameraAndEndsTheMoveWithTheView)
{
    // Joins three parameters of each request, so action start, direction 3 and ctrlType 1 become
    // "start31".
    const auto moves = [this] {
        QStringList found;
        for (const testbed::Request &request : service.requests("dcs/device/ptzControl")) {
            const QUrlQuery query(QString::fromStdString(request.query));
            found << query.queryItemValue("action") + query.queryItemValue("direction") +
                         query.queryItemValue("ctrlType");
        }
        return found;
    };
    playLive("WW24011107", 3);
    adapter.changePtz(PTZ_LEFT, true, false);
    // The release names no direction, yet the stop must carry that of the start, left.
    adapter.changePtz(PTZ_NONE, false, false); // released in the middle of the pad
    adapter.changePtz(PTZ_UP, true, true);     // a click
    ASSERT_TRUE(waitFor([&] { return moves().size() == 3; }));
    adapter.stopPreview();

    playLive("WW24011107", 3);
    adapter.changePtz(PTZ_DOWN, true, false);
    ASSERT_TRUE(waitFor([&] { return moves().size() == 4; }));
    adapter.stopPreview();
    // No release was sent, so this fifth request comes from stopPreview. The earlier stopPreview
    // adds none, as the click had left no move open.
    ASSERT_TRUE(waitFor([&] { return moves().size() == 5; }));
    EXPECT_EQ(moves(), (QStringList{"start31", "stop31", "start10", "start21", "stop21"}));
}

TEST_F(SecondFamilyPlay, DoesNotLeaveTheCameraTurningWhenTheStopGetsLost)
{
    const char ptz[] = "dcs/device/ptzControl";
    // Faults are used up in order: the first takes the start and delays it by 0 ms, the second
    // cuts off the stop. The third request is then the repeated stop.
    service.addFault(ptz, {Fault::Slow, 0}); // the start arrives
    service.addFault(ptz, {Fault::CutOff});
    playLive("WW24011107", 3);
    adapter.changePtz(PTZ_LEFT, true, false);
    adapter.changePtz(PTZ_LEFT, false, false);
    ASSERT_TRUE(waitFor([&] { return requestCount(ptz) == 3; }));
    EXPECT_NE(service.requests(ptz)[2].query.find("action=stop"), std::string::npos);
}

TEST_F(SecondFamilyPlay, ASilentServiceForItsCommandsDoesNotHoldUpThePlayer)
{
    // Up to nine commands get their answer 8 s late. Opening the second camera must take less than
    // one such delay, so it cannot have waited for them.
    service.addFault("dcs/device/ptzControl", {Fault::Slow, 8000, 9});
    playLive("WW24011107", 3);
    QElapsedTimer elapsed;
    elapsed.start();
    adapter.changePtz(PTZ_LEFT, true, false);
    adapter.changePtz(PTZ_LEFT, false, false);
    adapter.changePtz(PTZ_UP, true, true);
    playLive("WW24011304", 2);
    EXPECT_LT(elapsed.elapsed(), 8000);
}

TEST_F(SecondFamilyPlay, ShowsTheQualityThatTheCameraHasAccepted)
{
    const auto quality = [this] { return adapter.playState(VIDEO_MODE_LIVE).controls.quality; };
    playLive("WW24011107", 3);
    EXPECT_TRUE(adapter.playState(VIDEO_MODE_LIVE).qualities.contains(VIDEO_QUALITY_SD));
    adapter.setVideoQuality(VIDEO_QUALITY_SD);
    ASSERT_TRUE(waitFor([&] { return changes == 1; }));
    EXPECT_EQ(quality(), VIDEO_QUALITY_SD);

    service.addFault("dcs/device/setConfig", {Fault::Code, 77});
    adapter.setVideoQuality(VIDEO_QUALITY_HD);
    ASSERT_TRUE(waitFor([&] { return refusals == 1; }));
    EXPECT_EQ(quality(), VIDEO_QUALITY_SD);

    adapter.stopPreview();
    playLive("WW24011107", 3);
    EXPECT_EQ(quality(), VIDEO_QUALITY_SD);
}

TEST_F(SecondFamilyPlay, RecordsLiveViewAndPlaybackUntilTheStreamEnds)
{
    constexpr int shortestRecording = 10; // seconds, as in the toolbar
    for (const int mode : {VIDEO_MODE_LIVE, VIDEO_MODE_PLAYBACK}) {
        SCOPED_TRACE(mode);
        if (mode == VIDEO_MODE_LIVE) {
            playLive("WW24011304", 2);
        } else {
            ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24014004", "branch", 3));
            adapter.startPlayback("WW24014004", yesterdayNoon, true);
            ASSERT_TRUE(reaches(mode, PLAY_STATUS_PLAYING));
        }
        recording = QStringList();
        adapter.startRecord(mode);
        ASSERT_TRUE(waitFor([&] { return adapter.recordSeconds(mode) >= shortestRecording || refusals > 0; }));
        // Nobody calls stopRecord: the end of the stream, by stopping the view or by a seek, has
        // to finish the file.
        mode == VIDEO_MODE_LIVE ? adapter.stopPreview() : adapter.seekPlayback(yesterdayNoon.addSecs(3600));
        ASSERT_TRUE(waitFor([&] { return !recording.isEmpty() || refusals > 0; }));
        ASSERT_EQ(refusals, 0);

        const QStringList files = recording;
        EXPECT_EQ(QImage(files[1]).size(), QSize(640, 360));
        // Decodes the whole file to nowhere; -xerror turns a decoding error into a non-zero exit
        // code. A missing ffmpeg fails as well, since execute then returns -2.
        EXPECT_EQ(
            QProcess::execute("ffmpeg", {"-nostdin", "-v", "error", "-xerror", "-i", files[0], "-f", "null", "-"}), 0);
    }
}

TEST_F(SecondFamilyPlay, FastPlaybackIsSilentAndOutlastsASeek)
{
    constexpr int recorded = 12000, limit = 9000; // 3 s at fourfold speed
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24011107", "branch", 3));
    adapter.startPlayback("WW24011107", yesterdayNoon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    adapter.setVolume(50, VIDEO_MODE_PLAYBACK);
    EXPECT_TRUE(waitFor([&] { return QFile::exists(soundFile); }));

    adapter.setPlaybackSpeed(VIDEO_SPEED_FOURFOLD);
    EXPECT_LT(playTimeOf(recorded), limit);
    // Removed while the fast playback runs, so a file found later would come from a new opening of
    // the sound device.
    QFile::remove(soundFile);
    adapter.seekPlayback(yesterdayNoon.addSecs(3600));
    // Without this wait playTimeOf could start from the position before the seek, and the jump
    // itself would cover the 12 s.
    ASSERT_TRUE(
        waitFor([&] { return adapter.currentPlaybackTime() > yesterdayNoon.addSecs(3600).toMSecsSinceEpoch(); }));
    EXPECT_LT(playTimeOf(recorded), limit);
    EXPECT_FALSE(QFile::exists(soundFile));

    adapter.setPlaybackSpeed(VIDEO_SPEED_NORMAL);
    EXPECT_TRUE(waitFor([&] { return QFile::exists(soundFile); }));
}
