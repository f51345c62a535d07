/*
 * Tests playback from the cloud and from the memory card: seeking, pausing, speed, the change of
 * storage region, national standard cameras and the lists of recorded sections. The parameterised
 * fixture runs the same tests for both sources, while the others need just one. Positions are
 * milliseconds since the epoch, and most checks compare the reported position with the range asked
 * for. A player is reused for several ranges, so reports add up and the tests wait for the nth
 * one.
 */
#include "player/DeviceCommands.h"
#include "player/tests/PlayerTest.h"
#include "streams/KnownRelays.h"
#include "video/controllers/QvPlaybackController.h"

#include <Corvane/Types.h>

namespace {

constexpr qint64 hour = 3600 * 1000;

// The parameter decides both the timeline type in the camera record and the address passed to the
// seek.
class Playback : public PlayerTest, public testing::WithParamInterface<VIEW_TIMELINE_TYPE_E>
{
protected:
    Qv_DEVICE_INFO camera() const
    {
        Qv_DEVICE_INFO info = record(ownCamera, "p0");
        info.detail.timelineType = GetParam();
        return info;
    }

    void play(qint64 from, qint64 to)
    {
        qv::SetSeekParam(view.player, {1, from, to});
        // The temporary string lives until the call has returned, so its pointer stays valid that
        // long.
        EXPECT_TRUE(qv::SeekByUrl(view.controller,
                                  GetParam() == VIEW_TIMELINE_CLOUD ? (service.url() + '/').c_str() : "", from, to));
    }

    qint64 position() const { return qv::GetCurrentPlaybackTime(view.controller); }

    // How far the picture is from the one that was recorded at the reported position, in frames.
    int distanceFromPosition() const
    {
        // The footage repeats, so the distance is taken around the loop. In a loop of 100, picture
        // 2 against an expected 98 gives (2 - 98 + 100) % 100 = 4. The other way round it gives
        // 96, and the shorter way is again 4.
        const int ahead = (view.frame() - frameAt(position()) + footage::framesPerLoop) % footage::framesPerLoop;
        return std::min(ahead, footage::framesPerLoop - ahead);
    }

    TestPlayer view{screen, camera()};
    const qint64 start = keyFrameBefore(QDateTime::currentMSecsSinceEpoch() - 5 * hour);
};

} // namespace

INSTANTIATE_TEST_SUITE_P(, Playback, testing::Values(VIEW_TIMELINE_CLOUD, VIEW_TIMELINE_SD_CARD),
                         [](const auto &info) { return info.param == VIEW_TIMELINE_CLOUD ? "Cloud" : "MemoryCard"; });

TEST_P(Playback, ShowsTheWantedTimePausesAndSeeks)
{
    std::size_t round = 0;
    // The second range is later and the third earlier than the one before, so the player seeks in
    // both directions.
    for (const qint64 from : {start, start + hour + 4000, start - hour + 2000}) {
        SCOPED_TRACE(++round);
        play(from, from + hour);
        ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME, round));
        ASSERT_TRUE(view.showsMovingPicture());
        // Earlier pauses stay in the reports, so the new one is recognised by its number.
        const std::size_t pauses = view.reports(ZDR_STATE_PAUSED).size();
        ASSERT_TRUE(qv::PausePlay(view.controller));
        ASSERT_TRUE(view.reaches(ZDR_STATE_PAUSED, pauses + 1));
        EXPECT_NEAR(position(), from, 10000);
        // Compared while paused, because otherwise the picture would move on between reading the
        // frame and reading the position.
        EXPECT_LE(distanceFromPosition(), 8);
        ASSERT_TRUE(qv::ResumePlay(view.controller));
        ASSERT_TRUE(view.showsMovingPicture());
    }
    EXPECT_FALSE(qv::Seek(view.controller, start, start - 1));
    ASSERT_TRUE(qv::PausePlay(view.controller));
    EXPECT_LT(view.millisecondsToDestroy(), 3000);
    EXPECT_TRUE(view.reports(ZDR_STATE_STOPPED).empty());
}

