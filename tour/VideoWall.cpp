#include "FakeWall.h"

using namespace fakewall;

namespace {

void watchLive(tour::Person &person)
{
    person.step("the empty wall");
    person.see("wgt_Video3");

    person.step("the layouts");
    person.click("pBtn_Split");
    person.see("pBtn_Layout3");

    person.step("windows play, load, stall and fail");
    person.click("pBtn_Layout3");
    players->silentDevices = {cameraId(4)};
    players->refreshResults = {{cameraId(5), PLAY_ERROR_OFFLINE}};
    play(0, 6);
    waitForPictures(person, 5);
    players->report("w3", PLAY_STATUS_BUFFERING);
    person.click("wgt_Video0");
    tour::inGui([] {
        manager().setMute(false, VIDEO_MODE_LIVE, 0);
        manager().getVideoCtrlAdapter(0)->startRecord(VIDEO_MODE_LIVE);
    });
    person.waitUntil("it records", [] { return manager().getVideoCtrlAdapter(0)->isRecording(VIDEO_MODE_LIVE); });
    person.see("wgt_Video0/wgt_BottomBar");
    waitUntilAboveVideo(person, "wgt_Video3/lab_Stall", wall::bar);
    waitUntilAboveVideo(person, "wgt_Video4/wgt_Cover", wall::busyWindow);

    person.step("one window is retried and two are swapped");
    players->refreshResults = QMap<QString, int>();
    person.click("wgt_Video5/pBtn_Retry");
    person.drag("wgt_Video1", {{100, 100}, {140, 110}, {450, 120}, {500, 120}});
    person.waitUntil("the devices have changed places", [] { return deviceIn(1) == "2" && deviceIn(2) == "1"; });
    waitForPictures(person, 6);

    person.step("a window is shown alone");
    person.doubleClick("wgt_Video2");
    person.wheel("wgt_Video2", 1);
    person.waitUntil("the picture is zoomed", [] { return !players->calls("w2 zoom 1.25").isEmpty(); });
    waitForPictures(person, 1);

    person.step("a custom layout is designed");
    person.doubleClick("wgt_Video2");
    person.click("pBtn_Split");
    person.click("pBtn_Layout201");
    person.drag("wgt_Canvas", {{40, 40}, {150, 100}, {300, 180}});

    person.step("the custom layout is shown");
    person.click("pBtn_Confirm");
    waitForPictures(person, 5);
    person.click("pBtn_Split");
    person.see("pBtn_Edit");

    person.step("64 windows");
    person.click("pBtn_Edit");
    person.click({"wgt_Canvas", QPoint(40, 40)});
    for (const char *field : {"spin_Rows", "spin_Columns"})
        person.wheel(field, 5);
    person.click("pBtn_Confirm");
    players->refreshResults = {{cameraId(20), PLAY_ERROR_OFFLINE}};
    play(7, 63);
    waitForPictures(person, 62);

    person.step("full screen");
    const int starts = players->calls("start").size();
    person.click("pBtn_Zoom");
    waitUntilAboveVideo(person, "pBtn_ExitFullScreen", qRgb(0x2B, 0x36, 0x44));
    waitForPictures(person, 62);

    person.step("back from full screen");
    person.press(Qt::Key_Escape);
    person.waitUntil("the wall is back", [] { return page->videoArea()->window() == page; });
    waitForPictures(person, 62);
    EXPECT_EQ(players->calls("start").size(), starts) << "the players have kept their windows";

    person.step("the custom layout is deleted");
    person.click("pBtn_Split");
    person.click("pBtn_Delete");
    person.click("pBtn_Confirm");
    person.waitUntil("it is gone", [] { return !manager().getScreenSplitMgr()->layout(SPLIT_SCREEN_CUSTOM_FIRST); });
    person.settle();
    tour::inGui([] { page->drawFrames(); });
}

void watchRecordings(tour::Person &person)
{
    const QDateTime now = QDateTime::currentDateTime();
    const auto start = [&] {
        manager().setVideoMode(VIDEO_MODE_PLAYBACK);
        manager().startPlayback(cameraId(1), now.addSecs(-600), true);
    };

    person.step("there is no recording");
    tour::inGui(start);
    person.see("wgt_Playback/pBtn_Retry");

    person.step("a period is chosen for download");
    players->cloudSections = {{0, now.addSecs(60).toMSecsSinceEpoch(), 0, 0, {}, 0}};
    tour::inGui(start);
    waitForPictures(person, 1);
    person.click("pBtn_Download");
    person.see("edit_Start");

    person.step("the download has been added");
    person.click("pBtn_Confirm");
    manager().getVideoCtrlAdapter(0)->updateDownloadVideoStatus(false, 0, 0);
    person.see("pBtn_GoTo");

    person.step("the playback has ended");
    players->report("p0", PLAY_STATUS_FINISHED);
    person.see("wgt_Playback/wgt_Cover");
}

} // namespace

static const tour::TestCase videoWall("VideoWall", openWall, watchLive);
static const tour::TestCase videoPlayback("VideoPlayback", openWall, watchRecordings);
