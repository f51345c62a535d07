/*
 * Checks the lookups of GlobalObj after InitTables.
 */
#include <globals/GlobalObj.h>

#include <gtest/gtest.h>

TEST(GlobalObj, FindsValuesByTheirNames)
{
    GlobalObj &tables = *GlobalObj::Instance();
    tables.InitTables();

    EXPECT_EQ(tables.GetPollTimeByName("90s"), POLL_TIME_90S);
    EXPECT_EQ(tables.GetPollTimeByName("45s"), -1);
    for (const int code : {21, 60004, 60012, 60017})
        EXPECT_EQ(tables.GetPlayErrorText(0x7E000000 + code), "No video data received") << code;
    // The same code without PLAY_ERROR_ENGINE_BASE added isn't one of the player's.
    EXPECT_EQ(tables.GetPlayErrorText(60012), "Default error");
    // The smallest standard layout that holds the devices is expected: 5 take 9 windows, and 45
    // get the largest, 16.
    for (const auto &[devices, windows] : {std::pair{1, 1}, {2, 4}, {4, 4}, {5, 9}, {10, 16}, {45, 16}})
        EXPECT_EQ(tables.GetSplitWindowCount(tables.GetSplitModeForDevices(devices)), windows) << devices;
    EXPECT_EQ(tables.GetSplitWindowCount(201), 0);
    releaseSharedObjects();
}
