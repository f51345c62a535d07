/*
 * Drives the real video page through its widgets and checks what the operator sees. Each test
 * starts cameras through the fixture, lets the fake players report a status, position or frame
 * size, and waits until covers, bars, notices or menus follow. Mouse and drag input is sent as Qt
 * events straight to a window's item, so no real pointer is needed. What the players were asked to
 * do is read from their list of calls, where a count tells a restart from the first start.
 */
#include "WallTest.h"

#include <video/toolbar/notices/WgtAlreadySave.h>
#include <video/wall/PopupVideoFeature.h>
#include <video/wall/VideoCover.h>
#include <video/wall/VideoInfoBar.h>
#include <video/wall/VideoSurface.h>
#include <video/wall/WgtVideoArea.h>
#include <video/wall/WgtVideoDownload.h>
#include <video/wall/WgtVideoItem.h>
#include <video/wall/WgtVideoMain.h>
#include <widgets/notices/JxToastDlg.h>

#include <QDateTimeEdit>
#include <QDesktopServices>
#include <QLabel>
#include <QMimeData>
#include <QPushButton>

namespace {

// Stands in for the desktop's file manager. QDesktopServices calls the slot by its name, which is
// why the class needs Q_OBJECT and the moc include at the end.
class FileManager : public QObject
{
    Q_OBJECT

public:
    QStringList opened;

public slots:
    void open(const QUrl &url) { opened << url.toLocalFile(); }
};

class Windows : public WallTest
{
protected:
    void SetUp() override
    {
        // The base comes first, so that the adapters exist when the page is built on them.
        WallTest::SetUp();
        page = std::make_unique<WgtVideoMain>();
        page->resize(1120, 700);
        page->show();
    }

    // The items are found by object name. An index without an item would dereference null, so pass
    // only windows that the page has.
    WgtVideoItem &item(int index) { return *page->findChild<WgtVideoItem *>(QString("wgt_Video%1").arg(index)); }
    VideoCover &cover(int index) { return *item(index).findChild<VideoCover *>(); }

    void retryAfterAFailure(int index)
    {
        // The long delay must be set before the failure is reported. With the fixture's 10 ms the
        // automatic retry could replace the error page before its button is clicked.
        playEnvironment().retryDelay = std::chrono::minutes(1);
        players->report(QString("w%1").arg(index), PLAY_STATUS_FAILED, PLAY_ERROR_GENERAL);
        ASSERT_EVENTUALLY(cover(index).page() == VideoCover::Error);
        cover(index).findChild<QPushButton *>()->click();
    }

    QList<WgtAlreadySave *> savedNotices()
    {
        QList<WgtAlreadySave *> notices = page->findChildren<WgtAlreadySave *>();
        // findChildren also returns hidden notices, which the operator no longer sees.
        notices.erase(std::remove_if(notices.begin(), notices.end(), [](auto *notice) { return notice->isHidden(); }),
                      notices.end());
        return notices;
    }

    bool drop(int index, const QVariantMap &properties)
    {
        QMimeData data;
        // The drag's details travel as dynamic properties of the mime data, not as formats. Both
        // events point to the same object, so it has to outlive them.
        for (auto property = properties.begin(); property != properties.end(); ++property)
            data.setProperty(qPrintable(property.key()), *property);
        QDragEnterEvent enter({9, 9}, Qt::MoveAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&item(index), &enter);
        QDropEvent release({9, 9}, Qt::MoveAction, &data, Qt::LeftButton, {});
        // As in a real drag, the drop is delivered only if the item accepted the enter event. A
        // refused drag therefore returns false and changes nothing.
        return enter.isAccepted() && QCoreApplication::sendEvent(&item(index), &release);
    }

    // Destroyed before the fixture's base, so the page is gone when the manager shuts down.
    std::unique_ptr<WgtVideoMain> page;
};

} // namespace

TEST_F(Windows, ARecordingOfMoreThanADayShowsItsWholeLength)
{
    VideoInfoBar bar(nullptr);
    bar.resize(300, 30);
    const auto shown = [&](int seconds) {
        bar.setContent({{}, {}, seconds, false});
        return bar.grab().toImage();
    };
    // 25 hours are 90,000 seconds. A clock that wraps after 86,400 would show 3,600, the same
    // picture as one hour.
    EXPECT_NE(shown(25 * 3600), shown(3600));
}

