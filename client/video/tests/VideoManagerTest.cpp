/*
 * Drives a video wall through its manager with fake players and checks which window each device
 * lands in, what is stored for the user, who may view, and how a polling plan pages through
 * cameras. Player results arrive asynchronously, so a test acts, waits with ASSERT_EVENTUALLY
 * until windows or signals reach the expected state, and only then compares exact values.
 * Expectations without a wait cover effects that must be complete when the call returns. The
 * manager, the poll manager and the stored rows act on the same wall, so the order of calls within
 * a test matters.
 */
#include "WallTest.h"

#include <records/JxPermissionsManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlSingleAdapter.h>
#include <video/layouts/ScreenSplitMgr.h>

#include <Pennock/Pennock.h>

#include <QJsonDocument>

using Wall = WallTest;

namespace {

// Reads the stored rows rather than the live windows, so it can show that a row outlives its
// stream. The rows are those of user 7, the id that the custom layout test switches back to.
QList<int> savedWindows()
{
    std::vector<StruPlayDeviceInfo> rows;
    Pennock::Instance()->QueryAllPlayDeviceInfos("7", rows);
    QList<int> windows;
    for (const StruPlayDeviceInfo &row : rows)
        windows << row.windowIndex;
    return windows;
}

// Numbers the ids from 0 and registers each one with the fakes. The polling tests rely on this
// numbering to tell from an id which page is on the wall.
QVector<QString> makeDevices(int count)
{
    QVector<QString> ids;
    for (int number = 0; number < count; ++number) {
        ids << QString("cam%1").arg(number);
        FakePlayers::addDevice(ids.last());
    }
    return ids;
}

// Shortens the heartbeat to 10 ms so that several beats fall within one wait. The constructor sets
// it because that runs before the test body starts anything.
class Heartbeat : public WallTest
{
protected:
    Heartbeat() { playEnvironment().heartbeatInterval = std::chrono::milliseconds(10); }
};

} // namespace

// The search starts at the current window, goes upwards and wraps round, and each attach makes the
// chosen window current. From window 2 the devices a to d get 2, 3, 0 and 1; no window is free for
// e, so it replaces d in the current window 1.
TEST_F(Wall, ChoosesAFreeWindowOrElseTheCurrentOne)
{
    manager.setCurVideoIndex(2);
    QList<int> chosen;
    for (const char *id : {"a", "b", "c", "d", "e"})
        chosen << manager.attachDevice(id, -1);
    EXPECT_EQ(chosen, (QList<int>{2, 3, 0, 1, 1}));

    EXPECT_FALSE(manager.isAlreadyPlaying("a")) << "only held";
    EXPECT_FALSE(manager.isDevicePlaying("a"));
    // Attaching only reserves the window. This call starts the stream of b, which was given window
    // 3, and makes that window current.
    manager.restartPreview(3);
    EXPECT_TRUE(manager.isAlreadyPlaying("b"));
    EXPECT_EQ(manager.curVideoIndex(), 3);
}

TEST_F(Wall, ReplacesARecordingOnlyWhenEveryWindowRecords)
{
    players->refreshResults = {{"c", PLAY_ERROR_OFFLINE}};
    for (const char *id : {"a", "b", "c", "d"})
        play(id);
    // Window 2 has to reach the failed state first, because the first choice below depends on it.
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b") && status(2) == PLAY_STATUS_FAILED && shows(3, "d"));

    // Each device is put into the window that loses least, and recorded there.
    QList<int> chosen;
    players->refreshResults = QMap<QString, int>();
    for (const char *id : {"e", "f", "g", "h", "i"}) {
        // Each round makes window 0 current and recording, so it is taken only as a last resort.
        // Device e gets the failed window 2, then f and g get 1 and 3, which play without
        // recording. By then all four windows record, so h and i both fall back to the current
        // window 0.
        manager.setCurVideoIndex(0);
        window(0).startRecord(VIDEO_MODE_LIVE);
        ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_LIVE));
        FakePlayers::addDevice(id);
        const int index = play(id);
        window(index).startRecord(VIDEO_MODE_LIVE);
        ASSERT_EVENTUALLY(window(index).isRecording(VIDEO_MODE_LIVE));
        chosen << index;
    }
    EXPECT_EQ(chosen, (QList<int>{2, 1, 3, 0, 0}));
}

