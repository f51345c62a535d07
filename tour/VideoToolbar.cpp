/*
 * Operates the toolbar over the video windows against a fake wall, whose players record what they
 * are asked to do. A test clicks a button, then waits for the recorded call, a widget or a colour
 * above the video. The full tour goes from live video through playback to polling, in that order,
 * and runs in a wide and a narrow window. A further test checks that a click beside an open popup
 * also chooses the window it hits.
 */
#include "FakeWall.h"
#include "support/Toolbar.h"

#include <video/VideoPollManager.h>
#include <widgets/notices/JxToastDlg.h>

using namespace fakewall;

namespace {

// Camera 0 has every ability, and recordings for the last two days.
QWidget *openWithToolbar(QSize size)
{
    openWall()->resize(fittingScreen(size));
    const auto camera = DeviceMgr::Instance()->GetDevice(cameraId(0));
    camera->talkSupported = camera->ptzSupported = camera->ebikeDetection = true;
    camera->kitchenServiceEnabled = camera->hasYuncunOrder = true;
    camera->GetDeviceInfoPtr()->abilities.supportZoom = true;

    std::vector<SPECIFIC_REGION> sections;
    const qint64 minute = 60'000, now = QDateTime::currentMSecsSinceEpoch();
    // Sections of 14 minutes with gaps of 3, from the newest back: the first ends now, the next
    // one 17 minutes ago. Two days are 2880 minutes, and the last end is 169 * 17 = 2873 minutes
    // back, which makes 170 sections.
    for (qint64 end = now; end > now - 48 * 60 * minute; end -= 17 * minute)
        sections.push_back({end - 14 * minute, end, 0, 0, {}, 0});
    players->cloudSections = sections;
    players->cardSections = sections;
    return page;
}

// The players keep their calls, so an earlier equal call satisfies this too. Where a call is
// repeated, the steps compare the number of calls instead.
void expectCall(tour::User &user, const QString &call)
{
    user.waitUntil("a player is asked: " + call, [&] { return !players->calls(call).isEmpty(); });
}

void useLiveControls(tour::User &user)
{
    user.step("the quality list");
    play(0, 2);
    waitForPictures(user, 3);
    // The switch comes by itself after the pictures have started. Opening the list earlier could
    // show the quality from before.
    user.waitUntil("so many windows have switched to SD", [] {
        return tour::toolbarControl("pBtn_Quality")->property("text") ==
               GlobalObj::Instance()->GetVideoQualityName(VIDEO_QUALITY_SD);
    });
    useToolbar(user, "pBtn_Quality");

    user.step("a snapshot is saved while a recording runs");
    user.click("WgtSelectVideoQuality/pBtn_Choice1");
    expectCall(user, "w0 quality 1");
    user.waitFor("JxToastDlg");
    useToolbar(user, "pBtn_Record");
    expectCall(user, "w0 record");
    useToolbar(user, "pBtn_ScreenShot");
    user.waitFor("WgtAlreadySave/pBtn_Open");

    user.step("the volume");
    useToolbar(user, "pBtn_Volume");
    user.click("m_pBtnVolume");
    expectCall(user, "w0 volume 50");

    user.step("talk needs a microphone");
    // Set before the click, as the fake player answers with this status. The next step sets it
    // back to 0 so that talk can start.
    players->talkStatus = talkWithoutMicrophone;
    useToolbar(user, "pBtn_Talk");
    user.waitUntil("a toast says so", [] {
        const auto toasts = page->findChildren<JxToastDlg *>();
        // The toast from the change of quality may still exist, so they are all searched for this
        // text.
        return std::any_of(toasts.begin(), toasts.end(), [](const JxToastDlg *toast) {
            return toast->text() == tour::say("No microphone was found", "未检测到麦克风");
        });
    });

    user.step("the lens");
    players->talkStatus = 0;
    useToolbar(user, "pBtn_Talk");
    user.waitUntil("talk is on", [] { return manager().getVideoCtrlAdapter(0)->playState(0).controls.talking; });
    useToolbar(user, "m_btnFocusZoom");
    user.waitFor("pbt_zoomstep_add");

    user.step("the PTZ pad");
    // The upper point of the pad leads to command 1, the lower one to command 3.
    for (const auto &[point, call] : {std::pair{QPoint(59, 100), "w0 ptz 3 go"}, {QPoint(59, 20), "w0 ptz 1 go"}}) {
        useToolbar(user, "pBtn_Ptz"); // closes the pad first, by a click elsewhere
        user.click({"WgtPtz", point});
        expectCall(user, call);
    }
}

void usePlaybackControls(tour::User &user)
{
    user.step("the speed list");
    closePopups(user);
    user.click("pBtn_Playback");
    waitForPictures(user, 1);
    useToolbar(user, "pBtn_Speed");

    user.step("the sources");
    user.click("WgtSelectVideoSpeed/pBtn_Choice3");
    expectCall(user, "p0 speed 3");
    closePopups(user);
    user.click("pBtn_SwitchTimeLine");

    user.step("the timeline is dragged and zoomed");
    user.click("WgtSelectTimeLine/pBtn_Choice2");
    expectCall(user, "p0 play card");
    user.moveTo("wgt_Playback");
    // The bar is drawn over the video, so its colour is awaited before it is dragged.
    waitUntilAboveVideo(user, "WgtPlaybackControl", qRgb(0xE1, 0xE3, 0xE6));
    user.waitUntil("the day is loaded", [] { return page->findChild<QWidget *>("WgtPlaybackControl")->isEnabled(); });
    user.drag("WgtPlaybackControl", {{200, 20}, {260, 20}, {400, 20}});
    // The first such call came from choosing the source, so the second one is the seek.
    user.waitUntil("it seeks", [] { return players->calls("p0 play card").size() == 2; });
    user.wheel("WgtPlaybackControl", 1);
    user.click("pBtn_TimeSpan");
    user.waitFor("m_pSliderZoom");

    user.step("the calendar");
    closePopups(user);
    user.moveTo("wgt_Playback");
    user.click("pBtn_DatePicker");

    user.step("the playback is paused and a download has ended");
    // Counted before the click, because the drag and other steps have already caused calls of this
    // kind.
    const int loads = players->calls("p0 play card").size();
    user.click("CalendarEnsureBtn");
    user.waitUntil("the date is played", [&] { return players->calls("p0 play card").size() > loads; });
    user.waitUntil("it can be paused", [] { return tour::toolbarControl("m_btnPlayBack")->isEnabled(); });
    useToolbar(user, "m_btnPlayBack");
    // No download runs: the signal alone makes the notice appear.
    tour::inGui([] { emit manager().signalOpenDownloadFile("clip.mp4"); });
    waitUntilAboveVideo(user, "WgtDownloadAlreadySave", qRgb(0x40, 0x3E, 0x41));
}

void usePollingControls(tour::User &user)
{
    user.step("polling is paused on its second page");
    user.click("pBtn_Live");
    user.click("m_btnStopPlay");
    tour::inGui([] {
        QVector<QString> cameras;
        // Twenty cameras need a second page. The steps wait for 4 pictures there, the rest after
        // 16 on the first.
        for (int number = 0; number < 20; ++number)
            cameras << cameraId(number);
        VideoPollManager::Instance()->startDevicePoll(cameras, 60, "plan");
    });
    // The button for the next page is disabled while a page is being loaded, so being enabled
    // again marks the end of the switch.
    const auto hasSwitched = [] { return tour::toolbarControl("m_pBtnPollNextPage")->isEnabled(); };
    user.waitUntil("the first page plays", hasSwitched);
    useToolbar(user, "m_pBtnPollNextPage");
    waitForPictures(user, 4);
    user.waitUntil("the second page plays", hasSwitched);
    useToolbar(user, "pBtn_SwitchPolling");
    EXPECT_TRUE(VideoPollManager::Instance()->isPaused());
    user.click("pBtn_PollingInternal");

    user.step("polling is stopped");
    user.click("FmSelectPollInterval/pBtn_Choice3");
    user.click("pBtn_StopPolling");
    user.click("pBtn_Confirm");
    user.waitFor("pBtn_Live");
}

// The next button would act on the camera that was chosen before.
void chooseWindowsBesidePopups(tour::User &user)
{
    user.step("a click beside the overflow bar also chooses the window that it hits");
    play(0, 2);
    waitForPictures(user, 3);
    // A single click has to close the popup and choose the window. The targets 1, 2 and 0 follow
    // each other, so a choice left from the call before can't satisfy the wait.
    const auto choose = [&](int window) {
        user.click(QString("wgt_Video%1").arg(window));
        user.waitUntil("it is chosen", [=] { return manager().curVideoIndex() == window; });
    };
    user.click("moreBtn");
    choose(1);

    user.step("so does one beside a list");
    useToolbar(user, "pBtn_Quality");
    choose(2);

    user.step("or beside the layouts");
    useToolbar(user, "pBtn_Split");
    choose(0);
}

// The playback part begins by closing the popups that the live part leaves open, and the polling
// part by returning to live video.
void useAllControls(tour::User &user)
{
    useLiveControls(user);
    usePlaybackControls(user);
    usePollingControls(user);
}

} // namespace

static const tour::TestCase wide(
    "VideoToolbar",
    [] {
        return openWithToolbar({1700, 860});
    },
    useAllControls);
// Uses the narrow size, where the toolbar has the overflow button that the first step clicks.
static const tour::TestCase beside(
    "VideoToolbarPopupsAndWindows",
    [] {
        return openWithToolbar({1120, 700});
    },
    chooseWindowsBesidePopups);
// Runs the same steps as the wide test, so useToolbar() has to reach the controls that no longer
// fit beside the others.
static const tour::TestCase narrow(
    "VideoToolbarNarrow",
    [] {
        return openWithToolbar({1120, 700});
    },
    useAllControls);
