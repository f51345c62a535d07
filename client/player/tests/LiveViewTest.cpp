/*
 * Runs the live view of a player against a relay and a cloud service that the fixture controls,
 * and judges it by the states it reports, the picture in its window and the connections and
 * requests counted at the other end. A test builds a TestPlayer from a camera record, starts it
 * and waits for a state or a moving picture before it disturbs anything. Disturbances are faults
 * added to the relay or the service, so their place matters: before the start they hit the first
 * connection or request, after the first frame a stream that already runs. Timeouts and session
 * lengths are set before the player exists.
 */
#include "player/tests/PlayerTest.h"
#include "restmgr/SessionRenewal.h"

#include <QImage>
#include <QProcess>
#include <QTemporaryDir>

#include <deque>

using LiveView = PlayerTest;

// The same steps run for both cameras, and every pass has to give back its session and its
// connection before the next one starts.
TEST_F(LiveView, ShowsACameraOfEitherFamilyAndLeavesNothingBehind)
{
    for (const char *camera : {ownCamera, nationalCamera}) {
        SCOPED_TRACE(camera);
        TestPlayer view(screen, record(camera));
        view.playLive();
        for (const int state : {ZDR_STATE_PREPARED, ZDR_STATE_PLAYING, ZDR_STATE_FIRST_FRAME})
            ASSERT_TRUE(view.reaches(state));
        ASSERT_TRUE(view.showsMovingPicture());
        const QDateTime cameraTime = QDateTime::currentDateTime().addSecs(-4 * 60); // its clock is slow
        // The reported time is that of the camera, which is 240 seconds behind. With a tolerance
        // of 10 seconds, a player that returned the time of this computer would fail.
        EXPECT_NEAR(qv::GetCurrentPlaybackTime(view.controller), cameraTime.toMSecsSinceEpoch(), 10000);

        view.destroy();
        // A wanted end is not reported as a stop; that state is left to playback that gave up.
        EXPECT_TRUE(view.reports(ZDR_STATE_STOPPED).empty());
        EXPECT_FALSE(sessions.FindSession(ZdrSessionManager::KeyOf(view.device)));
        // The relay may notice the closed connection a little later than destroy() returns, so
        // this is polled and not read once.
        EXPECT_TRUE(waitFor([&] { return relay.connectionCount(camera) == 0; }));
    }
    // Every wake-up through the cloud needs its own stop request. Comparing the two counts holds
    // however many wake-ups there were.
    EXPECT_EQ(requestCount("gb/device/media/stop"), requestCount("gb/device/media/play"));
}

TEST_F(LiveView, WritesSnapshotsAndRecordings)
{
    // Declared before the player and therefore destroyed after it, so the folder still exists
    // while the player shuts down.
    const QTemporaryDir folder;
    const QString image = folder.filePath("a.jpg"), video = folder.filePath("a.mp4");
    TestPlayer view(screen, record(ownCamera));
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());
    ASSERT_TRUE(qv::GetPlayerOpenGLSnapshot(view.controller, qPrintable(image), nullptr));
    // A missing or unreadable file gives a null image with the size 0 x 0, so this also proves
    // that a valid picture was written.
    EXPECT_EQ(QImage(image).size(), QSize(640, 360));

    // The callback has no captures and ignores its context pointer, so it can reach the value only
    // because it is static.
    static std::atomic<int> recordedMs{0};
    qv::SetRecordCallback(
        view.controller, [](std::string, int value, void *) { recordedMs = value; }, &view);
    ASSERT_TRUE(qv::StartRecord(view.controller, qPrintable(video)));
    ASSERT_TRUE(waitFor([] { return recordedMs >= 2000; }));
    ASSERT_TRUE(qv::StopRecord(view.controller));
    // Decodes the whole recording and throws the result away. With -xerror a damaged file gives an
    // exit code other than 0, and execute() returns a negative value if ffmpeg cannot be started.
    // The recording has to be stopped first, or the file may be incomplete.
    EXPECT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-xerror", "-i", video, "-f", "null", "-"}), 0);
}

