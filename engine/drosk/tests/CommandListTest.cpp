/*
 * Fills a command list, empties it again and compares what is left with what was added, in order.
 */
#include "player/CommandList.h"

#include <gtest/gtest.h>

using namespace vosk;

TEST(CommandList, DropsCommandsThatALaterOneMakesPointless)
{
    constexpr PlayerState play = WJ2_STATE_PLAYER_PLAYING, pause = WJ2_STATE_PLAYER_PAUSE,
                          seek = WJ2_STATE_PLAYER_SEEKING, buffer = WJ2_STATE_PLAYER_BUFFERING,
                          stop = WJ2_STATE_PLAYER_STOPPED;
    // A command gives way to a later one that overrides it. A seek between play and pause keeps
    // both, whereas a stop clears all that waits before it.
    const std::pair<std::vector<PlayerState>, std::vector<PlayerState>> cases[] = {
        {{pause, play}, {play}},
        {{play, pause}, {pause}},
        {{play, play}, {play}},
        {{buffer, seek}, {seek}},
        {{play, seek, pause}, {play, seek, pause}},
        {{play, seek, stop}, {stop}},
    };
    for (const auto &[added, expected] : cases) {
        CommandList list;
        for (PlayerState command : added)
            list.add(command);
        // With the states OPENED and OPENING only a stop can be taken; other commands have to
        // wait.
        EXPECT_EQ(list.canTake(WJ2_STATE_PLAYER_OPENED, WJ2_STATE_PLAYER_OPENING), expected.front() == stop);
        std::vector<PlayerState> taken;
        while (list.canTake(play, play))
            taken.push_back(list.take());
        EXPECT_EQ(taken, expected);
    }
}
