/*
 * Checks how PlayService and VideoCtrlAdapter find live streams, recordings, events and cloud
 * plans when the testbed answers, fails, is slow or stays silent. The requests are real, but fake
 * players take the place of the decoding ones, so a test can look at the target they were given.
 * Tests through the adapter start a play and read its end with outcome(), while event results come
 * back through the listener counters. Others call PlayService directly and check the returned
 * value. Faults must be added before the request they are meant for.
 */
#include "FakePlayers.h"
#include "core/tests/SessionTest.h"
#include "streams/RelayLookup.h"

#include <video/adapters/CommandQueue.h>
#include <video/adapters/VideoCtrlAdapter.h>

namespace {

// An adapter with fake players and the real requests, which go to the testbed.
class CloudPlay : public SessionTest, public VideoPlayerListener
{
protected:
    CloudPlay()
    {
        // The adapter member already exists when this body runs, so the fakes are in place before
        // the first play, not before its construction.
        playEnvironment().controllers = players;
        adapter.addListener(this);
    }

    ~CloudPlay() override
    {
        // The counters are declared after the adapter and so are destroyed before it. Removing the
        // listener first keeps a late report from reaching an object that is being torn down.
        adapter.removeListener(this);
        adapter.shutDown();
        CommandQueue::joinClosed(std::chrono::seconds(30));
    }

    void reportMissingEvents(int) override { ++incompleteDays; }
    void searchJxEventAllFinish(std::vector<SPECIFIC_REGION>, int) override { ++eventLists; }

    PlayState outcome(int mode)
    {
        // A time-out is not reported: the state is then returned still LOADING. The wait also
        // relies on the start having set LOADING before it returns, as otherwise the former status
        // would end it at once.
        waitFor([&] { return adapter.playState(mode).controls.playStatus != PLAY_STATUS_LOADING; });
        return adapter.playState(mode);
    }

    const std::shared_ptr<FakePlayers> players = std::make_shared<FakePlayers>();
    VideoCtrlAdapter adapter{0};
    // Atomic, because a test reads them while a report may come in on another thread.
    std::atomic<int> incompleteDays{0}, eventLists{0};
};

} // namespace

TEST_F(CloudPlay, OpensConnectionsToTheServicesOfCamerasAheadOfTheirUse)
{
    for (int i = 0; i < 2; ++i)
        PlayService().prepareConnections();
    // Three requests after two rounds, to three different hosts, mean one for each host: the
    // second round adds none.
    ASSERT_TRUE(waitFor([&] { return requestCount("") == 3; }));
    std::set<std::string> hosts;
    for (const testbed::Request &request : service.requests(""))
        hosts.insert(request.header("Host"));
    EXPECT_EQ(hosts.size(), 3u);
}

TEST_F(CloudPlay, ConnectsToTheServiceOfTheCamerasRegionAheadOfTheFirstPlay)
{
    const QString camera = "WW24011101";
    PlayService().prepareConnections(); // no camera is known yet
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", DEVICE_FACTORY_OWN));
    DeviceMgr::Instance()->GetDevice(camera)->onlineStatus = 1;
    for (int i = 0; i < 2; ++i)
        PlayService().prepareConnections();
    // The lookups run in the background, so counting before they end could miss some. A count of 1
    // covers all three calls of prepareConnections.
    RelayLookup::waitForAll();
    EXPECT_EQ(requestCount("lookup/app/online/status"), 1);
    EXPECT_EQ(requestCount("lookup/getRelayIPList"), 1);

    // Taken after the preparation, so that the equal count below shows that the refresh managed
    // with the connections already open.
    const int opened = service.connections().opened;
    EXPECT_EQ(PlayService().refreshDevice(camera, false).status, 0);
    EXPECT_EQ(service.connections().opened, opened);
}

