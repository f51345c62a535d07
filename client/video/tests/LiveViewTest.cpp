/*
 * Checks the live windows of the wall from the manager's calls down to what the players are asked
 * to do. Commands take effect on other threads, so the tests wait for a state or a logged call
 * before they go on. To prove that something does not happen, they queue a further command behind
 * it and wait for that one to arrive. Hanging calls hold a window in the middle of a step, and
 * shortened delays in the play environment make retries quick enough to watch.
 */
#include "WallTest.h"

#include <records/JxDeviceAbilitySet.h>
#include <restmgr/JxHttpData.h>
#include <video/adapters/VideoCtrlSingleAdapter.h>

#include <Brannock/QvLocalConfig.h>
#include <PlatformOs/Folders.h>

#include <QDir>
#include <QSettings>

using LiveView = WallTest;

TEST_F(LiveView, ReportsTheCurrentWindowAndWritesUsageRecords)
{
    QSignalSpy statuses(&manager, &VideoManager::signalUpdatePlayStatus);
    play("b", 1);
    play("a", 0);
    // Both windows report their start, but the manager's signal is limited to the current one. Two
    // windows with two statuses each therefore give two entries, not four.
    ASSERT_EVENTUALLY(shows(1, "b") && statuses.size() == 2);
    EXPECT_EQ(firstArguments(statuses), (QList<int>{2, 3}));
    EXPECT_EQ(manager.playingWindowCount(), 2);
    EXPECT_EQ(manager.currentDeviceFactoryType(), 0);
    EXPECT_TRUE(window(0).isMute(0));
    EXPECT_EQ(window(0).getVolume(0), 50);
    EXPECT_EQ(takeRecords().count("pc_live_play_loadingtime"), 2);

    // One interruption that recovers, which accounts for the single lag record below.
    players->report("w0", PLAY_STATUS_BUFFERING);
    players->report("w0", PLAY_STATUS_PLAYING);
    ASSERT_EVENTUALLY(statuses.size() == 4);
    manager.stopPreview(-1);

    EXPECT_EQ(takeRecords(), (QStringList{"pc_live_play_lag", "pc_live_watch_time_all", "pc_live_watch_time",
                                          "commitPlayRecord", "pc_live_live_history"}));
    // Window 1 goes on playing, as the one logged stop shows, so the values asked here belong to
    // the window that was stopped.
    EXPECT_FALSE(manager.isDevicePlaying("a"));
    EXPECT_EQ(manager.currentDeviceFactoryType(), -1);
    ASSERT_EVENTUALLY(players->calls("stop") == QStringList{"w0 stop"});
}

TEST_F(LiveView, AHangingCameraBlocksNobodyAndOnlyTheLastStartRuns)
{
    players->hangAt("refresh a");
    play("a", 0);
    // The refresh must be hanging already; otherwise the later commands could overtake the start
    // of "a" and the test would prove nothing.
    ASSERT_EVENTUALLY(!players->calls("refresh a").isEmpty());
    play("b", 0);
    manager.stopAllPreview();
    // Details of "b" are asked for and become pointless with the start of "c". They must not be
    // fetched once the worker is free again.
    for (const char *id : {"b", "c"})
        window(0).refreshDeviceDetail(id, false);
    play("c", 0);
    play("d", 1);
    ASSERT_EVENTUALLY(shows(1, "d"));
    // The new state shows at once, although the worker of this window is still held by the first
    // camera.
    EXPECT_EQ(status(0), PLAY_STATUS_LOADING);

    players->hangAt({});
    ASSERT_EVENTUALLY(shows(0, "c"));
    EXPECT_EQ(players->calls("w0 start"), QStringList{"w0 start c"});
    EXPECT_TRUE(players->calls("refresh b").isEmpty());
}

