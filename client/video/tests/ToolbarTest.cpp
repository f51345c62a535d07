/*
 * Clicks the buttons of WgtVideoControl and checks what it offers while simulated players report,
 * refuse or hang as a test tells them. A click runs through the toolbar and the manager to the
 * players, and their reports come back later, so a step that depends on them waits with
 * ASSERT_EVENTUALLY. In the players' calls and reports "w0" is the live view and "p0" the playback
 * of window 0. A test of playback calls watch() before it changes the mode, and offered() gives
 * the buttons as one string to compare. The last test takes the pad for turning the camera by
 * itself, without a toolbar.
 */
#include "video/tests/WallTest.h"

#include <records/JxPermissionsManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/DeviceFacts.h>
#include <video/toolbar/WgtVideoControl.h>
#include <video/toolbar/popups/WgtFocusZoom.h>
#include <video/toolbar/popups/WgtPtz.h>
#include <video/toolbar/popups/WgtSelectVideoQuality.h>
#include <widgets/notices/JxToastDlg.h>
#include <widgets/tests/MessageBoxes.h>

#include <QDir>
#include <QPushButton>
#include <QRegularExpression>
#include <QSlider>

namespace {

class Toolbar : public WallTest
{
protected:
    void SetUp() override
    {
        WallTest::SetUp();
        // Camera "a" gets all these abilities, so a test takes one away to see what the toolbar
        // does without it.
        camera->talkSupported = camera->ptzSupported = camera->ebikeDetection = true;
        camera->kitchenServiceEnabled = camera->hasYuncunOrder = true;
        camera->GetDeviceInfoPtr()->abilities.supportFocus = true;
        // One recording that covers the last ten minutes, in the cloud and on the card; the seek
        // to 100 s ago in a later test falls into it.
        const qint64 now = QDateTime::currentMSecsSinceEpoch();
        players->cloudSections = {{now - 600'000, now, 0, 0, {}, 0}};
        players->cardSections = players->cloudSections.get();
        toolbar = std::make_unique<WgtVideoControl>();
        toolbar->show();
    }

    // Searches all descendants, so a button is found also while it sits in the overflow bar. The
    // name must exist, as the result is used at once.
    QPushButton *button(const char *name) { return toolbar->findChild<QPushButton *>(name); }

    // The visible buttons in alphabetical order, without their prefixes; disabled ones in brackets.
    QString offered()
    {
        QCoreApplication::processEvents();
        QMap<QString, QString> names;
        for (const QPushButton *each : toolbar->findChildren<QPushButton *>()) {
            // The map sorts by the bare name, so brackets do not move a button: m_btnFocusZoom,
            // when disabled, becomes "(FocusZoom)" and still stands under F. "PlayBack" and
            // "Playback" are two buttons, and moreBtn, which has no prefix, comes last for its
            // small letter.
            const QString name = each->objectName().remove(QRegExp("^(pBtn_|m_btn|m_pBtn)"));
            if (each->isVisible())
                names[name] = each->isEnabled() ? name : '(' + name + ')';
        }
        return QStringList(names.values()).join(' ');
    }

    void watch()
    {
        play("a", 0);
        ASSERT_EVENTUALLY(button("pBtn_ScreenShot")->isEnabled());
    }

    void playBack()
    {
        // Comes after watch(). Both buttons are awaited, as one may be ready before the other.
        button("pBtn_Playback")->click();
        ASSERT_EVENTUALLY(button("m_btnPlayBack")->isEnabled() && button("pBtn_SwitchTimeLine")->isEnabled());
    }

    // Clicks and returns the usage events of the click.
    QString use(const char *name)
    {
        // Empties the log first, so that what follows stems from this click. Of the "pc_" events
        // the first is returned, or an empty string when there is none.
        takeRecords();
        button(name)->click();
        return takeRecords().filter("pc_").value(0);
    }

    const QSharedPointer<DeviceInfo> camera = DeviceMgr::Instance()->GetDevice("a");
    std::unique_ptr<WgtVideoControl> toolbar;
};

TEST_F(Toolbar, OffersWhatAppliesInEachMode)
{
    EXPECT_EQ(offered(), "Live Playback Split StopPlay Zoom");
    watch();
    EXPECT_EQ(offered(), "CancelAlarm FocusZoom Intellect Live Message Playback Ptz Quality Record ScreenShot Split "
                         "StopPlay StopSingle Talk Volume Zoom");
    playBack();
    EXPECT_EQ(offered(), "CancelAlarm Download Intellect Live Message PlayBack Playback Record ScreenShot Speed "
                         "SwitchTimeLine Volume Zoom");

    // The playback is on view while the live stream buffers. The spaces around the name below
    // matter, since a disabled button would read "(PlayBack)".
    players->report("w0", PLAY_STATUS_BUFFERING);
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_BUFFERING);
    EXPECT_TRUE(offered().contains(" PlayBack ")) << "the hidden live view does not affect the pause button";

    toolbar->onTimeLineTypeChanged(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(offered() == "CancelAlarm (Download) Intellect Live (Message) PlayBack Playback Record "
                                   "ScreenShot Speed SwitchTimeLine Volume Zoom");

    button("pBtn_Live")->click();
    EXPECT_TRUE(offered().contains(" Message ")) << "it does not matter where the last playback came from";
    VideoPollManager::Instance()->startDevicePoll({"a", "b"}, 60, "plan");
    ASSERT_EVENTUALLY(offered() == "(PollNextPage) (PollPreviousPage) PollingInternal ScreenShot Split StopPolling "
                                   "(SwitchPolling) Volume Zoom");
    toolbar->onOptPollTask(true);
    EXPECT_TRUE(VideoPollManager::Instance()->isPaused());
    button("pBtn_PollingInternal")->click();
    EXPECT_TRUE(
        toolbar->findChild<QWidget *>("FmSelectPollInterval")->findChild<QPushButton *>("pBtn_Choice2")->isChecked());
}

TEST_F(Toolbar, CanBeUsedWhileTheVideoBuffers)
{
    watch();
    const QString live = offered();
    players->report("w0", PLAY_STATUS_BUFFERING);
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_BUFFERING);
    EXPECT_EQ(offered(), live);

    playBack();
    const QString playback = offered();
    players->report("p0", PLAY_STATUS_BUFFERING);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_BUFFERING);
    EXPECT_EQ(offered(), playback);
    button("m_btnPlayBack")->click();
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PAUSED);
}

