/*
 * Checks what COssory answers when it has no player yet or gets unusable arguments, without
 * playing anything.
 */
#include <Ossory/Ossory.h>

#include <gtest/gtest.h>

using namespace vosk;

TEST(Ossory, DoesNothingBeforeCreatePlayer)
{
    COssory player(0);
    int value = 1;
    void *handle = &value;
    // A call that wrongly succeeds ends the chain, and the ones after it are not made. The handle
    // starts out non-null to show that the failing call clears it.
    EXPECT_FALSE(player.PrepareAsync("tcpliveview://") || player.Start() || player.Stop() || player.Close() ||
                 player.SetSpeed(1) || player.SetOption(7, &value) || player.GetAudioOutputHandle(&handle));
    EXPECT_EQ(handle, nullptr);
    EXPECT_EQ(player.GetVolume(), -1);
    EXPECT_EQ(player.GetVideoSize().right, 0);
    EXPECT_EQ(player.PushMediaData(nullptr, 0), 60022);
}

TEST(Ossory, ChecksItsArguments)
{
    COssory player(0);
    player.CreatePlayer(nullptr, LogLevel::silent, nullptr);
    int value = 1;
    std::int64_t emptyTimeline[] = {0};
    EXPECT_TRUE(player.SetOption(9, &value));
    EXPECT_FALSE(player.SetOption(7, nullptr));
    EXPECT_TRUE(player.SetSpeed(64));
    // Speeds above 64 and below 0 are refused.
    EXPECT_FALSE(player.SetSpeed(64.1f) || player.SetSpeed(-0.5f));
    EXPECT_FALSE(player.PrepareAsync("") || player.SetTimeline(nullptr) || player.SetRequestId(nullptr));
    // A timeline of no sections may be set, but not switched to.
    EXPECT_TRUE(player.SetTimeline(emptyTimeline));
    EXPECT_FALSE(player.SwitchDataSource("tcpliveview://", emptyTimeline));
    EXPECT_TRUE(player.EnableHardwareDecoder(1) && player.IsHardwareDecoder());
}
