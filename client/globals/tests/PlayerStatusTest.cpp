/*
 * Checks that routePlayerStatus calls the right handler with the right arguments, and which
 * message codes playFailure takes for a failure.
 */
#include "ReportingController.h"

#include <globals/PlayerStatus.h>

#include <gtest/gtest.h>

TEST(PlayerStatus, ReachesTheMemberThatHandlesIt)
{
    ReportingController controller;
    // The range runs past both ends on purpose: -1, 8 to 10, 16, 19, 21 and 22 must leave no line.
    // The code is always 100 more than the status, so swapped arguments would show up in the text.
    for (int status = -1; status <= 22; ++status)
        routePlayerStatus(controller, status, 100 + status);
    EXPECT_EQ(controller.reports, R"(0 handlePlayerStatusNullCallBack 100
1 handlePlayerStatusPlayCallBack 101
2 handlePlayerStatusPauseCallBack 102
3 handlePlayerStatusStopCallBack 103
4 handlePlayerStatusReadyCallBack 104
5 handlePlayerStatusVideoSizeChange 105
6 handlePlayerStatusRenderingStart 106
7 handlePlayerStatusMessage 107
11 handlePlayerStatusAutoCurise 111
12 handlePlayerStatusFeCurrentStatus 112
13 handlePlayerStatusEdgeReached 113
14 handlePlayerStatusPlaybackComplete 114
15 handlePlayerStatusEdge 115
17 handlePlayerStatusConnecting 117
18 handlePlayerStatusBuffering 118
20 handlePlayerStatusStoping 120
)");
}

TEST(PlayerStatus, TellsFailuresFromOtherMessages)
{
    EXPECT_FALSE(playFailure(28677));
    EXPECT_EQ(playFailure(60012)->value, 2113989228);
    EXPECT_FALSE(playFailure(60012)->needsStop);
    EXPECT_EQ(playFailure(28681)->value, 2113957897);
    EXPECT_TRUE(playFailure(28681)->needsStop);
}