TEST_F(LiveView, AKnownCameraStartsWithoutWaitingForItsDetails)
{
    players->knownDevices = QStringList{"a", "b"};
    players->qualities = {{"a", VIDEO_QUALITY_SD}};
    players->hangAt("refresh a");
    play("a", 0);
    // The picture is there while the refresh still hangs, so the start can't have waited for it.
    ASSERT_EVENTUALLY(shows(0, "a") && !players->calls("refresh a").isEmpty());
    players->hangAt({});
    // What was known said HD, so SD can only come from the refresh, which has to correct a window
    // that already plays.
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.quality == VIDEO_QUALITY_SD);

    // Another camera waits neither for the details nor for what they say.
    players->refreshResults = {{"b", PLAY_ERROR_OFFLINE}};
    players->hangAt("refresh b");
    play("b", 0);
    ASSERT_EVENTUALLY(!players->calls("refresh b").isEmpty());
    play("c", 0);
    // "b" is still being refreshed here. Its answer, that the camera is offline, comes after the
    // window has moved on and must not end "c".
    ASSERT_EVENTUALLY(shows(0, "c"));
    players->hangAt({});
    play("a", 1); // takes longer than the report on "b"
    ASSERT_EVENTUALLY(shows(1, "a") && players->calls("refresh a").size() == 2);
    EXPECT_TRUE(shows(0, "c"));
}

TEST_F(LiveView, EndsWhenWhatWasKnownOfTheCameraIsOutdated)
{
    playEnvironment().retryDelay = std::chrono::milliseconds(50);
    players->knownDevices = QStringList{"a", "b", "c"};
    players->refreshResults = {{"a", PLAY_ERROR_OFFLINE}, {"b", PLAY_ERROR_GENERAL}};
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_FAILED && status(1) == PLAY_STATUS_FAILED);
    EXPECT_EQ(window(0).playState(VIDEO_MODE_LIVE).errorCode, PLAY_ERROR_OFFLINE);
    ASSERT_EVENTUALLY(!players->calls("w0 stop").isEmpty() && !players->calls("w1 stop").isEmpty());
    // One refresh beside the first start and three for the retries. Offline, as for "a", is not
    // worth a retry, but a general error is.
    ASSERT_EVENTUALLY(players->calls("refresh b").size() == 4); // the retries ask first
    // The first start trusted what was known. The retries wait for the refresh, which fails, so no
    // player is started again.
    EXPECT_EQ(players->calls("w1 start").size(), 1);

    // A service that is silent says nothing about the camera.
    players->isServiceSilent = true;
    players->refreshResults = {{"c", PLAY_ERROR_GENERAL}};
    play("c", 2);
    // The answer for "c" contains an error, but it is marked as not coming from the service, so
    // the picture must stay.
    ASSERT_EVENTUALLY(shows(2, "c") && players->calls("refresh c").size() == 1);
    window(2).setTalk(true);
    ASSERT_EVENTUALLY(!players->calls("w2 talk").isEmpty()); // the worker has caught up
    EXPECT_TRUE(shows(2, "c"));

    // A failure of the player itself is followed by a refresh, even though the camera was known
    // when the window started.
    players->report("w2", PLAY_STATUS_FAILED, PLAY_ERROR_ENGINE_BASE + 60007);
    ASSERT_EVENTUALLY(players->calls("refresh c").size() == 2 && status(2) == PLAY_STATUS_FAILED);
    EXPECT_EQ(players->calls("w2 start").size(), 1) << "what was known has not led to a picture";
}

TEST_F(LiveView, AHangingChangeOfTheQualityBlocksNothing)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    players->hangAt("quality");
    window(0).setVideoQuality(VIDEO_QUALITY_SD);
    ASSERT_EVENTUALLY(!players->calls("quality").isEmpty());
    // The recording and the next camera use the same window as the hanging request. They get
    // through only if that request doesn't occupy the window's worker.
    window(0).startRecord(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_LIVE));
    play("b", 0);
    ASSERT_EVENTUALLY(shows(0, "b"));

    players->hangAt({});
    // A request made after the release still gets through, so the abandoned one has not blocked
    // those that follow.
    window(0).setVideoQuality(VIDEO_QUALITY_UC);
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.quality == VIDEO_QUALITY_UC);
}

TEST_F(LiveView, DropsReportsOfAnEarlierDevice)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    // Keeps the target of the first start, as a player would that reports late; the next start
    // replaces the one stored under "w0".
    const PlayTarget earlier = players->target("w0");
    play("b", 0);
    ASSERT_EVENTUALLY(shows(0, "b"));

    earlier.report(PLAY_STATUS_FAILED, PLAY_ERROR_OFFLINE);
    // Without this command the check below could pass before the late report had been looked at.
    window(0).setTalk(true);
    ASSERT_EVENTUALLY(!players->calls("talk").isEmpty()); // the worker has caught up
    EXPECT_TRUE(shows(0, "b"));
}