TEST_F(CloudPlay, FindsTheRecordingsAndTheLiveStreamOfEachFamily)
{
    const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
    for (const auto &[id, family] :
         {std::pair{"WW24011101", 0}, {"WW24014001", 1}, {"WW24011304", 2}, {"WW24011107", 3}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));

        adapter.startPlayback(id, yesterday, false);
        EXPECT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, 0);
        // A loose limit of two days, or 172,800,000 ms. It doesn't check the exact position, but a
        // time left at 0 or given in seconds would miss it by decades.
        EXPECT_LT(std::abs(adapter.currentPlaybackTime() - yesterday.toMSecsSinceEpoch()), 48 * 3600 * 1000);
        if (!isOwnFamily(family)) {
            // The days may arrive after the playback has started, hence the wait. Of the families
            // outside the own one, JX has 7 and the others report -1 for unknown.
            EXPECT_TRUE(waitFor([&] { return adapter.cloudStorageDays() == (family == DEVICE_FACTORY_JX ? 7 : -1); }));
        }

        adapter.startPreview(id);
        EXPECT_EQ(outcome(VIDEO_MODE_LIVE).errorCode, 0);
        EXPECT_EQ(players->target("w0").deviceId, id);
        // Two booleans are compared: the url has to be empty for the own family and filled for the
        // others.
        EXPECT_EQ(PlayService().refreshDevice(id, true).url.isEmpty(), isOwnFamily(family));
    }
}

TEST_F(CloudPlay, ADayWithoutRecordingsIsNoFailure)
{
    for (const auto &[id, family] : {std::pair{"WW24011101", 0}, {"WW24011304", 2}, {"WW24011107", 3}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        // Two days ahead nothing can have been recorded, so the error must be the one for an empty
        // day and not a failure of the service.
        adapter.startPlayback(id, QDateTime::currentDateTime().addDays(2), false);
        EXPECT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, PLAY_ERROR_NO_RECORDING);
    }
}

TEST_F(CloudPlay, LoadsTheDayOfACameraInAnotherZoneThatHasNotBeenWatched)
{
    const QString camera = "WW24011101";
    // In a POSIX zone the sign is reversed: JST-9 lies nine hours ahead of UTC. The camera's
    // record is deliberately not loaded first, so the playback has to learn the zone by itself.
    service.changeCamera(camera.toStdString(), R"({"attributes":{"2000":{"timezone":"Asia/Tokyo JST-9"}}})");
    const QDateTime yesterday = QDateTime::currentDateTimeUtc().addDays(-1).toOffsetFromUtc(9 * 3600);
    adapter.startPlayback(camera, yesterday, true);
    ASSERT_TRUE(waitFor([&] { return requestCount("timeline/section/list") > 0; }));
    const auto request = QJsonDocument::fromJson(service.requests("timeline/section/list")[0].body.c_str());
    // The day is the camera's, not this computer's. For example, 20:00 UTC is already 05:00 of the
    // next day there, and that day's midnight is 15:00 UTC.
    const QDateTime midnight(yesterday.date(), QTime(0, 0), Qt::OffsetFromUTC, 9 * 3600);
    EXPECT_EQ(request["data"]["startTime"].toString(), QString::number(midnight.toMSecsSinceEpoch()));
}

TEST_F(CloudPlay, ReportsEventsThatCouldNotBeLoaded)
{
    int failures = 0;
    for (const auto &[id, family, path] :
         {std::tuple{"WW24011101", 0, "timeline/event/list"}, {"WW24011107", 3, "api/v1/alarm/jx/alarmList"}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        // The fault lasts for ten requests, so that repeating the request does not hide it. The
        // recordings are not affected, and playback still has to succeed.
        service.addFault(path, {Fault::NotJson, 0, 10});
        adapter.startPlayback(id, QDateTime::currentDateTime().addDays(-1), false);
        EXPECT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, 0);
        ++failures;
        // The counter is not reset between cameras, so it must reach 1 after the first and 2 after
        // the second.
        EXPECT_TRUE(waitFor([&] { return incompleteDays == failures; }));
    }
}

TEST_F(CloudPlay, PlaysBeforeTheEventsHaveBeenLoaded)
{
    const QString camera = "WW24011101";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    service.addFault("timeline/event/list", {Fault::Slow, 3000});
    adapter.startPlayback(camera, QDateTime::currentDateTime().addDays(-1), false);
    EXPECT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, 0);
    // Holds only while the event list is held back for 3000 ms, so playback has to start within
    // that time.
    EXPECT_EQ(eventLists, 0);
    EXPECT_TRUE(waitFor([&] { return eventLists == 1; }));
}

