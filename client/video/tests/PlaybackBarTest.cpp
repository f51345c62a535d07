/*
 * Drives the playback bar with mouse events and direct slot calls and checks which play call
 * reaches the fake players. The fixture starts camera "a" on a prepared list of recordings; a seek
 * of the bar passes through the manager to the players, whose log is compared as text with a time
 * in milliseconds. expectSeek() counts the plays so far, so start() has to come first and the
 * steps of a test depend on their order. Painting, the calendar and the notice for saved files are
 * checked by pixels and widget state.
 */
#include "video/tests/WallTest.h"

#include <video/toolbar/notices/WgtAlreadySave.h>
#include <video/toolbar/timeline/WgtPlaybackControl.h>

#include <QApplication>
#include <QCalendarWidget>
#include <QDir>

namespace {

constexpr qint64 minute = 60'000;
constexpr qint64 day = 24 * 60 * minute;
// The zone is fixed at UTC+8, so the limits of the day do not depend on the computer's own zone.
const qint64 midnight = QDateTime({2024, 5, 6}, {0, 0}, Qt::OffsetFromUTC, 8 * 3600).toMSecsSinceEpoch();
const qint64 noon = midnight + day / 2;

// The scale is 3600 pixels long, so a pixel is a second.
class PlaybackBar : public WallTest
{
protected:
    // The scale begins 40 pixels from the left. Its middle, where the current moment is shown, is
    // therefore at 40 + 3600 / 2 = 1840.
    static constexpr int centre = 40 + 1800;

    void SetUp() override
    {
        WallTest::SetUp();
        // One recording fills the whole day, so no gap moves a seek. Tests with other needs
        // replace the list.
        players->cloudSections = {{midnight, midnight + day, 0, 0, {}, 0}};
        bar.resize(3760, 70);
    }

    // Returns once the sections are listed and the player runs. This play is the one with which
    // the counter plays begins.
    void start(qint64 time)
    {
        QSignalSpy loaded(&manager, &VideoManager::signalGetTimeSectionFinish);
        manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(time), true);
        ASSERT_EVENTUALLY(!loaded.isEmpty() && status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PLAYING);
        QCoreApplication::processEvents();
    }

    void mouse(QEvent::Type type, int x)
    {
        QMouseEvent event(type, QPoint(x, 20), Qt::LeftButton, Qt::LeftButton, {});
        QApplication::sendEvent(&bar, &event);
    }

    // A positive distance pulls the scale to the right, towards earlier times, so drag(-600) seeks
    // ten minutes ahead. The move has two halves so that updates can arrive between them.
    void drag(int pixels)
    {
        mouse(QEvent::MouseButtonPress, centre);
        mouse(QEvent::MouseMove, centre + pixels / 2);
        // Neither of these moves a bar that is being dragged.
        bar.onUpdateTimelineData(midnight + 5 * day);
        bar.onGetTimeSectionFinish(players->cloudSections, {});
        mouse(QEvent::MouseMove, centre + pixels);
        mouse(QEvent::MouseButtonRelease, centre + pixels);
    }

    // Expects exactly one new play. All calls after the ones already counted are joined, so a
    // second seek, or an unwanted one of an earlier step, makes the text longer and fails the
    // comparison.
    void expectSeek(qint64 time)
    {
        ++plays;
        ASSERT_EVENTUALLY(players->calls("p0 play").size() >= plays &&
                          status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_PLAYING);
        EXPECT_EQ(players->calls("p0 play").mid(plays - 1).join(", "), QString("p0 play cloud %1").arg(time));
        QCoreApplication::processEvents();
    }

    WgtPlaybackControl bar;
    int plays = 1;
};

