#include <globals/GlobalObj.h>
#include <globals/JxTimer.h>

#include <QCoreApplication>
#include <QSignalSpy>
#include <QThread>

#include <gtest/gtest.h>

TEST(GlobalObj, FindsValuesByTheirNames)
{
    GlobalObj &tables = *GlobalObj::GetInstance();
    tables.InitTables();

    EXPECT_EQ(tables.GetPollTimeByName("90s"), POLL_TIME_90S);
    EXPECT_EQ(tables.GetPollTimeByName("45s"), -1);
    EXPECT_EQ(tables.GetTimelineTypeByName(tables.GetTimelineTypeName(2)), VIEW_TIMELINE_SD_CARD);
    EXPECT_EQ(tables.GetTimelineTypeByName(""), VIEW_TIMELINE_UNKNOWN);
    EXPECT_EQ(tables.GetPlayErrorText(0x7E000000 + 60012), "No video data received");
    EXPECT_EQ(tables.GetPlayErrorText(60012), "Default error");
    for (const auto &[devices, windows] : {std::pair{1, 1}, {2, 4}, {4, 4}, {5, 9}, {10, 16}, {45, 16}})
        EXPECT_EQ(tables.GetSplitWindowCount(tables.GetSplitModeForDevices(devices)), windows) << devices;
    EXPECT_EQ(tables.GetSplitWindowCount(201), 0);
    releaseSharedObjects();
}

TEST(JxTimer, RepeatsOnItsOwnersThreadAndStopsInTheMiddleOfAnInterval)
{
    JxTimer timer;
    QThread *emittedOn = nullptr;
    QObject::connect(&timer, &JxTimer::signaltimeout, [&] { emittedOn = QThread::currentThread(); });
    QSignalSpy timeouts(&timer, &JxTimer::signaltimeout);

    timer.startTimer(10, false);
    ASSERT_TRUE(timeouts.wait() && timeouts.wait());
    EXPECT_EQ(emittedOn, QThread::currentThread());

    timer.startTimer(3'600'000, true);
    timeouts.clear();
    QCoreApplication::processEvents();
    EXPECT_TRUE(timeouts.isEmpty());
}