TEST_F(LiveView, GoesOnWhileTheSessionIsRenewed)
{
    // The spy has to listen before the renewal starts, or the count could miss the first one.
    const QSignalSpy renewals(SessionRenewal::Instance(), &SessionRenewal::tokenReplaced);
    service.setSessionLength(6);
    signIn(firstUser);
    SessionRenewal::Instance()->start();
    TestPlayer view(screen, record(ownCamera));
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());

    const auto connects = [&] { return relay.frames(ownCamera, RelayFrame::Connect).size(); };
    const size_t connectsOfTheStart = connects();
    // Four renewals at half a session each cover two full lengths: with 6 that is 4 x 3 = 12. The
    // token that the player started with has ended by then.
    const int twoSessions = renewals.count() + 4; // each is renewed after half of its time
    ASSERT_TRUE(waitFor([&] { return renewals.count() >= twoSessions; }));
    EXPECT_TRUE(view.showsMovingPicture());
    // A quick reconnect might leave the picture moving, so the connects are counted as well.
    EXPECT_EQ(connects(), connectsOfTheStart);
    EXPECT_TRUE(view.reports(ZDR_STATE_RETRYING).empty());
}

TEST_F(LiveView, IsRetriedTwiceWhileTheCameraIsSilent)
{
    setPlayTimeout(1);
    // One fault for each connection: the first start and the two retries. The third failure ends
    // in the stopped state.
    for (int connection = 0; connection < 3; ++connection)
        relay.addFault(ownCamera, {StreamFault::NoMedia});
    TestPlayer view(screen, record(ownCamera));
    view.playLive();
    ASSERT_TRUE(view.reaches(ZDR_STATE_STOPPED));
    EXPECT_EQ(view.reports(ZDR_STATE_RETRYING).size(), 2u);
    EXPECT_EQ(view.reports(ZDR_STATE_STOPPED)[0].code, 60007);
    EXPECT_TRUE(view.reports(ZDR_STATE_FIRST_FRAME).empty());
}

TEST_F(LiveView, ComesBackMoreOftenThanTheRetryLimitWhenEachRetrySucceeds)
{
    setPlayTimeout(3);
    TestPlayer view(screen, record(ownCamera));
    view.playLive();
    // The number of failures is also the occurrence to wait for: pass 2 waits for the second first
    // frame, then for the second retry. Three failures are more than the two retries allowed to a
    // silent camera, so a success has to start the count again.
    for (std::size_t failures = 1; failures <= 3; ++failures) {
        ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME, failures));
        relay.addFault(ownCamera, {StreamFault::NoMedia});
        ASSERT_TRUE(view.reaches(ZDR_STATE_RETRYING, failures));
    }
    EXPECT_TRUE(view.showsMovingPicture());
    EXPECT_TRUE(view.reports(ZDR_STATE_STOPPED).empty());
}

TEST_F(LiveView, KeepsItsPictureInAnotherSizeWhileItReconnects)
{
    setPlayTimeout(1);
    TestPlayer view(screen, record(ownCamera));
    view.playLive();
    ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
    // The faults outlast the first reconnect, so that no new picture can arrive while the window
    // changes.
    for (int connection = 0; connection < 3; ++connection)
        relay.addFault(ownCamera, {StreamFault::NoMedia});
    ASSERT_TRUE(view.reaches(ZDR_STATE_RETRYING));
    // Hiding, resizing and showing the window force it to be drawn again, here in an odd size.
    screen.setVisible(view.window, false);
    screen.resize(view.window, 961, 541);
    screen.setVisible(view.window, true);
    EXPECT_TRUE(waitFor([&] { return view.frame() >= 0; }));
    // Still one first frame, so the picture seen above is the kept one and not one from a new
    // connection.
    EXPECT_EQ(view.reports(ZDR_STATE_FIRST_FRAME).size(), 1u);
}

TEST_F(LiveView, ComesBackWhenTheRelayCutsTheLink)
{
    TestPlayer view(screen, record(ownCamera));
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());
    relay.addFault(ownCamera, {StreamFault::Cut});
    // The second connect is the player's own; the first belongs to the start.
    ASSERT_EQ(relay.waitForFrames(ownCamera, RelayFrame::Connect, -1, 2).size(), 2u);
    ASSERT_TRUE(waitFor([&] { return relay.viewerCount(ownCamera) == 1; }));
    // Taken after the reconnect, so a picture that froze at the cut cannot pass: the time has to
    // move beyond this value.
    const qint64 reconnected = qv::GetCurrentPlaybackTime(view.controller);
    ASSERT_TRUE(waitFor([&] { return qv::GetCurrentPlaybackTime(view.controller) > reconnected; }));
    EXPECT_TRUE(view.showsMovingPicture());
    EXPECT_TRUE(view.reports(ZDR_STATE_STOPPED).empty());
}

