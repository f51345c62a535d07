#include <PlatformOs/LocalSocket.h>

#include <gtest/gtest.h>

#include <sys/socket.h>
#include <unistd.h>

TEST(LocalSocket, KnowsWhoIsAtTheOtherEndAndKeepsWhatThatHasSent)
{
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    EXPECT_EQ(os::peerOf(ends[0]).processId, getpid());
    EXPECT_TRUE(os::peerOf(ends[0]).isOwnUser);

    const int second = os::secondDescriptor(ends[0]);
    EXPECT_EQ(write(ends[1], "last", 4), 4);
    EXPECT_EQ(write(ends[1], " words", 6), 6);
    close(ends[1]);
    close(ends[0]);
    EXPECT_FALSE(os::peerOf(ends[0]).isOwnUser);
    EXPECT_EQ(os::closeAndTakeRest(second), "last words");
    EXPECT_EQ(os::closeAndTakeRest(second), "");
}
