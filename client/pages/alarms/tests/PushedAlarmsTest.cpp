/*
 * Tests the windows that announce pushed alarms: a pop-up in the screen corner, a dialog with a
 * sensor's details and a bar into which the dialog collapses. Alarms enter through the pop-up's
 * slot or directly through the shared FireAlarmInfos, whose models the windows show. Entering a
 * sensor's alarm moves it to the dialog, while entering a camera's event opens live video or a
 * recording, and that alarm is done with once there is a picture. Until then it can return to the
 * pop-up. Loops clear the shared store between cases so that no alarm carries over.
 */
#include "globals/GlobalObj.h"
#include "pages/alarms/pushed/CFireCtrMsglDlg.h"
#include "pages/alarms/pushed/CHideFireCtrMsglDlg.h"
#include "pages/alarms/pushed/CPopMsgTipsDlg.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/RollLineEdit.h"
#include "pages/alarms/tests/AlarmPageTest.h"
#include "pages/alarms/tests/AlarmWall.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/wall/WgtVideoArea.h"
#include "video/wall/WgtVideoItem.h"
#include "widgets/frames/WgtModalBase.h"
#include "widgets/notices/QvMessageBox.h"
#include "widgets/tests/MessageBoxes.h"

#include <QScreen>

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

const char detailsPath[] = "api/v1/sensor/detailInfos";
const QString sensor = "WW24014006", camera = "WW24011101";

// The name contains the device id, so the text on the pop-up tells which alarm is shown. The time
// is fixed, so two calls with the same arguments give an exact repetition.
QJsonObject fire(const QString &deviceId, const QString &content = "Smoke")
{
    return {{"mac", deviceId}, {"deviceName", "At " + deviceId}, {"alarmTime", "10:00:00"}, {"alarmContent", content}};
}

// The pop-up shows these as "Store 7 Gate" whatever the id. The type "button" leads to live video
// and the other types used here to a recording at eventTime, which is sent as a string of
// milliseconds.
QJsonObject event(const QString &deviceId, const char *type = "MOVE_DETECTION")
{
    return {{"type", type},
            {"macId", deviceId},
            {"orgName", "Store 7"},
            {"macName", "Gate"},
            {"eventTime", "1700000000000"},
            {"alarmName", "Motion"}};
}

class PushedAlarms : public AlarmPageTest
{
protected:
    PushedAlarms()
    {
        dialog.setManual();
        // The windows are joined by signals: entering a sensor's alarm in the pop-up expands the
        // dialog, and collapsing the dialog shows the bar.
        QObject::connect(&tips, &CPopMsgTipsDlg::signalExpand, &dialog, &CFireCtrMsglDlg::slotExpand);
        QObject::connect(&dialog, &CFireCtrMsglDlg::signalPickup, &bar, &CHideFireCtrMsglDlg::slotPickup);
    }

    // As soon as the pop-up takes clicks.
    void act(const char *button)
    {
        // The pop-up ignores clicks for a while after it shows a new alarm, so a press without
        // this wait could be lost. A failed ASSERT leaves just this helper, and the test runs on.
        ASSERT_TRUE(waitFor([&] { return tips.takesClicks(); }));
        press(tips, button);
    }

    void waitForDetails()
    {
        ASSERT_TRUE(waitFor([&] { return !alarms->isFetchingCurrent(); }));
    }
    std::string count() const { return textOf(tips, "m_pLabelCount"); }

    // With those whose recording is being opened.
    int alarmCount() const
    {
        // The waiting model is a filter that leaves out alarms whose video is being opened, so the
        // rows are counted in its source. Zero here means that the alarm is really gone, while an
        // empty pop-up may still get it back.
        return static_cast<const QSortFilterProxyModel *>(alarms->waitingAlarms())->sourceModel()->rowCount();
    }
    std::string current() const { return textOf(tips, "deviceName"); }
    bool isInCorner() const
    {
        // Adds the size to the frame's origin. On an available area of 1920 by 1040, a pop-up of
        // 300 by 200 must start at (1620, 840), since Qt's bottomRight() is (1919, 1039) and (299,
        // 199).
        return tips.frameGeometry().topLeft() + tips.rect().bottomRight() ==
               tips.screen()->availableGeometry().bottomRight();
    }

    // Members are built in this order and destroyed in reverse, so the wall is there before the
    // windows and outlives them. The alarms pointer refers to a shared instance that the fixture
    // does not own.
    const AlarmWall wall;
    FireAlarmInfos *const alarms = FireAlarmInfos::Instance();
    CPopMsgTipsDlg tips;
    CFireCtrMsglDlg dialog;
    CHideFireCtrMsglDlg bar;
};