TEST_F(CloudPlay, FindsTheEventsOfADay)
{
    const QString camera = "WW24011101", withoutPlan = "WW24011102";
    service.changeCamera(withoutPlan.toStdString(), R"({"cloudDays":0})");
    for (const QString &id : {camera, withoutPlan})
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", 0));
    // A window of twelve hours that ended a day ago; start is computed from end, which therefore
    // comes first.
    const qint64 end = QDateTime::currentMSecsSinceEpoch() - 24 * 3600'000, start = end - 12 * 3600'000;
    const Recordings found = PlayService().searchEvents(camera, start, end);
    EXPECT_FALSE(found.lacksEvents || found.events.empty());

    // Twenty failing replies are enough for both searches below. Without a cloud plan there are no
    // events to miss, so the second search must count as complete.
    service.addFault("timeline/event/list", {Fault::NotJson, 0, 20});
    EXPECT_TRUE(PlayService().searchEvents(camera, start, end).lacksEvents);
    EXPECT_FALSE(PlayService().searchEvents(withoutPlan, start, end).lacksEvents);
}

TEST_F(CloudPlay, AFailedRequestDoesNotMeanThatACameraHasNoCloudStorage)
{
    const QString camera = "WW24011107";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", DEVICE_FACTORY_JX));
    // Without a count the fault hits one request. The first call thus gives -1, for unknown, and
    // the second asks again and gets 7, which shows that the failure was not remembered.
    service.addFault("api/v1/cameras/getJxDeviceCameraCloudStorage", {Fault::Code, 500});
    EXPECT_EQ(PlayService().cloudStorageDays(camera), -1);
    EXPECT_EQ(PlayService().cloudStorageDays(camera), 7);
}

TEST_F(CloudPlay, NoticesACloudPlanThatWasChangedDuringALongLiveView)
{
    const QString camera = "WW24011101";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", DEVICE_FACTORY_OWN));
    ASSERT_EQ(PlayService().refreshDevice(camera, false).status, 0);
    ASSERT_EQ(PlayService().cloudStorageDays(camera), 7);
    service.changeCamera(camera.toStdString(), R"({"cloudDays": 30})");
    // Makes the stored details two hours older, 7,200,000 ms, in place of waiting. The new plan of
    // 30 days is seen only if the details are then requested again.
    device(camera)->detailTime -= 2 * 3600 * 1000;
    EXPECT_EQ(PlayService().cloudStorageDays(camera), 30);
}

TEST_F(CloudPlay, LooksUpACameraThatTheTreeHasNotLoaded)
{
    for (const char *id : {"WW24011101", "WW24014001", "WW24011304", "WW24011107"}) {
        SCOPED_TRACE(id);
        ASSERT_EQ(device(id)->getType(), DEVICE_FACTORY_UNSET);
        adapter.startPreview(id);
        EXPECT_EQ(outcome(VIDEO_MODE_LIVE).errorCode, 0);

        // Forgets what the preview has looked up, so that the playback must find the camera's
        // family on its own.
        DeviceMgr::Instance()->Clear();
        adapter.startPlayback(id, QDateTime::currentDateTime().addDays(-1), false);
        EXPECT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, 0);
        EXPECT_EQ(adapter.deviceFactoryType(VIDEO_MODE_PLAYBACK), device(id)->getType());
    }
}

TEST_F(CloudPlay, ACameraDoesNotWaitForTheRequestsOfTheFormerOne)
{
    for (const auto &[id, family, path] : {std::tuple{"WW24011101", 0, "v1/sg/get/deviceInfo"},
                                           {"WW24014001", 1, "gb/device/status"},
                                           {"WW24011304", 2, "api/assign/ddns/getAllAddress"},
                                           {"WW24011107", 3, "dcs/device/getLiveAddress"},
                                           {"WW24011103", DEVICE_FACTORY_UNSET, "api/v1/cameras"}}) {
        SCOPED_TRACE(path);
        if (family != DEVICE_FACTORY_UNSET) {
            ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        }
        // The search also asks for the camera's state, in the background.
        ASSERT_TRUE(waitFor(
            [&, family = family] { return family != DEVICE_FACTORY_GB || requestCount("gb/device/status") > 0; }));
        service.addFault(path, {Fault::Slow, 60000});
        // Counted after the background request above, so that the rise comes from the preview and
        // not from the search.
        const int before = requestCount(path);
        adapter.startPreview(id);
        // Switching earlier could overtake the slow request and prove nothing. The copy path =
        // path is needed because lambdas before C++20 cannot capture a structured binding.
        ASSERT_TRUE(waitFor([&, path = path] { return requestCount(path) > before; }));

        QElapsedTimer elapsed;
        elapsed.start();
        adapter.startPreview("WW24011102");
        EXPECT_EQ(outcome(VIDEO_MODE_LIVE).errorCode, 0);
        EXPECT_EQ(players->target("w0").deviceId, "WW24011102");
        // Far below the 60 seconds for which the first camera's request is held, so waiting for it
        // would fail the test.
        EXPECT_LT(elapsed.elapsed(), 5000);
    }
}