TEST_F(LiveView, RetriesThreeTimesUnlessThatIsHopeless)
{
    players->refreshResults = {{"a", PLAY_ERROR_OFFLINE}, {"b", PLAY_ERROR_SERVICE_FAILED}};
    play("a", 0);
    play("c", 2);
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_FAILED && shows(2, "c"));
    // This code ends the attempts after a picture had been shown: the count of refreshes for "c"
    // stays at 1 below, whereas 60007 leads to new starts.
    players->report("w2", PLAY_STATUS_FAILED, PLAY_ERROR_ENGINE_BASE + 28681);
    ASSERT_EVENTUALLY(!players->calls("w2 stop").isEmpty());
    play("b", 1);
    ASSERT_EVENTUALLY(players->calls("refresh b").size() == 4);

    // Each picture resets the count. These retries also take longer than any further one above would.
    play("d", 3);
    // Six failures are twice the number of retries. If a picture didn't reset the count, the
    // window would give up after the fourth start and the loop would time out.
    for (int starts = 1; starts <= 6; ++starts) {
        ASSERT_EVENTUALLY(players->calls("w3 start").size() == starts && shows(3, "d"));
        players->report("w3", PLAY_STATUS_FAILED, PLAY_ERROR_ENGINE_BASE + 60007);
    }
    EXPECT_EQ(players->calls("refresh a").size(), 1);
    EXPECT_EQ(players->calls("refresh b").size(), 4);
    EXPECT_EQ(players->calls("refresh c").size(), 1);
    // The refresh failed before a player was started, so nothing was logged for this window, not
    // even a stop.
    EXPECT_TRUE(players->calls("w0").isEmpty());
    // A failed window keeps its device, which is what the restart below relies on.
    EXPECT_EQ(window(0).getDeviceId(0), "a");
    EXPECT_FALSE(window(0).isPlaying(0));

    // Devices that are missing from the map answer with 0, so clearing it mends them all.
    players->refreshResults = QMap<QString, int>();
    manager.restartFailedPreviews();
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b"));
}

TEST_F(LiveView, ComesBackAfterALongOutage)
{
    playEnvironment().outageRetryDelay = std::chrono::milliseconds(50);
    players->refreshResults = {{"a", PLAY_ERROR_OFFLINE}, {"b", PLAY_ERROR_SERVICE_FAILED}};
    QSignalSpy statuses(&manager, &VideoManager::signalUpdatePlayStatus);
    play("a", 0);
    play("b", 1);
    // "a" gets one attempt and "b" four before the window gives up, so counts above 2 and 6 can
    // only come from the slower attempts that follow.
    ASSERT_EVENTUALLY(players->calls("refresh a").size() > 2 && players->calls("refresh b").size() > 6);
    EXPECT_EQ(status(0), PLAY_STATUS_FAILED);
    players->refreshResults = QMap<QString, int>();
    // The spy sees the current window alone; the attempts in between must not add statuses to its
    // list.
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b") && statuses.size() >= 4);
    EXPECT_EQ(firstArguments(statuses), (QList<int>{2, 8, 2, 3})) << "the failure is reported once";
}

TEST_F(LiveView, ComesBackWhenTheCameraIsSwitchedOnButKeepsNoBatteryCameraAwake)
{
    playEnvironment().outageRetryDelay = std::chrono::milliseconds(50);
    for (const char *id : {"battery", "mains"})
        FakePlayers::addDevice(id, DEVICE_FACTORY_JX);
    // This entry is what sets the two cameras of the same family apart: "mains" has an ability set
    // and "battery" has none.
    JxHttpData::Instance()->m_deviceAbilities["mains"] = std::make_shared<JxDeviceAbilitySet>();
    players->refreshResults = {{"a", PLAY_ERROR_ASLEEP}, {"battery", PLAY_ERROR_ASLEEP}, {"mains", PLAY_ERROR_ASLEEP}};
    play("battery", 1);
    play("a", 0);
    play("mains", 2);
    ASSERT_EVENTUALLY(players->calls("refresh a").size() > 2 && players->calls("refresh mains").size() > 2);
    players->refreshResults = QMap<QString, int>();
    ASSERT_EVENTUALLY(shows(0, "a") && shows(2, "mains"));
    // By now the other two have been asked more than twice, so the delay has passed several times
    // without another call to this one.
    EXPECT_EQ(players->calls("refresh battery").size(), 1);
}