TEST_F(Wall, HiddenWindowsKeepTheirDeviceAndRowButNotTheirStream)
{
    for (const char *id : {"a", "b", "c"})
        QvCore::Instance()->InsertPlayDeviceInfo(id, play(id));
    ASSERT_EVENTUALLY(shows(2, "c"));

    // Window 2 was the last one used and is now hidden, so the current index has to move to 0, the
    // one window still shown.
    manager.setSplitScreenMode(SPLIT_SCREEN_1);
    EXPECT_EQ(manager.playingWindowCount(), 1);
    EXPECT_FALSE(manager.isDevicePlaying("b"));
    EXPECT_EQ(manager.curVideoIndex(), 0);
    manager.setSplitScreenMode(SPLIT_SCREEN_9);
    ASSERT_EVENTUALLY(shows(1, "b") && shows(2, "c"));

    // Closing a single window deletes its stored row, while stopping the whole wall leaves the
    // rows alone. That is why rows 0 and 2 remain although nothing plays.
    manager.stopPreview(1);
    manager.stopAllPreview();
    EXPECT_EQ(savedWindows(), (QList<int>{0, 2}));
    EXPECT_EQ(manager.playingWindowCount(), 0);
}

TEST_F(Wall, HiddenCamerasChangePlacesWithTheOneThatTheyReplace)
{
    // A hidden device does not count as playing, so opening it again goes through play() and
    // stores a new row.
    const auto open = [this](const QString &id) {
        if (!manager.isAlreadyPlaying(id))
            QvCore::Instance()->InsertPlayDeviceInfo(id, play(id));
    };
    for (const char *id : {"a", "b", "c"})
        open(id);
    manager.setSplitScreenMode(SPLIT_SCREEN_1);
    // With one window shown, b takes window 0 and a moves to b's old window 1. Then c takes window
    // 0 and b moves to window 2. The result is c, a, b, with one stored row per window and no
    // device lost or doubled.
    open("b");
    open("c");
    ASSERT_EVENTUALLY(shows(0, "c"));
    EXPECT_EQ(savedWindows(), (QList<int>{0, 1, 2}));

    manager.setSplitScreenMode(SPLIT_SCREEN_4);
    ASSERT_EVENTUALLY(shows(0, "c") && shows(1, "a") && shows(2, "b"));
    EXPECT_EQ(manager.playingWindowCount(), 3);
}

TEST_F(Wall, KeepsCustomLayoutsPerUser)
{
    ScreenSplitMgr &layouts = *manager.getScreenSplitMgr();
    layouts.chooseSplitMode(SPLIT_SCREEN_4);
    EXPECT_EQ(takeRecords(), (QStringList{"generalStoreUserInfo", "pc_live_4_screen"}));
    // The grid has 64 cells. The first merge turns 4 of them into one window. The second cuts that
    // window and grows to the 3 by 2 block enclosing both, so 6 cells become one window: 64 - 6 +
    // 1 = 59.
    ScreenLayout layout = ScreenLayout::grid(8, 8);
    layout.mode = 202;
    layout.merge({0, 0, 2, 2});
    layout.merge({1, 1, 2, 1}); // grows to hold the window that it cuts
    ASSERT_TRUE(layouts.saveCustomLayout(layout));
    layouts.chooseSplitMode(202);
    EXPECT_EQ(GlobalObj::Instance()->GetSplitWindowCount(202), 59);
    EXPECT_EQ(takeRecords(), (QStringList{"generalStoreUserInfo", "pc_custom_split_2_screen"}));

    // Mode 202 was saved by user 7, so user 8 gets a layout of 4 windows for the same mode number.
    qv::SetCurUserId("8");
    manager.setSplitScreenMode(202);
    EXPECT_EQ(layouts.currentLayout().windowCount(), 4);
    qv::SetCurUserId("7");
    // The mode number stays 202 while the user changes, so the signal is emitted by hand to have
    // the layout read again for user 7.
    emit manager.signalSplitScreenModeChange(manager.splitScreenMode());
    EXPECT_EQ(layouts.currentLayout().cells, layout.cells);

    // Removing the layout in use must also move the wall off it, otherwise the mode would name a
    // layout with no windows.
    ASSERT_TRUE(layouts.removeCustomLayout(202));
    EXPECT_EQ(manager.splitScreenMode(), SPLIT_SCREEN_4);
    EXPECT_EQ(GlobalObj::Instance()->GetSplitWindowCount(202), 0);
}

