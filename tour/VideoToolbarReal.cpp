/*
 * Drives the video toolbar through a scripted user: live view, playback, stopping and polling in
 * one long run, and live view with playback for three other cameras in another. Checks mostly read
 * the play state of a window's adapter instead of the look of the widgets, and what the camera is
 * told is read from the frames at the relay. The stages of the long run can't be reordered,
 * because one starts in the state that the last has left, for example in full screen or with a
 * recording under way. The helpers at the top pair an action with a wait for its effect, so that
 * the next action doesn't overtake it.
 */
#include "support/DeviceTree.h"
#include "support/Toolbar.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <records/DeviceMgr.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Brannock/QvLocalConfig.h>

#include <QCalendarWidget>
#include <QDateTimeEdit>
#include <QDir>
#include <QImageReader>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScreen>

// Every control of the video toolbar in the whole client, with its real players and the testbed's cameras.
namespace {

using tour::User;

// It can pan, tilt, zoom and focus, and detects e-bikes.
const char camera[] = "WW24011101";

constexpr int deviceRequest = 33; // the relay command that carries a device message

// The "subRequest" of a device message.
enum Command { FocusStep = 229, ZoomStep = 231, LensReset = 233 };

void prepare()
{
    // SDL reads this variable when it opens its audio, so it has to be set before the client plays
    // a sound. The dummy driver needs no sound card.
    qputenv("SDL_AUDIODRIVER", "dummy");
    tour::service().changeCamera(camera, R"({"labels": [1, 4]})"); // kitchens have intelligent events
}

// Looks at window 0, in whichever mode the manager is in. The same waits therefore serve live view
// and playback, but a camera in another window is not seen by them.
PlayState state()
{
    const VideoManager *manager = VideoManager::Instance();
    return manager->getVideoCtrlAdapter(0)->playState(manager->videoMode());
}

void expectStatus(User &user, PLAY_STATUS_E status)
{
    user.waitUntil(QString("the status is %1").arg(status), [=] { return state().controls.playStatus == status; });
    user.settle();
}

// The device is awaited before the status. With the status alone, a camera that was already
// playing in the window would satisfy the wait before the new one has started.
void expectPlaying(User &user, const QString &deviceId)
{
    user.waitUntil(deviceId + " is started", [=] { return state().deviceId == deviceId; });
    expectStatus(user, PLAY_STATUS_PLAYING);
}

// Looks through the command frames for one whose subRequest has the number, such as 231 for a zoom
// step. Content that isn't JSON gives a null document, whose value equals no number, so such a
// frame is passed over.
void expectCommand(User &user, Command command)
{
    user.waitUntil(QString("the camera gets command %1").arg(command), [=] {
        const auto frames = tour::service().relay().frames("", testbed::RelayFrame::Command);
        return std::any_of(frames.begin(), frames.end(), [=](const testbed::RelayFrame &frame) {
            return QJsonDocument::fromJson(frame.content.c_str())["msgContent"]["subRequest"] == int(command);
        });
    });
}

// QDir::Time sorts the newest file to the front. takeSnapshot relies on that when it takes the
// first entry for the new picture.
QFileInfoList filesIn(const std::string &folder, const char *pattern)
{
    return QDir(QString::fromStdString(folder)).entryInfoList({pattern}, QDir::Files, QDir::Time);
}

void takeSnapshot(User &user)
{
    // The pictures are counted before the click, since the folder may hold earlier ones. With more
    // files than before the list can't be empty, so first() is reached only when there is an
    // entry. While a picture's size can't be read yet, its width is -1, and the wait goes on until
    // it is at least 320.
    const auto snapshots = [] { return filesIn(localConfigInstance()->GetCapturePath(), "*.jpg"); };
    const int before = tour::inGui(snapshots).size();
    useToolbar(user, "pBtn_ScreenShot");
    user.waitUntil("a snapshot is saved", [=] {
        const QFileInfoList files = snapshots();
        return files.size() > before && QImageReader(files.first().filePath()).size().width() >= 320;
    });
    user.waitFor("WgtAlreadySave/pBtn_Open");
}

// Serves live view and playback. The mute flag comes from state(), so it is that of the mode on
// screen.
void switchSoundOn(User &user)
{
    useToolbar(user, "pBtn_Volume");
    user.click("m_pBtnVolume");
    user.waitUntil("the sound is on", [] { return !state().controls.mute; });
}

// Returns as soon as the client says that it records, when the file may still be empty.
// finishRecording sees to its length.
void startRecording(User &user)
{
    useToolbar(user, "pBtn_Record");
    user.waitUntil("it records", [] { return state().controls.recording; });
}

void finishRecording(User &user)
{
    // The counter has to reach 1, then 2, and so on up to 10, so a recording that stalls is
    // noticed at the second where it stops. If other steps have run since the start, the first
    // waits are met at once.
    for (int seconds = 1; seconds <= 10; ++seconds)
        user.waitUntil("the recording grows", [=] { return state().recordSeconds >= seconds; });
    // The same button starts and ends a recording, so one has to be running here.
    useToolbar(user, "pBtn_Record");
    user.waitUntil("the recording has ended", [] { return !state().controls.recording; });
    user.waitFor("WgtAlreadySave/pBtn_Open");
}

// The branches above the camera's row have to be open. useLiveControls opens them, and
// stopLiveView counts on their still being so.
void watchCamera(User &user)
{
    user.doubleClick(row(user, "treeView_SelectOrg", camera));
    expectPlaying(user, camera);
}

void useLiveControls(User &user)
{
    user.step("a snapshot in another quality");
    openBranches(user, "treeView_SelectOrg", {"110", "111"});
    watchCamera(user);
    // Picks a quality that differs from the present one, so that the click is a real change: SD
    // becomes HD, and whatever else is set becomes SD. The value also completes the name of the
    // button to click.
    const VIDEO_QUALITY other = state().controls.quality == VIDEO_QUALITY_SD ? VIDEO_QUALITY_HD : VIDEO_QUALITY_SD;
    useToolbar(user, "pBtn_Quality");
    user.click(QString("WgtSelectVideoQuality/pBtn_Choice%1").arg(other));
    user.waitUntil("the quality has changed", [=] { return state().controls.quality == other; });
    takeSnapshot(user);

    user.step("sound, talk and the lens during a recording");
    startRecording(user);
    switchSoundOn(user);
    // The same button switches talk on in the first pass and off in the second. Dialogs have to be
    // gone before the toolbar is used again.
    for (const bool isOn : {true, false}) {
        useToolbar(user, "pBtn_Talk");
        user.waitUntil("talk is switched", [=] { return bool(state().controls.talking) == isOn; });
        user.waitForDialogsToClose();
    }
    useToolbar(user, "m_btnFocusZoom");
    // The loop takes its element type from the first pair, and the bare braces after it are
    // converted to that. The written-out std::pair therefore has to stay in front.
    for (const auto &[button, command] : {std::pair("pbt_zoomstep_add", ZoomStep),
                                          {"pbt_focusstep_sub", FocusStep},
                                          {"pbt_ResetFocusZoom", LensReset}}) {
        user.click(button);
        expectCommand(user, command);
    }

    user.step("the camera is tilted");
    useToolbar(user, "pBtn_Ptz");
    // On a busy machine the click may last long enough to be a move.
    const size_t commands = tour::service().relay().frames(camera, testbed::RelayFrame::Command, deviceRequest).size();
    user.click({"WgtPtz", QPoint(59, 20)});
    // The lens commands may already be among the frames, so the tilt is proved by a higher count:
    // with 3 frames before the click, this waits for a fourth.
    EXPECT_GT(
        tour::service().relay().waitForFrames(camera, testbed::RelayFrame::Command, deviceRequest, commands + 1).size(),
        commands);

    user.step("an alarm is cancelled and the recording is saved");
    useToolbar(user, "pBtn_CancelAlarm");
    user.waitUntil("the camera is told", [] { return !tour::service().requests("notify/send").empty(); });
    user.waitForDialogsToClose();
    finishRecording(user);
    // There is no wait here, because finishRecording has already seen the recording end and the
    // notice of the saved file appear.
    EXPECT_FALSE(filesIn(localConfigInstance()->GetRecordPath(), "*.mp4").isEmpty());

    user.step("full screen, after both event lists");
    for (const char *list : {"pBtn_Message", "pBtn_Intellect"}) {
        useToolbar(user, list);
        user.click("WgtModalBase/pBtnClose");
    }
    // The client is left in full screen, and usePlaybackControls begins with the button that
    // leaves it.
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
}

// Waits for playback to go on from a time that `use` has moved by at least a minute, in the direction of `sign`.
void expectSeek(User &user, int sign, const std::function<void()> &use)
{
    // Without a position to start from, `before` could be 0, and the first real position would
    // pass for a jump forward.
    user.waitUntil("there is a position", [] { return state().position > 0; });
    const qint64 before = state().position;
    user.moveTo("wgt_Playback");
    use();
    // The sign turns a jump in the wanted direction into a positive number: from 600000 back to
    // 480000 with sign -1 gives 120000, which is more than a minute. A position of 0 has to be
    // ruled out, as it would look like a long jump back.
    user.waitUntil("another time is played", [=] {
        const qint64 position = state().position;
        return position > 0 && (position - before) * sign > 60'000;
    });
    expectStatus(user, PLAY_STATUS_PLAYING);
}

// The calendar and the download dialog.
void expectDayOnScreen(User &user)
{
    // The date comes from the device's own clockTime, and both the calendar and the start of the
    // download have to show that same day.
    const QDate day = DeviceMgr::Instance()->GetDevice(camera)->clockTime(state().position).date();
    user.moveTo("wgt_Playback");
    user.click("pBtn_DatePicker");
    // The calendar is found by its type, in the window that its confirm button belongs to.
    EXPECT_EQ(user.withWidget<QWidget>(
                  "CalendarEnsureBtn",
                  [](QWidget &button) { return button.window()->findChild<QCalendarWidget *>()->selectedDate(); }),
              day);
    useToolbar(user, "pBtn_Download");
    EXPECT_EQ(user.withWidget<QDateTimeEdit>("edit_Start", [](auto &start) { return start.date(); }), day);
    user.click("pBtn_Cancel");
}

void usePlaybackControls(User &user)
{
    user.step("a download is offered for the cloud recording");
    user.click("pBtn_ExitFullScreen");
    useToolbar(user, "pBtn_Playback");
    expectPlaying(user, camera);
    useToolbar(user, "pBtn_Download");
    user.waitFor("edit_Start");

    user.step("yesterday's timeline is dragged, stepped and zoomed");
    user.click("pBtn_Cancel");
    expectSeek(user, -1, [&] {
        user.click("pBtn_DatePicker");
        user.withWidget<QWidget>("CalendarEnsureBtn", [](QWidget &button) {
            auto *calendar = button.window()->findChild<QCalendarWidget *>();
            // The day before the latest one that can be chosen. setSelectedDate returns nothing,
            // so the comma expression gives the function a value to return.
            return calendar->setSelectedDate(calendar->maximumDate().addDays(-1)), true;
        });
        user.click("CalendarEnsureBtn");
    });
    expectDayOnScreen(user);
    // Pulling the timeline 200 pixels to the left brings up a later time, hence the positive sign.
    // The two buttons after it also have to move playback by more than a minute.
    expectSeek(user, 1, [&] { user.drag("WgtPlaybackControl", {{400, 20}, {340, 20}, {200, 20}}); });
    expectSeek(user, -1, [&] { user.click("pBtn_Backward"); });
    expectSeek(user, 1, [&] { user.click("pBtn_Forward"); });
    user.click("pBtn_TimeSpan");
    user.wheel("m_pSliderZoom", 1);

    user.step("the memory card plays at double speed");
    useToolbar(user, "pBtn_SwitchTimeLine");
    user.click("WgtSelectTimeLine/pBtn_Choice2");
    user.waitUntil("the card is played", [] { return state().controls.timelineType == VIEW_TIMELINE_SD_CARD; });
    expectStatus(user, PLAY_STATUS_PLAYING);
    useToolbar(user, "pBtn_Speed");
    user.click("WgtSelectVideoSpeed/pBtn_Choice3");
    user.waitUntil("the speed has changed", [] { return state().controls.speed == VIDEO_SPEED_DOUBLE; });
    expectStatus(user, PLAY_STATUS_PLAYING); // now the card, and no longer the cloud's recording
    takeSnapshot(user);

    user.step("the playback is paused, resumed and recorded");
    useToolbar(user, "m_btnPlayBack");
    expectStatus(user, PLAY_STATUS_PAUSED);
    useToolbar(user, "m_btnPlayBack");
    expectStatus(user, PLAY_STATUS_PLAYING);
    switchSoundOn(user);
    startRecording(user);
    // Double speed was chosen above and no speed button has been used since, yet a recording has
    // to run at normal speed. It is still running when the next stage goes back to live view.
    EXPECT_EQ(state().controls.speed, VIDEO_SPEED_NORMAL);
}

void stopLiveView(User &user)
{
    user.step("the live view is stopped");
    useToolbar(user, "pBtn_Live");
    useToolbar(user, "m_btnStopSingle");
    expectStatus(user, PLAY_STATUS_STOPPED);
    // The camera is started again between the two stop buttons. Otherwise the second wait would
    // find the status that the first button has left.
    watchCamera(user);
    useToolbar(user, "m_btnStopPlay");
    expectStatus(user, PLAY_STATUS_STOPPED);
}

void usePollingControls(User &user)
{
    const VideoPollManager *poll = VideoPollManager::Instance();
    user.step("polling is paused and paged");
    user.click("m_pBtnPolling");
    user.click(row(user, "treeView_PollingTask", "1"), Qt::RightButton);
    user.click("pBtn_PollAll");
    expectPlaying(user, camera);
    useToolbar(user, "pBtn_Split");
    user.doubleClick("pBtn_Layout2"); // four windows for six cameras; the second click must not reach one of them
    user.waitFor("wgt_Video0");
    useToolbar(user, "pBtn_SwitchPolling");
    // Polling has to be paused before paging, so that the page changes come from the two buttons
    // and not from the interval.
    EXPECT_TRUE(poll->isPaused());
    useToolbar(user, "m_pBtnPollNextPage");
    // With four windows to a page, the fifth camera comes first on the second page. expectPlaying
    // looks at window 0, so the first camera of a page stands for the whole page.
    expectPlaying(user, "WW24012201");
    useToolbar(user, "m_pBtnPollPreviousPage");
    expectPlaying(user, camera);
    takeSnapshot(user);
    useToolbar(user, "pBtn_PollingInternal");

    user.step("polling is stopped");
    user.click("FmSelectPollInterval/pBtn_Choice3");
    EXPECT_EQ(
        user.withWidget<QWidget>("pBtn_PollingInternal", [](QWidget &b) { return b.property("text").toString(); }),
        "90s");
    useToolbar(user, "pBtn_StopPolling");
    user.click("pBtn_Confirm");
    user.waitFor("pBtn_Live");
    EXPECT_FALSE(poll->isPolling());
}

void useAllControls(User &user, QSize windowSize)
{
    tour::signIn(user);
    tour::inGui([] { g_pMainWindow->showNormal(); });
    user.settle();
    // The wanted size is cut to the free part of the screen, less 60 pixels at the left and top,
    // and then raised to the window's minimum. On a free area of 1920x1080 the room is 1860x1020,
    // so 1750x860 stays as it is. An empty QSize is -1x-1 and ends up as the minimum size.
    const QRect place = tour::inGui([=] {
        const QRect room = g_pMainWindow->screen()->availableGeometry().adjusted(60, 60, 0, 0);
        return QRect(room.topLeft(), windowSize.boundedTo(room.size()).expandedTo(g_pMainWindow->minimumSize()));
    });
    tour::inGui([=] { g_pMainWindow->setGeometry(place); });
    user.settle();
    useLiveControls(user);
    usePlaybackControls(user);
    stopLiveView(user);
    usePollingControls(user);
    // A toolbar that needs more room than it has would push the window wider, so the width has to
    // be the same after all the modes.
    EXPECT_EQ(tour::inGui([] { return g_pMainWindow->width(); }), place.width());
}

void useOtherFamilies(User &user)
{
    tour::signIn(user);
    const std::tuple<const char *, QStringList, const char *> cameras[] = {
        {"a national-standard camera", {"140"}, "WW24014001"},
        {"a Cresk camera", {"140", "110", "113"}, "WW24011304"},
        {"a Jx camera", {"113", "111"}, "WW24011107"}};
    for (const auto &[step, branches, id] : cameras) {
        user.step(step);
        openBranches(user, "treeView_SelectOrg", branches);
        user.doubleClick(row(user, "treeView_SelectOrg", id));
        // The camera may have started in a window other than the first, so the current window is
        // asked and not state(). The copy `id = id` is there because C++17 lambdas can't capture a
        // structured binding by name.
        user.waitUntil("it plays", [id = id] {
            const VideoManager *manager = VideoManager::Instance();
            const PlayState played = manager->getVideoCtrlAdapter(manager->curVideoIndex())->playState(VIDEO_MODE_LIVE);
            return played.deviceId == id && played.controls.playStatus == PLAY_STATUS_PLAYING;
        });
        takeSnapshot(user);
        useToolbar(user, "pBtn_Playback");
        expectPlaying(user, id);
        useToolbar(user, "m_btnPlayBack");
        expectStatus(user, PLAY_STATUS_PAUSED);
        useToolbar(user, "m_btnPlayBack");
        expectStatus(user, PLAY_STATUS_PLAYING);
        // Back to live view, so that the next camera in the list starts live and not in playback.
        useToolbar(user, "pBtn_Live");
    }
}

} // namespace

static const tour::TestCase otherFamilies("VideoToolbarFamilies", useOtherFamilies, prepare);
static const tour::TestCase wide(
    "VideoToolbarReal",
    [](User &user) {
        useAllControls(user, {1750, 860});
    },
    prepare);
static const tour::TestCase narrowest(
    "VideoToolbarRealNarrow", [](User &user) { useAllControls(user, {}); }, prepare);