TEST_F(CloudPlay, ASeekDoesNotWaitForTheRecordingsOfTheFormerOne)
{
    const char *const path = "timeline/section/list", *const camera = "WW24011101";
    const QDateTime today = QDateTime::currentDateTime();
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    adapter.startPlayback(camera, today.addDays(-1), false);
    ASSERT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, 0);

    service.addFault(path, {Fault::Slow, 60000});
    // The first playback has already requested this list, so the seek is recognized by a rise
    // above that count.
    const int before = requestCount(path);
    adapter.playbackSeek(today.addDays(-2), false);
    ASSERT_TRUE(waitFor([&] { return requestCount(path) > before; }));
    QElapsedTimer elapsed;
    elapsed.start();
    // Returns to a day while the request for the other is still held; the one-time fault does not
    // slow a new request.
    adapter.playbackSeek(today.addDays(-1), false);
    EXPECT_EQ(outcome(VIDEO_MODE_PLAYBACK).errorCode, 0);
    EXPECT_LT(elapsed.elapsed(), 5000);
}

TEST_F(CloudPlay, SaysWhyALiveViewCannotStart)
{
    const QString camera = "WW24011107";
    EXPECT_EQ(PlayService().refreshDevice("nothing", false).status, PLAY_ERROR_OFFLINE);
    // A reply that can't be read must not pass for a camera that doesn't exist, which gives
    // OFFLINE above. The fault is limited to two requests, so that the loop below can find the
    // camera.
    service.addFault("api/v1/cameras", {Fault::NotJson, 0, 2});
    EXPECT_EQ(PlayService().refreshDevice(camera, false).status, PLAY_ERROR_SERVICE_FAILED);

    for (const auto &[code, reason] : {std::pair{500, PLAY_ERROR_NO_LIVE_ADDRESS}, {3006, PLAY_ERROR_OFFLINE}}) {
        // One fault for each pass: code 500 leaves the camera without an address, while 3006 is
        // taken to mean that it is offline.
        service.addFault("dcs/device/getLiveAddress", {Fault::Code, code});
        EXPECT_EQ(PlayService().refreshDevice(camera, false).status, reason);
    }
}

TEST_F(CloudPlay, AKnownCameraIsSoonPlayedWithoutTheGateway)
{
    const QString camera = "WW24011101";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    ASSERT_EQ(PlayService().refreshDevice(camera, false).status, 0);
    // Silenced after one successful refresh, so the second can fall back on known details. Silence
    // costs more than an error, as the client has to give up waiting by itself, hence the limit of
    // 15 seconds.
    service.silence({"device/", "current/", "user/share"});
    QElapsedTimer elapsed;
    elapsed.start();
    EXPECT_EQ(PlayService().refreshDevice(camera, false).status, 0);
    EXPECT_LT(elapsed.elapsed(), 15'000);
}

TEST_F(CloudPlay, ANationalStandardCameraIsSoonPlayedWithoutItsToken)
{
    const QString camera = "WW24014001";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", DEVICE_FACTORY_GB));
    // Silenced before the first refresh, so there is no earlier answer to fall back on; the camera
    // must play without this one within 10 seconds.
    service.silence({"v1/sg/get/deviceInfo"});
    QElapsedTimer elapsed;
    elapsed.start();
    EXPECT_EQ(PlayService().refreshDevice(camera, false).status, 0);
    EXPECT_LT(elapsed.elapsed(), 10'000);
}
