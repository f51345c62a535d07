/*
 * Pushes alarms to a signed-in client and follows them from the pop-up to the video, the fire
 * alarm dialog or the list of waiting alarms. A message goes through the push service and the
 * relay program to the client, so each script signs in with the relay first. The scripts then wait
 * for the pop-up, enter it and check where it leads. Counts such as "1/2" depend on the alarms
 * that earlier steps left waiting.
 */
#include "support/AlarmPopups.h"
#include "support/Push.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <pages/alarms/pushed/FireAlarmInfos.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QJsonDocument>

#include <thread>

using tour::say;
using tour::User;

namespace {

const char smokeSensor[] = "WW24014006";

// Another property can be named for widgets that keep their text elsewhere, such as plainText for
// text edits. A property that does not exist reads as empty, so the wait would go on.
void expectText(User &user, const QString &widget, const QString &text, const char *property = "text")
{
    const QWidget *shown = user.withWidget<QWidget>(widget, [](QWidget &found) { return &found; });
    user.waitUntil(widget + " shows " + text, [&] { return shown->property(property).toString().contains(text); });
}

PlayState playState(int mode)
{
    return VideoManager::Instance()->getVideoCtrlAdapter(0)->playState(mode);
}

void expectPlaying(User &user, int mode, const QString &deviceId)
{
    // The device is checked along with the status, as the previous camera may still be playing.
    user.waitUntil(deviceId + " plays", [&] {
        return playState(mode).deviceId == deviceId && playState(mode).controls.playStatus == PLAY_STATUS_PLAYING;
    });
}

// Wraps the details in the envelope of a device alarm; the callers decide which fields it carries.
void pushDeviceAlarm(const QJsonObject &details)
{
    const QJsonObject message = {{"code", "NOTIFY_DEVICE_ALARM"}, {"extendInfo", details}};
    tour::pushService().push({}, QJsonDocument(message).toJson().toStdString());
}

// The time is in milliseconds since the epoch and is sent as a string.
void pushMotion(qint64 time)
{
    pushDeviceAlarm({{"type", "MOVE_DETECTION"},
                     {"macId", "WW24013101"},
                     {"orgName", "Covent Garden"},
                     {"macName", "Main entrance"},
                     {"eventTime", QString::number(time)},
                     {"alarmName", say("Motion", "移动侦测")}});
}

// An alarm must have popped up before, since the dialog is looked up and used without a test for
// null.
void goAndSee(User &user)
{
    clickDeviceAlarm(user, "m_pBtnEnter");
    user.waitUntil("the pop-up has gone",
                   [] { return g_pMainWindow->findChild<QWidget *>("CPopMsgTipsDlg")->isHidden(); });
}

void followCameraAlarms(User &user)
{
    user.step("an emergency button is pressed");
    tour::signInWithRelay(user);
    user.click("m_pBtnFaceLib");
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    expectText(user, "alarmContent", say("Emergency button pressed", "按键告警"));

    user.step("it stays when the client is minimised, and leads to the live view");
    tour::inGui([] { g_pMainWindow->showMinimized(); });
    user.settle();
    goAndSee(user);
    expectPlaying(user, VIDEO_MODE_LIVE, "WW24013102");
    // The client was minimised, so entering the alarm has to restore it as well.
    user.waitUntil("the client is in front", [] { return g_pMainWindow->isActiveWindow(); });
    user.waitUntil("the alarm counts as seen", [] { return FireAlarmInfos::Instance()->unseenCount() == 0; });

    user.step("a camera reports motion");
    const qint64 time = QDateTime::currentDateTime().addSecs(-20 * 60).toMSecsSinceEpoch();
    pushMotion(time);
    // The emergency alarm has been seen, so it no longer counts here.
    expectText(user, "m_pLabelCount", "1/1");

    user.step("it leads to the recording of that moment");
    goAndSee(user);
    expectPlaying(user, VIDEO_MODE_PLAYBACK, "WW24013101");
    const auto playsFrom = [&user](qint64 time) {
        user.waitUntil("the recording plays from the time of the alarm", [=] {
            // More than 1.5 seconds past the alarm shows that the recording really advances, less
            // than 15 that it began at the right place.
            const qint64 played = playState(VIDEO_MODE_PLAYBACK).position - time;
            return played > 1500 && played < 15000;
        });
    };
    playsFrom(time);

    user.step("the cloud does not have the recording yet");
    // Four minutes ago is too recent for the recording to be there, unlike the twenty minutes
    // above.
    const qint64 now = QDateTime::currentDateTime().addSecs(-4 * 60).toMSecsSinceEpoch(); // the camera's clock is slow
    pushMotion(now);
    expectText(user, "m_pLabelCount", "1/1");
    goAndSee(user);
    user.waitUntil("it is waited for", [] { return playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload; });
    user.settle();

    user.step("it plays as soon as it can");
    tour::waitLong(
        user, "it plays", [] { return playState(VIDEO_MODE_PLAYBACK).controls.playStatus == PLAY_STATUS_PLAYING; }, 60);
    playsFrom(now);
}

void findCoveredFireAlarms(User &user)
{
    user.step("the list of alarms covers a fire alarm");
    tour::signInWithRelay(user);
    tour::push("NOTIFY_DEVICE_ALARM", smokeSensor);
    goAndSee(user);
    user.waitFor("CFireCtrMsglDlg");
    // Posted instead of run with inGui, so the script goes on even while the slot is still busy
    // showing the list.
    tour::postToGui([] { g_pMainWindow->slotShowEventList(0); });
    user.waitFor("m_pWgtEventList");

    user.step("the next one brings it to the front");
    pushDeviceAlarm({{"mac", "WW24014005"}, {"deviceName", "Bay"}, {"alarmTime", "2024-05-06 10:00:00"}});
    goAndSee(user);
    // The button can be reached with the mouse only if the dialog lies in front of the list.
    user.moveTo("CFireCtrMsglDlg/m_pBtnPickup");
}

void followFireAlarms(User &user)
{
    user.step("a smoke sensor raises an alarm");
    tour::signInWithRelay(user);
    tour::push("NOTIFY_DEVICE_ALARM", smokeSensor);
    expectText(user, "alarmContent", "Smoke");

    user.step("the sensor and its contacts");
    goAndSee(user);
    expectText(user, "emergencyContacts", "Emma Hart", "plainText");
    expectText(user, "protectionStatus", say("Normal", "正常"), "plainText");

    user.step("a new alarm waits beside the collapsed bar");
    user.click("m_pBtnPickup");
    pushDeviceAlarm({{"mac", "WW24014005"},
                     {"deviceName", "The sensor above the second loading bay, north side of the warehouse"},
                     {"alarmTime", "2024-05-06 10:00:00"},
                     {"alarmContent", "Smoke"}});
    expectText(user, "CPopMsgTipsDlg/deviceName", "loading bay");

    user.step("it moves with the main window");
    // The bar's place relative to the main window, which must stay the same when that window
    // moves.
    const auto placeOfBar = [] {
        return g_pMainWindow->findChild<QWidget *>("CHideFireCtrMsglDlg")->pos() - g_pMainWindow->pos();
    };
    const QPoint place = tour::inGui(placeOfBar);
    // A maximised window cannot be moved, so it is restored first.
    tour::inGui([] { g_pMainWindow->showNormal(); });
    user.settle();
    tour::inGui([] { g_pMainWindow->move(g_pMainWindow->pos() + QPoint(70, 40)); });
    user.settle();
    EXPECT_EQ(tour::inGui(placeOfBar), place);

    user.step("it returns when it is dragged across the window's edge");
    // The points are relative to the bar: the mouse goes 140 pixels to the left, then 900 more,
    // across the window's edge.
    user.drag("CHideFireCtrMsglDlg", {{340, 20}, {200, 20}, {-700, 20}});
    user.waitUntil("it is back", [] {
        // Both rectangles are in screen coordinates, and the whole bar must lie inside the window.
        return g_pMainWindow->geometry().contains(
            g_pMainWindow->findChild<QWidget *>("CHideFireCtrMsglDlg")->geometry());
    });

    user.step("dismissing both closes all windows");
    goAndSee(user);
    expectText(user, "CFireCtrMsglDlg/m_pLabelCount", "1/2");
    // Two alarms are waiting, so it takes two clicks: the first leaves one alarm, the second
    // closes the dialog.
    user.click("m_pBtnSubmit");
    user.click("m_pBtnSubmit");
    user.waitUntil("no alarm window is left",
                   [] { return g_pMainWindow->findChild<QWidget *>("CFireCtrMsglDlg")->isHidden(); });
}

// One text of every waiting alarm, oldest first.
QStringList column(FireAlarmInfos::Column column)
{
    const QAbstractItemModel *alarms = FireAlarmInfos::Instance()->waitingAlarms();
    QStringList texts;
    for (int row = 0; row < alarms->rowCount(); ++row)
        texts.prepend(alarms->index(row, column).data().toString());
    return texts;
}

void receiveBurst(User &user)
{
    user.step("a camera plays");
    tour::signInWithRelay(user);
    tour::push("ONE_CLICK_ALARM", "WW24011101");
    goAndSee(user);
    expectPlaying(user, VIDEO_MODE_LIVE, "WW24011101");

    user.step("200 alarms arrive in 10 seconds while every response is 2 seconds late");
    // Set after the camera has started, so the delay does not hold up its opening.
    tour::service().addFault("*", {testbed::Fault::Slow, 2000, 100000});
    const std::pair<QString, QString> sensors[] = {
        {smokeSensor, "烟感 Smoke sensor"}, {"WW24013102", "Till"}, {"WW24013105", "Stockroom"}};
    QStringList contents;
    // Sends 200 alarms 50 ms apart, which takes 10 seconds, while the script watches the video.
    // The thread fills contents, so nothing else may read it before join().
    std::thread sender([&] {
        for (int i = 0; i < 200; ++i) {
            contents << QString("Smoke %1").arg(i);
            const auto &[id, name] = sensors[i % 3];
            pushDeviceAlarm({{"mac", id}, {"deviceName", name}, {"alarmTime", "10:00"}, {"alarmContent", contents[i]}});
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    });
    // The video's place within the main window, used to cut it out of the screenshots.
    const QRect video = tour::inGui([] {
        const QWidget *surface = g_pMainWindow->findChild<QWidget *>("wgt_Surface");
        return QRect(surface->mapTo(g_pMainWindow, {}), surface->size());
    });
    // Empty at first, so the first look always passes and the other three compare real pictures.
    QImage before;
    // Four looks of 2 seconds each fit into the 10 seconds of the burst.
    for (int look = 0; look < 4; ++look) {
        std::this_thread::sleep_for(std::chrono::seconds(2));
        const QImage now = user.screenshot().copy(video);
        EXPECT_NE(now, before) << "the video stands still";
        before = now;
    }
    sender.join();

    // Equality covers number and order at once: a lost, doubled or swapped alarm fails.
    user.waitUntil("all have arrived, in order", [&] { return column(FireAlarmInfos::ContentColumn) == contents; });
    // last() needs a list that is not empty, which the wait above has made sure of.
    user.waitUntil("the newest has its details",
                   [] { return !column(FireAlarmInfos::ProductColumn).last().isEmpty(); });
    const QStringList models = tour::inGui([] { return column(FireAlarmInfos::ProductColumn); });
    EXPECT_FALSE(models.first().isEmpty());
    // Details may be missing in between but must never belong to another sensor. Alarm 4, for
    // example, came from sensor 4 % 3 = 1, so its text is empty or "Till".
    for (int i = 0; i < models.size(); ++i)
        EXPECT_TRUE(models[i].isEmpty() || models[i] == sensors[i % 3].second) << i;
    expectText(user, "m_pLabelCount", "1/200");
    expectPlaying(user, VIDEO_MODE_LIVE, "WW24011101");
}

void changeTheAccount(User &user)
{
    user.step("changed rights are fetched again");
    tour::signInWithRelay(user);
    const auto fetches = [] { return tour::service().requests("api/v1/users/getAllAvailablePrivs").size(); };
    // Signing in may have fetched the rights already, so only an increase counts.
    const size_t earlier = fetches();
    tour::push("K4");
    user.waitUntil("the rights are fetched", [&] { return fetches() > earlier; });

    user.step("the organisation has changed");
    tour::push("NOTIFY_DEVICE_ALARM");
    user.waitFor("CPopMsgTipsDlg");
    tour::push("K2");
    user.waitUntil("the main window hides", [] { return g_pMainWindow->isHidden(); });
    user.waitFor("lab_Desc");
    // The pop-up must disappear together with the main window.
    EXPECT_TRUE(tour::inGui([] { return g_pMainWindow->findChild<QWidget *>("CPopMsgTipsDlg")->isHidden(); }));

    user.step("the account is deleted");
    user.click("pBtn_Confirm");
    tour::signInWithRelay(user);
    // Alarms received before the organisation changed must not show up in the new session.
    EXPECT_TRUE(tour::inGui([] { return column(FireAlarmInfos::ContentColumn).isEmpty(); }));
    tour::push("K3");
    // Here the message is confirmed first and the window hides afterwards, whereas K2 hides it at
    // once.
    user.click("pBtn_Confirm");
    user.waitUntil("the main window hides", [] { return g_pMainWindow->isHidden(); });
    user.waitFor("lab_Desc");
}

} // namespace

static const tour::TestCase cameraAlarms("CameraAlarms", followCameraAlarms);
static const tour::TestCase fireAlarms("FireAlarms", followFireAlarms);
static const tour::TestCase coveredAlarms("CoveredFireAlarms", findCoveredFireAlarms);
static const tour::TestCase burst("AlarmBurst", receiveBurst);
static const tour::TestCase accountChanges("AccountChanges", changeTheAccount);