TEST_F(LiveView, ShowsThatItsCameraIsOnline)
{
    FakePlayers::addDevice("grey", DEVICE_FACTORY_CRESK);
    const auto device = DeviceMgr::Instance()->GetDevice("grey");
    // addDevice() has set it to 1, which would make the check below pass without any playing.
    device->onlineStatus = 0; // as it was at the sign-in
    play("grey", 0);
    ASSERT_EVENTUALLY(shows(0, "grey"));
    EXPECT_TRUE(device->isOnline());
}

TEST_F(LiveView, OnlyOneWindowSoundsOrTalks)
{
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b"));
    manager.setMute(false, VIDEO_MODE_LIVE, 0);
    manager.switchTalk(true);
    ASSERT_EVENTUALLY(players->calls("talk") == QStringList{"w0 talk on"});
    // Unmuting gives the window the volume it had from the start.
    EXPECT_EQ(players->calls("w0 volume").last(), "w0 volume 50");

    manager.setCurVideoIndex(1);
    manager.setVolume(80, VIDEO_MODE_LIVE, 1);
    // Choosing another window is enough to end the talk; nobody has switched it off.
    ASSERT_EVENTUALLY(players->calls("talk").last() == "w0 talk off");
    manager.switchTalk(true);
    ASSERT_EVENTUALLY(players->calls("talk") == (QStringList{"w0 talk on", "w0 talk off", "w1 talk on"}));
    // Giving window 1 a volume silences window 0, although no call names window 0.
    ASSERT_EVENTUALLY(players->calls("w0 volume").last() == "w0 volume 0");
    EXPECT_EQ(players->calls("w1 volume").last(), "w1 volume 80");
}

TEST_F(LiveView, CanBeHeardAgainAfterItsVolumeWasTurnedDown)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    manager.setVolume(0, VIDEO_MODE_LIVE, 0);
    // Unmuting at volume 0 would change nothing that can be heard, so the initial 50 is expected
    // instead.
    manager.setMute(false, VIDEO_MODE_LIVE, 0);
    ASSERT_EVENTUALLY(players->calls("volume").last() == "w0 volume 50");
    EXPECT_EQ(window(0).getVolume(VIDEO_MODE_LIVE), 50);
}

TEST_F(LiveView, TalkEndsWithTheOperatorsAttentionAndOnlyWhatIsShownSounds)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    manager.setMute(false, VIDEO_MODE_LIVE, 0);
    // The change of the mode has to come last, because the checks after the loop start from the
    // playback view.
    const std::function<void()> distractions[] = {[this] { manager.setCurVideoIndex(1); },
                                                  [this] { manager.setVideoMode(VIDEO_MODE_PLAYBACK); }};
    for (const auto &turnAway : distractions) {
        manager.setCurVideoIndex(0);
        manager.switchTalk(true);
        ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
        turnAway();
        ASSERT_EVENTUALLY(players->calls("talk").last() == "w0 talk off");
    }
    // The live sound was on and is silent while the playback is shown. It returns with the live
    // view below, without another call of setMute().
    ASSERT_EVENTUALLY(players->calls("w0 volume").last() == "w0 volume 0");
    manager.setVideoMode(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(players->calls("w0 volume").last() == "w0 volume 50");
}

TEST_F(LiveView, TalkEndsWithTheConnectionThatCarriedIt)
{
    // Long enough that no restart gets in between, so it is the same player that loses the picture
    // and gets it back.
    playEnvironment().retryDelay = std::chrono::minutes(1);
    play("a", 0);
    int talks = 0;
    for (const PLAY_STATUS_E loss : {PLAY_STATUS_RETRYING, PLAY_STATUS_FAILED}) {
        manager.switchTalk(true);
        ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
        players->report("w0", loss);
        // With the picture back, a talk that was merely suspended would go on. It must be over,
        // and the next round has to ask for it again.
        players->report("w0", PLAY_STATUS_PLAYING);
        ASSERT_EVENTUALLY(!window(0).playState(VIDEO_MODE_LIVE).controls.talking);
        EXPECT_EQ(players->calls("talk off").size(), ++talks);
    }
}