TEST_F(Toolbar, KeepsItsControlsInPlaceWhileAPlaybackMovesToAnotherTime)
{
    watch();
    playBack();
    const QString playing = offered();
    // Camera "a" gives no more reports, which holds the playback in the loading state after the
    // seek.
    players->silentDevices = {"a"};
    manager.playbackSeek(QDateTime::currentDateTime().addSecs(-100), true);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_LOADING);
    // With the brackets gone, this says which buttons are there and not whether they can be used.
    EXPECT_EQ(offered().remove('(').remove(')'), playing);
    EXPECT_TRUE(button("pBtn_Speed")->isEnabled());
}

TEST_F(Toolbar, KeepsItsControlsInPlaceWhateverHappensToTheVideo)
{
    // A retry after a minute does not come within the test, so the reported state stays.
    playEnvironment().retryDelay = std::chrono::minutes(1);
    watch();
    const QString live = offered();
    for (const PLAY_STATUS_E next : {PLAY_STATUS_RETRYING, PLAY_STATUS_FAILED}) {
        players->report("w0", next, PLAY_ERROR_GENERAL);
        ASSERT_EVENTUALLY(status(0) == next);
        EXPECT_EQ(offered().remove('(').remove(')'), live);
        EXPECT_FALSE(button("pBtn_ScreenShot")->isEnabled());
    }

    playBack();
    const QString playback = offered();
    button("pBtn_Record")->click();
    ASSERT_EVENTUALLY(button("pBtn_Record")->isChecked() && !button("pBtn_Speed")->isEnabled());
    EXPECT_EQ(offered(), QString(playback).replace("Speed", "(Speed)"));
    players->report("p0", PLAY_STATUS_FAILED, PLAY_ERROR_GENERAL);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_FAILED);
    EXPECT_EQ(offered().remove('(').remove(')'), playback);
}

TEST_F(Toolbar, KeepsThePlaceOfTalkUntilTheCameraHasTold)
{
    // Until the camera has sent its details, a false flag counts as unknown, so the button keeps
    // its place but is disabled.
    camera->talkSupported = false;
    watch();
    EXPECT_TRUE(button("pBtn_Talk")->isVisible());
    EXPECT_FALSE(button("pBtn_Talk")->isEnabled());
    camera->setDetail({}, {});
    toolbar->onVideoInfoChange();
    EXPECT_TRUE(button("pBtn_Talk")->isEnabled());
    // Now the camera itself has said no, and the button goes.
    QvDeviceAbilities withoutTalk;
    withoutTalk.talk = false;
    camera->setDetail({}, withoutTalk);
    toolbar->onVideoInfoChange();
    EXPECT_FALSE(button("pBtn_Talk")->isVisible());
    camera->setDeviceToken("renewed");
    toolbar->onVideoInfoChange();
    EXPECT_FALSE(button("pBtn_Talk")->isVisible()) << "the camera is the same";
}