TEST_P(Playback, CompletesAtTheEndOfItsRangeAndCanStartAgain)
{
    play(start, start + 2000);
    ASSERT_TRUE(view.reaches(ZDR_STATE_COMPLETE));
    play(start + hour, start + 2 * hour);
    // The second first frame belongs to the new range; the first came from the completed one.
    EXPECT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME, 2));
    EXPECT_TRUE(view.showsMovingPicture());
    EXPECT_NEAR(position(), start + hour, 10000);
    EXPECT_TRUE(view.reports(ZDR_STATE_STOPPED).empty());
}

TEST_F(PlayerTest, CloudPlaybackGoesOnInTheNextRegion)
{
    // The integer division drops the time of day, so this is 00:05 UTC two days ago, the moment at
    // which the recordings change to another region.
    const qint64 move = (QDateTime::currentMSecsSinceEpoch() / (24 * hour) - 2) * 24 * hour + 300'000;
    TestPlayer view(screen, record(ownCamera));
    // Names under .invalid never resolve, so the recordings have to be found without this address.
    qv::PreparePlayerEx(view.controller, "https://unused.invalid/", move - 2000, move + 4000);
    ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
    EXPECT_TRUE(waitFor([&] { return qv::GetCurrentPlaybackTime(view.controller) > move + 1000; }));
    // The end of the first region must not be taken for the end of the range, which lies 4 seconds
    // behind the change.
    EXPECT_TRUE(view.reports(ZDR_STATE_COMPLETE).empty());
    EXPECT_TRUE(view.reaches(ZDR_STATE_COMPLETE));
}

TEST_F(PlayerTest, CloudPlaybackThatEndsOrBeginsWhereARegionDoesKeepsToItsRange)
{
    const qint64 move = (QDateTime::currentMSecsSinceEpoch() / (24 * hour) - 2) * 24 * hour + 300'000;
    // The first range ends exactly at the change and the second begins there. Neither needs the
    // region on the other side.
    for (const qint64 start : {move - 2000, move}) {
        TestPlayer view(screen, record(ownCamera));
        qv::PreparePlayerEx(view.controller, "https://unused.invalid/", start, start + 2000);
        EXPECT_TRUE(view.reaches(ZDR_STATE_COMPLETE)) << start - move;
    }
}