TEST_F(LiveView, SkipsWhatALateLineStillHolds)
{
    // Lives outside the loop because each player writes to it through the pointer given to its
    // callback.
    std::atomic<int> width{0};
    // Six seconds are too late. Two are not, unless the operator waits for another quality.
    for (const auto &[serial, changesQuality] :
         {std::pair(ownCamera, false), std::pair(ownCamera, true), std::pair(nationalCamera, false)}) {
        SCOPED_TRACE(serial);
        Qv_DEVICE_INFO camera = record(serial);
        width = 0;
        ZdrPlayerUse *const player = qv::CreatePlayer(screen.createWindow(0, 0, 640, 360), &camera, 0);
        ZdrPlayerController *const view = qv::GetPlayerController(player);
        // Set before the player is prepared, so that the first frame cannot come too early for it.
        qv::SetFirstFrameCallback(
            view, [](int w, int, void *to) { *static_cast<std::atomic<int> *>(to) = w; }, &width);
        qv::PreparePlayer(view, &camera);
        ASSERT_TRUE(waitFor([&] { return width > 0; }));
        // Its clock is wrong, and the relay begins with a key frame of up to two seconds ago.
        const auto delay = [&] { return QDateTime::currentMSecsSinceEpoch() - qv::GetCurrentPlaybackTime(view); };
        // Comparing with the usual delay cancels the wrong clock of the camera. If the usual delay
        // is 241000, six seconds of lateness make it 247000, and the limit below is 244000, so the
        // player has to skip. Two seconds give 243000, which is within the limit; there the extra
        // connect and the new width are the proof.
        const qint64 usualDelay = delay();
        const size_t connects = relay.frames(serial, RelayFrame::Connect).size();
        relay.addFault(serial, {StreamFault::Late, changesQuality ? 2000 : 6000});
        if (changesQuality) {
            const qint64 time = qv::GetCurrentPlaybackTime(view);
            ASSERT_TRUE(waitFor([&] { return qv::GetCurrentPlaybackTime(view) > time + 500; }));
            EXPECT_TRUE(qv::setDeviceVideoClarity(&camera, 1));
        }
        EXPECT_EQ(relay.waitForFrames(serial, RelayFrame::Connect, -1, connects + 1).size(), connects + 1);
        EXPECT_TRUE(waitFor([&] { return delay() < usualDelay + 3000; })) << delay() - usualDelay;
        // The callback stores the width again after the reconnect: 1280 for the other quality, 640
        // if it was not changed.
        EXPECT_TRUE(waitFor([&] { return width == (changesQuality ? 1280 : 640); })) << width;
        qv::DestroyPlayer(player, &camera);
    }
}

TEST_F(LiveView, ANewQualityShowsAtOnceInEachWindowOfTheCamera)
{
    Qv_DEVICE_INFO first = record(ownCamera), second = first;
    // Different tags keep the sessions of the two windows apart although they show the same
    // camera.
    setText(first.sessionTag, "w0");
    setText(second.sessionTag, "w1");
    TestPlayer views[] = {{screen, first}, {screen, second, {640, 0, 640, 360}}};
    for (TestPlayer &view : views) {
        view.playLive();
        ASSERT_TRUE(view.showsMovingPicture());
    }
    const size_t connects = relay.frames(ownCamera, RelayFrame::Connect).size();
    relay.addFault(ownCamera, {StreamFault::Late, 2000});
    // Both views have to play on after the fault before the quality changes.
    for (TestPlayer &view : views) {
        const qint64 time = qv::GetCurrentPlaybackTime(view.controller);
        ASSERT_TRUE(waitFor([&] { return qv::GetCurrentPlaybackTime(view.controller) > time + 500; }));
    }
    // Asked for through the first record only, yet both windows have to reconnect, hence two more
    // connects.
    EXPECT_TRUE(qv::setDeviceVideoClarity(&first, 1));
    EXPECT_EQ(relay.waitForFrames(ownCamera, RelayFrame::Connect, -1, connects + 2).size(), connects + 2);
}

TEST_F(LiveView, ComesBackAfterARestartOfTheRelay)
{
    setPlayTimeout(5);
    for (const char *camera : {ownCamera, nationalCamera}) {
        SCOPED_TRACE(camera);
        TestPlayer view(screen, record(camera));
        view.playLive();
        ASSERT_TRUE(view.showsMovingPicture());
        // Seven seconds last longer than the play timeout set above, so the player has to report a
        // retry and cannot bridge the gap unnoticed.
        relay.addFault(camera, {StreamFault::Cut, 7000});
        ASSERT_TRUE(view.reaches(ZDR_STATE_RETRYING));
        ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME, 2));
        EXPECT_TRUE(view.showsMovingPicture());
        EXPECT_TRUE(view.reports(ZDR_STATE_STOPPED).empty());
    }
    EXPECT_TRUE(waitFor([&] { return relay.connectionCount("") == 1; })) << "the message stream is back too";
}