TEST_F(LiveView, TalkEndsWhenItsMicrophoneIsUnplugged)
{
    play("a", 0);
    manager.switchTalk(true);
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    QSignalSpy reports(&manager, &VideoManager::signalUpdateTalkState);
    // The player sends no report of this; it shows only when talkFailure() is asked while the talk
    // is running.
    players->talkFailure = talkWithoutMicrophone;
    ASSERT_EVENTUALLY(!reports.isEmpty() && reports.last().value(1) == talkWithoutMicrophone);
    EXPECT_FALSE(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    EXPECT_EQ(players->calls("talk"), (QStringList{"w0 talk on", "w0 talk off"}));
}

TEST_F(LiveView, AMicrophoneThatIsNoLongerWantedIsNeverOpened)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    const std::function<void()> changesOfMind[] = {[this] { manager.switchTalk(false); },
                                                   [this] { manager.setCurVideoIndex(1); }};
    for (const auto &changeMind : changesOfMind) {
        manager.setCurVideoIndex(0);
        // Keeps the worker busy, so that the talk is still waiting in the queue when it is called
        // off.
        players->hangAt("ptz");
        manager.onChangePtz(PTZ_UP, true, true);
        manager.switchTalk(true);
        changeMind();
        // Queued last. Once it is logged, the talk commands before it have had their turn.
        window(0).zoomPicture(1, {}, VIDEO_MODE_LIVE);
        players->hangAt({});
        ASSERT_EVENTUALLY(players->calls("zoom").size() == players->calls("ptz").size()); // the worker has caught up
    }
    EXPECT_EQ(players->calls("talk"), QStringList());
}

TEST_F(LiveView, StopsTheDirectionThatWasStarted)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    manager.onChangePtz(PTZ_UP, true, false);
    // A release names no direction, so the one that was pressed has to be remembered: the log
    // shows a halt for 1, not for PTZ_NONE.
    manager.onChangePtz(PTZ_NONE, false, false);
    manager.onChangePtz(PTZ_RIGHT, true, false);
    // No release follows for the second direction. The change of the window has to halt it, or the
    // camera would keep turning.
    manager.setCurVideoIndex(1);
    ASSERT_EVENTUALLY(players->calls("ptz").size() == 4);
    EXPECT_EQ(players->calls("ptz"), (QStringList{"w0 ptz 1 go", "w0 ptz 1 halt", "w0 ptz 2 go", "w0 ptz 2 halt"}));
}

TEST_F(LiveView, AStopClosesTheRecordingFirst)
{
    QSignalSpy files(&manager, &VideoManager::signalOpenRecordFile);
    // A name that is unfit for a path in two ways. It holds a slash, and 80 characters of three
    // UTF-8 bytes make 240; with "0-", "..Frontdoor" and ".mp4" that is already 257, more than the
    // 255 bytes that common Linux file systems allow.
    FakePlayers::addDevice("a", 0, "../Front door" + QString(80, QChar(0x505C)));
    play("a", 0);
    window(0).startRecord(0);
    ASSERT_EVENTUALLY(window(0).isRecording(0));
    manager.stopPreview(0);

    ASSERT_EVENTUALLY(files.size() == 1 && !players->calls("stop").isEmpty());
    // The order matters: a player that is stopped first could no longer finish its file.
    EXPECT_EQ(players->calls().mid(players->calls().size() - 2), (QStringList{"w0 end recording", "w0 stop"}));
    const QFileInfo video(files[0][0].toString());
    EXPECT_EQ(video.dir(), QDir(QString::fromStdString(localConfigInstance()->GetRecordPath())));
    // The slash and the space are gone, so the name can't lead out of the folder, and the file
    // exists despite the long name.
    EXPECT_TRUE(video.fileName().startsWith("0-..Frontdoor\u505C") && video.suffix() == "mp4" && video.exists());
    EXPECT_TRUE(QFile::exists(files[0][1].toString()));
}

