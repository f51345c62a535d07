/*
 * Runs playback on the wall and in single clips against fake players and checks the path from a
 * requested moment to a play call: the day's list is loaded, a section is chosen, and at its end
 * the next one follows or the list is loaded again. The tests set the lists, the player's position
 * and the time limits, report player states by hand and wait for signals, states or logged calls.
 * The log grows during a test, so expected counts include earlier steps. Some tests use a fixed
 * day, and those about uploads and new recordings use the present time.
 */
#include "WallTest.h"

#include <video/adapters/DeviceFacts.h>
#include <video/adapters/VideoCtrlSingleAdapter.h>

namespace {

// A time of 3 March 2026 on the devices' clock.
QDateTime at(int hour, int minute = 0)
{
    return QDateTime({2026, 3, 3}, {hour, minute}, Qt::OffsetFromUTC, 8 * 3600);
}

// The players log times in this form, as milliseconds since the epoch.
qint64 ms(int hour, int minute = 0)
{
    return at(hour, minute).toMSecsSinceEpoch();
}

SPECIFIC_REGION hours(int from, int to)
{
    return {ms(from), ms(to), 0, 0, {}, 0};
}

class Playback : public WallTest
{
protected:
    // The later section comes first on purpose: playback has to begin with the one at 9:00 all the
    // same.
    Playback() { players->cloudSections = {hours(12, 13), hours(9, 10)}; }

    // True when window 0 plays and its latest play call had this source and time. The status is
    // checked first because last() needs a list that is not empty.
    bool playsFrom(qint64 time, const QString &source = "cloud")
    {
        return status(0, 1) == PLAY_STATUS_PLAYING &&
               players->calls("p0 play").last() == QString("p0 play %1 %2").arg(source).arg(time);
    }

    // The spies are members, so they count from before the first call of a test.
    QSignalSpy starts{&manager, &VideoManager::signalGetTimeSectionStart};
    QSignalSpy finishes{&manager, &VideoManager::signalGetTimeSectionFinish};
    QSignalSpy dates{&manager, &VideoManager::signalUpdateTimelineDate};
};

} // namespace

TEST_F(Playback, LoadsTheDevicesDayAndPlaysSectionAfterSection)
{
    // With false the date counts as it is written. As a moment, 23:00 UTC would be 7:00 on 4 March
    // at UTC+8, and the wrong day would be loaded.
    manager.startPlayback("a", QDateTime({2026, 3, 3}, {23, 0}, Qt::UTC), false);
    ASSERT_EVENTUALLY(playsFrom(ms(9)) && finishes.size() == 1);
    EXPECT_EQ(players->calls("load"), QStringList{QString("load a %1").arg(ms(0))});
    EXPECT_EQ(finishes[0][0].value<std::vector<SPECIFIC_REGION>>().size(), 2u);
    ASSERT_EVENTUALLY(window(0).cloudStorageDays() == 7);
    // A range counts when it overlaps a section, as 9:50 to 10:20 does. The next one merely
    // touches two sections, at 10:00 and 12:00, and does not count. Outside the loaded day the
    // answer is yes, because nothing is known there.
    EXPECT_TRUE(window(0).hasRecordInRange(ms(9, 50), ms(10, 20)));
    EXPECT_FALSE(window(0).hasRecordInRange(ms(10), ms(12)));
    EXPECT_TRUE(window(0).hasRecordInRange(ms(0) - 2000, ms(0) - 1000)) << "another day is not known";

    players->position = ms(9, 1);
    ASSERT_EVENTUALLY(window(0).currentPlaybackTime() == ms(9, 1));
    window(0).setPlaybackSpeed(VIDEO_SPEED_DOUBLE);
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(ms(12)));
    // The speed is sent again for the new section, which would otherwise play at the normal one.
    EXPECT_EQ(players->calls("speed 3").size(), 2);
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_FINISHED);
}

// The recordings of the second family are files that its player can join. It may fail to open the next one.
TEST_F(Playback, DoesNotStopBetweenSectionsWithoutAGap)
{
    players->cloudSections = {hours(9, 10), hours(10, 11), hours(12, 13)};
    players->position = ms(9, 59);
    manager.startPlayback("a", at(9, 59), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 59)));
    // The play from 9:59 covers the section from 10:00 too, as there is no gap. When it finishes,
    // the next one to start is at 12:00.
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(ms(12)));

    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    const QString next = QString("p0 next %1").arg(ms(10));
    // In the first round the player joins the next section, so its end means 11:00 and 12:00
    // follows. In the second it does not, and the section at 10:00 has to be played by a call of
    // its own.
    for (const bool isJoined : {true, false}) {
        players->position = ms(9, 59);
        manager.startPlayback("a", at(9, 59), true);
        ASSERT_EVENTUALLY(playsFrom(ms(9, 59)));
        // The second round already finds the call of the first one in the log.
        EXPECT_EQ(players->calls(next).size(), isJoined ? 0 : 1) << "it would have to wait for long";
        // A minute before the end the next section was not opened yet; at twenty seconds it has to
        // be.
        players->position = ms(10) - 20'000;
        ASSERT_EVENTUALLY(players->calls(next).size() == (isJoined ? 1 : 2));
        if (isJoined)
            players->target("p0").reportNextSection();
        players->report("p0", PLAY_STATUS_FINISHED);
        ASSERT_EVENTUALLY(playsFrom(isJoined ? ms(12) : ms(10)));
    }
}