TEST_F(PlaybackBar, SeeksOnceOnReleaseAndStaysWithinTheDay)
{
    start(noon);
    // A click without movement must not seek; the next expectSeek() would find its play.
    drag(0);
    drag(-600);
    expectSeek(noon + 10 * minute);
    bar.onBackwardTime();
    expectSeek(noon + 5 * minute);

    // The button goes down away from the centre. The distance counts and not the place: 3600 - 100
    // pixels are 3500 seconds.
    mouse(QEvent::MouseButtonPress, 3600);
    mouse(QEvent::MouseMove, 100);
    mouse(QEvent::MouseButtonRelease, 100);
    expectSeek(noon + 5 * minute + 3500'000);

    // 900 pixels are 15 minutes, which would lead from 00:03 into the day before. The seek stops
    // at midnight.
    bar.onUpdateTimeline(midnight + 3 * minute);
    drag(900);
    expectSeek(midnight);
    // Five minutes ahead would be the next day's first moment, so the last millisecond of this day
    // is taken.
    bar.onUpdateTimeline(midnight + day - 5 * minute);
    bar.onForwardTime();
    expectSeek(midnight + day - 1);
}

TEST_F(PlaybackBar, GoesForwardToTheEndOfTheLastRecording)
{
    players->cloudSections = {{midnight, noon, 0, 0, {}, 0}};
    // The step from 11:59 would end at 12:04, behind the recording, so the bar goes to ten seconds
    // before its end.
    start(noon - minute);
    bar.onForwardTime();
    expectSeek(noon - 10'000);

    // This one is still running.
    const qint64 end = QDateTime::currentMSecsSinceEpoch() - minute;
    players->cloudSections = {{end - 30 * minute, end, 0, 0, {}, 0}};
    start(end - minute);
    bar.onUpdateTimeline(end);
    QTest::qSleep(2);
    bar.onForwardTime();
    // Two starts and two steps make four plays. The target depends on the running clock, so a
    // range is checked.
    ASSERT_EVENTUALLY(players->calls("p0 play").size() == 4);
    const qint64 reached = players->calls("p0 play").last().section(' ', -1).toLongLong();
    EXPECT_GT(reached, end - 10'000);
    EXPECT_LT(reached, end + minute);
}

TEST_F(PlaybackBar, KeepsToTheDayWhenARecordingRunsAcrossMidnight)
{
    players->cloudSections = {{midnight - 10 * minute, midnight + day + 10 * minute, 0, 0, {}, 0}};
    start(noon);
    drag(-600);
    expectSeek(noon + 10 * minute);

    // The step from 00:02 leads to 00:07 because the new day now sets the limit. Its list is the
    // second load.
    bar.onUpdateTimeline(midnight + day + 2 * minute); // the playback has gone on
    bar.onForwardTime();
    expectSeek(midnight + day + 7 * minute);
    EXPECT_EQ(players->calls("load").size(), 2);
    bar.onUpdateTimeline(midnight + day - 1000); // pictures begin with a key frame before the wanted time
    // The time on screen is a second before midnight, but the loaded day is the new one. The step
    // back ends at its start and not at 23:54:59.
    bar.onBackwardTime();
    expectSeek(midnight + day);
}

TEST_F(PlaybackBar, GoesForwardOnlyToWhatTheSecondFamilySurelyHas)
{
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{now - 30 * minute, now + 30 * minute, 0, 0, {}, 0}}; // in whole hours
    // From six minutes ago the step would reach one minute ago, but it is held about five minutes
    // back. From one minute ago it must not fall back to that limit, so it stays where it is.
    for (const qint64 time : {now - 6 * minute, now - minute}) {
        start(time);
        const int former = players->calls("p0 play").size();
        bar.onUpdateTimeline(time);
        bar.onForwardTime();
        ASSERT_EVENTUALLY(players->calls("p0 play").size() > former);
        const qint64 reached = players->calls("p0 play").last().section(' ', -1).toLongLong();
        // The limit moves on with the clock, for which a minute is allowed. In the second round
        // the two bounds leave just the value of time.
        EXPECT_GE(reached, std::max(time, now - 5 * minute));
        EXPECT_LT(reached, std::max(time, now - 4 * minute) + 1);
    }
}

// The bar still has the card's list of the day before.
TEST_F(PlaybackBar, GoesForwardAfterMidnightInACardsRecording)
{
    players->cardSections = {{noon, midnight + 2 * day, 0, 0, {}, 0}};
    start(noon);
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(!players->calls("play card").isEmpty());
    QCoreApplication::processEvents();
    // 00:20 is outside the listed day, yet the step must not be cut to that day's end.
    bar.onUpdateTimeline(midnight + day + 20 * minute);
    bar.onForwardTime();
    ASSERT_EVENTUALLY(players->calls("play card").size() == 2);
    EXPECT_EQ(players->calls("play card").last(), QString("p0 play card %1").arg(midnight + day + 25 * minute));
}

TEST_F(PlaybackBar, KeepsToTheDayOfAHalfHourZone)
{
    DeviceMgr::Instance()->GetDevice("a")->GetDeviceInfoPtr()->detail.utcOffsetMinutes = 5 * 60 + 30;
    players->cloudSections = {{midnight - day, midnight + 2 * day, 0, 0, {}, 0}};
    start(noon);
    // UTC+5:30 is 150 minutes behind UTC+8, so its day begins that much later.
    const qint64 dayStart = midnight + 150 * minute;
    EXPECT_EQ(players->calls("load"), QStringList{QString("load a %1").arg(dayStart)});
    bar.onUpdateTimeline(dayStart + minute);
    bar.onBackwardTime();
    expectSeek(dayStart);
}

TEST_F(PlaybackBar, KeepsToTheDayOfItsOwnSeason)
{
    const QTimeZone zone("Europe/Berlin");
    DeviceMgr::Instance()->GetDevice("a")->GetDeviceInfoPtr()->detail.timeZone = zone;
    players->cloudSections = {{0, QDateTime::currentMSecsSinceEpoch(), 0, 0, {}, 0}};
    // This zone has UTC+1 in January and UTC+2 in July. With one offset for both, one of the days
    // would begin an hour off.
    for (const int month : {1, 7}) {
        const qint64 dayStart = QDate(2025, month, 15).startOfDay(zone).toMSecsSinceEpoch();
        start(dayStart + day / 2);
        plays = players->calls("p0 play").size();
        EXPECT_EQ(players->calls("load").last(), QString("load a %1").arg(dayStart));
        bar.onUpdateTimeline(dayStart + minute);
        bar.onBackwardTime();
        expectSeek(dayStart);
    }
}

TEST_F(PlaybackBar, PaintsSectionsAndTheSecondFamilysEventsByType)
{
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    players->cloudSections = {{midnight, noon + 10 * minute, 0, 0, {}, 0}};
    players->events = {{noon + minute, noon + 2 * minute, 3, 0, {}, 3},
                       {noon + 3 * minute, noon + 4 * minute, 7, 0, {}, 3}};
    QSignalSpy searched(&manager, &VideoManager::signalSearchJxEventAllFinish);
    start(noon);
    ASSERT_EVENTUALLY(!searched.isEmpty());

    const QImage image = bar.grab().toImage();
    // x = 40 is 11:30. centre + 90 is 12:01:30, in the first event; centre + 210 is 12:03:30, in
    // the second, which looks like a plain recording; centre + 601 is a second after the
    // recording's end.
    const std::pair<int, const char *> expected[] = {
        {39, "#e1e3e6"},           {41, "#26a5ff"},           {centre + 90, "#fbb878"},
        {centre + 210, "#26a5ff"}, {centre + 601, "#e1e3e6"},
    };
    for (const auto &[x, colour] : expected)
        EXPECT_EQ(image.pixelColor(x, 20).name(), colour) << x;

    bar.resize(160, 70); // no room for the scale
    // The bar needs 160 pixels beside the scale, whose width is now 0. Painting and dragging have
    // to cope with that.
    bar.grab();
    drag(-100);
}

TEST_F(PlaybackBar, ShowsNoRecordingsOfTheFormerCameraWhileTheNextOneLoads)
{
    // Ten pixels left of the centre are ten seconds in the past, where the list has a recording.
    const auto colour = [this] { return bar.grab().toImage().pixelColor(centre - 10, 20).name().toStdString(); };
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{now - day, now + day, 0, 0, {}, 0}};
    start(now);
    EXPECT_EQ(colour(), "#26a5ff");
    // No events are processed after this call, so the old sections have to vanish at once and not
    // with the new list.
    manager.startPlayback("b", QDateTime::fromMSecsSinceEpoch(now), true);
    EXPECT_EQ(colour(), "#e1e3e6");
}

TEST_F(PlaybackBar, TheCalendarSelectsTheDayOnScreen)
{
    players->cloudSections = {{midnight - 40 * day, midnight + 2 * day, 0, 0, {}, 0}};
    players->cardSections = players->cloudSections.get();
    const auto *calendar = bar.findChild<QCalendarWidget *>();
    // Opens the calendar and returns its selected day. The page on view must show the same month:
    // from 5 April, 1 - 5 days lead to 1 April.
    const auto selected = [&] {
        QCoreApplication::processEvents();
        bar.onPickDate();
        const QDate shown(calendar->yearShown(), calendar->monthShown(), 1);
        EXPECT_EQ(shown, calendar->selectedDate().addDays(1 - calendar->selectedDate().day()));
        const QDate date = calendar->selectedDate();
        calendar->window()->hide();
        return date.toString(Qt::ISODate);
    };
    start(noon);
    EXPECT_EQ(selected(), "2024-05-06");
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(!players->calls("play card").isEmpty());
    EXPECT_EQ(selected(), "2024-05-06");

    QSignalSpy dates(&manager, &VideoManager::signalUpdateTimelineDate);
    // Thirty days before 6 May is 6 April, and a minute earlier it is still the 5th.
    manager.playbackSeek(QDateTime::fromMSecsSinceEpoch(midnight - 30 * day - minute), true);
    ASSERT_EVENTUALLY(!dates.isEmpty());
    EXPECT_EQ(selected(), "2024-04-05");
    bar.onUpdateTimeline(midnight - 30 * day); // the playback has gone on
    EXPECT_EQ(selected(), "2024-04-06");

    start(noon + day);
    EXPECT_EQ(selected(), "2024-05-07");
    manager.stopPlayback(0);
    bar.resetTimeToToday();
    EXPECT_EQ(selected(), QDateTime::currentDateTimeUtc().toOffsetFromUtc(8 * 3600).date().toString(Qt::ISODate));
}

TEST_F(PlaybackBar, OffersTheStoredDaysAndRecoversFromAFailedLoad)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{now - 5 * minute, now, 0, 0, {}, 0}};
    start(now - 4 * minute);
    ASSERT_EVENTUALLY(window(0).cloudStorageDays() == 7); // asked for once it plays
    bar.onPickDate();
    const auto *calendar = bar.findChild<QCalendarWidget *>();
    EXPECT_EQ(calendar->maximumDate(), QDateTime::currentDateTime().toOffsetFromUtc(8 * 3600).date());
    EXPECT_EQ(calendar->minimumDate().daysTo(calendar->maximumDate()), 7);

    players->cardSections = players->cloudSections.get();
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(!players->calls("play card").isEmpty());
    bar.onPickDate();
    // The first day to pick depends on the source: 7 days back for the cloud, 30 for the card.
    EXPECT_EQ(calendar->minimumDate().daysTo(calendar->maximumDate()), 30);

    // The signals are emitted by hand to imitate a load that fails, after which the bar must be
    // usable again.
    emit manager.signalGetTimeSectionStart();
    EXPECT_FALSE(bar.isEnabled());
    emit manager.signalUpdatePlaybackStatus(PLAY_STATUS_FAILED, -1);
    EXPECT_TRUE(bar.isEnabled());
}