// Each way to be done with an alarm, while an emergency button and another sensor wait.
TEST_F(PushedAlarms, OnlyTheAlarmThatWasActedOnGoes)
{
    const auto open = [&] { act("m_pBtnEnter"); };
    const auto escape = [](QWidget &window) {
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        QTest::keyClick(&window, Qt::Key_Escape);
    };
    const std::pair<const char *, std::function<void()>> ways[] = {
        {"the pop-up's ×", [&] { act("m_pBtnClose"); }},
        {"the dialog's ×", [&] { open(), press(dialog, "m_pBtnClose"); }},
        {"Escape in the dialog", [&] { open(), escape(dialog); }},
        {"the dialog's button", [&] { open(), press(dialog, "m_pBtnSubmit"); }},
        {"the collapsed bar's ×", [&] { open(), press(dialog, "m_pBtnPickup"), press(bar, "m_pBtnClose"); }},
    };
    for (const auto &[way, close] : ways) {
        SCOPED_TRACE(way);
        tips.slotSetAlarmInfos(event(camera, "button"));
        tips.slotSetAlarmInfos(fire("first"));
        tips.slotSetAlarmInfos(fire(sensor));
        // The newest alarm comes first, so the sensor that was pushed last is shown as 1 of 3.
        EXPECT_EQ(count() + current(), "1/3At WW24014006");
        close();
        EXPECT_FALSE(dialog.isVisible() || bar.isVisible());
        EXPECT_TRUE(tips.isVisible());
        // Closing the sensor's alarm in any of these ways must uncover the one pushed before it
        // and leave the emergency button waiting behind that.
        EXPECT_EQ(count() + current(), "1/2At first");
        act("m_pBtnClose");
        EXPECT_EQ(count() + current(), "1/1Store 7 Gate");
        // The last one is a camera's, so entering it opens live video, and the pop-up hides
        // because nothing else waits.
        act("m_pBtnEnter");
        ASSERT_TRUE(waitFor([&] { return tips.isHidden(); }));
        alarms->Clear();
    }
}

TEST_F(PushedAlarms, ADoubleClickClosesOneAlarm)
{
    for (const char *id : {"1", "2", "3"})
        tips.slotSetAlarmInfos(event(id));
    // Pressed without waiting, on purpose: the pop-up has only just appeared and must ignore it.
    press(tips, "m_pBtnClose");
    EXPECT_EQ(count(), "1/3") << "nobody can have read it yet";
    act("m_pBtnClose");
    // The second half of the double click meets an alarm that has just come up, so 2 remain
    // instead of 1.
    press(tips, "m_pBtnClose");
    EXPECT_EQ(count(), "1/2");
}

TEST_F(PushedAlarms, TheOneBelowThePointerCanBeClickedDuringABurst)
{
    tips.slotSetAlarmInfos(fire("first"));
    // A made-up Enter event tells the pop-up that the pointer is over it, without moving the real
    // one.
    QEvent enter(QEvent::Enter);
    QApplication::sendEvent(&tips, &enter);
    ASSERT_TRUE(waitFor([&] { return tips.takesClicks(); }));
    for (const char *id : {"second", "third", "fourth"})
        tips.slotSetAlarmInfos(fire(id));
    // New alarms go in front, so the first one slips from 1/1 to 4/4 but stays on show, since the
    // operator may be about to click it.
    EXPECT_EQ(count() + current(), "4/4At first");
    // No wait is needed this time. With the last of four gone, its neighbour "second" takes over
    // at 3/3, and the newest follows a little later.
    press(tips, "m_pBtnClose");
    EXPECT_EQ(count() + current(), "3/3At second");
    EXPECT_TRUE(waitFor([&] { return count() + current() == "1/3At fourth"; })) << "the newest has its turn";

    QElapsedTimer turn;
    turn.start();
    // Lets 3.1 seconds pass while events are still handled. Paging right then goes from "fourth"
    // to "third", at 2/3, and the arrival of "fifth" moves it to 3/4 without replacing it.
    ASSERT_TRUE(waitFor([&] { return turn.hasExpired(3100); }));
    press(tips, "m_pBtnTabRight");
    tips.slotSetAlarmInfos(fire("fifth"));
    EXPECT_EQ(count() + current(), "3/4At third") << "the operator has just paged to it";
}