TEST_F(Toolbar, KeepsTheSpeedInPlaceAfterTheOverflowBarWasOpen)
{
    watch();
    playBack();
    toolbar->resize(1700, 80);
    const auto place = [this] {
        QCoreApplication::processEvents();
        return button("pBtn_Speed")->mapTo(toolbar.get(), {}).x();
    };
    const int usual = place();
    for (const char *mode : {"pBtn_Live", "pBtn_Playback"}) { // the bar has the speed only in the second one
        button(mode)->click();
        toolbar->resize(700, 80);
        button("moreBtn")->click();
        ASSERT_EQ(button("pBtn_Speed")->isVisible(), mode == QString("pBtn_Playback"));
        // Closing the bar has to give its buttons back to the toolbar in their old order; a
        // different x below would show one put back elsewhere. In the first round the click that
        // follows also changes from the live view to playback.
        toolbar->findChild<QWidget *>("WgtVideoControlSub")->hide();
        toolbar->resize(1700, 80);
        button("pBtn_Playback")->click();
        ASSERT_EVENTUALLY(button("pBtn_Speed")->isVisible());
        EXPECT_EQ(place(), usual) << mode;
    }
}

TEST_F(Toolbar, SavesThePictureOfAPausedPlayback)
{
    watch();
    playBack();
    const QString playing = offered();
    button("m_btnPlayBack")->click();
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PAUSED);
    EXPECT_EQ(offered(), QString(playing).replace("Record", "(Record)").replace("Speed", "(Speed)"));
    QSignalSpy snapshots(&manager, &VideoManager::signalScreenShot);
    button("pBtn_ScreenShot")->click();
    ASSERT_EVENTUALLY(snapshots.size() == 1);
    EXPECT_TRUE(QFile::exists(snapshots[0][0].toString()));
}

TEST_F(Toolbar, OffersLessForCamerasOfTheSecondFamily)
{
    camera->setType(DEVICE_FACTORY_JX);
    watch();
    // Against the full list of the first test, Talk is missing and FocusZoom disabled, although
    // the fixture grants both.
    EXPECT_EQ(offered(), "CancelAlarm (FocusZoom) Intellect Live Message Playback Ptz Quality Record ScreenShot Split "
                         "StopPlay StopSingle Volume Zoom");
    camera->isSouth = true;
    toolbar->onVideoInfoChange();
    EXPECT_EQ(offered(), "CancelAlarm (FocusZoom) Live Playback Ptz Record ScreenShot Split StopPlay StopSingle Zoom");
}

TEST_F(Toolbar, OffersToTurnAnyNationalStandardCamera)
{
    camera->setType(DEVICE_FACTORY_GB);
    // Without the flag the button must appear all the same, as this type does not go by it.
    camera->ptzSupported = false;
    watch();
    EXPECT_TRUE(offered().contains(" Ptz "));
}

TEST_F(Toolbar, SaysWhyTalkDoesNotStart)
{
    watch();
    for (const auto &[status, reason] : {std::pair{talkWithoutMicrophone, "No microphone was found"},
                                         {-1, "Talk could not be started. The camera may be busy"}}) {
        players->talkStatus = status;
        button("pBtn_Talk")->click();
        ASSERT_EVENTUALLY(toolbar->findChild<JxToastDlg *>());
        EXPECT_EQ(toolbar->findChild<JxToastDlg *>()->text(), reason);
        EXPECT_FALSE(button("pBtn_Talk")->isChecked());
        // Otherwise the next round would find this message at once and compare the wrong text.
        delete toolbar->findChild<JxToastDlg *>();
    }
}

TEST_F(Toolbar, SaysThatTheQualityCouldNotBeChanged)
{
    watch();
    players->refusesQuality = true;
    button("pBtn_Quality")->click();
    toolbar->findChild<WgtSelectVideoQuality *>()->findChild<QPushButton *>("pBtn_Choice0")->click();
    ASSERT_EVENTUALLY(toolbar->findChild<JxToastDlg *>());
    EXPECT_EQ(toolbar->findChild<JxToastDlg *>()->text(), "The quality could not be changed, please try again");
    EXPECT_EQ(button("pBtn_Quality")->text(), GlobalObj::Instance()->GetVideoQualityName(VIDEO_QUALITY_HD));
}

TEST_F(Toolbar, SendsTheMarkedQualityAgainAsAnotherViewerMayHaveChangedIt)
{
    watch();
    button("pBtn_Quality")->click();
    auto *const marked = toolbar->findChild<WgtSelectVideoQuality *>()->findChild<QPushButton *>("pBtn_Choice1");
    // The clicked choice is already marked, and still one request must go out.
    ASSERT_TRUE(marked->isChecked());
    marked->click();
    ASSERT_EVENTUALLY(players->calls("w0 quality") == QStringList{"w0 quality 1"});
}

TEST_F(Toolbar, ShowsWhatIsOnAlsoUnderThePointer)
{
    watch();
    for (const char *name : {"pBtn_Talk", "pBtn_Record"}) {
        QPushButton *const toggle = button(name);
        // Both pictures are taken under the pointer, so they differ by the checked state alone.
        // setChecked emits no clicked signal, unlike click().
        QTest::mouseMove(toggle);
        ASSERT_EVENTUALLY(toggle->underMouse());
        const QImage off = toggle->grab().toImage();
        toggle->setChecked(true);
        EXPECT_NE(toggle->grab().toImage(), off) << name;
    }
}