TEST(ScreenLayout, RefusesDamagedLayouts)
{
    const auto read = [](const QByteArray &cells, const QByteArray &rows = "2") {
        return ScreenLayout::fromJson(
            QJsonDocument::fromJson(R"({"columns": 2, "rows": )" + rows + R"(, "cells": )" + cells + "}").object());
    };
    // Cells need not fill the grid: these two cover three of the four places and are still
    // accepted.
    EXPECT_TRUE(read("[[0,0,2,1], [0,1,1,1]]"));
    EXPECT_FALSE(read("[[0,0,1,1]]", "9"));
    // In order: no cells, two cells that overlap, one reaching past the edge, a zero size,
    // negative sizes, too few numbers, a size that overflows a 32-bit int when the position is
    // added, and a value that is no array.
    for (const char *cells : {"[]", "[[0,0,2,1], [1,0,1,2]]", "[[1,1,2,1]]", "[[0,0,0,1]]", "[[1,1,-1,-1]]", "[[0,0]]",
                              "[[1,1,2147483647,1]]", "7"})
        EXPECT_FALSE(read(cells)) << cells;
}

TEST_F(Wall, DecidesWhoMayView)
{
    struct Case
    {
        const char *role;
        int granted, expired, orgStatus, userStatus;
        const char *outcome;
    };
    QvCore *core = QvCore::Instance();
    QObject receiver;
    QString notice;
    // The connections run directly within checkViewPermission(), so the notice is set before it is
    // compared. As it is appended to the outcome, a message box in a "full" or "trial" case fails
    // the test too.
    QObject::connect(core, &QvCore::signalAuthMessBox_org, &receiver, [&] { notice = " org"; });
    QObject::connect(core, &QvCore::signalAuthMessBox_orgWait, &receiver, [&] { notice = " wait"; });
    QObject::connect(core, &QvCore::signalAuthMessBox_email, &receiver, [&] { notice = " email"; });
    JxPermissionsManager &rights = *JxPermissionsManager::Instance();
    rights.bizAuthority = true;

    // The cases show which value wins. A grant gives "user" full view, yet "admin" with a grant
    // and organisation status 5 gets only a trial. For "admin-branch" the organisation status is
    // the same 1 that gives "admin-video" a trial, but a user status of 3 or 1 refuses the view,
    // with or without a message.
    for (const Case &c : {Case{"user", 1, 1, 1, 0, "full"}, Case{"user", 0, 0, 3, 0, "full"},
                          Case{"admin-special", 0, 1, 3, 0, "full"}, Case{"user", 0, 1, 1, 0, "trial"},
                          Case{"admin", 1, 1, 5, 0, "trial"}, Case{"admin-video", 0, 0, 1, 0, "trial"},
                          Case{"admin", 0, 1, 6, 0, "none org"}, Case{"admin-normal", 0, 1, 4, 0, "none wait"},
                          Case{"admin-branch", 0, 0, 1, 3, "none email"}, Case{"admin-branch", 0, 0, 1, 1, "none"}}) {
        rights.roleName = QString(c.role);
        rights.videoViewGranted = c.granted;
        rights.expireStatus = c.expired;
        rights.orgCertStatus = c.orgStatus;
        rights.userStatus = c.userStatus;
        notice.clear();
        // The permission check has to come first, since it raises the signals; the trial mode is
        // asked for only when viewing is allowed.
        const QString right = !manager.checkViewPermission() ? "none" : manager.isTryViewMode() ? "trial" : "full";
        EXPECT_EQ(right + notice, c.outcome) << c.role;
    }
}