TEST_F(PushedAlarms, AllThatWereSeenAreClosedAtOnce)
{
    tips.slotSetAlarmInfos(fire(sensor));
    act("m_pBtnEnter"); // into the dialog, where it stays
    for (const char *id : {"1", "2"})
        tips.slotSetAlarmInfos(event(id));
    press(tips, "pBtn_CloseAll");
    // The sensor's alarm is in the dialog and no longer counted here, so the two events make up
    // the total. Both have just arrived, so closing all spares them.
    EXPECT_EQ(count(), "1/2") << "nobody can have seen them yet";

    // Adds 78 to the two that are there, which gives the 80 on the button.
    for (int number = 3; number <= 80; ++number)
        tips.slotSetAlarmInfos(event(QString::number(number)));
    EXPECT_EQ(textOf(tips, "pBtn_CloseAll"), "Close all (80)");
    ASSERT_TRUE(waitFor([&] { return tips.takesClicks(); }));
    // Pushed after the wait, so it is the one alarm that cannot have been seen. The other 80 go
    // and this one stays.
    tips.slotSetAlarmInfos(fire("last"));
    press(tips, "pBtn_CloseAll");
    EXPECT_EQ(count() + current(), "1/1At last") << "it came at the last moment";
    // With a single alarm left there is nothing to close together, so the button is hidden.
    EXPECT_FALSE(part(tips, "pBtn_CloseAll")->isVisible());
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(textOf(dialog, "deviceId"), sensor.toStdString());
}

TEST_F(PushedAlarms, ANewAlarmLeavesTheOpenedOneInTheDialog)
{
    tips.slotSetAlarmInfos(fire(sensor));
    act("m_pBtnEnter");
    tips.slotSetAlarmInfos(fire(camera));
    // The two labels are joined: the id WW24014006 followed by 1/1. The camera's alarm waits in
    // the pop-up and does not count in the dialog.
    EXPECT_EQ(textOf(dialog, "deviceId") + textOf(dialog, "m_pLabelCount"), "WW240140061/1");
    // Puts the same device into the dialog by another way. Closing it there must not take the
    // waiting alarm along, although both have the same id.
    alarms->attachmentDevice(camera, "Opened in the tree");
    press(dialog, "m_pBtnClose");
    EXPECT_TRUE(tips.isVisible());
    EXPECT_EQ(count() + current(), "1/1At WW24011101");
}

TEST_F(PushedAlarms, TheDialogMakesWayForTheVideoOfAnotherAlarm)
{
    for (const char *type : {"button", "MOVE_DETECTION"}) {
        tips.slotSetAlarmInfos(event(camera, type));
        // The type serves as the sensor's alarm text here, and this alarm must open the dialog all
        // the same. It was pushed last, so it is entered first.
        tips.slotSetAlarmInfos(fire(sensor, type));
        act("m_pBtnEnter");
        EXPECT_TRUE(dialog.isVisible());
        // Now the camera's event is entered. Its video needs the space, so the dialog collapses
        // into the bar instead of closing.
        act("m_pBtnEnter");
        EXPECT_TRUE(dialog.isHidden() && bar.isVisible()) << type;
    }
}

TEST_F(PushedAlarms, TheDialogComesBackFromTheTaskBarToItsPlace)
{
    tips.slotSetAlarmInfos(fire(sensor));
    act("m_pBtnEnter");
    // Moved away from where it opened, so that a dialog which is placed anew on its return would
    // be noticed.
    const QPoint place = dialog.pos() + QPoint(50, 0);
    dialog.move(place);
    dialog.setWindowState(Qt::WindowMinimized);
    dialog.setWindowState(Qt::WindowNoState);
    EXPECT_EQ(dialog.pos(), place);
}

TEST_F(PushedAlarms, NoFieldOfTheDialogOpensSelected)
{
    tips.slotSetAlarmInfos(fire(sensor));
    act("m_pBtnEnter");
    dialog.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    // Sent to the window instead of the widget, so Qt passes it to whatever has the focus, as with
    // a real key. A focused button would be pressed by it.
    QTest::keyClick(dialog.windowHandle(), Qt::Key_Space);
    EXPECT_TRUE(dialog.isVisible()) << "nor does the next space close it";
    // Qt selects the text of a line edit that gets the focus by Tab, so the focus is moved on
    // twelve times and the fields are checked before each move.
    for (int tabs = 0; tabs < 12; ++tabs) {
        for (const QLineEdit *field : dialog.findChildren<QLineEdit *>())
            EXPECT_FALSE(field->hasSelectedText()) << field->objectName().toStdString();
        QTest::keyClick(&dialog, Qt::Key_Tab);
    }
}