TEST_F(PlaybackBar, RetriesNewRecordingsThatDidNotStartWhereTheyBegin)
{
    const qint64 end = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{end - 30 * minute, end - 20 * minute, 0, 0, {}, 0}, {end - minute, end, 0, 0, {}, 0}};
    start(end - minute);
    // The recording has grown by a minute. The playback tries to go on at the old end, and that
    // play fails.
    players->cloudSections = {{end - 30 * minute, end - 20 * minute, 0, 0, {}, 0},
                              {end - minute, end + minute, 0, 0, {}, 0}};
    players->playStatus = PLAY_ERROR_GENERAL;
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(status(0, VIDEO_MODE_PLAYBACK) == PLAY_STATUS_FAILED);
    QCoreApplication::processEvents();
    players->playStatus = 0;
    bar.onRetryPlayback();
    // The retry begins at the old end and not at end - minute, where the playback was started.
    expectSeek(end);
}

TEST_F(PlaybackBar, RetriesTheMomentWhoseRecordingsCouldNotBeListed)
{
    players->cloudSections = std::vector<SPECIFIC_REGION>();
    players->listStatus = PLAY_ERROR_RECORDINGS_UNAVAILABLE;
    QSignalSpy dates(&manager, &VideoManager::signalUpdateTimelineDate);
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(noon), true);
    ASSERT_EVENTUALLY(dates.size() == 1);

    players->cloudSections = {{midnight, midnight + day, 0, 0, {}, 0}};
    players->listStatus = 0;
    emit manager.signalRetryPlayback();
    // Nothing has been played yet, so the retry has to be the first play.
    plays = 0;
    expectSeek(noon);
}