TEST_F(Windows, ShowWhichCamerasAreRecordedAlsoWithoutTheMouse)
{
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b"));
    const auto sign = [this](int index) { return item(index).findChild<VideoInfoBar *>("wgt_TopBar"); };
    // Both bars must be hidden first, or the later check could pass on a bar that was visible from
    // the start.
    ASSERT_EVENTUALLY(sign(0)->isHidden() && sign(1)->isHidden());
    window(1).startRecord(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(sign(1)->isVisible());
    EXPECT_TRUE(sign(1)->content().recordSeconds.has_value());
    // Without the mouse the bar shrinks to a small sign. Under the pointer it also carries the
    // name and becomes more than half as wide as the item.
    EXPECT_LT(sign(1)->width(), item(1).width() / 4) << "it covers little of the picture";
    EXPECT_TRUE(sign(0)->isHidden());
    QEvent enter(QEvent::Enter), leave(QEvent::Leave);
    QCoreApplication::sendEvent(&item(1), &enter);
    EXPECT_EQ(sign(1)->content().text, "b");
    EXPECT_GT(sign(1)->width(), item(1).width() / 2);
    // The pointer has to leave before the recording stops, because either of them keeps the bar
    // visible.
    QCoreApplication::sendEvent(&item(1), &leave);
    window(1).stopRecord(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(sign(1)->isHidden());
}

TEST_F(Windows, APlaybackTellsTheTimeOfItsPicture)
{
    // The fixed offset of eight hours keeps the expected text the same on a computer in any time
    // zone.
    const QDateTime noon({2026, 3, 3}, {12, 0}, Qt::OffsetFromUTC, 8 * 3600); // on the device's clock
    const qint64 start = noon.toMSecsSinceEpoch();
    // One cloud section covers the hour from noon, so the playback has something to play.
    players->cloudSections = {{start, start + 3600'000, 0, 0, {}, 0}};
    manager.setVideoMode(VIDEO_MODE_PLAYBACK);
    manager.startPlayback("a", noon, true);
    // 65,000 ms after 12:00:00 is 12:01:05. The bar has to follow the player's position, not the
    // time at which the playback was asked to start.
    players->position = start + 65'000;
    auto *const playback = page->findChild<WgtVideoItem *>("wgt_Playback");
    QEvent enter(QEvent::Enter);
    QCoreApplication::sendEvent(playback, &enter);
    const auto *const bar = playback->findChild<VideoInfoBar *>("wgt_TopBar");
    ASSERT_EVENTUALLY(bar->content().text == "a   2026-03-03 12:01:05");
}

TEST_F(Windows, SayForEachRecordingThatItWasSaved)
{
    for (const int index : {0, 1}) {
        // Each window gets a camera of its own, since a camera that already plays would not be
        // started again.
        play(index == 0 ? "a" : "b", index);
        ASSERT_EVENTUALLY(status(index) == PLAY_STATUS_PLAYING);
        window(index).startRecord(VIDEO_MODE_LIVE);
        ASSERT_EVENTUALLY(window(index).isRecording(VIDEO_MODE_LIVE));
    }
    // Both recordings end together, so two notices are visible at once and neither may cover the
    // other.
    manager.stopAllPreview();
    ASSERT_EVENTUALLY(savedNotices().size() == 2);
    EXPECT_FALSE(savedNotices()[0]->geometry().intersects(savedNotices()[1]->geometry()));
}

TEST_F(Windows, TheReturnToTheLiveViewEndsTheRecordingOfThePlayback)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    // The section spans the last ten minutes and the playback starts in its middle, so it does not
    // run out during the test.
    players->cloudSections = {{now - 600'000, now, 0, 0, {}, 0}};
    play("a", 0);
    manager.setVideoMode(VIDEO_MODE_PLAYBACK);
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(now - 300'000), true);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PLAYING);
    window(0).startRecord(VIDEO_MODE_PLAYBACK);
    ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_PLAYBACK));
    page->findChild<QPushButton *>("pBtn_Live")->click();
    ASSERT_EVENTUALLY(savedNotices().size() == 1);
    // The player is still running, which shows that the recording was ended by the switch and not
    // by the end of the playback.
    EXPECT_EQ(status(0, VIDEO_MODE_PLAYBACK), PLAY_STATUS_PLAYING) << "it goes on for a while";
}

TEST_F(Windows, AFailedWindowSaysWhyAndRetries)
{
    // The refresh of "a" fails before any player starts. Only window 1 may show the error, while
    // window 0 stays idle.
    players->refreshResults = {{"a", PLAY_ERROR_OFFLINE}};
    play("a", 1);
    ASSERT_EVENTUALLY(cover(1).page() == VideoCover::Error);
    EXPECT_EQ(cover(1).text(), "The device is offline");
    EXPECT_EQ(cover(0).page(), VideoCover::Idle);

    // The cause is removed before the click, otherwise the retry would meet the same error.
    players->refreshResults = QMap<QString, int>();
    cover(1).findChild<QPushButton *>()->click();
    ASSERT_EVENTUALLY(cover(1).isHidden());
    // The restarted player must draw into the surface of this item, not into one left from the
    // failed attempt.
    EXPECT_EQ(players->target("w1").window, item(1).findChild<VideoSurface *>()->playWindow());
}

TEST_F(Windows, ARecordingThatWaitsForTheCameraGoesOnAfterARetry)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    window(0).startRecord(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_LIVE));
    retryAfterAFailure(0);
    // The first call began the recording and the second resumes it on the restarted player. The
    // window counts as recording although the picture was interrupted.
    ASSERT_EVENTUALLY(players->calls("w0 record").size() == 2);
    EXPECT_TRUE(window(0).isRecording(VIDEO_MODE_LIVE));
}

TEST_F(Windows, ARetryKeepsTheSound)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    manager.setVolume(80, VIDEO_MODE_LIVE, 0);
    retryAfterAFailure(0);
    // Waiting for the second start makes sure that the volume read below is the one given to the
    // new player.
    ASSERT_EVENTUALLY(players->calls("w0 start").size() == 2 && shows(0, "a"));
    EXPECT_EQ(players->calls("w0 volume").last(), "w0 volume 80");
}

TEST_F(Windows, ARetryDoesNotWaitForTheRequestOfAnEarlierOne)
{
    // Here the automatic retry is wanted soon: its refresh is the request that hangs.
    playEnvironment().outageRetryDelay = std::chrono::milliseconds(50);
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    manager.setVolume(80, VIDEO_MODE_LIVE, 0);
    window(0).startRecord(VIDEO_MODE_LIVE);
    ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_LIVE));
    // Set before the failure is reported, so that the retry's refresh is caught. The first
    // refresh, from play(), has already passed, hence the count of two below.
    players->hangAt("refresh a");
    players->report("w0", PLAY_STATUS_FAILED, PLAY_ERROR_OFFLINE);
    ASSERT_EVENTUALLY(players->calls("refresh a").size() == 2 && cover(0).page() == VideoCover::Error);
    // Stopped while no picture arrives. The start that follows must not bring the recording back,
    // which the last line checks.
    window(0).stopRecord(VIDEO_MODE_LIVE);
    cover(0).findChild<QPushButton *>()->click();
    // Checked without waiting, while the older refresh is still held: the click itself has to
    // begin a new attempt.
    EXPECT_EQ(window(0).playState(VIDEO_MODE_LIVE).controls.playStatus, PLAY_STATUS_LOADING);
    players->hangAt({});
    ASSERT_EVENTUALLY(shows(0, "a"));
    EXPECT_FALSE(window(0).isRecording(VIDEO_MODE_LIVE));
}