TEST_F(Toolbar, ShowsThatTalkIsOnWhenItsButtonDoesNotFit)
{
    watch();
    toolbar->resize(700, 80);
    QPushButton *const more = button("moreBtn");
    ASSERT_TRUE(more->isVisible() && !button("pBtn_Talk")->isVisible());
    const auto look = [=] { return more->grab().toImage(); };
    // The picture of the button without talk; a difference from it is taken as the mark that talk
    // is on.
    const QImage off = look();
    for (const bool isOn : {true, false}) {
        more->click();
        button("pBtn_Talk")->click();
        toolbar->findChild<QWidget *>("WgtVideoControlSub")->hide();
        ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking == isOn);
        ASSERT_EVENTUALLY((look() != off) == isOn);
    }

    button("pBtn_Talk")->click();
    // When there is room, Talk shows its state itself; narrowed again, the other button must take
    // the mark over.
    toolbar->resize(1400, 80);
    ASSERT_TRUE(button("pBtn_Talk")->isVisible());
    toolbar->resize(700, 80);
    ASSERT_EVENTUALLY(look() != off);
}

TEST_F(Toolbar, EndsTalkWhenItsButtonDisappears)
{
    watch();
    button("pBtn_Talk")->click();
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    toolbar->hide();
    ASSERT_EVENTUALLY(players->calls("talk off").size() == 1);
}

TEST_F(Toolbar, CanEndTalkWhileTheVideoBuffers)
{
    watch();
    button("pBtn_Talk")->click();
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    players->report("w0", PLAY_STATUS_BUFFERING);
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_BUFFERING);
    // Matches "(Talk)" too. That the button can be used is shown by the click below, which a
    // disabled button would ignore.
    EXPECT_TRUE(offered().contains("Talk"));
    button("pBtn_Talk")->click();
    ASSERT_EVENTUALLY(players->calls("talk off").size() == 1);
}

TEST_F(Toolbar, ADoubleClickEndsTalkAndDoesNotBeginItAgain)
{
    watch();
    button("pBtn_Talk")->click();
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    // The first click ends the talk. The double click that follows must be ignored, or talk would
    // go on again; one "talk off" and an unchecked button show it.
    QTest::mouseClick(button("pBtn_Talk"), Qt::LeftButton);
    QTest::mouseDClick(button("pBtn_Talk"), Qt::LeftButton); // the second press alone
    QTest::mouseRelease(button("pBtn_Talk"), Qt::LeftButton);
    ASSERT_EVENTUALLY(players->calls("talk off").size() == 1);
    EXPECT_FALSE(button("pBtn_Talk")->isChecked());
}

// A camera and a microphone take a second or two to end a talk.
TEST_F(Toolbar, TalksAgainWhenTheFormerTalkHasNotEndedYet)
{
    play("b", 1);
    watch();
    QPushButton *const talk = button("pBtn_Talk");
    talk->click();
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    // The end of the talk hangs from here on, so the steps below happen while window 0 is still
    // ending its talk.
    players->hangAt("talk off");
    manager.setCurVideoIndex(1);
    ASSERT_EVENTUALLY(players->calls("talk off").size() == 1);

    manager.setCurVideoIndex(0);
    EXPECT_FALSE(talk->isChecked());
    talk->click();
    EXPECT_TRUE(talk->isChecked());
    // Runs at each later change of the talk state: the end of the former talk, reported late, must
    // not uncheck the button.
    QObject::connect(&manager, &VideoManager::signalUpdateTalkState, talk, [=] { EXPECT_TRUE(talk->isChecked()); });
    players->hangAt({});
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    EXPECT_EQ(players->calls("talk"), (QStringList{"w0 talk on", "w0 talk off", "w0 talk on"}));
}

TEST_F(Toolbar, RecordsAgainWhenTheFormerFileHasNotBeenClosedYet)
{
    watch();
    button("pBtn_Record")->click();
    ASSERT_EVENTUALLY(button("pBtn_Record")->isChecked());
    players->report("w0", PLAY_STATUS_BUFFERING); // or ten seconds would have to pass
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_BUFFERING);
    players->hangAt("end recording");
    // The first click ends the recording, the second asks for a new one. Both fall into the
    // hanging end, which must not be requested twice.
    for (int clicks = 0; clicks < 2; ++clicks) {
        button("pBtn_Record")->click();
        ASSERT_EVENTUALLY(players->calls("end recording").size() == 1);
    }
    players->hangAt({});
    // Once the end is through, the remembered second click starts the new file.
    ASSERT_EVENTUALLY(players->calls("w0 record").size() == 2 && button("pBtn_Record")->isChecked());
}

