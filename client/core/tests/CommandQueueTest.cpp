#include "SessionTest.h"
#include "cloudapi/facade/TokenStore.h"
#include "core/queue/CGetDeviceInfo.h"
#include "core/queue/Commands.h"
#include "core/queue/UsageRecording.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"

#include <Pennock/Pennock.h>

#include <future>
#include <set>
#include <thread>

namespace {

constexpr char reportPath[] = "event/statistic/addEventWithToken";

class CommandQueue : public SessionTest
{
protected:
    QList<QJsonObject> bodies(const char *path) const
    {
        QList<QJsonObject> result;
        for (const testbed::Request &request : service.requests(path))
            result << JsonObjectFromString(QString::fromStdString(request.body));
        return result;
    }

    QStringList reportedEvents() const
    {
        QStringList ids;
        for (const QJsonObject &report : bodies(reportPath))
            ids << report["eventId"].toString();
        return ids;
    }

    void workOff()
    {
        while (data->GetCount() > 0)
            CGetDeviceInfo().run();
    }

    const QString camera = "WW24011101", start = "2024-05-01 10:00:00", end = "2024-05-01 10:01:00";
};

} // namespace

TEST_F(CommandQueue, CarriesOutEachCommandOfEveryThreadOnce)
{
    data->Initialize();
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([thread] {
            for (int i = 0; i < 10; ++i)
                recordGeneralEvent(QString("event %1 %2").arg(thread).arg(i), "user", 1, "");
        });
    }
    for (std::thread &thread : threads)
        thread.join();
    ASSERT_TRUE(waitFor([&] { return requestCount(reportPath) >= 40; }));
    data->UnInitialize();
    QStringList events = reportedEvents();
    EXPECT_EQ(events.removeDuplicates(), 0);
    EXPECT_EQ(events.size(), 40);
    EXPECT_FALSE(bodies(reportPath)[0].contains("type"));
}

TEST_F(CommandQueue, TakesTheFrontFirstAndOneEventForAnAction)
{
    RecordEventAspect::Before("first action");
    RecordEventAspect::After("first action");
    UsageEventAspect::Before("second action");
    EXPECT_EQ(data->GetCount(), 1);
    UsageEventAspect::After("second action");
    data->PushContext(commands::playRecordCommitNew("urgent", camera, start, end), true);
    QStringList events;
    for (QVariantMap command; data->PopContext(command);)
        events << command["eventId"].toString();
    EXPECT_EQ(events, (QStringList{"urgent", "first action", "second action"}));
}

TEST_F(CommandQueue, RefreshesACameraOfThePlayHistoryAndReportsItsUse)
{
    data->PushContext(commands::deviceStatus(camera, true, "111"), false);
    workOff();
    EXPECT_TRUE(waitFor([&] { return device(camera)->isOnline() && !device(camera)->getThumbnail().isNull(); }));
    data->PushContext(commands::commitPlayRecord(camera, start, end), false);
    data->PushContext(commands::commitDownLoadRecord(camera, 1714528800000LL, 1714528860000LL), false);
    workOff();
    EXPECT_TRUE(waitFor([&] {
        return requestCount("api/v1/cameras/commitPlayRecord") && requestCount("api/v1/cameras/commitDownLoadRecord");
    }));
    EXPECT_EQ(bodies("api/v1/cameras/commitPlayRecord").value(0)["endTime"], end);
    EXPECT_EQ(bodies("api/v1/cameras/commitDownLoadRecord").value(0)["startTime"], "1714528800000");

    core->AddLiveDeviceList(camera);
    core->AddLiveDeviceList(camera);
    core->AddReplayDeviceList("not in the registry");
    workOff();
    EXPECT_TRUE(waitFor([&] { return requestCount(reportPath) == 3; }));
    QStringList events = reportedEvents();
    events.sort();
    EXPECT_EQ(events, (QStringList{"pc_live_pcs", "pc_live_pcs", "pc_replay_pcs"}));
    QStringList watched;
    core->GetLiveDeviceList(watched);
    EXPECT_EQ(watched, QStringList{"SN11101"});
}