TEST_F(Windows, SayInFullScreenThatTalkHasEndedWithItsConnection)
{
    auto *const area = page->findChild<WgtVideoArea *>();
    play("a", 0);
    manager.switchTalk(true);
    // The talk must really be on before the connection drops, or there would be nothing to
    // announce.
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_LIVE).controls.talking);
    area->onFullScreen();
    ASSERT_EVENTUALLY(area->IsFullScreen());
    players->report("w0", PLAY_STATUS_RETRYING);
    // The toast is looked for below the area, because that is what fills the screen now, not the
    // page.
    ASSERT_EVENTUALLY(area->findChild<JxToastDlg *>());
    EXPECT_EQ(area->findChild<JxToastDlg *>()->text(), "The connection was lost, and the talk has ended");
}

TEST_F(Windows, TheMenuSwitchesTheSoundOfItsOwnWindow)
{
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(shows(0, "a") && shows(1, "b"));
    const auto isMuted = [&](int index) { return window(index).playState(VIDEO_MODE_LIVE).controls.mute != 0; };

    PopupVideoFeature menu;
    QPushButton *const sound = menu.entry(PopupVideoFeature::Sound);
    for (const int index : {0, 1}) {
        // In the second round window 0 has sound and window 1 is mute. The entry must therefore
        // follow the window it was given, and not simply alternate with each click.
        menu.setVideoIndex(index);
        EXPECT_EQ(sound->text(), "Turn on voice");
        sound->click();
        // Turning one window on mutes the other, so at most one of the two is heard.
        ASSERT_EVENTUALLY(!isMuted(index) && isMuted(1 - index));
    }
    menu.setVideoIndex(1);
    EXPECT_EQ(sound->text(), "Turn off voice");
    sound->click();
    ASSERT_EVENTUALLY(isMuted(1));
    // Two clicks in the loop and one after it make three records.
    EXPECT_EQ(takeRecords().count("pc_live_right_click_mute"), 3);
}