TEST_F(Wall, ATrialStartsWithAnyWindowAndEndsForQueuedOnesToo)
{
    JxPermissionsManager::Instance()->bizAuthority = true;
    JxPermissionsManager::Instance()->expireStatus = 1;
    QSignalSpy trials(&manager, &VideoManager::signalTryToView);

    // Naming a window explicitly must start the trial just as an automatic choice would, and
    // exactly once.
    EXPECT_EQ(manager.attachDevice("a", 1), 1);
    EXPECT_EQ(trials.size(), 1);
    manager.startPlayback("a", QDateTime::currentDateTime(), true);
    EXPECT_EQ(status(0, VIDEO_MODE_PLAYBACK), PLAY_STATUS_STOPPED);

    // Window 1 only holds its device so far. Once the trial has run out, starting it must fail,
    // and a new device is refused with -1 instead of a window index.
    QvCore::Instance()->tryViewExpired = true;
    manager.restartPreview(1);
    EXPECT_EQ(manager.playingWindowCount(), 0);
    EXPECT_EQ(manager.attachDevice("b", -1), -1);
}

TEST_F(Heartbeat, KeepsAddressesAliveAndCountsThePlayback)
{
    FakePlayers::addDevice("b", DEVICE_FACTORY_JX);
    FakePlayers::addDevice("c", DEVICE_FACTORY_JX);
    // Of the three devices only b should be kept alive: a is added without the JX factory, and c
    // is asleep.
    DeviceMgr::Instance()->GetDevice("c")->sleepStatus = 1;
    const QDateTime now = QDateTime::currentDateTime();
    players->cloudSections = {{0, now.addDays(1).toMSecsSinceEpoch(), 0, 0, {}, 0}};
    QSignalSpy minutes(&manager, &VideoManager::signalPlaybackContinuedOneMinutes);
    for (const char *id : {"a", "b", "c"})
        play(id);
    manager.startPlayback("a", now, true);

    ASSERT_EVENTUALLY(minutes.size() >= 2 && !players->calls("keep").isEmpty());
    // The first signal comes at 60 seconds and each further one 20 seconds later, so two signals
    // mean 40 + 20 * 2 = 80.
    EXPECT_EQ(manager.playbackContinuedSeconds(), 40 + 20 * minutes.size());
    EXPECT_EQ(players->calls("keep"), players->calls("keep b"));
    manager.stopPlayback(0);
    EXPECT_EQ(manager.playbackContinuedSeconds(), 0);
}

TEST_F(Heartbeat, KeepsTheAddressOfAWindowOutsideTheWallAlive)
{
    FakePlayers::addDevice("b", DEVICE_FACTORY_JX);
    // The adapter has index -1 and is not reached through the manager, so its heartbeat cannot
    // depend on the windows of the wall. Two calls are awaited to show that it repeats.
    VideoCtrlSingleAdapter adapter(-1);
    adapter.attachDevice("b");
    adapter.startPreview("b");
    ASSERT_EVENTUALLY(players->calls("keep b").size() >= 2);
}