TEST_F(CommandQueue, GoesOnWhileTheStatisticsServiceIsSilent)
{
    service.silence({reportPath});
    data->Initialize();
    for (int i = 0; i < 20; ++i)
        RecordEventAspect::Before("started window");
    QElapsedTimer elapsed;
    elapsed.start();
    data->RequestBmsStoreList("111", nullptr, true);
    data->PushContext(commands::commitPlayRecord(camera, start, end), false);
    EXPECT_TRUE(waitFor([&] { return device(camera)->isOnline(); }));
    EXPECT_TRUE(waitFor([&] { return requestCount("api/v1/cameras/commitPlayRecord") > 0; }));
    EXPECT_LT(elapsed.elapsed(), 5000) << "half of what a report waits for its response";
    service.silence({});
}

TEST_F(CommandQueue, StoresTheLayoutWhileNoServiceResponds)
{
    service.silence({""});
    data->Initialize();
    for (int i = 0; i < 20; ++i)
        data->PushContext(commands::deviceStatus(camera, true, "111"), false);
    ASSERT_TRUE(waitFor([&] { return data->GetCount() <= 14; })); // the queue has 6 threads
    data->PushContext(commands::generalStoreUserInfo(firstUser, 6), true);
    StruUserInfo user;
    EXPECT_TRUE(QTest::qWaitFor([&] { return Pennock::Instance()->QueryUserInfo(user) && user.auto_login == 6; }, 5000))
        << "half of what a look-up waits for its response";
    service.silence({});
}

TEST(ReportQueue, DropsTheOldestWhenTooManyWait)
{
    std::mutex mutex;
    std::set<std::size_t> sent;
    std::promise<void> response;
    const std::shared_future<void> responded = response.get_future().share();
    ReportQueue queue;
    constexpr std::size_t dropped = 50;
    for (std::size_t number = 0; number < ReportQueue::longest + dropped; ++number) {
        queue.add([&, number] {
            responded.wait();
            const std::lock_guard<std::mutex> lock(mutex);
            sent.insert(number);
        });
    }
    response.set_value();
    const auto isSent = [&](std::size_t number) {
        const std::lock_guard<std::mutex> lock(mutex);
        return sent.count(number) > 0;
    };
    EXPECT_TRUE(QTest::qWaitFor([&] { return isSent(ReportQueue::longest + dropped - 1); }));
    queue.stop();
    EXPECT_TRUE(isSent(dropped));
    EXPECT_FALSE(isSent(dropped - 1));
}

TEST_F(CommandQueue, StoresTheVideoWall)
{
    VideoManager *const wall = VideoManager::Instance();
    QSignalSpy history(wall, &VideoManager::signalAddHistoryRecord);
    wall->initAdapters();
    wall->setWindowDevice(camera, VIDEO_MODE_LIVE, 3);
    device(camera)->branchId = "111";
    data->PushContext(commands::generalStorePreviewScene(camera, 1), true); // closed meanwhile
    data->PushContext(commands::generalStorePreviewScene(camera, 3), true);
    data->PushContext(commands::generalStoreUserInfo(firstUser, 6), true);
    workOff();
    VideoPollManager::Instance()->startDevicePoll({"WW24011102"}, 60, "plan");
    workOff();
    core->UpdateSplitScreenMode(6);

    std::vector<StruPlayDeviceInfo> windows;
    ASSERT_TRUE(Pennock::Instance()->QueryAllPlayDeviceInfos("501", windows));
    ASSERT_EQ(windows.size(), 1u);
    EXPECT_EQ(windows[0].windowIndex, 3);
    EXPECT_STREQ(windows[0].brandId, "111");
    EXPECT_EQ(windows[0].currentSplitMode, 6);
    EXPECT_EQ(history.value(0), QVariantList{camera});
    EXPECT_EQ(history.size(), 3);
    VideoPollManager::Instance()->stopPoll();
    StruUserInfo user;
    ASSERT_TRUE(Pennock::Instance()->QueryUserInfo(user));
    EXPECT_EQ(user.auto_login, 6);
}

