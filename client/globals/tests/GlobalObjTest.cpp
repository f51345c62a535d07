#include <globals/GlobalObj.h>

#include <gtest/gtest.h>

TEST(GlobalObj, FindsValuesByTheirNames)
{
    GlobalObj &tables = *GlobalObj::Instance();
    tables.InitTables();

    EXPECT_EQ(tables.GetPollTimeByName("90s"), POLL_TIME_90S);
    EXPECT_EQ(tables.GetPollTimeByName("45s"), -1);
    EXPECT_EQ(tables.GetPlayErrorText(0x7E000000 + 60012), "No video data received");
    EXPECT_EQ(tables.GetPlayErrorText(60012), "Default error");
    for (const auto &[devices, windows] : {std::pair{1, 1}, {2, 4}, {4, 4}, {5, 9}, {10, 16}, {45, 16}})
        EXPECT_EQ(tables.GetSplitWindowCount(tables.GetSplitModeForDevices(devices)), windows) << devices;
    EXPECT_EQ(tables.GetSplitWindowCount(201), 0);
    releaseSharedObjects();
}