TEST_F(PushedAlarms, TheNextSpaceClosesNoAlarmOfTheDialogAfterAClickEither)
{
    const auto open = [this](const QString &deviceId) {
        tips.slotSetAlarmInfos(fire(deviceId));
        act("m_pBtnEnter");
        dialog.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    };
    // The callback runs between the click and the space, so the dialog can be filled again before
    // the key arrives.
    const auto clickAndTypeSpace = [this](const char *button, auto beforeSpace) {
        QTest::mouseClick(part(dialog, button), Qt::LeftButton);
        beforeSpace();
        QTest::keyClick(dialog.windowHandle(), Qt::Key_Space);
    };
    open(sensor);
    // The click closes the dialog, which then opens again with two alarms. If the clicked button
    // still had the focus, the space would close one of them.
    clickAndTypeSpace("m_pBtnClose", [&] { open(sensor), open(camera); });
    EXPECT_THAT(textOf(dialog, "m_pLabelCount"), testing::EndsWith("/2"));
    // The click removes one of the two alarms. The dialog stays open only if the space does not
    // remove the other.
    clickAndTypeSpace("m_pBtnSubmit", [] {});
    EXPECT_TRUE(dialog.isVisible());
}

TEST_F(PushedAlarms, TwoSensorsInTheSameSecondEachKeepTheirOwnDetails)
{
    // The delay of 300 ms leaves time to look at the pop-up and to open the dialog before any
    // details are there.
    service.addFault(detailsPath, {Fault::Slow, 300});
    tips.slotSetAlarmInfos(fire(sensor));
    EXPECT_EQ(textOf(tips, "deviceName"), "At WW24014006") << "shown before the details arrive";
    // Time and text are equal and only the device differs, so this one is kept. The next line
    // repeats the first alarm in full and is dropped, which makes 2 instead of 3.
    tips.slotSetAlarmInfos(fire(camera));
    tips.slotSetAlarmInfos(fire(sensor));
    EXPECT_EQ(count(), "1/2") << "only the exact repetition is dropped";

    // The camera's alarm came later, so it is entered first. The contact looked for below belongs
    // to the sensor and must not show up here.
    act("m_pBtnEnter");
    ASSERT_TRUE(dialog.isVisible());
    waitForDetails();
    EXPECT_EQ(textOf(dialog, "deviceType"), "正门");
    EXPECT_THAT(textOf(dialog, "emergencyContacts", "plainText"), Not(HasSubstr("Emma Hart")));
    EXPECT_TRUE(device(camera)->fireAlarmShown);

    act("m_pBtnEnter");
    waitForDetails();
    // The sensor's alarm is selected when it enters the dialog, yet it stands behind the camera's,
    // so there is no next one. The mark on the devices moves along with the selection.
    EXPECT_EQ(textOf(dialog, "m_pLabelCount"), "2/2");
    EXPECT_FALSE(part(dialog, "nextButton")->isEnabled());
    EXPECT_THAT(textOf(dialog, "emergencyContacts", "plainText"), HasSubstr("Emma Hart"));
    EXPECT_FALSE(device(camera)->fireAlarmShown);
    EXPECT_TRUE(device(sensor)->fireAlarmShown);

    press(dialog, "m_pBtnSubmit");
    EXPECT_EQ(textOf(dialog, "m_pLabelCount"), "1/1");
    EXPECT_EQ(textOf(dialog, "deviceId"), camera.toStdString());
    // Pressed at once after the last removal, so it is ignored. The loop below keeps pressing
    // until a click counts again.
    press(dialog, "m_pBtnSubmit");
    EXPECT_TRUE(dialog.isVisible()) << "a double click removes one alarm";
    EXPECT_TRUE(waitFor([&] {
        press(dialog, "m_pBtnSubmit");
        return !dialog.isVisible();
    }));
    EXPECT_FALSE(device(camera)->fireAlarmShown || device(sensor)->fireAlarmShown);
}

TEST_F(PushedAlarms, KeepsTheNewestThousand)
{
    // Two more than are kept. The newest is in row 0, so numbers 1 and 2 fall out and row 999
    // holds 1002 - 999 = 3.
    for (int number = 1; number <= 1002; ++number)
        alarms->setAlarmInfos(event(QString::number(number)));
    EXPECT_EQ(count(), "1/1000");
    const QAbstractItemModel *const waiting = alarms->waitingAlarms();
    EXPECT_EQ(waiting->index(0, FireAlarmInfos::DeviceIdColumn).data(), "1002");
    EXPECT_EQ(waiting->index(999, FireAlarmInfos::DeviceIdColumn).data(), "3");
}