TEST_F(Wall, PollsPageAfterPage)
{
    VideoPollManager &polling = *VideoPollManager::Instance();
    players->refreshResults = {{"cam3", PLAY_ERROR_OFFLINE}};
    QSignalSpy switches(&polling, &VideoPollManager::signalUpdatePollState);
    QStringList pages;
    QObject receiver;
    // A page is noted when its switch ends, as the number of playing windows is settled only then.
    // Pausing at the fourth page stops the rotation, so the exact counts below hold.
    QObject::connect(&polling, &VideoPollManager::signalUpdatePollState, &receiver, [&](bool hasEnded) {
        if (hasEnded)
            pages << QString("%1+%2").arg(window(0).getDeviceId(0)).arg(manager.playingWindowCount());
        if (pages.size() == 4)
            polling.pausePoll();
    });

    polling.startDevicePoll(makeDevices(45), 1, "plan");
    ASSERT_EVENTUALLY(pages.size() == 4);
    // 45 cameras in 16 windows make pages of 16, 16 and 13, after which the plan starts over. The
    // offline cam3 lowers the first page to 15 playing.
    EXPECT_EQ(pages, (QStringList{"cam0+15", "cam16+16", "cam32+13", "cam0+15"}));
    EXPECT_EQ(firstArguments(switches), (QList<int>{0, 1, 0, 1, 0, 1, 0, 1}));
    const QStringList records = takeRecords();
    // One record for each camera put on the wall, including the one that fails: 16 + 16 + 13 + 16
    // = 61. The layout picked by the plan is not stored as a choice of the user.
    EXPECT_EQ(records.count("generalStorePreviewScene"), 61);
    EXPECT_FALSE(records.contains("generalStoreUserInfo"));

    // Going back from the first page wraps round to the last, and paging by hand leaves the plan
    // paused.
    polling.showPreviousPage();
    ASSERT_EVENTUALLY(pages.last() == "cam32+13");
    EXPECT_TRUE(polling.isPaused());
    manager.setCurVideoIndex(5);
    polling.stopPoll();
    EXPECT_EQ(manager.playingWindowCount(), 0);
    EXPECT_EQ(manager.curVideoIndex(), 0);
    EXPECT_TRUE(polling.getPollingId().isEmpty());
}

TEST_F(Wall, APlanOfOnePageEndsItsSwitchDespiteASilentCameraAndStays)
{
    VideoPollManager &polling = *VideoPollManager::Instance();
    // cam1 never answers, so only this limit can end the switch.
    playEnvironment().pollSwitchLimit = std::chrono::milliseconds(20);
    players->silentDevices = {"cam1"};
    QStringList order;
    QObject receiver;
    QObject::connect(&polling, &VideoPollManager::signalUpdatePollState, &receiver,
                     [&](bool hasEnded) { order << (hasEnded ? "end" : "begin"); });
    QObject::connect(&polling, &VideoPollManager::signalFibiddenPoll, &receiver, [&] { order << "one page"; });

    polling.startDevicePoll(makeDevices(5), 1, "plan");
    ASSERT_EVENTUALLY(order.size() == 3);
    EXPECT_EQ(order, (QStringList{"begin", "end", "one page"}));
    EXPECT_EQ(manager.splitScreenMode(), SPLIT_SCREEN_9);

    // Four windows split the five cameras into two pages, and nine hold them all again. Each
    // change ends its switch before the call returns, and the return to one page is announced
    // again.
    manager.setSplitScreenMode(SPLIT_SCREEN_4);
    manager.setSplitScreenMode(SPLIT_SCREEN_9);
    EXPECT_EQ(order.mid(3), (QStringList{"end", "end", "one page"}));
    // With two pages the rotation has to resume by itself; the second page holds only cam4.
    manager.setSplitScreenMode(SPLIT_SCREEN_4);
    ASSERT_EVENTUALLY(shows(0, "cam4"));
}