TEST_F(CommandQueue, DropsWhatAWindowReportsAfterTheSignOut)
{
    QSignalSpy kickouts(core, &QvCore::signalKickout);
    RecordEventAspect::Before("waiting");
    core->RequestLogout(false);
    data->PushContext(commands::commitPlayRecord(camera, start, end), false);
    RecordEventAspect::Before("late", 0, camera);
    workOff();
    EXPECT_EQ(requestCount(reportPath) + requestCount("api/v1/cameras/commitPlayRecord"), 0);
    EXPECT_EQ(DeviceMgr::Instance()->GetCount(), 0);
    EXPECT_EQ(kickouts.count(), 0);
}

TEST_F(CommandQueue, GetsTheLiveWatchTimeOnceHoweverTheLastWindowEnds)
{
    for (const auto &[mode, status] : {std::pair{VIDEO_MODE_LIVE, PLAY_STATUS_STOPPED},
                                       {VIDEO_MODE_LIVE, PLAY_STATUS_FAILED},
                                       {VIDEO_MODE_PLAYBACK, PLAY_STATUS_STOPPED}}) {
        SCOPED_TRACE(testing::Message() << "mode " << mode << ", status " << status);
        data->ClearContext();
        core->UpdateLiveWatchTime(PLAY_STATUS_PLAYING);
        QTest::qSleep(20);
        VideoManager::Instance()->setVideoMode(mode);
        core->UpdateLiveWatchTime(status);
        QVariantMap report;
        ASSERT_TRUE(data->PopContext(report));
        EXPECT_GE(report["eventDuration"].toLongLong(), 20);

        VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
        core->UpdateLiveWatchTime(PLAY_STATUS_STOPPED);
        ASSERT_TRUE(data->PopContext(report));
        EXPECT_EQ(report["eventDuration"].toLongLong(), 0);
    }
}

TEST_F(CommandQueue, EndsWithItsRunningCommandsAtShutDown)
{
    data->RequestBmsStoreList("140", nullptr, true);
    service.addFault("gb/device/status", {Fault::Slow, 300});
    data->Initialize();
    ASSERT_TRUE(waitFor([&] { return requestCount("gb/device/status") > 0; }));
    RecordEventAspect::Before("too late");
    data->UnInitialize();
    QCoreApplication::processEvents();
    EXPECT_EQ(requestCount(reportPath), 0);
    EXPECT_EQ(DeviceMgr::Instance()->GetCount(), 0);
}

TEST(RecordingDownloads, AreCompletedAndDeletedInTheDatabase)
{
    QvCore core;
    core.Initialize();
    qv::SetCurUserId("501");
    StruRecordDown task;
    task.userId = "501";
    for (const char *name : {"deleted", "completed"}) {
        task.taskName = name;
        ASSERT_TRUE(Pennock::Instance()->InsertTaskRecordDown(task));
    }
    emit core.signalCompleted("completed", {});
    core.slotTaskDel("deleted", "camera");

    std::vector<StruRecordDown> tasks;
    Pennock::Instance()->QueryTaskRecordDown("501", tasks);
    ASSERT_EQ(tasks.size(), 1u);
    EXPECT_EQ(tasks[0].status, 10);
}

TEST(LiveWatchTimer, CountsFromTheFirstPlayToTheLastStop)
{
    LiveWatchTimer timer;
    timer.notePlayingWindows(1);
    timer.notePlaying();
    QTest::qSleep(20);
    timer.notePlayingWindows(2);
    timer.notePlaying();
    timer.notePlayingWindows(1);
    EXPECT_EQ(timer.noteStopped(), 0);
    timer.notePlayingWindows(0);
    EXPECT_GE(timer.noteStopped(), 20);
}
