/*
 * Tests the wall of video windows with scripted players in place of real ones. `players` is told
 * beforehand which devices stay silent, are refused or have recordings, and it notes the calls
 * that it gets. The steps then compare the pictures on the wall and those calls with what was
 * arranged. One case goes through layouts, failures, swapping and full screen, the other through
 * playback; within a case, the steps build on the windows left by the ones before.
 */
#include "FakeWall.h"

using namespace fakewall;

namespace {

void watchLive(tour::User &user)
{
    user.step("the empty wall");
    user.waitFor("wgt_Video3");

    user.step("the layouts");
    user.click("pBtn_Split");
    user.waitFor("pBtn_Layout3");

    user.step("windows play, load, stall and fail");
    user.click("pBtn_Layout3");
    // Set before play(), so that the windows meet these results when they start. Of the windows 0
    // to 6, number 4 gets no picture and number 5 is refused, which leaves the 5 pictures awaited
    // below.
    players->silentDevices = {cameraId(4)};
    players->refreshResults = {{cameraId(5), PLAY_ERROR_OFFLINE}};
    play(0, 6);
    waitForPictures(user, 5);
    // Players are addressed by window: "w3" is the one in wgt_Video3, whose stall label is checked
    // further down.
    players->report("w3", PLAY_STATUS_BUFFERING);
    user.click("wgt_Video0");
    tour::inGui([] {
        manager().setMute(false, VIDEO_MODE_LIVE, 0);
        manager().getVideoCtrlAdapter(0)->startRecord(VIDEO_MODE_LIVE);
    });
    user.waitUntil("it records", [] { return manager().getVideoCtrlAdapter(0)->isRecording(VIDEO_MODE_LIVE); });
    user.waitFor("wgt_Video0/wgt_BottomBar");
    waitUntilAboveVideo(user, "wgt_Video3/lab_Stall", wall::bar);
    waitUntilAboveVideo(user, "wgt_Video4/wgt_Cover", wall::busyWindow);

    user.step("one window is retried and two are swapped");
    // With the refusal taken back, the retry in window 5 succeeds and makes the sixth picture.
    // Swapping two windows doesn't change that number.
    players->refreshResults = QMap<QString, int>();
    user.click("wgt_Video5/pBtn_Retry");
    user.drag("wgt_Video1", {{100, 100}, {140, 110}, {450, 120}, {500, 120}});
    user.waitUntil("the devices have changed places", [] { return deviceIn(1) == "2" && deviceIn(2) == "1"; });
    waitForPictures(user, 6);

    user.step("a window is shown alone");
    user.doubleClick("wgt_Video2");
    user.wheel("wgt_Video2", 1);
    user.waitUntil("the picture is zoomed", [] { return !players->calls("w2 zoom 1.25").isEmpty(); });
    waitForPictures(user, 1);

    user.step("a custom layout is designed");
    user.doubleClick("wgt_Video2");
    user.click("pBtn_Split");
    user.click("pBtn_Layout201");
    user.drag("wgt_Canvas", {{40, 40}, {150, 100}, {300, 180}});

    user.step("the custom layout is shown");
    user.click("pBtn_Confirm");
    waitForPictures(user, 5);
    user.click("pBtn_Split");
    user.waitFor("pBtn_Edit");

    user.step("64 windows");
    user.click("pBtn_Edit");
    user.click({"wgt_Canvas", QPoint(40, 40)});
    for (const char *field : {"spin_Rows", "spin_Columns"})
        user.wheel(field, 5);
    user.click("pBtn_Confirm");
    // Windows 7 to 63 join the seven that are already in use. Device 20 is refused and device 4 is
    // still silent, so 62 of 64 show a picture.
    players->refreshResults = {{cameraId(20), PLAY_ERROR_OFFLINE}};
    play(7, 63);
    waitForPictures(user, 62);

    user.step("full screen");
    // Counted before full screen and compared after the return, so a restart on the way in or out
    // would show.
    const int starts = players->calls("start").size();
    user.click("pBtn_Zoom");
    waitUntilAboveVideo(user, "pBtn_ExitFullScreen", qRgb(0x2B, 0x36, 0x44));
    waitForPictures(user, 62);

    user.step("back from full screen");
    user.press(Qt::Key_Escape);
    // In full screen the video area belongs to another top-level window, so its window() tells
    // when it is back in the page.
    user.waitUntil("the wall is back", [] { return page->videoArea()->window() == page; });
    waitForPictures(user, 62);
    EXPECT_EQ(players->calls("start").size(), starts) << "the players have kept their windows";

    user.step("the custom layout is deleted");
    user.click("pBtn_Split");
    user.click("pBtn_Delete");
    user.click("pBtn_Confirm");
    user.waitUntil("it is gone", [] { return !manager().getScreenSplitMgr()->layout(SPLIT_SCREEN_CUSTOM_FIRST); });
    user.settle();
    tour::inGui([] { page->drawFrames(); });
}

void watchRecordings(tour::User &user)
{
    const QDateTime now = QDateTime::currentDateTime();
    const auto start = [&] {
        manager().setVideoMode(VIDEO_MODE_PLAYBACK);
        manager().startPlayback(cameraId(1), now.addSecs(-600), true);
    };

    user.step("there is no recording");
    tour::inGui(start);
    user.waitFor("wgt_Playback/pBtn_Retry");

    user.step("a period is chosen for download");
    // The section reaches a minute past the present, so it covers the time ten minutes ago that
    // `start` asks for. The same call ended in a retry button above, when there was no section.
    players->cloudSections = {{0, now.addSecs(60).toMSecsSinceEpoch(), 0, 0, {}, 0}};
    tour::inGui(start);
    waitForPictures(user, 1);
    user.click("pBtn_Download");
    user.waitFor("edit_Start");

    user.step("the download has been added");
    user.click("pBtn_Confirm");
    manager().getVideoCtrlAdapter(0)->updateDownloadVideoStatus(false, 0, 0);
    user.waitFor("pBtn_GoTo");

    user.step("the playback has ended");
    players->report("p0", PLAY_STATUS_FINISHED);
    user.waitFor("wgt_Playback/wgt_Cover");
}

} // namespace

static const tour::TestCase videoWall("VideoWall", openWall, watchLive);
static const tour::TestCase videoPlayback("VideoPlayback", openWall, watchRecordings);