TEST_F(Toolbar, OpensThePtzPadAtEachClick)
{
    watch();
    // Twice, because a pad closed by a click elsewhere must open again at the next click.
    for (int i = 0; i < 2; ++i) {
        button("pBtn_Ptz")->click();
        auto *const pad = toolbar->findChild<WgtPtz *>();
        ASSERT_TRUE(pad->isVisible());
        QTest::mouseClick(pad, Qt::LeftButton, {}, {-50, -50}); // elsewhere
        EXPECT_FALSE(pad->isVisible());
    }
}

// As the desktop does it: to the window under the mouse, unless a pop-up is open.
void clickOnScreen(QWidget *target)
{
    // Given to the native window and not to the widget, so that Qt itself decides who gets the
    // click, an open pop-up first.
    QWidget *const window = target->window();
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, target->mapTo(window, target->rect().center()));
}

TEST_F(Toolbar, AClickBesideAnOpenPadAlsoDoesWhatItIsMeantFor)
{
    watch();
    toolbar->move(-500, 300); // the buttons are on the screen
    toolbar->resize(1400, 80);
    QPushButton *const ptz = button("pBtn_Ptz");
    for (const bool isInOverflowBar : {false, true}) {
        SCOPED_TRACE(isInOverflowBar);
        if (isInOverflowBar) {
            // At this width the Ptz button moves to the overflow bar, a window of its own, which
            // the assertion below confirms.
            toolbar->resize(1040, 80);
            clickOnScreen(button("moreBtn"));
        }
        ASSERT_EQ(ptz->window() != toolbar.get(), isInOverflowBar);
        clickOnScreen(ptz);
        const auto *const pad = toolbar->findChild<WgtPtz *>();
        ASSERT_TRUE(pad->isVisible());
        // The same button closes the pad and must not open it again with the same click.
        clickOnScreen(ptz);
        EXPECT_FALSE(pad->isVisible());

        clickOnScreen(ptz);
        ASSERT_TRUE(pad->isVisible());
        // One click closes the pad and presses the other button too; the first button must not
        // keep its look of being pointed at.
        clickOnScreen(button("m_btnFocusZoom"));
        ASSERT_EVENTUALLY(toolbar->findChild<WgtFocusZoom *>());
        EXPECT_FALSE(pad->isVisible());
        EXPECT_FALSE(ptz->underMouse());
        clickOnScreen(button("pBtn_Volume"));
        const auto volume = [this] { return toolbar->findChild<QSlider *>("m_pSliderVolume"); };
        ASSERT_EVENTUALLY(volume() && volume()->isVisible());
        volume()->window()->close();
    }
}

TEST_F(Toolbar, AClickOnAnAlarmOverTheToolbarPressesNoButtonBelowIt)
{
    watch();
    toolbar->move(-500, 300);
    toolbar->resize(1400, 80);
    QPushButton *const lens = button("m_btnFocusZoom");
    const QSignalSpy clicks(lens, &QPushButton::clicked);
    clickOnScreen(button("pBtn_Ptz"));
    QWidget alarm(nullptr, Qt::Tool);
    // Covers exactly the button that is clicked next. The click closes the pad, but at that place
    // on the screen lies another window, so it must not be passed on.
    alarm.setGeometry(QRect(lens->mapToGlobal({}), lens->size()));
    alarm.show();
    clickOnScreen(lens);
    // A click that is passed on could wait in the queue; it has to be handled before the count.
    QCoreApplication::processEvents();
    EXPECT_EQ(clicks.size(), 0);
}

TEST_F(Toolbar, ListsCloseWhenTheirButtonCanNoLongerBeUsed)
{
    watch();
    button("pBtn_Quality")->click();
    const auto isOpen = [this](const char *list) { return toolbar->findChild<QWidget *>(list)->isVisible(); };
    ASSERT_TRUE(isOpen("WgtSelectVideoQuality"));
    manager.stopPreview(0);
    EXPECT_FALSE(isOpen("WgtSelectVideoQuality"));

    watch();
    playBack();
    button("pBtn_Speed")->click();
    ASSERT_TRUE(isOpen("WgtSelectVideoSpeed"));
    players->report("p0", PLAY_STATUS_FAILED, PLAY_ERROR_GENERAL);
    ASSERT_EVENTUALLY(!button("pBtn_Speed")->isEnabled());
    EXPECT_FALSE(isOpen("WgtSelectVideoSpeed"));
}

