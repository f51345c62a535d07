/*
 * Drives a WgtPlayBack window through its calls, buttons and keys, and checks both what the
 * operator sees and what the players were told to do. The fixture builds on WallTest, whose
 * players note their calls as strings and hold the recordings that exist. A test usually adds a
 * recording, opens the clip and then feeds it positions with report() or waits for a player call,
 * since such calls come some time after the click. The test of the time bar at the end needs no
 * players.
 */
#include "core/QvCore.h"
#include "pages/recordings/WgtPlayBack.h"
#include "pages/recordings/clips/QVideoTimeBar.h"
#include "video/tests/WallTest.h"
#include "video/wall/VideoCover.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QSlider>

namespace {

const QDateTime clipStart(QDate(2024, 5, 1), QTime(8, 0));

class ClipWindow : public WallTest
{
protected:
    // The clip is thirty seconds long and begins at clipStart, so an offset given to report() is
    // also the time shown in the label.
    void open() { clip.startPlay("a", "2024-05-01 08:00:00", "2024-05-01 08:00:30"); }
    void report(int seconds) { clip.updateTimeline(clipStart.addSecs(seconds).toMSecsSinceEpoch(), -1); }

    void addRecording()
    {
        // Sixty seconds are twice the length of the clip, so the clip ends before its recording
        // does.
        SPECIFIC_REGION section;
        section.startTime = clipStart.toMSecsSinceEpoch();
        section.endTime = clipStart.addSecs(60).toMSecsSinceEpoch();
        players->cloudSections = std::vector{section};
    }

    bool hasVolume(int volume) const
    {
        const QStringList calls = players->calls("volume");
        // The last volume call decides, and the space before the number keeps 30 from matching a
        // call that ends in 130.
        return !calls.isEmpty() && calls.last().endsWith(QString(" %1").arg(volume));
    }

    QPushButton &button(const QString &name) { return *clip.findChild<QPushButton *>(name); }

    std::string state() const
    {
        // Status and time are joined so that one comparison covers both and a failure prints both.
        return (playButton->property("status").toString() + ' ' + clip.findChild<QLabel *>("labelTimeProgress")->text())
            .toStdString();
    }

    WgtPlayBack clip;
    // Has to stay below clip, because members are initialised in the order of their declaration.
    QPushButton *const playButton = clip.findChild<QPushButton *>("pBtnVideoStatus");
};

TEST_F(ClipWindow, FollowsThePositionToTheEnd)
{
    addRecording();
    open();
    // Before a position inside the clip has come, one outside it changes nothing. After second 29
    // the same 31 ends the clip, and the label stops at 30.
    for (const int outside : {-1, 31})
        report(outside);
    EXPECT_EQ(state(), "play 00:00:00 / 00:00:30");
    report(29);
    playButton->click();
    open();
    EXPECT_EQ(state(), "pause 00:00:29 / 00:00:30") << "the open clip is not restarted";
    playButton->click();
    report(31);
    EXPECT_EQ(state(), "replay 00:00:30 / 00:00:30");

    clip.show();
    emit QvCore::Instance()->signalLogout();
    EXPECT_FALSE(clip.isVisible());
    // The logout must have forgotten the clip, or this call would leave it where it ended instead
    // of starting at zero.
    open();
    EXPECT_EQ(state(), "play 00:00:00 / 00:00:30");
}

TEST_F(ClipWindow, SpacePausesItAndEscapeClosesIt)
{
    addRecording();
    clip.show();
    clip.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&clip));
    open();
    for (const char *status : {"pause", "play"}) {
        QTest::keyClick(&clip, Qt::Key_Space);
        EXPECT_EQ(playButton->property("status"), status);
    }
    QTest::keyClick(&clip, Qt::Key_Escape);
    EXPECT_FALSE(clip.isVisible());
}