TEST_F(LiveView, DestroyingANationalStandardPlayerDoesNotWaitForASlowCloud)
{
    const char *const wakePath = "gb/device/media/play", *const stopPath = "gb/device/media/stop";
    const Qv_DEVICE_INFO camera = record(nationalCamera);
    // Has to be in place before playLive(), because the wake-up request is what it delays.
    service.addFault(wakePath, {Fault::Slow, 5000});
    TestPlayer waking(screen, camera);
    waking.playLive();
    ASSERT_TRUE(waitFor([&] { return requestCount(wakePath) == 1; }));
    // The answer takes 5000 ms, so a destruction that waited for it would exceed the limit.
    EXPECT_LT(waking.millisecondsToDestroy(), 3000);
    // The camera may be awake although nobody saw the answer, so the stop request still has to
    // follow.
    ASSERT_TRUE(waitFor([&] { return requestCount(stopPath) == 1; }));

    TestPlayer playing(screen, camera);
    playing.playLive();
    ASSERT_TRUE(playing.reaches(ZDR_STATE_FIRST_FRAME));
    // Added only now, because the first player has sent a stop request too and would have used it
    // up.
    service.addFault(stopPath, {Fault::Slow, 5000});
    EXPECT_LT(playing.millisecondsToDestroy(), 3000);
    EXPECT_TRUE(waitFor([&] { return requestCount(stopPath) == requestCount(wakePath); }));
}

TEST_F(LiveView, CanBeDestroyedPromptlyInAnyState)
{
    setPlayTimeout(3);
    const Qv_DEVICE_INFO camera = record(ownCamera);
    for (const int state : {ZDR_STATE_NONE, ZDR_STATE_PREPARED, ZDR_STATE_FIRST_FRAME, ZDR_STATE_RETRYING}) {
        SCOPED_TRACE(state);
        TestPlayer view(screen, camera);
        view.playLive();
        if (state == ZDR_STATE_RETRYING) {
            ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
            // The stall is much longer than the play timeout of 3, so it leads to a retry and
            // lasts through the destruction.
            relay.addFault(ownCamera, {StreamFault::Stall, 60000});
        }
        // Waiting for 0 reports is over at once, so in the first pass the player is destroyed
        // right after its start.
        ASSERT_TRUE(view.reaches(state, state == ZDR_STATE_NONE ? 0 : 1));
        EXPECT_LT(view.millisecondsToDestroy(), 3000);
        EXPECT_FALSE(sessions.FindSession(ZdrSessionManager::KeyOf(camera)));
    }
}

TEST_F(LiveView, RunsIn64WindowsOfWhichSeveralShowTheSameCamera)
{
    // Starting 64 players takes long. A short timeout could cause retries, and each would add to
    // the connects counted below.
    setPlayTimeout(60);
    const Qv_DEVICE_INFO cameras[] = {record("WW24011101"), record("WW24011102"), record("WW24011103"),
                                      record("WW24011104")};
    // A deque leaves its elements where they are when it grows, so running players are never
    // moved.
    std::deque<TestPlayer> views;
    for (int index = 0; index < 64; ++index) {
        Qv_DEVICE_INFO camera = cameras[index % 4];
        setText(camera.sessionTag, "w" + QByteArray::number(index));
        // Fills a grid of 8 x 8 cells. Index 33 is in column 1 and row 4, so its window begins at
        // x 240 and y 540.
        views.emplace_back(screen, camera, QRect(index % 8 * 240, index / 8 * 135, 240, 135)).playLive();
    }
    for (const TestPlayer &view : views)
        ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
    std::size_t connections = 0;
    for (const Qv_DEVICE_INFO &camera : cameras)
        connections += relay.frames(camera.deviceId, RelayFrame::Connect).size();
    EXPECT_EQ(connections, 64u) << "no session is pruned and made again";

    views[0].destroy();
    // 64 windows over 4 cameras make 16 each, so 15 are left after one is destroyed.
    EXPECT_TRUE(waitFor([&] { return relay.viewerCount(ownCamera) == 15; }));
    // Window 4 shows the same camera as the destroyed one; 33 and 63 show others.
    for (const int index : {4, 33, 63})
        EXPECT_TRUE(views[index].showsMovingPicture());
}
