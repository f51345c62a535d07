#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/alarms/tests/AlarmWall.h"
#include "pages/faces/tests/FacesTest.h"
#include "records/PushPopupMsg.h"
#include "restmgr/JxWebImageManager.h"

namespace {

using Fields = QMap<QString, QString>;

class SuspectAlert : public SessionTest
{
protected:
    void push(int type, const Fields &fields = {})
    {
        Fields all = {{"orgName", "Shop"}, {"macName", "<b>Door"}, {"macId", "WW24011101"}, {"eventTime", "5000"}};
        all.insert(fields);
        popup.slot_SetAlarmInfo(all, type);
    }

    QString photoUrl(int person) const { return QString("%1/faces/photos/%2").arg(service.url().c_str()).arg(person); }

    void pushSuspect(int person)
    {
        push(PushedFace, {{"libType", "1"}, {"typeName", QString::number(person)}, {"picUrl", photoUrl(person)}});
    }

    QString textOf(const char *name) { return shown<QLabel>(&popup, name)->text(); }
    QImage face() { return popup.findChild<QLabel *>("leftImg")->pixmap(Qt::ReturnByValue).toImage(); }
    void click(const char *name)
    {
        EXPECT_TRUE(waitFor([this] { return popup.takesClicks(); }));
        shown<QAbstractButton>(&popup, name)->click();
    }

    void finishDownloads()
    {
        QThreadPool::globalInstance()->waitForDone();
        QCoreApplication::processEvents();
    }

    const AlarmWall wall;
    JxSuspectAlertDlg popup;
};

} // namespace

TEST_F(SuspectAlert, ShowsEachKindOfAlarm)
{
    const struct
    {
        int type;
        Fields fields;
        const char *title, *device, *label, *text;
    } cases[] = {
        {PushedEbike, {}, "violations found", "<b>Door", "label_9", "*recent capture device:"},
        {PushedThrownObject, {}, "high altitude parabolic alarm", "<b>Door", "m_pLblElevatorImg", ""},
        {PushedFamilyCare, {{"period", "8-20"}}, "family care alarm", "Shop <b>Door", "timeLbl", "8-20"},
        {PushedFace, {{"libType", "2"}}, "suspected strangers found", "Shop <b>Door", "label_8", "*last occurrence:"},
        {PushedFace,
         {{"libType", "1"}, {"similarity", "0.875"}},
         "suspected person found",
         "Shop <b>Door",
         "similarLbl",
         "88%"},
        {PushedFace,
         {{"libType", "1"}, {"healthCode", "2"}, {"suspectName", "Ada"}},
         "health code abnormal alarm",
         "Shop <b>Door",
         "leftHealthName",
         "Ada"}};
    for (const auto &alarm : cases) {
        push(alarm.type, alarm.fields);
        EXPECT_EQ(textOf("titleLbl"), alarm.title);
        EXPECT_EQ(textOf("addressLbl"), alarm.device);
        EXPECT_EQ(textOf(alarm.label), alarm.text);
    }
    for (const QLabel *label : popup.findChildren<QLabel *>())
        EXPECT_EQ(label->textFormat(), Qt::PlainText);
}

TEST_F(SuspectAlert, NeverShowsAFaceBesideAnotherAlarm)
{
    QLabel expected;
    expected.resize(90, 120);
    JxWebImageManager::showWebImageAsync(photoUrl(3), &expected, Qt::IgnoreAspectRatio, true);
    ASSERT_TRUE(waitFor([&] { return !expected.pixmap(Qt::ReturnByValue).isNull(); }));

    QThreadPool::globalInstance()->setMaxThreadCount(8);
    for (const int person : {1, 2, 3}) {
        const std::string path = "faces/photos/" + std::to_string(person);
        service.addFault(path, {Fault::Slow, person == 3 ? 1000 : 4000, 2});
        const int before = requestCount(path);
        pushSuspect(person);
        EXPECT_TRUE(waitFor([&] { return requestCount(path) > before; }));
    }
    finishDownloads();
    EXPECT_EQ(textOf("pageLbl"), "1/3");
    EXPECT_EQ(textOf("similarTypeLbl"), "3");
    EXPECT_TRUE(!face().isNull() && face() == expected.pixmap(Qt::ReturnByValue).toImage());
    EXPECT_FALSE(shown(&popup, "pBtn_Left")->isEnabled());

    click("pBtn_Right");
    EXPECT_TRUE(face().isNull());
    click("pBtn_Right");
    EXPECT_EQ(textOf("pageLbl"), "3/3");
    EXPECT_FALSE(shown(&popup, "pBtn_Right")->isEnabled());
}

TEST_F(SuspectAlert, ShowsNoLocalFile)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(popup.grab().save(folder.filePath("secret.png")));
    push(PushedFace, {{"libType", "1"}, {"picUrl", "file://" + folder.filePath("secret.png")}});
    finishDownloads();
    EXPECT_TRUE(face().isNull());
}