TEST_F(PushedAlarms, LateDetailsOfARemovedAlarmReachNoOther)
{
    // Both ways remove the alarm while its details are still on their way.
    const std::function<void()> removals[] = {[&] { alarms->Remove(); }, [&] { emit core->signalLogout(); }};
    for (const auto &remove : removals) {
        alarms->attachmentDevice(sensor, "Removed");
        remove();
        // These two take the place of the removed one. Its late reply must not fill in the device
        // without details, which slotNext() brings up and whose type has to stay empty.
        alarms->attachmentDevice("unknown", "Unknown");
        alarms->attachmentDevice(camera, "Camera");
        waitForDetails();
        EXPECT_EQ(textOf(dialog, "deviceType"), "正门");
        alarms->slotNext();
        EXPECT_EQ(textOf(dialog, "deviceType"), "");
        alarms->Clear();
    }
}

TEST_F(PushedAlarms, ShowsWhatTheServiceSendsAsPlainText)
{
    // Tags would vanish from the plain text if a field read them as rich text, and %2 would be
    // replaced if the value went into a template for QString::arg. Finding the text unchanged
    // excludes both.
    const QString hostile = "<b>%2</b>";
    alarms->setAlarmInfos(event(camera));
    alarms->attachmentDevice(camera, "Camera");
    waitForDetails();
    // The empty objects in the lists stand for entries without a single field, which must be coped
    // with too.
    const QJsonObject share = {
        {"remark", "Boiler room"},
        {"location", hostile},
        {"emergencyContacts", QJsonArray{QJsonObject{{"name", hostile}, {"role", "Guard"}}, QJsonObject()}}};
    // There are two alarms, one waiting in the pop-up and one in the dialog, so both rows get the
    // details and both windows can be checked.
    for (const int row : {0, 1}) {
        alarms->setDetailInfos(row, {{"deviceInfo", QJsonObject{{"voltageStatus", 7}}},
                                     {"shareInfo", share},
                                     {"alarmInfo", QJsonArray{QJsonObject{{"alarmTime", hostile}}, QJsonObject()}}});
    }
    for (const char *field : {"location", "emergencyContacts", "alarmContents"})
        EXPECT_THAT(textOf(dialog, field, "plainText"), HasSubstr("<b>%2</b>")) << field;
    EXPECT_EQ(textOf(tips, "deviceName"), "Boiler room");
    EXPECT_EQ(textOf(dialog, "protectionStatus", "plainText"), "被拆");
    // The dialog has no wording for a voltage status of 7, so it shows the one for unknown.
    EXPECT_EQ(textOf(dialog, "voltageStatus", "plainText"), "未知");
}

TEST_F(PushedAlarms, AllAlarmsOfASensorShareItsHistory)
{
    // The texts differ so that the second alarm is not dropped as a repetition of the first.
    for (const char *content : {"Smoke", "Heat"}) {
        alarms->setAlarmInfos(fire(sensor, content));
        act("m_pBtnEnter");
        waitForDetails();
    }
    // Only row 0 is given the new entry, but the history belongs to the sensor, so its other alarm
    // has to show it as well.
    alarms->setDetailInfos(0, {{"alarmInfo", QJsonArray{QJsonObject{{"alarmContent", "Low battery"}}}}});
    const QString newest = alarms->currentText(FireAlarmInfos::HistoryColumn);
    EXPECT_TRUE(newest.contains("Low battery"));
    alarms->slotNext();
    EXPECT_EQ(textOf(dialog, "m_pLabelCount"), "2/2");
    // Compares addresses, not contents: strings that share their data in Qt return the same
    // pointer, while a second copy of the history would have its own.
    EXPECT_EQ(alarms->currentText(FireAlarmInfos::HistoryColumn).constData(), newest.constData()) << "held twice";
}

TEST_F(PushedAlarms, SaysThatDetailsCouldNotBeLoaded)
{
    // The fault is used up by the first request, so the refresh further down succeeds and replaces
    // the message.
    service.addFault(detailsPath, {Fault::CutOff});
    alarms->attachmentDevice(sensor, "Sensor");
    waitForDetails();
    EXPECT_EQ(textOf(dialog, "alarmContents", "plainText"), "The sensor's details could not be loaded");
    press(dialog, "m_pBtnReflash");
    waitForDetails();
    EXPECT_THAT(textOf(dialog, "alarmContents", "plainText"), HasSubstr("Self-test"));
}

