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
    const auto camera = DeviceMgr::GetInstance()->GetDevice(cameraId(0));
    camera->talkSupported = camera->ptzSupported = camera->ebikeDetection = true;
    camera->kitchenServiceEnabled = camera->hasYuncunOrder = true;
    camera->GetDeviceInfoPtr()->access.supportZoom = 1;

    std::vector<SPECIFIC_REGION> sections;
    const qint64 minute = 60'000, now = QDateTime::currentMSecsSinceEpoch();
    for (qint64 end = now; end > now - 48 * 60 * minute; end -= 17 * minute)
        sections.push_back({end - 14 * minute, end, 0, 0, {}, 0});
    players->cloudSections = sections;
    players->cardSections = sections;
    return page;
}

void expectCall(tour::Person &person, const QString &call)
{
    person.waitUntil("a player is asked: " + call, [&] { return !players->calls(call).isEmpty(); });
}

void useLiveControls(tour::Person &person)
{
    person.step("the quality list");
    play(0, 2);
    waitForPictures(person, 3);
    person.waitUntil("so many windows have switched to SD", [] {
        return tour::toolbarControl("pBtn_Quality")->property("text") ==
               GlobalObj::GetInstance()->GetVideoQualityName(VIDEO_QUALITY_SD);
    });
    useToolbar(person, "pBtn_Quality");

    person.step("a snapshot is saved while a recording runs");
    person.click("WgtSelectVideoQuality/pBtn_Choice1");
    expectCall(person, "w0 quality 1");
    person.see("JxToastDlg");
    useToolbar(person, "pBtn_Record");
    expectCall(person, "w0 record");
    useToolbar(person, "pBtn_ScreenShot");
    person.see("WgtAlreadySave/pBtn_Open");

    person.step("the volume");
    useToolbar(person, "pBtn_Volume");
    person.click("m_pBtnVolume");
    expectCall(person, "w0 volume 50");

    person.step("talk needs a microphone");
    players->talkStatus = talkWithoutMicrophone;
    useToolbar(person, "pBtn_Talk");
    person.waitUntil("a toast says so", [] {
        const auto toasts = page->findChildren<JxToastDlg *>();
        return std::any_of(toasts.begin(), toasts.end(), [](const JxToastDlg *toast) {
            return toast->text() == tour::say("No microphone was found", "未检测到麦克风");
        });
    });

    person.step("the lens");
    players->talkStatus = 0;
    useToolbar(person, "pBtn_Talk");
    person.waitUntil("talk is on", [] { return manager().getVideoCtrlAdapter(0)->playState(0).controls.talking; });
    useToolbar(person, "m_btnFocusZoom");
    person.click("pbt_zoomstep_add");
    expectCall(person, "w0 lens zoom 2");

    person.step("the PTZ pad");
    for (const auto &[point, call] : {std::pair{QPoint(59, 100), "w0 ptz 3 go"}, {QPoint(59, 20), "w0 ptz 1 go"}}) {
        useToolbar(person, "pBtn_Ptz"); // closes the pad first, by a click elsewhere
        person.click({"WgtPtz", point});
        expectCall(person, call);
    }
}

void usePlaybackControls(tour::Person &person)
{
    person.step("the speed list");
    closePopups(person);
    person.click("pBtn_Playback");
    waitForPictures(person, 1);
    useToolbar(person, "pBtn_Speed");

    person.step("the sources");
    person.click("WgtSelectVideoSpeed/pBtn_Choice3");
    expectCall(person, "p0 speed 3");
    closePopups(person);
    person.click("pBtn_SwitchTimeLine");

    person.step("the timeline is dragged and zoomed");
    person.click("WgtSelectTimeLine/pBtn_Choice2");
    expectCall(person, "p0 play card");
    person.moveTo("wgt_Playback");
    waitUntilAboveVideo(person, "WgtPlaybackControl", qRgb(0xE1, 0xE3, 0xE6));
    person.waitUntil("the day is loaded", [] { return page->findChild<QWidget *>("WgtPlaybackControl")->isEnabled(); });
    person.drag("WgtPlaybackControl", {{200, 20}, {260, 20}, {400, 20}});
    person.waitUntil("it seeks", [] { return players->calls("p0 play card").size() == 2; });
    person.wheel("WgtPlaybackControl", 1);
    person.click("pBtn_TimeSpan");
    person.see("m_pSliderZoom");

    person.step("the calendar");
    closePopups(person);
    person.moveTo("wgt_Playback");
    person.click("pBtn_DatePicker");

    person.step("the playback is paused and a download has ended");
    const int loads = players->calls("p0 play card").size();
    person.click("CalendarEnsureBtn");
    person.waitUntil("the date is played", [&] { return players->calls("p0 play card").size() > loads; });
    person.waitUntil("it can be paused", [] { return tour::toolbarControl("m_btnPlayBack")->isEnabled(); });
    useToolbar(person, "m_btnPlayBack");
    tour::inGui([] { emit manager().signalOpenDownloadFile("clip.mp4"); });
    waitUntilAboveVideo(person, "WgtDownloadAlreadySave", qRgb(0x40, 0x3E, 0x41));
}

void usePollingControls(tour::Person &person)
{
    person.step("polling is paused on its second page");
    person.click("pBtn_Live");
    person.click("m_btnStopPlay");
    tour::inGui([] {
        QVector<QString> cameras;
        for (int number = 0; number < 20; ++number)
            cameras << cameraId(number);
        VideoPollManager::GetInstance()->startDevicePoll(cameras, 60, "plan");
    });
    const auto hasSwitched = [] { return tour::toolbarControl("pBtn_StopPolling")->isEnabled(); };
    person.waitUntil("the first page plays", hasSwitched);
    useToolbar(person, "m_pBtnPollNextPage");
    waitForPictures(person, 4);
    person.waitUntil("the second page plays", hasSwitched);
    useToolbar(person, "pBtn_SwitchPolling");
    EXPECT_TRUE(VideoPollManager::GetInstance()->isPaused());
    person.click("pBtn_PollingInternal");

    person.step("polling is stopped");
    person.click("FmSelectPollInterval/pBtn_Choice3");
    person.click("pBtn_StopPolling");
    person.click("pBtn_Confirm");
    person.see("pBtn_Live");
}

void useAllControls(tour::Person &person)
{
    useLiveControls(person);
    usePlaybackControls(person);
    usePollingControls(person);
}

} // namespace

static const tour::TestCase wide(
    "VideoToolbar",
    [] {
        return openWithToolbar({1700, 860});
    },
    useAllControls);
static const tour::TestCase narrow(
    "VideoToolbarNarrow",
    [] {
        return openWithToolbar({1120, 700});
    },
    useAllControls);