TEST_F(SuspectAlert, KeepsTheNewestThousand)
{
    for (int i = 0; i < 1001; ++i)
        push(PushedFamilyCare, {{"period", QString::number(i)}});
    EXPECT_EQ(textOf("pageLbl"), "1/1000");
    EXPECT_EQ(textOf("timeLbl"), "1000");
}

TEST_F(SuspectAlert, OnlyTheAlarmThatWasActedOnGoes)
{
    const QSignalSpy playback(core, &QvCore::signalNeedShowPlayback);
    pushSuspect(1);
    push(PushedThrownObject);
    push(PushedEbike);
    push(PushedFamilyCare);
    pushSuspect(5);
    popup.close();
    EXPECT_EQ(textOf("pageLbl"), "1/5") << "nobody can have seen it yet";

    click("pBtn_Close");
    EXPECT_EQ(textOf("titleLbl") + textOf("pageLbl"), "family care alarm1/4");
    click("pBtn_Right");
    click("pBtn_Playback");
    EXPECT_EQ(playback.size(), 1);
    EXPECT_EQ(textOf("titleLbl") + textOf("pageLbl"), "high altitude parabolic alarm2/3");
    EXPECT_TRUE(waitFor([this] { return popup.takesClicks(); }));
    QTest::keyClick(&popup, Qt::Key_Escape);
    QTest::keyClick(&popup, Qt::Key_Escape);
    EXPECT_EQ(textOf("titleLbl") + textOf("pageLbl"), "suspected person found2/2");
    EXPECT_TRUE(popup.isVisible());

    click("pBtn_Close");
    click("pBtn_Close");
    EXPECT_FALSE(popup.isVisible() || popup.hasAlerts());
}

TEST_F(SuspectAlert, TheOneBelowThePointerCanBeClickedDuringABurst)
{
    pushSuspect(1);
    QEvent enter(QEvent::Enter);
    QApplication::sendEvent(&popup, &enter);
    ASSERT_TRUE(waitFor([this] { return popup.takesClicks(); }));
    for (const int person : {2, 3, 4})
        pushSuspect(person);
    EXPECT_EQ(textOf("pageLbl") + textOf("similarTypeLbl"), "4/41");
    shown<QAbstractButton>(&popup, "pBtn_Close")->click();
    EXPECT_EQ(textOf("pageLbl") + textOf("similarTypeLbl"), "3/32");
    EXPECT_TRUE(waitFor([this] { return textOf("pageLbl") + textOf("similarTypeLbl") == "1/34"; }));

    QElapsedTimer turn;
    turn.start();
    ASSERT_TRUE(waitFor([&] { return turn.hasExpired(3100); }));
    shown<QAbstractButton>(&popup, "pBtn_Right")->click();
    pushSuspect(5);
    EXPECT_EQ(textOf("pageLbl") + textOf("similarTypeLbl"), "3/43") << "the operator has just paged to it";
}

TEST_F(SuspectAlert, AllThatWereSeenAreClosedAtOnce)
{
    const auto *const button = popup.findChild<QAbstractButton *>("pBtn_CloseAll");
    pushSuspect(0);
    EXPECT_FALSE(button->isVisible());
    pushSuspect(1);
    shown<QAbstractButton>(&popup, "pBtn_CloseAll")->click();
    EXPECT_EQ(textOf("pageLbl"), "1/2") << "nobody can have seen them yet";

    for (int person = 2; person < 80; ++person)
        pushSuspect(person);
    EXPECT_EQ(button->text(), "Close all (80)");
    ASSERT_TRUE(waitFor([this] { return popup.takesClicks(); }));
    for (const int person : {80, 81})
        pushSuspect(person);
    for (int clicks = 0; clicks < 2; ++clicks)
        shown<QAbstractButton>(&popup, "pBtn_CloseAll")->click();
    EXPECT_EQ(textOf("pageLbl") + textOf("similarTypeLbl"), "1/281") << "the two that came at the last moment stay";
    click("pBtn_CloseAll");
    EXPECT_FALSE(popup.isVisible() || popup.hasAlerts());
}

TEST_F(SuspectAlert, KeysPressNoButtonAfterAClick)
{
    for (const int person : {1, 2, 3, 4})
        pushSuspect(person);
    popup.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&popup));
    for (const char *shownPage : {"1/4", "1/3"}) {
        ASSERT_TRUE(waitFor([this] { return popup.takesClicks(); }));
        for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return})
            QTest::keyClick(popup.windowHandle(), key);
        EXPECT_EQ(textOf("pageLbl"), shownPage);
        QTest::mouseClick(shown(&popup, "pBtn_Close"), Qt::LeftButton);
    }
}

TEST_F(SuspectAlert, LooksInactiveWhileADialogKeepsClicksFromIt)
{
    push(PushedThrownObject);
    const QPoint button = shown(&popup, "pBtn_Playback")->geometry().topLeft() + QPoint(10, 10);
    const auto colour = [&] { return popup.grab().toImage().pixelColor(button); };
    const QColor usual = colour();
    QDialog question;
    question.setModal(true);
    question.show();
    EXPECT_GT(colour().red(), usual.red() + 50);
    question.hide();
    EXPECT_EQ(colour(), usual);
}

