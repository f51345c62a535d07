#include "support/DeviceTree.h"
#include "support/Toolbar.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Brannock/QvLocalConfig.h>

#include <QApplication>
#include <QCalendarWidget>
#include <QDir>
#include <QImageReader>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScreen>

// Every control of the video toolbar in the whole client, with its real players and the testbed's cameras.
namespace {

using tour::Person;

// It can pan, tilt, zoom and focus, and detects e-bikes.
const char camera[] = "WW24011101";

constexpr int deviceRequest = 33; // the relay command that carries a device message

// The "subRequest" of a device message.
enum Command { FocusStep = 229, ZoomStep = 231, LensReset = 233 };

void prepare()
{
    qputenv("SDL_AUDIODRIVER", "dummy");
    tour::service().changeCamera(camera, R"({"labels": [1, 4]})"); // kitchens have intelligent events
}

PlayState state()
{
    const VideoManager *manager = VideoManager::GetInstance();
    return manager->getVideoCtrlAdapter(0)->playState(manager->videoMode());
}

void expectStatus(Person &person, PLAY_STATUS_E status)
{
    person.waitUntil(QString("the status is %1").arg(status), [=] { return state().controls.playStatus == status; });
    person.settle();
}

void expectPlaying(Person &person, const QString &deviceId)
{
    person.waitUntil(deviceId + " is started", [=] { return state().deviceId == deviceId; });
    expectStatus(person, PLAY_STATUS_PLAYING);
}

void expectCommand(Person &person, Command command)
{
    person.waitUntil(QString("the camera gets command %1").arg(command), [=] {
        const auto frames = tour::service().relay().frames("", testbed::RelayFrame::Command);
        return std::any_of(frames.begin(), frames.end(), [=](const testbed::RelayFrame &frame) {
            return QJsonDocument::fromJson(frame.content.c_str())["msgContent"]["subRequest"] == int(command);
        });
    });
}

void expectNoDialog(Person &person)
{
    person.waitUntil("no dialog is open", [] { return !QApplication::activeModalWidget(); });
}

QFileInfoList filesIn(const std::string &folder, const char *pattern)
{
    return QDir(QString::fromStdString(folder)).entryInfoList({pattern}, QDir::Files, QDir::Time);
}

void takeSnapshot(Person &person)
{
    const auto snapshots = [] { return filesIn(localConfigInstance()->GetCapturePath(), "*.jpg"); };
    const int before = tour::inGui(snapshots).size();
    useToolbar(person, "pBtn_ScreenShot");
    person.waitUntil("a snapshot is saved", [=] {
        const QFileInfoList files = snapshots();
        return files.size() > before && QImageReader(files.first().filePath()).size().width() >= 320;
    });
    person.see("WgtAlreadySave/pBtn_Open");
}

void switchSoundOn(Person &person)
{
    useToolbar(person, "pBtn_Volume");
    person.click("m_pBtnVolume");
    person.waitUntil("the sound is on", [] { return !state().controls.mute; });
}

void startRecording(Person &person)
{
    useToolbar(person, "pBtn_Record");
    person.waitUntil("it records", [] { return state().controls.recording; });
}

void finishRecording(Person &person)
{
    for (int seconds = 1; seconds <= 10; ++seconds)
        person.waitUntil("the recording grows", [=] { return state().recordSeconds >= seconds; });
    useToolbar(person, "pBtn_Record");
    person.waitUntil("the recording has ended", [] { return !state().controls.recording; });
    person.see("WgtAlreadySave/pBtn_Open");
}

void watchCamera(Person &person)
{
    person.doubleClick(row(person, "treeView_SelectOrg", camera));
    expectPlaying(person, camera);
}

void useLiveControls(Person &person)
{
    person.step("a snapshot in another quality");
    openBranches(person, "treeView_SelectOrg", {"110", "111"});
    watchCamera(person);
    const VIDEO_QUALITY other = state().controls.quality == VIDEO_QUALITY_SD ? VIDEO_QUALITY_HD : VIDEO_QUALITY_SD;
    useToolbar(person, "pBtn_Quality");
    person.click(QString("WgtSelectVideoQuality/pBtn_Choice%1").arg(other));
    person.waitUntil("the quality has changed", [=] { return state().controls.quality == other; });
    takeSnapshot(person);

    person.step("sound, talk and the lens during a recording");
    startRecording(person);
    switchSoundOn(person);
    for (const bool isOn : {true, false}) {
        useToolbar(person, "pBtn_Talk");
        person.waitUntil("talk is switched", [=] { return bool(state().controls.talking) == isOn; });
        expectNoDialog(person);
    }
    useToolbar(person, "m_btnFocusZoom");
    for (const auto &[button, command] : {std::pair("pbt_zoomstep_add", ZoomStep),
                                          {"pbt_focusstep_sub", FocusStep},
                                          {"pbt_ResetFocusZoom", LensReset}}) {
        person.click(button);
        expectCommand(person, command);
    }

    person.step("the camera is tilted");
    useToolbar(person, "pBtn_Ptz");
    // On a busy machine the click may last long enough to be a move.
    const size_t commands = tour::service().relay().frames(camera, testbed::RelayFrame::Command, deviceRequest).size();
    person.click({"WgtPtz", QPoint(59, 20)});
    EXPECT_GT(
        tour::service().relay().waitForFrames(camera, testbed::RelayFrame::Command, deviceRequest, commands + 1).size(),
        commands);

    person.step("an alarm is cancelled and the recording is saved");
    useToolbar(person, "pBtn_CancelAlarm");
    person.waitUntil("the camera is told", [] { return !tour::service().requests("notify/send").empty(); });
    expectNoDialog(person);
    finishRecording(person);
    EXPECT_FALSE(filesIn(localConfigInstance()->GetRecordPath(), "*.mp4").isEmpty());

    person.step("full screen, after both event lists");
    for (const char *list : {"pBtn_Message", "pBtn_Intellect"}) {
        useToolbar(person, list);
        person.click("WgtModalBase/pBtnClose");
    }
    useToolbar(person, "pBtn_Zoom");
    person.see("pBtn_ExitFullScreen");
}

// Waits for playback to go on from a time that `use` has moved by at least a minute, in the direction of `sign`.
void expectSeek(Person &person, int sign, const std::function<void()> &use)
{
    person.waitUntil("there is a position", [] { return state().position > 0; });
    const qint64 before = state().position;
    person.moveTo("wgt_Playback");
    use();
    person.waitUntil("another time is played", [=] {
        const qint64 position = state().position;
        return position > 0 && (position - before) * sign > 60'000;
    });
    expectStatus(person, PLAY_STATUS_PLAYING);
}

void usePlaybackControls(Person &person)
{
    person.step("a download is offered for the cloud recording");
    person.click("pBtn_ExitFullScreen");
    useToolbar(person, "pBtn_Playback");
    expectPlaying(person, camera);
    useToolbar(person, "pBtn_Download");
    person.see("edit_Start");

    person.step("yesterday's timeline is dragged, stepped and zoomed");
    person.click("pBtn_Cancel");
    expectSeek(person, -1, [&] {
        person.click("pBtn_DatePicker");
        person.ask<QWidget>("CalendarEnsureBtn", [](QWidget &button) {
            auto *calendar = button.window()->findChild<QCalendarWidget *>();
            return calendar->setSelectedDate(calendar->maximumDate().addDays(-1)), true;
        });
        person.click("CalendarEnsureBtn");
    });
    expectSeek(person, 1, [&] { person.drag("WgtPlaybackControl", {{400, 20}, {340, 20}, {200, 20}}); });
    expectSeek(person, -1, [&] { person.click("pBtn_Backward"); });
    expectSeek(person, 1, [&] { person.click("pBtn_Forward"); });
    person.click("pBtn_TimeSpan");
    person.wheel("m_pSliderZoom", 1);

    person.step("the memory card plays at double speed");
    useToolbar(person, "pBtn_SwitchTimeLine");
    person.click("WgtSelectTimeLine/pBtn_Choice2");
    person.waitUntil("the card is played", [] { return state().controls.timelineType == VIEW_TIMELINE_SD_CARD; });
    expectStatus(person, PLAY_STATUS_PLAYING);
    useToolbar(person, "pBtn_Speed");
    person.click("WgtSelectVideoSpeed/pBtn_Choice3");
    person.waitUntil("the speed has changed", [] { return state().controls.speed == VIDEO_SPEED_DOUBLE; });
    takeSnapshot(person);

    person.step("the playback is paused, resumed and recorded");
    useToolbar(person, "m_btnPlayBack");
    expectStatus(person, PLAY_STATUS_PAUSED);
    useToolbar(person, "m_btnPlayBack");
    expectStatus(person, PLAY_STATUS_PLAYING);
    switchSoundOn(person);
    startRecording(person);
    EXPECT_EQ(state().controls.speed, VIDEO_SPEED_NORMAL);
}

void stopLiveView(Person &person)
{
    person.step("the live view is stopped");
    useToolbar(person, "pBtn_Live");
    useToolbar(person, "m_btnStopSingle");
    expectStatus(person, PLAY_STATUS_STOPPED);
    watchCamera(person);
    useToolbar(person, "m_btnStopPlay");
    expectStatus(person, PLAY_STATUS_STOPPED);
}

void usePollingControls(Person &person)
{
    const VideoPollManager *poll = VideoPollManager::GetInstance();
    person.step("polling is paused and paged");
    person.click("m_pBtnPolling");
    person.click(row(person, "treeView_PollingTask", "1"), Qt::RightButton);
    person.click("pBtn_PollAll");
    expectPlaying(person, camera);
    useToolbar(person, "pBtn_Split");
    person.click("pBtn_Layout2"); // four windows for six cameras
    useToolbar(person, "pBtn_SwitchPolling");
    EXPECT_TRUE(poll->isPaused());
    useToolbar(person, "m_pBtnPollNextPage");
    expectPlaying(person, "WW24012201");
    useToolbar(person, "m_pBtnPollPreviousPage");
    expectPlaying(person, camera);
    takeSnapshot(person);
    useToolbar(person, "pBtn_PollingInternal");

    person.step("polling is stopped");
    person.click("FmSelectPollInterval/pBtn_Choice3");
    EXPECT_EQ(person.ask<QWidget>("pBtn_PollingInternal", [](QWidget &b) { return b.property("text").toString(); }),
              "90s");
    useToolbar(person, "pBtn_StopPolling");
    person.click("pBtn_Confirm");
    person.see("pBtn_Live");
    EXPECT_FALSE(poll->isPolling());
}

void useAllControls(Person &person, QSize windowSize)
{
    tour::signIn(person);
    tour::inGui([] { g_pMainWindow->showNormal(); });
    person.settle();
    const QRect place = tour::inGui([=] {
        const QRect room = g_pMainWindow->screen()->availableGeometry().adjusted(60, 60, 0, 0);
        return QRect(room.topLeft(), windowSize.boundedTo(room.size()).expandedTo(g_pMainWindow->minimumSize()));
    });
    tour::inGui([=] { g_pMainWindow->setGeometry(place); });
    person.settle();
    useLiveControls(person);
    usePlaybackControls(person);
    stopLiveView(person);
    usePollingControls(person);
    EXPECT_EQ(tour::inGui([] { return g_pMainWindow->width(); }), place.width());
}

void useOtherFamilies(Person &person)
{
    tour::signIn(person);
    const std::tuple<const char *, QStringList, const char *> cameras[] = {
        {"a national-standard camera", {"140"}, "WW24014001"},
        {"a Cresk camera", {"140", "110", "113"}, "WW24011304"},
        {"a Jx camera", {"113", "111"}, "WW24011107"}};
    for (const auto &[step, branches, id] : cameras) {
        person.step(step);
        openBranches(person, "treeView_SelectOrg", branches);
        person.doubleClick(row(person, "treeView_SelectOrg", id));
        person.waitUntil("it plays", [id = id] {
            const VideoManager *manager = VideoManager::GetInstance();
            const PlayState played = manager->getVideoCtrlAdapter(manager->curVideoIndex())->playState(VIDEO_MODE_LIVE);
            return played.deviceId == id && played.controls.playStatus == PLAY_STATUS_PLAYING;
        });
        takeSnapshot(person);
        useToolbar(person, "pBtn_Playback");
        expectPlaying(person, id);
        useToolbar(person, "m_btnPlayBack");
        expectStatus(person, PLAY_STATUS_PAUSED);
        useToolbar(person, "m_btnPlayBack");
        expectStatus(person, PLAY_STATUS_PLAYING);
        useToolbar(person, "pBtn_Live");
    }
}

} // namespace

static const tour::TestCase otherFamilies("VideoToolbarFamilies", useOtherFamilies, prepare);
static const tour::TestCase wide(
    "VideoToolbarReal",
    [](Person &person) {
        useAllControls(person, {1750, 860});
    },
    prepare);
static const tour::TestCase narrowest(
    "VideoToolbarRealNarrow", [](Person &person) { useAllControls(person, {}); }, prepare);