TEST_F(Toolbar, KeepsEveryControlReachableAtAnyWidth)
{
    toolbar->hide();
    watch();
    toolbar->show();
    const QStringList all = offered().split(' ');
    ASSERT_TRUE(all.contains("Ptz")) << "a refresh while hidden loses nothing";

    for (int width = 1400; width >= 700; width -= 50) {
        SCOPED_TRACE(width);
        toolbar->resize(width, 80);
        const QString before = offered();
        // Fails if a minimum size keeps the toolbar wider than asked, which would make the round
        // meaningless.
        ASSERT_EQ(toolbar->width(), width);
        QRegion taken;
        for (const QPushButton *each : toolbar->findChildren<QPushButton *>()) {
            if (!each->isVisible())
                continue;
            const QRect place(each->mapTo(toolbar.get(), {0, 0}), each->size());
            EXPECT_FALSE(taken.intersects(place)) << qPrintable(each->objectName());
            taken += place;
        }
        if (button("moreBtn")->isVisible())
            button("moreBtn")->click();
        // Toolbar and open bar together must show all controls in the same state; moreBtn, which
        // sorts last, is taken out.
        EXPECT_EQ(offered().remove(" moreBtn").split(' '), all);
        toolbar->findChild<QWidget *>("WgtVideoControlSub")->hide();
        EXPECT_EQ(offered(), before);
    }
    EXPECT_TRUE(button("moreBtn")->isVisible());
}

TEST_F(Toolbar, TheOverflowBarStaysWhileItsControlsAreTheSame)
{
    watch();
    toolbar->resize(700, 80);
    button("moreBtn")->click();
    const auto *bar = toolbar->findChild<QWidget *>("WgtVideoControlSub");
    const QWidget *ptz = button("pBtn_Ptz");
    ASSERT_TRUE(bar->isVisible() && bar->isAncestorOf(ptz));
    const QPoint place = ptz->mapToGlobal({0, 0});
    for (const PLAY_STATUS_E next : {PLAY_STATUS_BUFFERING, PLAY_STATUS_PLAYING}) {
        players->report("w0", next);
        ASSERT_EVENTUALLY(status(0) == next);
        // Sent by hand, like a refresh that changes no control; the open bar must neither close
        // nor move.
        emit manager.signalVideoInfoChange();
        emit manager.signalCurrentDeviceNameChange("a");
        EXPECT_TRUE(bar->isVisible() && ptz->isVisible());
        EXPECT_EQ(ptz->mapToGlobal({0, 0}), place);
    }
    button("pBtn_Ptz")->click();
    emit manager.signalVideoInfoChange();
    EXPECT_TRUE(toolbar->findChild<WgtPtz *>()->isVisible());
    toolbar->findChild<WgtPtz *>()->hide();

    const QString all = offered();
    // Now the set of controls does change, and the bar closes, to show the new set at the next
    // click.
    camera->ebikeDetection = false;
    toolbar->onVideoInfoChange();
    EXPECT_FALSE(bar->isVisible());
    button("moreBtn")->click();
    EXPECT_EQ(offered(), QString(all).remove("CancelAlarm "));
}

TEST_F(Toolbar, NamesTheZoneOfASnapshotsTimeWhereTheTimeLineShowsAnother)
{
    // POSIX counts these offsets westwards: "Camera-8" is UTC+8, "Here+3:30" is UTC-3:30. The
    // first gives a name that ends in three digits, the second appends "-UTC-3_30" with an
    // underscore for the colon.
    for (const auto &[zone, end] : {std::pair{"Camera-8", "_[0-9]{3}"}, {"Here+3:30", "_[0-9]{3}-UTC-3_30"}}) {
        qputenv("TZ", zone);
        tzset();
        EXPECT_TRUE(QRegularExpression(QString(end) + '$').match(captureFileStem("a")).hasMatch()) << zone;
    }
}

TEST_F(Toolbar, RecordsUsageAndRefusesToEndAShortRecording)
{
    watch();
    QSignalSpy snapshots(&manager, &VideoManager::signalScreenShot);
    QSignalSpy lists(toolbar.get(), &WgtVideoControl::signalShowEventList);
    EXPECT_EQ(use("pBtn_ScreenShot"), "pc_live_screenshot");
    EXPECT_EQ(use("pBtn_Message"), "pc_live_alarm");
    EXPECT_EQ(use("pBtn_Intellect"), "");
    EXPECT_EQ(use("pBtn_Zoom"), "pc_live_full_screen");
    EXPECT_EQ(use("pBtn_Talk"), "pc_quorvale_page_duration");
    EXPECT_EQ(use("pBtn_Record"), "pc_live_video");
    ASSERT_EVENTUALLY(button("pBtn_Record")->isChecked() && snapshots.size() == 1);
    EXPECT_TRUE(QFile::exists(snapshots[0][0].toString()));
    // Message asks for list 0 and Intellect for list 1, which is the one without a usage event.
    EXPECT_EQ(firstArguments(lists), QList<int>({0, 1}));

    // The click is logged as a stop, yet the recording is too young to be ended and the button
    // stays checked.
    EXPECT_EQ(use("pBtn_Record"), "pc_live_stop_video");
    EXPECT_TRUE(button("pBtn_Record")->isChecked());
    manager.setCurVideoIndex(1);
    EXPECT_FALSE(button("pBtn_Talk")->isChecked());
    manager.setCurVideoIndex(0);
    ASSERT_EVENTUALLY(!button("pBtn_Talk")->isChecked());

    playBack();
    EXPECT_EQ(use("pBtn_Download"), "pc_replay_download");
    EXPECT_EQ(use("m_btnPlayBack"), "pc_replay_replay");
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PAUSED);
    // Neither the change of window nor the playback has ended the recording of the live view.
    EXPECT_TRUE(players->calls("end recording").isEmpty());
}