TEST_F(ClipWindow, OffersToReplayAClipWhoseRecordingEndsEarly)
{
    addRecording();
    open();
    ASSERT_EVENTUALLY(players->calls("play cloud").size() == 1);
    // The first word of a noted call names the player, and here that player reports its end before
    // the clip has reached thirty seconds.
    players->report(players->calls("play cloud")[0].section(' ', 0, 0), PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(clip.findChild<VideoCover *>()->page() == VideoCover::Finished);
    ASSERT_EVENTUALLY(playButton->property("status") == "replay");
    playButton->click();
    ASSERT_EVENTUALLY(players->calls("play cloud").size() == 2 && playButton->property("status") == "play");
}

TEST_F(ClipWindow, ShowsThatItGoesOnWhenItsPauseWasRefused)
{
    addRecording();
    open();
    ASSERT_EVENTUALLY(players->calls("play cloud").size() == 1);
    players->refusesPause = true;
    playButton->click();
    // The button changes at once, before the player has answered, and goes back when the refusal
    // arrives.
    EXPECT_EQ(playButton->property("status"), "pause");
    ASSERT_EVENTUALLY(playButton->property("status") == "play");
}

TEST_F(ClipWindow, TriesAFailedClipAgainWhenItIsOpenedAgain)
{
    // Without a recording the clip fails. Opening the same clip again must then start it, whereas
    // a clip that plays or is paused is left alone.
    open();
    ASSERT_EVENTUALLY(clip.findChild<VideoCover *>()->page() == VideoCover::Error);
    addRecording();
    open();
    ASSERT_EVENTUALLY(players->calls("play cloud").size() == 1);
}

TEST_F(ClipWindow, MakesWayForTheNoticeOnlyIfTheDeviceHasNoCloudService)
{
    const QSignalSpy notices(&clip, &WgtPlayBack::signalNoCloudService);
    clip.setTitle("Front door");
    clip.setAlarmType(2);
    clip.show();
    open();
    ASSERT_EVENTUALLY(clip.findChild<VideoCover *>()->page() == VideoCover::Error);
    EXPECT_TRUE(clip.isVisible());

    // An error alone keeps the window open; a device without cloud service hides it and passes
    // title and alarm type on with the signal.
    players->cloudDays = 0;
    clip.startPlay("b", "2024-05-01 08:00:00", "2024-05-01 08:00:30");
    ASSERT_EVENTUALLY(!notices.isEmpty());
    EXPECT_EQ(notices[0], (QVariantList{"Front door", 2}));
    EXPECT_FALSE(clip.isVisible());
}

TEST_F(ClipWindow, ShowsNoIconOfTheFormerClipsAlarm)
{
    const QLabel *const icon = clip.findChild<QLabel *>("labTypeIcon");
    clip.setAlarmType(1);
    EXPECT_TRUE(icon->styleSheet().contains("alarm_motion"));
    clip.setAlarmType(62); // there are icons for motion and sound only
    EXPECT_EQ(icon->styleSheet().toStdString(), "");
}

TEST_F(ClipWindow, HasItsSoundBackAfterTheEndAndKeepsItAcrossClips)
{
    addRecording();
    open();
    ASSERT_EVENTUALLY(hasVolume(30));
    // Second 30 is the very end and stops the player, so the seek below needs a second play call,
    // which must be given the volume again.
    report(30);
    ASSERT_EVENTUALLY(!players->calls("stop").isEmpty());
    clip.onVideoSeek(clipStart.addSecs(10));
    ASSERT_EVENTUALLY(players->calls("play cloud").size() == 2 && hasVolume(30));

    // Muting outlasts the change to another clip, hence volume 0 there, until moving the slider
    // turns the sound on again.
    button("pBtnVolume").click();
    clip.startPlay("b", "2024-05-01 08:00:00", "2024-05-01 08:00:20");
    ASSERT_EVENTUALLY(players->calls("play cloud").size() == 3 && hasVolume(0));
    clip.findChild<QSlider *>("sliderVolume")->setValue(55);
    ASSERT_EVENTUALLY(hasVolume(55));
    EXPECT_EQ(button("pBtnVolume").property("status"), "open");
}

// Otherwise the clip would be heard on the site, and above the sound of the live view.
TEST_F(ClipWindow, ItsSoundEndsTalkAndTheSoundOfTheWall)
{
    const auto wallState = [this] { return window(0).playState(VIDEO_MODE_LIVE).controls; };
    play("b", 0);
    ASSERT_EVENTUALLY(shows(0, "b"));
    const QSignalSpy talks(&manager, &VideoManager::signalUpdateTalkState);
    manager.setMute(false, VIDEO_MODE_LIVE, 0);
    manager.switchTalk(true);
    // Talk and the sound of the wall must both be on first, or their end below would prove
    // nothing.
    ASSERT_EVENTUALLY(!talks.isEmpty() && !wallState().mute);
    addRecording();
    open();
    ASSERT_EVENTUALLY(!players->calls("w0 talk off").isEmpty() && wallState().mute);
    EXPECT_EQ(button("pBtnVolume").property("status"), "open");

    // It works the other way round too: new talk closes the sound of the clip.
    manager.switchTalk(true);
    ASSERT_EVENTUALLY(wallState().talking && button("pBtnVolume").property("status") == "close");
}

TEST_F(ClipWindow, ButtonsChangeTheSpeedFillTheScreenAndClose)
{
    const QSignalSpy downloads(QvCore::Instance(), &QvCore::signalCreateDownloadTask);
    addRecording();
    clip.show();
    open();
    button("pBtnDownload").click();
    ASSERT_EQ(downloads.size(), 1);
    EXPECT_EQ(downloads[0][1].toLongLong(), clipStart.toMSecsSinceEpoch());

    button("pBtnChgSpeed").click();
    QPushButton &doubleSpeed = button(QString("pBtn_Choice%1").arg(VIDEO_SPEED_DOUBLE));
    EXPECT_TRUE(doubleSpeed.isVisible());
    doubleSpeed.click();
    EXPECT_EQ(button("pBtnChgSpeed").text(), "2x");
    ASSERT_EVENTUALLY(!players->calls(QString("speed %1").arg(VIDEO_SPEED_DOUBLE)).isEmpty());

    const QWidget *const video = clip.findChild<QWidget *>("wgtFullHelper");
    button("pBtnFull").click();
    ASSERT_EVENTUALLY(video->window() != &clip);
    button("pBtnClose").click();
    // Full screen moves the video to another window, and closing has to bring it back as well as
    // hide the clip.
    EXPECT_EQ(video->window(), &clip);
    EXPECT_FALSE(clip.isVisible());
    ASSERT_EVENTUALLY(!players->calls("stop").isEmpty());
}

TEST(TimeBar, SeeksToThePressedSecond)
{
    QVideoTimeBar bar;
    bar.resize(300, 6);
    bar.setTimeRange(clipStart, clipStart.addSecs(30));
    QSignalSpy seeks(&bar, &QVideoTimeBar::signalCurrentPlaryTimeChange);
    // Ten pixels stand for one second: x = 155 is 15.5 seconds and gives second 15, and the last
    // pixel, 299, gives 29.
    for (const auto &[x, second] : {std::pair(0, 0), {155, 15}, {299, 29}}) {
        QTest::mouseClick(&bar, Qt::LeftButton, {}, {x, 3});
        EXPECT_EQ(clipStart.secsTo(seeks.takeLast().first().toDateTime()), second);
    }
}

} // namespace
