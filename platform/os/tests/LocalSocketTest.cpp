#include <PlatformOs/LocalSocket.h>

#include <gtest/gtest.h>

#include <sys/socket.h>
#include <unistd.h>

TEST(LocalSocket, KnowsWhoIsAtTheOtherEndAndWhetherItIsClosed)
{
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    EXPECT_EQ(os::peerOf(ends[0]).processId, getpid());
    EXPECT_TRUE(os::peerOf(ends[0]).isOwnUser);
    EXPECT_FALSE(os::hasHungUp(ends[0]));

    EXPECT_EQ(write(ends[1], "left", 4), 4);
    close(ends[1]);
    EXPECT_TRUE(os::hasHungUp(ends[0]));
    close(ends[0]);
    EXPECT_FALSE(os::peerOf(ends[0]).isOwnUser);
}