TEST_F(Windows, TheMenuClosesWhenItsWindowShowsAnotherCamera)
{
    play("a", 0);
    ASSERT_EVENTUALLY(shows(0, "a"));
    emit item(0).signalShowVideoFeature(0);
    const auto *menu = page->findChild<PopupVideoFeature *>();
    players->report("w0", PLAY_STATUS_BUFFERING);
    ASSERT_EVENTUALLY(status(0) == PLAY_STATUS_BUFFERING);
    // Lets anything queued by the status change arrive, so that a menu closed by mistake would be
    // noticed here.
    QCoreApplication::processEvents();
    EXPECT_TRUE(menu->isVisible());
    // Buffering keeps the same camera and so the menu. Another camera in the window makes its
    // entries wrong.
    play("b", 0);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !menu->isVisible(); }));
}

TEST_F(Windows, DropsStartDevicesAndSwapWindows)
{
    QVariantMap device{{"_device_id_", "a"}, {"_device_name_", ""}};
    // A device without a source type is refused. Once the type is added, the same data is
    // accepted, even though the device name is empty.
    EXPECT_FALSE(drop(2, device));
    device["_drag_source_type_"] = 0;
    EXPECT_TRUE(drop(2, device));
    play("b", 0);
    ASSERT_EVENTUALLY(shows(2, "a"));

    // Dropping window 2 on window 0 exchanges their cameras: "a" moves to 0 and "b" to 2.
    EXPECT_TRUE(drop(0, {{"_video_window_", 2}}));
    ASSERT_EVENTUALLY(shows(0, "a") && shows(2, "b"));

    QSignalSpy duplicates(&manager, &VideoManager::signalDeviceAlreadyPlaying);
    // "a" now plays in window 0, so a second drop only raises the signal and leaves window 3
    // stopped.
    drop(3, device);
    ASSERT_EVENTUALLY(duplicates.size() == 1);
    EXPECT_EQ(status(3), PLAY_STATUS_STOPPED);
}

TEST_F(Windows, ThePictureKeepsItsProportionsOnBlack)
{
    play("a", 0);
    ASSERT_EVENTUALLY(cover(0).isHidden());
    const QWidget *surface = item(0).findChild<VideoSurface *>();
    const QRect area = cover(0).geometry();
    // The first frame is 32:9 and leaves bars above and below, the second is 9:16 and leaves them
    // at the sides. The bottom left corner lies in a bar both times.
    for (const QSize frame : {QSize(1920, 540), QSize(360, 640)}) {
        players->target("w0").reportFrameSize(frame);
        ASSERT_EVENTUALLY(surface->size() == frame.scaled(area.size(), Qt::KeepAspectRatio));
        // Halving odd sizes rounds, so the centres may differ by a pixel in each direction.
        EXPECT_LE((surface->geometry().center() - area.center()).manhattanLength(), 2);
        EXPECT_EQ(item(0).grab().toImage().pixelColor(area.bottomLeft()), Qt::black);
    }
    play("b", 0);
    // Another camera's proportions are not known yet, so the surface must not keep those of the
    // camera before it.
    ASSERT_EVENTUALLY(surface->geometry() == area);
}