TEST_F(PushedAlarms, AFailedRefreshKeepsWhatIsShown)
{
    alarms->attachmentDevice(sensor, "Sensor");
    // Attaching a device that is already in the dialog adds no second alarm.
    alarms->attachmentDevice(sensor, "Sensor");
    EXPECT_EQ(textOf(dialog, "m_pLabelCount"), "1/1");
    waitForDetails();
    EXPECT_THAT(textOf(dialog, "alarmContents", "plainText"), HasSubstr("Self-test"));

    service.addFault(detailsPath, {Fault::CutOff});
    press(dialog, "m_pBtnReflash");
    // The button is off while the refresh runs and has to come back after a failure, or the
    // operator could not try again.
    EXPECT_FALSE(part(dialog, "m_pBtnReflash")->isEnabled());
    waitForDetails();
    EXPECT_TRUE(part(dialog, "m_pBtnReflash")->isEnabled());
    EXPECT_THAT(textOf(dialog, "alarmContents", "plainText"), HasSubstr("Self-test"));
    EXPECT_EQ(textOf(dialog, "signalStrength"), "4");
}

TEST_F(PushedAlarms, GoesToTheAlarmThatWasShownAtTheClick)
{
    QSignalSpy playbacks(core, &QvCore::signalNeedShowPlayback), previews(core, &QvCore::signalStartPreview);
    bool isConfirmed = false;
    // The check runs after the click and before the change of view. It pushes another alarm, which
    // moves the clicked one from row 0 to row 1, so a remembered row number would lead to the
    // wrong alarm.
    tips.setViewCheck([&] {
        tips.slotSetAlarmInfos(event("meanwhile"));
        return isConfirmed;
    });
    const auto goTo = [&](const QJsonObject &alarm) {
        alarms->Clear();
        tips.slotSetAlarmInfos(alarm);
        act("m_pBtnEnter");
    };

    goTo(event(camera));
    // The check said no, so nothing is played and the clicked alarm waits on as the second of two,
    // behind the newcomer.
    EXPECT_TRUE(playbacks.isEmpty());
    EXPECT_EQ(count(), "2/2") << "it waits on";
    isConfirmed = true;
    goTo(event(camera));
    // The camera and its time, now a number, are passed on. The one that remains is the alarm
    // pushed during the check.
    EXPECT_EQ(playbacks.value(0), (QVariantList{camera, 1700000000000LL}));
    EXPECT_EQ(count(), "1/1");

    // The button may be reported under either number, and both have to lead to the same camera.
    for (const QString &number : {camera, QString("SN11101")}) {
        goTo(event(number, "button"));
        EXPECT_EQ(previews.takeLast(), (QVariantList{camera, "Store 7 Gate"}));
    }
    EXPECT_EQ(device(camera)->getCameraId(), 11101);

    goTo(fire(sensor));
    EXPECT_EQ(textOf(dialog, "deviceId"), sensor.toStdString());
}

TEST_F(PushedAlarms, WaitsOnWhenItsCameraCannotBeLookedUp)
{
    for (const auto &[type, lookUp] :
         {std::pair("button", "api/v1/cameras"), {"MOVE_DETECTION", "api/v1/branches/search"}}) {
        SCOPED_TRACE(type);
        alarms->Clear();
        tips.slotSetAlarmInfos(event("another"));
        tips.slotSetAlarmInfos(event(camera, type));
        // The two types look the camera up by different requests, so the failure is placed on the
        // one that the type needs.
        service.addFault(lookUp, {Fault::CutOff});
        act("m_pBtnEnter");
        EXPECT_EQ(count(), "1/2");
        ASSERT_TRUE(waitFor([&] { return isInCorner(); }));
        EXPECT_TRUE(tips.isVisible());
        // The fault is used up, so the same click works now and leaves just the other alarm.
        act("m_pBtnEnter");
        EXPECT_EQ(count(), "1/1");
    }
    EXPECT_EQ(takeToasts(), "Service error");
}