TEST_F(Playback, SeeksIntoSectionsAndOverGaps)
{
    play("b", 0);
    // With true the moment counts, so the same time given in UTC must lead to 9:30 on the device's
    // clock.
    manager.startPlayback("a", at(9, 30).toUTC(), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    // A time in a section is kept. One in a gap, 11:00, moves on to 12:00, and 1:00 moves to the
    // first section at 9:00. The time reported for the timeline is the one really played.
    for (const auto &seek : {std::pair(at(12, 15), ms(12, 15)), {at(11), ms(12)}, {at(1), ms(9)}}) {
        manager.playbackSeek(seek.first, true);
        ASSERT_EVENTUALLY(playsFrom(seek.second) && !dates.isEmpty() && dates.last()[0] == seek.second);
    }
    // The seeks stay within the day, so its list is not loaded again.
    EXPECT_EQ(players->calls("load").size(), 1);

    // Nothing follows 14:00, so this seek fails. The playback must still accept the next one.
    manager.playbackSeek(at(14), true);
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_FAILED);
    manager.playbackSeek(at(9, 5), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 5)));
    EXPECT_TRUE(shows(0, "b")) << "the live view of window 0 goes on";
}

TEST_F(Playback, AnEmptyDayFailsAtFivePastMidnight)
{
    QStringList order;
    // The lambdas refer to order. They are tied to this object, which is destroyed before order
    // is.
    QObject receiver;
    QObject::connect(&manager, &VideoManager::signalGetTimeSectionFinish, &receiver, [&] { order << "finish"; });
    QObject::connect(&manager, &VideoManager::signalUpdatePlaybackStatus, &receiver,
                     [&](PLAY_STATUS_E status) { order << QString::number(status); });
    manager.startPlayback("a", at(9).addDays(1), false);

    ASSERT_EVENTUALLY(dates.size() == 1);
    // The numbers are values of PLAY_STATUS_E. The list is finished between the two, so a receiver
    // knows the empty day before it hears of the second status.
    EXPECT_EQ(order, (QStringList{"2", "finish", "8"}));
    EXPECT_EQ(dates[0][0], at(0, 5).addDays(1).toMSecsSinceEpoch());
}

TEST_F(Playback, StaysPausedWhateverThePlayerHasReportedBefore)
{
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    window(0).pausePlayback();
    // These reports arrive after the pause was requested and must not undo it.
    players->report("p0", PLAY_STATUS_BUFFERING);
    players->report("p0", PLAY_STATUS_PLAYING);
    // No change of status is expected, so the call for the speed gives the test something to wait
    // for.
    window(0).setPlaybackSpeed(VIDEO_SPEED_DOUBLE);
    ASSERT_EVENTUALLY(players->calls("speed 3").size() == 1);
    EXPECT_EQ(status(0, 1), PLAY_STATUS_PAUSED);
    window(0).resumePlayback();
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_PLAYING);
}

TEST_F(Playback, ShowsTheTimeOfThePictureOnWhichItPauses)
{
    // With a minute between regular updates, the new position can reach the timeline in time
    // through the pause itself.
    playEnvironment().positionInterval = std::chrono::minutes(1);
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    QSignalSpy times(&manager, &VideoManager::signalUpdateTimeline);
    players->position = ms(9, 31);
    window(0).pausePlayback();
    ASSERT_EVENTUALLY(!times.isEmpty() && times.last()[0] == ms(9, 31));
    EXPECT_EQ(window(0).playState(VIDEO_MODE_PLAYBACK).position, ms(9, 31));
}

TEST_F(Playback, SwitchesToTheCardAtTheSamePosition)
{
    players->cardSections = {hours(0, 23)};
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    window(0).pausePlayback();
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_PAUSED);
    // Drops the records made so far, so that those checked below belong to the switch.
    takeRecords();

    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    // The paused position of 9:30 is kept, but the card starts to play rather than staying paused.
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30), "card") && finishes.size() == 2);
    const QStringList records = takeRecords();
    EXPECT_TRUE(records.contains("pc_cloud_watch_time") && records.contains("pc_sdcard_play_loadingtime"));
    EXPECT_TRUE(records.contains("pc_live_live_history")) << "the name of every play record";
    // The choice is stored with the device and not just in the window.
    EXPECT_EQ(DeviceMgr::Instance()->GetDevice("a")->GetDeviceInfo().detail.timelineType, VIEW_TIMELINE_SD_CARD);
}