// The second family's player shows the whole picture again.
TEST_F(Windows, OnlyTheOwnFamilysPictureStaysZoomedWhenItsSizeChanges)
{
    // Registers "b" again, now with the second family. This has to happen before it is played.
    FakePlayers::addDevice("b", DEVICE_FACTORY_JX);
    play("a", 0);
    play("b", 1);
    ASSERT_EVENTUALLY(cover(0).isHidden() && cover(1).isHidden());
    const auto zoomIn = [this] {
        for (const int index : {0, 1}) {
            // 120 is one notch of the wheel, and each notch multiplies the zoom by 1.25.
            QWheelEvent turn({9, 9}, {9, 9}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(&item(index), &turn);
        }
    };
    zoomIn();
    page->resize(900, 600);
    zoomIn();
    // The resize leaves this zoom alone, so the second notch gives 1.25 x 1.25 = 1.5625.
    ASSERT_EVENTUALLY(players->calls("w0 zoom") == (QStringList{"w0 zoom 1.25", "w0 zoom 1.5625"}));
    // The resize sets this zoom back to 1, so the second notch starts there and gives 1.25 again.
    ASSERT_EVENTUALLY(players->calls("w1 zoom") == (QStringList{"w1 zoom 1.25", "w1 zoom 1", "w1 zoom 1.25"}));
    // A new quality brings a new picture size, which resets the zoom just as the resize did.
    window(1).setVideoQuality(VIDEO_QUALITY_SD);
    ASSERT_EVENTUALLY(players->calls("w1 zoom").last() == "w1 zoom 1");
}

TEST_F(Windows, FullScreenReturnsToTheSamePlace)
{
    WgtVideoArea *area = page->videoArea();
    const QRect place = area->geometry();
    QSignalSpy changes(QvCore::Instance(), &QvCore::signalChangeFeedbackNavigationState);

    area->onFullScreen();
    ASSERT_EVENTUALLY(area->window()->isFullScreen());
    // Closing the full screen window must hand the area back to the page, not close it for good.
    area->window()->close();
    ASSERT_EVENTUALLY(area->window() == page.get() && area->isVisible() && area->geometry() == place);
    // One signal with 1 on entering and one with 0 on leaving, without repeats.
    EXPECT_EQ(firstArguments(changes), (QList<int>{1, 0}));

    // Left at once
    area->onFullScreen();
    area->onFullScreen();
    // Gives a delayed step of the first call time to run, in case it would still take the area out
    // of the page.
    QTest::qWait(50);
    EXPECT_EQ(area->window(), page.get());

    area->onFullScreen(); // the page may also be destroyed in this state
    ASSERT_EVENTUALLY(area->window()->isFullScreen());
}

TEST_F(Windows, DownloadsOnlyASensiblePeriod)
{
    // The computer's zone has to differ from the device's, because only then does the hint name
    // the device's offset.
    qputenv("TZ", "Europe/Berlin");
    tzset();
    // Minus 12,600 seconds is UTC-3:30. The half hour also tests the minutes in the hint.
    const QDateTime start({2026, 3, 3}, {9, 0}, Qt::OffsetFromUTC, -(3 * 60 + 30) * 60);
    manager.startPlayback("a", start, true);
    QList<QVariantList> tasks;
    WgtVideoDownload dialog;
    QObject::connect(QvCore::Instance(), &QvCore::signalCreateDownloadTask, &dialog,
                     [&](const QString &id, qulonglong from, qulonglong to) {
                         tasks.append({id, from, to - from});
                     });
    auto *end = dialog.findChild<QDateTimeEdit *>("edit_End");
    auto *confirm = dialog.findChild<QPushButton *>("pBtn_Confirm");

    dialog.setStartDateTime(start);
    // The dialog is already open for "a". The task must still be for "a", as the last line checks.
    manager.startPlayback("b", start, true); // as when the operator goes to a pushed alarm
    // The end is proposed five minutes after the start.
    EXPECT_EQ(end->text(), "2026-03-03 09:05:00");
    const auto *hint = dialog.findChild<QLabel *>("lab_Hint");
    EXPECT_TRUE(hint->text().endsWith(" (UTC-3:30)")) << hint->text().toStdString();
    // The start is 9:00. An end at 9:00 leaves an empty period and 13:00:01 is one second over
    // four hours, so both are refused. Exactly four hours is accepted.
    for (const QTime &time : {QTime(9, 0), QTime(13, 0, 1), QTime(13, 0)}) {
        end->setTime(time);
        confirm->click();
    }
    dialog.setStartDateTime(QDateTime::currentDateTime().addSecs(-60));
    EXPECT_FALSE(hint->text().contains("UTC")) << "the computer shows the same time";
    // The start was a minute ago, so even an end equal to it would now lie nine minutes ahead.
    end->setDateTime(end->dateTime().addSecs(600));
    confirm->click();

    EXPECT_EQ(dialog.findChild<QLabel *>("lab_Error")->text(), "The end must not be in the future");
    // Of four clicks just one made a task, with a length of 14,400,000 ms.
    EXPECT_EQ(tasks, (QList<QVariantList>{{"a", start.toMSecsSinceEpoch(), 4 * 3600 * 1000}}));
}

TEST_F(Windows, DownloadsThePeriodThatTheDevicesClockShowedThen)
{
    const QTimeZone zone("Europe/Berlin");
    // Both are 10:00 on the clock, but 8:00 UTC in July and 9:00 UTC in January. The offset must
    // be taken from the chosen date, not from the one the dialog was opened with.
    const QDateTime summer({2025, 7, 15}, {10, 0}, zone), winter({2025, 1, 15}, {10, 0}, zone);
    manager.startPlayback("a", summer, true);
    WgtVideoDownload dialog;
    QList<qulonglong> starts;
    QObject::connect(QvCore::Instance(), &QvCore::signalCreateDownloadTask, &dialog,
                     [&](const QString &, qulonglong from) { starts << from; });
    dialog.setStartDateTime(summer);
    for (const QDate &date : {summer.date(), winter.date()}) {
        dialog.findChild<QDateTimeEdit *>("edit_Start")->setDate(date);
        dialog.findChild<QDateTimeEdit *>("edit_End")->setDate(date);
        dialog.findChild<QPushButton *>("pBtn_Confirm")->click();
    }
    // 0:30 UTC is the first 2:30 of that night, and the second comes an hour later. The dialog
    // opens at the first 2:31, so 2:30 typed there must mean the first one.
    const QDateTime repeatedHour =
        QDateTime({2025, 10, 26}, {0, 30}, Qt::UTC).toTimeZone(zone); // it begins again at 3:00
    dialog.setStartDateTime(repeatedHour.addSecs(60));
    dialog.findChild<QDateTimeEdit *>("edit_Start")->setTime({2, 30});
    dialog.findChild<QPushButton *>("pBtn_Confirm")->click();
    // At 2:00 the clock jumps to 3:00, which is 1:00 UTC. The typed 2:00 does not exist that day
    // and has to become this moment.
    const QDateTime skippedHour({2025, 3, 30}, {3, 0}, zone); // in place of 2:00
    dialog.setStartDateTime(skippedHour.addSecs(3600));
    dialog.findChild<QDateTimeEdit *>("edit_Start")->setTime({2, 0});
    dialog.findChild<QPushButton *>("pBtn_Confirm")->click();
    QList<qulonglong> expected;
    for (const QDateTime &time : {summer, winter, repeatedHour, skippedHour})
        expected << qulonglong(time.toMSecsSinceEpoch());
    EXPECT_EQ(starts, expected);
}

TEST_F(Windows, TheNoticeOfADownloadOpensTheFolderThatWasChosen)
{
    FileManager files;
    QDesktopServices::setUrlHandler("file", &files, "open");
    WgtVideoItem playback(nullptr, -1, VIDEO_MODE_PLAYBACK);
    playback.show();
    // The second round shows that the button opens the folder of the latest download and not that
    // of the first.
    for (const QString folder : {"/media/stick", "/media/disk"}) {
        emit QvCore::Instance()->signalCreateDownloadTask("a", 0, 1000, folder);
        playback.updateDownloadVideoStatus(false, 0, 0);
        // The notice may be created by a queued event, so events run before its button is looked
        // up.
        QCoreApplication::processEvents();
        auto *const open = playback.findChild<QPushButton *>("pBtn_Disk");
        ASSERT_TRUE(open);
        open->click();
        EXPECT_EQ(files.opened.last(), folder);
    }
    // The handler refers to a local object and must not outlast it.
    QDesktopServices::unsetUrlHandler("file");
}

#include "WindowsTest.moc"