TEST_F(LiveView, ARecordingGoesOnInANewFileUntilItIsStopped)
{
    QSignalSpy files(&manager, &VideoManager::signalOpenRecordFile);
    play("a", 0);
    window(0).startRecord(0);
    ASSERT_EVENTUALLY(players->calls("w0 record").size() == 1);
    // The interruption closes the first file, and the picture that follows opens the second.
    players->report("w0", PLAY_STATUS_RETRYING);
    ASSERT_EVENTUALLY(players->calls("end recording").size() == 1);
    players->report("w0", PLAY_STATUS_PLAYING);
    ASSERT_EVENTUALLY(players->calls("w0 record").size() == 2);
    // A failure goes further than an interruption: the player is started anew, and the third file
    // belongs to that second start.
    players->report("w0", PLAY_STATUS_FAILED, PLAY_ERROR_ENGINE_BASE + 60007);
    ASSERT_EVENTUALLY(players->calls("w0 start").size() == 2 && players->calls("w0 record").size() == 3);
    players->report("w0", PLAY_STATUS_RETRYING);
    ASSERT_EVENTUALLY(players->calls("end recording").size() == 3);
    EXPECT_TRUE(window(0).isRecording(0) && files.isEmpty()) << "nobody has stopped it";

    // No file is open at this moment, as the last one was closed by the interruption. The stop
    // must still be reported, once for all three files.
    window(0).stopRecord(0);
    ASSERT_EVENTUALLY(files.size() == 1 && !window(0).isRecording(0));
    const QDir folder = QFileInfo(files[0][0].toString()).dir();
    EXPECT_EQ(folder.entryList({"*.mp4"}).size(), 3);
    // A picture would open the next file if the recording were still wanted.
    players->report("w0", PLAY_STATUS_PLAYING);
    window(0).setTalk(true);
    ASSERT_EVENTUALLY(!players->calls("talk").isEmpty()); // the worker has caught up
    EXPECT_EQ(players->calls("w0 record").size(), 3);
}

TEST_F(LiveView, ARecordingEndsOnAFullDisk)
{
    QSignalSpy files(&manager, &VideoManager::signalOpenRecordFile),
        failures(&manager, &VideoManager::signalRecordFailed);
    play("a", 0);
    // The recording is now in the background, where its failure has to be announced all the same.
    manager.setCurVideoIndex(1);
    window(0).startRecord(0);
    ASSERT_EVENTUALLY(window(0).isRecording(0));
    // The fake sends no report of this, so the adapter has to ask hasRecordingFailed() while it
    // records.
    players->isDiskFull = true;
    ASSERT_EVENTUALLY(failures.size() == 1 && !window(0).isRecording(0));
    EXPECT_TRUE(files.isEmpty());
}

TEST_F(LiveView, ManyWindowsSwitchToStandardDefinitionAndBack)
{
    QSignalSpy announcements(&manager, &VideoManager::signalUpdateVideoQuality);
    for (const char *id : {"a", "b", "c"})
        play(id);
    // Three windows are too many and two are not, so the stop below raises the remaining ones
    // again.
    ASSERT_EVENTUALLY(players->calls("quality 0").size() == 3);
    manager.stopPreview(0);
    ASSERT_EVENTUALLY(window(1).playState(0).controls.quality == VIDEO_QUALITY_HD &&
                      window(2).playState(0).controls.quality == VIDEO_QUALITY_HD);

    manager.updateDeviceHdStatus("c", false);
    ASSERT_EVENTUALLY(!announcements.isEmpty());
    // One entry, from the explicit change. The automatic switches before it went through the same
    // reports but must not be announced.
    EXPECT_EQ(firstArguments(announcements), QList<int>{VIDEO_QUALITY_SD});
}

TEST_F(LiveView, SaysThatAChosenQualityFailedAlthoughItReplacedAnAutomaticOne)
{
    QSignalSpy announcements(&manager, &VideoManager::signalUpdateVideoQuality);
    players->refusesQuality = true;
    players->hangAt("quality");
    for (const char *id : {"a", "b", "c"})
        play(id);
    ASSERT_EVENTUALLY(players->calls("quality 0").size() == 3);
    // Replaces the automatic request while it hangs. The report then says HD and the pending
    // switch SD, so takeSwitch() returns false and the failure is announced.
    window(manager.curVideoIndex()).setVideoQuality(VIDEO_QUALITY_HD);
    players->hangAt({});
    ASSERT_EVENTUALLY(announcements.size() == 1);
    EXPECT_EQ(announcements[0][1], false);
}