TEST_F(Wall, ALargerLayoutShowsMoreOfThePlanAtOnce)
{
    VideoPollManager &polling = *VideoPollManager::Instance();
    // The long interval leaves page turns to the calls below.
    polling.startDevicePoll(makeDevices(12), 600, "plan");
    manager.setSplitScreenMode(SPLIT_SCREEN_4);
    polling.showNextPage();
    ASSERT_EVENTUALLY(shows(0, "cam4") && shows(3, "cam7"));
    const int starts = players->calls("w0 start").size();

    // The larger layout starts from the first camera on show, not from a multiple of nine. Windows
    // 0 to 3 keep cam4 to cam7 without a restart, and 4 to 7 add cam8 to cam11, where the plan
    // ends.
    manager.setSplitScreenMode(SPLIT_SCREEN_9);
    ASSERT_EVENTUALLY(shows(4, "cam8") && shows(7, "cam11"));
    EXPECT_EQ(manager.heldDevice(8), "");
    EXPECT_EQ(players->calls("w0 start").size(), starts) << "the others play on";
    polling.showNextPage();
    ASSERT_EVENTUALLY(shows(0, "cam0") && shows(8, "cam8"));
}

TEST_F(Wall, APlanWhoseOrderChangesShowsEachCameraOnce)
{
    VideoPollManager &polling = *VideoPollManager::Instance();
    QVector<QString> cameras = makeDevices(20);
    polling.startDevicePoll(cameras, 600, "plan");
    ASSERT_EVENTUALLY(shows(0, "cam0") && shows(15, "cam15"));
    // The reversed plan begins with cam19 to cam16, the four cameras not yet shown. The change
    // leaves the current page alone, and the next page brings those four rather than repeating
    // cameras already seen.
    std::reverse(cameras.begin(), cameras.end());
    polling.changePlan(cameras, "plan");
    EXPECT_TRUE(shows(0, "cam0"));
    polling.showNextPage();
    ASSERT_EVENTUALLY(shows(0, "cam19") && shows(3, "cam16"));
}

TEST_F(Wall, ClosingAWindowOfAPlanKeepsWhatWasSavedBefore)
{
    QvCore::Instance()->InsertPlayDeviceInfo("a", play("a"));
    VideoPollManager::Instance()->startDevicePoll(makeDevices(5), 60, "plan");
    // On the plain wall this call deletes the stored row of the window. During a plan the window
    // shows a camera of the plan, so the row of a must survive.
    manager.stopPreview(0);
    EXPECT_EQ(manager.heldDevice(0), "");
    EXPECT_EQ(savedWindows(), QList<int>{0});
}

TEST_F(Wall, TheLayoutOfThePlanEndsWithIt)
{
    VideoPollManager &polling = *VideoPollManager::Instance();
    manager.setSplitScreenMode(SPLIT_SCREEN_4);
    polling.startDevicePoll(makeDevices(5), 60, "plan");
    EXPECT_EQ(manager.splitScreenMode(), SPLIT_SCREEN_9);
    polling.stopPoll();
    EXPECT_EQ(manager.splitScreenMode(), SPLIT_SCREEN_4);
    EXPECT_EQ(manager.playingWindowCount(), 0);

    polling.startDevicePoll(makeDevices(5), 60, "plan");
    // A layout chosen while the plan runs replaces the one to go back to, so stopping keeps 16
    // windows instead of returning to 4.
    manager.getScreenSplitMgr()->chooseSplitMode(SPLIT_SCREEN_16);
    polling.stopPoll();
    EXPECT_EQ(manager.splitScreenMode(), SPLIT_SCREEN_16);
}

TEST_F(Wall, ADeviceThatEndsAPlanPlaysInAWindowThatTheFormerLayoutShows)
{
    VideoPollManager &polling = *VideoPollManager::Instance();
    manager.setSplitScreenMode(SPLIT_SCREEN_4);
    polling.startDevicePoll(makeDevices(5), 60, "plan");
    // Stopping the plan inside the check shrinks the wall from nine windows to four in the middle
    // of the drop. Window 7 is then hidden, so the target has to be settled after the check, and a
    // lands in window 0.
    manager.setDropCheck([&] {
        polling.stopPoll();
        return true;
    });
    manager.dropDevice("a", {}, 7);
    EXPECT_EQ(manager.heldDevice(0), "a");
    EXPECT_EQ(manager.curVideoIndex(), 0);
}