TEST_F(PushedAlarms, WaitsAgainWhenItsRecordingIsReplacedBeforeThereIsAPicture)
{
    const QString second = "WW24011102";
    // Players for these devices give no picture, so their alarms stay unfinished until something
    // else takes the wall.
    wall.players->silentDevices = QStringList{camera, second};
    for (const QString &id : {QString("WW24011103"), second, camera})
        tips.slotSetAlarmInfos(event(id));

    act("m_pBtnEnter");
    // The camera's recording is being opened, so its alarm is out of the count while the other two
    // wait.
    EXPECT_EQ(count(), "1/2");
    act("m_pBtnEnter");
    // Opening the second recording replaces the first before its picture, and that alarm returns
    // to the front. The third camera's is still to be dealt with and is therefore shown at 2/2.
    EXPECT_EQ(count(), "2/2") << "the next one is shown, not the one that waits again";
    act("m_pBtnEnter");
    // The third recording pushes out the second, whose alarm waits again next to the first. The
    // third has a picture, so the total falls from 3 to 2.
    EXPECT_EQ(count(), "1/2");
    ASSERT_TRUE(waitFor([&] { return alarmCount() == 2; })) << "this one has played";

    // The first camera can play now, so its alarm is done with, and the second is the last one
    // left.
    wall.players->silentDevices = QStringList{second};
    act("m_pBtnEnter");
    EXPECT_EQ(count(), "1/1");
    ASSERT_TRUE(waitFor([&] { return alarmCount() == 1; }));
    act("m_pBtnEnter");
    EXPECT_TRUE(waitFor([&] { return tips.isHidden(); }));

    // Going to live video ends the silent recording, which brings its alarm back once more.
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
    EXPECT_TRUE(waitFor([&] { return tips.isVisible(); }));
    EXPECT_EQ(count(), "1/1");
}

// Each thing that takes the wall from an alarm's video, or hides it, before there is a picture.
TEST_F(PushedAlarms, WaitsAgainWhenItsVideoIsReplacedOrHiddenBeforeItWasSeen)
{
    WgtVideoArea area;
    area.show();
    WgtModalBase<QvMessageBox> list;
    VideoManager *const manager = VideoManager::Instance();
    const QDateTime now = QDateTime::currentDateTime();
    // A double click shows this window alone and another one undoes it, so the same action serves
    // as begin and end.
    const auto showSecondAlone = [&] { emit area.findChild<WgtVideoItem *>("wgt_Video1")->signalDoubleClicked(1); };
    // Each case has the type whose video its action affects, and end restores what later cases
    // need. Where begin replaces the video there is nothing to undo.
    const struct
    {
        const char *what, *type;
        std::function<void()> begin, end;
    } cases[] = {
        {"another page", "button", [&] { area.hide(); }, [&] { area.show(); }},
        {"minimised", "motion", [&] { area.showMinimized(); }, [&] { area.showNormal(); }},
        {"a dialog", "motion", [&] { list.show(); }, [&] { list.hide(); }},
        {"the lock screen", "button", [&] { emit core->signalSetVideoItemHideFlag(true); },
         [&] { emit core->signalSetVideoItemHideFlag(false); }},
        {"another camera", "button", [&] { manager->setWindowDevice("other", VIDEO_MODE_LIVE, 0); }, [] {}},
        {"another window", "button", showSecondAlone, showSecondAlone},
        {"another playback", "motion", [&] { manager->startPlayback(camera, now, true); }, [] {}},
        {"another time", "motion", [&] { manager->playbackSeek(now, true); }, [] {}},
    };
    wall.players->silentDevices = QStringList{camera};
    for (const auto &[what, type, begin, end] : cases) {
        SCOPED_TRACE(what);
        tips.slotSetAlarmInfos(event(camera, type));
        act("m_pBtnEnter");
        // The only alarm is being opened, so the pop-up must be hidden first. Otherwise its being
        // visible later would prove nothing.
        ASSERT_TRUE(waitFor([&] { return tips.isHidden(); }));
        begin();
        EXPECT_TRUE(waitFor([&] { return tips.isVisible(); }));
        end();
        alarms->Clear();
    }
}

TEST_F(PushedAlarms, GoesWhenItsVideoIsSeenAfterAChangeToFullScreen)
{
    QWidget client;
    // The client widget owns the area and deletes it.
    auto *const area = new WgtVideoArea(&client);
    client.show();
    // An alarm leaves the waiting model when it is opened, so a return would insert a row again.
    // Two inserted rows for two alarms mean that neither came back.
    const QSignalSpy returns(alarms->waitingAlarms(), &QAbstractItemModel::rowsInserted);
    for (const auto &[type, player] : {std::pair("button", "w0"), {"motion", "p0"}}) {
        wall.players->silentDevices = QStringList{camera};
        tips.slotSetAlarmInfos(event(camera, type));
        act("m_pBtnEnter");
        // Waits until the player can report. The copy in the capture is needed because C++17
        // lambdas cannot capture a structured binding by name.
        ASSERT_TRUE(waitFor([&, player = player] { return wall.players->target(player).report != nullptr; }));
        for (const bool isFullScreen : {true, false}) {
            // The same call switches to full screen in the first round and back in the second.
            area->ToggleFullScreen(true);
            ASSERT_TRUE(waitFor([&] { return area->IsFullScreen() == isFullScreen; }));
        }
        // Still held after both changes. It goes when the player reports that it is playing.
        EXPECT_EQ(alarmCount(), 1);
        wall.players->report(player, PLAY_STATUS_PLAYING);
        EXPECT_TRUE(waitFor([&] { return alarmCount() == 0; }));
    }
    EXPECT_EQ(returns.size(), 2) << "it never waited again";
}