// The first of two quick seeks loses its request: nobody waits for it any more.
TEST_F(PlayerTest, ASeekAsksAgainForTheRegionsThatTheOneBeforeDidNotGet)
{
    const qint64 start = QDateTime::currentMSecsSinceEpoch() - 5 * hour;
    TestPlayer view(screen, record(ownCamera));
    service.addFault("device/region/v2/list", {Fault::Code, 500});
    for (const qint64 from : {start, start + 60'000})
        qv::SeekByUrl(view.controller, "https://unused.invalid/", from, start + hour);
    EXPECT_TRUE(view.showsMovingPicture());
}

TEST_F(PlayerTest, CloudPlaybackRunsFasterOnRequest)
{
    const qint64 start = QDateTime::currentMSecsSinceEpoch() - 5 * hour;
    TestPlayer view(screen, record(ownCamera));
    const auto position = [&] { return qv::GetCurrentPlaybackTime(view.controller); };
    qv::SeekByUrl(view.controller, service.url().c_str(), start, start + hour);
    ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
    ASSERT_EQ(qv::SendScaleMessageWithDevice(view.controller, &view.device, 4), 0);
    QElapsedTimer elapsed;
    elapsed.start();
    const qint64 from = position();
    // At four times the speed the position gains 3 seconds on the clock in each second, so 4000 ms
    // are reached after about 1.3 seconds. At normal speed the difference would stay near 0.
    EXPECT_TRUE(waitFor([&] { return position() - from > elapsed.elapsed() + 4000; })) << position() - from;
    EXPECT_TRUE(view.showsMovingPicture());
}

TEST_F(PlayerTest, CloudPlaybackKeepsItsSpeedInTheNextRegion)
{
    const qint64 move = (QDateTime::currentMSecsSinceEpoch() / (24 * hour) - 2) * 24 * hour + 300'000;
    TestPlayer view(screen, record(ownCamera));
    const auto position = [&] { return qv::GetCurrentPlaybackTime(view.controller); };
    qv::SeekByUrl(view.controller, service.url().c_str(), move - 6000, move + hour);
    ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
    ASSERT_EQ(qv::SendScaleMessageWithDevice(view.controller, &view.device, 4), 0);
    // Waits until the next region is playing. The upper bound keeps a position outside the range
    // from passing.
    ASSERT_TRUE(waitFor([&] { return position() > move + 2000 && position() < move + hour; }));
    QElapsedTimer elapsed;
    elapsed.start();
    // Measured afresh, so that the lead won in the first region does not count.
    const qint64 from = position();
    EXPECT_TRUE(waitFor([&] { return position() - from > elapsed.elapsed() + 4000; })) << position() - from;
}

TEST_F(PlayerTest, ANationalStandardCameraIsWokenAndControlledThroughTheCloud)
{
    const qint64 start = QDateTime::currentMSecsSinceEpoch() - hour;
    TestPlayer view(screen, record(nationalCamera));
    qv::SeekByUrl(view.controller, service.url().c_str(), start, start + 2 * hour);
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_EQ(qv::SendScaleMessageWithDevice(view.controller, &view.device, 0.5), 0);
    EXPECT_TRUE(qv::PausePlay(view.controller));

    const auto sent = [&](const char *path, int index) {
        return QJsonDocument::fromJson(service.requests(path).at(index).body.c_str())["data"].toObject();
    };
    EXPECT_EQ(sent("gb/device/media/play", 0)["type"], 2);
    // The cloud takes whole seconds as text, not milliseconds.
    EXPECT_EQ(sent("gb/device/media/play", 0)["startTime"], QString::number(start / 1000));
    EXPECT_EQ(sent("gb/device/media/playback/control", 0)["scale"], "0.500000");
    // Index 1, because the change of speed was the first control request.
    EXPECT_EQ(sent("gb/device/media/playback/control", 1)["type"], "pause");
    EXPECT_EQ(requestCount("device/region/v2/list"), 0);
}

TEST_F(PlayerTest, APlaybackOfANationalStandardCameraGoesOnWhereItsRelayWasLost)
{
    setPlayTimeout(30);
    // Rounded to a full second, because the wake-up request carries seconds.
    const qint64 start = QDateTime::currentMSecsSinceEpoch() / 1000 * 1000 - hour;
    TestPlayer view(screen, record(nationalCamera));
    qv::SeekByUrl(view.controller, service.url().c_str(), start, start + hour);
    ASSERT_TRUE(waitFor([&] { return qv::GetCurrentPlaybackTime(view.controller) > start + 3000; }));
    // The refusal is added before the cut, so it is ready when the player tries the old relay
    // again and has to wake the camera a second time.
    relay.addFault(nationalCamera, {StreamFault::Refuse, 1});
    relay.addFault(nationalCamera, {StreamFault::Cut});
    ASSERT_TRUE(waitFor([&] { return requestCount("gb/device/media/play") == 2; }));
    const auto wakeUp = QJsonDocument::fromJson(service.requests("gb/device/media/play")[1].body.c_str())["data"];
    EXPECT_EQ(wakeUp["type"], 2);
    // Accepts 1 to 5 seconds after the start. A playback that began again from its start would be
    // 3 away and fail.
    EXPECT_NEAR(wakeUp["startTime"].toString().toLongLong(), start / 1000 + 3, 2);
    EXPECT_EQ(wakeUp["endTime"], QString::number((start + hour) / 1000));
}

// The relay that the camera had last accepts connections, but the camera may have moved to another one.
TEST_F(PlayerTest, AsksForTheRelayAgainWhenItHasNothingFromTheMemoryCard)
{
    setPlayTimeout(1);
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.detail.timelineType = VIEW_TIMELINE_SD_CARD;
    // The last full hour, less one: at 14:40 it is 13:00, and the two hours listed begin at 11:00.
    const qint64 end = QDateTime::currentMSecsSinceEpoch() / hour * hour - hour;
    const auto list = [&] {
        KESH::_TCP_OUTTIMELINEPARAM sections;
        const int result = qv::GetSdCardSectionList(&camera, "", end - 2 * hour, end, &sections);
        qv::ReleaseSdCardSectionList(&sections);
        return result;
    };
    ASSERT_EQ(list(), 0);
    EXPECT_FALSE(knownrelays::find(ownCamera).host.empty());
    relay.addFault(ownCamera, {StreamFault::Stall, 12000});
    EXPECT_EQ(list(), KESH::ERR_QUERY_TIMEOUT);
    EXPECT_TRUE(knownrelays::find(ownCamera).host.empty());
    // Drops the stalled session, so that the next list has to open a new connection.
    qv::RemoveSession(ZdrSessionManager::KeyOf(camera).c_str());
    // A successful answer makes the relay known again, which the next part relies on.
    EXPECT_EQ(list(), 0);

    EXPECT_FALSE(knownrelays::find(ownCamera).host.empty());
    // The same for a command: its failure has to forget the relay too.
    relay.addFault(ownCamera, {StreamFault::Stall, 40000});
    qv::SDCARD_INFO card;
    EXPECT_NE(qv::Api_GetSDCardInfo(&camera, &card), 0);
    EXPECT_TRUE(knownrelays::find(ownCamera).host.empty());
    qv::RemoveSession(ZdrSessionManager::KeyOf(camera).c_str());
    EXPECT_EQ(list(), 0);

    EXPECT_FALSE(knownrelays::find(ownCamera).host.empty());
    relay.addFault(ownCamera, {StreamFault::NoMedia});
    TestPlayer view(screen, camera);
    qv::SetSeekParam(view.player, {1, end - hour, end});
    qv::PreparePlayerEx(view.controller, "", end - hour, end);
    // For playback the relay is forgotten by the time the player has given up.
    ASSERT_TRUE(view.reaches(ZDR_STATE_STOPPED));
    EXPECT_TRUE(knownrelays::find(ownCamera).host.empty());
}

TEST_F(PlayerTest, ADayOfTheMemoryCardIsListedInSeveralParts)
{
    ASSERT_TRUE(record(ownCamera).detailValid);
    // Two sections fit in one answer, so the five below need three: 2 + 2 + 1.
    service.changeCamera(ownCamera, R"({"cardPageSize": 2})");
    const qint64 end = QDateTime::currentMSecsSinceEpoch() / hour * hour - hour;
    PlayTarget target;
    target.deviceId = ownCamera;
    std::vector<SPECIFIC_REGION> sections;
    ASSERT_EQ(QvPlaybackController().loadCardSections(target, end - 2 * hour, end, sections), 0);
    ASSERT_EQ(sections.size(), 5u);
    // Each section begins where the one before ended, so nothing is lost or doubled where two
    // answers meet.
    for (std::size_t i = 1; i < sections.size(); ++i)
        EXPECT_EQ(sections[i].startTime, sections[i - 1].endTime);
}

TEST_F(PlayerTest, ListsTheSectionsOfTheMemoryCard)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    const qint64 end = QDateTime::currentMSecsSinceEpoch() / hour * hour - hour;
    KESH::_TCP_OUTTIMELINEPARAM list;
    ASSERT_EQ(qv::GetSdCardSectionList(&camera, "", end - 2 * hour, end, &list), 0);
    EXPECT_EQ(list.sectioncount, 5);
    // The list belongs to the caller, who has to release it after reading.
    qv::ReleaseSdCardSectionList(&list);
}