TEST_F(LiveView, AutomaticQualityKeepsTheOneThatTheUserHasChosen)
{
    players->qualities = {{"a", VIDEO_QUALITY_LD}, {"b", VIDEO_QUALITY_UC}, {"c", VIDEO_QUALITY_SD}};
    play("a", 0);
    play("c", 1);
    // With two windows the target is HD. "c" is raised from SD, while LD counts as a choice of the
    // user and stays.
    ASSERT_EVENTUALLY(players->calls("quality") == QStringList{"w1 quality 1"});
    manager.stopPreview(0);
    manager.stopPreview(1);
    play("b", 0);
    play("c", 1);
    // The fake doesn't store a quality, so "c" comes back with SD and is raised a second time. "b"
    // already has UC, which is above the target and stays.
    ASSERT_EVENTUALLY(players->calls("w1 quality").size() == 2);

    play("a", 2);
    // The third window makes it crowded: "c" drops from HD and "b" from UC, while "a" is below
    // both and is left alone.
    ASSERT_EVENTUALLY(players->calls("w1 quality").size() == 3 && !players->calls("w0 quality").isEmpty());
    EXPECT_EQ(players->calls("w0 quality"), QStringList{"w0 quality 0"});
    EXPECT_EQ(players->calls("w2 quality"), QStringList());
}

// The camera stores its quality, for everybody.
TEST_F(LiveView, ACameraGetsBackTheQualityThatItHadBeforeManyPlayed)
{
    const auto hasQuality = [&](VIDEO_QUALITY quality) {
        return shows(0, "a") && window(0).playState(VIDEO_MODE_LIVE).controls.quality == quality;
    };
    players->qualities = {{"a", VIDEO_QUALITY_UC}};
    for (const char *id : {"a", "b", "c"})
        play(id);
    // Before it lowers the camera, the automatic quality stores UC as the former one.
    ASSERT_EVENTUALLY(hasQuality(VIDEO_QUALITY_SD));
    manager.stopPreview(2);
    ASSERT_EVENTUALLY(hasQuality(VIDEO_QUALITY_UC));

    play("c", 2);
    ASSERT_EVENTUALLY(hasQuality(VIDEO_QUALITY_SD));
    // The windows end while the camera is still lowered, so the former quality must outlast them.
    for (int index = 0; index < 3; ++index)
        manager.stopPreview(index);
    // What a camera would answer that has kept the lowered quality. The UC expected next can only
    // come from the stored value.
    players->qualities = {{"a", VIDEO_QUALITY_SD}};
    play("a", 0);
    ASSERT_EVENTUALLY(hasQuality(VIDEO_QUALITY_UC));

    manager.stopPreview(0);
    // A second object on the same file; within a process, QSettings objects for one file share
    // their values, so the manager sees these entries at once.
    QSettings fromTheLastRun(QString::fromStdString(os::writableFolder()) + "/config/former_qualities.ini",
                             QSettings::IniFormat);
    fromTheLastRun.setValue("d", int(VIDEO_QUALITY_UC));
    fromTheLastRun.setValue("e", int(VIDEO_QUALITY_LD)); // which it doesn't offer any more
    players->qualities = {{"d", VIDEO_QUALITY_SD}, {"e", VIDEO_QUALITY_SD}};
    // "d" gets its stored UC. "e" has LD stored, which is not among the offered qualities, so it
    // gets the ordinary target, HD.
    for (const auto &[id, quality] : {std::pair("d", VIDEO_QUALITY_UC), {"e", VIDEO_QUALITY_HD}}) {
        play(id, 0);
        ASSERT_EVENTUALLY(shows(0, id) && window(0).playState(VIDEO_MODE_LIVE).controls.quality == quality);
    }
}

TEST_F(LiveView, ACameraThatRefusedItsFormerQualityGetsItTheNextTime)
{
    players->qualities = {{"a", VIDEO_QUALITY_UC}};
    for (const char *id : {"a", "b", "c"})
        play(id);
    ASSERT_EVENTUALLY(players->calls("w0 quality 0").size() == 1 && players->calls("w2 quality 0").size() == 1);
    // Set after the lowering, so that the camera refuses the way back and not the way down.
    players->refusesQuality = true;
    manager.stopPreview(2);
    // The camera stays at SD. The stored quality is removed only when another one than SD is seen,
    // so the entry survives the refusal.
    ASSERT_EVENTUALLY(players->calls("w0 quality 2").size() == 1);

    manager.stopPreview(0);
    players->refusesQuality = false;
    players->qualities = {{"a", VIDEO_QUALITY_SD}};
    play("a", 0);
    ASSERT_EVENTUALLY(players->calls("w0 quality 2").size() == 2);
}

