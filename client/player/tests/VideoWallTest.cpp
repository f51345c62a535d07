/*
 * Plays live views and recordings through the real video manager and follows them from its
 * reported state to the picture on the screen. A test attaches a camera or starts a playback, then
 * polls the adapter's play state, the frame numbers of the window and the relay's connections.
 * Faults queued at the relay or the service force retries, lost connections and refused tokens.
 * The manager is one instance shared by the tests, so the fixture sets it up and shuts it down
 * around each.
 */
#include "globals/GlobalObj.h"
#include "player/tests/PlayerTest.h"
#include "streams/GbSubscription.h"
#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlAdapter.h"

#include <QProcess>

namespace {

// The video manager with its real controllers, playing in window 0.
class VideoWall : public PlayerTest
{
protected:
    void SetUp() override
    {
        GlobalObj::Instance()->InitTables();
        manager.initAdapters();
        // Live view and playback draw into the same window, so showsMovingPicture() serves both
        // modes.
        for (const int mode : {VIDEO_MODE_LIVE, VIDEO_MODE_PLAYBACK})
            adapter().setPlayWindows(mode, {window, window});
    }

    // Shuts the manager down while the screen with its window, a member of the base class, still
    // exists.
    ~VideoWall() override { manager.shutDown(); }

    VideoCtrlAdapter &adapter() { return *manager.getVideoCtrlAdapter(0); }

    void playLive(const char *camera)
    {
        ASSERT_EQ(manager.attachDevice(camera, 0), 0);
        manager.setWindowDevice(camera, VIDEO_MODE_LIVE, 0);
        manager.restartPreview(0);
    }

    testing::AssertionResult reaches(int mode, PLAY_STATUS_E status)
    {
        if (waitFor([&] { return adapter().playState(mode).controls.playStatus == status; }))
            return testing::AssertionSuccess();
        // Read again after the wait, so the message shows the state that was reached instead of
        // the expected one.
        const PlayState state = adapter().playState(mode);
        return testing::AssertionFailure() << "status " << state.controls.playStatus << ", code " << state.errorCode;
    }

    bool showsMovingPicture()
    {
        // Four frame numbers besides the initial -1 are needed.
        QSet<int> frames{-1};
        return waitFor([&] { return (frames << screen.frameNumber(window)).size() > 4; });
    }

    bool playsRecordingAt(const QDateTime &time)
    {
        return waitFor([&] {
                   const PlayState state = adapter().playState(VIDEO_MODE_PLAYBACK);
                   const qint64 played = state.position - time.toMSecsSinceEpoch();
                   // The position must have passed the requested time by less than a minute. Being
                   // strictly greater than 0, it shows that playback has moved on and not merely
                   // taken over the target.
                   return state.controls.playStatus == PLAY_STATUS_PLAYING && played > 0 && played < 60000;
               }) &&
               showsMovingPicture();
    }

    // A token ends some time after the last live view.
    void endToken(const char *camera)
    {
        // A changed token marks the stored detail as invalid. Writing the same detail back through
        // setDetail() makes it valid again, so the client goes on using the ended token as if it
        // were current.
        device(camera)->setDeviceToken("ended");
        const Qv_DEVICE_INFO info = device(camera)->GetDeviceInfo();
        device(camera)->setDetail(info.detail, info.abilities);
    }

    VideoManager &manager = *VideoManager::Instance();
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);
};

} // namespace

TEST_F(VideoWall, PlaysOneCameraAfterAnother)
{
    for (const char *camera : {ownCamera, nationalCamera}) {
        playLive(camera);
        ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING)) << camera;
        EXPECT_TRUE(showsMovingPicture());
        EXPECT_EQ(relay.viewerCount(camera), 1);
    }
    // Moving the window to the second camera must also release the first one's connection.
    EXPECT_TRUE(waitFor([&] { return relay.connectionCount(ownCamera) == 0; }));
}

TEST_F(VideoWall, ShowsTheRetriesAndTheErrorOfASilentCamera)
{
    // Must come before playLive(), since the setting has to be in place before the first player is
    // made.
    setPlayTimeout(1);
    // One fault silences one connection. With three of them the retries fail too, and the state
    // goes from retrying to failed.
    for (int connection = 0; connection < 3; ++connection)
        relay.addFault(ownCamera, {StreamFault::NoMedia});
    playLive(ownCamera);
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_RETRYING));
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_FAILED));
    EXPECT_EQ(adapter().playState(VIDEO_MODE_LIVE).errorCode, PLAY_ERROR_ENGINE_BASE + 60007);
}

TEST_F(VideoWall, ARecordingGoesOnAfterAReconnect)
{
    setPlayTimeout(2);
    playLive(ownCamera);
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING));
    adapter().startRecord(VIDEO_MODE_LIVE);
    const auto recordedSeconds = [&] { return adapter().recordSeconds(VIDEO_MODE_LIVE); };
    ASSERT_TRUE(waitFor([&] { return recordedSeconds() >= 2; }));
    relay.addFault(ownCamera, {StreamFault::NoMedia});
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_RETRYING));
    const int beforeLoss = recordedSeconds();
    // The count is read during the retry, so three more seconds can only come from a recording
    // that goes on after the reconnect.
    ASSERT_TRUE(waitFor([&] { return recordedSeconds() >= beforeLoss + 3; }));
    adapter().stopRecord(VIDEO_MODE_LIVE);
    // Stopping takes a while; the files are read only once the recording has ended.
    ASSERT_TRUE(waitFor([&] { return !adapter().isRecording(VIDEO_MODE_LIVE); }));

    const QDir folder(recordFolder());
    const QStringList files = folder.entryList({"*.mp4"});
    // One file from before the loss and one from after it.
    EXPECT_GE(files.size(), 2); // a slow computer may change the quality after the recording has begun: one file more
    for (const QString &file : files)
        EXPECT_EQ(
            QProcess::execute("ffmpeg", {"-v", "error", "-xerror", "-i", folder.filePath(file), "-f", "null", "-"}), 0);
}