TEST_F(Toolbar, OpensTheDownloadOnlyForThoseWhoMay)
{
    watch();
    playBack();
    QSignalSpy dialogs(toolbar.get(), &WgtVideoControl::signalShowDownloadVideo);
    for (const bool mayDownload : {false, true}) {
        JxPermissionsManager::Instance()->mayDownload = mayDownload;
        button("pBtn_Download")->click();
        // The spy keeps counting over both rounds: false compares as 0 and true as 1.
        EXPECT_EQ(dialogs.size(), mayDownload);
    }
}

// The playback of a memory card is paused by the camera.
TEST_F(Toolbar, ShowsWhetherThePlaybackIsPausedAlsoAfterARefusal)
{
    watch();
    playBack();
    QPushButton *const pause = button("m_btnPlayBack");
    // The first round refuses and then allows a pause, the second a resume. The caption changes at
    // the click and must change back when the refusal arrives.
    for (const bool isPaused : {false, true}) {
        SCOPED_TRACE(isPaused);
        const QString caption = pause->text();
        players->refusesPause = true;
        pause->click();
        EXPECT_NE(pause->text(), caption);
        ASSERT_EVENTUALLY(pause->text() == caption && pause->isChecked() == isPaused);
        players->refusesPause = false;
        pause->click();
        ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == (isPaused ? PLAY_STATUS_PLAYING : PLAY_STATUS_PAUSED));
        // Lets the toolbar take in the new state, because the next round begins by reading the
        // caption.
        QCoreApplication::processEvents();
    }
}

TEST_F(Toolbar, KeepsAYoungPlaybackAndEndsAHiddenOneAfterAMinute)
{
    watch();
    playBack();
    manager.setMute(false, VIDEO_MODE_PLAYBACK, 0);
    button("pBtn_Live")->click();
    // Changing to the live view silences the playback but does not stop it; coming back restores
    // the volume of 50.
    ASSERT_EVENTUALLY(players->calls("p0 volume").last() == "p0 volume 0");
    playBack();
    ASSERT_EVENTUALLY(players->calls("p0 volume").last() == "p0 volume 50");
    // On view, the playback survives the one-minute signal, and the single play call shows that it
    // is still the first one. The same signal ends it further down, when the live view hides it.
    emit manager.signalPlaybackContinuedOneMinutes();
    EXPECT_TRUE(window(0).isPlaying(VIDEO_MODE_PLAYBACK));
    EXPECT_EQ(players->calls("p0 play").size(), 1);

    button("pBtn_Live")->click();
    emit manager.signalPlaybackContinuedOneMinutes();
    EXPECT_FALSE(window(0).isPlaying(VIDEO_MODE_PLAYBACK));
}

TEST_F(Toolbar, KeysDoNotLeaveAPlaybackThatWasStartedByMouse)
{
    watch();
    if (QWidget *const first = toolbar->focusWidget()) // as the toolbar is a window here
        first->clearFocus();
    QTest::mouseClick(button("pBtn_Playback"), Qt::LeftButton);
    // A click by mouse leaves the mode buttons without focus, so a later arrow key cannot change
    // the mode by accident.
    EXPECT_EQ(toolbar->focusWidget(), nullptr);
    ASSERT_EVENTUALLY(button("m_btnPlayBack")->isEnabled());

    QTest::mouseClick(button("m_btnPlayBack"), Qt::LeftButton);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PAUSED);
    ASSERT_EQ(toolbar->focusWidget(), button("m_btnPlayBack"));
    QTest::keyClick(toolbar->focusWidget(), Qt::Key_Space);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PLAYING);

    button("pBtn_Playback")->setFocus(Qt::TabFocusReason);
    QTest::keyClick(toolbar->focusWidget(), Qt::Key_Left);
    EXPECT_EQ(manager.videoMode(), VIDEO_MODE_LIVE);
    QTest::keyClick(toolbar->focusWidget(), Qt::Key_Right);
    EXPECT_EQ(manager.videoMode(), VIDEO_MODE_PLAYBACK);
}

TEST_F(Toolbar, TurnsTheSoundOnAgainAfterTheSliderWasAtZero)
{
    watch();
    manager.setVolume(0, VIDEO_MODE_LIVE, 0);
    button("pBtn_Volume")->click();
    // Switching the sound on at volume 0 would stay silent, so 50 is set, and slider and player
    // follow.
    button("m_pBtnVolume")->click();
    EXPECT_FALSE(window(0).isMute(VIDEO_MODE_LIVE));
    EXPECT_EQ(window(0).getVolume(VIDEO_MODE_LIVE), 50);
    EXPECT_EQ(toolbar->findChild<QSlider *>("m_pSliderVolume")->value(), 50);
    ASSERT_EVENTUALLY(players->calls("w0 volume").last() == "w0 volume 50");
}

