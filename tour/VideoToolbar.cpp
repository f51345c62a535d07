#include "FakeWall.h"
#include "guide/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <video/VideoPollManager.h>

#include <QApplication>

using namespace fakewall;

namespace {

// Camera 0 has every ability, and recordings for the last two days.
QWidget *openWithToolbar(QSize size)
{
    openWall()->resize(size);
    const auto camera = DeviceMgr::GetInstance()->GetDevice(cameraId(0));
    camera->talkSupported = camera->ptzSupported = camera->ebikeDetection = true;
    camera->hasSceneIntelligenceOrder = camera->hasYuncunOrder = true;
    camera->GetDeviceInfoPtr()->access.supportZoom = 1;

    std::vector<SPECIFIC_REGION> sections;
    const qint64 minute = 60'000, now = QDateTime::currentMSecsSinceEpoch();
    for (qint64 end = now; end > now - 48 * 60 * minute; end -= 17 * minute)
        sections.push_back({end - 14 * minute, end, 0, 0, {}, 0});
    players->cloudSections = sections;
    players->cardSections = sections;
    return page;
}

QWidget *control(const char *name)
{
    QWidget *window = tour::isClientRunning() ? static_cast<QWidget *>(g_pMainWindow) : page;
    return window->findChild<QWidget *>(name);
}

// Opens the overflow bar first when the button lies there.
void use(tour::Person &person, const char *button)
{
    if (!tour::inGui([&] { return control(button)->isVisible(); }))
        person.click("moreBtn");
    person.click(button);
}

void closePopups(tour::Person &person)
{
    while (tour::inGui([] { return QApplication::activePopupWidget() != nullptr; }))
        person.click("deviceName");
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
        return control("pBtn_Quality")->property("text") ==
               GlobalObj::GetInstance()->GetVideoQualityName(VIDEO_QUALITY_SD);
    });
    use(person, "pBtn_Quality");

    person.step("a snapshot is saved while a recording runs");
    person.click("WgtSelectVideoQuality/pBtn_Choice1");
    expectCall(person, "w0 quality 1");
    person.see("JxToastDlg");
    use(person, "pBtn_Record");
    expectCall(person, "w0 record");
    use(person, "pBtn_ScreenShot");
    person.see("WgtAlreadySave/pBtn_Open");

    person.step("the volume");
    closePopups(person);
    use(person, "pBtn_Volume");
    person.click("m_pBtnVolume");
    expectCall(person, "w0 volume 50");

    person.step("the lens");
    closePopups(person);
    use(person, "pBtn_Talk");
    expectCall(person, "w0 talk on");
    closePopups(person);
    use(person, "m_btnFocusZoom");
    person.click("pbt_zoomstep_add");
    expectCall(person, "w0 lens zoom 2");

    person.step("the PTZ pad");
    closePopups(person);
    use(person, "pBtn_Ptz");
    person.click({"WgtPtz", QPoint(59, 20)});
    expectCall(person, "w0 ptz 1 go");
}

void usePlaybackControls(tour::Person &person)
{
    person.step("the speed list");
    closePopups(person);
    person.click("pBtn_Playback");
    waitForPictures(person, 1);
    use(person, "pBtn_Speed");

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
    person.waitUntil("the day is loaded", [] { return control("WgtPlaybackControl")->isEnabled(); });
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
    person.waitUntil("it can be paused", [] { return control("m_btnPlayBack")->isEnabled(); });
    use(person, "m_btnPlayBack");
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
    const auto hasSwitched = [] { return control("pBtn_StopPolling")->isEnabled(); };
    person.waitUntil("the first page plays", hasSwitched);
    use(person, "m_pBtnPollNextPage");
    waitForPictures(person, 4);
    person.waitUntil("the second page plays", hasSwitched);
    use(person, "pBtn_SwitchPolling");
    EXPECT_TRUE(VideoPollManager::GetInstance()->isPaused());
    person.click("pBtn_PollingInternal");

    person.step("polling is stopped");
    person.click("FmSelectPollInterval/pBtn_Choice3");
    person.click("pBtn_StopPolling");
    person.click("pBtn_Confirm");
    person.see("pBtn_Live");
}

void useToolbar(tour::Person &person)
{
    useLiveControls(person);
    usePlaybackControls(person);
    usePollingControls(person);
}

// The whole client, with its real players and a camera of the testbed.
void useToolbarOnRealVideo(tour::Person &person)
{
    const auto state = [](VIDEO_MODE mode) { return manager().getVideoCtrlAdapter(0)->playState(mode); };
    const auto waitForStatus = [&](VIDEO_MODE mode, PLAY_STATUS_E status) {
        person.waitUntil(QString("the status is %1").arg(status),
                         [&] { return state(mode).controls.playStatus == status; });
        person.settle();
    };

    person.step("a snapshot of the live view");
    tour::signIn(person);
    person.click("m_pBtnMonitor");
    person.click("lineEdit_search");
    tour::inGui([] { QApplication::focusWidget()->setProperty("text", "正门"); });
    person.press(Qt::Key_Return);
    person.waitUntil("the camera is found", [] { return DeviceMgr::Instance()->GetDevice("WW24011101")->isOnline(); });
    tour::inGui([] { emit QvCore::Instance()->signalStartPreview("WW24011101", {}); });
    waitForStatus(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING);
    use(person, "pBtn_ScreenShot");
    person.see("WgtAlreadySave/pBtn_Open");

    person.step("the cloud recording's timeline is dragged back");
    person.click("pBtn_Playback");
    waitForStatus(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING);
    const qint64 before = state(VIDEO_MODE_PLAYBACK).position;
    person.moveTo("wgt_Playback");
    person.drag("WgtPlaybackControl", {{200, 20}, {260, 20}, {400, 20}});
    person.waitUntil("an earlier time is played", [&] { return state(VIDEO_MODE_PLAYBACK).position < before; });
    waitForStatus(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING);

    person.step("the playback is paused and resumed");
    use(person, "m_btnPlayBack");
    waitForStatus(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PAUSED);
    use(person, "m_btnPlayBack");
    waitForStatus(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING);
}

} // namespace

static const tour::Stop realVideo("VideoToolbarReal", useToolbarOnRealVideo);
static const tour::Stop wide(
    "VideoToolbar",
    [] {
        return openWithToolbar({1700, 860});
    },
    useToolbar);
static const tour::Stop narrow(
    "VideoToolbarNarrow",
    [] {
        return openWithToolbar({1120, 700});
    },
    useToolbar);