TEST_F(VideoWall, ComesBackWhenTheRelayIsLostAfterTheCamerasTokenHasEnded)
{
    playLive(ownCamera);
    ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING));
    GBDeviceExt ended;
    ended.subscribeToken = device(ownCamera)->getToken().toStdString();
    ended.subscribeId = "wren-willow-cameras";
    gbstream::stop(ended); // ends any token
    // Makes sure that the token has really ended; otherwise the reconnect below would prove
    // nothing.
    ASSERT_FALSE(service.isSignedIn(ended.subscribeId, ended.subscribeToken));
    const auto connects = [this] { return relay.frames(ownCamera, RelayFrame::Connect).size(); };
    // Counted before the cut, so that the wait below sees a new connection and not the first one.
    const std::size_t former = connects();
    relay.addFault(ownCamera, {StreamFault::Cut});
    ASSERT_TRUE(waitFor([&] { return connects() > former; }));
    EXPECT_TRUE(QTest::qWaitFor([&] { return relay.viewerCount(ownCamera) == 1; }, 25000));
    EXPECT_TRUE(showsMovingPicture());
}

TEST_F(VideoWall, PlaysOnAfterTheCamerasTokenHasEnded)
{
    // Noon yesterday at UTC+8, which is 04:00 UTC.
    const QDateTime noon(QDate::currentDate().addDays(-1), {12, 0}, Qt::OffsetFromUTC, 8 * 3600);
    manager.startPlayback(ownCamera, noon, true);
    ASSERT_TRUE(playsRecordingAt(noon));
    endToken(ownCamera);
    // The refused list makes the first seek fail. The fault is used up by then, so the same seek
    // succeeds the second time without a restart of the playback.
    service.addFault("timeline/raw/list", {testbed::Fault::WrongToken});
    manager.playbackSeek(noon.addSecs(600), true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_FAILED));
    const int code = adapter().playState(VIDEO_MODE_PLAYBACK).errorCode;
    EXPECT_EQ(GlobalObj::Instance()->GetPlayErrorText(code), "No video data received") << code;
    manager.playbackSeek(noon.addSecs(600), true);
    EXPECT_TRUE(playsRecordingAt(noon.addSecs(600)));
}

TEST_F(VideoWall, PlaysTheMemoryCardAfterTheCamerasTokenHasEnded)
{
    const QDateTime noon(QDate::currentDate().addDays(-1), {12, 0}, Qt::OffsetFromUTC, 8 * 3600);
    record(ownCamera);
    endToken(ownCamera);
    // Stored before the playback starts, so that it opens on the memory card at once.
    storeTimelineType(ownCamera, VIEW_TIMELINE_SD_CARD);
    manager.startPlayback(ownCamera, noon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    EXPECT_TRUE(playsRecordingAt(noon));
}

TEST_F(VideoWall, PlaysAndSeeksInTheCloudAndOnTheMemoryCard)
{
    // Noon on the camera's clock, so that all times lie in one day.
    const QDateTime noon(QDate::currentDate().addDays(-1), {12, 0}, Qt::OffsetFromUTC, 8 * 3600);
    manager.startPlayback(ownCamera, noon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    ASSERT_TRUE(playsRecordingAt(noon));
    adapter().pausePlayback();
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PAUSED));
    // Seeking out of a pause must start playing again, at 12:10.
    manager.playbackSeek(noon.addSecs(600), true);
    ASSERT_TRUE(playsRecordingAt(noon.addSecs(600)));
    // Cloud recordings do not come through the relay; the memory card does, as the viewer count
    // after the switch shows.
    EXPECT_EQ(relay.connectionCount(ownCamera), 0);

    adapter().switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_TRUE(waitFor([&] { return relay.viewerCount(ownCamera) == 1; }));
    // The switch keeps the position: the card goes on from 12:10.
    ASSERT_TRUE(playsRecordingAt(noon.addSecs(600)));

    // The card has a section for every half hour; playback goes on with the next one.
    manager.playbackSeek(noon.addSecs(45 * 60 - 2), true);
    ASSERT_TRUE(playsRecordingAt(noon.addSecs(45 * 60)));

    // It also goes on with what has been recorded since its list was loaded.
    const QDateTime now = QDateTime::currentDateTime().addSecs(-4 * 60); // by the camera's clock
    manager.startPlayback(ownCamera, now.addSecs(-5), true);
    // From 5 seconds before to more than 3 seconds after the chosen time: over 8 seconds of
    // recording must have played.
    ASSERT_TRUE(playsRecordingAt(now.addSecs(3)));
}