struct ToolbarWithHeartbeat : Toolbar
{
    // Set in the constructor, before SetUp builds the toolbar. At 20 ms a beat, sixty beats take
    // 1.2 s, which brings the one-minute mark within reach of a test.
    ToolbarWithHeartbeat() { playEnvironment().heartbeatInterval = std::chrono::milliseconds(20); }
};

TEST_F(ToolbarWithHeartbeat, EndsAPlaybackThatIsLeftAtExactlyOneMinute)
{
    watch();
    std::optional<bool> isStillPlaying;
    // Declared after isStillPlaying and so destroyed before it, which ends the connection whose
    // lambda refers to it.
    QObject scope;
    QObject::connect(&manager, &VideoManager::signalPlaybackContinuedOneMinutes, &scope, [&] {
        EXPECT_EQ(manager.playbackContinuedSeconds(), 60);
        // Leaves at the very mark, from within the signal: 60 seconds must already count as old
        // enough to end the playback.
        button("pBtn_Live")->click();
        isStillPlaying = window(0).isPlaying(VIDEO_MODE_PLAYBACK);
    });
    button("pBtn_Playback")->click();
    ASSERT_EVENTUALLY(isStillPlaying.has_value());
    EXPECT_FALSE(*isStillPlaying);
}

TEST_F(ToolbarWithHeartbeat, AsksBeforeANewPlaybackEndsTheSavingOfTheFormerOne)
{
    watch();
    playBack();
    toolbar->onTimeLineTypeChanged(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(players->calls("play card").size() == 1 && button("m_btnPlayBack")->isEnabled());
    players->canSave = true;
    window(0).startDownload(1000, 2000, QDir::homePath(), "a");
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_PLAYBACK).controls.downloading);
    // Past a minute, a click on Playback begins a new playback instead of keeping this one, which
    // would end the download.
    ASSERT_EVENTUALLY(manager.playbackContinuedSeconds() > 60);

    MessageBoxes boxes;
    boxes.answer = "pBtn_Cancel";
    button("pBtn_Playback")->click();
    EXPECT_EQ(boxes.texts.size(), 1);
    EXPECT_TRUE(window(0).playState(VIDEO_MODE_PLAYBACK).controls.downloading);
    boxes.answer = "pBtn_Confirm";
    button("pBtn_Playback")->click();
    // The cloud and the card made two play calls; the third follows the confirmation.
    ASSERT_EVENTUALLY(players->calls("p0 play").size() == 3);
}

TEST(PtzPad, TurnsGesturesIntoStepsAndMovesThatAlwaysEnd)
{
    WgtPtz pad;
    QStringList sent;
    QObject::connect(&pad, &WgtPtz::signalChangePtz, [&](PTZ_DIRECTION direction, bool pressed, bool isClick) {
        sent << QString("%1 %2").arg(isClick ? "step" : pressed ? "move" : "stop").arg(direction);
    });
    pad.show();

    // Offsets from the centre at (59, 59), with y growing downwards. At 18 to the right and 53 to
    // the left the camera turns; 17 and 54 give PTZ_NONE, which is sent as well. A diagonal
    // belongs to the next side clockwise: upper left is up, upper right is right.
    const std::pair<QPoint, PTZ_DIRECTION> clicks[] = {
        {{-53, 0}, PTZ_LEFT}, {{-54, 0}, PTZ_NONE},   {{18, 0}, PTZ_RIGHT}, {{17, 0}, PTZ_NONE},
        {{-20, -20}, PTZ_UP}, {{20, -20}, PTZ_RIGHT}, {{20, 20}, PTZ_DOWN}, {{-20, 20}, PTZ_LEFT},
    };
    for (const auto &[offset, direction] : clicks) {
        QTest::mouseClick(&pad, Qt::LeftButton, {}, QPoint(59, 59) + offset);
        EXPECT_EQ(std::exchange(sent, {}).join(", "), QString("step %1").arg(direction));
    }

    // This is 39 above the centre, up, and held until it counts as a move. The release lies in the
    // middle, where there is no direction, and must still stop direction 1.
    QTest::mousePress(&pad, Qt::LeftButton, {}, {59, 20});
    ASSERT_EVENTUALLY(sent.size() == 1);
    QTest::mouseRelease(&pad, Qt::LeftButton, {}, {59, 59});
    QTest::mousePress(&pad, Qt::LeftButton, {}, {20, 59});
    ASSERT_EVENTUALLY(sent.size() == 3);
    // No release follows; hiding the pad has to send the stop for the move to the left, "stop 0".
    pad.hide();
    EXPECT_EQ(sent.join(", "), "move 1, stop 1, move 0, stop 0");
}

} // namespace