TEST_F(PushedAlarms, WaitsOnWhenAnotherRecordingOfItsCameraStaysOnTheWall)
{
    wall.players->silentDevices = QStringList{camera};
    QJsonObject later = event(camera);
    // One minute after the other recording: 60 000 ms more.
    later["eventTime"] = "1700000060000";
    tips.slotSetAlarmInfos(event(camera));
    tips.slotSetAlarmInfos(later);
    const std::string laterTime = textOf(tips, "alarmTime");

    // The operator goes to the other one while the camera is being looked up.
    ASSERT_TRUE(waitFor([&] { return tips.takesClicks(); }));
    // Half a second for a reply keeps the look-up going long enough for the timer below to act in
    // the middle of it.
    service.setDistance(std::chrono::milliseconds(500));
    // Runs inside the press that follows. Both alarms are still unseen then, and entering the
    // other one overtakes the later recording.
    QTimer::singleShot(0, &tips, [&] {
        EXPECT_EQ(alarms->unseenCount(), 2);
        act("m_pBtnEnter");
    });
    press(tips, "m_pBtnEnter");
    service.setDistance({});
    EXPECT_EQ(count(), "1/1");
    // The earlier recording won the wall, so the later one is the alarm that has to wait on,
    // although both belong to the same camera.
    EXPECT_EQ(textOf(tips, "alarmTime"), laterTime);

    // It is being saved, and the operator lets that go on.
    const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0);
    device(camera)->setType(0);
    wall.players->cardSections = wall.players->cloudSections.get();
    wall.players->canSave = true;
    playback->switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_TRUE(waitFor([&] { return wall.players->calls("play card").size() == 1; }));
    playback->startDownload(1000, 2000, QDir::homePath(), camera);
    // The question asked below depends on this: a recording that is being saved is not replaced
    // without confirmation.
    ASSERT_TRUE(waitFor([] { return ProxyCheckDownloadStatus::isSaving(); }));
    MessageBoxes boxes;
    boxes.answer = "pBtn_Cancel";
    act("m_pBtnEnter");
    // Cancel keeps the recording on the wall, so the alarm must not be treated as opened.
    EXPECT_EQ(boxes.texts.size(), 1);
    EXPECT_EQ(count(), "1/1");
    EXPECT_EQ(textOf(tips, "alarmTime"), laterTime);
}

TEST_F(PushedAlarms, AnAlarmDuringTheSlideDownBringsThePopUpBack)
{
    tips.slotSetAlarmInfos(event("first"));
    act("m_pBtnClose");
    // Arrives while the pop-up is on its way out after its last alarm was closed. It has to turn
    // round, reach the corner and be closable again.
    tips.slotSetAlarmInfos(event("second"));
    ASSERT_TRUE(waitFor([&] { return isInCorner(); }));
    EXPECT_TRUE(tips.isVisible());
    EXPECT_EQ(count(), "1/1");
    act("m_pBtnClose");
    EXPECT_TRUE(waitFor([&] { return tips.isHidden(); }));
}

TEST_F(PushedAlarms, AnAlarmWithoutANameShowsItsType)
{
    // Fills the tables from which the wording for MOVE_DETECTION is taken when the alarm brings no
    // name.
    GlobalObj::Instance()->InitTables();
    QJsonObject alarm = event(camera);
    alarm.remove("alarmName");
    tips.slotSetAlarmInfos(alarm);
    EXPECT_EQ(textOf(tips, "alarmContent"), "Motion detection");
}

TEST_F(PushedAlarms, ALongNameScrolls)
{
    RollLineEdit name;
    name.resize(150, 30);
    name.setText("A name that is far too long for its field");
    name.show();
    const QImage start = name.grab().toImage();
    // The field is 150 pixels wide and the text is wider, so a later picture must differ from the
    // first one.
    EXPECT_TRUE(waitFor([&] { return name.grab().toImage() != start; }));
}

} // namespace