TEST_F(Playback, AsksNoOfflineCameraForItsCard)
{
    players->cardSections = {hours(0, 23)};
    // The camera is offline both in the tree and by its own answer. The cloud plays nevertheless,
    // and the card is not tried.
    DeviceMgr::Instance()->GetDevice("a")->onlineStatus = 0;
    players->refreshResults = {{"a", PLAY_ERROR_OFFLINE}};
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));

    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    // The failed load has to finish as well, hence the second signal.
    ASSERT_EVENTUALLY(finishes.size() == 2 && status(0, 1) != PLAY_STATUS_LOADING);
    EXPECT_EQ(window(0).playState(VIDEO_MODE_PLAYBACK).errorCode, PLAY_ERROR_OFFLINE);

    players->refreshResults = QMap<QString, int>(); // it is back, which the tree has not heard of yet
    // onlineStatus is still 0 here. The renewed question to the camera decides, so the card plays.
    manager.playbackSeek(at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30), "card"));
}

TEST_F(Playback, ShowsTheDaysEventsAlsoWhileTheCardIsPlayed)
{
    QSignalSpy events(&manager, &VideoManager::signalSearchJxEventAllFinish);
    players->cardSections = {hours(9, 23)};
    // The card begins at 9:00, so the event from 7:00 to 8:00 has no recording on it.
    players->events = {hours(7, 8), hours(9, 10)};
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)) && events.size() == 1);
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(events.size() == 2);
    EXPECT_EQ(finishes.size(), 2) << "which would remove them from the timeline";
    // The events already known come with the new sections, and the search reports them again. Both
    // lists have to be cut to what the card has.
    for (const QVariant &reported : {finishes[1][1], events[1][0]}) {
        const auto shown = reported.value<std::vector<SPECIFIC_REGION>>();
        ASSERT_EQ(shown.size(), 1u) << "the other would look like a recording, which the card no longer has";
        EXPECT_EQ(shown[0].startTime, ms(9));
    }
}

TEST_F(Playback, DoesNotTakeTheCardsListForTheClouds)
{
    players->cardSections = {hours(9, 10)};
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    EXPECT_FALSE(window(0).hasRecordInRange(ms(10), ms(11)));
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30), "card"));
    // The cloud does have this hour, and the card's list says nothing about it. An unknown range
    // has to count as possibly recorded.
    EXPECT_TRUE(window(0).hasRecordInRange(ms(12), ms(13))) << "a download from the cloud would leave it out";
}

TEST_F(Playback, SwitchesToTheCardAtAMomentThatTheCloudHasNotGotYet)
{
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    const qint64 moment = QDateTime::currentMSecsSinceEpoch();
    players->cardSections = {hours(0, 23), {moment - 60'000, moment + 60'000, 0, 0, {}, 0}};
    manager.playbackSeek(QDateTime::fromMSecsSinceEpoch(moment), true);
    // The playback is waiting and no picture has come, so the switch has to take over the wanted
    // moment and not the position of the last picture.
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload);

    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_PLAYING);
    EXPECT_TRUE(playsFrom(moment, "card")) << players->calls("p0 play").last().toStdString();
}

TEST_F(Playback, AsksTheCardAgainAfterALongPause)
{
    // With a limit of zero, a pause of whatever length is too long to be resumed.
    playEnvironment().longestCardPause = std::chrono::milliseconds(0);
    players->cardSections = {hours(0, 23)};
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30), "card"));
    players->position = ms(9, 40);
    // The position must be known before the pause, since the new play begins from it.
    ASSERT_EVENTUALLY(window(0).currentPlaybackTime() == ms(9, 40));
    window(0).pausePlayback();
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_PAUSED);
    window(0).resumePlayback();
    // Resuming leads to a new play call at 9:40, whereas a plain resume would leave the one from
    // 9:30 as the last.
    ASSERT_EVENTUALLY(playsFrom(ms(9, 40), "card") && status(0, 1) == PLAY_STATUS_PLAYING);
}

TEST_F(Playback, ReportsThatACardsRecordingCannotBeSaved)
{
    QSignalSpy reports(&manager, &VideoManager::signalOpenDownloadFile);
    players->cardSections = {hours(0, 23)};
    manager.setVideoMode(VIDEO_MODE_PLAYBACK);
    manager.startPlayback("a", at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
    window(0).switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30), "card"));
    window(0).startDownload(ms(9), ms(10), QDir::homePath(), "a"); // these players save nothing
    // The failed download still has to be reported, and just once.
    ASSERT_EVENTUALLY(reports.size() == 1);
    EXPECT_EQ(reports[0][0], "");
}