TEST_F(SuspectAlert, LeavesAnOpenMenuOpen)
{
    QWidget menu(nullptr, Qt::Popup);
    menu.show();
    pushSuspect(1);
    EXPECT_TRUE(popup.isVisible() && menu.isVisible());
}

TEST_F(SuspectAlert, CanBeDraggedAside)
{
    pushSuspect(1);
    const QPoint corner = popup.pos(), title(200, 25);
    const auto send = [&](QEvent::Type type, const QPoint &position, Qt::MouseButtons buttons) {
        QMouseEvent event(type, position - popup.pos(), position, Qt::LeftButton, buttons, {});
        QApplication::sendEvent(&popup, &event);
    };
    send(QEvent::MouseButtonPress, corner + title, Qt::LeftButton);
    send(QEvent::MouseMove, corner + title - QPoint(90, -40), Qt::LeftButton);
    send(QEvent::MouseButtonRelease, corner + title - QPoint(90, -40), Qt::NoButton);
    EXPECT_EQ(popup.pos(), corner - QPoint(90, -40));
    pushSuspect(2);
    EXPECT_EQ(popup.pos(), corner - QPoint(90, -40)) << "it stays there";

    popup.move(corner + QPoint(0, popup.height() - 30));
    pushSuspect(3);
    EXPECT_EQ(popup.pos(), corner) << "unless the next alarm could not be seen";
}

TEST_F(SuspectAlert, StaysWhenItsRecordingCannotBeShown)
{
    pushSuspect(1);
    pushSuspect(2);
    service.addFault("api/v1/branches/search", {Fault::CutOff});
    click("pBtn_Playback");
    EXPECT_TRUE(popup.isVisible());
    EXPECT_EQ(textOf("pageLbl"), "1/2");
    EXPECT_EQ(textOf("similarTypeLbl"), "2");
}

TEST_F(SuspectAlert, WaitsAgainWhenItsRecordingIsReplacedBeforeThereIsAPicture)
{
    wall.players->silentDevices = QStringList{"WW24011101"};
    for (const char *time : {"1000", "2000", "3000"})
        push(PushedThrownObject, {{"eventTime", time}});
    const auto shown = [&] { return textOf("timeLbl").right(1) + ' ' + textOf("pageLbl"); };

    click("pBtn_Playback");
    EXPECT_EQ(shown(), "2 1/2");
    click("pBtn_Playback");
    EXPECT_EQ(shown(), "1 2/2") << "the next one is shown, not the one that waits again";
    click("pBtn_Playback");
    EXPECT_EQ(shown(), "2 2/2");
    click("pBtn_Close");
    EXPECT_EQ(shown(), "3 1/1");

    click("pBtn_Close");
    EXPECT_FALSE(popup.isVisible());
    VideoManager::Instance()->stopPlayback(0);
    EXPECT_TRUE(waitFor([this] { return popup.isVisible(); }));
    EXPECT_EQ(shown(), "1 1/1");
    click("pBtn_Playback");
    EXPECT_FALSE(popup.isVisible() || popup.hasAlerts());
}

TEST_F(SuspectAlert, StaysWhenTheOperatorChoosesTheLiveViewMeanwhile)
{
    VideoManager *const manager = VideoManager::Instance();
    manager->setVideoMode(VIDEO_MODE_PLAYBACK);
    pushSuspect(1);
    ASSERT_TRUE(waitFor([this] { return popup.takesClicks(); }));
    QTimer::singleShot(0, manager, [manager] { manager->setVideoMode(VIDEO_MODE_LIVE); });
    click("pBtn_Playback");
    EXPECT_EQ(manager->videoMode(), VIDEO_MODE_LIVE);
    EXPECT_TRUE(popup.isVisible());
}

TEST_F(SuspectAlert, AnAlarmThatArrivesWhileAPlaybackIsPreparedStays)
{
    const QSignalSpy playback(core, &QvCore::signalNeedShowPlayback);
    pushSuspect(1);
    ASSERT_TRUE(waitFor([this] { return popup.takesClicks(); }));
    QTimer::singleShot(0, &popup, [this] { pushSuspect(2); });
    click("pBtn_Playback");
    EXPECT_EQ(playback.size(), 1);
    ASSERT_TRUE(popup.isVisible());
    EXPECT_EQ(textOf("similarTypeLbl"), "2");
}

TEST_F(SuspectAlert, HoldsNothingWithoutASessionOrWhenTurnedOff)
{
    pushSuspect(1);
    popup.slotClose();
    finishDownloads();
    EXPECT_FALSE(popup.hasAlerts());
    EXPECT_TRUE(face().isNull());

    data->UpdateAlarmPopStatus(false);
    pushSuspect(1);
    data->UpdateAlarmPopStatus(true);
    core->RequestLogout(false);
    pushSuspect(1);
    EXPECT_FALSE(popup.hasAlerts() || popup.isVisible());
}