TEST(SavedNotice, ShowsASnapshotThatIsWrittenLate)
{
    const QString file = QDir::current().filePath("late.png");
    WgtAlreadySave notice;
    // The file does not exist yet when the notice is shown, so the notice has to look for it again
    // later.
    notice.setThumbnailPath(file);
    notice.showWithTimer();
    QImage snapshot(640, 360, QImage::Format_RGB32);
    snapshot.fill(Qt::red);
    ASSERT_TRUE(snapshot.save(file));
    ASSERT_EVENTUALLY(notice.grab().toImage().pixelColor(10, 60) == Qt::red);
}

TEST(SavedNotice, KeepsTheProportionsOfASnapshot)
{
    const QString file = QDir::current().filePath("square.png");
    QImage snapshot(300, 300, QImage::Format_RGB32);
    snapshot.fill(Qt::red);
    // A blue square covers the pixels from 100 to 199 in both directions. With Format_RGB32 a
    // pixel is one QRgb.
    for (int y = 100; y < 200; ++y)
        std::fill_n(reinterpret_cast<QRgb *>(snapshot.scanLine(y)) + 100, 100, qRgb(0, 0, 255));
    ASSERT_TRUE(snapshot.save(file));
    WgtAlreadySave notice;
    notice.setThumbnailPath(file);
    notice.showWithTimer();
    const QImage shown = notice.grab().toImage();
    // The square reaches 50 pixels from its centre. Blue at 35 and red at 45 put the horizontal
    // scale between 0.7 and 0.9, and blue at 35 upwards shows that the height is not squeezed.
    EXPECT_EQ(shown.pixelColor(notice.width() / 2 - 35, 75), Qt::blue);
    EXPECT_EQ(shown.pixelColor(notice.width() / 2, 75 - 35), Qt::blue);
    EXPECT_EQ(shown.pixelColor(notice.width() / 2 - 45, 75), Qt::red);
}

TEST(SavedNotice, AppearsForARecordingWithoutAThumbnail)
{
    WgtAlreadySave notice;
    notice.showWithTimer();
    EXPECT_TRUE(notice.isVisible());
}

} // namespace