TEST_F(LiveView, AutomaticQualityLowersAWindowWithASlowLineWhateverTheUserHasChosen)
{
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b"));
    // The second round shows that the report counts again after the user has raised the quality.
    // The target is still SD from the first round, and without its reset in onSlowLine() the
    // window would be skipped.
    for (int times = 1; times <= 2; ++times) {
        players->target("w0").reportSlowLine();
        ASSERT_EVENTUALLY(players->calls("w0 quality 0").size() == times);
        window(0).setVideoQuality(VIDEO_QUALITY_HD);
        ASSERT_EVENTUALLY(window(0).playState(0).controls.quality == VIDEO_QUALITY_HD);
    }
}

TEST_F(LiveView, AutomaticQualityCountsFailedWindowsAndSparesRecordings)
{
    players->refreshResults = {{"a", PLAY_ERROR_OFFLINE}};
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(shows(1, "b"));
    // A recording protects this window from a switch, even when the wall gets crowded.
    window(1).startRecord(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(window(1).isRecording(VIDEO_MODE_LIVE));
    play("c", 2);
    ASSERT_EVENTUALLY(!players->calls("quality").isEmpty());
    // "a" has failed and can't be switched, but it still counts as the third window. "b" is
    // recording, so "c" alone is lowered.
    EXPECT_EQ(players->calls("quality"), QStringList{"w2 quality 0"});
    window(1).stopRecord(VIDEO_MODE_LIVE);
    // The end of the recording triggers another look at all windows, and the switch that was held
    // back follows.
    ASSERT_EVENTUALLY(players->calls("w1 quality") == QStringList{"w1 quality 0"});
}

TEST_F(LiveView, AStandAloneAdapterCanBeDroppedWhileItsPlayerHangs)
{
    auto adapter = std::make_shared<VideoCtrlSingleAdapter>(-1);
    adapter->refreshDeviceDetail("a", false);
    adapter->attachDevice("a");
    adapter->startPreview("a");
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a") && adapter->playState(0).controls.playStatus == PLAY_STATUS_PLAYING);
    // One for each of the two views, although the stand-alone one was asked for the details and
    // for a start.
    EXPECT_EQ(players->calls("refresh").size(), 2);

    players->hangAt("stop");
    // Has to return while the stop hangs; a destructor that waited for the player would block the
    // test here.
    adapter.reset();
    ASSERT_EVENTUALLY(players->calls("stop") == QStringList{"s1 stop"});
    EXPECT_TRUE(shows(0, "a"));
}

TEST(VideoPlayerStatusObserver, NeverCallsAListenerAfterItsRemoval)
{
    // Remembers whether a call was running or began after removeListener() had returned. The yield
    // gives the other thread time to finish the removal in the middle of a call.
    struct Listener : VideoPlayerListener
    {
        void updateDownloadProgress(int, int) override
        {
            ++calls;
            std::this_thread::yield();
            wasCalledLate = wasCalledLate || isRemoved;
        }
        std::atomic<int> calls{0};
        std::atomic<bool> isRemoved{false}, wasCalledLate{false};
    };

    VideoPlayerStatusObserver observer;
    std::vector<Listener> listeners(50);
    std::atomic<bool> isDone{false};
    std::thread worker([&] {
        while (!isDone) {
            observer.updateDownloadProgress(0, 0);
            std::this_thread::yield();
        }
    });
    for (Listener &listener : listeners) {
        observer.addListener(&listener);
        // Added twice but removed once: a second registration that survived the removal would lead
        // to late calls.
        observer.addListener(&listener);
        // Makes sure that the worker is already calling this listener, so that the removal
        // competes with calls in progress.
        while (listener.calls == 0)
            std::this_thread::yield();
        observer.removeListener(&listener);
        // Set after the removal has returned. From here on, a call that is still running or comes
        // later is recorded as late.
        listener.isRemoved = true;
    }
    isDone = true;
    // Ends the calls before the results are read and the listeners are destroyed.
    worker.join();
    for (const Listener &listener : listeners)
        EXPECT_FALSE(listener.wasCalledLate);
}