TEST_F(Playback, WaitsForTheUploadOfARecentMomentAndGoesOnWithWhatFollows)
{
    // A check every five milliseconds lets the test see repeated loads quickly.
    playEnvironment().uploadCheckInterval = std::chrono::milliseconds(5);
    const qint64 moment = QDateTime::currentMSecsSinceEpoch();
    // Replaces the list by one section that began a minute before the moment and ends at the given
    // time, as if the upload had progressed.
    const auto uploadUntil = [&](qint64 end) { players->cloudSections = {{moment - 60'000, end, 0, 0, {}, 0}}; };
    const auto isWaiting = [&] { return window(0).playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload; };
    uploadUntil(moment - 20'000);
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(moment), true);
    // The list ends 20 seconds before the moment. The playback keeps loading it and stays in the
    // loading state instead of failing.
    ASSERT_EVENTUALLY(isWaiting() && players->calls("load").size() > 5);
    EXPECT_EQ(status(0, 1), PLAY_STATUS_LOADING);
    EXPECT_TRUE(players->calls("play").isEmpty());

    uploadUntil(moment + 15'000);
    ASSERT_EVENTUALLY(playsFrom(moment));
    EXPECT_FALSE(isWaiting());
    uploadUntil(moment + 40'000);
    // The play was started when the list ended at +15 seconds. The list is loaded again at that
    // point, and the rest up to +40 follows from exactly there.
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(moment + 15'000));
    // Nothing new has been uploaded this time, so the playback ends.
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_FINISHED);
}

TEST_F(Playback, GoesOnWithWhatWasRecordedWhileItPlayed)
{
    // The list is loaded while the camera records, and its end is reached long after that.
    playEnvironment().uploadLimit = std::chrono::milliseconds(1);
    // The section reaches from five minutes ago to five minutes ahead, and the play call covers
    // all of it.
    const qint64 start = QDateTime::currentMSecsSinceEpoch() - 300'000, end = start + 600'000;
    players->cloudSections = {{start, end, 0, 0, {}, 0}};
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(start), true);
    ASSERT_EVENTUALLY(playsFrom(start));

    players->cloudSections = {{start, end + 300'000, 0, 0, {}, 0}};
    players->report("p0", PLAY_STATUS_FINISHED);
    // A wait for uploads ends after a millisecond here, so the longer list has to be found without
    // a long wait.
    ASSERT_EVENTUALLY(playsFrom(end));
}

TEST_F(Playback, GoesOnWithTheRecordingOfACameraThatHasComeBackMeanwhile)
{
    const QDateTime now = QDateTime::currentDateTimeUtc();
    // Moves the camera's clock to between 12:00 and 13:00, so that the last hour is on one day at
    // whatever time the test runs. At 20:30 UTC the offset is -8 hours, which gives 12:30.
    DeviceMgr::Instance()->GetDevice("a")->GetDeviceInfoPtr()->detail.utcOffsetMinutes = (12 - now.time().hour()) * 60;
    const qint64 minute = 60'000, start = now.toMSecsSinceEpoch() - 60 * minute;
    players->cloudSections = {{start, start + 10 * minute, 0, 0, {}, 0}};
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(start), true);
    ASSERT_EVENTUALLY(playsFrom(start));

    // The camera was away for half an hour. The playback has to skip that gap and not look just
    // for a section that begins where the old one ended.
    players->cloudSections = {{start, start + 10 * minute, 0, 0, {}, 0},
                              {start + 40 * minute, start + 50 * minute, 0, 0, {}, 0}};
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(start + 40 * minute));
}

TEST_F(Playback, GoesOnWithWhatACameraWithASlowClockRecordedMeanwhile)
{
    // The newest recording ends four minutes before the computer's time. That is still recent
    // enough to ask for more when it has been played.
    const qint64 end = QDateTime::currentMSecsSinceEpoch() - 4 * 60'000, start = end - 60'000;
    players->cloudSections = {{start, end, 0, 0, {}, 0}};
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(start), true);
    ASSERT_EVENTUALLY(playsFrom(start));

    players->cloudSections = {{start, end + 60'000, 0, 0, {}, 0}};
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(end));
}

// The lists of the second family have whole hours.
TEST_F(Playback, ShowsNoRecordingsOfTheFuture)
{
    const qint64 present = QDateTime::currentMSecsSinceEpoch(), start = present - 60'000;
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    players->cloudSections = {{start, present + 30 * 60'000, 0, 0, {}, 0}};
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(start), true);
    ASSERT_EVENTUALLY(playsFrom(start) && finishes.size() == 1);
    // The section must be cut at the present. The clock is read again after the report, so the
    // limit cannot be too early.
    EXPECT_LE(finishes[0][0].value<std::vector<SPECIFIC_REGION>>().at(0).endTime, QDateTime::currentMSecsSinceEpoch());
}

TEST_F(Playback, KnowsNothingOfWhatWasRecordedAfterItsListWasLoaded)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch(), hour = 3600'000;
    players->cloudSections = {{now - hour, now - 20'000, 0, 0, {}, 0}};
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(now - hour), true);
    ASSERT_EVENTUALLY(playsFrom(now - hour));
    // The loaded list ends 20 seconds before now. A later range is unknown rather than empty, so
    // the answer has to be yes.
    EXPECT_TRUE(window(0).hasRecordInRange(now, now + 1000)) << "a download would leave it out";
}

TEST_F(Playback, GoesOnAfterMidnight)
{
    constexpr qint64 day = 24 * 3600'000;
    // The first section ends at 23:59:59 and the second begins at midnight, so the search for what
    // follows has to go beyond the loaded day.
    players->cloudSections = {{ms(23), ms(23, 59) + 59'000, 0, 0, {}, 0}, {ms(0) + day, ms(1) + day, 0, 0, {}, 0}};
    manager.startPlayback("a", at(23, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(23, 30)) && finishes.size() == 1);
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(ms(0) + day) && finishes.size() == 2);
    EXPECT_EQ(finishes[1][0].value<std::vector<SPECIFIC_REGION>>().size(), 1u) << "the bar shows the new day";
}

TEST_F(Playback, ListsTheNewDayWhileARecordingRunsAcrossMidnight)
{
    constexpr qint64 day = 24 * 3600'000;
    players->cloudSections = {{ms(23), ms(1) + day, 0, 0, {}, 0}, {ms(1) + day, ms(2) + day, 0, 0, {}, 0}};
    players->position = ms(23, 59);
    manager.startPlayback("a", at(23, 59), true);
    ASSERT_EVENTUALLY(playsFrom(ms(23, 59)) && finishes.size() == 1);
    // The player crosses midnight within one section. The position alone has to trigger the load
    // of the new day's list.
    players->position = ms(0) + day;
    ASSERT_EVENTUALLY(finishes.size() == 2);
    // The section that began the evening before belongs to the new day too.
    EXPECT_EQ(finishes[1][0].value<std::vector<SPECIFIC_REGION>>().size(), 2u);
    EXPECT_EQ(players->calls("p0 play").size(), 1) << "it has not stopped for that";
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(ms(1) + day));
    // The section at 1:00 is taken from the list loaded at midnight, without a third load.
    EXPECT_EQ(players->calls("load").size(), 2);
}

TEST_F(Playback, WaitsForTheUploadOfANewEventWhateverTheCamerasClockSays)
{
    // The camera's clock may be four minutes slow or five minutes fast. In both cases the list
    // ends 20 seconds before the event.
    for (const int clockDifference : {-4 * 60'000, 5 * 60'000}) {
        SCOPED_TRACE(clockDifference);
        const qint64 event = QDateTime::currentMSecsSinceEpoch() + clockDifference;
        players->cloudSections = {{event - 60'000, event - 20'000, 0, 0, {}, 0}};
        manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(event), true);
        ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload);
        // The stop has to be complete before the next round, whose first check would otherwise see
        // the old wait.
        manager.stopPlayback(0);
        ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_STOPPED);
    }
}

TEST_F(Playback, DoesNotWaitForARecordingWhereTheToolbarLooksBack)
{
    // Five minutes is the step of the bar's button for going back. The last recording ended an
    // hour earlier still, so no upload is to be expected there.
    const QDateTime time = QDateTime::currentDateTime().addSecs(-300);
    const qint64 lastEnd = time.toMSecsSinceEpoch() - 3600'000;
    players->cloudSections = {{lastEnd - 60'000, lastEnd, 0, 0, {}, 0}};
    manager.startPlayback("a", time, true);
    const auto state = [&] { return window(0).playState(VIDEO_MODE_PLAYBACK); };
    // Either outcome ends this wait, so a wrong one is reported at once by the line below and not
    // after a timeout.
    ASSERT_EVENTUALLY(state().isAwaitingUpload || state().controls.playStatus == PLAY_STATUS_FAILED);
    EXPECT_EQ(state().errorCode, PLAY_ERROR_NO_RECORDING);
}

TEST_F(Playback, AWaitForAnUploadEndsWithItsTimeOrWithAnotherSeek)
{
    playEnvironment().uploadCheckInterval = std::chrono::milliseconds(5);
    const qint64 moment = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{moment - 60'000, moment - 20'000, 0, 0, {}, 0}};
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(moment), true);
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload);
    // The silent player does not report that it plays. The state between the play call and the
    // first report can be checked this way.
    players->silentDevices = QStringList{"a"};
    manager.playbackSeek(QDateTime::fromMSecsSinceEpoch(moment - 50'000), true);
    ASSERT_EVENTUALLY(players->calls("play").size() == 1);
    EXPECT_FALSE(window(0).playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload) << "the cloud has this recording";
    players->report("p0", PLAY_STATUS_PLAYING);
    ASSERT_EVENTUALLY(playsFrom(moment - 50'000));
    const int loads = players->calls("load").size();
    // At five milliseconds a check, a wait that was still active would load the list several times
    // in this period.
    QTest::qWait(50);
    EXPECT_EQ(players->calls("load").size(), loads);

    // Long enough for the waiting state to be seen before it turns into a failure.
    playEnvironment().uploadLimit = std::chrono::seconds(2);
    manager.startPlayback("a", QDateTime::currentDateTime(), true);
    ASSERT_EVENTUALLY(window(0).playState(VIDEO_MODE_PLAYBACK).isAwaitingUpload);
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_FAILED);
}

TEST_F(Playback, AStopDuringALoadStillFinishesItButPlaysNothing)
{
    // The load is held until the stop has been requested, which fixes the order of the two.
    players->hangAt("load");
    manager.startPlayback("a", at(9), true);
    ASSERT_EVENTUALLY(starts.size() == 1);
    manager.stopPlayback(0);
    players->hangAt({});

    // One load has started, so one finish has to follow. It carries no sections, because the
    // stopped playback must not show them.
    ASSERT_EVENTUALLY(finishes.size() == 1);
    EXPECT_TRUE(finishes[0][0].value<std::vector<SPECIFIC_REGION>>().empty());
    EXPECT_TRUE(players->calls("play").isEmpty());
    EXPECT_EQ(status(0, 1), PLAY_STATUS_STOPPED);
}

TEST_F(Playback, SecondFamilyEventsFollowTheSections)
{
    QSignalSpy events(&manager, &VideoManager::signalSearchJxEventAllFinish);
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    players->events = {hours(9, 10)};
    manager.startPlayback("a", at(9), true);
    // The events come with a signal of their own, so the list of sections is not sent twice.
    ASSERT_EVENTUALLY(events.size() == 1);
    EXPECT_EQ(finishes.size(), 1);
    EXPECT_EQ(events[0][0].value<std::vector<SPECIFIC_REGION>>().size(), 1u);
}

TEST_F(Playback, SecondFamilyEventsAreStillShownAfterNewRecordings)
{
    QSignalSpy events(&manager, &VideoManager::signalSearchJxEventAllFinish);
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    const qint64 end = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{end - 60'000, end, 0, 0, {}, 0}};
    players->events = players->cloudSections.get();
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(end - 30'000), true);
    ASSERT_EVENTUALLY(playsFrom(end - 30'000) && events.size() == 1);

    players->cloudSections = {{end - 60'000, end + 20'000, 0, 0, {}, 0}};
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(end) && finishes.size() == 2);
    // The second finish carries the events already found, while the new search is still to come.
    EXPECT_EQ(finishes[1][1].value<std::vector<SPECIFIC_REGION>>().size(), 1u) << "they vanish for a while";
    ASSERT_EVENTUALLY(events.size() == 2);
}

TEST_F(Playback, StillFindsTheEventsWhenItHasPlayedTheNewestRecording)
{
    QSignalSpy events(&manager, &VideoManager::signalSearchJxEventAllFinish);
    const qint64 end = QDateTime::currentMSecsSinceEpoch();
    players->cloudSections = {{end - 60'000, end, 0, 0, {}, 0}};
    // The search is held while the playback reaches its end. It must be neither dropped nor
    // allowed to delay the finished state.
    players->hangAt("events");
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(end - 30'000), true);
    ASSERT_EVENTUALLY(playsFrom(end - 30'000));
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_FINISHED);
    players->hangAt("");
    ASSERT_EVENTUALLY(events.size() == 1);
}

TEST_F(Playback, DoesNotWaitForTheNumberOfStoredDays)
{
    // This request never returns while the test waits for the first picture, so the playback must
    // not depend on it.
    players->hangAt("days");
    manager.startPlayback("a", at(9), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9)) && finishes.size() == 1);
    players->hangAt({});
    ASSERT_EVENTUALLY(window(0).cloudStorageDays() == 7);
}

TEST_F(Playback, FindsTheEventsAlthoughNewRecordingsFollowFasterThanTheSearch)
{
    QSignalSpy events(&manager, &VideoManager::signalSearchJxEventAllFinish);
    const qint64 end = QDateTime::currentMSecsSinceEpoch();
    const auto uploadUntil = [&](qint64 time) { players->cloudSections = {{end - 60'000, time, 0, 0, {}, 0}}; };
    uploadUntil(end);
    players->events = players->cloudSections.get();
    players->hangAt("events");
    manager.startPlayback("a", QDateTime::fromMSecsSinceEpoch(end - 30'000), true);
    ASSERT_EVENTUALLY(playsFrom(end - 30'000) && players->calls("events").size() == 1);
    // New recordings arrive while the first search is still held. They must not cancel it, or a
    // fast sequence of them would prevent every result.
    uploadUntil(end + 20'000);
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(playsFrom(end) && finishes.size() == 2);
    players->hangAt("");
    ASSERT_EVENTUALLY(events.size() == 1);
    // No second search has been started beside the held one.
    EXPECT_EQ(players->calls("events").size(), 1);

    players->events = std::vector<SPECIFIC_REGION>(); // the next search misses a page
    uploadUntil(end + 40'000);
    players->report("p0", PLAY_STATUS_FINISHED);
    ASSERT_EVENTUALLY(events.size() == 2);
    // The search found nothing this time. The event known before has to be kept.
    EXPECT_EQ(events[1][0].value<std::vector<SPECIFIC_REGION>>().size(), 1u);
}

TEST_F(Playback, ASeekClosesTheSecondFamilysRecording)
{
    QSignalSpy files(&manager, &VideoManager::signalOpenRecordFile);
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    manager.startPlayback("a", at(9), true);
    window(0).startRecord(VIDEO_MODE_PLAYBACK);
    ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_PLAYBACK));

    // The seek stays in the same section, and still it has to end the file and report it once.
    manager.playbackSeek(at(9, 30), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9, 30)) && files.size() == 1);
    EXPECT_FALSE(window(0).isRecording(VIDEO_MODE_PLAYBACK));
}

TEST_F(Playback, ARecordingGoesOnInTheNextSection)
{
    int files = 0;
    for (const int family : {DEVICE_FACTORY_OWN, DEVICE_FACTORY_JX}) {
        SCOPED_TRACE(family);
        FakePlayers::addDevice("a", family);
        manager.startPlayback("a", at(9, 30), true);
        ASSERT_EVENTUALLY(playsFrom(ms(9, 30)));
        window(0).startRecord(VIDEO_MODE_PLAYBACK);
        ASSERT_EVENTUALLY(window(0).isRecording(VIDEO_MODE_PLAYBACK));

        players->report("p0", PLAY_STATUS_FINISHED);
        ASSERT_EVENTUALLY(playsFrom(ms(12)));
        // Each family adds one call for the section at 9:00 and one for that at 12:00. The log is
        // not cleared between the rounds, so the total goes from 2 to 4.
        files += 2; // the first one ends with its section
        ASSERT_EVENTUALLY(players->calls("p0 record").size() == files);
        EXPECT_TRUE(window(0).isRecording(VIDEO_MODE_PLAYBACK));
    }
}

// The camera resumes with a new stream.
TEST_F(Playback, ARecordingOutlastsAPauseOfTheSecondFamilysCard)
{
    players->cardSections = {hours(0, 23)};
    FakePlayers::addDevice("a", DEVICE_FACTORY_JX);
    // Stored beforehand, so the playback begins on the card without a switch.
    storeTimelineType("a", VIEW_TIMELINE_SD_CARD);
    manager.startPlayback("a", at(9), true);
    ASSERT_EVENTUALLY(playsFrom(ms(9), "card"));
    window(0).startRecord(VIDEO_MODE_PLAYBACK);
    window(0).pausePlayback();
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_PAUSED);
    window(0).resumePlayback();
    ASSERT_EVENTUALLY(status(0, 1) == PLAY_STATUS_PLAYING);
    // The new stream is announced by this report, whereupon the recording has to be started a
    // second time.
    players->report("p0", PLAY_STATUS_PLAYING);
    ASSERT_EVENTUALLY(players->calls("p0 record").size() == 2);
    EXPECT_TRUE(window(0).isRecording(VIDEO_MODE_PLAYBACK));
}

TEST_F(Playback, AClipPlaysAgainAfterItsEndAndFailsInAGap)
{
    FakePlayers::addDevice("a", DEVICE_FACTORY_GB);
    VideoCtrlSingleAdapter clip(-1);
    // A clip has a mode and a state of its own, apart from the playback on the wall.
    const auto clipStatus = [&] { return clip.playState(VIDEO_MODE_SINGLE_PLAYBACK).controls.playStatus; };
    clip.startPlayback("a", at(9, 10), at(9, 11));
    ASSERT_EVENTUALLY(clipStatus() == PLAY_STATUS_PLAYING);
    // The status is handed over directly, so the result can be checked without waiting.
    clip.updatePlaybackStatus(PLAY_STATUS_FINISHED, {}, -1);
    EXPECT_EQ(clipStatus(), PLAY_STATUS_FINISHED);
    EXPECT_TRUE(takeRecords().contains("pc_alarm_watch_time"));

    clip.seekPlayback(at(9, 10));
    ASSERT_EVENTUALLY(clipStatus() == PLAY_STATUS_PLAYING && players->calls("play").size() == 2);
    // The next recording begins at 12:00, within the clip's two minutes. Unlike the playback on
    // the wall, a clip does not skip a gap at its start.
    clip.startPlayback("a", at(11, 59), at(12, 1));
    ASSERT_EVENTUALLY(clipStatus() == PLAY_STATUS_FAILED);
}

TEST_F(Playback, AClipPlaysARecordingThatBeginsInTheSecondOfItsAlarm)
{
    playEnvironment().uploadCheckInterval = std::chrono::milliseconds(5);
    // Cut to whole seconds, as the test gives the alarm no milliseconds. The recording begins 600
    // ms later, in the same second.
    const qint64 now = QDateTime::currentSecsSinceEpoch() * 1000;
    // The first alarm is recent enough for an upload to be awaited and the second is twenty
    // minutes old. Both have to accept the start at +600 ms.
    for (const qint64 alarm : {now, now - 20 * 60'000}) {
        players->cloudSections = {{alarm + 600, alarm + 40'000, 0, 0, {}, 0}};
        VideoCtrlSingleAdapter clip(-1);
        const auto start = QDateTime::fromMSecsSinceEpoch(alarm);
        clip.startPlayback("a", start, start.addSecs(30));
        ASSERT_EVENTUALLY(!players->calls(QString("play cloud %1").arg(alarm + 600)).isEmpty());
    }
}

TEST_F(Playback, AClipDoesNotWaitForeverWhenItsRecordingBeginsLater)
{
    playEnvironment().uploadCheckInterval = std::chrono::milliseconds(5);
    playEnvironment().uploadLimit = std::chrono::milliseconds(500);
    const QDateTime alarm = QDateTime::currentDateTime();
    // Five seconds are too much to count as the same second. The list already reaches beyond the
    // alarm, but that must not keep the wait alive after its limit.
    const qint64 begin = alarm.toMSecsSinceEpoch() + 5000;
    players->cloudSections = {{begin, begin + 40'000, 0, 0, {}, 0}};
    VideoCtrlSingleAdapter clip(-1);
    clip.startPlayback("a", alarm, alarm.addSecs(30));
    ASSERT_EVENTUALLY(clip.playState(VIDEO_MODE_SINGLE_PLAYBACK).errorCode == PLAY_ERROR_NO_RECORDING);
}

TEST_F(Playback, AClipStopsWhileItWaitsForTheUploadOfALaterMoment)
{
    // With the alarm a minute ago, the moment of the seek is ten seconds ago, and the recording
    // ends ten seconds before it.
    const QDateTime alarm = QDateTime::currentDateTime().addSecs(-60);
    const qint64 start = alarm.toMSecsSinceEpoch();
    players->cloudSections = {{start, start + 40'000, 0, 0, {}, 0}};
    VideoCtrlSingleAdapter clip(-1);
    const auto state = [&] { return clip.playState(VIDEO_MODE_SINGLE_PLAYBACK); };
    clip.startPlayback("a", alarm, alarm.addSecs(60));
    ASSERT_EVENTUALLY(state().controls.playStatus == PLAY_STATUS_PLAYING);
    clip.seekPlayback(alarm.addSecs(50));
    ASSERT_EVENTUALLY(state().isAwaitingUpload);
    // The picture from before the seek must not go on playing during the wait, so the player is
    // stopped once.
    EXPECT_EQ(players->calls("stop").size(), 1);
}

TEST_F(Playback, AClipThatTheCardLacksPlaysFromTheCloud)
{
    players->cardSections = {hours(12, 13)};
    storeTimelineType("a", VIEW_TIMELINE_SD_CARD); // chosen for the playback on the wall
    VideoCtrlSingleAdapter clip(-1);
    clip.startPlayback("a", at(9, 10), at(9, 11));
    ASSERT_EVENTUALLY(clip.playState(VIDEO_MODE_SINGLE_PLAYBACK).controls.playStatus == PLAY_STATUS_PLAYING);
    // The card has just 12:00 to 13:00, so the clip at 9:10 comes from the cloud although the card
    // is the stored choice.
    EXPECT_EQ(players->calls(QString("play cloud %1").arg(ms(9, 10))).size(), 1);
}

TEST_F(Playback, AClipIsNotCalledMissingWhileTheCardCannotBeRead)
{
    players->cardSections = {hours(14, 15)};
    // The card has the clip, but reading its list fails, and the cloud has nothing after 13:00.
    players->cardListStatus = -1;
    storeTimelineType("a", VIEW_TIMELINE_SD_CARD);
    VideoCtrlSingleAdapter clip(-1);
    const auto clipState = [&] { return clip.playState(VIDEO_MODE_SINGLE_PLAYBACK); };
    clip.startPlayback("a", at(14, 10), at(14, 11));
    ASSERT_EVENTUALLY(clipState().controls.playStatus == PLAY_STATUS_FAILED);
    // The card may still have the clip, so the error must not say that there is no recording.
    EXPECT_EQ(clipState().errorCode, PLAY_ERROR_RECORDINGS_UNAVAILABLE);

    players->cardListStatus = 0;
    // The failed list must not be kept: the next seek asks the card again and plays from it.
    clip.seekPlayback(at(14, 10));
    ASSERT_EVENTUALLY(!players->calls(QString("play card %1").arg(ms(14, 10))).isEmpty());
}
